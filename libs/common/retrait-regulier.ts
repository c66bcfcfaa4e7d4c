/** Euros that make no payment of their own: the last withdrawal until nothing is left takes them along. */
export const PETIT_RESTE = 10;
/** What rounding leaves of several amounts is nothing. */
export const CENTS_PERDUS = 0.05;

interface Regulier {
  montant: number;
  montantRestant: number;
  /** Absent: until nothing is left. */
  nombreOccurrencesDemande?: number;
  nombreRachatsGeneres?: number;
}

/** What those still to come of a number of them can make. */
const getPlafond = ({ montant, nombreOccurrencesDemande = 0, nombreRachatsGeneres = 0 }: Regulier) =>
  Math.max(0, nombreOccurrencesDemande - nombreRachatsGeneres) * montant;

/** What is still to be withdrawn. The record says 0 while all that it draws on is closed to withdrawals. */
export const getRestant = (regulier: Regulier): number =>
  regulier.nombreOccurrencesDemande
    ? Math.min(regulier.montantRestant || Infinity, Math.round(getPlafond(regulier) * 100) / 100)
    : regulier.montantRestant;

/**
 * What one of the withdrawals that come back regularly takes of what can be sold on its day, what is left to those after it, and
 * whether there are any. `attendu` only changes funds, and comes back; `isFerme`: some of it may open again. A smaller payment
 * counts as one of their number, a month without any does not.
 */
export function retirerUneFois(regulier: Regulier, disponible: number, attendu: number, isFerme: boolean) {
  const { montant, montantRestant, nombreOccurrencesDemande: nombre } = regulier;
  if (disponible <= CENTS_PERDUS) {
    const isSuivi = attendu > CENTS_PERDUS || isFerme;
    return { paye: 0, reste: isSuivi ? montantRestant : 0, isSuivi };
  }
  const voulu = nombre ? Math.min(montant, montantRestant) : disponible <= montant + PETIT_RESTE ? disponible : montant;
  const paye = Math.min(voulu, disponible);
  const suite = nombre ? Math.min(montantRestant - paye, getPlafond(regulier) - montant) : disponible + attendu - paye;
  const reste = Math.round(suite * 100) / 100;
  const isSuivi = reste > CENTS_PERDUS || (!nombre && isFerme);
  return { paye, reste: reste > CENTS_PERDUS ? reste : 0, isSuivi };
}
