import { globSync, readFileSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';
import ts from 'typescript';
import { expect, test } from 'vitest';
import { LEXIVO_INITIAL_STATE } from '../libs/texts/lexivo.model.ts';
import { readProgram } from '../tools/program.ts';
import { MOYENS } from './argent/moyens-paiement.ts';
import { DEBLOCAGES, DEBLOCAGES_CONTRAT, REFERENTIELS } from './reglages/referentiel.ts';
import { textsIn } from './textes.testing.ts';

const ROOT = join(import.meta.dirname, '..');

/** Writes keys out that are put together: from a start that has a name, and from both ends of a condition. */
function spellOut(code: string): string {
  for (const [, name, start] of code.matchAll(/(\w+) = '((?:[\w:-]+#|ui\.)[\w.-]*)'/g)) {
    code = code.replaceAll(`\${${name}}`, start).replace(new RegExp(`\\b${name} \\+ '`, 'g'), `'${start}`);
  }
  const start = String.raw`((?:[\w:-]+#|ui\.)[\w.-]*)`;
  const ends = String.raw`[^?{}]*\? '([\w.-]*)' : '([\w.-]*)'`;
  return code
    .replace(new RegExp(String.raw`'${start}' \+\s*\(${ends}\)(?:\s*\+\s*'([\w.-]*)')?`, 'g'), "'$1$2$4' '$1$3$4'")
    .replace(new RegExp(String.raw`\`${start}\$\{${ends}\}([\w.-]*)`, 'g'), '`$1$2$4` `$1$3$4');
}

/**
 * The keys written in the code: `ns#a.b` and `ui.a.b` between quotes, and whatever stands in `key="..."` or before
 * the pipe `translate`. One that goes on at run time (`ui.a.${b}`, `'ui.a.' + b`) is given as the start that it is.
 */
function keysIn(code: string) {
  const quoted =
    /(?<before>key=)?["'`](?<ns>[\w:-]+#)?(?<key>[\w-]*(?:\.[\w-]*)*)(?<after>["'`]\s*\|\s*translate|\$\{)?/g;
  return [...spellOut(code).matchAll(quoted)]
    .map(({ groups }) => groups!)
    .filter(
      ({ ns, key, before, after }) =>
        ns || key.startsWith('ui.') || (key.includes('.') && (before || after?.endsWith('translate'))),
    )
    .map(({ ns = 'default#', key, after }) => ({ key: ns + key, isStart: after === '${' || /(^|[._-])$/.test(key) }));
}

const french = textsIn('fr-FR');
const others = LEXIVO_INITIAL_STATE.available.map(({ id }) => id).filter((id) => id !== 'fr-FR');

test('finds the keys in code and templates', () => {
  const code = `
    <trad key="profil#ui.page.x" /> <trad key="connexion.bio.title" /> <trad [key]="'navbar#ui.robo_' + kind" />
    [attr.aria-label]="'connexion.help' | translate" translateKey(\`ui.token.\${type}.saved\`)
    <trad key="suivi#titre" /> const TEXTE = 'prime#a.'; TEXTE + 'b'; \`\${TEXTE}c\`; 'ui.d_' + (e() ? 'f' : 'g');
    import '../ui.component'; const colour = '#0f5c6e'; navigate('/#/a.b');`;
  expect(keysIn(code).map(({ key, isStart }) => key + (isStart ? '*' : ''))).toEqual([
    'profil#ui.page.x',
    'default#connexion.bio.title',
    'navbar#ui.robo_*',
    'default#connexion.help',
    'default#ui.token.*',
    'suivi#titre',
    'prime#a.*',
    'prime#a.b',
    'prime#a.c',
    'default#ui.d_f',
    'default#ui.d_g',
  ]);
});

test('every text that the application asks for exists', () => {
  const known = [...french.keys()];
  const missing = globSync('{src,libs}/**/*.{ts,html}', { cwd: ROOT })
    .filter((file) => !file.endsWith('.test.ts'))
    .flatMap((file) =>
      keysIn(readFileSync(join(ROOT, file), 'utf8'))
        // A text that follows a count has one key for each plural.
        .filter(
          ({ key, isStart }) => !known.some((k) => (isStart ? k.startsWith(key) : k === key || k === `${key}_other`)),
        )
        .map(({ key }) => `${file}: ${key}`),
    );
  expect(missing).toEqual([]);
});

/** All that an expression can stand for, where its type tells. */
function valuesOf(node: ts.Expression, checker: ts.TypeChecker): string[] | undefined {
  const values = (part: ts.Expression) => valuesOf(part, checker);
  const join = (parts: (string[] | undefined)[]) =>
    parts.reduce((starts, ends) => starts && ends && starts.flatMap((start) => ends.map((end) => start + end)));
  if (ts.isParenthesizedExpression(node)) return values(node.expression);
  if (ts.isConditionalExpression(node)) {
    const [a, b] = [values(node.whenTrue), values(node.whenFalse)];
    return a && b && [...a, ...b];
  }
  if (isSum(node)) return join([values(node.left), values(node.right)]);
  if (ts.isTemplateExpression(node)) {
    return join([
      [node.head.text],
      ...node.templateSpans.flatMap((span) => [values(span.expression), [span.literal.text]]),
    ]);
  }
  const type = checker.getNonNullableType(checker.getTypeAtLocation(node));
  const members = type.isUnion() ? type.types : [type];
  return members.every((member) => member.isLiteral()) ? members.map(({ value }) => String(value)) : undefined;
}

const isSum = (node: ts.Node): node is ts.BinaryExpression =>
  ts.isBinaryExpression(node) && node.operatorToken.kind === ts.SyntaxKind.PlusToken;

test('every text whose key is put together exists, whatever it is made of', { timeout: 600_000 }, () => {
  const { checker, files } = readProgram();
  const missing: string[] = [];
  const visit = (node: ts.Node): void => {
    if (!isSum(node) && !ts.isTemplateExpression(node)) return ts.forEachChild(node, visit);
    const unknown = (valuesOf(node, checker) ?? [])
      // Others are starts, which something else completes.
      .filter((key) => /^([\w:-]+#|ui\.)[\w.-]*[^\W_]$/.test(key))
      .map((key) => (key.includes('#') ? key : `default#${key}`))
      .filter((key) => !french.has(key) && !french.has(`${key}_other`));
    missing.push(...unknown.map((key) => `${relative(ROOT, node.getSourceFile().fileName)}: ${key}`));
  };
  files.forEach(visit);
  expect(missing).toEqual([]);
});

test('every event that frees savings, and every paper that the back end asks for, has its name', () => {
  const evenements = [...DEBLOCAGES, ...DEBLOCAGES_CONTRAT];
  const papiers = [...REFERENTIELS, ...evenements]
    .flatMap(({ listePacks }) => listePacks)
    .flatMap(({ listePiecesJointes }) => listePiecesJointes.map(({ code }) => code));
  const keys = [
    ...evenements.map(({ codeSousMotif }) => `casdeblocage.name.${codeSousMotif}`),
    ...DEBLOCAGES.map(({ codeMotifPrincWebVek }) => `casdeblocage.motif_principal.${codeMotifPrincWebVek}`),
    ...papiers.map((code) => `piecesJustif.name.${code}`),
  ];
  expect(keys.filter((key) => !french.has(`quor-core:base-juridique#${key}`))).toEqual([]);
});

test('every means of payment has its name in the details of a contract', () => {
  const keys = Object.values(MOYENS).map(
    ({ contrat }) => `quor-core:bdb#ui.page.versement-pel.codeModePaiement.${contrat}`,
  );
  expect(keys.filter((key) => !french.has(key))).toEqual([]);
});

const TABLEAUX = [
  ['desktop', DEBLOCAGES],
  ['mobile', DEBLOCAGES],
  ['desktop-pel', DEBLOCAGES_CONTRAT],
  ['mobile-pel', DEBLOCAGES_CONTRAT],
] as const;
test.each(['fr-FR', 'en-GB'].flatMap((lng) => TABLEAUX.map(([page, evenements]) => [lng, page, evenements] as const)))(
  '%s/tableau-deblocage-%s.html tells each event that frees savings, and the papers that prove it',
  (lng, page, evenements) => {
    const html = readFileSync(join(import.meta.dirname, `pages/${lng}/tableau-deblocage-${page}.html`), 'utf8');
    const textes = textsIn(lng);
    const ecrire = (texte = '') =>
      texte
        .replace(/<[^>]*>|\s+/g, ' ')
        .replace(/ +/g, ' ')
        .replaceAll('’', "'")
        .trim();
    const lignes = html.split(/<\/(?:tr|li)>/).map(ecrire);
    const papiersDe = ({ listePacks }: (typeof DEBLOCAGES)[0]) =>
      listePacks
        .filter(({ flagAttestationSimplifiee, flagNoNeedWeb }) => !flagAttestationSimplifiee && !flagNoNeedWeb)
        .flatMap(({ listePiecesJointes }) => listePiecesJointes.map(({ code }) => code));
    const manques = evenements.flatMap((evenement) => {
      const nom = ecrire(textes.get(`quor-core:base-juridique#casdeblocage.name.${evenement.codeSousMotif}`));
      const ligne = lignes.find((une) => une.startsWith(nom))?.toLowerCase();
      const preuves = papiersDe(evenement)
        // Each event asks for these.
        .filter((code) => !evenements.every((autre) => papiersDe(autre).includes(code)))
        .map((code) => ecrire(textes.get(`quor-core:base-juridique#piecesJustif.name.${code}`)));
      return ligne ? preuves.filter((papier) => !ligne.includes(papier.toLowerCase())).map((p) => `${nom}: ${p}`) : nom;
    });
    expect(manques).toEqual([]);
  },
);

test('each shared widget loads the texts that it uses, or stands only in those that do', () => {
  const widgets = globSync('src/app/**/*.{component,routes}.ts', { cwd: ROOT }).map((file) => {
    const code = readFileSync(join(ROOT, file), 'utf8');
    const page = /templateUrl: '(.+?)'/.exec(code)?.[1];
    const all = code + (page ? readFileSync(join(ROOT, dirname(file), page), 'utf8') : '');
    return {
      file,
      selector: /selector: '(.+?)'/.exec(code)?.[1] ?? '',
      code: all,
      loaded: [...all.matchAll(/(?:\*lexivo="|\bns: )'(.+?)'/g)].flatMap(([, ns]) => ns.split(/,\s*/)),
    };
  });
  const hasTexts = (widget: (typeof widgets)[0], ns: string): boolean => {
    // A widget that works out its namespaces is believed.
    if (widget.loaded.includes(ns) || /\*lexivo="[^']|loadNamespaces\(/.test(widget.code)) return true;
    const users = widgets.filter(({ code }) => new RegExp(`<${widget.selector}[\\s/>]`).test(code));
    if (users.length) return users.every((user) => hasTexts(user, ns));
    // A step stands in the frame of its flow; a shared dialog in none.
    const [feature] = /src\/app\/(?!shared)\w[\w-]*\//.exec(widget.file) ?? [];
    return !!feature && widgets.some(({ file, loaded }) => file.startsWith(feature) && loaded.includes(ns));
  };
  const missing = widgets
    .filter(({ file }) => file.startsWith('src/app/shared/'))
    .flatMap((widget) =>
      [...new Set(keysIn(widget.code).map(({ key }) => key.split('#')[0]))]
        .filter((ns) => ns !== 'default' && !hasTexts(widget, ns))
        .map((ns) => `${widget.file}: ${ns}`),
    );
  expect(missing).toEqual([]);
});

test.each(others)('%s holds the same keys as French, with the same values to fill in', (lng) => {
  const shape = (texts: Map<string, string>) =>
    [...texts].map(([key, text]) => [key, ...(text.match(/{{.*?}}/g) ?? []).sort()].join(' ')).sort();
  expect(shape(textsIn(lng))).toEqual(shape(french));
});

test('no French line breaks before its punctuation', () => {
  const loose = [...french].filter(([, text]) => / [?!;:»€%]|« /.test(text.replace(/<[^>]*>/g, '')));
  expect(loose).toEqual([]);
});

test('no line breaks within a telephone number', () => {
  const loose = ['fr-FR', ...others]
    .flatMap((lng) => [...textsIn(lng)])
    .filter(([, text]) => /'tel:[^>]*>[^<]* /.test(text));
  expect(loose).toEqual([]);
});

test('the euro sign follows its amount in each language, as the figures beside it', () => {
  const before = [...french, ...others.flatMap((lng) => [...textsIn(lng)])].filter(([, text]) =>
    /€\s?[\d{]| €/.test(text),
  );
  expect(before).toEqual([]);
});

test('English has one word for each thing, and its own quotation marks', () => {
  const loose = [...textsIn('en-GB')].filter(([, text]) =>
    /\be-mail|\bjunk\b|\bprefix\b|"/.test(text.replace(/<[^>]*>/g, '')),
  );
  expect(loose).toEqual([]);
});
