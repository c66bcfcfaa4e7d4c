import { inject } from '@angular/core';
import { type Routes } from '@angular/router';
import { FluxArbitragePer } from '@app/core/arbitrage-per';
import { type ReponsesArbitrage } from './arbitrage.model';
import { getResteARepartir } from '@app/core/utils/repartition';
import { CadreFluxComponent } from '@app/shared/flux/cadre-flux.component';
import { gardes, isArrive, reprendre } from '@app/shared/flux/gardes';
import { parcours } from '@app/shared/flux/parcours';
import { ArbitrageAccueilComponent } from './accueil/arbitrage-accueil.component';
import { ArbitrageProvider } from './arbitrage.provider';

const { debut, apres, avantEnvoi, apresEnvoi } = gardes<ReponsesArbitrage>(ArbitrageProvider, {
  accueil: '/arbitrage',
  envoi: '/arbitrage/recapitulatif',
  fin: '/arbitrage/synthese',
});

/** Every plan that takes money has its funds: an order is never sent in part. */
const isReparti = ({ dispositifs, cibles = {} }: ReponsesArbitrage) =>
  dispositifs &&
  Object.keys(dispositifs).every(
    (code) => !dispositifs[code] || (cibles[code] && !getResteARepartir(dispositifs[code], cibles[code])),
  );

/** A switch inside a contract begins on the same page. */
const debutPer = () => reprendre(inject(FluxArbitragePer)) ?? true;

const data = { title: 'ui.page.pagetitle.arbitrage' };

export const arbitrageRoutes: Routes = [
  {
    path: '',
    component: CadreFluxComponent,
    providers: [
      ArbitrageProvider,
      parcours(ArbitrageProvider, { ns: 'arbitrage,journal,profil', accueil: '/arbitrage' }),
    ],
    children: [
      { path: '', canActivate: [debut, debutPer], component: ArbitrageAccueilComponent, data },
      {
        path: 'choix-source',
        canActivate: [apres(({ depart }) => depart)],
        data,
        loadComponent: async () => (await import('./source/arbitrage-source.component')).ArbitrageSourceComponent,
      },
      {
        path: 'choix-dispositif',
        canActivate: [apres(({ source }) => source)],
        data,
        loadComponent: async () =>
          (await import('./dispositifs/arbitrage-dispositifs.component')).ArbitrageDispositifsComponent,
      },
      {
        path: 'choix-cible/:code',
        canActivate: [apres(({ dispositifs }) => dispositifs)],
        data,
        loadComponent: async () => (await import('./cibles/arbitrage-cibles.component')).ArbitrageCiblesComponent,
      },
      {
        path: 'recapitulatif',
        canActivate: [avantEnvoi(isReparti)],
        canDeactivate: [isArrive],
        data,
        loadComponent: async () => (await import('./recap/arbitrage-recap.component')).ArbitrageRecapComponent,
      },
      {
        path: 'synthese',
        data,
        canActivate: [apresEnvoi],
        loadComponent: async () => (await import('./synthese/arbitrage-synthese.component')).ArbitrageSyntheseComponent,
      },
    ],
  },
];
