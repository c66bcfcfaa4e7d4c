import type { Individu, IndividuProfilDto } from '../../src/app/core/individu/individu.model.ts';
import type { Demo } from '../commun/demo.ts';

/** The members of a contact detail. */
export const COORDONNEES = {
  email: ['email', 'origineEmail', 'statutEmail', 'flagConfirmEmail', 'idPcoEmail'],
  mobile: ['telPortable', 'indicatifTelPortable', 'statutTelPortable', 'flagConfimTelPortable', 'idPcoTelPortable'],
} as const satisfies Record<string, (keyof IndividuProfilDto)[]>;

/** A new address or number, which waits for its code. */
export interface PendingChange {
  login: string;
  kind: keyof typeof COORDONNEES;
  /** What its code confirms. */
  valeur: string;
  /** The address or number that comes back when the change is given up. */
  former: Partial<IndividuProfilDto>;
}

export const changements = (demo: Demo) => demo.memory<PendingChange>('pco');

/** Whether the saver has shown that it is theirs: an address from the employer may be read by others. */
export const isConfirmee = (profil: Partial<IndividuProfilDto>, kind: PendingChange['kind']) =>
  kind === 'email'
    ? profil.origineEmail === 'SALARIE' && profil.statutEmail === 'INTEG' && !profil.flagConfirmEmail
    : profil.statutTelPortable === 'INTEG' && !profil.flagConfimTelPortable;

/** Where codes and links go: a new address or number may be mistyped, and gets none but its own. */
export function getConfirmees(demo: Demo, { login, individuProfilDto }: Individu): IndividuProfilDto {
  const attente = [...changements(demo).values()].filter((change) => change.login === login);
  return Object.assign({ ...individuProfilDto }, ...attente.map(({ former }) => former));
}
