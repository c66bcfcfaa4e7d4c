export { I18nDebuggerComponent } from './i18n-debugger.component';
export { LexivoDirective } from './lexivo.component';
export { TradComponent } from './trad.component';
export { TranslatePipe } from './translate.pipe';
