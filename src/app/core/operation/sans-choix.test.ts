import { expect, test } from 'vitest';
import { type Plan, type PositionFonds } from '../dispositifs';
import { type DispositifsEntreprise } from '../entreprise/entreprise.model';
import { type Operation } from './operation.model';
import { getSansChoix } from './sans-choix';

/** A plan that the employer offers, and as it is held. */
const plan = (changes: Partial<Plan>, ...fonds: Partial<PositionFonds>[]) => ({
  offert: {
    idDispositif: String(changes.idDispositif),
    libelleDispositifMetier: 'PEE',
    typeDeDispositif: changes.typeDispositif,
    fondsAutorises: fonds,
  } as Offert,
  tenu: { positionsSalarieFondsDto: [], ...changes, idDispositif: String(changes.idDispositif) } as unknown as Plan,
});
type Offert = DispositifsEntreprise['dispositifs'][number];
const lire = (operation: Partial<Operation>, plans: readonly ReturnType<typeof plan>[]) =>
  getSansChoix(
    operation as Operation,
    { dispositifs: plans.map(({ offert }) => offert) },
    plans.map(({ tenu }) => tenu),
  );
const fonds = (libelleFonds: string, part: number, changes: Partial<PositionFonds> = {}) => ({
  libelleFonds,
  flagINT: true,
  pourcentageDefautINT: part,
  ...changes,
});
const PILOTE = { gestion: 'pilote' } as const;

test.each<[string, ReturnType<typeof plan>, string[]]>([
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
  const phrases = lire({ casDeGestion: 'INT' }, [dispositif]).map(({ key, interpolation }) =>
    [key.split('.').at(-1), interpolation?.['libelleFonds'] ?? interpolation?.['profilRisque']]
      .filter(Boolean)
      .join(' '),
  );
  expect(phrases).toEqual(expected);
});

test('one plan alone is not told where another takes an unknown part', () => {
  const plans = [plan({}, fonds('A', 30), fonds('B', 20)), plan(PILOTE, fonds('C', 50))];
  expect(lire({ casDeGestion: 'INT' }, plans)).toEqual([]);
});

test('participation looks at its own shares', () => {
  const libre = { gestion: 'libre' } as const;
  const dispositif = plan(libre, fonds('A', 100), fonds('B', 0, { flagRSP: true, pourcentageDefautRSP: 100 }));
  expect(lire({ casDeGestion: 'RSP' }, [dispositif])[0].interpolation).toMatchObject({
    libelleFonds: 'B',
    titreDispo: 'PEE',
    modeGestionDispositif: 'libre',
  });
});

test.each<[string, Partial<Operation>, string[]]>([
  ['days', { casDeGestion: 'VVENT' }, ['transfert-cet#transfert-cet.sans_choix']],
  [
    'days, with some that the employer adds to who places them',
    { casDeGestion: 'VVENT', cetNbJoursTransferables: 10, cetNbJoursTransferablesAbd: 2 },
    ['transfert-cet#transfert-cet.sans_choix', 'transfert-cet#transfert-cet.ajout_perdu'],
  ],
  [
    'days of the employer alone',
    { casDeGestion: 'VVENT', cetNbJoursTransferables: 0, cetNbJoursTransferablesAbd: 2 },
    ['transfert-cet#transfert-cet.ajout_perdu'],
  ],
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
  const phrases = lire(operation, [plan({ typeDispositif: 'PERCO' }, fonds('Monétaire', 100))]);
  expect(phrases.flatMap(({ key, blocage }) => [key, ...(blocage ? [blocage] : [])])).toEqual(expected);
});

test('days that the employer adds are not lost by who can place none', () => {
  const jours = { casDeGestion: 'VVENT', cetNbJoursTransferables: 0, cetNbJoursTransferablesAbd: 2 } as const;
  const fermes = [plan({}), plan({}, fonds('Monétaire', 0, { statutFonds: 'Fermé' }))];
  expect(lire(jours, fermes)).toEqual([{ key: 'transfert-cet#transfert-cet.sans_choix' }]);
});

test('a first bonus goes into a plan that the saver does not hold yet: its offer tells where, and for how long', () => {
  const offert = {
    idDispositif: 'P',
    libelleDispositifMetier: 'PEE',
    typeDeDispositif: 'PEE',
    modeDeGestion: 'Libre',
    dureeBlocage: 5,
    fondsAutorises: [fonds('Monétaire', 100, { idFonds: '1' }), fonds('Forêts', 0, { idFonds: '2' })],
  } as unknown as Offert;
  const jours = new Map([
    ['1', { jour: '2026-12-31' }],
    ['2', { jour: '2027-01-04' }],
  ]);
  const lireOffre = (offre: object, tenus: Plan[] = []) =>
    getSansChoix({ casDeGestion: 'INT' } as Operation, { dispositifs: [{ ...offert, ...offre }], jours }, tenus);
  // Other money may come there first.
  expect(lireOffre({})).toMatchObject([
    { interpolation: { titreDispo: 'PEE', libelleFonds: 'Monétaire' }, blocage: 5 },
  ]);
  const positionSalarieFondsEchDto = [{ dtEcheance: '2029-06-01', mtBrut: 1, nbParts: 1 }];
  const tenu = { idDispositif: 'P', codeDispositifMetier: 'PEE', dureeBlocage: 5, positionsSalarieFondsDto: [] };
  // The part that is managed apart holds money already.
  const autre = { ...tenu, idDispositif: 'Q', positionsSalarieFondsDto: [{ positionSalarieFondsEchDto }] };
  const tenus = [tenu, autre] as unknown as Plan[];
  expect(lireOffre({}, tenus)).toMatchObject([{ blocage: '2031-06-01' }]);
  expect(lireOffre({ codeDispositifMetier: 'PEE' }, tenus.slice(1))).toMatchObject([{ blocage: '2031-06-01' }]);
  // All of its funds are bought, each on its day.
  expect(lireOffre({ modeDeGestion: 'Piloté' }, tenus)).toMatchObject([{ blocage: 5 }]);
});
