import { isJourOuvre } from '@vek/common';

/*
 * A day is a date at midnight UTC, on every device: so the back end sends it, date pickers give it and `format` shows it.
 */

/** Swedes write a day as "yyyy-MM-dd". */
const JOUR_PARIS = new Intl.DateTimeFormat('sv-SE', { timeZone: 'Europe/Paris' });

/** The day in Paris, wherever the device is. */
export const getAujourdhui = () => new Date(JOUR_PARIS.format(new Date()));

/** How many hours the clock of this device is from the one of Paris, whose days and hours are shown. */
function getEcartParis(): number {
  const now = new Date();
  const paris = Date.parse(`${now.toLocaleString('en-US', { timeZone: 'Europe/Paris' })} UTC`);
  const ici = now.getTime() - now.getTimezoneOffset() * 60_000;
  return Math.round(Math.abs(ici - paris) / 3_600_000);
}

export const isLoinDeParis = () => getEcartParis() > 1;

/** The date as the back end receives it. */
export const transformDateToIso = (date: Date | string) => new Date(date).toISOString();

/** A day as a text that begins with "yyyy-MM-dd": no word can stand in its place. */
export type Jour = `${number}-${string}`;

/** The day as "yyyy-MM-dd": days compare and sort as these texts do. */
export const getJour = (date: Date | string) => transformDateToIso(date).slice(0, 10) as Jour;

export const isJour = (valeur: unknown): valeur is Jour => typeof valeur === 'string' && /^\d/.test(valeur);

/** A deadline without an hour is the end of its day. */
export const isMinuit = (limite: Date | string) => transformDateToIso(limite).slice(11, 16) === '00:00';

/** The deadline is the end of today, by the clock of this device too. */
export const isCeSoir = (limite: Date | string) =>
  isMinuit(limite) && getJour(limite) === getJour(getAujourdhui()) && !getEcartParis();

/** A day, or a month, as some calls ask for it: dd/MM/yyyy. */
export const toDateQuery = (jour: string) => jour.slice(0, 10).split('-').reverse().join('/');

/** The whole months between two days; one counts once its day of the month is reached. */
export function getMonthsBetweenDates(from: Date | string, to: Date | string): number {
  const [start, end] = [new Date(from), new Date(to)];
  const months = (end.getUTCFullYear() - start.getUTCFullYear()) * 12 + end.getUTCMonth() - start.getUTCMonth();
  return end.getUTCDate() < start.getUTCDate() ? months - 1 : months;
}

export function addDaysToDate(from: Date | string, days: number): Date {
  const date = new Date(from);
  date.setUTCDate(date.getUTCDate() + days);
  return date;
}

/** Keeps the day of the month, or takes the last one of a shorter month. */
export function addMonthsToDate(from: Date | string, months: number): Date {
  const date = new Date(from);
  const day = date.getUTCDate();
  date.setUTCMonth(date.getUTCMonth() + months);
  if (date.getUTCDate() !== day) date.setUTCDate(0);
  return date;
}

/** The last of some days, as texts of one form. */
export const getLatest = (dates: readonly (string | undefined)[]) => dates.filter(Boolean).sort().at(-1);

/** A day that has passed is promised nowhere. */
export const getAVenir = <T extends Date | string>(date?: T) =>
  date && getJour(date) >= getJour(getAujourdhui()) ? date : undefined;

/** A price is known on the next working day. Until then its day is told, also while all is closed. */
export const getPrixAttendu = <T extends Date | string>(date?: T) =>
  date && getJour(getAujourdhui()) < getJour(addWorkingDaysToDate(date, 1)) ? date : undefined;

/** Moves a day forward over weekends and public holidays; one that starts there counts from the next working day. */
export function addWorkingDaysToDate(start: Date | string, days: number): Date {
  const date = new Date(start);
  const next = () => date.setUTCDate(date.getUTCDate() + 1);
  while (!isJourOuvre(date)) next();
  for (let left = days; left > 0; left--) {
    do next();
    while (!isJourOuvre(date));
  }
  return date;
}

export interface Duree {
  annee: number;
  mois: number;
}

/** The text of a duration, to be filled in with the duration itself. */
export function labelTradMoisAnnee({ annee, mois }: Duree): string {
  const annees = annee && (annee === 1 ? 'an' : 'ans');
  const reste = (mois || !annee) && (mois === 1 ? 'un_mois' : 'mois');
  return `ui.label.x_${[annees, reste].filter(Boolean).join('_')}`;
}
