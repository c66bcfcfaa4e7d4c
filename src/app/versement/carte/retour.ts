/** What the tab knows of a card: there is none, its page has yet to open, it has opened, or nobody has paid there. */
export type Carte = 'aucune' | 'a_payer' | 'ouverte' | 'perdue';

/**
 * What the page of the means does, or that of the payment's fate (`isSort`): it opens, as `a_verifier` only if the operations
 * know of no later card; or it leads to that fate, or to what the operations tell. `isRetour`: the bank has led there.
 */
export function getSuite(carte: Carte, isRetour: boolean, isSort: boolean) {
  if (!isRetour) return isSort && (carte === 'a_payer' || carte === 'ouverte') ? 'a_verifier' : 'page';
  // Back from the bank, the session may have ended, or another tab have opened the card's page: this one knows nothing of it.
  if (carte === 'aucune' || carte === 'a_payer') return 'operations';
  return carte === 'ouverte' && !isSort ? 'sort' : 'a_verifier';
}
