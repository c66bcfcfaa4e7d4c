/** Euros that make no payment of their own: the last withdrawal until nothing is left takes them along. */
export const PETIT_RESTE = 10;
/** What rounding leaves of several amounts is nothing. */
export const CENTS_PERDUS = 0.05;

interface Regulier {
  montant: number;
  montantRestant: number;
  /** Absent: until nothing is left. */
  nombreOccurrencesDemande?: number;
}

/**
 * What one of the withdrawals that come back regularly takes of what can be sold on its day, and what is left to those after it:
 * nothing once they end. `attendu` only changes funds, and comes back.
 */
export function retirerUneFois(regulier: Regulier, disponible: number, attendu: number) {
  const { montant, montantRestant, nombreOccurrencesDemande: nombre } = regulier;
  // A month in which all of it changes funds is left out.
  if (disponible <= CENTS_PERDUS) return { paye: 0, reste: attendu > CENTS_PERDUS ? montantRestant : 0 };
  const voulu = nombre ? Math.min(montant, montantRestant) : disponible <= montant + PETIT_RESTE ? disponible : montant;
  const paye = Math.min(voulu, disponible);
  const reste = Math.round(((nombre ? montantRestant : disponible + attendu) - paye) * 100) / 100;
  return { paye, reste: reste > CENTS_PERDUS ? reste : 0 };
}
