/** Yes and no as the back end writes them. */
export enum YesNoEnum {
  YES = 'Y',
  NO = 'N',
}

/** The front ends that share this library; `KIV` is the savers' application. */
export enum AppsEnum {
  KIV = 'kiv',
  TOV = 'tov',
  TAM = 'tam',
  TEF = 'tef',
}

export enum CiviliteEnum {
  M = '1',
  MME = '2',
}

export enum StatutEnum {
  PRESENT = 'Présent',
  SORTI = 'Sorti',
  RETRAITE = 'Retraité',
}

/** The codes of `StatutEnum` that the back end receives. */
export enum StatutForPutEnum {
  PRESENT = 'P',
  SORTI = 'S',
  RETRAITE = 'R',
}

export enum ResidenceFiscaleEnum {
  RES = 'Résident Français',
  NRES = 'Résident Hors CEE',
  RESNS = 'Résident Fr. Non Soumis CSG',
  RESCEE = 'Résident CEE',
}

/** The codes of `ResidenceFiscaleEnum` that the back end receives. */
export enum ResidenceFiscaleForPutEnum {
  RES = 'R',
  NRES = 'N',
  RESNS = 'S',
  RESCEE = 'C',
}

export enum StatutAffiliationEnum {
  VIG = 'En vigueur',
  FIN = "Fin d'affiliation",
  ANN = 'Annulé',
  ATT = 'En attente',
  RAD = 'Radié',
  SEF = 'Sans effet',
}

export enum MotifFinAffiliationEnum {
  AUT = 'Autre',
}

export enum MotifAffiliationEnum {
  ARV = 'Affiliation remise en vigueur',
  AVA = 'Affiliation validée',
  ARR = 'Arrêt de travail',
  AUT = 'Autre',
  FOR = 'Cas de force majeure',
  CCO = 'Changement de collège',
  CHO = 'Chomage fin de droit',
  MAT = 'Congés maternité',
  CAN = 'Contrat annulé',
  CAT = 'Contrat en attente',
  CRV = 'Contrat remis en vigueur',
  CRE = 'Contrat résilié',
  CSE = 'Contrat sans effet',
  CSU = 'Contrat suspendu',
  CVA = 'Contrat valide',
  DCL = 'Décision client',
  DGE = 'Décision gestionnaire',
  DEC = 'Décès',
  DEM = 'Démission',
  EGE = 'Erreur gestionnaire',
  EXO = 'Exonérée',
  CDD = 'Fin contrat CDD',
  FUS = 'Fusion absorption',
  INV = 'Invalidité 2ème et 3ème cat.',
  LIC = 'Licenciement',
  PRE = 'Pré-retraite ARPE',
  A82 = 'Rachat article 82',
  RAC = 'Rachat de contrat',
  RAI = 'Rachat individuel',
  RET = 'Retraite',
  TCC = 'Transfert Inter-Contrat Col.',
  TCI = 'Transfert Inter-Contrat Idv.',
  TRG = 'Transfert global',
  TRI = 'Transfert individuel sortant',
}
