import { type GrillePilotage } from '../fonds/graphe-pilote.model';
import { type ContratPer } from '../individu/individu.model';
import { type Repartition } from '../utils/repartition';

/** How a compartment is managed: freely, by a horizon, or by a fixed split. */
export type CodeInvestissement = 'LS' | 'DR' | 'GE';
/** Under free management, what moves: part of one support, all and the payments to come, or only these. */
export type CodeTypeArbitrage = 'ARB' | 'GES' | 'PAR';

/** A part of a retirement contract, managed for itself. */
export interface Compartiment {
  codeCompartiment: string;
  libelleCompartiment: string;
  codeInvestissement: string;
  libelleInvestisssement: string;
  codeProfilInvestissement: string;
  libelleProfilInvestissement: string;
  arbitrageHorizon?: GrillePilotage;
  /** Not empty while a switch is running. */
  arbitrageEnCours?: string;
  /** "N" and "T": no switch can start. */
  flagChgModeGestion?: string;
}

export type ContratArbitrable = ContratPer & { compartiments: Compartiment[] };

export interface ProfilInvestissement {
  codeProfilInvestissement: string;
  libelleProfilInvestissement: string;
}

/** A way in which a compartment can be managed from now on. */
export interface GestionFinanciere {
  codeInvestissement: CodeInvestissement;
  libelleInvestissement: string;
  codeProfilInvestissement?: string;
  listeTypeArbitragePossible?: {
    typeArbitragePossibles: { codeTypeArbitrage: CodeTypeArbitrage; libelleTypeArbitrage: string }[];
  };
  listeProfilInvestissement?: { profilInvestissements: ProfilInvestissement[] };
}

/** How a mode and a profile would invest the compartment. */
export interface GrilleCompartiment {
  arbitrageHorizon?: GrillePilotage;
  libelleCompartiment: string;
  libelleInvestisssement: string;
  libelleProfilInvestissement: string;
}

export interface SupportContrat {
  codeSupport: string;
  nomSupport: string;
  /** 1 to 7. */
  risque?: number;
  /** The share of the compartment that it holds, in percent. */
  pourcentageSupport?: number;
}

export interface LigneArbitragePer {
  codeSupport: string;
  /** A switch is given in percent only. */
  partMontantSupport: '';
  pourcentageSupport: number;
}

export interface OrdreArbitragePer {
  codeCompartiment: string;
  codeInvestissement: CodeInvestissement;
  codeProfilInvestissement?: string;
  codeTypeArbitrage?: CodeTypeArbitrage;
  /** Percent of that support. */
  listeSupportDesinvestissement: { supports: LigneArbitragePer[] };
  /** Percent of what moves. */
  listeSupportInvestissement: { supports: LigneArbitragePer[] };
}

export interface SyntheseArbitragePer {
  statut: string;
  referenceOperation: string;
  idContrat: string;
}

/** The saver's answers, in the order of the steps. */
export interface ReponsesArbitragePer {
  depart?: { idContrat: string; codeCompartiment: string };
  gestion?: {
    codeInvestissement: CodeInvestissement;
    codeTypeArbitrage?: CodeTypeArbitrage;
    codeProfilInvestissement?: string;
  };
  source?: { codeSupport: string; pourcentage: number };
  cibles?: Repartition;
}
