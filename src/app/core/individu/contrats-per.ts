import { type ContratPer, type ContratsPer } from './';

/** The retirement contracts to show, or those to offer: article 82, and one that pays an annuity, are open to no operation. */
export const filterContratsPer = (avecFermes: boolean, { contrats }: ContratsPer): ContratPer[] =>
  contrats.filter(({ art82, enRente }) => avecFermes || !(art82 || enRente));
