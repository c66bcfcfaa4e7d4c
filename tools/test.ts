import { stripVTControlCharacters } from 'node:util';
import { capture } from './shell.ts';

let isGood = true;
const counts = { failed: 0, passed: 0 };
const start = Date.now();
const secondsSince = (time: number) => Math.round((Date.now() - time) / 1000);

/** Runs a script of package.json that must pass. */
async function check(script: string): Promise<boolean> {
  const begin = Date.now();
  const { status, output } = await capture('npm', ['run', '--silent', script]);
  const text = stripVTControlCharacters(output);
  for (const result of ['failed', 'passed'] as const) {
    // Vitest writes "Tests  1 failed | 2 passed", Playwright a line for each.
    const lines = text.matchAll(new RegExp(`^\\s*(?:Tests\\s.*?)?\\b(\\d+) ${result}\\b`, 'gm'));
    for (const [, count] of lines) counts[result] += Number(count);
  }
  console.log(status === 0 ? `ok      ${script} (${secondsSince(begin)} s)` : `FAILED  ${script}\n\n${output}`);
  // Journeys that passed at the second try are named: most times the application has a race.
  const [flaky] = /^ *\d+ flaky\n(?: {4}.*\n)+/m.exec(text) ?? [];
  if (status === 0 && flaky) console.log(flaky);
  isGood &&= status === 0;
  return status === 0;
}

/** The journeys drive what was built; all else runs beside them. */
const journeys = check('build').then((isBuilt) => isBuilt && check('e2e'));
await Promise.all([journeys, ...['format:check', 'lint', 'types', 'unit'].map(check)]);

const { failed, passed } = counts;
console.log(`\nTests  ${failed ? `${failed} failed | ` : ''}${passed} passed (${failed + passed})`);
console.log(`Time   ${secondsSince(start)} s`);
process.exitCode = isGood ? 0 : 1;
