export {
  GlobalReinit,
  LexivoChangeLanguageAction,
  LexivoSetLanguageAction,
  LexivoToggleAction,
  LexivoType,
} from './lib/lexivo.actions';
export { type Langue, LEXIVO_INITIAL_STATE, LEXIVO_PROVIDER, type LexivoStateModel } from './lib/lexivo.model';
export { type Interpolation, LexivoProviderImpl } from './lib/lexivo.provider';
export { LexivoState } from './lib/lexivo.state';
