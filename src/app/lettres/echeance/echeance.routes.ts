import { type Routes } from '@angular/router';
import { getRoutesBulletin, isReparti } from '../routes-bulletin';
import { AmedProvider, MAINTIEN, type ReponsesEcheance } from './echeance.provider';

export const amedRoutes: Routes = getRoutesBulletin<ReponsesEcheance>(AmedProvider, {
  page: 'amed',
  recap: 'validation',
  isComplet: (reponses) => reponses.souhait && (!reponses.souhait.garde || isReparti(reponses, [MAINTIEN])),
  etapes: ({ apres }) => [
    { path: 'souhait', loadComponent: async () => (await import('./souhait/souhait.component')).AmedSouhaitComponent },
    {
      path: 'reglement',
      canActivate: [apres(({ souhait }) => souhait)],
      loadComponent: async () => (await import('../reglement-bulletin.component')).ReglementBulletinComponent,
    },
    {
      path: 'saisie',
      canActivate: [apres(({ souhait }) => souhait?.garde)],
      loadComponent: async () => (await import('./saisie/saisie.component')).AmedSaisieComponent,
    },
    {
      path: 'saisie/:code',
      canActivate: [apres(({ plans }) => plans)],
      loadComponent: async () => (await import('../fonds-bulletin.component')).FondsBulletinComponent,
    },
  ],
});
