import { type ModuleWithProviders, NgModule, type Type } from '@angular/core';
import { API_CONFIG, type LexivoConfig } from './lexivo.model';
import { LexivoProvider } from './lexivo.provider';

@NgModule({ providers: [LexivoProvider] })
export class LexivoModule {
  static forRoot(config: Type<LexivoConfig>): ModuleWithProviders<LexivoModule> {
    return { ngModule: LexivoModule, providers: [{ provide: API_CONFIG, useClass: config }] };
  }
}
