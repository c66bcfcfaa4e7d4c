import { Component, inject } from '@angular/core';
import { CadreFluxComponent } from '@app/shared/flux/cadre-flux.component';
import { ArbitragePerProvider } from './arbitrage-per.provider';

/** Stands around the steps of a switch inside a retirement contract. */
@Component({
  selector: 'app-arbitrage-per',
  imports: [CadreFluxComponent],
  template: `<app-cadre-flux
    ns="arbitrage,journal,profil,quor-core:operations"
    accueil="/arbitrage"
    [flux]="provider.flux"
    [load]="load"
    [isOffert]="provider.isOuvert"
  />`,
})
export class ArbitragePerComponent {
  protected readonly provider = inject(ArbitragePerProvider);
  protected readonly load = () => this.provider.load();
}
