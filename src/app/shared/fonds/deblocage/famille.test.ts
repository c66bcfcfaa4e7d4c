import { expect, test } from 'vitest';
import { filterFamille, getFamilleDeblocage } from './famille';

test.each<[string, string, string | undefined, string?]>([
  ['ART 83', 'Contrat retraite', 'article83'],
  ['NEUF', 'Contrat retraite', 'article83', 'RC'],
  ['PERCO', 'PER COL', 'percol'],
  ['PERCO', 'PER collectif', 'percol'],
  ['PERCO', 'PERCO', 'perco'],
  ['PEE', 'PEE', 'pee'],
  ['CTO', 'Titres', undefined],
])('%s named "%s" follows %s', (typeDispositif, libelle, famille, codeRegroupement) => {
  expect(getFamilleDeblocage({ typeDispositif, codeRegroupement }, libelle)).toBe(famille);
});

const PAGE =
  '<p>Toujours</p><p class="all pee">Mariage</p><p class="all pee percol">Décès</p><p class="all perco">Fin</p>';

test.each([
  ['pee', 'ToujoursMariageDécès'],
  ['percol', 'ToujoursDécès'],
  [undefined, 'Toujours'],
] as const)('%s sees its own cases only', (famille, texte) => {
  const { body } = new DOMParser().parseFromString(filterFamille(PAGE, famille), 'text/html');
  expect(body.textContent).toBe(texte);
});
