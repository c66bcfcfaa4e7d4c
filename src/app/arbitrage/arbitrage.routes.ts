import { inject } from '@angular/core';
import { type CanActivateFn, type CanDeactivateFn, Router, type Routes } from '@angular/router';
import { ArbitrageState, type ReponsesArbitrage } from '@app/core/arbitrage';
import { provideStates, Store } from '@ngxs/store';
import { ArbitrageAccueilComponent } from './accueil/arbitrage-accueil.component';
import { ArbitrageComponent } from './arbitrage.component';
import { ARBITRAGE_PROVIDER, ArbitrageProviderImpl } from './arbitrage.provider';
import { type ArbitrageValidationComponent } from './validation/arbitrage-validation.component';

/** A step opens once those before it are answered. */
const apres =
  (etape: keyof ReponsesArbitrage): CanActivateFn =>
  () =>
    !!inject(Store).selectSnapshot(ArbitrageState.reponses)[etape] || inject(Router).parseUrl('/arbitrage');

/** The recap opens once every plan that takes money has its funds: an order is never sent in part. */
const isReparti: CanActivateFn = () => {
  const { dispositifs, cibles = {} } = inject(Store).selectSnapshot(ArbitrageState.reponses);
  const isComplete = dispositifs && Object.keys(dispositifs).every((code) => !dispositifs[code] || cibles[code]);
  return isComplete || inject(Router).parseUrl('/arbitrage');
};

/** The browser's Back does not leave an order on its way; the end of a session does. */
const isSettled: CanDeactivateFn<ArbitrageValidationComponent> = ({ pending }) =>
  !pending() || inject(Router).currentNavigation()?.trigger === 'imperative';

const data = { title: 'ui.page.pagetitle.arbitrage' };

export const arbitrageRoutes: Routes = [
  {
    path: '',
    component: ArbitrageComponent,
    providers: [provideStates([ArbitrageState]), { provide: ARBITRAGE_PROVIDER, useClass: ArbitrageProviderImpl }],
    children: [
      { path: '', component: ArbitrageAccueilComponent, data },
      {
        path: 'choix-source',
        canActivate: [apres('depart')],
        data,
        loadComponent: async () => (await import('./source/arbitrage-source.component')).ArbitrageSourceComponent,
      },
      {
        path: 'choix-dispositif',
        canActivate: [apres('source')],
        data,
        loadComponent: async () =>
          (await import('./dispositifs/arbitrage-dispositifs.component')).ArbitrageDispositifsComponent,
      },
      {
        path: 'choix-cible/:code',
        canActivate: [apres('dispositifs')],
        data,
        loadComponent: async () => (await import('./cibles/arbitrage-cibles.component')).ArbitrageCiblesComponent,
      },
      {
        path: 'recapitulatif',
        canActivate: [isReparti],
        data,
        loadComponent: async () => (await import('./recap/arbitrage-recap.component')).ArbitrageRecapComponent,
      },
      {
        path: 'validation',
        canActivate: [isReparti],
        canDeactivate: [isSettled],
        data,
        loadComponent: async () =>
          (await import('./validation/arbitrage-validation.component')).ArbitrageValidationComponent,
      },
      {
        path: 'synthese',
        data,
        canActivate: [
          () =>
            !!inject(Store).selectSnapshot(ArbitrageState.syntheseArbitrage) || inject(Router).parseUrl('/dashboard'),
        ],
        loadComponent: async () => (await import('./synthese/arbitrage-synthese.component')).ArbitrageSyntheseComponent,
      },
    ],
  },
];
