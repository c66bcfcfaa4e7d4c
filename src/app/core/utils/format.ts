/// <reference lib="es2023.intl" />

import { isMinuit } from './dates';
import { getTelephone } from './telephone';

/** `gain`: won or lost. */
const DECIMALS = {
  amount: [2, 2],
  percent: [2, 2],
  gain: [2, 2],
  nb_parts: [1, 6],
  vl: [2, 6],
  jours: [0, 2],
  // With the percent sign, which French sets apart, and English does not.
  taux: [2, 2],
  taux_rond: [0, 2],
  taux_gain: [2, 2],
};

const DATES: Record<string, Intl.DateTimeFormatOptions> = {
  longDate: { dateStyle: 'long' },
  fullDate: { dateStyle: 'full' },
  /** Near today the year is plain. */
  jour: { day: 'numeric', month: 'long' },
  shortTime: { timeStyle: 'short' },
  /** A deadline; one at midnight is the end of its day. */
  limite: { dateStyle: 'long', timeStyle: 'short' },
};

const DATE_FIELDS: Record<string, Intl.DateTimeFormatOptions> = {
  yyyy: { year: 'numeric' },
  MMMM: { month: 'long' },
  MMM: { month: 'short' },
  MM: { month: '2-digit' },
  dd: { day: '2-digit' },
};

export type FormatType = keyof typeof DECIMALS | 'date' | 'telephone' | 'noms' | 'et' | 'ou';

/**
 * A figure, a date, a telephone number, a list of names (`noms`) or of other words (`et`, `ou`) as the saver's language
 * writes it, or null when there is none. `pattern` is for dates: one of `DATES`, or a text such as "MMM yyyy" in which
 * everything but the fields and `Z` stands for itself.
 */
export function format(value: unknown, type: FormatType, lng: string, pattern = 'longDate'): string | null {
  if (type === 'telephone') return value ? getTelephone(String(value), lng).texte : null;
  if (type === 'noms') return citer(value as readonly string[], lng);
  if (type === 'et' || type === 'ou')
    return new Intl.ListFormat(lng, { type: type === 'et' ? 'conjunction' : 'disjunction' }).format(value as string[]);
  return type === 'date' ? formatDate(value, lng, pattern) : formatNumber(value, type, lng);
}

/** What begins a sentence, in the middle of one. */
export const enMinuscule = (phrase: string) => phrase.charAt(0).toLowerCase() + phrase.slice(1);

/** « A », « B » et « C » */
function citer(noms: readonly string[], lng: string): string {
  const [avant, apres] = lng.startsWith('fr') ? ['«\u00a0', '\u00a0»'] : ['“', '”'];
  return new Intl.ListFormat(lng).format(noms.map((nom) => avant + nom + apres));
}

function formatNumber(value: unknown, type: keyof typeof DECIMALS, lng: string): string | null {
  // The digits are handed over as text, so that rounding is exact: 1.005 shows 1,01.
  const text = typeof value === 'number' ? value.toPrecision(15) : String(value);
  const digits = /^\s*([+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?)/i.exec(text)?.[1];
  if (!digits) return null;
  const texte = numbers(lng, type).format(digits as Intl.StringNumericLiteral);
  return type.endsWith('gain') ? texte.replace(/^[+-]/, (signe) => (signe === '+' ? '+' : '−') + '\u00a0') : texte;
}

/** "1 juin" is written "1er juin". */
const FRENCH_FIRST = /(?<before>^|[a-z]+ )1 (?=[a-zéû]+(?: \d|$))/;

/** The back end's date-times are wall times in UTC. */
function formatDate(value: unknown, lng: string, pattern: string): string | null {
  if (!value) return null;
  const date = new Date(value as string);
  if (isNaN(date.getTime())) return '-';
  if (pattern === 'limite' && isMinuit(date)) pattern = 'longDate';
  if (pattern in DATES) return dates(lng, pattern).format(date).replace(FRENCH_FIRST, '$<before>1er ');
  return pattern.replace(/yyyy|MM{1,3}|dd|Z/g, (field) => (field === 'Z' ? '+0000' : dates(lng, field).format(date)));
}

/** Making a formatter costs far more than using it, and a list shows hundreds of figures. */
function once<K extends string, T>(make: (lng: string, kind: K) => T) {
  const made = new Map<string, T>();
  return (lng: string, kind: K): T => {
    const key = `${lng} ${kind}`;
    if (!made.has(key)) made.set(key, make(lng, kind));
    return made.get(key)!;
  };
}

const numbers = once((lng, type: keyof typeof DECIMALS) => {
  const [minimumFractionDigits, maximumFractionDigits] = DECIMALS[type];
  return new Intl.NumberFormat(lng, {
    minimumFractionDigits,
    maximumFractionDigits,
    signDisplay: type.endsWith('gain') ? 'exceptZero' : 'negative',
    ...(type.startsWith('taux') && { style: 'unit', unit: 'percent' }),
  });
});

const dates = once(
  (lng, kind: string) => new Intl.DateTimeFormat(lng, { ...(DATES[kind] ?? DATE_FIELDS[kind]), timeZone: 'UTC' }),
);
