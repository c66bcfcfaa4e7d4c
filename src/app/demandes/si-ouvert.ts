import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { isSurUnePage } from '@app/core/app/app.model';
import { ActivationsService } from '@app/core/organisation';
import { map, type Observable } from 'rxjs';

/** Lets in unless the account keeper has closed the page: others stay where they are, or begin at the home. */
export const siOuvert =
  (isOuvert: (activations: ActivationsService) => Observable<boolean>): CanActivateFn =>
  () => {
    const router = inject(Router);
    return isOuvert(inject(ActivationsService)).pipe(
      map((ouvert) => ouvert || (!isSurUnePage(router) && router.parseUrl('/dashboard'))),
    );
  };
