import { existsSync, globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';

const ROOT = join(import.meta.dirname, '..');

/** "`name`, `another` in `src/file.ts`", or the file alone; "the same file" is the one before. */
const PLACE = /(?:((?:`[^`]+`, )*`[^`]+`) in )?`((?:src|libs|demo-backend|e2e|tools)\/[^`*]+)`/g;

/** Also in a command, or in a list. */
const PATH = /(?<![\w./-])(?:src|libs|demo-backend|e2e|tools)\/[\w./-]*\w/g;

test.each(globSync('{,docs/,e2e/}*.md', { cwd: ROOT }))('what %s names is where it says', (page) => {
  let avant = '';
  const text = readFileSync(join(ROOT, page), 'utf8').replace(
    /(?<=`)(?:src|libs|demo-backend|e2e|tools)\/[^`*]+(?=`)|the same file/g,
    (lieu) => (lieu === 'the same file' ? `\`${avant}\`` : (avant = lieu)),
  );
  const isLa = ([, noms = '', file]: string[]) => {
    const path = join(ROOT, file);
    return existsSync(path) && (noms.match(/[\w-]+/g) ?? []).every((nom) => readFileSync(path, 'utf8').includes(nom));
  };
  expect([...text.matchAll(PLACE)].filter((place) => !isLa(place)).map(([place]) => place)).toEqual([]);
  expect((text.match(PATH) ?? []).filter((path) => !existsSync(join(ROOT, path)))).toEqual([]);
});
