import { type Valeur } from '@app/core/parametre/parametre.service';
import { PERIODICITES } from '@vek/common';

/** The legal basis of an annuity whose own is not known. */
export const SANS_SOUS_TYPE = 'RENT_NOREV_NOIMP_NOETR_NOCFE';

export interface Fiscalite {
  /** The saver pays taxes abroad. */
  flagResFisc: boolean;
  /** Asked only then. */
  flagAdherentCfe: boolean;
}

export interface ChoixRente {
  flagReversion: boolean;
  periodicite: string;
  commentaire: string;
}

export interface ReponsesRente {
  idContrat: string;
  fiscalite: Fiscalite;
  choix: ChoixRente;
  /** The saver has answered the employer's form. */
  isChoisi: boolean;
}

export const FISCALITE: Fiscalite = { flagResFisc: false, flagAdherentCfe: false };
export const CHOIX_RENTE: ChoixRente = { flagReversion: true, periodicite: '', commentaire: '' };

const rangOf = ({ valeur = '' }: Valeur) => (PERIODICITES as string[]).indexOf(valeur);

/** From the most frequent on; one that is not known stands first. */
export const trierPeriodicites = (periodicites: readonly Valeur[]) =>
  [...periodicites].sort((a, b) => rangOf(a) - rangOf(b));

export const getLibellePeriodicite = ({ valeur = '' }: Valeur) => `ui.label.frequence.${valeur.toLowerCase()}`;
