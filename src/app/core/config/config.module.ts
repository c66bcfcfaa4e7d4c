import { NgModule } from '@angular/core';
import { provideStates } from '@ngxs/store';
import { ConfigState } from './config.state';
import { ConfigProvider } from './config.provider';

@NgModule({ providers: [provideStates([ConfigState]), ConfigProvider] })
export class ConfigModule {}
