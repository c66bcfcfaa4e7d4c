import { Component, input } from '@angular/core';
import { type FraisConseil } from './proposition';
import { type Tarif } from '@app/core/divep';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';

/** The price of the advice, and the yearly fees of the savings once it is followed. */
@Component({
  selector: 'app-frais-conseil',
  imports: [FormatPipe, TradComponent],
  template: `
    <h2><trad key="divep#ui.page.divep.validation.frais" /></h2>
    <ul class="lignes">
      <li>
        <span>
          <trad key="divep#ui.page.divep.validation.cout" />
          @let mode = tarif()?.modeTarification;
          @if (mode === 'EXONERE' || mode === 'PAYANT') {
            <br />
            <span class="petit doux">
              <trad [key]="'divep#ui.page.divep.validation.tarif_' + mode + '_explication'" />
            </span>
          }
        </span>
        @if (tarif(); as tarif) {
          <strong class="montant">
            @if (tarif.modeTarification === 'PAYANT') {
              {{ tarif.tarif | format: 'amount' }}&nbsp;€
            } @else {
              <trad [key]="'divep#ui.page.divep.validation.tarif_' + tarif.modeTarification" />
            }
          </strong>
        }
      </li>
      @for (ligne of lignes; track ligne) {
        <li>
          <trad [key]="'divep#ui.page.divep.validation.frais_' + ligne" />
          @if (frais()[ligne]; as frais) {
            <span class="montant">
              {{ frais.montant | format: 'amount' }}&nbsp;€
              <span class="petit doux">({{ frais.part | format: 'taux' }})</span>
            </span>
          } @else {
            <trad key="divep#ui.page.divep.validation.frais_inconnus" />
          }
        </li>
      }
    </ul>
    <p class="petit doux"><trad key="divep#ui.page.divep.validation.frais_note" /></p>
  `,
  host: { class: 'carte formulaire' },
})
export class FraisConseilComponent {
  readonly frais = input.required<FraisConseil>();
  readonly tarif = input<Tarif>();
  protected readonly lignes = ['tenue', 'fonds', 'total'] as const;
}
