import { HttpErrorResponse } from '@angular/common/http';
import { type ErrorHandler, inject, Injectable, Injector } from '@angular/core';
import { Store } from '@ngxs/store';
import { ScriptNotLoaded } from './app.actions';
import { isScriptFailure } from '../utils/scripts';

/** Writes errors that no screen has caught to the console, without the address or the body of a failed call. */
@Injectable()
export class GlobalErrorHandler implements ErrorHandler {
  private readonly injector = inject(Injector);

  handleError(error: unknown) {
    if (error instanceof HttpErrorResponse) console.error(`Unhandled back-end failure: status ${error.status}`);
    else console.error(error);
    if (isScriptFailure(error)) this.injector.get(Store).dispatch(new ScriptNotLoaded());
  }
}
