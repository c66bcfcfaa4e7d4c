import { type IbanDto, type Mandat } from './individu.model';

const EN_VIGUEUR = ['VALIDE', 'ACTIF'];

export const isEnVigueur = (mandat?: Mandat) => EN_VIGUEUR.includes(mandat?.statut?.toUpperCase() ?? '');

/** The saver has let this account be debited. */
export const isMandatSigne = (compte?: IbanDto) => isEnVigueur(compte?.mandatDto);
