/** The edition: the account keeper whose site this is. What each does differently stands in `EDITIONS`. */
export type Tcc = 'kor' | 'pel' | 'vam' | 'tib' | 'wex' | 'mervel';

export enum DevicePlatform {
  WEB = 'web',
  ANDROID = 'android',
  IOS = 'ios',
}

/** Where a changed e-mail address, mobile number or record stands at the account keeper. */
export enum StatutCoord {
  INTEG = 'INTEG',
  A_INTEG = 'A_INTEG',
}

export interface LangueBackEnd {
  codeIso2: string;
  langId: string;
}

/** The outside scripts that measure visits, and the accounts that they count for. */
export interface Analytics {
  /** Address of the tracker, which loads once the saver has agreed. */
  traceur: string;
  /** Addresses of the consent platform. */
  scripts: string[];
  /** Address of the consent banner in each language. */
  banieres: Record<string, string>;
  siteWeb: string;
  siteApp: string;
}

/** The answer of `GET /public/configuration`. */
export interface ConfigDto {
  tcc: Tcc;
  idTc: string;
  labelTc: string;
  environment: string;
  versionQuor: string;
  /** Versions of the phone app: the oldest that still works, and the newest. */
  appVersions?: { minimale: string; actuelle: string };
  virtualKeyboardEnabled: boolean;
  /** Biometric login is offered. */
  touchId: boolean;
  debug: boolean;
  langues: LangueBackEnd[];
  /** Site key of the captcha; without one no captcha is asked for. */
  recaptchaPublicKey?: string;
  /** Without it nothing is measured and no consent is asked for. */
  analytics?: Analytics;
  /** Host names that this back end serves. */
  hosts: string[];
  /** Host names of the sister sites that a login may move to. */
  sisterHosts: string[];
  /** Host names that may receive a partner token. */
  partnerHosts: string[];
  kivBaseUrl: string;
  nerkUrl: string;
  pelBqElsHost: string;
  wesaveUrl: string;
  baseUrlCms: string;
  /** The portals of the knowledge base in each language, such as "fr-FR": the first is for savings plans. */
  idKb: Record<string, string[]>;
  credconsoSimUrl: string;
  /** The site of the calculators, without a slash at its end. */
  calculettesUrl: string;
  /** The account keeper's own page on the cases of early release, where it has one. */
  deblocageUrl?: string;
  /** The account keeper's site as savers read it, such as "www.example.com": named before a payment leaves. */
  siteTeneurCompte?: string;
  /** Terms and privacy policy of the retirement simulator. */
  sapiendoUrlCgu: string;
  sapiendoUrlConfidentialite: string;
  /** Script of the video player; without it no video is offered. */
  lecteurVideo?: string;
  banniereZelbName: string;
  banniereValdorenName: string;
}

export interface Config extends ConfigDto {
  /** Version and build number, joined by a point. */
  appVersion: string;
}

export interface DeviceInfo {
  uuid: string;
  platform: DevicePlatform;
}

export interface ConfigStateModel {
  config?: Config;
  /** The back end that gave the configuration. */
  source?: string;
  deviceInfo?: DeviceInfo;
  enableCaptchaFromClient?: boolean;
  /** The last request for the configuration failed. */
  hasFailed: boolean;
}

export const CONFIG_INITIAL_STATE: ConfigStateModel = { hasFailed: false };
