import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import {
  appendFileSync,
  cpSync,
  existsSync,
  globSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, gzip } from 'node:zlib';
import { build as bundle } from 'esbuild';
// The version that `@angular/build` depends on: both move together.
import { rolldown } from 'rolldown';
import { run } from './shell.ts';
import { SITE } from './site.ts';

const ROOT = join(import.meta.dirname, '..');
const TEXTES = join(ROOT, 'demo-backend/textes');
/** Beside the site, which never serves them. */
const MAPS = join(SITE, '../maps');

/**
 * Builds the production site into dist/vek, and beside it the texts, which the back end answers, and the source maps.
 * VEK_BACK_END names a back end other than the page's own site.
 */
export async function build() {
  const backEnd = (process.env.VEK_BACK_END ?? '').replace(/\/+$/, '');
  const settings = {
    VEK_BACK_END: backEnd,
    VEK_BASIC_AUTH: process.env.VEK_BASIC_AUTH ?? '',
    VEK_COMMIT: getCommit(),
  };
  rmSync(MAPS, { recursive: true, force: true });
  mkdirSync(MAPS, { recursive: true });
  run('ng', [
    'build',
    ...Object.entries(settings).flatMap(([name, value]) => ['--define', `${name}=${JSON.stringify(value)}`]),
  ]);
  await gatherFirstPages();
  askBackEnd(backEnd);
  nameByContent();
  await buildServiceWorker(backEnd);
  await compress(SITE);
  const textes = join(SITE, '../textes');
  rmSync(textes, { recursive: true, force: true });
  cpSync(TEXTES, textes, { recursive: true });
}

/** None without git, or in a copy of the files alone, which may stand within another project. */
const getCommit = () =>
  spawnSync('git', ['--git-dir=.git', 'rev-parse', '--short', 'HEAD'], {
    cwd: ROOT,
    encoding: 'utf8',
  }).stdout?.trim() ?? '';

/** What savers open from the home. */
const FLOWS = ['versement', 'rachat', 'arbitrage', 'profil', 'dispositif'];

/**
 * The first pages come in few files. The main script holds the login; the home, which shares dozens of small scripts with
 * later pages, is one script of its own, which `start.js` asks for beside the main one when a session goes on. Each flow
 * is one too, beside `commun` with what several of them need: the home asks for them while it is read.
 */
async function gatherFirstPages() {
  const main = globSync('main-*.js', { cwd: SITE });
  const device = globSync('web-*.js', { cwd: SITE }).filter((file) => readScript(file).includes('getBatteryInfo'));
  const login = withImports([...main, ...device, ...globSync('connexion.routes-*.js', { cwd: SITE })]);
  const home = withImports(globSync('{dashboard.routes,navbar.component}-*.js', { cwd: SITE }));
  const flows = FLOWS.map((name) => {
    const [routes] = globSync(`${name}.routes-*.js`, { cwd: SITE });
    const pages = [...readScript(routes).matchAll(/import\(`\.\/([^`]+)/g)].map(([, page]) => page);
    if (!pages.length) throw new Error(`No page is found in ${routes}: minified code names them in another way now`);
    return withImports([routes, ...pages]);
  });
  const common = flows.flatMap((files) => [...files]).filter((file, n, all) => all.indexOf(file) !== n);
  // Of two groups with the same script, the first one holds it.
  const groups = [login, home, new Set(common), ...flows].map((files, n) => ({
    name: ['main', 'home', 'commun', ...FLOWS][n],
    priority: FLOWS.length + 3 - n,
    test: (path: string) => files.has(basename(path)),
  }));

  const scripts = await rolldown({
    input: join(SITE, main[0]),
    preserveEntrySignatures: 'allow-extension',
    checks: { ineffectiveDynamicImport: false },
    plugins: [{ name: 'maps', load: readWithMap }],
  });
  const { output } = await scripts.generate({
    minify: true,
    sourcemap: 'hidden',
    chunkFileNames: ({ name }) => `${name.replace(/-[\w-]{8}$/, '')}-[hash].js`,
    codeSplitting: { includeDependenciesRecursively: false, groups },
  });
  await scripts.close();
  for (const file of globSync('*-????????.js{,.map}', { cwd: SITE })) rmSync(join(SITE, file));
  for (const script of output) {
    if (script.type !== 'chunk') continue;
    writeFileSync(join(SITE, script.fileName), script.code);
    if (script.map) writeFileSync(join(MAPS, `${script.fileName}.map`), script.map.toString());
  }

  const nameOf = (name: string) => output.find(({ fileName }) => fileName.slice(0, -12) === name)!.fileName;
  const later = ['commun', ...FLOWS].map((name) => `<link class="flux" fetchpriority="low" href="${nameOf(name)}">`);
  const index = join(SITE, 'index.html');
  const html = readFileSync(index, 'utf8')
    .replace(main[0], nameOf('main'))
    .replace('</body>', `<link id="home" href="${nameOf('home')}">${later.join('')}</body>`);
  writeFileSync(index, html);
}

/** A script that only names others has no map. */
function readWithMap(path: string) {
  const map = `${path}.map`;
  return { code: readFileSync(path, 'utf8'), map: existsSync(map) ? readFileSync(map, 'utf8') : undefined };
}

const readScript = (file: string) => readFileSync(join(SITE, file), 'utf8');

/** Adds the scripts that these can't do without. */
function withImports(files: string[]): Set<string> {
  const found = new Set(files);
  const { size } = found;
  for (const file of found) {
    for (const [, name] of readScript(file).matchAll(/(?:from|import)"\.\/([^"]+)"/g)) found.add(name);
  }
  if (found.size === size) throw new Error(`${files} import nothing: minified code names it in another way now`);
  return found;
}

/** The first answers, and the colours of the pages around the application, come from the back end, wherever that is. */
function askBackEnd(url: string) {
  if (!url) return;
  for (const file of ['start.js', 'offline.html', 'unsupported_browser.html']) {
    const path = join(SITE, file);
    writeFileSync(path, readFileSync(path, 'utf8').replace(/(['"])(?=(public|api)\/)/g, `$1${url}/`));
  }
}

const HASHED = /-[\w-]{8}\.(js|css)$/;

/** The scripts around the application have a hash in their names, as its own have: those of two versions never mix. */
function nameByContent() {
  const pages = globSync('*.html', { cwd: SITE });
  // What the site sets keeps its name.
  for (const file of globSync('*.{js,css}', { cwd: SITE, exclude: ['settings.js'] })) {
    if (HASHED.test(file)) continue;
    const name = file.replace('.', `-${hashOf(file).slice(0, 8)}.`);
    renameSync(join(SITE, file), join(SITE, name));
    for (const page of pages) writeFileSync(join(SITE, page), readScript(page).replace(`"${file}"`, `"${name}"`));
  }
}

const hashOf = (file: string, encoding: 'hex' | 'base64' = 'hex') =>
  createHash('sha256')
    .update(readFileSync(join(SITE, file)))
    .digest(encoding);

const WORKER = 'vek-worker.js';

/** The worker keeps every file that a version of the application is made of. */
async function buildServiceWorker(backEnd: string) {
  const files = globSync(['*.{js,css}', 'index.html', 'offline.html', 'assets/images/btn_*'], { cwd: SITE });
  // What a proxy or a firewall answers in place of a script would be kept as that script.
  const manifest = files.map((file) => ({
    url: `/${file}`,
    ...(HASHED.test(file)
      ? { revision: null, integrity: `sha256-${hashOf(file, 'base64')}` }
      : { revision: hashOf(file) }),
  }));
  const { metafile } = await bundle({
    entryPoints: ['src/service-worker.ts'],
    metafile: true,
    outfile: join(SITE, WORKER),
    bundle: true,
    minify: true,
    sourcemap: 'external',
    target: 'es2022',
    define: {
      'self.__WB_MANIFEST': JSON.stringify(manifest),
      VEK_BACK_END: JSON.stringify(backEnd),
      'process.env.NODE_ENV': '"production"',
    },
  });
  renameSync(join(SITE, `${WORKER}.map`), join(MAPS, `${WORKER}.map`));
  addLicences(Object.keys(metafile.inputs));
}

/** Names the packages that the worker is made of too, as the build does for the application. */
function addLicences(sources: string[]) {
  const packages = new Set(sources.flatMap((path) => /^node_modules\/[^/]+/.exec(path) ?? []));
  for (const path of packages) {
    const { name, license } = JSON.parse(readFileSync(join(path, 'package.json'), 'utf8'));
    const text = readFileSync(join(path, 'LICENSE'), 'utf8');
    const entry = `${'-'.repeat(80)}\nPackage: ${name}\nLicense: "${license}"\n\n${text}\n`;
    appendFileSync(join(SITE, '3rdpartylicenses.txt'), entry);
  }
}

/**
 * A site sends the `.br` or `.gz` beside a file instead of compressing it for each visitor. What an operator may change on
 * the site has none, which would go on holding the old one.
 */
export async function compress(site: string) {
  const files = globSync('**/*.{js,css,html,svg,webmanifest}', { cwd: site, exclude: ['settings.js'] });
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
