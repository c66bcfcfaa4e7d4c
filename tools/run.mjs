// Entry of the npm scripts. Runs on any Node from 20: installs what is missing, then goes on with the project's own Node.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const root = join(import.meta.dirname ?? new URL('.', import.meta.url).pathname, '..');
const [command, ...args] = process.argv.slice(2);
const shell = process.platform === 'win32';

const lock = createHash('sha256')
  .update(readFileSync(join(root, 'package-lock.json')))
  .digest('hex');
const marker = join(root, 'node_modules', '.installed');
if (!existsSync(marker) || readFileSync(marker, 'utf8') !== lock) {
  console.log('Installing the packages ...');
  const install = spawnSync('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], {
    cwd: root,
    stdio: 'inherit',
    shell,
  });
  if (install.status !== 0) process.exit(install.status ?? 1);
  writeFileSync(marker, lock);
}

const PATH = [join(root, 'node_modules', '.bin'), process.env.PATH].join(delimiter);
// JOUR=2027-01-01: all that runs, pages included, takes that moment for now.
const { JOUR } = process.env;
const horloge = JOUR && {
  AVANCE: String(Date.parse(JOUR) - Date.now()),
  NODE_OPTIONS: `--import ${new URL('jour.ts', import.meta.url)}`,
};
const run = spawnSync('node', [join(root, 'tools', `${command}.ts`), ...args], {
  cwd: root,
  stdio: 'inherit',
  shell,
  env: { ...process.env, PATH, ...horloge },
});
process.exit(run.status ?? 1);
