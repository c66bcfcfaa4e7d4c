import { type PositionFonds } from '../dispositifs';

/** Features that an employer opens to its savers, or hides from them. */
export interface HabilitationEntreprise {
  flagCommunicationAbd?: boolean;
  flagSimulateurAbd?: boolean;
  flagNonAffichagePlafond?: boolean;
  flagSimulateurBri?: boolean;
  flagSimulateurRetraite?: boolean;
  flagAdiWeb?: boolean;
  flagPropositionPretConso?: boolean;
  flagMasquerVideo?: boolean;
  flagMasquerFichePratique?: boolean;
  flagMasquerDossier?: boolean;
  /** Savers may write to customer service. */
  flagOuvertureSecureMailBox?: boolean;
  flagMasquagePerfPassees?: boolean;
  flagInternetVVCB?: boolean;
  flagInternetVVCHEQUE?: boolean;
  flagInternetRachat?: boolean;
  flagRachatProg?: boolean;
  hasPrestationRP?: boolean;
  flagInternetPval?: boolean;
  flagInternetPilotage?: boolean;
  flagInternetModifAdr?: boolean;
  flagInternetARB?: boolean;
  /** New projects of robo-advice. */
  flagInternetDivep?: boolean;
  flagArbitrageEpargneRetraiteWeb?: boolean;
  flagBlocageDoddFrank?: boolean;
  flagExclusiviteCcbPerco?: boolean;
  flagInternetBOVVPasRepartAutoERNonPacte?: boolean;
  flagMasquerOptimiseurFiscal?: boolean;
}

export interface Entreprise {
  idEntreprise: string;
  nomEntreprise: string;
  habilitationEntreprise: HabilitationEntreprise;
  parametreAbondement?: {
    /** "SANS_ABD" without a top-up, "ENT_CALC" when the employer works it out. */
    modeAbondement?: string;
    dateDebutPeriodeAbd?: string;
    dateFinPeriodeAbd?: string;
  };
  /** Payments online: once, scheduled. */
  flagVVEInternet?: 'Y' | 'N';
  flagVVPInternet?: 'Y' | 'N';
  /** The number that its savers call. */
  telephonePlateform?: string;
  /** Hours of that line: "Orange", or the usual ones. */
  plageHorairePlateforme?: string;
  /** How an annuity is asked for: "STANDARD" unless told. */
  codeFormulaireRente?: string;
  urlSimulateurRente?: string;
  datePactisation?: string;
  categoriePortail?: string;
  /** "Entreprise" where the employer pays the scheduled payments, else the saver does. */
  parametrageVvp?: { payeurVvp?: string };
  flagGroupeTova?: boolean;
}

/** The employer pays the scheduled payments, not the saver. */
export const isEntreprisePayeuse = (entreprise?: Pick<Entreprise, 'parametrageVvp'>) =>
  entreprise?.parametrageVvp?.payeurVvp === 'Entreprise';

/** The plans that an employer offers, with the funds open to an operation. */
export interface DispositifsEntreprise {
  dispositifs: {
    idDispositif: string;
    codeDispositifMetier: string;
    libelleDispositifMetier: string;
    titreDuDispositif: string;
    typeDeDispositif: string;
    modeDeGestion: 'Libre' | 'Piloté';
    /** How the saver's plan is piloted. */
    profilDeRisque?: string;
    codeProfilDeRisque?: string;
    dateHorizonPlacement?: string;
    flagDeployePacte?: boolean;
    dureeBlocage?: number;
    fondsAutorises: PositionFonds[];
  }[];
}

export interface EntrepriseStateModel {
  entreprises: Entreprise[];
  gotAllEntreprise: boolean;
}

export const ENTREPRISE_INITIAL_STATE: EntrepriseStateModel = {
  entreprises: [],
  gotAllEntreprise: false,
};
