import type { Individu } from '../../src/app/core/individu/individu.model.ts';

/** A saver of the demo, as a plain record: what each domain answers for this person. */
export interface Saver {
  /** Digits of the password, as read on the keypad. */
  password: string;
  /** What this saver shows, for the list of logins. */
  shows: string;
  individu: Individu;
}
