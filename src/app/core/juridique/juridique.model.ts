export interface PieceJointe {
  id: string;
  code: string;
}

/** Supporting documents of which one is enough. */
export interface Pack {
  id: string;
  /** Not supplied online. */
  flagNoNeedWeb?: boolean;
  /** The simplified attestation, which replaces the documents. */
  flagAttestationSimplifiee?: boolean;
  listePiecesJointes: PieceJointe[];
}

/** A reason of a request, or a case of early release, with the documents that prove it. */
export interface BaseJuridique {
  idSousMotif: string;
  codeSousMotif: string;
  nomSousMotif: string;
  typeMotif?: string;
  /** Template of the simplified attestation. */
  attestationSimplifiee?: string;
  dateMinimaleMotif?: string;
  listePacks: Pack[];
  /** The plans that the case frees. */
  motifPEE?: boolean;
  motifPERCO?: boolean;
  motifPERCol?: boolean;
  motifPERColCO?: boolean;
  motifArt83?: boolean;
  motifArt83PER?: boolean;
  /** The group in which it is offered, and its place: for savings, and for retirement contracts. */
  codeMotifPrincWebVek?: string;
  ordreMotifPrincWebVek?: number;
  codeMotifPrincWebArt83?: string;
  ordreMotifPrincWebArt83?: number;
}

/** A document that a service request holds, or still waits for. */
export interface PieceFournie {
  pieceId: string;
  packId: string;
  codePiece: string;
  statut: string;
  motifRejet?: string;
  commentaireRejet?: string;
  flagNoNeedWeb?: boolean;
}

export interface JuridiqueStateModel {
  referentiels: BaseJuridique[];
  casDeblocages: BaseJuridique[];
}

export const JURIDIQUE_INITIAL_STATE: JuridiqueStateModel = { referentiels: [], casDeblocages: [] };
