import { type Entreprise } from '../entreprise';
import { type ContratPer, type ContratsPer, type Individu } from '../individu';

/** A United States person whose employer blocks operations for it. */
export const isDoddFranck = ({ adressePrincipaleDto }: Individu, { habilitationEntreprise }: Entreprise) =>
  adressePrincipaleDto?.pays === 'ETATS-UNIS' && !!habilitationEntreprise.flagBlocageDoddFrank;

/** The retirement contracts to offer; those of article 82 are shown in the profile and open to no operation. */
export const filterContratsPer = (avecArt82: boolean, { contrats }: ContratsPer): ContratPer[] =>
  contrats.filter(({ art82 }) => avecArt82 || !art82);
