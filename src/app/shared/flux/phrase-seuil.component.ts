import { Component, input } from '@angular/core';
import { type Seuil } from '@app/core/dispositifs';
import { TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';

/** The price that an order waits for: "La part du fonds est au-dessus de 12,50 €". */
@Component({
  selector: 'app-phrase-seuil',
  imports: [FormatPipe, TradComponent],
  template: `
    <trad
      [key]="'ui.component.seuil_fond.' + (seuil().instrument.type === 'VPP' ? 'prix_part_fond' : 'cours_action')"
      [interpolation]="{ libelle: seuil().instrument.libelle }"
    />&ngsp;
    <trad [key]="'ui.component.seuil_fond.' + (seuil().instrument.sensPlancher ? 'superieur' : 'inferieur')" />&ngsp;
    <span class="montant">{{ seuil().seuil | format: 'vl' }}&nbsp;€</span>
  `,
  styles: `
    :host {
      display: inline;
    }
  `,
})
export class PhraseSeuilComponent {
  readonly seuil = input.required<Seuil>();
}
