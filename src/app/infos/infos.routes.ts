import { inject } from '@angular/core';
import { type Routes } from '@angular/router';
import { ConfigRequest } from '@app/core/config';
import { IndividuRequest } from '@app/core/individu';
import { Store } from '@ngxs/store';
import { catchError, forkJoin, of } from 'rxjs';
import { AppProvider } from '@app/core/app/app.provider';

/** The pages speak to a saver who is logged in, and to everybody else, in the words of the edition. */
function lecteur() {
  const store = inject(Store);
  const requests = [new ConfigRequest(), ...(inject(AppProvider).isAuthenticated ? [new IndividuRequest()] : [])];
  return forkJoin(requests.map((request) => store.dispatch(request).pipe(catchError(() => of(undefined)))));
}

export const infosRoutes: Routes = [
  {
    path: '',
    resolve: { lecteur },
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

export const documentsRoutes: Routes = [
  {
    path: '',
    resolve: { lecteur },
    children: ['', ':name'].map((path) => ({
      path,
      loadComponent: async () => (await import('./documents-entreprise.component')).DocumentsEntrepriseComponent,
    })),
  },
];
