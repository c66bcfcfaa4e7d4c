import { type Routes } from '@angular/router';
import { PageJustificatifsComponent } from './page-justificatifs.component';

export const justificatifsRoutes: Routes = [
  {
    path: '',
    component: PageJustificatifsComponent,
    data: { title: 'ui.page.pagetitle.justificatifs' },
  },
];
