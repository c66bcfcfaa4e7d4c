import { inject } from '@angular/core';
import { type GuardResult, Router, type Routes } from '@angular/router';
import { EntrepriseState, GetEntrepriseRequest } from '@app/core/entreprise';
import { IndividuState } from '@app/core/individu';
import { CadrePagesComponent } from '@app/shared/page/cadre-pages.component';
import { Store } from '@ngxs/store';
import { catchError, map, type Observable, of } from 'rxjs';
import { SimulateurProvider } from './simulateur.provider';

/** The employer opens the simulator to its employees. */
function isOuvert(): Observable<GuardResult> {
  const store = inject(Store);
  const accueil = inject(Router).parseUrl('/dashboard');
  const { idEntreprise = '' } = store.selectSnapshot(IndividuState.individu) ?? {};
  return store.dispatch(new GetEntrepriseRequest(idEntreprise)).pipe(
    map(() => {
      const entreprise = store.selectSnapshot(EntrepriseState.getEntrepriseIndividu);
      return !!entreprise?.habilitationEntreprise.flagSimulateurBri || accueil;
    }),
    catchError(() => of(accueil)),
  );
}

export const simulateurRoutes: Routes = [
  {
    path: '',
    component: CadrePagesComponent,
    canActivate: [isOuvert],
    providers: [SimulateurProvider],
    data: { ns: 'simulateur' },
    children: [
      {
        path: '',
        data: { titre: 'simulateur#ui.page.simulateur_retraite.main_page.header', backLink: '/dashboard' },
        loadComponent: async () => (await import('./accueil-simulateur.component')).AccueilSimulateurComponent,
      },
      {
        path: 'consentements',
        data: { titre: 'simulateur#ui.page.simulateur_retraite.consentements.header', backLink: '/simuler-retraite' },
        loadComponent: async () =>
          (await import('./consentements-simulateur.component')).ConsentementsSimulateurComponent,
      },
    ],
  },
];
