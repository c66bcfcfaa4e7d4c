import { lireVisible } from '../utils/chiffres';
import { type Individu } from './individu.model';

export type Coordonnee = 'email' | 'mobile';

const CHAMPS = {
  email: ['email', 'statutEmail', 'idPcoEmail', 'flagConfirmEmail', 'isEmailChangedFromProfile'],
  mobile: [
    'telPortable',
    'statutTelPortable',
    'idPcoTelPortable',
    'flagConfimTelPortable',
    'isMobileChangedFromProfile',
  ],
} as const;

/** The saver's e-mail address or mobile number. `idPco`: the change that waits for its code. */
export function lireCoordonnee(individu: Individu | undefined, quoi: Coordonnee) {
  const profil = individu?.individuProfilDto ?? {};
  const [valeur, statut, idPco, aConfirmer, isChangee] = CHAMPS[quoi];
  const isDuSalarie = quoi === 'mobile' || profil.origineEmail === 'SALARIE';
  return {
    valeur: profil[valeur],
    idPco: profil[idPco],
    isEnAttente: !!profil[valeur] && profil[statut] === 'A_INTEG',
    /** One that was confirmed before is used until this one is, and can be kept. */
    hasAncienne: !!individu?.[isChangee],
    isConfirme: profil[statut] === 'INTEG' && !profil[aConfirmer] && isDuSalarie,
  };
}

/** The record once a new address or number was accepted, for while it can't be read. */
export function attendreCode(individu: Individu | undefined, quoi: Coordonnee, nouvelle: string): Partial<Individu> {
  const [valeur, statut, idPco] = CHAMPS[quoi];
  const attente = { [valeur]: nouvelle, [statut]: 'A_INTEG', [idPco]: undefined };
  return { individuProfilDto: { ...individu?.individuProfilDto, ...attente } };
}

/** Whether an e-mail address can be one, as browsers check it: no account has one with accents. */
export const isEmail = (texte: string) =>
  /^[\w.!#$%&'*+/=?^`{|}~-]+@(?:[a-z\d-]+\.)+[a-z\d-]+$/i.test(lireVisible(texte).trim());
