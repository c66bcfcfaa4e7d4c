import { type Routes } from '@angular/router';
import { getRoutesBulletin, isLettreRepartie } from '../routes-bulletin';
import { type ReponsesJours, JoursProvider } from './jours.provider';

export const transfertCetRoutes: Routes = getRoutesBulletin<ReponsesJours>(JoursProvider, {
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
      loadComponent: async () => (await import('../fonds-bulletin.component')).FondsBulletinComponent,
    },
  ],
});
