import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { runInNewContext } from 'node:vm';
import data, { type BrowserName, type CompatStatement, type Identifier } from '@mdn/browser-compat-data';
import browserslist from 'browserslist';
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

/** Used only where the browser says that it has them. */
const ASKED_FIRST = ['Navigator.canShare', 'Navigator.share'];

test('each of them has what the application uses', { timeout: 60_000 }, () => {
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
    ts.forEachChild(node, visit);
  };
  files.forEach(visit);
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

function isIn({ support }: CompatStatement, browser: BrowserName, version: number): boolean {
  return [support[browser] ?? []]
    .flat()
    .some(({ version_added: since, flags }) => !flags && since && parseFloat(since.replace('≤', '')) <= version);
}
