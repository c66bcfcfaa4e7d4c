import { Component, computed, input } from '@angular/core';
import { getReste } from '@app/core/utils/money';
import { TradComponent } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';

/** What an amount was before social levies, and how much these took. */
@Component({
  selector: 'app-apres-levees',
  imports: [FormatPipe, TradComponent],
  template: `<trad
    key="ui.component.effet.ajout_net"
    [interpolation]="{ brut: brut() | format: 'amount', levees: levees() | format: 'amount' }"
  />`,
})
export class ApresLeveesComponent {
  readonly brut = input.required<number>();
  readonly net = input.required<number>();
  protected readonly levees = computed(() => getReste(this.brut(), [this.net()]));
}
