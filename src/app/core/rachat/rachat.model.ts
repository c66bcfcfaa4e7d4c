import { type CodeType, type InstrumentDeclenchement } from '../dispositifs/dispositifs.model';
import { type Periodicite } from '@vek/common';
import { type Operation } from '../operation/operation.model';

export type Avoirs = 'DISPO' | 'INDISPO';

/** A fund of which something can be withdrawn: what is available, and what is locked and freed by a case. */
export interface FondsEligible {
  idFonds: string;
  libelleFonds: string;
  /** Decimals of the fund's parts; absent or 0 means four. */
  precisionParts?: number;
  mtBrutDispo: number;
  mtBrutIndispo: number;
  nbPartsDispo: number;
  nbPartsIndispo: number;
  /** With this flag and an instrument, the order can wait for a price. */
  flagOrdreConditionnel?: boolean;
  instrumentsDeclenchement?: InstrumentDeclenchement[];
  modeTraitementII?: string;
  dateDebutTrtII?: string;
  dateFinTrtII?: string;
}

export interface DispositifRachat {
  idDispositif: string;
  idEnt: string;
  codeDispositifMetier: string;
  codeDispositif: string;
  libelleDispositif: string;
  libelleDispositifMetier: string;
  libelleEntreprise: string;
  typeDispositif: CodeType;
  ordreAffichage?: number;
  /** "VVDF": payments that were deducted from the income. */
  naturePoche?: string;
  flagDeployePacte?: boolean;
  idDispositifMaitre?: string;
  mtBrutDispoTot: number;
  mtBrutIndispoTot: number;
  fonds: FondsEligible[];
}

/** Holdings that can be withdrawn now, or that a case of early release frees. */
export interface PositionsEligibles {
  mtBrutDispoTot: number;
  mtBrutIndispoTot: number;
  dispositifs: DispositifRachat[];
  /** Whether events free money online, and whether the employer has to stamp a request instead. */
  rachatAnticipe?: { flagPossible: boolean; flagTamponRequis?: boolean };
}

/** Something that the saver owes: it is paid before the saver is. */
export interface Dette {
  nomCreancier: string;
  dateEcheance?: string;
  montant: number;
}

/** The price that an order waits for. */
export interface SeuilRachat {
  seuil: number;
  sensPlancher: boolean;
  idInstrumentDeclenchement: string;
  type: string;
}

/** The part of a fund to withdraw, for one kind of holding. */
export interface InstructionRachat extends Partial<SeuilRachat> {
  idDispositif: string;
  idFonds: string;
  idEnt: string;
  nbParts: number;
  montant: number;
  avoirs: Avoirs;
}

/** A withdrawal as the back end simulates it, then takes it. */
export interface DemandeRachat {
  type: 'TOTAL' | 'TOTAL_NON_IR' | 'PARTIEL';
  avoirs: Avoirs;
  /** By cheque: the saver has no account for transfers. */
  typePaiement?: 'CHQOUT';
  instructions: InstructionRachat[];
  idSousMotif?: string;
  /** dd/MM/yyyy. */
  dateMotif?: string;
  idLotUpload?: string;
  flagAttestationSimplifiee?: boolean;
  modeReglement?: CompteRachat;
}

/** To the saver's own account, or to a notary's. */
export type CompteRachat = 'PRELEV' | 'NOTAIRE';

export interface SimulationRachat {
  montantNet: number;
  datePrevReglementFCP?: string;
  operationsIndividuellesDto: Operation[];
}

export interface OperationRachat {
  idOpeInd: string;
  statut: string;
  referenceDS?: string;
  idEnt: string;
}

/** How an employer pays out. */
export interface OptionsPaiement {
  entreprisePayeuse?: boolean;
  cheque?: boolean;
}

/** Holdings that an employer's savers can withdraw regularly. */
export interface PositionsProgramme {
  idEnt: string;
  dateProchainRachat?: string;
  dispositifs: {
    idDispositif: string;
    montantEligible: number;
    naturePocheDispositif?: string;
    naturesFiscalesDispositif: string[];
  }[];
}

export interface DemandeProgramme {
  idEnt: string;
  frequence: Periodicite;
  natureFiscale: string;
  /** Amount of an instalment, in euros. */
  montant: number;
  /** Absent: until nothing is left. */
  nombreOccurrences?: number;
  /** 1 to 12, for a yearly one. */
  moisExecution?: number;
}

/** A withdrawal that comes back regularly. */
export interface RachatProgramme {
  id: string;
  statut: string;
  idEnt: string;
  frequence: Periodicite;
  natureFiscale: string;
  /** Amount of an instalment, in euros. */
  montant: number;
  montantRestant: number;
  /** Absent: until nothing is left. */
  nombreOccurrencesDemande?: number;
  nombreRachatsGeneres: number;
  dateProchaineExecution: string;
  dateMiseEnPlace: string;
  instructionsProgramme: { libelleDispositifMetier: string }[];
}

/** As far as other orders let it go on. */
export interface ProgrammeLimite extends Omit<RachatProgramme, 'dateProchaineExecution'> {
  /** Absent while it is not known. */
  dateProchaineExecution?: string;
  /** All that it draws on changes funds, and nobody knows until when. */
  isEnAttente?: boolean;
  /** Then it waits until funds that are closed to withdrawals open again. */
  isFerme?: boolean;
  /** Some of it does: the next withdrawal may be smaller, or left out. */
  isIncertain?: boolean;
  /** A payment that has not come yet, as a cheque, would leave more to it. */
  isSelonVersement?: boolean;
  /** A letter that waits for an answer may leave less to it. */
  isSelonCourrier?: boolean;
  /** The next withdrawal, with what can be sold for it on that day. */
  prochainMontant: number;
  /** The day of the last one, and how many there will be. */
  dernier?: string;
  nombreRestant: number;
  /** What the last of a number of them brings; without a number it is any rest. */
  dernierMontant?: number;
  /** The day on which it ends: that of the last one, or on which it finds nothing. */
  fin?: string;
}

/** An early release of a retirement contract is a request with papers. */
export interface DemandeRachatContrat {
  idCasDeblocage: string;
  /** dd/MM/yyyy. */
  dateMotif: string;
  idLotUpload?: string;
}
