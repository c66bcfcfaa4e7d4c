import { type Routes } from '@angular/router';
import { type ReponsesArbitragePer } from '@app/core/arbitrage-per';
import { CadreFluxComponent } from '@app/shared/flux/cadre-flux.component';
import { gardes, isArrive } from '@app/shared/flux/gardes';
import { parcours } from '@app/shared/flux/parcours';
import { ArbitragePerProvider, isGestionComplete, isPartie } from './arbitrage-per.provider';

const { apres, avantEnvoi, apresEnvoi } = gardes<ReponsesArbitragePer>(ArbitragePerProvider, {
  accueil: '/arbitrage',
  envoi: '/arbitrage/pel-recap',
  fin: '/arbitrage/pel-synthese',
});

const isSourceChoisie = (reponses: ReponsesArbitragePer) =>
  reponses.gestion?.codeInvestissement === 'LS' &&
  isGestionComplete(reponses) &&
  (!isPartie(reponses) || !!reponses.source);
const isPret = (reponses: ReponsesArbitragePer) =>
  isGestionComplete(reponses) && (reponses.gestion?.codeInvestissement !== 'LS' || !!reponses.cibles);

const data = { title: 'ui.page.pagetitle.arbitrage' };

export const arbitragePerRoutes: Routes = [
  {
    path: '',
    component: CadreFluxComponent,
    providers: [
      ArbitragePerProvider,
      parcours(ArbitragePerProvider, { ns: 'arbitrage,journal,profil,quor-core:operations', accueil: '/arbitrage' }),
    ],
    children: [
      {
        path: 'pel-mode-gestion',
        canActivate: [apres(({ depart }) => depart)],
        data,
        loadComponent: async () => (await import('./gestion/pel-mode-gestion.component')).PelModeGestionComponent,
      },
      {
        path: 'pel-choix-source',
        canActivate: [apres(isPartie)],
        data,
        loadComponent: async () => (await import('./source/pel-choix-source.component')).PelChoixSourceComponent,
      },
      {
        path: 'pel-choix-cible',
        canActivate: [apres(isSourceChoisie)],
        data,
        loadComponent: async () => (await import('./cibles/pel-choix-cible.component')).PelChoixCibleComponent,
      },
      {
        path: 'pel-recap',
        canActivate: [avantEnvoi(isPret)],
        canDeactivate: [isArrive],
        data,
        loadComponent: async () => (await import('./recap/pel-recap.component')).PelRecapComponent,
      },
      {
        path: 'pel-synthese',
        canActivate: [apresEnvoi],
        data,
        loadComponent: async () => (await import('./synthese/pel-synthese.component')).PelSyntheseComponent,
      },
    ],
  },
];
