import { inject } from '@angular/core';
import { type Routes } from '@angular/router';
import { APP_PROVIDER } from '@app/core/app/app.model';
import { IndividuRequest } from '@app/core/individu';
import { Store } from '@ngxs/store';
import { catchError, of } from 'rxjs';

/** The pages speak to a saver who is logged in, and to everybody else. */
function individu() {
  if (!inject(APP_PROVIDER).isAuthenticated) return undefined;
  return inject(Store)
    .dispatch(new IndividuRequest())
    .pipe(catchError(() => of(undefined)));
}

export const infosRoutes: Routes = [
  {
    path: '',
    resolve: { individu },
    children: [
      {
        path: '',
        data: { title: 'ui.page.pagetitle.utiles' },
        loadComponent: async () => (await import('./info-utiles.component')).InfoUtilesComponent,
      },
      {
        path: ':name',
        data: { title: 'ui.page.pagetitle.utiles' },
        loadComponent: async () => (await import('./info.component')).InfoComponent,
      },
    ],
  },
];
