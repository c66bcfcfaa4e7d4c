import { type Routes } from '@angular/router';
import { isArrive } from '@app/shared/flux/gardes';
import { siOuvert } from '../si-ouvert';
import { reculerDabord, TransfertEtapesComponent } from './etapes.component';
import { TransfertEntrantComponent } from './transfert-entrant.component';
import { TransfertEntrantProvider } from './transfert-entrant.provider';

export const transfertEntrantRoutes: Routes = [
  {
    path: '',
    component: TransfertEntrantComponent,
    canActivate: [siOuvert((activations) => activations.forTransfertEntrant())],
    providers: [TransfertEntrantProvider],
    children: [
      {
        path: '',
        component: TransfertEtapesComponent,
        canDeactivate: [isArrive, reculerDabord],
        data: { title: 'ui.page.pagetitle.demandetransfertrent' },
      },
    ],
  },
];
