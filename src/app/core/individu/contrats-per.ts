import { type ContratPer, type ContratsPer } from './';

/** The retirement contracts to offer; those of article 82 are shown in the profile and open to no operation. */
export const filterContratsPer = (avecArt82: boolean, { contrats }: ContratsPer): ContratPer[] =>
  contrats.filter(({ art82 }) => avecArt82 || !art82);
