import { inject, NgModule } from '@angular/core';
import { provideStates } from '@ngxs/store';
import { ActualitesState } from './aide';
import { AlerteState } from './alerte';
import { ConfigModule } from './config/config.module';
import { ErrorHandlerModule } from './error-handler/error-handler.module';
import { DemandesState } from './demandes';
import { DispositifsState } from './dispositifs';
import { EntrepriseState } from './entreprise';
import { FluxState } from './flux';
import { HttpUtilsModule } from './http/http-utils.module';
import { IndividuDevicesState, IndividuState } from './individu';
import { JuridiqueState } from './juridique';
import { OrganisationState } from './organisation';
import { PaysState } from './parametre/pays.state';
import { SalarieState } from './entreprise/salaries.state';
import { AuthState } from './security/auth.state';

/** What the application knows, bound once for all screens. */
@NgModule({
  imports: [HttpUtilsModule, ErrorHandlerModule, ConfigModule],
  providers: [
    // What several features read.
    provideStates([
      AuthState,
      IndividuState,
      IndividuDevicesState,
      ActualitesState,
      AlerteState,
      EntrepriseState,
      OrganisationState,
      DispositifsState,
      SalarieState,
      DemandesState,
      JuridiqueState,
      PaysState,
      FluxState,
    ]),
  ],
})
export class CoreModule {
  constructor() {
    if (inject(CoreModule, { skipSelf: true, optional: true })) {
      throw new Error('CoreModule is already loaded. Import it in the AppModule only');
    }
  }
}
