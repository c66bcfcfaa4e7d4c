import { existsSync, globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';

const ROOT = join(import.meta.dirname, '..');

/** "`name`, `another` in `src/file.ts`", or the file alone. */
const PLACE = /(?:((?:`[^`]+`, )*`[^`]+`) in )?`((?:src|libs|demo-backend|e2e|tools)\/[^`*]+)`/g;

test.each(globSync('{,docs/,e2e/}*.md', { cwd: ROOT }))('what %s names is where it says', (page) => {
  const isLa = ([, noms = '', file]: string[]) => {
    const path = join(ROOT, file);
    return existsSync(path) && (noms.match(/[\w-]+/g) ?? []).every((nom) => readFileSync(path, 'utf8').includes(nom));
  };
  const places = [...readFileSync(join(ROOT, page), 'utf8').matchAll(PLACE)];
  expect(places.filter((place) => !isLa(place)).map(([place]) => place)).toEqual([]);
});
