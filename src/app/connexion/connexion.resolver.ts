import { inject } from '@angular/core';
import { type ResolveFn } from '@angular/router';
import { APP_PROVIDER, type InfoTrafic } from '@app/core/app/app.model';
import { ConfigRequest } from '@app/core/config';
import { Store } from '@ngxs/store';
import { catchError, defaultIfEmpty, forkJoin, map, of } from 'rxjs';

/**
 * The notice about the service and the configuration, anew after a logout. A failure opens the page all the same: it
 * tells what is missing.
 */
export const connexionResolver: ResolveFn<InfoTrafic | undefined> = ({ queryParamMap }) =>
  forkJoin([
    inject(APP_PROVIDER)
      .getInfoTrafic(true)
      .pipe(
        defaultIfEmpty(undefined),
        catchError(() => of(undefined)),
      ),
    inject(Store)
      .dispatch(new ConfigRequest(!!queryParamMap.get('logout')))
      .pipe(catchError(() => of(undefined))),
  ]).pipe(map(([infoTrafic]) => infoTrafic));
