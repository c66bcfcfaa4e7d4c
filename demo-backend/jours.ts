/** A day as the back end writes it. */
export const minuit = (jour: string) => `${jour}T00:00:00.000+0100`;

const JOUR = 86_400_000;

/** Swedes write a day as yyyy-MM-dd. */
const PARIS = new Intl.DateTimeFormat('sv-SE', { timeZone: 'Europe/Paris' });

/** Today in Paris, or some days from it, as yyyy-MM-dd. */
export const jour = (dans = 0) => PARIS.format(Date.now() + dans * JOUR);

/** The day some months from today, or from another day, or the last one of a shorter month. */
export function jourDansMois(mois: number, depuis = jour()): string {
  const debut = new Date(depuis);
  const [annee, numero] = [debut.getUTCFullYear(), debut.getUTCMonth() + mois];
  const dernier = new Date(Date.UTC(annee, numero + 1, 0)).getUTCDate();
  return new Date(Date.UTC(annee, numero, Math.min(debut.getUTCDate(), dernier))).toISOString().slice(0, 10);
}

/** The first working day some days after a date. */
export function jourOuvre(depuis: string, dans: number): string {
  const day = new Date(Date.parse(depuis) + dans * JOUR);
  while ([0, 6].includes(day.getUTCDay())) day.setUTCDate(day.getUTCDate() + 1);
  return day.toISOString().slice(0, 10);
}
