import { Component, input } from '@angular/core';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { type Arrivee } from '../prevision';

/** On which day the money is there at the latest, or what it waits for. */
@Component({
  selector: 'app-arrivees-rachat',
  imports: [FormatPipe, TradComponent],
  template: `<ul>
    @for (arrivee of arrivees(); track arrivee.sansDate) {
      <li>
        <trad
          [key]="'rachat#ui.page.rachat.recap.arrivee' + (arrivee.sansDate ? '_' + arrivee.sansDate : '')"
          [interpolation]="{ date: arrivee.jour | format: 'date' : 'longDate' }"
        />
        @if (arrivees().length > 1) {
          <span class="montant">{{ arrivee.montant | format: 'amount' }}&nbsp;€</span>
        }
      </li>
    }
  </ul>`,
  styles: `
    ul {
      display: grid;
      gap: var(--e1);
    }
    li {
      display: flex;
      justify-content: space-between;
      gap: var(--e3);
    }
  `,
})
export class ArriveesRachatComponent {
  readonly arrivees = input.required<readonly Arrivee[]>();
}
