import { inject } from '@angular/core';
import { type ResolveFn } from '@angular/router';
import { type InfoTrafic } from '@app/core/app/app.model';
import { ConfigRequest } from '@app/core/config';
import { TemplateService } from '@app/core/template';
import { Store } from '@ngxs/store';
import { splitInfoTrafic } from '@vek/common';
import { catchError, defaultIfEmpty, filter, forkJoin, map, type Observable, of, race, shareReplay, timer } from 'rxjs';

/** How long the page waits for what it can do without, so that it need not move when that arrives. */
const CONFIG_WAIT = 5_000;
const NOTICE_WAIT = 1_000;

/**
 * The notice about the service and the configuration, anew after a logout. A failure opens the page all the same: it
 * tells what is missing.
 */
export const connexionResolver: ResolveFn<Observable<InfoTrafic | undefined>> = ({ queryParamMap }) => {
  const notice$ = inject(TemplateService)
    .loadExternalContent('info_trafic')
    .pipe(
      map(splitInfoTrafic),
      filter(({ title, body }) => !!title && !!body),
      defaultIfEmpty(undefined),
      catchError(() => of(undefined)),
      shareReplay(1),
    );
  const config$ = inject(Store)
    .dispatch(new ConfigRequest(!!queryParamMap.get('logout')))
    .pipe(catchError(() => of(undefined)));
  return forkJoin([race([config$, timer(CONFIG_WAIT)]), race([notice$, timer(NOTICE_WAIT)])]).pipe(map(() => notice$));
};
