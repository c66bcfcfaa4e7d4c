import { type Demande } from '../demandes/demandes.model';

/** A day, or wall time with its offset: read with the functions of `utils/dates`. */
type DateRecue = string;

/** Payment, withdrawals, switch, event of a fund, legal maturity, transfer; "autre" where the record tells none. */
export type TypeOperation = 'SOUS' | 'RACH_AE' | 'RACH_HE' | 'ARB' | 'OST' | 'ECHLEG' | 'TRSF' | 'autre';

/** What the account keeper tells apart within a type. */
export type CasDeGestion =
  /** Payments: the saver's, bonuses, days, the employer's top-up alone. */
  | 'VVIND'
  | 'INT'
  | 'RSP'
  | 'VVENT'
  | 'ABD'
  /** Withdrawals. */
  | 'PARTIEL'
  | 'TOTAL'
  | 'TOTAL_INDISPO'
  | 'CREANCES'
  | 'TR_ECHUE'
  /** A switch that was advised; legal maturity. */
  | 'DIVEP'
  | 'ECHLEG'
  /** Transfers: from another account keeper and to one, in euros or in parts. */
  | 'GAG_CASH'
  | 'GAG_TITR'
  | 'PER_CASH'
  | 'SECURIS'
  /** Parts that are counted anew. */
  | 'REAJUS';

/** Waits for the saver's choice, asked, accepted, booked, done, cancelled. */
export type StatutOperation = 'EN_COURS' | 'FIN_SAISIE' | 'VALIDE' | 'CPTA' | 'OK' | 'ANNULE';

/** What an operation costs, by the name of its text; levies have none. */
export type NomFrais =
  | 'CHEQUE'
  | 'CSG'
  | 'FRAIS_ARB'
  | 'FRAIS_ENTREE'
  | 'FRAIS_RACH'
  | 'FRAIS_TRSF'
  | 'OI-RACH-ECRET-DIVEP'
  | 'OI-VVDF-TRAITEMENT'
  | 'TENUE';
export type Frais = { montantTTC: number } & (
  { type: 'FRAIS'; nomProduit: NomFrais } | { type: 'TAXES'; nomProduit: string }
);

/** A movement of an operation: of one fund, or of a piloted plan. */
export interface Instruction {
  idInstruction: string;
  idOpeInd: string;
  /** The operation that goes with this one. */
  idOpeIndInstLiee?: string;
  /** "ARB" switch, "REINV" relock, "RACH_TIT" repayment … */
  type: string;
  /** Only where money moves between funds. */
  indicateurArbitrage?: 'Source' | 'Cible';
  /** "ANNULE": never shown nor summed. */
  statut: string;
  idDispositif: string;
  nomDispositif: string;
  typeDispositif: string;
  libelleDispositifMetier: string;
  modeDeGestion: 'Libre' | 'Piloté';
  naturePoche?: string;
  idFonds?: string;
  codeFonds?: string;
  nomFonds?: string;
  /** 1 to 7. */
  fondsRisque?: number;
  /** Where the money comes from: "ABD" for the employer's top-up, "VV" for a payment. */
  origineAvoirs?: string;
  montantNet?: number;
  montantAbondementNet?: number;
  nombreDeParts?: number;
  nombreDePartsAbdt?: number;
  pourcentage?: number;
  /** When the parts sold fall due, a past day for available ones; or until when new money is locked, where that is told. */
  dateEcheance?: DateRecue;
  /** The planned price day, then the price that was applied. */
  dateVlExecution?: DateRecue;
  dateDenouement?: DateRecue;
  vlReel?: number;
  dateVlReel?: DateRecue;
  derniereVl?: number;
  /** "quotidien", in any case, or less often. */
  periodVLFonds?: string;
  /** An order that waits for a price, on its first instruction: it runs above, or below, `coursLimite`. */
  sensDeclenchement?: 'PLANCHER' | 'PLAFOND';
  coursLimite?: number;
  datePeremption?: DateRecue;
  idSousJacent?: string;
  libelleSousJacent?: string;
}

/** How money came in, or is paid out. */
export interface Reglement {
  id?: string;
  type: 'ENTPAY' | 'CHQIN' | 'CHQOUT' | 'CBQIN' | 'CBQOUT' | 'VIRIN' | 'VIROUT' | 'PRELEV' | 'CREANCE';
  /** "INDIV": the account is shown. "ENTREPRISE": the employer's is debited, in place of the saver's. */
  particularite?: string;
  nomBeneficiaire: string;
  montant?: number;
  /** The account number is `iso` and `bban`. */
  iso?: string;
  bban?: string;
  /** Once it was paid out. */
  dateEmission?: DateRecue;
}

/** An operation that the employer started. */
export interface OperationCollective {
  idEntreprise: string;
  nomEntreprise: string;
  nomEtablissement?: string;
  /** "GAG_CASH", "PER_CASH": a transfer shown in euros, else in parts. */
  sousType?: string;
  /** Days: "CET", "CONGES_PAYES", "RTT". */
  cadre?: string;
  idDispositif1?: string;
  titreDispositif1?: string;
  typeDispositif1?: string;
  /** The fund, and the fund of origin. */
  libelleFonds1?: string;
  libelleFonds2?: string;
  valeurUnitaireCoupon?: number;
  vlAvant?: number;
  vlApres?: number;
  dateAttente?: DateRecue;
  /** The last day to answer: a bonus or days, then a legal maturity. */
  dateLimiteRetourBO?: DateRecue;
  dateLimiteSaisieInternet?: DateRecue;
  /** The employer's letter (HTML), and what comes with it. */
  motEntreprise?: string;
  encarts?: { id: string; titre: string }[];
  dateDebutExercice?: DateRecue;
  dateFinExercice?: DateRecue;
  enveloppeGlobale?: number;
  montantMoyen?: number;
  /** The least that must be invested, in percent. */
  tauxInvestissementMinimumRSP?: number;
  optionDefautEcheanceLegale?: 'REMB' | 'MAINT_DISPO';
}

export interface EcheanceLegale {
  montantSource: number;
  nbPartsSource: number;
  asRachat: boolean;
  asReblocage: boolean;
  asArbitrage: boolean;
  dateSaisieOptionDefautEchLeg?: DateRecue;
}

/** A movement of the saver's money, past or to come: the same record in lists, details and option forms. */
export interface Operation {
  idOpeInd: string;
  idEnt: string;
  codeEnt?: string;
  idInd?: string;
  idOpeCol?: string;
  type: TypeOperation;
  statut: StatutOperation;
  casDeGestion?: CasDeGestion;
  typeAvoirs?: 'DISPO' | 'INDISPO';
  /** The name of the operation, as the end of a translation key. */
  codeLibelleComm: string;
  codeMotifDeblocage?: string;
  canalValidation?: string;
  /** Present for an early release. */
  evenementMotifDto?: { flagReglementTiers?: boolean };
  /** The service request that goes with it. */
  idDS?: string;
  referenceDS?: string;
  operationAnnulable?: boolean;
  /** A day without time. */
  dateDeLaDemande?: DateRecue;
  dateNumerisation?: DateRecue;
  dateComptabilisation?: DateRecue;
  datePrevComptaFCP?: DateRecue;
  datePrevComptaCCB?: DateRecue;
  datePrevReglementFCP?: DateRecue;
  datePrevReglementCCB?: DateRecue;
  montantBrut?: number;
  montantBrutAbondement?: number;
  montantNet?: number;
  montantNetAbondement?: number;
  montantNetEstime?: number;
  montantPONL?: number;
  frais?: Frais[];
  listPAS?: { assiettePas: number }[];
  reglements?: Reglement[];
  instructions?: Instruction[];
  relevesUnitaires?: { id: string; flagDocumentArchive: 'Y' | 'N' }[];
  operationCollective?: OperationCollective;
  specifiqueEcheanceLegale?: EcheanceLegale;
  /** The ways out of a legal maturity: relocked, switched, paid out. */
  nombrePartsReinvesties?: number;
  nombrePartsArbitres?: number;
  nombrePartsReglees?: number;
  montantBrutReinvesti?: number;
  montantBrutArbitre?: number;
  montantBrutRegle?: number;
  /** Days: held, transferable, entered; the employer's top-up days; the value of all, and of one. */
  cetNbJoursCumules?: number;
  cetNbJoursTransferables?: number;
  cetNbJoursSaisi?: number;
  cetNbJoursTransferablesAbd?: number;
  cetNbJoursAbdSaisi?: number;
  cetMontantGlobalValorise?: number;
  cetTauxJournalier?: number;
  /** Of a bonus. */
  prelevementSociaux?: number;
  /** Of a letter, where the back end was asked which are open: its clock counts, not that of this device. */
  isOuverte?: boolean;
}

/** Which operations are wanted; what is absent matches all. */
export interface OperationQuery {
  /** Types and statuses, separated by commas. */
  typeOI?: string;
  statut?: string;
  offset?: number;
  limit?: number;
  /** dd/MM/yyyy. */
  dtDebut?: string;
  dtFin?: string;
}

/** An event of the journal. */
export interface Evenement {
  id: string;
  categoriePortail: string;
  creDate: DateRecue;
  /** Names the row's text. */
  codeProduit: string;
  /** "OPERATION_IND" with the id of an operation, "OPERATION_PER" with `idContrat/referenceOperation`, "OPERATION_PROG", "RELEVE_UNITAIRE". */
  entiteDeclenchement?: string;
  idEntiteDeclenchement?: string;
  entiteRattachement?: string;
  idEntiteRattachement?: string;
  /** A scheduled payment, or a scheduled withdrawal. */
  natureEntite?: 'VVP' | 'RACHAT_PROG';
  /** A form that can still be answered anew, or a partner's offer. */
  codeAlerteActive?: 'BO-A-MODIFIER' | 'CET-A-MODIFIER' | 'ECHLEG-A-MODIFIER' | 'CAMPAGNEROLFIN-CHOIX-AFAIRE';
  /** A document, and its file name. */
  idRU?: string;
  urlRU?: string;
  /** False: hidden. */
  flagFiltrageOiWebSal?: boolean;
  /** The values of the text, as the JSON text of an object. */
  data?: string;
}

/** Which events are wanted. Categories, states and families are joined by commas. */
export interface EvenementQuery {
  /** The number of the page, from 0. */
  offset: number;
  categoriePortail: string;
  statuts?: string;
  gammes?: string;
  /** dd/MM/yyyy. */
  dtDebut?: string;
  dtFin?: string;
}

/** An operation of a retirement contract, as lists tell it. */
export interface OperationPerResume {
  idContrat: string;
  numAffilie: string;
  referenceOperation: string;
  typeReferenceOperation?: string;
  dateOperation: DateRecue;
  codeRegroupementOperation: string;
  montantOperation?: number;
  /** "CPTA", "TRT": done. */
  codeStatutOperation: string;
  /** "LPE", "ALL": has a detail; "PDF", "ALL": has a cheque form. */
  codeDetailOperation?: string;
}

export interface SupportPer {
  nomSupport: string;
  montantSupport?: number;
  nbPartsSupport?: number;
  pourcentageSupport?: number;
}

export interface VersementPer {
  codeTypeVersement: string;
  libelleTypeVersement: string;
  typeReferenceOperation?: string;
  referenceOperation: string;
  gestionFinanciere?: { libelleCompartiment: string };
  dateDemandeVersement: DateRecue;
  dateDebutExercice?: DateRecue;
  dateFinExercice?: DateRecue;
  codeCanalOperation: string;
  codeStatutDemande: string;
  /** Read by `getMoyen`. */
  codeModePaiement: string;
  echeancier?: { codePeriodicite: string; jourPrelevement?: number };
  mandat?: { iban: string };
  montantVersementBrut: number;
  montantVersementNet: number;
  /** In percent. */
  tauxFraisVersement: number;
}

export interface ArbitragePer {
  gestionFinanciere?: { codeTypeArbitrage: string; libelleTypeArbitrage: string; libelleCompartiment: string };
  typeReferenceOperation?: string;
  referenceOperation: string;
  dateTraitementArbitrage?: DateRecue;
  codeCanalOperation: string;
  codeStatutDemande: string;
  listeSupportDesinvestissement?: { supports: SupportPer[] };
  listeSupportInvestissement?: { supports: SupportPer[] };
}

/** An operation of a retirement contract, whole: a payment or a switch. */
export interface OperationPer {
  infoContrat?: { raisonSociale: string; libelleProduit: string; numeroContrat: string };
  versement?: VersementPer;
  repartitionVersement?: {
    listeSupport: { supports: { nomSupport: string; montantNetSupport?: number; pourcentageSupport?: number }[] };
  };
  arbitrage?: ArbitragePer;
}

/** Reasons that may hold a payment back. One that could not be asked for is not known: then no day is promised. */
export interface ContexteRachat {
  ds?: Demande;
  /** There is a request with it, which could not be asked for: nothing is said of its papers. */
  isDemandeInconnue?: boolean;
  /** There is no account to pay to. */
  warningIban?: boolean;
  /** It is new, and not checked yet. */
  isCompteAVerifier?: boolean;
  /** Nobody can check it before the saver has sent its documents. */
  isCompteSansPapiers?: boolean;
  /** There was none before. */
  isPremierCompte?: boolean;
  warningIbanInter?: boolean;
  /** The saver's birth data are still to be checked. */
  isAlertOfac?: boolean;
  /** They may be: that could not be asked for. */
  isOfacInconnu?: boolean;
  /** They were given: it is the account keeper's turn. */
  isOfacVerifie?: boolean;
  /** A creditor or a court holds the account that it comes from. */
  isOppose?: boolean;
  /** Larger withdrawals are checked first; 0 for no such amount. */
  mtRetentionRachat?: number;
  isInconnu?: boolean;
  /** Shown before the order leaves. */
  fromSimulation?: boolean;
  /** Then its papers are still to be given. */
  isSansPapiers?: boolean;
}

/** The saver's next step: a page, and the words that lead there. */
export interface Action {
  texte?: string;
  page: string[];
  params?: Record<string, string>;
  /** To call: where there is room, the number itself stands there. */
  isAppel?: true;
}
