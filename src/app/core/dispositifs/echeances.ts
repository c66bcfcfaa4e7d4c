import { getAujourdhui, getJour } from '../utils/dates';
import { calculPartsWithPrecision, getReste, getSomme } from '../utils/money';
import { type Plan, type Echeance, type PositionFonds } from './dispositifs.model';

/** The day that stands for retirement. */
export const RETRAITE = '2100-01-01';
export const isRetraite = (jour: string) => jour >= RETRAITE;

/** Stands for retirement where money is paid as an annuity then, and sorts after it. */
const RENTE = `${RETRAITE} rente`;

/** Stands for a day that the back end does not tell, and sorts after all others. */
const INCONNU = '~';

/** The part of a fund in an amount that becomes available. */
export interface AvoirEcheance {
  idFonds: string;
  libelleFonds: string;
  mtBrut: number;
  nbParts: number;
}

type Tenu = Pick<Plan, 'positionsSalarieFondsDto'> & Partial<Pick<Plan, 'isContrat'>>;

/** Money that becomes available at one time. */
export type Disponibilite = { total: number; fonds: AvoirEcheance[] } & (
  | { quand: 'date'; /** yyyy-MM-dd. */ jour: string }
  | { quand: 'maintenant' | 'retraite' | 'rente' | 'inconnu'; jour?: undefined }
);

/**
 * When the money of plans is available: what is now, then each day to come, then retirement, then the annuity of
 * contracts, then what has no known date.
 */
export function getDisponibilites(cartes: readonly { listeDispositifsDto: readonly Tenu[] }[]): Disponibilite[] {
  const today = getJour(getAujourdhui());
  const byDay = new Map<string, Map<string, AvoirEcheance>>();
  const plans = cartes.flatMap((carte) => carte.listeDispositifsDto);
  const positions = plans.flatMap(({ isContrat, positionsSalarieFondsDto }) =>
    positionsSalarieFondsDto.map((position) => ({ isContrat, position })),
  );
  for (const { isContrat, position } of positions) {
    for (const { dtEcheance, mtBrut, nbParts } of getEcheances(position)) {
      if (!(mtBrut > 0)) continue;
      const day = lireJour(dtEcheance, today);
      const key = day <= today ? '' : isContrat && day === RETRAITE ? RENTE : day;
      const fonds = byDay.get(key) ?? new Map<string, AvoirEcheance>();
      byDay.set(key, fonds.set(position.idFonds, add(fonds.get(position.idFonds), position, mtBrut, nbParts)));
    }
  }
  return [...byDay]
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([jour, parFonds]) => {
      const fonds = [...parFonds.values()];
      const quand = jour === RENTE ? 'rente' : getQuand(jour || undefined);
      const total = getSomme(fonds.map(({ mtBrut }) => mtBrut));
      return quand === 'date' ? { quand, jour, total, fonds } : { quand, total, fonds };
    });
}

/** When money of this due date is available. */
export function getQuand(echeance: string | undefined): Exclude<Disponibilite['quand'], 'rente'> {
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
  { idFonds, libelleFonds }: PositionFonds,
  mtBrut: number,
  nbParts: number,
): AvoirEcheance => ({
  idFonds,
  libelleFonds,
  mtBrut: getSomme([held?.mtBrut, mtBrut]),
  nbParts: getSomme([held?.nbParts, nbParts], 6),
});
