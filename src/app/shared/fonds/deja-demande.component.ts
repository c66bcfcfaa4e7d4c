import { Component, computed, input } from '@angular/core';
import { type Disponibilite, getDispoFerme } from '@app/core/dispositifs';
import { TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';

/**
 * Under available money: what of it is on its way out, or closed to withdrawals. It is heard before the whole amount, which
 * stands beside it.
 */
@Component({
  selector: 'app-deja-demande',
  imports: [FormatPipe, TradComponent],
  template: `@for (part of parts(); track part.cle) {
    <br />
    <span class="doux petit">
      <span class="sr" data-dit="("></span
      ><trad
        [key]="'ui.component.liste_avoirs.' + part.cle"
        [interpolation]="{ montant: part.montant | format: 'amount' }"
      /><span class="sr" data-dit=")"></span>
    </span>
  }`,
})
export class DejaDemandeComponent {
  readonly montant = input.required<number>();
  /** The money that it stands under. */
  readonly de = input<Disponibilite>();
  private readonly dispoFerme = computed(() => {
    const de = this.de();
    return de && getDispoFerme(de);
  });
  protected readonly parts = computed(() =>
    [
      { cle: 'deja_demande', montant: this.montant() },
      { cle: 'ferme', montant: this.dispoFerme() },
    ].filter(({ montant }) => montant),
  );
}
