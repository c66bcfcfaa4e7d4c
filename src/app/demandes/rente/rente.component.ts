import { Component, inject } from '@angular/core';
import { CadreFluxComponent } from '@app/shared/flux/cadre-flux.component';
import { RenteProvider } from './rente.provider';

/** Stands around the steps of an annuity. */
@Component({
  selector: 'app-demande-rente',
  imports: [CadreFluxComponent],
  template: `<app-cadre-flux
    ns="demande-rente,profil,quor-core:base-juridique,journal,customer-service"
    accueil="/demande-rente"
    [flux]="provider.flux"
    [load]="load"
    [isOffert]="isOffert"
    [avecPreuve]="false"
  />`,
})
export class RenteComponent {
  protected readonly provider = inject(RenteProvider);
  protected readonly load = () => this.provider.load();
  protected readonly isOffert = () => !this.provider.reponses().idContrat || !!this.provider.contrat();
}
