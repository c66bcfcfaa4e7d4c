export { LexivoSetLanguageAction, LexivoToggleAction, LexivoType } from './lib/lexivo.actions';
export { type Langue, LEXIVO_INITIAL_STATE, type LexivoStateModel } from './lib/lexivo.model';
export { type Interpolation, LexivoProvider } from './lib/lexivo.provider';
export { LexivoState } from './lib/lexivo.state';
