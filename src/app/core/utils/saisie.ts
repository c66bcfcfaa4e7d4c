import { getArrondisInf } from './money';

/**
 * A positive number as a saver types it: with a comma or a point, with spaces or without. Further decimals are cut off.
 * Nothing when it is not a number.
 */
export function lireNombre(texte: string, decimals = 2): number | undefined {
  const chiffres = texte.replace(/\s/g, '').replace(',', '.');
  return /^(\d+\.?\d*|\.\d+)$/.test(chiffres) ? getArrondisInf(Number(chiffres), decimals) : undefined;
}

/** An amount is entered in euros or as a part of the whole: the two buttons of that choice. */
export const montantPourcentIcon = [
  { value: 'euros', icon: 'euro-sign-solid.svg' },
  { value: 'pourcentage', icon: 'percentage-solid.svg' },
] as const;
