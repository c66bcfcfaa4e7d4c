const JOUR = 86_400_000;

const FETES = ['01-01', '05-01', '05-08', '07-14', '08-15', '11-01', '11-11', '12-25', '12-26'];
/** Good Friday, Easter Monday, Ascension and Whit Monday, in days from Easter. */
const FETES_MOBILES = [-2, 1, 39, 50];

/** Easter Sunday, from 1900 to 2099. */
function getPaques(annee: number): number {
  const lune = (19 * (annee % 19) + 24) % 30;
  const semaine = (2 * (annee % 4) + 4 * (annee % 7) + 6 * lune + 5) % 7;
  const isTropTard = semaine === 6 && (lune === 29 || (lune === 28 && annee % 19 > 10));
  return Date.UTC(annee, 2, 22 + lune + semaine - (isTropTard ? 7 : 0));
}

/** Days on which funds have prices and banks move money: no weekend, and no public holiday. */
export function isJourOuvre(jour: Date): boolean {
  if (jour.getUTCDay() % 6 === 0) return false;
  const date = jour.toISOString().slice(0, 10);
  const paques = getPaques(jour.getUTCFullYear());
  return (
    !FETES.includes(date.slice(5)) &&
    !FETES_MOBILES.some((ecart) => new Date(paques + ecart * JOUR).toISOString().startsWith(date))
  );
}

const apresJours = (jour: Date, nombre: number) => new Date(jour.getTime() + nombre * JOUR);
const getOuvrable = (jour: Date): Date => (isJourOuvre(jour) ? jour : getOuvrable(apresJours(jour, 1)));

/**
 * The first day after another on which a fund has a price: each open day. One without a price each day has it on Fridays, or
 * on the next open day.
 */
export function getJourPrix(apres: Date, isQuotidien: boolean): Date {
  if (isQuotidien) return getOuvrable(apresJours(apres, 1));
  // That of the last Friday may still come.
  let vendredi = apresJours(apres, -((apres.getUTCDay() + 2) % 7));
  while (getOuvrable(vendredi) <= apres) vendredi = apresJours(vendredi, 7);
  return getOuvrable(vendredi);
}
