import type { Alerte } from '../../src/app/core/alerte/alerte.model.ts';
import type { ProjetDivep } from '../../src/app/core/dispositifs/dispositifs.model.ts';
import type { Consentement, Individu } from '../../src/app/core/individu/individu.model.ts';
import type { Operation } from '../../src/app/core/operation/operation.model.ts';
import type { SalarieDto } from '../../src/app/core/salaries/salaries.state.ts';
import type { InitVersementPer, VersementProgramme } from '../../libs/front-services/src/index.ts';
import type { DemandeTenue } from '../demandes.ts';
import type { Plan } from '../portefeuille.ts';

/** A saver of the demo, as a plain record: what each domain answers for this person. */
export interface Saver {
  /** Digits of the password, as read on the keypad. */
  password: string;
  /** What this saver shows, for the list of logins. */
  shows: string;
  individu: Individu;
  connexion?: Connexion;
  /** For an advisor, who logs in for savers: what the advisor may do in their accounts. */
  conseiller?: string[];
  plans: Plan[];
  emplois: SalarieDto[];
  /** What the employer added to the saver's payments this year, and can still add. */
  abondement?: { percu: number; restant: number };
  projetsDivep?: ProjetDivep[];
  operations?: Operation[];
  versementsProgrammes?: VersementProgramme[];
  /** The direct debit of the retirement contract. */
  mandatPer?: InitVersementPer['mandat'];
  /** With a `contexte`, it is to be acknowledged after the login. */
  alertes?: Alerte[];
  demandes?: DemandeTenue[];
  /** What the saver answered; the usual questions unless told. */
  consentements?: Consentement[];
  /** Answers leave out all that they may: the members are null, or absent. */
  trous?: 'null' | 'absent';
  /** How operations are proved, by SMS unless told. */
  securisation?: 'sms' | 'motDePasse';
}

/** What a login asks and answers. */
export interface Connexion {
  /** A code is sent by SMS. */
  codeSms?: boolean;
  motDePasseASecuriser?: boolean;
  /** Host name of the site that holds the account. */
  domain?: string;
  unsupportedApp?: boolean;
  /** How long a session lives, an hour unless told. */
  secondes?: number;
}
