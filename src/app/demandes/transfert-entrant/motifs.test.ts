import { expect, test } from 'vitest';
import { getMotifsOfferts } from './motifs';

const ES = 'GED_TRSF_VEK_ES';

test.each([
  ['nothing held', [], false, [ES]],
  ['an empty plan of a former employer', [{ mtBrut: 0, idEntreprise: '2' }], false, [ES]],
  ['a cent with a former employer', [{ mtBrut: 0.01, idEntreprise: '2' }], false, ['GED_TRSF_VEK_INTRA_TC', ES]],
  ['savings with the own one', [{ mtBrut: 500, idEntreprise: '1' }], false, [ES]],
  [
    'a plan under the new law, in the group',
    [{ mtBrut: 0, idEntreprise: '1', pacte: true }],
    true,
    ['GED_TRSF_VEK_PER_PERCOL', 'GED_TRSF_VEK_PER_PERCOL_ART83', ES, 'GED_TRSF_VEK_GRP_TOVA'],
  ],
])('%s', (_, plans, isGroupeTova, codes) => {
  expect(getMotifsOfferts({ plans, idEntreprise: '1', isGroupeTova }).map(({ code }) => code)).toEqual(codes);
});
