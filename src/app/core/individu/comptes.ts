import { type IbanDto, type Individu } from './individu.model';

/** The account on which money arrives ("VIR"), or which is debited ("PREL"). An entry without its number is none. */
export const getCompte = (individu: Pick<Individu, 'ibanDto'> | undefined, flux: IbanDto['flux']) =>
  individu?.ibanDto?.find((compte) => compte.flux === flux && compte.iban);
