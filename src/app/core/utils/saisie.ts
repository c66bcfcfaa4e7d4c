import { getArrondisInf } from './money';

/**
 * A positive number as a saver types it: with a comma or a point, with spaces or without. Further decimals are cut off.
 * Nothing when it is not a number.
 */
export function lireNombre(texte: string, decimals = 2): number | undefined {
  const chiffres = texte.replace(/\s/g, '').replace(',', '.');
  return /^(\d+\.?\d*|\.\d+)$/.test(chiffres) ? getArrondisInf(Number(chiffres), decimals) : undefined;
}
