import { isJourOuvre } from '../../libs/common/jours-ouvres.ts';

const JOUR = 86_400_000;

/** Days by which the demo is ahead of the real day. */
let avance = 0;
export const getAvance = () => avance;
export const setAvance = (jours: number) => void (avance = jours);

/** The day up to which prices are those of the tables: the real one, unless the real clock itself is moved. */
let origine: string | undefined;
export const setOrigine = (jour?: string) => void (origine = jour);
export const getOrigine = () => origine ?? jourReel();
/** Prices move from the origin on. */
export const hasAvance = () => avance > 0 || origine !== undefined;

export const maintenant = () => Date.now() + avance * JOUR;

/** A day as the back end writes it. */
export const minuit = (jour: string) => `${jour}T00:00:00.000+0100`;

/** Swedes write a day as yyyy-MM-dd. */
const PARIS = new Intl.DateTimeFormat('sv-SE', { timeZone: 'Europe/Paris' });

const HEURE_PARIS = new Intl.DateTimeFormat('sv-SE', {
  timeZone: 'Europe/Paris',
  dateStyle: 'short',
  timeStyle: 'medium',
});

/** The time in Paris, as the back end writes it. */
export const heure = () => `${HEURE_PARIS.format(maintenant()).replace(' ', 'T')}.000+0100`;

/** The real day in Paris, as yyyy-MM-dd. */
export const jourReel = () => PARIS.format(Date.now());

/** Some days after a day. */
const joursApres = (jour: string, nombre: number) =>
  new Date(Date.parse(jour) + nombre * JOUR).toISOString().slice(0, 10);

/** Today in Paris, or some days from it. */
export const jour = (dans = 0) => joursApres(PARIS.format(maintenant()), dans);

/** The year in Paris. */
export const getAnnee = () => Number(jour().slice(0, 4));

/** The day some months from today, or from another day, or the last one of a shorter month. */
export function jourDansMois(mois: number, depuis = jour()): string {
  const debut = new Date(depuis);
  const [annee, numero] = [debut.getUTCFullYear(), debut.getUTCMonth() + mois];
  const dernier = new Date(Date.UTC(annee, numero + 1, 0)).getUTCDate();
  return new Date(Date.UTC(annee, numero, Math.min(debut.getUTCDate(), dernier))).toISOString().slice(0, 10);
}

const suivant = (jour: string) => joursApres(jour, 1);

/** The day itself, or the next open one. */
export const ouvrable = (jour: string): string => (isJourOuvre(new Date(jour)) ? jour : ouvrable(suivant(jour)));

/** The day itself, or the last open one before it. */
export const dernierOuvre = (jour: string): string => (isJourOuvre(new Date(jour)) ? jour : dernierOuvre(veille(jour)));

/** So many open days after a day. */
export function joursOuvresApres(depuis: string, nombre: number): string {
  let date = depuis.slice(0, 10);
  for (let i = 0; i < nombre; i++) date = ouvrable(suivant(date));
  return date;
}

/** The day before. */
export const veille = (jour: string) => joursApres(jour, -1);

/** The next time that a day of the month comes, or the open day that follows it. */
export function prochainDuMois(numero: number, depuis = jour()): string {
  const [annee, mois, date] = depuis.split('-').map(Number);
  const prochain = new Date(Date.UTC(annee, mois - (date < numero ? 1 : 0), numero));
  return ouvrable(prochain.toISOString().slice(0, 10));
}

/** What comes back every so many months from a first day on: the first that follows another day. */
export function prochaineEcheance(premiere: string, mois: number, apres: string): string {
  for (let n = 1; ; n++) {
    const prochaine = ouvrable(jourDansMois(n * mois, premiere));
    if (prochaine > apres) return prochaine;
  }
}
