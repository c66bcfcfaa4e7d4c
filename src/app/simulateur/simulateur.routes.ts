import { inject } from '@angular/core';
import { type GuardResult, Router, type Routes } from '@angular/router';
import { EntrepriseState, GetEntrepriseRequest } from '@app/core/entreprise';
import { IndividuState } from '@app/core/individu';
import { isArrive } from '@app/shared/flux/gardes';
import { CadrePagesComponent } from '@app/shared/page/cadre-pages.component';
import { Store } from '@ngxs/store';
import { catchError, map, type Observable, of } from 'rxjs';
import { FactureAnalyse } from './facture-analyse';
import { SimulateurProvider } from './simulateur.provider';
import { AppProvider } from '@app/core/app/app.provider';

/** The employer opens the simulator to its employees. */
function isOuvert(): Observable<GuardResult> {
  const store = inject(Store);
  const app = inject(AppProvider);
  const accueil = inject(Router).parseUrl('/dashboard');
  const { idEntreprise = '' } = store.selectSnapshot(IndividuState.individu) ?? {};
  return store.dispatch(new GetEntrepriseRequest(idEntreprise)).pipe(
    map(() => {
      const entreprise = store.selectSnapshot(EntrepriseState.getEntrepriseIndividu);
      return !!entreprise?.habilitationEntreprise.flagSimulateurBri || accueil;
    }),
    catchError(() => {
      app.showSnackBar({});
      return of(accueil);
    }),
  );
}

export const simulateurRoutes: Routes = [
  {
    path: '',
    component: CadrePagesComponent,
    canActivate: [isOuvert],
    providers: [FactureAnalyse, SimulateurProvider],
    data: { ns: 'simulateur' },
    children: [
      {
        path: '',
        data: { titre: 'simulateur#ui.page.simulateur_retraite.main_page.header', backLink: '/dashboard' },
        loadComponent: async () => (await import('./accueil-simulateur.component')).AccueilSimulateurComponent,
      },
      {
        path: 'abonnement-er',
        canDeactivate: [isArrive],
        data: { titre: 'simulateur#ui.page.simulateur_retraite.subscribe_page.header', backLink: '/simuler-retraite' },
        loadComponent: async () => (await import('./abonnement-analyse.component')).AbonnementAnalyseComponent,
      },
      {
        path: 'synthese-er',
        data: { titre: 'simulateur#ui.page.simulateur_retraite.synthese.header', backLink: '/simuler-retraite' },
        loadComponent: async () => (await import('./synthese-abonnement.component')).SyntheseAbonnementComponent,
      },
      {
        path: 'en-savoir-plus',
        data: { titre: 'simulateur#ui.page.simulateur_retraite.savoir_plus.header', backLink: '/simuler-retraite' },
        loadComponent: async () => (await import('./savoir-plus.component')).SavoirPlusComponent,
      },
      {
        path: 'upgrade',
        data: { titre: 'simulateur#ui.page.simulateur_retraite.verification.header', backLink: '/simuler-retraite' },
        loadComponent: async () => (await import('./verification.component')).VerificationComponent,
      },
      {
        path: 'optimisation-er',
        data: { titre: 'simulateur#ui.page.simulateur_retraite.paiement.header', backLink: '/simuler-retraite' },
        loadComponent: async () => (await import('./paiement-verification.component')).PaiementVerificationComponent,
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
