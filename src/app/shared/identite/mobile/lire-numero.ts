import { parsePhoneNumberFromString } from 'libphonenumber-js/mobile';
import { DOM } from './numero';

/**
 * The whole number of what a saver typed after a prefix, or with another one in front. Nothing when no mobile can have it.
 * This file brings the ranges of all countries: load it with the number to be read.
 */
export function lireNumero(indicatif: string, saisie: string): string | undefined {
  const texte = saisie.replace(/\s/g, '').replace(/^00/, '+');
  if (texte.startsWith('+')) return valider(texte);
  // Countries that share +1 know their area code as a part of the number, and overseas many have a number of France.
  const commun = indicatif.startsWith('+1') ? '+1' : DOM.includes(indicatif) ? '+33' : undefined;
  return valider(indicatif + texte) ?? (commun && valider(commun + texte));
}

/**
 * France opens ranges that this list does not know yet: all numbers in 06 and 07 are mobiles. An overseas one given as a French
 * one stays so: the back end moves it.
 */
function valider(texte: string): string | undefined {
  const numero = parsePhoneNumberFromString(texte);
  const isMobile = numero?.countryCallingCode === '33' ? /^[67]\d{8}$/.test(numero.nationalNumber) : numero?.isValid();
  return isMobile ? numero?.number : undefined;
}
