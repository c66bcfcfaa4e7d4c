export { GlobalReinit, LexivoSetLanguageAction, LexivoToggleAction, LexivoType } from './lib/lexivo.actions';
export {
  API_CONFIG,
  type Langue,
  LEXIVO_INITIAL_STATE,
  type LexivoConfig,
  type LexivoStateModel,
} from './lib/lexivo.model';
export { LexivoModule } from './lib/lexivo.module';
export { type Interpolation, LexivoProvider } from './lib/lexivo.provider';
export { LexivoState } from './lib/lexivo.state';
