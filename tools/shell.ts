import { spawn, spawnSync } from 'node:child_process';

const shell = process.platform === 'win32';

/** Runs a command of the project's packages; ends the script when it fails. */
export function run(command: string, args: string[], cwd?: string) {
  const { status } = spawnSync(command, args, { stdio: 'inherit', shell, cwd });
  if (status !== 0) process.exit(status ?? 1);
}

/** Runs a command quietly and resolves with its exit code and all it printed. */
export function capture(command: string, args: string[]): Promise<{ status: number | null; output: string }> {
  const child = spawn(command, args, { stdio: ['ignore', 'pipe', 'pipe'], shell });
  let output = '';
  for (const stream of [child.stdout, child.stderr]) stream.on('data', (data) => (output += data));
  return new Promise((resolve, reject) => {
    child.on('error', reject);
    child.on('close', (status) => resolve({ status, output }));
  });
}
