import { type Routes } from '@angular/router';
import { getRoutesLettre, isLettreRepartie } from '../routes-lettre';
import { PrimeProvider, type ReponsesPrime } from './prime.provider';

const hasPartage = ({ partage }: ReponsesPrime) => partage;

export const primeRoutes: Routes = getRoutesLettre<ReponsesPrime>(PrimeProvider, {
  page: 'prime',
  recap: 'recapitulatif',
  isComplet: (reponses) => reponses.partage && (!reponses.partage.investi || isLettreRepartie(reponses)),
  etapes: ({ apres }) => [
    {
      path: 'repartition',
      canActivate: [apres(() => true)],
      loadComponent: async () => (await import('./repartition/prime-repartition.component')).PrimeRepartitionComponent,
    },
    {
      path: 'reglement',
      canActivate: [apres(hasPartage)],
      loadComponent: async () => (await import('../reglement-lettre.component')).ReglementLettreComponent,
    },
    {
      path: 'dispositifs',
      canActivate: [apres(({ partage }) => partage?.investi)],
      loadComponent: async () => (await import('./dispositifs/prime-dispositifs.component')).PrimeDispositifsComponent,
    },
    {
      path: 'supports/:code',
      canActivate: [apres(({ plans }) => plans)],
      loadComponent: async () => (await import('./supports/prime-supports.component')).PrimeSupportsComponent,
    },
  ],
});
