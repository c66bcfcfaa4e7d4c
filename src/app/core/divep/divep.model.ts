/** The answers that decide where the money of a project should be. */
export interface DemandeRepartition {
  /** Years, from 1; also 2.5. */
  horizon: number;
  profil: string;
  idDispositif: string;
  codeProjet: string;
}

export interface FondsConseille {
  idFonds: string;
  /** The line of the adviser's grid. */
  idLigne: string;
  /** Of the money that is advised on; together 100. */
  pourcentage: number;
  /** Expected, as yearly fractions. */
  rendement: number;
  volatilite: number;
}

export interface RepartitionCible {
  repartitionCible: FondsConseille[];
  /** Yearly costs of the funds, as a fraction. */
  fraisGestionProrate?: number;
}

export const CLASSES = ['Monetaires', 'Obligations', 'Actions'] as const;
export type Classe = (typeof CLASSES)[number];

/** A part of what a fund holds. */
export interface LigneFonds {
  type: 'CLASSES_ACTIFS' | 'SECTEURS' | 'ZONES';
  codeType?: string;
  libelleType?: string;
  codeSousType: Classe;
  /** A fraction of the fund. */
  taux: number;
}

export interface FondsDetaille {
  idFonds: string;
  libelleFonds: string;
  SRRI?: number;
  repartitionFondsDivEp: LigneFonds[];
}

/** Years that a projection runs on past the target date. */
export const ANNEES_APRES = 2;

/** Euros for each month from now: the median, then four from the lowest to the highest. */
export interface Projection {
  serie: { data: number[] }[];
}

export interface PerformanceDivep {
  dtDebut: string;
  dtFin: string;
  /** A fraction; 0 or absent when there is none yet. */
  perfGlobale?: number;
}

export interface OrdreDivep {
  codeProjet: string;
  idDispositif: string;
  profil: string;
  /** dd/MM/yyyy */
  dateEcheance: string;
  idLigneGrille: string;
  /** The first project of a plan, or a change of it. */
  context: 'INIT' | 'MODIF';
}

export interface Tarif {
  modeTarification: 'INDISPONIBLE' | 'GRATUIT' | 'EXONERE' | 'PAYANT';
  /** In euros; 0 unless the saver pays. */
  tarif: number;
}
