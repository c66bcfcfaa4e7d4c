import { type Routes } from '@angular/router';
import { CadrePagesComponent } from '@app/shared/page/cadre-pages.component';

const offre = (partenaire: string) => ({
  path: `offres-partenaires/${partenaire}`,
  data: {
    titre: `ui.page.pagetitle.offre_${partenaire}`,
    partenaire,
  },
  loadComponent: async () => (await import('./offre.component')).OffreComponent,
});

export const outilsRoutes: Routes = [
  {
    path: '',
    component: CadrePagesComponent,
    data: { ns: 'mes-outils' },
    children: [
      { path: '', pathMatch: 'full', redirectTo: '/dashboard' },
      {
        path: 'offres-partenaires',
        data: { titre: 'mes-outils#ui.page.mes-outils.offres_partenaires.title' },
        loadComponent: async () => (await import('./offres.component')).OffresComponent,
      },
      offre('zelb'),
      offre('valdoren'),
      {
        path: 'choix-placement',
        data: { titre: 'mes-outils#ui.page.mes-outils.choix_placement.title' },
        loadComponent: async () => (await import('./choix-placement.component')).ChoixPlacementComponent,
      },
      {
        path: 'calculettes',
        data: { titre: 'mes-outils#ui.page.mes-outils.calculettes.title' },
        loadComponent: async () => (await import('./calculettes.component')).CalculettesComponent,
      },
    ],
  },
];
