import { expect, test } from 'vitest';
import { type Affichage, getMouvements } from './mouvements';
import { type Operation } from './operation.model';
import { uneInstruction, uneOperation } from './operation.testing';

/** "plan total: fund figures", with "+" before what the employer added. */
const dessin = (operation: Partial<Operation>, affichage?: Affichage) =>
  getMouvements(uneOperation(operation), affichage).map(
    ({ sens, nomDispositif, lignes, total }) =>
      `${sens} ${nomDispositif} ${total}: ${lignes
        .map(({ nomFonds, chiffres }) =>
          [nomFonds, ...chiffres.map((c) => (c.isAbondement ? '+' : '') + c.valeur)].join(' '),
        )
        .join(', ')}`,
  );

const versement = (idDispositif: string, montantNet: number, changes = {}) =>
  uneInstruction({
    idDispositif,
    nomDispositif: `P${idDispositif}`,
    libelleDispositifMetier: `P${idDispositif}`,
    montantNet,
    ...changes,
  });
const ABD = { origineAvoirs: 'ABD' };

test('a payment: each plan with its funds, the employer apart, in the order of the plans', () => {
  const instructions = [versement('12', 40), versement('12', 20, ABD), versement('7', 60), versement('7', 30, ABD)];
  expect(dessin({ instructions }, 'montant')).toEqual([
    'cible P7 90: Monétaire 60 +30',
    'cible P12 60: Monétaire 40 +20',
  ]);
});

test('a top-up alone stands beside a payment of nothing', () => {
  expect(dessin({ casDeGestion: 'ABD', instructions: [versement('7', 20, ABD)] }, 'montant')).toEqual([
    'cible P7 20: Monétaire 0 +20',
  ]);
});

test('money that is paid out leaves its plans, but a bonus goes to them', () => {
  const instructions = [versement('7', 60)];
  const reglements = [{ type: 'VIROUT', nomBeneficiaire: '' } as const];
  expect(dessin({ instructions, reglements })).toEqual(['source P7 60: Monétaire 60']);
  for (const casDeGestion of ['INT', 'RSP']) {
    expect(dessin({ instructions, reglements, casDeGestion })).toEqual(['cible P7 60: Monétaire 60']);
  }
  expect(dessin({ instructions, type: 'RACH_AE' })).toEqual(['source P7 60: Monétaire 60']);
});

const source = uneInstruction({ indicateurArbitrage: 'Source', montantNet: 170 });
const cible = (changes = {}) =>
  uneInstruction({ indicateurArbitrage: 'Cible', idFonds: '104', nomFonds: 'Actions', ...changes });

test('a switch: the lines of a fund are summed, top-up and parts too', () => {
  const instructions = [
    source,
    cible({ montantNet: 50.1, montantAbondementNet: 10, nombreDeParts: 0.1, nombreDePartsAbdt: 1 }),
    cible({ montantNet: 50.2, montantAbondementNet: 10, nombreDeParts: 0.2, nombreDePartsAbdt: 2 }),
    cible({ montantNet: 50, idFonds: undefined, nomFonds: 'Sans code', idInstruction: '3' }),
    cible({ montantNet: 1, idFonds: undefined, nomFonds: 'Autre sans code', idInstruction: '4' }),
  ];
  expect(dessin({ type: 'ARB', instructions })).toEqual([
    'source PEE 170: Monétaire 170',
    'cible PEE 171.3: Actions 100.3 0.3 +3, Sans code 50, Autre sans code 1',
  ]);
});

test('pockets and managements of one plan have their own headings', () => {
  const instructions = [
    versement('7', 1, { naturePoche: 'VVDF' }),
    versement('7', 2, { naturePoche: 'ES' }),
    versement('7', 3, { naturePoche: 'ES', modeDeGestion: 'Piloté' }),
  ];
  const groupes = getMouvements(uneOperation({ instructions }));
  expect(groupes.map(({ naturePoche, modeDeGestion, total }) => [naturePoche, modeDeGestion, total])).toEqual([
    ['VVDF', 'Libre', 1],
    ['ES', 'Libre', 2],
    ['ES', 'Piloté', 3],
  ]);
});

test('a legal maturity: parts by their share, and what is relocked says so', () => {
  const operation = uneOperation({
    type: 'ECHLEG',
    specifiqueEcheanceLegale: {
      montantSource: 100,
      nbPartsSource: 3.33333,
      asRachat: true,
      asReblocage: true,
      asArbitrage: true,
    },
    instructions: [cible({ type: 'REINV', pourcentage: '50' }), cible({ type: 'ARB', pourcentage: 25 })],
  });
  const groupes = getMouvements(operation);
  expect(groupes.map(({ lignes }) => lignes[0].chiffres[0].valeur)).toEqual([1.6667, 0.8333]);
  expect(groupes.map(({ blocageCinqAns }) => blocageCinqAns)).toEqual([true, false]);
});

test.each<[string, string[]]>([
  ['GAG_CASH', ['cible']],
  ['PER_CASH', ['source']],
  ['SECURIS', ['cible', 'cible']],
])('a transfer of kind %s shows %j', (casDeGestion, expected) => {
  const instructions = [source, cible({ idDispositif: '8' })];
  const groupes = getMouvements(uneOperation({ type: 'TRSF', casDeGestion, instructions }));
  expect(groupes.map(({ sens }) => sens)).toEqual(expected);
});

test('each price that was applied, by day', () => {
  const instructions = [
    cible({ nombreDeParts: 2, vlReel: 10, dateVlReel: '2026-03-02' }),
    cible({ nombreDeParts: 1, vlReel: 9, dateVlReel: '2026-03-01' }),
    cible({ nombreDeParts: 1 }),
  ];
  expect(getMouvements(uneOperation({ instructions }))[0].lignes[0].prix).toEqual([
    { date: '2026-03-01', vl: 9, parts: 1, partsAbondement: 0 },
    { date: '2026-03-02', vl: 10, parts: 2, partsAbondement: 0 },
  ]);
});
