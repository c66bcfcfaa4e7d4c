import { expect, test } from 'vitest';
import { type PositionsProgramme } from '@app/core/rachat/rachat.model';
import { getEpargnes, getNatureFiscale, getPlansTires, getSources } from './sources';

const dispositif = (idDispositif: string, montantEligible: number, naturePocheDispositif: string, nature: string) => ({
  idDispositif,
  montantEligible,
  naturePocheDispositif,
  naturesFiscalesDispositif: ['RETRAITE', nature],
});
const position = (...dispositifs: PositionsProgramme['dispositifs']): PositionsProgramme => ({
  idEnt: '1',
  dispositifs,
});
const plans = [
  { idDispositif: 'E1', codeRegroupement: 'ES' as const },
  { idDispositif: 'E2', codeRegroupement: 'ES' as const },
  { idDispositif: 'R1', codeRegroupement: 'ER' as const },
  { idDispositif: 'R2', codeRegroupement: 'ER' as const },
];
const nommes = plans.map((plan) => ({
  ...plan,
  codeDispositifMetier: plan.codeRegroupement,
  libelleDispositifMetier: 'Plan',
  mtBrut: 100,
  nom: `Plan ${plan.codeRegroupement}`,
  nomExact: `Poche ${plan.idDispositif}`,
}));

const deux = position(
  dispositif('E1', 0.1, 'ES', 'COURT_TERME'),
  dispositif('E2', 0.2, 'VVDF', 'COURT_TERME'),
  dispositif('R1', 100, 'VVDF', 'RENTE'),
  dispositif('R2', 50, 'VVNDF', 'CAPITAL'),
);

test('savings and retirement savings are drawn on apart', () => {
  expect(getEpargnes(deux, plans)).toEqual(['es', 'er']);
  const of = (epargne: string) => getSources(deux, plans, epargne).map(({ source, montant }) => [source, montant]);
  expect(of('es')).toEqual([
    ['all', 0.3],
    ['vvdf', 0.2],
  ]);
  expect(of('er')).toEqual([
    ['all', 150],
    ['vvdf', 100],
    ['vvndf', 50],
  ]);
});

test.each([
  ['es', 'vvdf', 'recap.impot_ajoute'],
  ['es', 'all', 'recap.impot_partie'],
  ['er', 'vvndf', 'saisie_detail.impot.gains'],
] as const)('%s, %s: taxed with the income as %s says', (epargne, source, impots) => {
  expect(getPlansTires(deux, nommes, epargne, source).impots).toBe(`rachat#ui.page.rachat.${impots}`);
});

const trois = position(...deux.dispositifs, dispositif('R3', 50, 'ES', 'CAPITAL'));
const aTrois = [...nommes, { ...nommes[3], idDispositif: 'R3', nomExact: 'Poche R3' }];
const vides = nommes.map((plan) => ({ ...plan, mtBrut: 0 }));

// What is left afterwards is that of the part alone.
test.each([
  ['all of a plan', deux, 'all', nommes, ['Plan ER'], false],
  ['one pocket of it', deux, 'vvdf', nommes, ['Poche R1'], false],
  ['several, by what they have in common', trois, 'vvndf', aTrois, ['Plan ER'], true],
  ['one pocket, beside one whose money is on its way', deux, 'vvdf', vides, ['Poche R1'], false],
] as const)('savings that are drawn on are named: %s', (_, eligibles, source, tenus, noms, hasPartie) => {
  const tires = getPlansTires(eligibles, tenus, 'er', source);
  expect([tires.noms, !!tires.partie]).toEqual([noms, hasPartie]);
});

test('kinds of savings that an order names alike are one choice', () => {
  const titres = { idDispositif: 'T1', codeRegroupement: 'HES' as const };
  const avec = position(...deux.dispositifs, dispositif('T1', 10, 'ES', 'COURT_TERME'));
  expect(getEpargnes(avec, [...plans, titres])).toEqual(['es,hes', 'er']);
  expect(getSources(avec, [...plans, titres], 'es,hes')[0]).toEqual({ source: 'all', montant: 10.3 });
});

test('retirement savings taxed in one way are drawn on by pocket', () => {
  const une = position(dispositif('R1', 100, 'VVDF', 'RENTE'), dispositif('R2', 50, 'ES', 'RENTE'));
  expect(getSources(une, plans, 'er').map(({ source }) => source)).toEqual(['vvdf', 'vvndf']);
  // What the employer gave is not taxed with the income.
  expect(getPlansTires(une, nommes, 'er', 'vvndf').impots).toBeUndefined();
});

test.each([
  ['es', 'all', 'COURT_TERME'],
  ['er', 'all', 'RETRAITE'],
  ['er', 'vvdf', 'RETRAITE_VVDF'],
  ['er', 'vvndf', 'RETRAITE_HVVDF'],
] as const)('%s, %s: %s', (epargne, source, nature) => {
  expect(getNatureFiscale(deux, plans, epargne, source)).toBe(nature);
});
