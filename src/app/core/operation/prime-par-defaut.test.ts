import { expect, test } from 'vitest';
import { type Dispositif, type PositionFonds } from '../dispositifs';
import { getPrimeParDefaut } from './prime-par-defaut';

const plan = (changes: Partial<Dispositif>, ...fonds: Partial<PositionFonds>[]) =>
  ({ libelleDispositifMetier: 'PEE', positionsSalarieFondsDto: fonds, ...changes }) as Dispositif;
const fonds = (libelleFonds: string, part: number, changes: Partial<PositionFonds> = {}) => ({
  libelleFonds,
  flagINT: true,
  pourcentageDefautINT: part,
  ...changes,
});
const PILOTE = { modeGestionDispositif: 'PILOTE' } as const;

test.each<[string, Dispositif, string[]]>([
  ['the first fund that takes all', plan({}, fonds('A', 0), fonds('B', 100), fonds('C', 100)), ['fonds B']],
  ['nothing for a fund closed to it', plan({}, fonds('A', 100, { flagINT: false })), []],
  ['nothing when no fund takes all', plan({}, fonds('A', 99.99)), []],
  ['nothing for a piloted plan that takes none', plan({ ...PILOTE, grillesPilotageDto: [] }, fonds('A', 0)), []],
  [
    "the saver's own profile",
    plan(
      {
        ...PILOTE,
        profilePilotageDto: { profilDeRisque: 'Prudent' },
        grillesPilotageDto: [{ profilDeRisque: 'Équilibré' }],
      },
      fonds('A', 60),
      fonds('B', 40),
    ),
    ['profil_risque prudent'],
  ],
  ['a piloted plan without a profile', plan(PILOTE, fonds('A', 100)), ['no_profil']],
])('a bonus without a choice: %s', (_, dispositif, expected) => {
  const phrases = getPrimeParDefaut('INT', [dispositif]).map(({ key, interpolation }) =>
    [key.split('.').at(-1), interpolation['libelleFonds'] ?? interpolation['profilRisque']].filter(Boolean).join(' '),
  );
  expect(phrases).toEqual(expected);
});

test('participation looks at its own shares', () => {
  const dispositif = plan({}, fonds('A', 100), fonds('B', 0, { flagRSP: true, pourcentageDefautRSP: 100 }));
  expect(getPrimeParDefaut('RSP', [dispositif])[0].interpolation).toMatchObject({ libelleFonds: 'B' });
});
