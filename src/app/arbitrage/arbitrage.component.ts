import { Component, DestroyRef, inject } from '@angular/core';
import { Router } from '@angular/router';
import { FluxArbitragePer } from '@app/core/arbitrage-per';
import { CadreFluxComponent } from '@app/shared/flux/cadre-flux.component';
import { ANNONCES } from '@app/shared/messages/annonces.component';
import { ArbitrageProvider } from './arbitrage.provider';

/** Stands around the steps of a switch. */
@Component({
  selector: 'app-arbitrage',
  imports: [CadreFluxComponent],
  providers: [{ provide: ANNONCES, useFactory: () => inject(ArbitrageProvider).messages }],
  template: `<app-cadre-flux
    ns="arbitrage,journal,profil"
    accueil="/arbitrage"
    [flux]="provider.flux"
    [load]="load"
    [isOffert]="isOffert"
  />`,
})
export class ArbitrageComponent {
  protected readonly provider = inject(ArbitrageProvider);
  protected readonly load = () => this.provider.load();
  protected readonly isOffert = () => !this.provider.reponses().source || !!this.provider.ligneSource();

  constructor() {
    const [router, fluxPer] = [inject(Router), inject(FluxArbitragePer)];
    // What was answered for a contract stays for who goes on there.
    inject(DestroyRef).onDestroy(() => router.url.startsWith('/arbitrage/pel') || fluxPer.abandonner());
  }
}
