import { connect } from 'node:net';
import { createServer } from '../demo-backend/server.ts';
import { serveSite } from '../demo-backend/site/site.ts';
import { build } from './build.ts';
import { SITE } from './site.ts';

const port = Number(process.env.PORT ?? 4200);
const host = '127.0.0.1';

const answers = (port: number, host: string) =>
  new Promise<boolean>((resolve) => {
    const socket = connect(port, host, () => resolve(!!socket.destroy()));
    socket.on('error', () => resolve(false));
  });

/** Browsers try both addresses of "localhost". */
const isTaken = async (port: number) => (await answers(port, host)) || answers(port, '::1');

if (await isTaken(port)) {
  let other = port + 1;
  while (await isTaken(other)) other++;
  console.error(`\n  Something else uses port ${port}. Another one is free: PORT=${other} npm start\n`);
  process.exit(1);
}

if (!process.argv.includes('--no-build')) await build();
const { app } = await createServer();
serveSite(app, SITE, Number(process.env.AVANCE ?? 0));
await app.listen({ port, host });
console.log(`\n  Velmora VEK: http://localhost:${port}\n  Identifiant 12345678, mot de passe 049527\n`);
