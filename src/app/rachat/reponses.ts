import { type Avoirs, type Cadre, type CompteRachat, type SeuilRachat } from '@app/core/rachat';
import { type Periodicite } from '@vek/common';
import { type SourceProgramme } from './sources';

/** The source of the money: available savings, savings that a case frees, or a retirement contract. */
export type DepartRachat =
  | { parcours: 'DISPO' }
  | { parcours: 'TOTAL'; idSousMotif: string; date: string; idEnt: string }
  | { parcours: 'CONTRAT'; idSousMotif: string; date: string; idContrat: string };

/** Once, or regularly from an employer's savings of one kind, from a first day on. */
export type FrequenceRachat =
  | { isProgramme: false }
  | { isProgramme: true; periodicite: Periodicite; premiere: string; idEnt: string; epargne: string };

/** All of it, all but what was deducted from the income, or amounts by fund. */
export type ChoixRachat = 'TOTAL' | 'TOTAL-VVDF' | 'PARTIEL';

/** The withdrawal: from whose plans, and how much of them. */
export interface Retrait {
  /** "DISPO" for available savings, "INDISPO" for an early release: it takes what was locked first. */
  avoirs: Avoirs;
  choix: ChoixRachat;
  /** Amounts in euros by fund; a piloted plan has one for all its funds. */
  montants: Record<string, number>;
  /** Of a part, only what was locked is taken; what is available stays. */
  sansDispo?: boolean;
  /** The price that the order waits for, by fund. */
  seuils: Record<string, SeuilRachat>;
}

export interface ReponsesRachat {
  /** What was sent for each event that the saver has looked at. */
  preuves?: Record<string, Pick<ReponsesRachat, 'documents' | 'reglement'>>;
  depart?: DepartRachat;
  frequence?: FrequenceRachat;
  /** Which savings a regular withdrawal draws on. */
  source?: SourceProgramme;
  cadre?: Cadre | { isTout: true };
  /** The amount of an instalment. */
  montant?: number;
  /** The withdrawal as it was chosen: in euros, and whether an event frees some of it. */
  retrait?: Omit<Retrait, 'avoirs'> & { voulu: number; isDebloque: boolean };
  documents?: { idLotUpload?: string; flagAttestationSimplifiee?: boolean };
  /** `idLotUpload` holds the notary's bank details. */
  reglement?: { mode: CompteRachat; idLotUpload?: string };
}
