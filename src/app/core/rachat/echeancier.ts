import { addWorkingDaysToDate, type Duree, getJour } from '../utils/dates';
import { MOIS, type Periodicite, PETIT_RESTE } from '@vek/common';
import { getArrondisInf, getSomme } from '../utils/money';

/** Regular withdrawals leave on this day of the month. */
const JOUR_RETRAIT = 15;

/** Limits of the account keeper. */
export interface LimitesProgramme {
  /** Euros a month. */
  montantMin: number;
  /** Instalments. */
  echeancesMin: number;
  anneesMax: number;
}

/** A month, with the day on which its instalment leaves: yyyy-MM-15. */
export type MoisRetrait = string;

const ajouterMois = (jour: string, mois: number): MoisRetrait => {
  const [annee, numero] = jour.split('-').map(Number);
  return getJour(new Date(Date.UTC(annee, numero - 1 + mois, JOUR_RETRAIT)));
};

/** The next instalment that can still leave: this month's before the 15th, else next month's. */
export const getProchainRetrait = (aujourdhui: Date): MoisRetrait =>
  ajouterMois(getJour(aujourdhui), aujourdhui.getUTCDate() < JOUR_RETRAIT ? 0 : 1);

/** The day on which instalments have last left, as far as banks were open. */
export const getDernierRetrait = (aujourdhui: Date): string =>
  getJour(addWorkingDaysToDate(ajouterMois(getProchainRetrait(aujourdhui), -1), 0));

/** The day of the nth instalment. */
export const getEcheance = (premiere: MoisRetrait, periodicite: Periodicite, n: number): MoisRetrait =>
  ajouterMois(premiere, (n - 1) * MOIS[periodicite]);

/** How often an amount holds another, exactly: 1803.60 holds 150.30 twelve times. */
const contient = (total: number, montant: number) => Math.floor(Math.round(total * 100) / Math.round(montant * 100));

/** The instalments until nothing is left: the last one takes what remains. */
export const getEcheancesJusquaRien = (total: number, montant: number) =>
  total > 0 ? Math.max(1, Math.ceil(Math.round((total - PETIT_RESTE) * 100) / Math.round(montant * 100))) : 0;

export const getMinimumParEcheance = ({ montantMin }: LimitesProgramme, periodicite: Periodicite) =>
  getSomme([montantMin * MOIS[periodicite]]);

/** Less can't be withdrawn regularly. */
export const getMinimumTotal = (limites: LimitesProgramme, periodicite: Periodicite) =>
  getSomme([getMinimumParEcheance(limites, periodicite) * limites.echeancesMin]);

const getEcheancesMax = ({ anneesMax }: LimitesProgramme, periodicite: Periodicite) =>
  Math.floor((anneesMax * 12) / MOIS[periodicite]);

/** The fewest instalments fit into the longest time. */
export const isPeriodiciteOfferte = (periodicite: Periodicite, limites: LimitesProgramme) =>
  getEcheancesMax(limites, periodicite) >= limites.echeancesMin;

/** The instalments among which the last one can be chosen, as numbers from the first. */
export function getChoixDernieres(epargne: number, periodicite: Periodicite, limites: LimitesProgramme): number[] {
  const max = Math.min(
    contient(epargne, getMinimumParEcheance(limites, periodicite)),
    getEcheancesMax(limites, periodicite),
  );
  return Array.from({ length: Math.max(0, max - limites.echeancesMin + 1) }, (_, i) => limites.echeancesMin + i);
}

/** How a regular withdrawal is set: by what it makes in all, or by its number of instalments. */
export type Cadre = { total: number } | { echeances: number };

/** The least and the most that an instalment can be. */
export function getBornes(
  epargne: number,
  cadre: Cadre,
  periodicite: Periodicite,
  limites: LimitesProgramme,
): [min: number, max: number] {
  const min = getMinimumParEcheance(limites, periodicite);
  if ('echeances' in cadre) return [min, Math.max(min, Math.floor(epargne / cadre.echeances))];
  const echeancesMax = getEcheancesMax(limites, periodicite);
  const reparti = contient(cadre.total, min) > echeancesMax ? Math.floor(cadre.total / echeancesMax) : min;
  return [reparti, Math.max(reparti, getArrondisInf(cadre.total / limites.echeancesMin, 2))];
}

/** How it would have to be set for such an instalment: to end sooner, or to make more in all. Nothing where that can't be. */
export function getCadrePour(
  montant: number,
  epargne: number,
  cadre: Cadre,
  { echeancesMin }: LimitesProgramme,
): Cadre | undefined {
  if ('echeances' in cadre) {
    const echeances = Math.floor(epargne / Math.ceil(montant));
    return echeances >= echeancesMin ? { echeances } : undefined;
  }
  const total = getSomme([montant * echeancesMin]);
  return total <= epargne ? { total } : undefined;
}

/** A regular withdrawal: its label, total and rest, and the order, come from this one answer. */
export interface Programme {
  echeances: number;
  total: number;
  reste: number;
  /** The withdrawals go on until nothing is left. */
  isEpuisement: boolean;
  /** Others draw on the same savings: nobody knows what will be left. Absent where these could not be asked for. */
  isPartage?: boolean;
  /** A letter that waits for an answer, or a transfer, may leave less to it. */
  isSelonCourrier?: boolean;
  /**
   * What brings more before nothing is left: regular payments, or savings that can't be withdrawn yet, or may never be. No end
   * is told then. Absent where that could not be asked for.
   */
  apport?: 'versements' | 'plus_tard' | 'ferme' | 'aucun';
}

/** What others decide about the end of a regular withdrawal, a new one or one that goes on. */
export interface FinProgramme {
  /** It can be told, or only that it comes then at the latest. */
  fin: 'sure' | 'au_plus' | 'inconnue';
  /** Names the text that says why it may come sooner. */
  plusTot?: 'plus_tot_selon_versement' | 'partage';
}

/** `isAlimente`: more comes in before nothing is left, or nobody knows whether it does. */
export function getFinProgramme({
  isPartage,
  isSelonCourrier,
  isAlimente,
}: Pick<Programme, 'isPartage' | 'isSelonCourrier'> & { isAlimente: boolean }): FinProgramme {
  const isAuPlus = isPartage !== false || isSelonCourrier;
  return {
    fin: isAlimente ? 'inconnue' : isAuPlus ? 'au_plus' : 'sure',
    plusTot: isSelonCourrier ? 'plus_tot_selon_versement' : isPartage ? 'partage' : undefined,
  };
}

export function getProgramme(
  epargne: number,
  cadre: Cadre,
  montant: number,
  periodicite: Periodicite,
  limites: LimitesProgramme,
): Programme {
  const isTout = 'total' in cadre && cadre.total === getSomme([epargne]);
  const compter = isTout ? getEcheancesJusquaRien : contient;
  const max = isTout ? Infinity : getEcheancesMax(limites, periodicite);
  const echeances =
    'echeances' in cadre ? cadre.echeances : montant > 0 ? Math.min(compter(cadre.total, montant), max) : 0;
  const donne = getSomme([montant * echeances]);
  const isEpuisement = isTout || donne === getSomme([epargne]);
  const total = isEpuisement ? epargne : donne;
  return { echeances, total, reste: getSomme([epargne, -total]), isEpuisement };
}

/** Months alone below two years; a yearly one lasts years. */
export function getDuree(echeances: number, periodicite: Periodicite): Duree {
  if (periodicite === 'Annuelle') return { annee: echeances, mois: 0 };
  const mois = echeances * MOIS[periodicite];
  return mois < 24 ? { annee: 0, mois } : { annee: Math.floor(mois / 12), mois: mois % 12 };
}
