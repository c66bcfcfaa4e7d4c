import { type Routes } from '@angular/router';
import { DetailDispositifComponent } from './detail/detail-dispositif.component';
import { DispositifsComponent } from './dispositif.component';
import { DispositifsProvider } from './dispositif.provider';

const data = (title: string) => ({ title, displayNavbar: true, displayAct: true });

export const dispositifRoutes: Routes = [
  {
    path: '',
    component: DispositifsComponent,
    providers: [DispositifsProvider],
    children: [
      { path: '', component: DetailDispositifComponent, data: data('ui.page.pagetitle.votredispo') },
      {
        path: 'detail-origine',
        data: data('ui.page.pagetitle.votredispo'),
        loadComponent: async () => (await import('./origines/detail-origine.component')).DetailOrigineComponent,
      },
      {
        path: 'nonPilotee',
        data: data('ui.page.pagetitle.partlibre'),
        loadComponent: async () => (await import('./part/part-non-pilotee.component')).PartNonPiloteeComponent,
      },
      {
        path: 'pilotee/:type',
        data: data('ui.page.pagetitle.partpilo'),
        loadComponent: async () => (await import('./part/parts-pilotees.component')).PartsPiloteesComponent,
      },
      {
        path: ':idFond',
        data: data('ui.page.pagetitle.votredispo'),
        loadComponent: async () => (await import('./fond/detail-fond.component')).DetailFondComponent,
      },
    ],
  },
];
