import { Component, input } from '@angular/core';
import { StatutMandat } from '@app/core/individu';
import { type InitVersementPer } from '@vek/services';
import { IbanComponent } from './iban.component';

/** The account that a retirement contract debits, with its mandate once that is active. */
@Component({
  selector: 'app-iban-pel',
  imports: [IbanComponent],
  template: `
    @if (ibanDto(); as mandat) {
      <app-iban [ibanDto]="{ iban: mandat.iban, codeBic: mandat.bic }" />
      @if (mandat.codeStatutMandat !== attente) {
        <p class="doux petit">{{ mandat.rum }}</p>
      }
    }
  `,
})
export class IbanPelComponent {
  readonly ibanDto = input<InitVersementPer['mandat']>();
  protected readonly attente: string = StatutMandat.ATT;
}
