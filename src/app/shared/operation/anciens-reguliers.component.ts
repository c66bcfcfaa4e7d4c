import { Component, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';

/** On the confirmation of a new regular payment or withdrawal: the old one goes on beside it, unless it is stopped here. */
@Component({
  selector: 'app-anciens-reguliers',
  imports: [FormatPipe, RouterLink, TradComponent],
  template: `<p>
      <trad [key]="'ui.component.anciens_reguliers.' + type()" [interpolation]="{ date: avant() | format: 'date' }" />
    </p>
    <a
      class="bouton bouton--fort"
      [routerLink]="['/profil/operations', id() ?? []].flat()"
      [queryParams]="{ type: type() }"
    >
      <trad [key]="'ui.component.anciens_reguliers.' + (id() ? 'arreter_' : 'voir_') + type()" />
    </a>`,
  host: { class: 'message message--attention formulaire' },
})
export class AnciensReguliersComponent {
  readonly type = input.required<'versement' | 'retrait'>();
  /** Where there is one only. */
  readonly id = input<string>();
  /** The first day on which both are paid, where it is told. */
  readonly avant = input<string>();
}
