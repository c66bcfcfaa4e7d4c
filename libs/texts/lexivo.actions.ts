enum LexivoType {
  LEXIVO_TOOGLE = '[LEXIVO] Toggle action',
  LEXIVO_SET_LANGUAGE = '[LEXIVO] Set Language',
}

export class LexivoToggleAction {
  static readonly type = LexivoType.LEXIVO_TOOGLE;
}

export class LexivoSetLanguageAction {
  static readonly type = LexivoType.LEXIVO_SET_LANGUAGE;
  constructor(readonly payload: string) {}
}
