/** A day as the back end writes it. */
export const minuit = (jour: string) => `${jour}T00:00:00.000+0100`;

const JOUR = 86_400_000;

/** Today, or some days from it, as yyyy-MM-dd. */
export const jour = (dans = 0) => new Date(Date.now() + dans * JOUR).toISOString().slice(0, 10);

/** The first working day some days after a date. */
export function jourOuvre(depuis: string, dans: number): string {
  const day = new Date(Date.parse(depuis) + dans * JOUR);
  while ([0, 6].includes(day.getUTCDay())) day.setUTCDate(day.getUTCDate() + 1);
  return day.toISOString().slice(0, 10);
}
