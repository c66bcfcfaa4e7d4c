/** An Arabic keyboard has decimals and thousands of its own, too. */
const SIGNES: Partial<Record<string, string>> = { '’': "'", '٫': ',', '٬': "'" };

/**
 * What was typed, as it is seen: a number copied from a phone's contacts stands between marks that nobody sees, Arabic and
 * Persian keyboards write digits of their own, and phones a curly apostrophe, which no record has.
 */
export const lireVisible = (texte: string) =>
  texte.replace(/\p{Cf}/gu, '').replace(/[’٫٬٠-٩۰-۹]/g, (signe) => SIGNES[signe] ?? String(signe.charCodeAt(0) % 16));

/** A code or a number as people type and copy it, without what separates its digits. */
export const lireChiffres = (texte: string) => lireVisible(texte).replace(/\D/g, '');

/** An identifier or a postal code, which people copy in groups. */
export const lireIdentifiant = (texte: string) => lireVisible(texte).replace(/\s/g, '');
