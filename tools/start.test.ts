import { once } from 'node:events';
import { createServer } from 'node:net';
import { expect, test, vi } from 'vitest';
import { capture } from './shell.ts';

/** Below the ports that a machine gives to its own connections: one of those can't be listened to, though nobody answers. */
const PORT = 21_474;

test('a port that is taken is told before anything is built, with one that is free', async () => {
  const servers = [PORT, PORT + 1].map((port) => createServer().listen(port, '127.0.0.1'));
  await Promise.all(servers.map((server) => once(server, 'listening')));
  vi.stubEnv('PORT', `${PORT}`);
  const { status, output } = await capture('node', ['tools/start.ts']);
  for (const server of servers) server.close();
  expect(status).toBe(1);
  expect(output.trim().split('\n')).toEqual([expect.stringContaining(`port ${PORT}`)]);
  expect(Number(/PORT=(\d+) npm start/.exec(output)![1])).toBeGreaterThan(PORT + 1);
});
