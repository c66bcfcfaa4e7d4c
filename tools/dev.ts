import { spawn } from 'node:child_process';
import { run } from './shell.ts';

/** The application and the demo back end, both restarted by a change; the application's server passes calls on. */
const port = Number(process.env.PORT ?? 4200);
process.env.BACK_END_PORT = String(port + 1);

const backEnd = spawn('node', ['--watch', 'tools/back-end.ts'], {
  stdio: ['ignore', 'ignore', 'inherit'],
});
process.on('exit', () => backEnd.kill());
console.log('\n  Identifiant 12345678, mot de passe 049527\n');
run('ng', ['serve', '--port', String(port)]);
