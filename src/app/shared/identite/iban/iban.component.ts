import { Component, computed, input } from '@angular/core';
import { type IbanDto, type IbanFlux } from '@app/core/individu';
import { grouperIban } from '@app/core/utils/iban';
import { LexivoDirective, TradComponent } from '../../texte';

/** A bank account and what it is used for. */
@Component({
  selector: 'app-iban',
  imports: [LexivoDirective, TradComponent],
  template: `<ng-container *lexivo="'profil'">
    <h2 class="doux petit"><trad [key]="'profil#ui.page.profil.donnees_bancaires.' + (pour() ?? usage())" /></h2>
    @if (ibanDto()?.iban) {
      <p class="iban">{{ iban() }}</p>
      <p class="doux petit">{{ ibanDto()?.codeBic }}</p>
    } @else {
      <p><trad key="profil#ui.page.profil.donnees_bancaires.aucun" /></p>
    }
  </ng-container>`,
  styles: `
    h2 {
      font-weight: 400;
      line-height: inherit;
    }
    .iban {
      font-size: clamp(0.8125rem, 3.8vw, 1rem);
      font-variant-numeric: tabular-nums;
      font-weight: 600;
    }
  `,
})
export class IbanComponent {
  readonly ibanDto = input<Pick<IbanDto, 'iban' | 'codeBic'> & Partial<IbanDto>>();
  readonly ibanType = input<`${IbanFlux}`>();
  /** What is paid from it, where that is no payment into a plan. */
  readonly pour = input<'analyse'>();

  protected readonly usage = computed(() =>
    (this.ibanType() ?? this.ibanDto()?.flux) === 'VIR' ? 'virement' : 'prelevement',
  );
  protected readonly iban = computed(() => grouperIban(this.ibanDto()?.iban ?? ''));
}
