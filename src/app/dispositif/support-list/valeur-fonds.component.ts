import { Component, input } from '@angular/core';
import { RiskBulletComponent } from '@app/shared/fonds/risk-bullet.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { type ValeurFonds } from './tri';

/** One figure of a fund, in its unit. */
@Component({
  selector: 'app-valeur-fonds',
  imports: [FormatPipe, RiskBulletComponent, TradComponent],
  template: `@let v = de().valeur;
    @if (v === undefined) {
      <span class="doux">–</span>
    } @else if (typeof v === 'string') {
      {{ v }}
    } @else {
      @switch (de().cle) {
        @case ('levelOfRisk') {
          <app-risk-bullet [srri]="v" [court]="true" />
        }
        @case ('part') {
          {{ v | format: 'nb_parts' }}
        }
        @case ('percent') {
          {{ v | format: 'taux' }}
        }
        @case ('estimateValue') {
          {{ v | format: 'gain' }}&nbsp;€
        }
        @default {
          @if (de().performance; as performance) {
            {{ v | format: 'taux_gain' }}{{ performance.source === 'CALCULE' ? ' *' : '' }}
            @if (performance.dtFin !== fin()) {
              <br />
              <span class="doux petit">
                <trad
                  key="ui.component.fiche_fond.au"
                  [interpolation]="{ date: performance.dtFin | format: 'date' : 'dd/MM/yyyy' }"
                />
              </span>
            }
          } @else {
            {{ v | format: 'amount' }}&nbsp;€
          }
        }
      }
    }`,
  styles: `
    app-risk-bullet {
      flex-direction: column;
      align-items: end;
    }
  `,
})
export class ValeurFondsComponent {
  readonly de = input.required<ValeurFonds>();
  /** The day of the performances that the list tells once. */
  readonly fin = input<string>();
}
