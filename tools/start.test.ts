import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import { expect, test, vi } from 'vitest';
import { capture } from './shell.ts';

test('a port that is taken is told before anything is built, with one that is free', async () => {
  const servers = [createServer(), createServer()];
  servers[0].listen(0, '127.0.0.1');
  await once(servers[0], 'listening');
  const { port } = servers[0].address() as AddressInfo;
  // The next one may be taken too.
  servers[1].on('error', () => undefined).listen(port + 1, '127.0.0.1');
  vi.stubEnv('PORT', `${port}`);
  const { status, output } = await capture('node', ['tools/start.ts']);
  for (const server of servers) server.close();
  expect(status).toBe(1);
  expect(output.trim().split('\n')).toEqual([expect.stringContaining(`port ${port}`)]);
  expect(Number(/PORT=(\d+) npm start/.exec(output)![1])).toBeGreaterThan(port + 1);
});
