import { Component, computed, inject, input } from '@angular/core';
import { getCleLibelle, getMontantRecu, type Operation } from '@app/core/operation';
import { DetailsOperation } from '@app/shared/operation/detail/details-operation.service';
import { EtatComponent } from '@app/shared/operation/etat.component';
import { IconeComponent } from '@app/shared/page/icone.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { PriceDirective } from '@app/shared/texte/price.directive';

/** Money that came in or went out is told with its amount. */
const AVEC_MONTANT = ['SOUS', 'RACH_HE', 'RACH_AE'];

/** An operation in a list: what it was, how much, where it stands. */
@Component({
  selector: 'app-ligne-operation',
  imports: [EtatComponent, FormatPipe, IconeComponent, PriceDirective, TradComponent],
  template: `<button type="button" class="ligne" (click)="details.open({ operation: operation() })">
    <span class="nom">
      <trad [key]="cle()" [fallback]="'journal#ui.page.journal.listOp.' + operation().type" />
      <span class="statut doux petit">
        <app-etat [statut]="operation().statut" />
      </span>
    </span>
    @if (montants(); as montants) {
      <span class="montants">
        <span appPrice [price]="montants.principal"></span>
        @if (montants.isEstime) {
          <span class="doux petit"><trad key="journal#ui.page.journal.listop.estime" /></span>
        }
        @if (montants.abondement) {
          <span class="doux petit">
            <trad key="journal#ui.page.journal.listop.abondement" />&nbsp;:
            {{ montants.abondement | format: 'amount' }}&nbsp;€
          </span>
        }
      </span>
    }
    <app-icone nom="arrow_simple_next.svg" />
  </button>`,
  styleUrl: './lignes.css',
})
export class LigneOperationComponent {
  protected readonly details = inject(DetailsOperation);
  readonly operation = input.required<Operation>();

  protected readonly cle = computed(() => getCleLibelle(this.operation(), 'DUNAREL'));
  protected readonly montants = computed(
    (): { principal: number; abondement?: number; isEstime?: boolean } | undefined => {
      const { type, casDeGestion, montantNet, montantNetEstime, montantNetAbondement } = this.operation();
      if (!AVEC_MONTANT.includes(type)) return undefined;
      if (casDeGestion === 'ABD') return montantNetAbondement ? { principal: montantNetAbondement } : undefined;
      if (!montantNet && montantNetEstime) return { principal: montantNetEstime, isEstime: true };
      if (!montantNet && !montantNetAbondement) return undefined;
      return { principal: getMontantRecu(this.operation()), abondement: montantNetAbondement };
    },
  );
}
