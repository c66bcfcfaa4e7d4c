import { type Individu } from '@app/core/individu';
import { type Device } from '@app/core/individu/individu-devices.service';

/** The steps of a first use, in their order. Each is a page under `/accueil`. */
const ETAPES = [
  'cgu',
  'password',
  'email',
  'email-validate',
  'mobile',
  'mobile-validate',
  'touchid',
  'devices',
] as const;

export type EtapeOnboarding = (typeof ETAPES)[number];

/** The subject of a step: an address or a number and its code are one. */
export const getSujet = (etape: EtapeOnboarding) => etape.replace('-validate', '') as EtapeOnboarding;

export interface SituationOnboarding {
  individu: Individu;
  isPwdSecure: boolean;
  /** Steps that the saver has left for another login. */
  reportees: readonly EtapeOnboarding[];
  /** The device in use, where the back end knows it. */
  appareil?: Device;
  /** The account keeper recognises devices, and this one was not put off. */
  demandeConfiance: boolean;
  /** The phone offers biometrics, and keeps no session yet. */
  demandeBiometrie: boolean;
}

/** Steps that a saver still has to do before the account opens: the one rule for guards and pages. */
export function getEtapes(situation: SituationOnboarding): EtapeOnboarding[] {
  return ETAPES.filter(
    (etape) => !situation.reportees.includes(getSujet(etape)) && A_FAIRE[etape](situation, situation.individu),
  );
}

/** A change that replaces a confirmed value is settled in the profile, whenever the saver likes. */
const A_FAIRE: Record<EtapeOnboarding, (situation: SituationOnboarding, individu: Individu) => boolean> = {
  cgu: (_, { individuUserDto, individuProfilDto }) =>
    !isAccepted(individuUserDto.dateAcceptationCGU, individuProfilDto.dateDernierDepotCGU),

  password: ({ isPwdSecure }, { individuUserDto }) =>
    !isPwdSecure || !individuUserDto.estMotPassePersonnaliseUtilisateur,

  email: (_, { individuProfilDto: profil, isEmailChangedFromProfile }) =>
    !isEmailChangedFromProfile &&
    !isCodeExpected(profil.statutEmail, profil.idPcoEmail) &&
    (profil.email
      ? profil.origineEmail === 'ENTREPRISE' || !!profil.flagConfirmEmail || profil.statutEmail === 'A_INTEG'
      : !!profil.flagAdresseMailObligatoire),

  'email-validate': (_, { individuProfilDto: profil, isEmailChangedFromProfile }) =>
    !isEmailChangedFromProfile && isCodeExpected(profil.statutEmail, profil.idPcoEmail),

  mobile: (_, { individuProfilDto: profil, isMobileChangedFromProfile }) =>
    !isMobileChangedFromProfile &&
    !isCodeExpected(profil.statutTelPortable, profil.idPcoTelPortable) &&
    (profil.telPortable
      ? !!profil.flagConfimTelPortable ||
        profil.statutTelPortable === 'A_INTEG' ||
        // On record, but nobody knows whether it was ever confirmed.
        (!!profil.flagTelPortableObligatoire && profil.statutTelPortable !== 'INTEG')
      : !!profil.flagTelPortableObligatoire),

  'mobile-validate': (_, { individuProfilDto: profil, isMobileChangedFromProfile }) =>
    !isMobileChangedFromProfile && isCodeExpected(profil.statutTelPortable, profil.idPcoTelPortable),

  // Without the device's record, an answer could not be kept.
  touchid: ({ demandeBiometrie, appareil }) => demandeBiometrie && !!appareil && appareil.biometrics !== false,
  devices: ({ demandeConfiance, appareil }) => demandeConfiance && !!appareil && appareil.terminalDeConfiance == null,
};

/** Terms without a date of their own need to have been accepted once. */
function isAccepted(accepted?: string, published?: string) {
  const since = Date.parse(published ?? '');
  return !!accepted && (isNaN(since) || Date.parse(accepted) > since);
}

/** Without its number a pending change can't be confirmed: it is given again. */
const isCodeExpected = (statut?: string, idPco?: string) => statut === 'A_INTEG' && !!idPco;
