import { type IbanDto } from '@app/core/individu';

const SIGNE = ['VALIDE', 'ACTIF'];

/** The saver has let this account be debited. */
export const isMandatSigne = (compte?: IbanDto) => SIGNE.includes(compte?.mandatDto?.statut ?? '');
