import { type Cadre, type Periodicite } from '@app/core/rachat';
import { type Retrait } from './ordre';
import { type SourceProgramme } from './sources';

/** What the saver takes money from: what is available, what a case frees, or a retirement contract. */
export type Depart =
  | { parcours: 'DISPO' }
  | { parcours: 'TOTAL'; idSousMotif: string; date: string; idEnt: string }
  | { parcours: 'CONTRAT'; idSousMotif: string; date: string; idContrat: string };

/** Once, or regularly from an employer's savings of one kind, from a first day on. */
export type Frequence =
  | { isProgramme: false }
  | { isProgramme: true; periodicite: Periodicite; premiere: string; idEnt: string; epargne: string };

export interface ReponsesRachat {
  depart?: Depart;
  frequence?: Frequence;
  /** Which savings a regular withdrawal draws on. */
  source?: SourceProgramme;
  cadre?: Cadre;
  /** One instalment. */
  montant?: number;
  /** What is taken, and what it came to when it was chosen: in euros, and whether an event frees some of it. */
  retrait?: Omit<Retrait, 'avoirs'> & { voulu: number; isDebloque: boolean };
  documents?: { idLotUpload?: string; flagAttestationSimplifiee?: boolean };
  /** `idLotUpload` holds the notary's bank details. */
  reglement?: { mode: 'PRELEV' | 'NOTAIRE'; idLotUpload?: string };
}
