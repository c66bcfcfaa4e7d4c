/*
 * Builds the route tables for help, news and appointments. Each table has a frame component at its
 * root and its pages below, made by `page`, whose components are imported when their route is
 * opened. The resolvers sit on the root, so a page appears once they have finished.
 */
import { inject, type Type } from '@angular/core';
import { type Route, type Routes } from '@angular/router';
import { GetEntrepriseRequest } from '@app/core/entreprise';
import { IndividuState } from '@app/core/individu';
import { CadrePagesComponent, textes } from '@app/shared/page/cadre-pages.component';
import { optionnel } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';

/**
 * `titre` takes a text key, not a finished title, and travels in the route data.
 */
const page = (path: string, titre: string, loadComponent: () => Promise<Type<unknown>>): Route => ({
  path,
  loadComponent,
  data: { titre, displayNavbar: true },
});

/** The employer opens and hides parts of the help. Without its record the pages still help. */
function entreprise() {
  // Angular runs resolver functions in an injection context, which `inject` needs: it would fail
  // after an `await`.
  const store = inject(Store);
  // Without an individu in the store, the request still goes out, with an empty id.
  const { idEntreprise = '' } = store.selectSnapshot(IndividuState.individu) ?? {};
  return optionnel(store.dispatch(new GetEntrepriseRequest(idEntreprise)));
}

export const aideRoutes: Routes = [
  {
    path: '',
    component: CadrePagesComponent,
    data: { ns: 'customer-service,journal' },
    resolve: { entreprise, textes },
    children: [
      page(
        '',
        'customer-service#component.customer-service.title',
        async () => (await import('./accueil/accueil.component')).AccueilAideComponent,
      ),
      page(
        'mailbox',
        'ui.page.pagetitle.messagerie',
        async () => (await import('./messagerie/messagerie.component')).MessagerieComponent,
      ),
      page(
        'themes',
        'customer-service#component.customer-service.topics.themes',
        async () => (await import('./themes.component')).ThemesComponent,
      ),
      page(
        'tuto',
        'customer-service#ui.page.customer-service.tuto.page_title',
        async () => (await import('./tutoriels.component')).TutorielsComponent,
      ),
    ],
  },
];

export const actualitesRoutes: Routes = [
  {
    path: '',
    component: CadrePagesComponent,
    resolve: { entreprise, textes },
    children: [
      page(
        '',
        'actualites#ui.page.actualites.titre',
        async () => (await import('./actualites/actualites.component')).ActualitesComponent,
      ),
    ],
  },
];

/**
 * No company record is requested for these pages: the texts alone are resolved.
 */
export const rendezVousRoutes: Routes = [
  {
    path: '',
    component: CadrePagesComponent,
    resolve: { textes },
    children: [
      page(
        '',
        'callBack#ui.page.callBack.calendar.titre_header',
        async () => (await import('./rendez-vous/rendez-vous.component')).RendezVousComponent,
      ),
    ],
  },
];
