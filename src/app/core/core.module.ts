import { inject, NgModule } from '@angular/core';
import { provideStates } from '@ngxs/store';
import { TagState } from './atinternet';
import { ConfigModule } from './config/config.module';
import { ErrorHandlerModule } from './error-handler/error-handler.module';
import { HttpUtilsModule } from './http/http-utils.module';
import { IndividuState } from './individu/individu.state';
import { AuthState } from './security/auth.state';

/** What the application knows, bound once for all screens. */
@NgModule({
  imports: [HttpUtilsModule, ErrorHandlerModule, ConfigModule],
  providers: [provideStates([AuthState, IndividuState, TagState])],
})
export class CoreModule {
  constructor() {
    if (inject(CoreModule, { skipSelf: true, optional: true })) {
      throw new Error('CoreModule is already loaded. Import it in the AppModule only');
    }
  }
}
