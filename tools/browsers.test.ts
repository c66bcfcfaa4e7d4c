import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { runInNewContext } from 'node:vm';
import data, { type BrowserName, type CompatStatement, type Identifier } from '@mdn/browser-compat-data';
import browserslist from 'browserslist';
import postcss from 'postcss';
import ts from 'typescript';
import { expect, test } from 'vitest';
import { readProgram } from './program.ts';

const ROOT = join(import.meta.dirname, '..');

/** What `package.json`, the start page and the table of features call the same browser. */
const NAMES: Record<string, [startPage: string, table: BrowserName]> = {
  chrome: ['Chrome', 'chrome'],
  edge: ['Microsoft Edge', 'edge'],
  firefox: ['Firefox', 'firefox'],
  ios_saf: ['iOS Safari', 'safari_ios'],
  opera: ['Opera', 'opera'],
  safari: ['Safari', 'safari'],
};
const OLDEST = browserslist(undefined, { path: ROOT }).map((browser) => {
  const [name, version] = browser.split(' ');
  const [startPage, table] = NAMES[name];
  return { startPage, table, version: parseFloat(version) };
});

test('the start page lets in the browsers that the application is built for', () => {
  const page: { minimumBrowserVersion?: Record<string, number> } = {};
  runInNewContext(readFileSync(join(ROOT, 'src/shell/browser.js'), 'utf8'), page);
  expect({ ...page.minimumBrowserVersion }).toEqual(
    Object.fromEntries(OLDEST.map(({ startPage, version }) => [startPage, Math.floor(version)])),
  );
});

const MAC = 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15 (KHTML, like Gecko)';
const IPHONE = 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_5 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko)';
const ANDROID = 'Mozilla/5.0 (Linux; Android 13; M2101K9AG) AppleWebKit/537.36 (KHTML, like Gecko)';
const LINUX = 'Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/537.36 (KHTML, like Gecko)';

test.each([
  ['Chrome of an iPad that asks for the desktop site', `${MAC} CriOS/126.0.6478 Version/11.1.1 Safari/605.1.15`, true],
  ['Firefox of an iPad that asks for the desktop site', `${MAC} FxiOS/128.0 Safari/605.1.15`, true],
  ['a Chrome that is too old', `${MAC} CriOS/98.0.4758 Version/11.1.1 Safari/605.1.15`, false],
  ['Chrome of an iPhone', `${IPHONE} CriOS/98.0.4758 Mobile/15E148 Safari/604.1`, true],
  ['Chrome of an old iPhone', `${IPHONE.replace('17_5', '15_8')} CriOS/126.0 Mobile/15E148 Safari/604.1`, false],
  ['Safari', `${MAC} Version/17.5 Safari/605.1.15`, true],
  ['Opera of a phone', `${ANDROID} Chrome/112.0.5615.135 Mobile Safari/537.36 OPR/75.3.3978.72666`, true],
  ['an Opera of a phone that is too old', `${ANDROID} Chrome/106.0.5249.126 Mobile Safari/537.36 OPR/72.5.3767`, false],
  ['Opera of a computer', `${LINUX} Chrome/110.0.0.0 Safari/537.36 OPR/96.0.0.0`, true],
  ['an Opera of a computer that is too old', `${LINUX} Chrome/108.0.0.0 Safari/537.36 OPR/94.0.0.0`, false],
  ['Opera of an iPhone', `${IPHONE} Version/17.5 Mobile/15E148 Safari/604.1 OPT/4.6.0`, true],
])('the start page knows %s', (_case, agent, isIn) => {
  const page: { isSupportedBrowser?: (agent: string) => boolean } = {};
  runInNewContext(readFileSync(join(ROOT, 'src/shell/browser.js'), 'utf8'), page);
  expect(page.isSupportedBrowser!(agent)).toBe(isIn);
});

/** Used only where the browser says that it has them. */
const ASKED_FIRST = ['Navigator.canShare', 'Navigator.share'];

const { regular_expressions: syntax, builtins } = data.javascript;
/** What a regular expression is made of: a browser that lacks it refuses all of it, and the page that holds it. */
const REGEXP: [RegExp, Identifier][] = [
  [/\(\?<[=!]/, syntax.lookbehind_assertion],
  [/\(\?<\w/, syntax.named_capturing_group],
  [/\(\?[a-z-]+[:)]/, syntax.modifiers],
  [/\\p\{/i, syntax.unicode_character_class_escape],
  [/\/[a-z]*v[a-z]*$/, builtins.RegExp.unicodeSets],
  [/\/[a-z]*d[a-z]*$/, builtins.RegExp.hasIndices],
];

test('each of them has what the application uses', { timeout: 600_000 }, () => {
  const { checker, files } = readProgram();
  const missing = new Set<string>();

  const visit = (node: ts.Node) => {
    if (ts.isIdentifier(node)) {
      const feature = findFeature(checker.getSymbolAtLocation(node));
      const lacking = OLDEST.filter(({ table, version }) => feature && !isIn(feature.compat, table, version));
      if (feature && lacking.length && !ASKED_FIRST.includes(feature.name)) {
        missing.add(`${feature.name}: ${lacking.map(({ startPage }) => startPage).join(', ')}`);
      }
    }
    if (ts.isRegularExpressionLiteral(node) || (ts.isNewExpression(node) && node.expression.getText() === 'RegExp')) {
      const text = node.getText();
      for (const [, { __compat }] of REGEXP.filter(([part]) => part.test(text))) {
        const lacking = OLDEST.filter(({ table, version }) => !isIn(__compat!, table, version));
        if (lacking.length) missing.add(`${text}: ${lacking.map(({ startPage }) => startPage).join(', ')}`);
      }
    }
    ts.forEachChild(node, visit);
  };
  files.forEach(visit);
  expect([...missing]).toEqual([]);
});

/** What the look can do without: properties, and parts of selectors whose whole rule is lost. */
const HARMLESS = [
  ...['content-visibility', 'contain-intrinsic-size', 'cursor', 'field-sizing', 'overflow-clip-margin', 'resize'],
  'scrollbar-width',
  'text-wrap',
  // Who lacks it has no colours of the saver's own either.
  'forced-color-adjust',
  // Less room is taken than there is, or more is left than is needed.
  ':has(.mat-mdc-snack-bar-container)',
  ...[
    ':has(.cote, .cartes, table.carte)',
    ':has(> .bouton)',
    ':has(~ .bouton)',
    ':has(.barre-agir)',
    ':has(.pied)',
    ':has(.mat-fullscreen-modal)',
    ':has(.mat-vek-dialog)',
    ':has(.pied, .barre-agir, .mat-fullscreen-modal)',
    ':has(input, select, textarea)',
  ],
  // On paper alone: a dialog ends where the screen does, and a table begins on a sheet of its own.
  ...[
    ':has(main, mat-dialog-content, table)',
    ':has(mat-dialog-content)',
    ':has(~ * mat-dialog-content)',
    'break-after: avoid',
  ],
  // The mark of a field tells the same.
  ...[':has(:checked)', ':has(:disabled)'],
  // `start.js` asks before it shows what would be hidden.
  ...[":has(main, [role='alert'])", ':has(+ #premier:not([hidden]))'],
];

test('each of them has what the look needs', () => {
  const missing = new Set<string>();
  const check = (name: string, feature?: Identifier, hasPrefixes = false) => {
    const compat = feature?.__compat;
    const lacking = OLDEST.filter(({ table, version }) => compat && !isIn(compat, table, version, hasPrefixes));
    if (lacking.length && !HARMLESS.includes(name)) {
      missing.add(`${name}: ${lacking.map(({ startPage }) => startPage).join(', ')}`);
    }
  };
  const { properties, selectors, types, 'at-rules': atRules } = data.css;
  const checkDeclaration = (property: string, value: string, hasPrefixes = false) => {
    check(property, properties[property], hasPrefixes);
    if (HARMLESS.includes(property)) return;
    for (const [, word, call] of value.matchAll(/([a-z][\w-]*)(\(?)/g)) {
      check(
        `${property}: ${word}`,
        call ? (types[word] ?? types.color[word]) : properties[property]?.[word],
        hasPrefixes,
      );
    }
  };
  const checkSheet = (sheet: string) =>
    postcss.parse(sheet).walk((node) => {
      // The build adds the prefixes that a sheet needs.
      if (node.type === 'decl') checkDeclaration(node.prop, node.value, true);
      if (node.type === 'atrule') check(`@${node.name}`, atRules[node.name]);
      if (node.type !== 'rule') return;
      const parts = node.selector.matchAll(/::?([\w-]+)(?=(\((?:[^()]|\([^()]*\))*\))?)/g);
      for (const [part, name, inside = ''] of parts) check(part + inside, selectors[name]);
    });

  for (const file of globSync('src/**/*.{css,html,ts}', { cwd: ROOT })) {
    const code = readFileSync(join(ROOT, file), 'utf8');
    if (file.endsWith('.css')) checkSheet(code);
    for (const [, , sheet] of code.matchAll(/styles: (['`])(.*?)\1/gs)) checkSheet(sheet);
    for (const [, sheet] of code.matchAll(/<style>(.*?)<\/style>/gs)) checkSheet(sheet);
    for (const [, property] of code.matchAll(/\[style\.([\w-]+)/g)) checkDeclaration(property, '');
    for (const [, style] of code.matchAll(/ style="([^"]+:[^"]+)"/g)) {
      for (const [, property, value] of style.matchAll(/([\w-]+):([^;]*)/g)) checkDeclaration(property, value);
    }
  }
  expect([...missing]).toEqual([]);
});

/** What a name stands for, if the browser brings it. */
function findFeature(symbol?: ts.Symbol): { name: string; compat: CompatStatement } | undefined {
  const declaration = symbol?.declarations?.find((place) => /\/lib\.dom\.d\.ts$/.test(place.getSourceFile().fileName));
  if (!symbol || !declaration) return undefined;
  const { name } = symbol;
  const { parent } = declaration;
  let owner = '';
  let entry: Identifier | undefined = data.api[name] ?? data.api.Window[name];
  if (ts.isInterfaceDeclaration(parent)) {
    owner = `${parent.name.text}.`;
    entry = data.api[parent.name.text]?.[name];
  } else if (ts.isTypeLiteralNode(parent) && ts.isVariableDeclaration(parent.parent)) {
    owner = `${parent.parent.name.getText()}.`;
    entry = data.api[parent.parent.name.getText()]?.[`${name}_static`];
  }
  return entry?.__compat && { name: owner + name, compat: entry.__compat };
}

function isIn({ support }: CompatStatement, browser: BrowserName, version: number, hasPrefixes = false): boolean {
  return [support[browser] ?? []]
    .flat()
    .filter(({ flags, prefix }) => !flags && (!prefix || hasPrefixes))
    .some(({ version_added: since }) => since && parseFloat(since.replace('≤', '')) <= version);
}
