/** What the back end calls something, as the end of a text's key: without accents, blanks and "&". */
export const enCle = (libelle: string) => libelle.normalize('NFD').replace(/[\u0300-\u036f\s&]/g, '');
