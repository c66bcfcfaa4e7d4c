import { type Cadre, type Periodicite } from '@app/core/rachat';
import { type ChoixRachat, type SaisieCarte, type Seuils } from './ordre';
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
  /** Requests that were open before: none of them is taken for this one. */
  anciennes?: string[];
  frequence?: Frequence;
  /** Which savings a regular withdrawal draws on. */
  source?: SourceProgramme;
  cadre?: Cadre;
  /** One instalment. */
  montant?: number;
  documents?: { idLotUpload?: string; flagAttestationSimplifiee?: boolean };
  choix?: ChoixRachat;
  saisies?: Record<string, SaisieCarte>;
  seuils?: Seuils;
  /** `idLotUpload` holds the notary's bank details. */
  reglement?: { mode: 'PRELEV' | 'NOTAIRE'; idLotUpload?: string };
}

export type Page =
  | 'frequence'
  | 'souhait-epargne'
  | 'montant-periode'
  | 'montant-percu'
  | 'avoirs-eligibles'
  | 'documents-requis'
  | 'choix-remboursement'
  | 'saisie'
  | 'saisie-detail'
  | 'coordonnees'
  | 'recap'
  | 'validation'
  | 'article83/documents-requis'
  | 'article83/pieces-justificatives';

export interface Situation {
  parcours?: Depart['parcours'];
  /** The saver may withdraw regularly. */
  isProgrammeOuvert: boolean;
  isProgramme?: boolean;
  /** Kinds of savings that a regular withdrawal can draw on. */
  nbSources: number;
  choix?: ChoixRachat;
  nbCartes: number;
  hasCompte: boolean;
  isNotairePossible: boolean;
  /** The employer pays all of it itself. */
  isPayeParEmployeur: boolean;
}

/** The pages that still have something to ask this saver, in their order: one with a single answer is passed. */
export function getChemin(situation: Situation): Page[] {
  const { parcours, isProgrammeOuvert, isProgramme, nbSources, choix, nbCartes } = situation;
  if (parcours === 'CONTRAT') return ['article83/documents-requis', 'article83/pieces-justificatives'];
  const coordonnees: Page[] = isReglementConnu(situation) ? [] : ['coordonnees'];
  const frequence: Page[] = parcours === 'DISPO' && isProgrammeOuvert ? ['frequence'] : [];
  if (isProgramme) {
    const source: Page[] = nbSources > 1 ? ['souhait-epargne'] : [];
    return [...frequence, ...source, 'montant-periode', 'montant-percu', ...coordonnees, 'recap'];
  }
  const cas: Page[] = parcours === 'TOTAL' ? ['avoirs-eligibles', 'documents-requis'] : [];
  const saisie: Page[] = choix && choix !== 'PARTIEL' ? [] : [nbCartes > 1 ? 'saisie' : 'saisie-detail'];
  return [...frequence, ...cas, 'choix-remboursement', ...saisie, ...coordonnees, 'recap', 'validation'];
}

/** Where the money goes needs no question. */
const isReglementConnu = ({ hasCompte, isNotairePossible, isPayeParEmployeur }: Situation) =>
  isPayeParEmployeur || (hasCompte && !isNotairePossible);
