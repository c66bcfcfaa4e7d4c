import { Component, inject, input } from '@angular/core';
import { ConfigProvider } from '@app/core/config/config.provider';
import { type Nature } from '@app/core/dispositifs/types';
import { Dialogs } from '../../dialog/dialogs';
import { TradComponent } from '../../texte';
import { type PlanDeblocable } from './modal-infos-deblocage.component';

/**
 * Opens the cases in which a plan's money can be had early: `<app-lien-deblocage [plan]="plan" libelle="PEE" />`.
 * With `[offersPage]="true"` it is the account keeper's own page, where there is one.
 */
@Component({
  selector: 'app-lien-deblocage',
  imports: [TradComponent],
  template: `@if (offersPage() && adresse) {
      <a class="bouton bouton--lien petit" target="_blank" rel="noreferrer" [href]="adresse">
        <trad key="ui.component.cas_deblocage.lien" /><span class="sr">&nbsp;{{ libelle() }}</span>
      </a>
    } @else {
      <button type="button" class="bouton bouton--lien petit" (click)="ouvrir()">
        <trad key="ui.component.cas_deblocage.lien" /><span class="sr">&nbsp;{{ libelle() }}</span>
      </button>
    }`,
})
export class LienDeblocageComponent {
  private readonly dialogs = inject(Dialogs);
  protected readonly adresse = inject(ConfigProvider).deblocageUrl;

  readonly plan = input.required<Nature>();
  readonly libelle = input('');
  readonly offersPage = input(false);

  protected async ouvrir() {
    const data: PlanDeblocable = { plan: this.plan(), libelleDispositifMetier: this.libelle() };
    await this.dialogs.open(
      import('./modal-infos-deblocage.component').then((m) => m.ModalInfosDeblocageComponent),
      { data },
    );
  }
}
