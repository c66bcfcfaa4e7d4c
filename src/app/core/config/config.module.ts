import { NgModule } from '@angular/core';
import { provideStates } from '@ngxs/store';
import { CONFIG_PROVIDER } from './config.model';
import { ConfigProviderImpl } from './config.provider';
import { ConfigState } from './config.state';

@NgModule({ providers: [provideStates([ConfigState]), { provide: CONFIG_PROVIDER, useClass: ConfigProviderImpl }] })
export class ConfigModule {}
