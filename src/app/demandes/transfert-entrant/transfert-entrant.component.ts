import { Component, inject } from '@angular/core';
import { CadreFluxComponent } from '@app/shared/flux/cadre-flux.component';
import { TransfertEntrantProvider } from './transfert-entrant.provider';

/** Stands around the steps of a transfer. */
@Component({
  selector: 'app-demande-transfert-entrant',
  imports: [CadreFluxComponent],
  template: `<app-cadre-flux
    ns="demande-transfert-entrant,quor-core:base-juridique,quor-core:requests,journal"
    accueil="/demande-transfert-entrant"
    [flux]="provider.flux"
    [load]="load"
    [isOffert]="isOffert"
    [avecPreuve]="false"
  />`,
})
export class TransfertEntrantComponent {
  protected readonly provider = inject(TransfertEntrantProvider);
  protected readonly load = () => this.provider.load();
  protected readonly isOffert = () => this.provider.isOffert();
}
