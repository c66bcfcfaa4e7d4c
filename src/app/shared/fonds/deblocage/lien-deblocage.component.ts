import { Component, inject, input } from '@angular/core';
import { Dialogs } from '../../dialog/dialogs';
import { TradComponent } from '../../texte';

/** Opens the cases in which a plan's money can be had early: `<app-lien-deblocage typeDispositif="PEE" libelle="PEE" />` */
@Component({
  selector: 'app-lien-deblocage',
  imports: [TradComponent],
  template: `<button type="button" class="bouton bouton--lien petit" (click)="ouvrir()">
    <trad key="ui.component.cas_deblocage.lien" />
  </button>`,
})
export class LienDeblocageComponent {
  private readonly dialogs = inject(Dialogs);

  readonly typeDispositif = input.required<string>();
  readonly libelle = input('');

  protected async ouvrir() {
    const data = { typeDispositif: this.typeDispositif(), libelleDispositifMetier: this.libelle() };
    await this.dialogs.open(
      import('./modal-infos-deblocage.component').then((m) => m.ModalInfosDeblocageComponent),
      { data },
    );
  }
}
