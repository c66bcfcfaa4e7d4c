import { createHash } from 'node:crypto';
import { globSync, readFileSync, writeFileSync } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, gzip } from 'node:zlib';
import { build as bundle } from 'esbuild';
import { run } from './shell.ts';

export const SITE = join(import.meta.dirname, '../dist/vek');

/** Builds the production site into dist/vek. VEK_BACK_END names a back end other than the page's own site. */
export async function build() {
  const settings = { VEK_BACK_END: process.env.VEK_BACK_END ?? '', VEK_BASIC_AUTH: process.env.VEK_BASIC_AUTH ?? '' };
  run('ng', [
    'build',
    ...Object.entries(settings).flatMap(([name, value]) => ['--define', `${name}=${JSON.stringify(value)}`]),
  ]);
  preloadLogin();
  askBackEnd(settings.VEK_BACK_END);
  await buildServiceWorker();
  await compress(SITE);
}

/** What the login page waits for comes beside the main script, not after it: its own scripts, and the device's name. */
function preloadLogin() {
  const [login] = globSync('connexion.routes-*.js', { cwd: SITE });
  const imports = readFileSync(join(SITE, login), 'utf8').matchAll(/from"\.\/(chunk-[^"]+)"/g);
  const device = globSync('web-*.js', { cwd: SITE }).filter((file) =>
    readFileSync(join(SITE, file), 'utf8').includes('getBatteryInfo'),
  );
  const links = [login, ...Array.from(imports, ([, file]) => file), ...device].map(
    (file) => `<link rel="modulepreload" href="${file}">`,
  );
  const index = join(SITE, 'index.html');
  writeFileSync(index, readFileSync(index, 'utf8').replace('</body>', `${links.join('')}</body>`));
}

/** The first answers, which `start.js` asks for, come from the back end, wherever that is. */
function askBackEnd(url: string) {
  const start = join(SITE, 'start.js');
  if (url) writeFileSync(start, readFileSync(start, 'utf8').replaceAll("'public/", `'${url}/public/`));
}

/** The worker keeps every file that a version of the application is made of. */
async function buildServiceWorker() {
  const files = globSync(['*.{js,css}', 'index.html', 'offline.html', 'assets/images/btn_*'], { cwd: SITE });
  const manifest = files.map((url) => {
    const named = /-[\w-]{8}\.(js|css)$/.test(url);
    const revision = named
      ? null
      : createHash('sha256')
          .update(readFileSync(join(SITE, url)))
          .digest('hex');
    return { url: `/${url}`, revision };
  });
  await bundle({
    entryPoints: ['src/service-worker.ts'],
    outfile: join(SITE, 'vek-worker.js'),
    bundle: true,
    minify: true,
    target: 'es2022',
    define: { 'self.__WB_MANIFEST': JSON.stringify(manifest), 'process.env.NODE_ENV': '"production"' },
  });
}

/** A site sends the `.br` or `.gz` beside a file instead of compressing it for each visitor. */
export async function compress(site: string) {
  const files = globSync('**/*.{js,css,html,svg,webmanifest}', { cwd: site });
  await Promise.all(
    files.map(async (file) => {
      const path = join(site, file);
      const content = await readFile(path);
      await writeFile(`${path}.br`, await promisify(brotliCompress)(content));
      await writeFile(`${path}.gz`, await promisify(gzip)(content, { level: 9 }));
    }),
  );
}

if (import.meta.main) await build();
