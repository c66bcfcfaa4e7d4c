import { Component, input } from '@angular/core';
import { type EffetOrdre } from '@app/core/flux';
import { TradComponent } from '../../texte';

/** How risky the money is, and will be: "5 sur 7, puis 4". */
@Component({
  selector: 'app-phrase-risque',
  imports: [TradComponent],
  template: `<trad
    [key]="'ui.component.effet.' + (risque().avant === risque().apres ? 'risque_meme' : 'risque_change')"
    [interpolation]="risque()"
  />`,
})
export class PhraseRisqueComponent {
  readonly risque = input.required<NonNullable<EffetOrdre['risque']>>();
}
