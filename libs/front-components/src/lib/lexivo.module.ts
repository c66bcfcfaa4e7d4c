import { type ModuleWithProviders, NgModule, type Type } from '@angular/core';
import { API_CONFIG, LEXIVO_PROVIDER, type LexivoConfig } from './lexivo.model';
import { LexivoProviderImpl } from './lexivo.provider';

@NgModule({ providers: [{ provide: LEXIVO_PROVIDER, useClass: LexivoProviderImpl }] })
export class LexivoModule {
  static forRoot(config: Type<LexivoConfig>): ModuleWithProviders<LexivoModule> {
    return { ngModule: LexivoModule, providers: [{ provide: API_CONFIG, useClass: config }] };
  }
}
