import { Component, inject } from '@angular/core';
import { CadreFluxComponent } from '@app/shared/flux/cadre-flux.component';
import { MessagesService } from '@app/shared/messages/messages.service';
import { VersementProvider } from './versement.provider';

/** Stands around the steps of a payment. */
@Component({
  selector: 'app-versement',
  imports: [CadreFluxComponent],
  template: `<app-cadre-flux
    ns="versement,profil,abondement"
    accueil="/versement"
    [flux]="provider.flux"
    [load]="load"
    [isOffert]="provider.isOffert"
    perdu="ui.component.carte.version"
    (pret)="showPopin()"
  />`,
})
export class VersementComponent {
  private readonly messagesService = inject(MessagesService);
  protected readonly provider = inject(VersementProvider);
  protected readonly load = () => this.provider.load();

  protected showPopin() {
    const popin = this.provider.messages()?.popin[0];
    if (popin) this.messagesService.showPopin(popin);
  }
}
