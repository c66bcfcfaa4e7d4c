import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

/** Every text of a language by its full key: the namespace, `#` and the dotted key. */
export function textsIn(lng: string): Map<string, string> {
  const folder = join(import.meta.dirname, 'textes', lng);
  return new Map(
    globSync('*.json', { cwd: folder }).flatMap((file) => {
      const ns = file.replace(/\.json$/, '').replace('.', ':');
      return leaves(JSON.parse(readFileSync(join(folder, file), 'utf8')), `${ns}#`);
    }),
  );
}

const leaves = (record: object, prefix: string): [string, string][] =>
  Object.entries(record).flatMap(([name, value]) =>
    typeof value === 'string' ? [[prefix + name, value] as [string, string]] : leaves(value, `${prefix}${name}.`),
  );
