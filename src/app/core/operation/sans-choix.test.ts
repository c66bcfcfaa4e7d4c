import { expect, test } from 'vitest';
import { type Plan, type PositionFonds } from '../dispositifs';
import { type Operation } from './operation.model';
import { getSansChoix } from './sans-choix';

const plan = (changes: Partial<Plan>, ...fonds: Partial<PositionFonds>[]) =>
  ({ libelleDispositifMetier: 'PEE', positionsSalarieFondsDto: fonds, ...changes }) as Plan;
const fonds = (libelleFonds: string, part: number, changes: Partial<PositionFonds> = {}) => ({
  libelleFonds,
  flagINT: true,
  pourcentageDefautINT: part,
  ...changes,
});
const PILOTE = { gestion: 'pilote' } as const;

test.each<[string, Plan, string[]]>([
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
  const phrases = getSansChoix({ casDeGestion: 'INT' } as Operation, [dispositif]).map(({ key, interpolation }) =>
    [key.split('.').at(-1), interpolation?.['libelleFonds'] ?? interpolation?.['profilRisque']]
      .filter(Boolean)
      .join(' '),
  );
  expect(phrases).toEqual(expected);
});

test('one plan alone is not told where another takes an unknown part', () => {
  const plans = [plan({}, fonds('A', 30), fonds('B', 20)), plan(PILOTE, fonds('C', 50))];
  expect(getSansChoix({ casDeGestion: 'INT' } as Operation, plans)).toEqual([]);
});

test('participation looks at its own shares', () => {
  const libre = { gestion: 'libre' } as const;
  const dispositif = plan(libre, fonds('A', 100), fonds('B', 0, { flagRSP: true, pourcentageDefautRSP: 100 }));
  expect(getSansChoix({ casDeGestion: 'RSP' } as Operation, [dispositif])[0].interpolation).toMatchObject({
    libelleFonds: 'B',
    libelleDispositifMetier: 'PEE',
    modeGestionDispositif: 'libre',
  });
});

test.each<[string, Partial<Operation>, string[]]>([
  ['days', { casDeGestion: 'VVENT' }, ['transfert-cet#transfert-cet.sans_choix']],
  [
    'a maturity',
    { casDeGestion: 'ECHLEG', operationCollective: { optionDefautEcheanceLegale: 'REMB' } as never },
    ['amed#amed.sans_choix.REMB'],
  ],
  ['a maturity whose default is not told', { casDeGestion: 'ECHLEG' }, []],
  [
    'a maturity whose default is not known',
    { casDeGestion: 'ECHLEG', operationCollective: { optionDefautEcheanceLegale: 'XYZ' } as never },
    [],
  ],
  [
    'a bonus, with the lock of its plan',
    { casDeGestion: 'INT', idEnt: '1' },
    ['prime#ui.page.prime.dispo.fonds', 'retraite'],
  ],
])('each letter has its own default: %s', (_, operation, expected) => {
  const plans = ['1', '2'].map((idEntreprise) =>
    plan({ idEntreprise, typeDispositif: 'PERCO' }, fonds('Monétaire', 100)),
  );
  const phrases = getSansChoix(operation as Operation, plans);
  expect(phrases.flatMap(({ key, blocage }) => [key, ...(blocage ? [blocage] : [])])).toEqual(expected);
});
