import { createServer } from '../demo-backend/server.ts';
import { serveSite } from '../demo-backend/site.ts';
import { build, SITE } from './build.ts';

const port = Number(process.env.PORT ?? 4200);

if (!process.argv.includes('--no-build')) await build();
const { app } = await createServer();
serveSite(app, SITE);
await app.listen({ port, host: '127.0.0.1' });
console.log(`\n  Velmora VEK: http://localhost:${port}\n  Identifiant 12345678, mot de passe 049527\n`);
