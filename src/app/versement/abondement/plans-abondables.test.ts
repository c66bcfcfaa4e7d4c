import { type DispositifAbondable, type LigneAbondement } from '@app/core/versement/abondement.model';
import { expect, test } from 'vitest';
import { getPlafonds, getPlansAbondables } from './plans-abondables';

const plan = (typeDispositif: string, codeDispositifMetier = typeDispositif) =>
  ({ typeDispositif, codeDispositifMetier }) as DispositifAbondable;

test('a plan that got what was added to days is listed too', () => {
  const jours = { ...plan('PERCO'), titreDispositif: 'PER', oav: 'VV', cadre: 'CET', montantNet: 225 };
  const plans = getPlansAbondables({ dispositifsAbondables: [plan('PEE')] }, [jours as unknown as LigneAbondement]);
  expect(plans).toMatchObject([
    { code: 'PEE', recu: 0 },
    { code: 'PERCO', titre: 'PER', recu: 225, origines: [] },
  ]);
});

test.each([
  [
    [plan('PEE'), plan('PERCO')],
    ['pee', 'perco'],
  ],
  // One plan, managed in two ways.
  [
    [plan('PEE'), plan('PEE')],
    ['pee', 'perco'],
  ],
  [
    [plan('PEE'), plan('PEE', 'PEE Groupe'), plan('PERCO'), plan('PERCOI')],
    ['pee_ensemble', 'er_ensemble'],
  ],
])('plans of one family share what the employer adds at most', (dispositifsAbondables, attendus) => {
  const plafonds = { plafondPEENonActionnariat: 1000, plafondPERCO: 2000 };
  expect(getPlafonds({ dispositifsAbondables, ...plafonds }, false).map(({ texte }) => texte)).toEqual(attendus);
});
