import { lireVisible } from '@app/core/utils/chiffres';
import { getArrondisInf } from '@app/core/utils/money';

/** Nothing but a unit stands before or after the figures. */
const UNITE = /^(€|eur(os?)?)\s*|\s*(€|eur(os?)?)$/i;
const POURCENT = /^%\s*|\s*%$/;
/** Before two decimals all else can only part thousands, also where a digit of "1 500,00" was taken out or put in. */
const MILLIERS = /^,?\d[\d\s'’,]*(?=\.\d\d$)|^\.?\d[\d\s'’.]*(?=,\d\d$)|^[1-9]\d{0,2}([\s'’]\d{3})+(?!\d)/;

/**
 * A positive number as a saver types it in a language: "1 234,56" or "1500.5" in French, "1,234.56" in English. Further
 * decimals are cut off. Nothing when it is not a number, or could be two: blanks stand between the thousands alone. Money
 * has no third decimal: "1.234" is more than a thousand in French too, but `isPart`, a part of a hundred, never is.
 */
export function lireNombre(texte: string, lng: string, decimals = 2, isPart = false): number | undefined {
  const nombre = lireVisible(texte)
    .trim()
    .replace(isPart ? POURCENT : UNITE, '')
    .replace(MILLIERS, (entier) => entier.replace(/\D/g, ''));
  const chiffres = enChiffres(nombre, lng, decimals < 3, isPart);
  return /^(\d+\.?\d*|\.\d+)$/.test(chiffres) ? getArrondisInf(Number(chiffres), decimals) : undefined;
}

/** The digits with a point before the decimals. */
function enChiffres(texte: string, lng: string, isMontant: boolean, isPart: boolean): string {
  const virgules = texte.split(',').length - 1;
  const points = texte.split('.').length - 1;
  if (virgules && points) {
    const decimal = texte.lastIndexOf(',') > texte.lastIndexOf('.') ? ',' : '.';
    const [entier, ...decimales] = texte.split(decimal);
    return [sansMilliers(entier, decimal === ',' ? '.' : ',') || '?', ...decimales].join('.');
  }
  const signe = virgules ? ',' : '.';
  const isMilliers = signe === getSigne(lng, 'group');
  if (isPart || (!isMilliers && (!isMontant || signe === getSigne(lng, 'decimal')))) return texte.replace(',', '.');
  const entier = sansMilliers(texte, signe);
  // "12,50" has no group of three: the comma stands before the decimals, whatever the language.
  return entier || (isMilliers && !/^\d*[,.]\d{0,2}$/.test(texte)) ? entier : texte.replace(',', '.');
}

/** Nothing when the groups are not of three digits. */
const sansMilliers = (texte: string, signe: string) =>
  /^\d+$|^[1-9]\d{0,2}([,.]\d{3})+$/.test(texte) ? texte.replaceAll(signe, '') : '';

/** An amount as the field of a language writes it. */
export const ecrireNombre = (nombre: number, lng: string, decimals = 2) =>
  new Intl.NumberFormat(lng, {
    minimumFractionDigits: decimals < 2 ? 0 : 2,
    maximumFractionDigits: decimals,
  }).format(nombre);

export const getSigne = (lng: string, signe: 'group' | 'decimal') =>
  new Intl.NumberFormat(lng).formatToParts(1234567.8).find(({ type }) => type === signe)?.value ?? '';
