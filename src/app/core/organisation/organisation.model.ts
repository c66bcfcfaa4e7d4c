/** Parameters that the account keeper sets on its back end. */
export enum OrganisationEnum {
  ACTIVTATION_VV_NON_DESFISC_PER = 'ACTIVATION-VV-NONDEFISC-PER',
  ACTIVATION_OFAC = 'ACTIVATION_OFAC',
  ACTIVATION_MISE_EN_DISPO_PERCO = 'ACTIVATION_MISE_EN_DISPO_PERCO',
  ACTIVATION_DOC_CONTRAT_PER = 'ACTIVATION-DOC-CONTRAT-PER',
  ACTIVATION_TOUCHID = 'ACTIVATION-TOUCHID',
  ACTIVATION_VERSEMENT_PER = 'ACTIVATION-VERSEMENT-PER',
  ACTIVATION_RENTE_PER = 'ACTIVATION-RENTE-PER',
  ACTIVATION_TRANSFERT_PER = 'ACTIVATION-TRANSFERT-PER',
  ACTIVATION_ARBITRAGE_PER = 'ACTIVATION-ARBITRAGE-PER',
  PRESTA_CB = 'PRESTA_CB',
  PLAFOND_VVIND_WEBSAL_ERREUR_SAISIE = 'PLAFOND_VVIND_WEBSAL_ERREUR_SAISIE',
  PLAFOND_VVIND_WEBSAL_BLANCHIMENT = 'PLAFOND_VVIND_WEBSAL_BLANCHIMENT',
  SEUIL_RETENTION_RACHAT_COMMUNICATION = 'SEUIL_RETENTION_RACHAT_COMMUNICATION',
  SEUIL_ALERTE_ARBITRAGE = 'SEUIL_ALERTE_ARBITRAGE',
  DIVEP_MASQUAGE_PERF_PASSEES = 'DIVEP_MASQUAGE_PERF_PASSEES',
  MONTANT_MIN_RACHAT_PROG = 'MONTANT-MIN-RACHAT-PROG',
  DUREE_MIN_RACHAT_PROG = 'DUREE-MIN-RACHAT-PROG',
  DUREE_MAX_RACHAT_PROG = 'DUREE-MAX-RACHAT-PROG',
  PLAFOND_VVIND_WEBSAL_AUTORISE_SAISIE = 'PLAFOND_VVIND_WEBSAL_AUTORISE_SAISIE',
  VV_CB_WEX_TESSARO_V_3_0 = 'VV_CB_WEX_TESSARO_V_3_0',
  ACTIVATION_RECONNAISSANCE_TERMINAUX_ZARV = 'ACTIVATION-RECONNAISSANCE-TERMINAUX-ZARV',
  ACTIVATION_MAJ_NOM_PRENOM_2_PIECES_JUSTIF = 'ACTIVATON-MAJ-NOM-PRENOM-2-PIECES-JUSTIF',
  ACTIVATION_ATTESTATION_SIMPLIFIEE = 'ACTIVATION-ATTESTATION-SIMPLIFIEE',
  ACTIVATION_COMMUNICATION_PAR_CONSENTEMENT = 'ACTIVATION-COMMUNICATION-PAR-CONSENTEMENT',
  ACTIVATION_PAIEMENT_NOTAIRE = 'ACTIVATION-PAIEMENT-NOTAIRE',
  ACTIVATION_STATUT_PROFESSIONNEL = 'ACTIVATION_STATUT_PROFESSIONNEL',
  ACTIVATION_OPTIMISEUR_FISCAL = 'ACTIVATION_OPTIMISEUR_FISCAL',
}

export interface ParametreOrganisation {
  nom: string;
  /** "Y" or "N", a number, or a word. */
  valeur: string;
}

export interface OrganisationStateModel {
  organisation: ParametreOrganisation[];
}

export const ORGANISATION_INITIAL_STATE: OrganisationStateModel = { organisation: [] };

/** A flag is on only when it says so. Who asks about one that is not known says what follows from that. */
export const isActif = ({ valeur }: ParametreOrganisation) => valeur === 'Y';

/** Of what a flag opens: one that is not known closes nothing, and the page behind asks again. */
export const isOuvert = (parametre?: ParametreOrganisation) => !parametre || isActif(parametre);

/** A ceiling or threshold: 0 means that there is none, `undefined` that it is not known. */
export const getNombre = (parametre?: ParametreOrganisation) => parametre && (Number(parametre.valeur) || 0);

/** The threshold, where an amount reaches it; 0 where it does not, or there is none. */
export function getSeuilAtteint(montant = 0, parametre?: ParametreOrganisation): number {
  const seuil = getNombre(parametre) ?? 0;
  return montant >= seuil ? seuil : 0;
}
