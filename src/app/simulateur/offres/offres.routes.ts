import { inject } from '@angular/core';
import { type Routes } from '@angular/router';
import { GetEntrepriseRequest } from '@app/core/entreprise';
import { IndividuState } from '@app/core/individu';
import { CadrePagesComponent } from '@app/shared/page/cadre-pages.component';
import { Store } from '@ngxs/store';
import { catchError, of } from 'rxjs';

const OFFRES = '/mes-outils/offres-partenaires';

/** The employer opens the offers; without an answer none is shown. */
function entreprise() {
  const store = inject(Store);
  const { idEntreprise = '' } = store.selectSnapshot(IndividuState.individu) ?? {};
  return store.dispatch(new GetEntrepriseRequest(idEntreprise)).pipe(catchError(() => of(undefined)));
}

const offre = (partenaire: string) => ({
  path: `offres-partenaires/${partenaire}`,
  data: { titre: `ui.page.pagetitle.offre_${partenaire}`, backLink: OFFRES, partenaire },
  loadComponent: async () => (await import('./offre.component')).OffreComponent,
});

export const offresRoutes: Routes = [
  {
    path: '',
    component: CadrePagesComponent,
    data: { ns: 'mes-outils' },
    resolve: { entreprise },
    children: [
      {
        path: 'offres-partenaires',
        data: { titre: 'mes-outils#ui.page.mes-outils.offres_partenaires.title', backLink: '/dashboard' },
        loadComponent: async () => (await import('./offres.component')).OffresComponent,
      },
      offre('zelb'),
      offre('valdoren'),
    ],
  },
];
