import { inject } from '@angular/core';
import { type ResolveFn } from '@angular/router';
import { ConfigRequest } from '@app/core/config';
import { Store } from '@ngxs/store';
import { catchError, forkJoin, of, race, timer } from 'rxjs';
import { ConnexionProvider } from './connexion.provider';

/** How long the page waits for what it can do without, so that it need not move when that arrives. */
const CONFIG_WAIT = 5_000;
const NOTICE_WAIT = 1_000;

/**
 * The notice about the service and the configuration. A failure opens the page all the same: it
 * tells what is missing.
 */
export const connexionResolver: ResolveFn<unknown> = () => {
  const config$ = inject(Store)
    .dispatch(new ConfigRequest())
    .pipe(catchError(() => of(undefined)));
  return forkJoin([
    race([config$, timer(CONFIG_WAIT)]),
    race([inject(ConnexionProvider).loadInfoTrafic(), timer(NOTICE_WAIT)]),
  ]);
};
