export { LexivoSetLanguageAction, LexivoToggleAction } from './lexivo.actions';
export { type Langue, LEXIVO_INITIAL_STATE, type LexivoStateModel } from './lexivo.model';
export { type Interpolation, LexivoProvider } from './lexivo.provider';
export { LexivoState } from './lexivo.state';
