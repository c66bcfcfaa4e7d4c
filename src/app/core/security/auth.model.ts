/** What an advisor may be allowed to do in a saver's name. Savers may do all of it. */
export type Droit =
  | 'bulletinOptions.modifier'
  | 'dateRetraite.modifier'
  | 'enquete.repondre'
  | 'ficheEgan.creerModifier'
  | 'iban.controler'
  | 'indProfilEpargnant.creer'
  | 'indSimulRetraite.creer'
  | 'individuDesabonnementDivep.valider'
  | 'individuEmail.modifier'
  | 'individuMdp.modifier'
  | 'individuOperation.valider'
  | 'individuProfilRisque.valider'
  | 'mandat.annuler'
  | 'terminaux.modifier';

/** The answer to a login. */
export interface AuthenticationDto {
  login: string;
  /** Session token: three parts joined by points, the middle one carrying the expiry. */
  token: string;
  /** An advisor acts for the saver. */
  agentCloneur?: boolean;
  /** The rights of this session. */
  permissions?: readonly Droit[];
  /** Host name of the site that holds the account. */
  domain?: string;
  /** The account's site refuses the phone app. */
  unsupportedApp?: boolean;
}

export interface Authentication extends AuthenticationDto {
  /** False while the password must be changed: read from a header of the answer. */
  isPwdSecure: boolean;
  /** Another site has led here: its saver may know no identifier. */
  isVenuDAilleurs?: boolean;
}

/** Whether both sessions are of the same saver and the same person: an advisor's is another one than the saver's. */
export const isMemeCompte = (a: Authentication, b: Authentication) =>
  a.login === b.login && !!a.agentCloneur === !!b.agentCloneur;

/**
 * Whether this session may do it: savers may do everything, an advisor what the account keeper allows. What has no right of
 * its own only the saver does.
 */
export const hasDroit = (session: AuthenticationDto | undefined, droit: Droit | undefined) =>
  droit ? !!session?.permissions?.includes(droit) : !session?.agentCloneur;

export interface AuthStateModel {
  authentication?: Authentication;
  token?: string;
  /** So did the session that has ended by itself. */
  isVenuDAilleurs?: boolean;
}

export const AUTH_INITIAL_STATE: AuthStateModel = { authentication: undefined, token: undefined };

/** A login. A field without a value is left out. */
export interface Credential {
  username: string;
  /** The positions pressed on the keypad `idKeyboard`; without one, the password as typed. */
  password: string;
  idKeyboard?: string;
  captcha?: string;
  /** The code received by SMS. */
  code?: string;
  uuid?: string;
}

/** How an operation is secured, with the answer that the saver gave. */
export interface CredentialOrSMSCode {
  numeroOperation: number;
  securityType: 'sms' | 'password';
  code: string;
  /** The origin of the code: the event of the SMS, or the keypad of the password. */
  codeVerify?: string;
}

export interface KeyboardParams {
  width: number;
  height: number;
  spacingWidth: number;
  spacingHeight: number;
  nbCol: number;
  nbLine: number;
  fontSize: number;
  /** Six hexadecimal digits. */
  textColor: string;
}

export interface VirtualKeyboard {
  id: string;
  /** PNG in Base64. */
  image: string;
}

/** Passwords are positions on the keypad beside them, or as typed where no keypad is in use. */
export interface PasswordChange {
  oldPassword: string;
  idKeyboardOld?: string;
  newPassword: string;
  idKeyboardNew?: string;
  context: 'MON_PROFIL' | 'MDP_A_SECURISER' | 'MDP_PROVISOIRE';
}

/** The back end refuses the new password itself: badly formed, used before, or too easy to guess. */
export const isPasswordRefused = ({ status }: { status: number }) => [406, 409, 417].includes(status);

/** Asks for a mail that leads to the page where a lost identifier is found. */
export interface ForgetLogin {
  userMail: string;
  captcha?: string;
  /** The page's own address, after the site's. */
  urlSite: string;
  langSite: string;
}

/** The data by which a saver who has lost the identifier is found. */
export interface ForgottenLogin {
  nom: string;
  prenom: string;
  codePostal: string;
  /** From the mailed link: proves whose mailbox it is. */
  token?: string;
  captcha?: string;
}

/** Without a proof of the mailbox the identifier is not shown, but sent there. */
export interface ForgottenLoginFound {
  login?: string;
}

/** Asks for a link to a new password. */
export interface ForgottenPassword {
  login: string;
  telPortable?: string;
  captcha?: string;
  codeLangue: string;
}

/** Where the link was sent, all but the ends masked. */
export interface ForgottenPasswordSent {
  telPortable?: string;
  email?: string;
}

/** Identifies the saver who asks for a letter. */
export interface LetterIdentification {
  login: string;
  codePostal: string;
  telPortable: string;
}

export interface PasswordReset {
  /** From the mailed link. */
  token: string;
  newPassword: string;
  captcha?: string;
}
