import { Component, input } from '@angular/core';
import { type Vendu } from '@app/core/operation/parts-demandees';
import { TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';

/** Under a total: what is missing there, since it is sold, and no plan has it yet. */
@Component({
  selector: 'app-deja-vendu',
  imports: [FormatPipe, TradComponent],
  template: `@if (vendu(); as v) {
    <p class="doux petit">
      <trad
        [key]="'ui.component.deja_vendu.' + (!v.jour ? 'bientot' : v.isEnPlusieurs ? 'au_plus_tard' : 'prix')"
        [interpolation]="{ montant: v.montant | format: 'amount', date: v.jour | format: 'date' : 'jour' }"
      />
    </p>
  }`,
})
export class DejaVenduComponent {
  readonly vendu = input<Vendu>();
}
