import { type Routes } from '@angular/router';
import { DashboardComponent } from './dashboard.component';
import { DashboardProvider } from './dashboard.provider';

export const dashboardRoutes: Routes = [
  {
    path: '',
    providers: [DashboardProvider],
    children: [
      {
        path: '',
        component: DashboardComponent,
        data: { title: 'ui.page.pagetitle.dash', displayNavbar: true, displayAct: true },
      },
      {
        path: 'echeances',
        data: { title: 'ui.page.pagetitle.echeances' },
        loadComponent: async () => (await import('./echeances/echeances.component')).EcheancesComponent,
      },
      {
        path: 'wesave',
        data: { title: 'WeSave' },
        loadComponent: async () => (await import('./wesave/wesave-consentement.component')).WesaveConsentementComponent,
      },
    ],
  },
];
