export const typeOIRachatRequest = 'RACH_AE,RACH_HE';
export const typeOIArbRequest = 'ARB';

/** Cases in which a withdrawal can be under way. */
export const casGestionsRachatEnCours = ['PARTIEL', 'TOTAL', 'TOTAL_INDISPO', 'CREANCES', 'TR_ECHUE'];

/** A booked withdrawal counts as under way for this many days. */
const nbJoursOperationEnCours = 15;

export interface Instruction {
  idDispositif?: string;
  typeDispositif?: string;
  idFonds?: string;
  libelleFonds?: string;
  /** Where the money comes from: "ABD" for the employer's top-up, "VV" for a payment. */
  origineAvoirs?: string;
  naturePoche?: string;
  statut?: string;
  montantNet: number;
  sens?: 'SOURCE' | 'CIBLE';
}

export interface Operation {
  idOpeInd: string;
  idEnt?: string;
  /** "SOUS", "RACH_AE", "RACH_HE", "ARB" ... */
  typeOI: string;
  statut: string;
  casDeGestion?: string;
  dateOperation: string;
  dateComptabilisation?: string;
  montantNet: number;
  referenceOperation?: string;
  referenceDS?: string;
  /** What the operation is called, as the end of a translation key. */
  codeLibelleComm?: string;
  instructions: Instruction[];
  /** What the employer started. `dateLimiteRetourBO`: the last day to answer its option form. */
  operationCollective?: { cadre?: string; dateLimiteRetourBO?: string };
}

export interface OperationQuery {
  /** Types and statuses, separated by commas. */
  typeOI: string;
  statut: string;
  offset: number;
  limit?: number;
  /** dd/MM/yyyy. */
  dtDebut?: string;
  dtFin?: string;
}

/** Withdrawals that have ended are answered too: these are left out. */
export function isEnCours({ casDeGestion = '', statut, dateComptabilisation }: Operation, typeOI: string): boolean {
  if (typeOI.includes('ARB')) return true;
  const since = Date.now() - nbJoursOperationEnCours * 86_400_000;
  const isRecent = !!dateComptabilisation && Date.parse(dateComptabilisation) > since;
  return casGestionsRachatEnCours.includes(casDeGestion) && (statut !== 'CPTA' || isRecent);
}

export interface OperationStateModel {
  operationsEnCours?: Operation[];
  operationByYear: Record<number, Operation[]>;
}

export const OPERATION_INITIAL_STATE: OperationStateModel = { operationsEnCours: undefined, operationByYear: {} };
