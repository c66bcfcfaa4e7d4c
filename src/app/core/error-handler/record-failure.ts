import { type HttpErrorResponse } from '@angular/common/http';
import { type StateContext } from '@ngxs/store';
import { mergeMap, type Observable, throwError } from 'rxjs';
import { AddVekError } from './error.actions';
import { type VekError, type VekErrorType } from './error.model';

/** Records a failed call under its name, then fails the request that made it, so that its caller hears of it. */
export function recordFailure(
  ctx: Pick<StateContext<unknown>, 'dispatch'>,
  name: string,
  type: VekErrorType,
  details?: (failure: HttpErrorResponse) => Partial<VekError>,
) {
  return (failure: HttpErrorResponse): Observable<never> =>
    ctx
      .dispatch(new AddVekError({ blocking: false, name, type, status: failure.status, ...details?.(failure) }))
      .pipe(mergeMap(() => throwError(() => failure)));
}
