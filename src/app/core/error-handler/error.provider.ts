import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { combineLatest, filter, map, type Observable, tap } from 'rxjs';
import { AddVekError, ClearVekError } from './error.actions';
import { type VekError, type VekErrorQuery } from './error.model';
import { ErrorState } from './error.state';

/** Gives screens the failures that they wait for; reading one clears it. */
@Injectable()
export class ErrorProviderImpl {
  private readonly store = inject(Store);

  addError(error: VekError) {
    this.store.dispatch(new AddVekError(error));
  }

  getError(query: VekErrorQuery): Observable<VekError> {
    return this.getErrors([query]);
  }

  getErrors(queries: VekErrorQuery[]): Observable<VekError> {
    return combineLatest(queries.map((query) => this.store.select(ErrorState.getErrorByObject(query)))).pipe(
      map((errors) => errors.find(Boolean)),
      filter((error) => error !== undefined),
      tap((error) => this.clearError(error)),
    );
  }

  clearError(error: VekErrorQuery) {
    this.store.dispatch(new ClearVekError(error));
  }
}
