import { expect, test } from 'vitest';
import { grouperPlans, ordreDispositifs, ordreSupports } from './dispositifs-metier';
import { type CodeRegroupement, type Plan, type PositionFonds } from './dispositifs.model';
import { toPositions } from './plan';

const plan = (codeDispositifMetier: string, values: Partial<Plan> = {}) =>
  ({ codeDispositifMetier, codeRegroupement: 'ES', positionsSalarieFondsDto: [], ...values }) as unknown as Plan;

test('plans of one business code become one, in the order in which they come', () => {
  const [per, pee, ...others] = grouperPlans([
    plan('20', { codeRegroupement: 'ER', naturePoche: 'VVNDF', ordreAffichageDispositif: 3 }),
    plan('3'),
    plan('20', { codeRegroupement: 'ER', naturePoche: 'VVDF', ordreAffichageDispositif: 12, flagDeployePacte: true }),
    plan('3'),
  ]);
  expect(others).toEqual([]);
  expect(per).toMatchObject({
    codeDispositifMetier: '20',
    ordreAffichage: 12,
    flagDeployePacte: true,
    faqEgain: 'ZARV_D_PACTE_VEK_VV',
  });
  expect(per.listDispos.map(({ naturePoche }) => naturePoche)).toEqual(['VVNDF', 'VVDF']);
  expect(pee).toMatchObject({ codeDispositifMetier: '3', faqEgain: 'ZARV_D_VEK_VV' });
});

test('a top-up starts with employee savings, another payment ends with it; a plan without an order comes last', () => {
  const family = (codeRegroupement: CodeRegroupement, ordreAffichageDispositif?: number) =>
    plan(`${codeRegroupement} ${ordreAffichageDispositif ?? '-'}`, { codeRegroupement, ordreAffichageDispositif });
  const list = grouperPlans([family('ES'), family('ER', 1), family('ES', 10), family('ES', 9)]);
  const codes = (type: string) => ordreDispositifs(list, type).map((card) => card.codeDispositifMetier);
  expect(codes('abondement')).toEqual(['ES 9', 'ES 10', 'ES -', 'ER 1']);
  expect(codes('versement-es')).toEqual(['ER 1', 'ES 9', 'ES 10', 'ES -']);
});

test('funds are ordered by risk and name, or as the plan says', () => {
  const fonds = [
    { libelleFonds: 'B', SRRI: 2, ordreAffichage: 10 },
    { libelleFonds: 'Sans risque connu', ordreAffichage: 9 },
    { libelleFonds: 'A', SRRI: 2 },
    { libelleFonds: 'C', SRRI: 1, ordreAffichage: 11 },
  ] as PositionFonds[];
  const names = (flagForcageOrdreFond: 'Y' | 'N') =>
    ordreSupports([plan('1', { flagForcageOrdreFond, positionsSalarieFondsDto: fonds })])[0]
      .positionsSalarieFondsDto.map(({ libelleFonds }) => libelleFonds)
      .join();
  expect(names('N')).toBe('C,A,B,Sans risque connu');
  expect(names('Y')).toBe('Sans risque connu,B,C,A');
});

test('a fund has a name, whichever of the two it comes with', () => {
  const fonds = [{ libelle: 'Monétaire' }, { libelle: 'MON', libelleFonds: 'Monétaire' }] as PositionFonds[];
  expect(toPositions(fonds).map(({ libelleFonds }) => libelleFonds)).toEqual(['Monétaire', 'Monétaire']);
});
