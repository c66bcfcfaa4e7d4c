import { expect, test } from 'vitest';
import { type Dispositif } from './dispositifs.model';
import { getDisponibilites } from './echeances';
import { getGestion, toPlans } from './plan';

test.each([
  ['PILOTE', 'pilote'],
  ['Piloté', 'pilote'],
  ['Libre', 'libre'],
  ['XYZ', 'libre'],
  [undefined, 'integrale'],
])('a plan whose record says %s is managed so: %s', (mode, gestion) => {
  expect(getGestion(mode)).toBe(gestion);
});

test('what a record leaves out is settled once', () => {
  const recu = {
    codeDispositif: 'D1',
    codeDispositifMetier: '',
    libelleDispositif: 'PEE',
    typeDispositif: 'PERCO',
    typeGestionnaire: 'ASSURANCE',
    codeRegroupement: 'RC',
    positionsSalarieFondsDto: [{ mtBrut: 1.1 }, { mtBrut: 2.2 }],
  } as unknown as Dispositif;
  expect(toPlans([recu])[0]).toMatchObject({
    codeDispositifMetier: 'D1',
    libelleDispositifMetier: 'PEE',
    isAssurantiel: true,
    isContrat: true,
    mtBrut: 3.3,
  });
});

test('no day frees the money of a contract, whatever its record names', () => {
  const position = {
    mtBrut: 10,
    mtBrutDispo: 10,
    nbParts: 1,
    positionSalarieFondsEchDto: [{ mtBrut: 10, nbParts: 1 }],
  };
  const recu = {
    typeDispositif: 'ART 83',
    codeRegroupement: 'RC',
    mtBrutDispo: 10,
    positionsSalarieFondsDto: [position],
  };
  const [plan] = toPlans([recu as unknown as Dispositif]);
  expect(plan.mtBrutDispo).toBe(0);
  expect(getDisponibilites([{ listeDispositifsDto: [plan] }])).toMatchObject([{ quand: 'rente', total: 10 }]);
});

test.each([
  ['another employer', { idEntreprise: '2', nomEntreprise: 'Brume' }, 'Contrat (Lac)', 'Contrat (Brume)'],
  ['the same employer', { numeroContratPER: 'CR-2' }, 'Contrat (CR-1)', 'Contrat (CR-2)'],
  ['the same plan', { codeDispositifMetier: 'A' }, 'Contrat', 'Contrat'],
  ['another name', { libelleDispositifMetier: 'PEE', libelleDispositif: 'PEE' }, 'Contrat', 'PEE'],
])('two plans, the second with %s, are called %s', (_, changes, ...noms) => {
  const recu = {
    codeDispositifMetier: 'A',
    libelleDispositifMetier: 'Contrat',
    libelleDispositif: 'Vos versements',
    idEntreprise: '1',
    nomEntreprise: 'Lac',
    numeroContratPER: 'CR-1',
  };
  const autre = { ...recu, codeDispositifMetier: 'B', ...changes };
  const poches = [recu, autre].map((un) => ({ ...un, libelleDispositif: 'Employeur' }));
  const plans = toPlans([recu, autre, ...poches] as unknown as Dispositif[]).slice(0, 2);
  expect(plans.map(({ nom }) => nom)).toEqual(noms);
  // Nor are their pockets taken for those of one plan.
  const [un, deux] = plans.map(({ nomExact }) => nomExact);
  expect(un === deux).toBe(noms[0] === noms[1]);
});

test.each([
  ['its only pocket', 'PER, déduits', { libelleDispositif: 'PER, déduits' }, 'PER'],
  ['one of its pockets', 'PER, déduits', {}, 'PER, déduits'],
  ['one of its pockets, which are all called alike', 'PER, employeur', {}, 'PER'],
  ['a pocket that does not name its plan', 'Versements déduits', {}, 'PER, Versements déduits'],
  ['a pocket beside one whose money is on its way', 'PER, déduits', { mtBrut: 0 }, 'PER, déduits'],
  ['a plan beside another', 'PER, déduits', { codeDispositifMetier: 'B', libelleDispositifMetier: 'PEE' }, 'PER'],
])('money is named for %s', (_, libelleDispositif, autre, nom) => {
  const plan = { codeDispositifMetier: 'A', libelleDispositifMetier: 'PER', idEntreprise: '1', mtBrut: 10 };
  const plans = toPlans([
    { ...plan, idDispositif: '1', libelleDispositif },
    { ...plan, idDispositif: '2', libelleDispositif: 'PER, employeur', ...autre },
  ] as unknown as Dispositif[]);
  expect(plans[0].nomExact).toBe(nom);
});
