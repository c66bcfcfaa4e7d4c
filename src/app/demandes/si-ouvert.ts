import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { ActivationsService } from '@app/core/organisation';
import { map, type Observable } from 'rxjs';

/** Lets in unless the account keeper has closed the page: others stay where they are. */
export const siOuvert =
  (isOuvert: (activations: ActivationsService) => Observable<boolean>): CanActivateFn =>
  () => {
    const router = inject(Router);
    return isOuvert(inject(ActivationsService)).pipe(
      map((ouvert) => ouvert || (router.navigated ? false : router.parseUrl('/dashboard'))),
    );
  };
