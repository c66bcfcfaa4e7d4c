export type Flag =
  | 'flagVV'
  | 'flagINT'
  | 'flagRSP'
  | 'flagTransfertCetVersPerco'
  | 'flagTransfertCpVersPerco'
  | 'flagExceptionnelleINT'
  | 'flagExceptionnelleVV'
  | 'flagExceptionnelleRSP'
  | 'flagTransfertPeeVersPerco';

/** A plan in which the employer tops payments up, with a flag for each origin of money that earns it. */
export interface DispositifAbondable extends Partial<Record<Flag, boolean>> {
  idDispositif: string;
  codeDispositifMetier: string;
  libelleDispositifMetier: string;
  typeDispositif: string;
  modeDeGestion: string;
}

/** Where the money comes from: a payment, profit-sharing, participation. */
export type OrigineAvoirs = 'VV' | 'INT' | 'RSP';
export type CadreAbondement = 'NORMAL' | 'PERIODIQUE' | 'CET' | 'CONGES_PAYES' | 'EXC';

/** A top-up that was received in a plan. */
export interface LigneAbondement {
  idDispositif: string;
  codeDispositifMetier: string;
  typeDispositif: string;
  titreDispositif: string;
  oav?: OrigineAvoirs;
  cadre: CadreAbondement;
  montantBrut: number;
  montantNet: number;
}

/** The plans that earn a top-up, and the ceilings that they share. */
export interface DispositifsAbondables {
  dispositifsAbondables: DispositifAbondable[];
  plafondPEENonActionnariat?: number;
  plafondPEEActionnariat?: number;
  plafondPERCO?: number;
  plafondMultiDispNonActionnariat?: number;
  plafondMultiDispActionnariat?: number;
  flagRepartitionPropMultiDisp?: boolean;
}

export interface OptimisationQuery {
  oav: OrigineAvoirs;
  cadre?: CadreAbondement;
  niveau?: 'Dispositif';
  flagAbondementConsomme?: true;
  groupeDispositif?: 'PEE' | 'PERCO' | '';
  /** Of a bonus. */
  mtVersement?: number;
}

/** A payment into a plan that still earns a top-up. */
export interface VersementPropose {
  idDispositif: string;
  codeDispositifMetier: string;
  libelleDispositifMetier: string;
  titreDispositif: string;
  typeDispositif: string;
  idRegle: string;
  mtVersement: number;
  mtAbondement: number;
  mtAbondementNet: number;
  dispositifsMemeRatio?: { libelleDispositifMetier: string }[];
}

export interface SimulationQuery {
  idEnt: string;
  idInd: string;
  mtVersement: number;
  casGestion: 'VVIND' | 'INT' | 'RSP';
  origineAvoirs: OrigineAvoirs;
  cadre: CadreAbondement;
  valType: 'montant';
  instructions: { idDispositif: string; idFonds: string; valeur: number }[];
}

export interface SimulationAbondement {
  mtAbondementBrut: number;
  mtAbondementNet: number;
  listeAbondementSimulationDetails: {
    idDispositif: string;
    /** The plan that earns it. */
    idDispositifGenerateur: string;
    idFonds: string;
    mtAbondementBrut: number;
    mtAbondementNet: number;
  }[];
}
