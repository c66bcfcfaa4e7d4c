import { Component, inject } from '@angular/core';
import { CadreFluxComponent } from '@app/shared/flux/cadre-flux.component';
import { RENTE_PROVIDER } from './rente.provider';

/** Stands around the steps of an annuity. */
@Component({
  selector: 'app-demande-rente',
  imports: [CadreFluxComponent],
  template: `<app-cadre-flux
    ns="demande-rente,profil,quor-core:base-juridique,journal"
    accueil="/demande-rente"
    [flux]="provider.flux"
    [charger]="charger"
    [estOffert]="estOffert"
  />`,
})
export class RenteComponent {
  protected readonly provider = inject(RENTE_PROVIDER);
  protected readonly charger = () => this.provider.load();
  protected readonly estOffert = () => !this.provider.reponses().idContrat || !!this.provider.contrat();
}
