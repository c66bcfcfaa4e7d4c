import { type Individu } from '@app/core/individu';
import { type Device } from '@app/core/individu/individu-devices.service';
import { expect, test } from 'vitest';
import { getEtapes, type SituationOnboarding } from './etapes';
import { getNomAppareil } from '@app/core/individu/nom-appareil';

type Profil = Individu['individuProfilDto'];

const CONFIRME: Profil = {
  email: 'a@b.fr',
  origineEmail: 'SALARIE',
  statutEmail: 'INTEG',
  telPortable: '+33612345678',
  statutTelPortable: 'INTEG',
  dateDernierDepotCGU: '2025-01-15T00:00:00.000+0100',
};
const USER = { dateAcceptationCGU: '2025-01-15T00:00:01.000+0100', estMotPassePersonnaliseUtilisateur: true };

function pending(profil: Profil = {}, individu: Partial<Individu> = {}, situation: Partial<SituationOnboarding> = {}) {
  return getEtapes({
    individu: { individuUserDto: USER, ...individu, individuProfilDto: { ...CONFIRME, ...profil } } as Individu,
    isPwdSecure: true,
    reportees: [],
    demandeConfiance: false,
    demandeBiometrie: false,
    ...situation,
  }).join();
}

test.each<[string, Profil, Partial<Individu>, string]>([
  ['nothing is left', {}, {}, ''],
  [
    'accepted at the very moment of publication',
    {},
    { individuUserDto: { ...USER, dateAcceptationCGU: CONFIRME.dateDernierDepotCGU } },
    'cgu',
  ],
  ['never accepted, never dated', { dateDernierDepotCGU: undefined }, { individuUserDto: {} }, 'cgu,password'],
  ['accepted terms without a date', { dateDernierDepotCGU: undefined }, {}, ''],
  ['a mandatory address', { email: '', flagAdresseMailObligatoire: true }, {}, 'email'],
  ['no address, and none needed', { email: undefined, origineEmail: 'ENTREPRISE' }, {}, ''],
  ["the employer's address", { origineEmail: 'ENTREPRISE' }, {}, 'email'],
  ['an address to confirm', { flagConfirmEmail: true }, {}, 'email'],
  ['its code', { flagConfirmEmail: true, statutEmail: 'A_INTEG', idPcoEmail: '1' }, {}, 'email-validate'],
  ['a code that nothing can confirm', { statutEmail: 'A_INTEG', statutTelPortable: 'A_INTEG' }, {}, 'email,mobile'],
  ['a mandatory number', { telPortable: undefined, flagTelPortableObligatoire: true }, {}, 'mobile'],
  [
    'a mandatory number without a status',
    { statutTelPortable: undefined, flagTelPortableObligatoire: true },
    {},
    'mobile',
  ],
  ['a number without a status', { statutTelPortable: undefined }, {}, ''],
  ['no number, and none needed', { telPortable: undefined, flagConfimTelPortable: true }, {}, ''],
  ['a number to confirm', { flagConfimTelPortable: true }, {}, 'mobile'],
  [
    'its code too',
    { flagConfimTelPortable: true, statutTelPortable: 'A_INTEG', idPcoTelPortable: '2' },
    {},
    'mobile-validate',
  ],
  [
    'changes that the saver made later',
    {
      flagConfirmEmail: true,
      statutEmail: 'A_INTEG',
      idPcoEmail: '1',
      flagConfimTelPortable: true,
      statutTelPortable: 'A_INTEG',
      idPcoTelPortable: '2',
    },
    { isEmailChangedFromProfile: true, isMobileChangedFromProfile: true },
    '',
  ],
])('%s', (_, profil, individu, etapes) => expect(pending(profil, individu)).toBe(etapes));

const APPAREIL: Device = { id: '1', uuid: 'u' };
const DEMANDE = { demandeConfiance: true, demandeBiometrie: true };

test.each<[Partial<SituationOnboarding>, string]>([
  [{ ...DEMANDE, appareil: APPAREIL }, 'touchid,devices'],
  [{ ...DEMANDE, appareil: { ...APPAREIL, biometrics: false, terminalDeConfiance: false } }, ''],
  // On again, once the phone has lost its session.
  [{ ...DEMANDE, appareil: { ...APPAREIL, biometrics: true, terminalDeConfiance: true } }, 'touchid'],
  [DEMANDE, ''],
  [{ appareil: APPAREIL, isPwdSecure: false }, 'password'],
])('the device: %o', (situation, etapes) => expect(pending({}, {}, situation)).toBe(etapes));

test('what is left for later takes its code along', () => {
  const code: Profil = { flagConfimTelPortable: true, statutTelPortable: 'A_INTEG', idPcoTelPortable: '2' };
  expect(pending(code, {}, { reportees: ['mobile'] })).toBe('');
});

test.each([
  [{ nomDuTerminal: 'mon pc', navigateur: 'Firefox' }, 'Mon pc'],
  [{ navigateur: 'firefox', platform: 'android', osVersion: '11' }, 'Firefox'],
  [{ platform: 'android', osVersion: '11' }, 'Android 11'],
  [{ platform: 'android', osVersion: 'Android 11' }, 'Android 11'],
  [{ platform: 'ios', osVersion: '15.2' }, 'iOs 15.2'],
  [{ platform: 'ios', osVersion: 'iOS 15' }, 'iOS 15'],
  [{ platform: 'web', osVersion: 'Windows' }, 'Windows'],
])('the device %o is called %s', (device, nom) => expect(getNomAppareil(device)).toBe(nom));
