import { type Routes } from '@angular/router';

export const routes: Routes = [
  { path: 'sso', loadComponent: async () => (await import('./sso-page/sso-page.component')).SsoPageComponent },
];
