import { HttpErrorResponse } from '@angular/common/http';
import { type ErrorHandler, Injectable } from '@angular/core';

/** What escapes every screen goes to the console, without the address or the body of a failed call. */
@Injectable()
export class GlobalErrorHandler implements ErrorHandler {
  handleError(error: unknown) {
    if (error instanceof HttpErrorResponse) console.error(`Unhandled back-end failure: status ${error.status}`);
    else console.error(error);
  }
}
