/** An account number in groups of four, as on a bank's own paper. */
export const grouperIban = (iban: string) => iban.replace(/\s/g, '').replace(/.{4}(?=.)/g, '$& ');

/** As its owner recognises it, and nobody else can use it. */
export const masquerIban = (iban: string) => iban && `${iban.slice(0, 4)}\u00a0••••\u00a0${iban.slice(-4)}`;

/** A French one has 27 characters. Another ends before a BIC or a word, which have more letters in a row than its groups. */
const COPIE =
  /\b(?:FR\d\d(?:\W*[A-Z\d]){23}(?=\W+[A-Z]|\W*$)|[A-Z]{2}\d\d(?:\W*[A-Z\d])*?(?=\W+(?:BIC|CODE|[A-Z]{5})|\W*$))/;

/** Reads an account number as it stands on a bank's paper or was copied from it, without its separators and other words. */
export function lireIban(texte: string): string {
  const lu = texte.toUpperCase();
  return (COPIE.exec(lu)?.[0] ?? lu).replace(/[^A-Z\d]/g, '');
}

/** Reads the code of a bank, which may have been copied with its name. */
export const lireBic = (texte: string) =>
  texte.toUpperCase().replace(/^\W*(?:(?:CODE|BIC|SWIFT)\W+)+(?=\w)|[^A-Z\d]/g, '');

/** Nobody here knows how long a transfer to it takes. */
export const isEtranger = (iban = '') => !!iban && !iban.startsWith('FR');

/** Long enough, and its two check digits agree with the rest. */
export function isIban(texte: string): boolean {
  const iban = lireIban(texte);
  if (!/^[A-Z]{2}\d{2}[A-Z\d]{11,30}$/.test(iban) || (iban.startsWith('FR') && iban.length !== 27)) return false;
  const chiffres = (iban.slice(4) + iban.slice(0, 4)).replace(/[A-Z]/g, (lettre) => String(parseInt(lettre, 36)));
  return [...chiffres].reduce((reste, chiffre) => (reste * 10 + Number(chiffre)) % 97, 0) === 1;
}
