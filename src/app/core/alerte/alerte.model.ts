/** The zones of the screens in which alerts stand. */
export enum Categorie {
  Main = 'DASHBOARD_ALERTE',
  Slider = 'DASHBOARD_SLIDER_TOP',
  Slider_bottom = 'DASHBOARD_SLIDER_BOTTOM',
  Slider_middle = 'DASHBOARD_SLIDER_MIDDLE',
  All = 'ALL',
  DASHBOARD_POPIN = 'DASHBOARD_POPIN',
  Journal = 'VUE_MON_JOURNAL',
  PRIME_TOP = 'PRIME_ACCUEIL_SLIDER_TOP',
  PRIME_RED = 'PRIME_ACCUEIL_ALERTE',
  PRIME_POPIN = 'PRIME_ACCUEIL_POPIN',
  PRIME_RECAP = 'PRIME_RECAP_SLIDER_BOTTOM',
  VERSEMENT_FONDS_POPIN = 'VERSEMENT_FONDS_POPIN',
  PRIME_FONDS_POPIN = 'PRIME_FONDS_POPIN',
  VERSEMENT_ACCUEIL_SLIDER_TOP = 'VERSEMENT_ACCUEIL_SLIDER_TOP',
  VERSEMENT_ACCUEIL_ALERTE = 'VERSEMENT_ACCUEIL_ALERTE',
  VERSEMENT_ACCUEIL_POPIN = 'VERSEMENT_ACCUEIL_POPIN',
  VERSEMENT_SYNTHESE_SLIDER_BOTTOM = 'VERSEMENT_SYNTHESE_SLIDER_BOTTOM',
  RACHAT_ACCUEIL_SLIDER_TOP = 'RACHAT_ACCUEIL_SLIDER_TOP',
  RACHAT_ACCUEIL_ALERTE = 'RACHAT_ACCUEIL_ALERTE',
  RACHAT_ACCUEIL_POPIN = 'RACHAT_ACCUEIL_POPIN',
  RACHAT_RECAP_SLIDER_BOTTOM = 'RACHAT_RECAP_SLIDER_BOTTOM',
  RACHAT_FONDS_POPIN = 'RACHAT_FONDS_POPIN',
  ARBITRAGE_ACCUEIL_ALERTE = 'ARBITRAGE_ACCUEIL_ALERTE',
  ARBITRAGE_ACCUEIL_SLIDER_TOP = 'ARBITRAGE_ACCUEIL_SLIDER_TOP',
  ARBITRAGE_ACCUEIL_POPIN = 'ARBITRAGE_ACCUEIL_POPIN',
  ARBITRAGE_FONDS_POPIN = 'ARBITRAGE_FONDS_POPIN',
  ARBITRAGE_RECAP_SLIDER_BOTTOM = 'ARBITRAGE_RECAP_SLIDER_BOTTOM',
  VUE_MESSAGES = 'VUE_MESSAGES',
  DIVEP_CENTRE = 'DIVEP-CENTRE',
}

export interface Alerte {
  id?: string;
  /** The id is made of its words. */
  isSansId?: boolean;
  code: string;
  codeMaquetteAlerte: string;
  title: string;
  body: string;
  /** "COMMUNICATION" for an alert that is acknowledged on a step of its own. */
  contexte?: string;
  categorie?: string;
  /** The funds that it is about. */
  listeFonds?: string[];
  /** JSON of the values that the texts are filled in with. */
  data?: string;
  actionUrl?: string;
  idEvenement?: string;
  type?: string;
}

/** A threshold on a fund's value, or a report of its changes. */
export interface AlerteFonds {
  id?: string;
  idFonds: string;
  type: 'VL' | 'REPORT';
  sens?: 'PLAFOND' | 'PLANCHER';
  /** A decimal number. */
  valeur?: string;
}
