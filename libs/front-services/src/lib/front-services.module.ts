import { type ModuleWithProviders, NgModule, type Type } from '@angular/core';
import { API_CONFIG, type ApiConfig } from './api-config';

@NgModule()
export class FrontServicesModule {
  static forRoot(config: Type<ApiConfig>): ModuleWithProviders<FrontServicesModule> {
    return { ngModule: FrontServicesModule, providers: [{ provide: API_CONFIG, useClass: config }] };
  }
}
