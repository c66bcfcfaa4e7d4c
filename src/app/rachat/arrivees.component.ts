import { Component, computed, inject, input } from '@angular/core';
import { nomEmployeur } from '@app/core/entreprise/nom-employeur';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { Store } from '@ngxs/store';
import { type Arrivee } from './prevision';

/** When the money is there, or why nobody can tell yet. */
@Component({
  selector: 'app-arrivees-retrait',
  imports: [FormatPipe, TradComponent],
  template: `<ul class="doux">
    @for (arrivee of arrivees(); track $index) {
      <li>
        <span class="quand">
          <trad
            [key]="
              arrivee.paye
                ? 'ui.component.operation_timeline.date_' + arrivee.paye + '_previsionnel'
                : 'rachat#ui.page.rachat.recap.arrivee' + (arrivee.sansDate ? '_' + arrivee.sansDate : '')
            "
            [interpolation]="{ date: arrivee.jour | format: 'date' }"
          />
          @if (isMultiEntreprise()) {
            <br /><span class="petit">{{ nomEmployeur()(arrivee.idEnt) }}</span>
          }
        </span>
        @if (arrivees().length > 1 ? arrivee.montant : total(); as montant) {
          <span class="montant">{{ montant | format: 'amount' }}&nbsp;€</span>
        }
      </li>
    }
  </ul>`,
  styles: `
    li {
      display: flex;
      flex-wrap: wrap;
      justify-content: space-between;
      column-gap: var(--e3);
    }
    li + li {
      margin-top: var(--e2);
    }
    .quand {
      flex: 1 1 8em;
    }
    .montant {
      margin-left: auto;
    }
  `,
})
export class ArriveesRetraitComponent {
  readonly arrivees = input.required<readonly Arrivee[]>();
  /** What it comes to, unless that stands above. */
  readonly total = input<number>();

  protected readonly nomEmployeur = inject(Store).selectSignal(nomEmployeur);
  /** Each is paid apart. */
  protected readonly isMultiEntreprise = computed(() => new Set(this.arrivees().map(({ idEnt }) => idEnt)).size > 1);
}
