/** A code or a number as people type and copy it, without what separates its digits. */
export const lireChiffres = (texte: string) => texte.replace(/\D/g, '');

/** An identifier or a postal code, which people copy in groups. */
export const lireIdentifiant = (texte: string) => texte.replace(/\s/g, '');

/** Phones write a curly apostrophe, which no record has. */
export const lireApostrophes = (texte: string) => texte.replaceAll('’', "'");
