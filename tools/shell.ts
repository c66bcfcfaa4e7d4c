import { spawnSync } from 'node:child_process';

/** Runs a command of the project's packages; ends the script when it fails. */
export function run(command: string, args: string[], env: Record<string, string> = {}) {
  const shell = process.platform === 'win32';
  const { status } = spawnSync(command, args, { stdio: 'inherit', shell, env: { ...process.env, ...env } });
  if (status !== 0) process.exit(status ?? 1);
}
