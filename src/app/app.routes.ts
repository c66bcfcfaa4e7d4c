import { inject } from '@angular/core';
import { type Routes } from '@angular/router';
import { Store } from '@ngxs/store';
import { hasNoSession, hasReadAlertes, hasSession, isDuMemeEpargnant, isOnboarded } from './app.guards';
import { IndisponibleComponent } from './connexion/indisponible/indisponible.component';
import { LogoutComponent } from './connexion/logout/logout.component';
import { AlerteAcquittableRequest } from './core/alerte';
import { AuthState } from './core/security';

export const routes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    // The login does not load the home first, whose guard would refuse it.
    redirectTo: () => (inject(Store).selectSnapshot(AuthState.token) ? 'dashboard' : 'connexion'),
  },
  {
    path: 'connexion',
    canActivate: [hasNoSession],
    loadChildren: async () => (await import('./connexion/connexion.routes')).connexionRoutes,
  },
  {
    path: 'sso',
    loadComponent: async () => (await import('./connexion/sso-page/sso-page.component')).SsoPageComponent,
  },
  // The logout and the page without a network are part of the first script.
  { path: 'logout', data: { title: 'ui.page.deconnexion' }, component: LogoutComponent },
  { path: 'indisponible', data: { title: 'ui.page.indisponible.title' }, component: IndisponibleComponent },
  {
    path: 'accueil',
    canActivate: [hasSession],
    loadChildren: async () => (await import('./onboarding/onboarding.routes')).onboardingRoutes,
  },
  {
    path: 'alertes',
    canActivate: [hasSession],
    resolve: { alertes: () => inject(Store).dispatch(new AlerteAcquittableRequest()) },
    data: { title: 'ui.page.pagetitle.alertes' },
    loadComponent: async () =>
      (await import('./infos/alertes-acquittables/alertes-acquittables.component')).AlertesAcquittablesComponent,
  },
  {
    path: 'contactez-nous',
    data: { title: 'ui.page.pagetitle.contact' },
    loadComponent: async () => (await import('./aide/contact/contact.component')).ContactComponent,
  },
  {
    path: 'info-utiles',
    data: { title: 'ui.page.pagetitle.utiles' },
    loadChildren: async () => (await import('./infos/infos.routes')).infosRoutes,
  },
  {
    path: 'documents-entreprise',
    data: { title: 'ui.page.quilan.titre_menu' },
    loadChildren: async () => (await import('./infos/infos.routes')).documentsRoutes,
  },
  {
    path: '',
    canActivate: [hasSession],
    canActivateChild: [isDuMemeEpargnant, isOnboarded, hasReadAlertes],
    children: [
      {
        path: 'customerService',
        loadChildren: async () => (await import('./aide/aide.routes')).aideRoutes,
      },
      {
        path: 'actualites',
        data: { ns: 'actualites' },
        loadChildren: async () => (await import('./aide/aide.routes')).actualitesRoutes,
      },
      {
        path: 'rendez-vous/:idRdv',
        data: { ns: 'callBack' },
        loadChildren: async () => (await import('./aide/aide.routes')).rendezVousRoutes,
      },
      {
        path: 'dashboard',
        loadChildren: async () => (await import('./dashboard/dashboard.routes')).dashboardRoutes,
      },
      {
        path: 'arbitrage',
        loadChildren: async () => (await import('./arbitrage/arbitrage.routes')).arbitrageRoutes,
      },
      // Inside a retirement contract: the pages that the first does not know.
      {
        path: 'arbitrage',
        loadChildren: async () => (await import('./arbitrage-per/arbitrage-per.routes')).arbitragePerRoutes,
      },
      {
        path: 'versement',
        loadChildren: async () => (await import('./versement/versement.routes')).versementRoutes,
      },
      {
        path: 'rachat',
        loadChildren: async () => (await import('./rachat/rachat.routes')).rachatRoutes,
      },
      {
        path: 'dispositif/:id',
        loadChildren: async () => (await import('./dispositif/dispositif.routes')).dispositifRoutes,
      },
      {
        path: 'prime/:id',
        loadChildren: async () => (await import('./lettres/prime/prime.routes')).primeRoutes,
      },
      {
        path: 'amed/:id',
        loadChildren: async () => (await import('./lettres/echeance/echeance.routes')).amedRoutes,
      },
      {
        path: 'transfert-cet/:id',
        loadChildren: async () => (await import('./lettres/jours/jours.routes')).transfertCetRoutes,
      },
      {
        path: 'upload',
        loadChildren: async () => (await import('./demandes/justificatifs/justificatifs.routes')).justificatifsRoutes,
      },
      {
        path: 'demande-rente',
        loadChildren: async () => (await import('./demandes/rente/rente.routes')).renteRoutes,
      },
      {
        path: 'demande-transfert-entrant',
        loadChildren: async () =>
          (await import('./demandes/transfert-entrant/transfert-entrant.routes')).transfertEntrantRoutes,
      },
      {
        path: 'divep',
        loadChildren: async () => (await import('./divep/divep.routes')).divepRoutes,
      },
      {
        path: 'mes-outils',
        loadChildren: async () => (await import('./simulateur/outils/outils.routes')).outilsRoutes,
      },
      {
        path: 'simuler-retraite',
        loadChildren: async () => (await import('./simulateur/simulateur.routes')).simulateurRoutes,
      },
      {
        path: 'operations',
        data: { title: 'ui.page.pagetitle.journal', displayNavbar: true },
        loadComponent: async () => (await import('./operations/journal/journal.component')).JournalComponent,
      },
      {
        path: 'operation-en-cours',
        loadChildren: async () => (await import('./operations/operations.routes')).operationsEnCoursRoutes,
      },
      {
        path: 'profil',
        loadChildren: async () => (await import('./profil/profil.routes')).profilRoutes,
      },
    ],
  },
  {
    path: '**',
    data: { title: 'ui.page.introuvable.titre' },
    loadComponent: async () => (await import('./shared/page/not-found.component')).NotFoundComponent,
  },
];
