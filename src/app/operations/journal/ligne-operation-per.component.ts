import { Component, computed, inject, input } from '@angular/core';
import { type OperationPerResume } from '@app/core/operation';
import { DetailsOperation } from '@app/shared/operation/detail/details-operation.service';
import { EtatComponent } from '@app/shared/operation/etat.component';
import { IconeComponent } from '@app/shared/page/icone.component';
import { TradComponent } from '@app/shared/texte';
import { PriceDirective } from '@app/shared/texte/price.directive';

const AVEC_DETAIL = ['LPE', 'ALL'];

/** An operation of a retirement contract in a list. Not every one can be opened. */
@Component({
  selector: 'app-ligne-operation-per',
  imports: [EtatComponent, IconeComponent, PriceDirective, TradComponent],
  template: `<button type="button" class="ligne" [disabled]="!hasDetail()" (click)="details.open({ per: operation() })">
    <span class="nom">
      <trad
        [key]="'quor-core:bdb#ui.page.versement-pel.codeRegOpe.' + operation().codeRegroupementOperation"
        fallback="journal#ui.page.journal.op.autre"
      />
      <span class="statut doux petit">
        <app-etat [statut]="operation().codeStatutOperation" />
      </span>
    </span>
    @if (operation().montantOperation; as montant) {
      <span appPrice [price]="montant"></span>
    }
    @if (hasDetail()) {
      <app-icone nom="arrow_simple_next.svg" />
    }
  </button>`,
  styleUrl: './lignes.css',
})
export class LigneOperationPerComponent {
  protected readonly details = inject(DetailsOperation);
  readonly operation = input.required<OperationPerResume>();

  protected readonly hasDetail = computed(() => AVEC_DETAIL.includes(this.operation().codeDetailOperation ?? ''));
}
