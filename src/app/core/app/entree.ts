/** A page with its number in the browser's history. */
export interface PageAvant {
  url: string;
  numero: number;
}

/** What an entry of the browser's history keeps. A page may add what it keeps for who comes back to it. */
export interface Entree {
  /** The router's move that has led there: none where the address was typed. */
  navigationId?: number;
  /**
   * The router numbers the pages that it opens, to know how far a refused Back has to return: while an order is on its way, the
   * page stays. The number is private to Angular, whose public way is not fit for production yet; only `numero-page.ts` uses it.
   */
  ɵrouterPageId?: number;
  /** The pages that led there, the last one first. */
  pages?: readonly PageAvant[];
  /** The session that has opened the page, and the mark of its saver. */
  session?: string | null;
  marque?: string;
  /** The entry is the place of what is open over the page, and not the page's own. */
  isPlace?: boolean;
}

export const lireEntree = (): Entree => history.state ?? {};

export const completerEntree = (ajout: Entree & Record<string, unknown>) =>
  history.replaceState({ ...history.state, ...ajout }, '');
