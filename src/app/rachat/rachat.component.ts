import { Component, computed, inject } from '@angular/core';
import { CadreFluxComponent } from '@app/shared/flux/cadre-flux.component';
import { ANNONCES } from '@app/shared/messages/annonces.component';
import { RachatProvider } from './rachat.provider';

/** Stands around the steps of a withdrawal. */
@Component({
  selector: 'app-rachat',
  imports: [CadreFluxComponent],
  providers: [{ provide: ANNONCES, useFactory: () => inject(RachatProvider).messages }],
  template: `<app-cadre-flux
    ns="rachat,suivi,upload,quor-core:base-juridique,quor-core:operations,profil"
    accueil="/rachat"
    [flux]="provider.flux"
    [load]="load"
    [isOffert]="isOffert"
    [droit]="droit()"
  />`,
})
export class RachatComponent {
  protected readonly provider = inject(RachatProvider);
  /** Only the saver asks for the early release of a contract. */
  protected readonly droit = computed(() =>
    this.provider.flux.reponses().depart?.parcours === 'CONTRAT' ? undefined : 'individuOperation.valider',
  );
  protected readonly load = () => this.provider.load();
  /** A case that is gone, savings that are, or an account that is blocked by now, start anew. */
  protected readonly isOffert = () => {
    const { depart } = this.provider.reponses();
    if (!depart) return true;
    if (this.provider.situation.empechement()) return false;
    return depart.parcours === 'CONTRAT'
      ? !!this.provider.deblocages.base()
      : this.provider.eligibles.cartes().length > 0;
  };
}
