import { getAujourdhui, getJour } from '../utils/dates';
import { calculPartsWithPrecision, getReste, getSomme } from '../utils/money';
import { type Plan, type Echeance, type PositionFonds } from './dispositifs.model';
import { getSortie } from './sortie';

/** The day that stands for retirement. */
export const RETRAITE = '2100-01-01';
export const isRetraite = (jour: string) => jour >= RETRAITE;

/** Stands for a day that the back end does not tell, and sorts after all others. */
const INCONNU = '~';

/** The part of a fund in an amount that becomes available. */
export interface AvoirEcheance {
  idFonds: string;
  libelleFonds: string;
  mtBrut: number;
  nbParts: number;
  precisionParts?: number;
  /** What of it is closed to withdrawals today. */
  ferme?: number;
}

/** How money is had at retirement: as all other money, or paid by a contract, as an annuity only or at once too. */
export const getRetraite = (plan: Partial<Pick<Plan, 'isContrat'>> & Parameters<typeof getSortie>[0]) =>
  !plan.isContrat ? 'retraite' : getSortie(plan) === 'capital' ? 'capital' : 'rente';

type Tenu = Pick<Plan, 'positionsSalarieFondsDto'> & Parameters<typeof getRetraite>[0];

/** Money that becomes available at one time. */
export type Disponibilite = { total: number; fonds: AvoirEcheance[] } & (
  | { quand: 'date'; /** yyyy-MM-dd. */ jour: string }
  | { quand: 'maintenant' | 'retraite' | 'capital' | 'rente' | 'inconnu'; jour?: undefined }
);

/**
 * When the money of plans is available: what is now, then each day to come, then retirement, then what contracts pay
 * as an annuity or at once, then what they pay as an annuity only, then what has no known date.
 */
export function getDisponibilites(cartes: readonly { listeDispositifsDto: readonly Tenu[] }[]): Disponibilite[] {
  const today = getJour(getAujourdhui());
  const byDay = new Map<string, Map<string, AvoirEcheance>>();
  const plans = cartes.flatMap((carte) => carte.listeDispositifsDto);
  const positions = plans.flatMap((plan) =>
    plan.positionsSalarieFondsDto.map((position) => ({ sortie: getRetraite(plan), position })),
  );
  for (const { sortie, position } of positions) {
    for (const echeance of getEcheances(position)) {
      if (!(echeance.mtBrut > 0)) continue;
      const day = lireJour(echeance.dtEcheance, today);
      // What contracts pay sorts after what is free then.
      const key = day <= today ? '' : sortie !== 'retraite' && day === RETRAITE ? `${day} ${sortie}` : day;
      const fonds = byDay.get(key) ?? new Map<string, AvoirEcheance>();
      byDay.set(key, fonds.set(position.idFonds, add(fonds.get(position.idFonds), position, echeance)));
    }
  }
  return [...byDay]
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([key, parFonds]) => {
      const fonds = [...parFonds.values()];
      const [jour, sortie] = key.split(' ') as [string, ('capital' | 'rente')?];
      const quand = sortie ?? getQuand(jour || undefined);
      const total = getSomme(fonds.map(({ mtBrut }) => mtBrut));
      return quand === 'date' ? { quand, jour, total, fonds } : { quand, total, fonds };
    });
}

/** What of it can't be withdrawn, whatever its day is. */
export const getFerme = ({ mtBrut, nbParts, nbPartsBloqueRachat: fermees }: Omit<Echeance, 'dtEcheance'>) =>
  fermees ? getSomme([(mtBrut * fermees) / nbParts]) : 0;

/** What of available money can't be withdrawn: by its day, any other may be open again. */
export const getDispoFerme = ({ quand, fonds }: Pick<Disponibilite, 'quand' | 'fonds'>) =>
  quand === 'maintenant' ? getSomme(fonds.map(({ ferme }) => ferme)) : 0;

/** All that is locked is closed to withdrawals: no event frees any of it. */
export const isBloqueFerme = (disponibilites: readonly Pick<Disponibilite, 'quand' | 'fonds'>[]) =>
  disponibilites
    .filter(({ quand }) => quand !== 'maintenant')
    .every(({ fonds }) => fonds.every(({ ferme = 0, mtBrut }) => ferme >= mtBrut));

/** When money of this due date is available. */
export function getQuand(echeance: string | undefined): Exclude<Disponibilite['quand'], 'capital' | 'rente'> {
  const today = getJour(getAujourdhui());
  const jour = lireJour(echeance, today);
  if (jour <= today) return 'maintenant';
  if (jour === INCONNU) return 'inconnu';
  return isRetraite(jour) ? 'retraite' : 'date';
}

/** Without a date money is free today; a date that can't be read is not known. */
const lireJour = (date: string | undefined, today: string) =>
  !date ? today : isNaN(Date.parse(date)) ? INCONNU : getJour(date);

/** Due dates may be missing, or some of them: of the rest, only what is free now is known. */
function getEcheances(position: PositionFonds): Echeance[] {
  const { positionSalarieFondsEchDto: dates, mtBrut, mtBrutDispo = 0, nbParts } = position;
  if (!mtBrut) return dates;
  const disponibles = calculPartsWithPrecision(mtBrutDispo, nbParts, mtBrut, position);
  const connues = dates.length ? dates : [{ mtBrut: mtBrutDispo, nbParts: disponibles }];
  const reste = getReste(
    mtBrut,
    connues.map((echeance) => echeance.mtBrut),
  );
  // Each due date is rounded to the cent.
  if (reste <= dates.length / 100) return connues;
  const parts = getReste(
    nbParts,
    connues.map((echeance) => echeance.nbParts),
    6,
  );
  return [...connues, { dtEcheance: INCONNU, mtBrut: reste, nbParts: Math.max(parts, 0) }];
}

const add = (
  held: AvoirEcheance | undefined,
  { idFonds, libelleFonds, precisionParts }: PositionFonds,
  echeance: Echeance,
): AvoirEcheance => ({
  idFonds,
  libelleFonds,
  precisionParts,
  mtBrut: getSomme([held?.mtBrut, echeance.mtBrut]),
  nbParts: getSomme([held?.nbParts, echeance.nbParts], 6),
  ferme: getSomme([held?.ferme, getFerme(echeance)]) || undefined,
});
