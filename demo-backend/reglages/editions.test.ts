import { existsSync, globSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { expect, test } from 'vitest';
import { EDITIONS } from '../../src/app/core/config/editions.ts';
import { getTelephone } from '../../src/app/core/utils/telephone.ts';
import { textsIn } from '../textes.testing.ts';
import { EDITIONS as SITES } from './editions.ts';

const SRC = join(import.meta.dirname, '../../src');
const ICONES = [...readFileSync(join(SRC, 'index.html'), 'utf8').matchAll(/data-href="(.+?)"/g)].map(([, nom]) => nom);
const textes = textsIn('fr-FR');
const TEXTES = [...textes.keys()];
/** The texts of which each edition has its own, up to its name. */
const PROPRES = TEXTES.filter((key) => /[._]kor$/.test(key)).map((key) => key.slice(0, -'kor'.length));

test.each(Object.entries(EDITIONS))('%s has its site, logo, icons and texts, and one number', (tcc, edition) => {
  const { formatLogo, imageGroupe, imageRente = {} } = edition;
  const images = [`logo_${tcc}.${formatLogo}`, imageGroupe, ...Object.values(imageRente)].flatMap((nom) =>
    nom ? `images/${nom}` : [],
  );
  const fichiers = [...images, ...ICONES.map((nom) => `fav/${tcc}/${nom}`)];
  expect(fichiers.filter((fichier) => !existsSync(join(SRC, 'assets', fichier)))).toEqual([]);
  expect(PROPRES.filter((debut) => !TEXTES.includes(debut + tcc))).toEqual([]);
  const { telephone } = SITES.find((site) => site.tcc === tcc)!;
  expect(textes.get(`connexion#connexion.service.client.${tcc}`)).toContain(getTelephone(telephone, 'fr').lien);
  expect(ICONES.length && PROPRES.length).toBeGreaterThan(0);
});

test('each icon and picture that the application names has its file', () => {
  const fichiers = globSync('assets/{icons,images}/*', { cwd: SRC }).map((fichier) => basename(fichier));
  // Of a name that is put together only the start is known.
  const noms = /([\w-]+)(\$\{[^}]+\}|' \+ [^'"`]+ \+ ')?\.(?:svg|png)\b/g;
  const manquants = globSync('{app,shell}/**/*.{ts,html,css}', { cwd: SRC })
    .filter((source) => !source.endsWith('.test.ts'))
    .flatMap((source) =>
      [...readFileSync(join(SRC, source), 'utf8').matchAll(noms)]
        .filter(([nom, debut, suite]) => !fichiers.some((un) => (suite ? un.startsWith(debut) : un === nom)))
        .map(([nom]) => `${source}: ${nom}`),
    );
  expect(manquants).toEqual([]);
});
