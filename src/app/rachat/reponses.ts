import { type Avoirs, type Cadre, type CompteRachat, type SeuilRachat } from '@app/core/rachat';
import { type Periodicite } from '@vek/common';
import { type SourceProgramme } from './sources';

/**
 * The source of the money: available savings, from which the saver may have come to take some regularly, savings that a case
 * frees, or a retirement contract.
 */
export type DepartRachat =
  | { parcours: 'DISPO'; isRegulier?: boolean }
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

/** What was sent for an event, and whom it pays: the same for any amount, and for a corrected date. */
export interface Preuve {
  documents?: { idLotUpload?: string; flagAttestationSimplifiee?: boolean };
  /** `idLotUpload` holds the notary's bank details. */
  reglement?: { mode: CompteRachat; idLotUpload?: string };
}

export interface ReponsesRachat {
  /** By event: who comes back to one has proved it already. */
  preuves?: Record<string, Preuve>;
  depart?: DepartRachat;
  frequence?: FrequenceRachat;
  /** Which savings a regular withdrawal draws on. */
  source?: SourceProgramme;
  cadre?: Cadre | { isTout: true };
  /** The amount of an instalment. */
  montant?: number;
  /** The withdrawal as it was chosen: in euros, and whether an event frees some of it. */
  retrait?: Omit<Retrait, 'avoirs'> & { voulu: number; isDebloque: boolean };
}

/** That of the chosen event. */
export const getPreuve = ({ depart, preuves }: ReponsesRachat): Preuve =>
  (depart?.parcours === 'TOTAL' && preuves?.[depart.idSousMotif]) || {};
