/** How the page frame shows a route. */
export interface NavigationData {
  /** A translation key or a plain text. */
  title?: string;
  displayNavbar?: boolean;
  /** Shows the floating action button. */
  displayAct?: boolean;
  [key: string]: unknown;
}

/** Pages that stand between a login and the page that was asked for. */
export const isOnTheWay = (url: string) => /^\/(connexion|accueil|alertes|indisponible|sso|logout)\b/.test(url);

/** The saver is on a page to stay on. The first one may come after others: a login, or a failure and its retry. */
export const isSurUnePage = ({ navigated, url }: { navigated: boolean; url: string }) => navigated && !isOnTheWay(url);

export interface InfoTrafic {
  title: string;
  body: string;
  /** Title and body are translation keys. */
  key?: boolean;
}

export interface AppStateModel {
  baseUrl?: string;
  /** Where to go once the saver has logged in. */
  redirectUrl?: string;
  /** Of the only saver who is led there; anybody when absent. */
  redirectMarque?: string;
  /** The pack for which the device was asked for a document, until it gives one: phones may end the page meanwhile. */
  documentAttendu?: string;
}

export const APP_INITIAL_STATE: AppStateModel = {
  baseUrl: undefined,
  redirectUrl: undefined,
  redirectMarque: undefined,
  documentAttendu: undefined,
};
