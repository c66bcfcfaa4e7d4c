import { type Routes } from '@angular/router';
import { DemandesState } from '@app/core/demandes-service';
import { JuridiqueState } from '@app/core/juridique';
import { provideStates } from '@ngxs/store';
import { ProfilIbanPageComponent } from './profil-iban-page.component';

export const coordonneesBancairesRoutes: Routes = [
  {
    path: '',
    component: ProfilIbanPageComponent,
    providers: [provideStates([DemandesState, JuridiqueState])],
    data: { title: 'ui.page.pagetitle.coordonnees_bancaires', displayNavbar: true },
  },
];
