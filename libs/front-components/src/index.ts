export {
  GlobalReinit,
  LexivoChangeLanguageAction,
  LexivoSetLanguageAction,
  LexivoToggleAction,
  LexivoType,
} from './lib/lexivo.actions';
export {
  API_CONFIG,
  type Langue,
  LEXIVO_INITIAL_STATE,
  LEXIVO_PROVIDER,
  type LexivoConfig,
  type LexivoStateModel,
} from './lib/lexivo.model';
export { LexivoModule } from './lib/lexivo.module';
export { type Interpolation, LexivoProviderImpl } from './lib/lexivo.provider';
export { LexivoState } from './lib/lexivo.state';
