import { type Langue } from './lexivo.model';

export enum LexivoType {
  LEXIVO_TOOGLE = '[LEXIVO] Toggle action',
  LEXIVO_CHANGE_LANGUAGE = '[LEXIVO] Change Language',
  LEXIVO_SET_LANGUAGE = '[LEXIVO] Set Language',
  LEXIVO_SET_AVAILABLE_LANGUAGE = '[LEXIVO] Set available Language',
}

export class LexivoToggleAction {
  static readonly type = LexivoType.LEXIVO_TOOGLE;
}

export class LexivoChangeLanguageAction {
  static readonly type = LexivoType.LEXIVO_CHANGE_LANGUAGE;
  constructor(readonly payload: string) {}
}

export class LexivoSetLanguageAction {
  static readonly type = LexivoType.LEXIVO_SET_LANGUAGE;
  constructor(readonly payload: string) {}
}

export class LexivoSetAvailableLanguageAction {
  static readonly type = LexivoType.LEXIVO_SET_AVAILABLE_LANGUAGE;
  constructor(readonly payload: Langue[]) {}
}

/** Returns every slice that holds something of the saver to its initial state. */
export class GlobalReinit {
  static readonly type = '[App] Global Reinitialisation Action';
}
