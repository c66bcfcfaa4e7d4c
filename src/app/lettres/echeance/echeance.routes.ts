import { type Routes } from '@angular/router';
import { getRoutesLettre, isLettreRepartie } from '../routes-lettre';
import { EcheanceProvider, MAINTIEN, type ReponsesEcheance } from './echeance.provider';

export const amedRoutes: Routes = getRoutesLettre<ReponsesEcheance>(EcheanceProvider, {
  page: 'amed',
  recap: 'validation',
  isComplet: (reponses) => reponses.souhait && (!reponses.souhait.garde || isLettreRepartie(reponses, [MAINTIEN])),
  etapes: ({ apres }) => [
    {
      path: 'souhait',
      canActivate: [apres(() => true)],
      loadComponent: async () => (await import('./souhait/souhait.component')).SouhaitComponent,
    },
    {
      path: 'reglement',
      canActivate: [apres(({ souhait }) => souhait)],
      loadComponent: async () => (await import('../reglement-lettre.component')).ReglementLettreComponent,
    },
    {
      path: 'saisie',
      canActivate: [apres(({ souhait }) => souhait?.garde)],
      loadComponent: async () => (await import('./saisie/saisie.component')).SaisieEcheanceComponent,
    },
    {
      path: 'saisie/:code',
      // A plan may lock money again, and take some that stays free.
      runGuardsAndResolvers: 'paramsOrQueryParamsChange',
      canActivate: [apres(({ plans }) => plans)],
      loadComponent: async () => (await import('../fonds-lettre.component')).FondsLettreComponent,
    },
  ],
});
