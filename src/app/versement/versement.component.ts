import { Component, inject } from '@angular/core';
import { CadreFluxComponent } from '@app/shared/flux/cadre-flux.component';
import { ANNONCES } from '@app/shared/messages/annonces.component';
import { VersementProvider } from './versement.provider';

/** Stands around the steps of a payment. */
@Component({
  selector: 'app-versement',
  imports: [CadreFluxComponent],
  providers: [{ provide: ANNONCES, useFactory: () => inject(VersementProvider).messages }],
  template: `<app-cadre-flux
    ns="versement,profil,abondement"
    accueil="/versement"
    [flux]="provider.flux"
    [load]="load"
    [isOffert]="provider.isOffert"
    perdu="ui.component.carte.version"
  />`,
})
export class VersementComponent {
  protected readonly provider = inject(VersementProvider);
  protected readonly load = () => this.provider.load();
}
