import { type Routes } from '@angular/router';
import { connexionResolver } from './connexion.resolver';
import { ConnexionLoginComponent } from './login/connexion-login.component';

const title = (key: string) => ({ title: `ui.page.pagetitle.${key}`, displayNavbar: false, displayAct: false });

export const connexionRoutes: Routes = [
  {
    path: '',
    component: ConnexionLoginComponent,
    data: title('connexion'),
    resolve: { pret: connexionResolver },
    runGuardsAndResolvers: 'always',
  },
  {
    path: 'password',
    data: title('cnxpass'),
    loadComponent: async () => (await import('./password/connexion-password.component')).ConnexionPasswordComponent,
  },
  {
    path: 'pwd-recovery',
    data: title('cnxpassre'),
    loadComponent: async () =>
      (await import('./password-recovery/connexion-password-recovery.component')).ConnexionPasswordRecoveryComponent,
  },
  {
    path: 'login-recovery',
    data: title('logre'),
    loadComponent: async () =>
      (await import('./login-recovery/connexion-login-recovery.component')).ConnexionLoginRecoveryComponent,
  },
  {
    path: 'pwd-reset/:token',
    data: title('resetlog'),
    loadComponent: async () =>
      (await import('./password-reset/connexion-password-reset.component')).ConnexionPasswordResetComponent,
  },
  // The token leaves the address as soon as its page is open: who comes back there has to open the link again.
  {
    path: 'pwd-reset',
    data: { ...title('resetlog'), isSansJeton: true },
    loadComponent: async () =>
      (await import('./password-reset/connexion-expired-token.component')).ConnexionExpiredTokenComponent,
  },
  {
    path: 'expired-token',
    data: title('resetlog'),
    loadComponent: async () =>
      (await import('./password-reset/connexion-expired-token.component')).ConnexionExpiredTokenComponent,
  },
];
