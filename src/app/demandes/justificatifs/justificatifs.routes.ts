import { type Routes } from '@angular/router';
import { DemandesState } from '@app/core/demandes-service';
import { JuridiqueState } from '@app/core/juridique';
import { provideStates } from '@ngxs/store';
import { JustificatifsComponent } from './justificatifs.component';

export const justificatifsRoutes: Routes = [
  {
    path: '',
    component: JustificatifsComponent,
    providers: [provideStates([DemandesState, JuridiqueState])],
    data: { title: 'ui.page.pagetitle.justificatifs' },
  },
];
