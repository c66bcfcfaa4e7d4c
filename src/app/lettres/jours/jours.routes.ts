import { type Routes } from '@angular/router';
import { getRoutesLettre, isLettreRepartie } from '../routes-lettre';
import { type ReponsesJours, JoursProvider } from './jours.provider';

export const transfertCetRoutes: Routes = getRoutesLettre<ReponsesJours>(JoursProvider, {
  page: 'transfert-cet',
  recap: 'recapitulatif',
  isComplet: (reponses) => reponses.jours && isLettreRepartie(reponses),
  etapes: ({ apres }) => [
    {
      path: 'choix',
      canActivate: [apres(() => true)],
      loadComponent: async () => (await import('./choix/choix-jours.component')).ChoixJoursComponent,
    },
    {
      path: 'dispositifs',
      canActivate: [apres(({ jours }) => jours)],
      loadComponent: async () => (await import('./dispositifs/dispositifs-jours.component')).DispositifsJoursComponent,
    },
    {
      path: 'repartition/:code',
      canActivate: [apres(({ plans }) => plans)],
      loadComponent: async () => (await import('../fonds-lettre.component')).FondsLettreComponent,
    },
  ],
});
