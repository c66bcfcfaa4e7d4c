import { type Individu } from './individu.model';

/** The law asks for the birth data of this saver, and they are not checked yet: payments may wait for them. */
export const isNaissanceAttendue = ({ estSoumisOfac, flagOfacValide }: Partial<Individu> = {}) =>
  !!estSoumisOfac && !flagOfacValide;
