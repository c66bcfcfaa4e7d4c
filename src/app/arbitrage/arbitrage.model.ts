import { type Seuil } from '@app/core/dispositifs/dispositifs.model';
import { type Repartition } from '@app/core/utils/repartition';

/** A fund or a piloted plan to which money can go. */
export interface DispositifCible {
  idDispositif: string;
  codeDispositifMetier: string;
  typeDeDispositif: string;
  libelleDispositifMetier: string;
  libelleEntreprise: string;
  naturePoche?: string;
  pilote?: boolean;
  fonds: {
    id: string;
    libelle: string;
    SRRI?: number;
    periodiciteVl?: string;
    modeTraitementII?: string;
    dateDebutTrtII?: string;
    dateFinTrtII?: string;
  }[];
}

/** A plan from which money can go, with what each of its funds leads to. */
export interface DispositifEligible {
  idDispositif: string;
  codeDispositifMetier: string;
  typeDeDispositif: string;
  idEntreprise: string;
  libelleEntreprise: string;
  naturePoche?: string;
  libelleNaturePoche?: string;
  /** Managed, and moved, as a whole. */
  pilote?: boolean;
  flagArbitrage?: boolean;
  flagTransfert?: boolean;
  fonds: { id: string; dispositifsCible: { dispositifs: DispositifCible[] } }[];
}

export interface InstructionFonds {
  idSource: string;
  idCible: string;
  nbParts: number;
  echeances: { dateEcheance: string; nbParts: number }[];
}

export interface InstructionDispositif {
  idSource: string;
  idCible: string;
  fonds: InstructionFonds[];
}

/** The money that the saver moves: a fund, or a piloted plan as a whole. */
export interface Source {
  idDispositif: string;
  /** Absent for a piloted plan. */
  idFonds?: string;
  montant: number;
  /** All that can be moved, whatever it is worth by then. */
  isTout?: boolean;
  /** The due dates in play, as days; all of them when there is none. */
  echeances: string[];
  seuil?: Seuil;
}

export interface OrdreArbitrage {
  dispositifs: InstructionDispositif[];
  seuil?: {
    idFonds?: string;
    idDispositif: string;
    idInstrumentDeclenchement: string;
    type: string;
    /** Runs when the price is above the threshold, else below it. */
    sensPlancher: boolean;
    seuil: number;
  };
}

/** The operation that the back end has recorded. */
export interface SyntheseArbitrage {
  statut: string;
  referenceOperation: string;
  idEnt: string;
}

/** The saver's answers, in the order of the steps. */
export interface ReponsesArbitrage {
  /** The plan to move from, as "code/pocket". */
  depart?: string;
  source?: Source;
  /** Euros for each target plan, by its business code. */
  dispositifs?: Record<string, number>;
  /** What of them was filled in for the saver. */
  proposee?: Repartition['proposee'];
  /** The funds of each target plan. */
  cibles?: Record<string, Repartition>;
}
