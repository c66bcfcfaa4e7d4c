import { Component, computed, inject, input } from '@angular/core';
import { type OperationPerResume } from '@app/core/operation';
import { DetailsOperation } from '@app/shared/operation/detail/details-operation.service';
import { IconeComponent } from '@app/shared/page/icone.component';
import { TradComponent } from '@app/shared/texte';
import { PriceDirective } from '@app/shared/texte/price.directive';

const TERMINEES = ['CPTA', 'TRT'];
const AVEC_DETAIL = ['LPE', 'ALL'];

/** An operation of a retirement contract in a list. Not every one can be opened. */
@Component({
  selector: 'app-ligne-operation-per',
  imports: [IconeComponent, PriceDirective, TradComponent],
  template: `<button type="button" class="ligne" [disabled]="!hasDetail()" (click)="details.open({ per: operation() })">
    <span class="nom">
      <trad
        [key]="'quor-core:bdb#ui.page.versement-pel.codeRegOpe.' + operation().codeRegroupementOperation"
        fallback="journal#ui.page.journal.op.autre"
      />
      <span class="statut doux petit">
        @if (isTerminee()) {
          <app-icone nom="done.svg" />
        }
        <trad
          [key]="'journal#ui.page.journal.statutop.' + operation().codeStatutOperation"
          fallback="journal#ui.page.journal.op.autre"
        />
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

  protected readonly isTerminee = computed(() => TERMINEES.includes(this.operation().codeStatutOperation));
  protected readonly hasDetail = computed(() => AVEC_DETAIL.includes(this.operation().codeDetailOperation ?? ''));
}
