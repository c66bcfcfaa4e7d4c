import { afterEach, expect, test, vi } from 'vitest';
import { type Plan } from '../dispositifs';
import { type Entreprise } from '../entreprise';
import { type SalarieDto } from '../entreprise/salaries.state';
import { type VersementPropose } from './abondement.model';
import { getAbondementGagnable } from './encore-abonde';
import { type Offre } from './plans';

afterEach(() => vi.useRealTimers());

const PLAN = {
  idDispositif: 'P',
  flagDispositifVVautoriseC: true,
  flagDispositifSousAutorise: true,
  flagDispositifActif: true,
  flagVVE: true,
  positionsSalarieFondsDto: [],
} as unknown as Plan;
const RAPIDE = { idFonds: 'R', statutFonds: 'Actif', vvautoriseC: true };
const LENT = { ...RAPIDE, idFonds: 'L', periodiciteVlFonds: 'hebdomadaire', flagAbondableVV: true };
const ABONDE = { ...RAPIDE, idFonds: 'A', flagAbondableVV: true };
const FERME = { ...ABONDE, idFonds: 'F', vvautoriseC: false };
const DROITS = { flagCommunicationAbd: true, flagSimulateurAbd: true };

test.each<
  [string, number | undefined, { jour?: string; emploi?: Partial<SalarieDto>; plan?: Partial<Plan>; offre?: object }]
>([
  ['on an ordinary day', 300, {}],
  ['on the last day whose price is known this year', 300, { offre: { P: [ABONDE] }, jour: '2026-12-29' }],
  ['there by an empty plan, whose funds are not known', 0, { jour: '2026-12-28' }],
  ['in the last days of the year', 0, { jour: '2026-12-30' }],
  ['on a weekend that ends it', 0, { jour: '2027-12-31' }],
  ['by who works abroad', undefined, { emploi: { sousStatut: 'EXPATRIE' } }],
  ['by who may pay in later', undefined, { emploi: { dtAccessVV: '2027-05-01' } }],
  ['by who has left', undefined, { emploi: { statut: 'SORTI' } }],
  ['where its plan takes regular payments alone', undefined, { plan: { flagVVE: false, flagVVP: true } }],
  ['where its plan opens later', undefined, { plan: { dtAccessEntVV: '2027-05-01' } }],
  ['where its plan has a fund that takes money', 300, { offre: { P: [RAPIDE] } }],
  ['where its plan has none', undefined, { offre: {} }],
  ['where its plan has a price each week', 300, { offre: { P: [LENT] } }],
  ['where that price still comes this year', 300, { offre: { P: [LENT] }, jour: '2026-12-24' }],
  ['where that price comes after the year', 0, { offre: { P: [LENT] }, jour: '2026-12-28' }],
  ['where only a fund that earns nothing is in time', 0, { offre: { P: [LENT, RAPIDE] }, jour: '2026-12-28' }],
  ['where one that earns it is in time', 300, { offre: { P: [LENT, ABONDE] }, jour: '2026-12-28' }],
  [
    'where one in time is held, and takes no payment',
    0,
    { plan: { positionsSalarieFondsDto: [LENT, FERME] as Plan['positionsSalarieFondsDto'] }, jour: '2026-12-28' },
  ],
  [
    'where one of the funds of a piloted plan is not',
    0,
    { plan: { gestion: 'pilote' }, offre: { P: [LENT, ABONDE] }, jour: '2026-12-28' },
  ],
])('a top-up that is left can be earned %s: %s', (_, attendu, { jour = '2026-06-10', emploi, plan, offre }) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${jour}T12:00Z`) });
  const proposes = [{ idDispositif: 'P', mtAbondementNet: 300 }] as VersementPropose[];
  const entreprise = { habilitationEntreprise: DROITS, flagVVEInternet: 'Y' } as Entreprise;
  const contexte = {
    entreprise,
    emploi: { statut: 'PRESENT', ...emploi } as SalarieDto,
    plans: [{ ...PLAN, ...plan }],
    offre: offre as Offre | undefined,
  };
  expect(getAbondementGagnable(proposes, contexte)).toBe(attendu);
  // All is used, whatever the day.
  expect(getAbondementGagnable([], contexte)).toBe(0);
});
