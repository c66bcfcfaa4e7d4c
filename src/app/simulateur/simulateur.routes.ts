import { inject } from '@angular/core';
import { type CanActivateFn, type GuardResult, Router, type Routes } from '@angular/router';
import { EntrepriseState, GetEntrepriseRequest } from '@app/core/entreprise';
import { IndividuState } from '@app/core/individu';
import { CadreFluxComponent } from '@app/shared/flux/cadre-flux.component';
import { gardes, isArrive } from '@app/shared/flux/gardes';
import { parcours, PARCOURS } from '@app/shared/flux/parcours';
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
  app.oublierEchec();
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

/** Who comes back from the bank reads what became of the card, also where the session had ended there. */
const isOuvertOuParti: CanActivateFn = ({ queryParamMap }) => {
  const { paiement } = inject(SimulateurProvider);
  if (queryParamMap.has('status')) paiement.repondre({ isParti: true });
  return !!paiement.reponses().isParti || isOuvert();
};

const cadre = { ns: 'simulateur', avecPreuve: false };
const data = { title: 'ui.page.pagetitle.simulateur' };

const { avantEnvoi, apresEnvoi } = gardes<object>(SimulateurProvider, {
  accueil: '/simuler-retraite',
  envoi: '/simuler-retraite/abonnement-er',
  fin: '/simuler-retraite/synthese-er',
  suivi: '/simuler-retraite',
});

export const simulateurRoutes: Routes = [
  {
    path: '',
    providers: [FactureAnalyse, SimulateurProvider],
    children: [
      {
        path: 'optimisation-er',
        canActivate: [isOuvertOuParti],
        component: CadreFluxComponent,
        providers: [
          { provide: PARCOURS, useFactory: () => ({ ...cadre, provider: inject(SimulateurProvider).verification }) },
        ],
        data,
        children: [
          {
            path: '',
            loadComponent: async () =>
              (await import('./paiement-verification.component')).PaiementVerificationComponent,
          },
        ],
      },
      {
        path: '',
        canActivate: [isOuvert],
        component: CadrePagesComponent,
        data: { ns: 'simulateur' },
        children: [
          {
            path: '',
            data: { titre: 'simulateur#ui.page.simulateur_retraite.main_page.header' },
            loadComponent: async () => (await import('./accueil-simulateur.component')).AccueilSimulateurComponent,
          },
          {
            path: 'en-savoir-plus',
            data: { titre: 'simulateur#ui.page.simulateur_retraite.savoir_plus.header' },
            loadComponent: async () => (await import('./savoir-plus.component')).SavoirPlusComponent,
          },
        ],
      },
      {
        path: '',
        canActivate: [isOuvert],
        component: CadreFluxComponent,
        providers: [parcours(SimulateurProvider, cadre)],
        children: [
          {
            path: 'consentements',
            runGuardsAndResolvers: 'paramsOrQueryParamsChange',
            data,
            loadComponent: async () =>
              (await import('./consentements-simulateur.component')).ConsentementsSimulateurComponent,
          },
          {
            path: 'abonnement-er',
            canActivate: [avantEnvoi(() => true)],
            canDeactivate: [isArrive],
            data,
            loadComponent: async () => (await import('./abonnement-analyse.component')).AbonnementAnalyseComponent,
          },
          {
            path: 'synthese-er',
            canActivate: [apresEnvoi],
            data,
            loadComponent: async () => (await import('./synthese-abonnement.component')).SyntheseAbonnementComponent,
          },
          {
            path: 'upgrade',
            data,
            loadComponent: async () => (await import('./verification.component')).VerificationComponent,
          },
        ],
      },
    ],
  },
];
