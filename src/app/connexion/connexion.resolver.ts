import { inject } from '@angular/core';
import { type ResolveFn } from '@angular/router';
import { APP_PROVIDER, type InfoTrafic } from '@app/core/app/app.model';
import { ConfigRequest } from '@app/core/config';
import { Store } from '@ngxs/store';
import { catchError, defaultIfEmpty, forkJoin, map, type Observable, of, race, shareReplay, timer } from 'rxjs';

/** How long the page waits for what it can do without, so that it need not move when that arrives. */
const CONFIG_WAIT = 5_000;
const NOTICE_WAIT = 1_000;

/**
 * The notice about the service and the configuration, anew after a logout. A failure opens the page all the same: it
 * tells what is missing.
 */
export const connexionResolver: ResolveFn<Observable<InfoTrafic | undefined>> = ({ queryParamMap }) => {
  const notice$ = inject(APP_PROVIDER)
    .getInfoTrafic(true)
    .pipe(
      defaultIfEmpty(undefined),
      catchError(() => of(undefined)),
      shareReplay(1),
    );
  const config$ = inject(Store)
    .dispatch(new ConfigRequest(!!queryParamMap.get('logout')))
    .pipe(catchError(() => of(undefined)));
  return forkJoin([race([config$, timer(CONFIG_WAIT)]), race([notice$, timer(NOTICE_WAIT)])]).pipe(map(() => notice$));
};
