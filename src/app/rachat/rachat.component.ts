import { Component, computed, inject } from '@angular/core';
import { CadreFluxComponent } from '@app/shared/flux/cadre-flux.component';
import { MessagesService } from '@app/shared/messages/messages.service';
import { RachatProvider } from './rachat.provider';

/** Stands around the steps of a withdrawal. */
@Component({
  selector: 'app-rachat',
  imports: [CadreFluxComponent],
  template: `<app-cadre-flux
    ns="rachat,suivi,upload,quor-core:base-juridique,quor-core:operations,profil"
    accueil="/rachat"
    [flux]="provider.flux"
    [load]="load"
    [isOffert]="isOffert"
    [droit]="droit()"
    (pret)="showPopin()"
  />`,
})
export class RachatComponent {
  private readonly messagesService = inject(MessagesService);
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

  protected showPopin() {
    const popin = this.provider.messages()?.popin[0];
    if (popin) this.messagesService.showPopin(popin);
  }
}
