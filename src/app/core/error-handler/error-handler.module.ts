import { ErrorHandler, NgModule } from '@angular/core';
import { provideStates } from '@ngxs/store';
import { ERROR_PROVIDER } from './error.model';
import { ErrorProviderImpl } from './error.provider';
import { ErrorState } from './error.state';
import { GlobalErrorHandler } from './global-error-handler';

@NgModule({
  providers: [
    provideStates([ErrorState]),
    { provide: ERROR_PROVIDER, useClass: ErrorProviderImpl },
    { provide: ErrorHandler, useClass: GlobalErrorHandler },
  ],
})
export class ErrorHandlerModule {}
