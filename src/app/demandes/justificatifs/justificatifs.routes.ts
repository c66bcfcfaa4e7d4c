import { type Routes } from '@angular/router';
import { DemandesState } from '@app/core/demandes';
import { JuridiqueState } from '@app/core/juridique';
import { provideStates } from '@ngxs/store';
import { PageJustificatifsComponent } from './page-justificatifs.component';

export const justificatifsRoutes: Routes = [
  {
    path: '',
    component: PageJustificatifsComponent,
    providers: [provideStates([DemandesState, JuridiqueState])],
    data: { title: 'ui.page.pagetitle.justificatifs' },
  },
];
