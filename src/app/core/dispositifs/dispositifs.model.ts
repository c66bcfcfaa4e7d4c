/** Plan families, in the order of the dashboard: employee savings, retirement savings, retirement contracts, others. */
export type CodeRegroupement = 'ES' | 'ER' | 'RC' | 'HES' | 'PER';

/** Legal types of plans. */
export type CodeType =
  | 'PEE'
  | 'PEG'
  | 'PEI'
  | 'RSP'
  | 'CET'
  | 'PERCO'
  | 'PERCOI'
  | 'PERCOG'
  | 'PER'
  | 'PERO'
  | 'PERI'
  | 'ART 83'
  | 'ART 82'
  | 'ART 39'
  | 'CTO'
  | 'TITRES'
  | 'AGA'
  | 'SO';

export interface Echeance {
  /** Absent for what is available now. */
  dtEcheance?: string;
  mtBrut: number;
  nbParts: number;
  /** Parts that can't be withdrawn. */
  nbPartsBloqueRachat?: number;
}

export interface Performance {
  codeDonnee: string;
  valeur: number;
  dtFin?: string;
  source?: string;
}

/** A share price or the fund's own value that may start an order. */
export interface InstrumentDeclenchement {
  id: string;
  /** "VPP" for the fund's own value. */
  type: string;
  libelle?: string;
  sensPlancher?: boolean;
}

/** The price that an order waits for. */
export interface Seuil {
  instrument: InstrumentDeclenchement;
  seuil: number;
}

/** A fund that the saver holds in a plan. */
export interface PositionFonds {
  idFonds: string;
  libelleFonds: string;
  /** The name of a fund that comes without the other one. */
  libelle?: string;
  codeFonds?: string;
  /** "CCB" for money on an account. */
  nature?: string;
  mtBrut: number;
  mtBrutDispo: number;
  /** Latent gain, or loss. */
  mtPMV?: number;
  nbParts: number;
  /** Decimals of the fund's parts; absent or 0 means four. */
  precisionParts?: number;
  /** Share of the plan, in percent. */
  pourcentageSupport?: number;
  /** Risk class, 1 to 7; absent or 0 when it is not given. */
  SRRI?: number;
  vl: number;
  dtVl: string;
  vlGarantie?: number;
  montantGaranti?: number;
  periodiciteVlFonds?: string;
  ordreAffichage?: number;
  positionSalarieFondsEchDto: Echeance[];
  performanceDtoList?: Performance[];
  flagAbondableVV?: boolean;
  flagAbondableINT?: boolean;
  flagAbondableRSP?: boolean;
  flagAlerteFondsVLActive?: boolean;
  flagAlerteFondsReportActive?: boolean;
  /** Takes payments, profit-sharing, participation: while "Actif" and not locked. */
  vvautoriseC?: boolean;
  flagINT?: boolean;
  flagRSP?: boolean;
  statutFonds?: string;
  fondsVerrouille?: boolean;
  /** The fund's share of a bonus for which the saver chooses nothing, in percent. */
  pourcentageDefautINT?: number;
  pourcentageDefautRSP?: number;
  /** How long money should stay there, as the manager says it. */
  horizonPlacement?: string;
  idVideo?: string;
  urlFicheFonds?: string;
  /** Recycling window and treatment. */
  dateDebutTrtII?: string;
  dateFinTrtII?: string;
  modeTraitementII?: string;
  /** "D" or "G": open to robo-advice. */
  modeAdhesionDivEp?: string;
  instrumentsDeclenchement?: InstrumentDeclenchement[];
}

export interface ProfilPilotage {
  profilDeRisque: string;
  codeProfilDeRisque?: string;
  dateHorizonPlacement?: string;
}

/** A plan as it is received. */
export interface Dispositif {
  idDispositif: string;
  idEntreprise: string;
  nomEntreprise: string;
  codeDispositif: string;
  codeDispositifMetier?: string;
  codeRegroupement: CodeRegroupement;
  ordreAffichageDispositif?: number;
  libelleDispositif: string;
  libelleDispositifMetier?: string;
  typeDispositif: CodeType;
  /** "ASSURANCE" when an insurer keeps the plan. */
  typeGestionnaire?: string;
  modeGestionDispositif?: 'LIBRE' | 'PILOTE';
  typePilotage?: string;
  profilePilotageDto?: ProfilPilotage;
  grillesPilotageDto?: ProfilPilotage[];
  mtBrut: number;
  mtBrutDispo: number;
  /** The part managed under robo-advice. */
  mtBrutDivEp?: number;
  /** Something stands against advice on this plan now. */
  flagAlerteBlocagePartsDivEp?: boolean;
  flagAlerteOpeEnCoursDivEp?: boolean;
  flagAlerteSousEnCoursDivEp?: boolean;
  flagBlocageDivEpEnCours?: boolean;
  flagBlocageFondsDivEp?: boolean;
  /** Where the money comes from: "VVDF" and "VVNDF" (payments), "CO" (compulsory), else the employer. */
  naturePoche?: string;
  flagDeployePacte?: boolean;
  pacte?: boolean;
  /** A compartment of an article-83 retirement contract. */
  dispositifArt83?: boolean;
  codePocheEpargneRetraite?: string;
  libelleSpecifiquePocheEpargneRetraite?: string;
  idContratPER?: string;
  numeroContratPER?: string;
  numeroAffilieRetraite?: string;
  sousTypeLegal?: string;
  dureeBlocage?: number;
  dtAccessEntVV?: string;
  /** The plan orders its funds itself. */
  flagForcageOrdreFond?: 'Y' | 'N';
  flagVVP?: boolean;
  flagVVE?: boolean;
  /** The least that a fund takes, in euros. */
  seuilSouscriptionParFonds?: number;
  flagDispositifVVautoriseC?: boolean;
  flagDispositifSousAutorise?: boolean;
  flagDispositifActif?: boolean;
  /** Takes profit-sharing, or participation, while active. */
  flagDispositifINT?: boolean;
  flagDispositifRSP?: boolean;
  positionsSalarieFondsDto: PositionFonds[];
}

/** Who decides how the money is placed: the saver, a risk profile that he chose, or the contract. */
export type Gestion = 'libre' | 'pilote' | 'integrale';

/** A saver's plan, or one compartment or pocket of it: those of one plan share the business code. */
export interface Plan extends Omit<Dispositif, 'modeGestionDispositif' | 'dispositifArt83' | 'typeGestionnaire'> {
  codeDispositifMetier: string;
  libelleDispositifMetier: string;
  /** What it is called on every screen, told apart from the saver's other plans. */
  nom: string;
  /** Which money it is: the plan's name, with its pocket where the saver has others of that plan. */
  nomExact: string;
  gestion: Gestion;
  /** A retirement contract, or a compartment of one. */
  isContrat: boolean;
  /** A collective retirement plan kept by an insurer. */
  isAssurantiel: boolean;
}

/** Everything that the saver holds under one business code: what the dashboard shows as one plan. */
export interface Carte {
  codeDispositifMetier: string;
  codeRegroupement: CodeRegroupement;
  ordreAffichage: number;
  /** Its name beside that of its employer. */
  libelleCarte: string;
  /** Its name where it stands alone. */
  nom: string;
  nomEntreprise: string;
  typeDispositif: string;
  /** Absent when some of it is not known. */
  mtBrut?: number;
  mtBrutDispo?: number;
  /** Absent where nobody knows. */
  mtBrutDivep?: number;
  isAssurantiel: boolean;
  isContrat: boolean;
  /** A retirement contract that is paid out as an income. */
  isEnRente: boolean;
  /** From this day on, where it is known. */
  dateRente?: string;
  flagDeployePacte: boolean;
  /** Robo-advice is offered on the card. */
  statutDivep: string;
  /** Where the saver's robo-advice project on the card stands. */
  statutProjet: string;
  listeDispositifsDto: Plan[];
}

export interface ProjetDivep {
  idDispositif: string;
  /** Any text: robo-advice is offered. */
  statutDivep: string;
  /** Where the saver's project stands; absent without one. */
  statutProjet?: string;
  codeProjet?: string;
  profilProjet?: string;
  dtEcheanceProjet?: string;
  /** Months. */
  dureeProjet?: number;
  dtPremiereCompta?: string;
  isMtTotalGeree?: boolean;
}

export interface HistoriquePositions {
  /** Months. */
  duree: number;
  /** Oldest first. */
  listegrapheHistoriqueMvDetailDto: { date: string; montant: number }[];
}

export interface Part {
  mtBrut: number;
  nbParts: number;
}

/** Where the money of a fund comes from. */
export type OriginDetail = Partial<Record<'vvdf' | 'vvndf' | 'retraite' | 'employeur', Part>>;
export type CompartimentDetail = (Part & { libelleCompartiment: string })[];

export interface DispositifsStateModel {
  dispositifs?: Plan[];
  /** The employer of the robo-advice, for whom the plans were asked. */
  idEntDivEp?: string;
  dispositifsDivep?: ProjetDivep[];
}

export const DISPOSITIFS_INITIAL_STATE: DispositifsStateModel = {
  dispositifs: undefined,
  idEntDivEp: undefined,
  dispositifsDivep: undefined,
};
