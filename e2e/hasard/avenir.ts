import { attendReponse } from '@app/core/operation/etat';
import { isPayeSansReponse } from '@app/core/operation/lettres';
import { isPaiementAttendu } from '@app/core/operation/reglements';
import { getSomme } from '@app/core/utils/money';
import { type EnMouvement } from '@app/rachat/en-mouvement';
import { type DepartRachat } from '@app/rachat/reponses';
import { vi } from 'vitest';
import { FONDS, FONDS_DIVERS, type FondsCatalogue, fondsOf } from '../../demo-backend/argent/fonds.ts';
import { getOrigine, jour, setOrigine } from '../../demo-backend/commun/jours.ts';
import type { Saver } from '../../demo-backend/commun/saver.ts';
import { TRANSFERT } from '../../demo-backend/courrier/demandes.ts';
import { casOf, positionsOf } from '../../demo-backend/ordres/rachats.ts';
import { vivre } from '../../demo-backend/vie.ts';
import { getMouvements } from './bilan.ts';

const JOUR = 86_400_000;
/** Orders under way are over by then: after it, some days of each month are enough. */
const PROCHE = 40;
/** So are letters that were answered early. */
const ATTENTE = 60;
const LOIN = 4000;

/** What regular withdrawals will have paid in all, and how often each has. */
export interface RetraitsAVenir {
  total: number;
  /** The last payment of all. */
  dernier: number;
  fois: Readonly<Record<string, number>>;
  /** The month of the last payment of each that has ended. */
  fins: Readonly<Record<string, string>>;
  /** Some go on for more than ten years. */
  isSansFin: boolean;
}

/** From now on prices are those of today, and parts as small as need be; answers what undoes that. */
function figerPrix(): () => void {
  const origine = getOrigine();
  const fonds = [...FONDS.values(), ...FONDS_DIVERS.values()];
  const avant = structuredClone(fonds);
  const actuels = fonds.map(({ id }) => ({ vl: fondsOf(id).vl, precisionParts: 9 }));
  const fixer = (prix: readonly Partial<FondsCatalogue>[], depuis: string) => {
    fonds.forEach((un, i) => Object.assign(un, prix[i]));
    setOrigine(depuis);
  };
  fixer(actuels, '9999-12-31');
  return () => fixer(avant, origine);
}

/**
 * Day after day, where the saver orders nothing more, prices stay, and no year brings interest or fees. What a transfer takes or
 * brings, nobody counts with.
 */
function prolonger(futur: Saver, isSuivi: (jours: number) => boolean) {
  const maintenant = Date.now();
  futur.demandes = futur.demandes?.filter(({ type = '' }) => !TRANSFERT.test(type));
  const liberer = figerPrix();
  for (let n = 1; n < LOIN; n += n < PROCHE ? 1 : 5) {
    vi.setSystemTime(maintenant + n * JOUR);
    futur.vecuLe = jour();
    vivre(futur);
    if (!isSuivi(n)) break;
  }
  liberer();
  vi.setSystemTime(maintenant);
}

/** Where its money stays, whatever a letter pays out to who does not answer. */
export const sansCourriers = (saver: Saver): Saver => ({
  ...saver,
  operations: saver.operations?.filter((operation) => !isPayeSansReponse(operation)),
});

export function compterRetraits(saver: Saver): RetraitsAVenir {
  const futur = structuredClone(saver);
  // Nobody counts on what the saver has still to pay.
  futur.operations = futur.operations?.filter((operation) => !isPaiementAttendu(operation));
  // One that ends leaves the record.
  const programmes = [...(futur.rachatsProgrammes ?? [])];
  const compter = () => Object.fromEntries(programmes.map(({ id, nombreRachatsGeneres: n = 0 }) => [id, n]));
  const fins: Record<string, string> = {};
  let avant = compter();
  prolonger(futur, () => {
    const apres = compter();
    for (const [id, fois] of Object.entries(apres)) if (fois > avant[id]) fins[id] = jour().slice(0, 7);
    avant = apres;
    return !!futur.rachatsProgrammes?.length;
  });
  const payes = (futur.operations ?? []).filter(({ codeLibelleComm }) => codeLibelleComm === 'RACH_PROG');
  return {
    total: getSomme(payes.map(({ montantBrut }) => montantBrut)),
    dernier: payes.at(0)?.montantBrut ?? 0,
    fois: compter(),
    fins: Object.fromEntries(
      Object.entries(fins).filter(([id]) => !futur.rachatsProgrammes?.some((un) => un.id === id)),
    ),
    isSansFin: !!futur.rachatsProgrammes?.length,
  };
}

/** An event that a withdrawal uses up, and what is told of the money that other orders move meanwhile. */
export interface Libere {
  evenement: Extract<DepartRachat, { parcours: 'TOTAL' }>;
  plans: readonly string[];
  enMouvement: readonly EnMouvement[];
}

/**
 * How much more an event frees for who waits for the orders under way. Nothing where some of their money falls due meanwhile,
 * and needs no event any more.
 */
export function compterAttente(saver: Saver, { idSousMotif, date, idEnt }: Libere['evenement']): number | undefined {
  if (getMouvements(saver).some(({ echeance = '' }) => jour() < echeance && echeance <= jour(ATTENTE)))
    return undefined;
  const cas = { ...casOf({ idSousMotif, dateMotif: date.split('-').reverse().join('/') }), idEnt };
  const futur = structuredClone(saver);
  futur.operations = futur.operations?.filter((operation) => !attendReponse(operation));
  Object.assign(futur, { rachatsProgrammes: [], versementsProgrammes: [] });
  prolonger(futur, (n) => n < ATTENTE);
  const [avant, apres] = [saver, futur].map((un) => positionsOf(un, cas).mtBrutIndispoTot);
  return getSomme([apres, -avant]);
}
