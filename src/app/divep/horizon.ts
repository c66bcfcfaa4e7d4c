const enJour = (annee: number, mois: number) => new Date(Date.UTC(annee, mois, 1)).toISOString().slice(0, 10);

/** The first day of this month some years ahead, as yyyy-MM-dd. */
export const getMoisDansAnnees = (aujourdhui: Date, annees: number) =>
  enJour(aujourdhui.getUTCFullYear() + annees, aujourdhui.getUTCMonth());

/** Calendar months from today's to that of a date. */
function getMoisRestants(aujourdhui: Date, date: Date | string): number {
  const fin = new Date(date);
  return (fin.getUTCFullYear() - aujourdhui.getUTCFullYear()) * 12 + fin.getUTCMonth() - aujourdhui.getUTCMonth();
}

/** Whole years until a month; one that has begun counts. */
export const getAnneesJusqua = (aujourdhui: Date, mois: string) => Math.ceil(getMoisRestants(aujourdhui, mois) / 12);

/** The months of a year that lie between two others, as yyyy-MM-dd. */
export const getMoisOfferts = (annee: number, min: string, max: string) =>
  Array.from({ length: 12 }, (_, i) => enJour(annee, i)).filter((mois) => mois >= min && mois <= max);

/** Years, with fractions, that a project still has. Advice is worked out for one at least. */
export function getHorizonRestant(
  aujourdhui: Date,
  { dtEcheanceProjet, dureeProjet }: { dtEcheanceProjet?: string; dureeProjet?: number },
): { duree: number; isSousUnAn: boolean } {
  const mois = dtEcheanceProjet ? getMoisRestants(aujourdhui, dtEcheanceProjet) : (dureeProjet ?? 0);
  return { duree: Math.max(1, mois / 12), isSousUnAn: mois < 12 };
}
