import { expect, test } from 'vitest';
import { type Plan } from '../dispositifs';
import { getVersables } from './plans';

const poche = (naturePoche: string, codeDispositifMetier = 'PER', isContrat = false) =>
  ({
    naturePoche,
    codeDispositifMetier,
    isContrat,
    flagDispositifVVautoriseC: true,
    flagDispositifSousAutorise: true,
    flagDispositifActif: true,
    flagVVE: true,
  }) as Plan;

test.each([
  [
    'what savers pay in, not the company beside them',
    [poche('VVDF'), poche('VVNDF'), poche('ES'), poche('CO')],
    [0, 1],
  ],
  ['none: contributions are the company’s, also alone', [poche('CO')], []],
  ['the only one of a plan without others', [poche('ES')], [0]],
  ['its own, whatever another plan has', [poche('ES'), poche('VVDF', 'AUTRE')], [0, 1]],
  ['those of a contract, which shares payments out itself', [poche('CO', 'PER', true)], [0]],
])('of the pockets of a plan, a payment goes into %s', (_, plans, ouverts) =>
  expect(getVersables(plans).map((plan) => plans.indexOf(plan))).toEqual(ouverts),
);
