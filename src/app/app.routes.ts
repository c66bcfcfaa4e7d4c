import { type Routes } from '@angular/router';
import { AppGuard, AppOnBordingGuard, ConnexionGuard, DefaultGuard } from './app.guards';

export const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'dashboard' },
  {
    path: 'connexion',
    canActivate: [ConnexionGuard],
    loadChildren: async () => (await import('./connexion/connexion.module')).ConnexionModule,
  },
  {
    path: 'sso',
    canActivate: [DefaultGuard],
    loadComponent: async () => (await import('./sso-page/sso-page.component')).SsoPageComponent,
  },
  { path: 'logout', loadComponent: async () => (await import('./logout/logout.component')).LogoutComponent },
  {
    path: 'indisponible',
    loadComponent: async () => (await import('./indisponible/indisponible.component')).IndisponibleComponent,
  },
  {
    path: '',
    canActivate: [AppGuard],
    canActivateChild: [AppOnBordingGuard],
    children: [
      {
        path: 'dashboard',
        data: { title: 'ui.page.pagetitle.dash', displayNavbar: true, displayAct: true },
        loadComponent: async () => (await import('./dashboard/dashboard.component')).DashboardComponent,
      },
    ],
  },
  {
    path: '**',
    canActivate: [DefaultGuard],
    loadComponent: async () => (await import('./shared/not-found/not-found.component')).NotFoundComponent,
  },
];
