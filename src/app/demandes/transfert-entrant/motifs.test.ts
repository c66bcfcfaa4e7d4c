import { expect, test } from 'vitest';
import { getAnciens } from '@app/core/demandes/plans-transferables';
import { type Plan } from '@app/core/dispositifs';
import { type SalarieDto } from '@app/core/entreprise/salaries.state';
import { type AvoirsEligibles } from '@app/core/fonds/avoirs-eligibles.service';
import { getMotifsOfferts, getQuittes } from './motifs';

const ES = 'GED_TRSF_VEK_ES';

test.each([
  ['nothing to bring from here', { plans: [], isGroupeTova: false, hasAnciens: false }, [ES]],
  ['savings of a former employer', { plans: [], isGroupeTova: false, hasAnciens: true }, ['GED_TRSF_VEK_INTRA_TC', ES]],
  [
    'a plan under the new law, in the group',
    { plans: [{ pacte: true }], isGroupeTova: true, hasAnciens: false },
    ['GED_TRSF_VEK_PER_PERCOL', 'GED_TRSF_VEK_PER_PERCOL_ART83', ES, 'GED_TRSF_VEK_GRP_TOVA'],
  ],
])('%s', (_, situation, codes) => {
  expect(getMotifsOfferts(situation).map(({ code }) => code)).toEqual(codes);
});

const unPlan = (idDispositif: string, idEntreprise: string, changes: Partial<Plan> = {}) =>
  ({ idDispositif, idEntreprise, typeDispositif: 'PEE', codeRegroupement: 'ES', mtBrut: 100, ...changes }) as Plan;

test.each<[boolean, string, Partial<Plan>, SalarieDto['statut'], Partial<Plan>]>([
  [true, 'an employer that was left', {}, 'SORTI', {}],
  [true, 'one from which the saver has retired', {}, 'RETRAITE', {}],
  [false, 'one for which he works too', {}, 'PRESENT', {}],
  [false, 'an empty plan', { mtBrut: 0 }, 'SORTI', {}],
  [false, 'a contract', { isContrat: true }, 'SORTI', {}],
  [false, 'a plan of another family', { typeDispositif: 'PERCO', codeRegroupement: 'ER' }, 'SORTI', {}],
  [false, 'one whose counterpart is closed', {}, 'SORTI', { flagDispositifSousAutorise: false }],
])('savings can come from here: %s, %s', (isOffert, _, ancien, statut, actuel) => {
  const emplois = [
    { idEntreprise: '1', statut: 'PRESENT' as const },
    { idEntreprise: '2', statut },
  ];
  const plans = [unPlan('A', '1', actuel), unPlan('B', '2', ancien)];
  expect(getAnciens(plans, emplois, '1')).toEqual(isOffert ? [plans[1]] : []);
});

test('a transfer takes along what can move: nothing that is lent, closed, or in own shares', () => {
  const position = (idFonds: string, mtBrut: number, nbPartsBloqueRachat = 0) => ({
    ...{ idFonds, mtBrut, nbParts: mtBrut / 10 },
    positionSalarieFondsEchDto: [{ mtBrut, nbParts: mtBrut / 10, nbPartsBloqueRachat }],
  });
  const tenues = [position('libre', 60), position('vendu', 30), position('CCB1', 20), position('actions', 50)];
  const plans = ['A', 'B', 'C'].map((id) =>
    unPlan(id, '2', { positionsSalarieFondsDto: [...tenues, position('F', 40, 4)] as never }),
  );
  const avoirs = (idDispositif: string, montants: Record<string, number>) => ({
    idDispositif,
    fonds: Object.entries(montants).map(([idFonds, mntArbitrable]) => ({
      ...{ idFonds, mntArbitrable, nbPartsArbitrable: mntArbitrable / 10 },
      operationsEnCours: idFonds === 'vendu' ? [{ nbParts: 3 }] : [],
    })),
  });
  // Nothing is asked of the last one: no plan takes its money.
  const tenus = [
    avoirs('A', { libre: 45, vendu: 0, F: 40, CCB1: 20, actions: 0 }),
    avoirs('B', { CCB1: 20, actions: 0 }),
  ];
  const quittes = getQuittes(plans, tenus as unknown as AvoirsEligibles[]);
  expect(
    quittes.map(({ plan, montant, reste }) => [
      montant,
      reste,
      plan.positionsSalarieFondsDto.map(({ idFonds }) => idFonds).join(),
    ]),
  ).toEqual([
    [45, 125, 'libre,vendu'],
    [0, 200, ''],
    [0, 200, ''],
  ]);
});
