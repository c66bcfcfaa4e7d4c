import { capture } from './shell.ts';

/** The scripts of package.json that must pass, those of a line side by side. The journeys drive what was built. */
const STAGES = [['format:check', 'lint', 'types', 'build'], ['unit'], ['e2e']];

async function passes(script: string): Promise<boolean> {
  const start = Date.now();
  const { status, output } = await capture('npm', ['run', '--silent', script]);
  const seconds = Math.round((Date.now() - start) / 1000);
  console.log(status === 0 ? `ok      ${script} (${seconds} s)` : `FAILED  ${script}\n\n${output}`);
  return status === 0;
}

for (const stage of STAGES) {
  const results = await Promise.all(stage.map(passes));
  if (results.includes(false)) process.exit(1);
}
