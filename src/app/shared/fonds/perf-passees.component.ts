import { Component, computed, input } from '@angular/core';
import { type Performance } from '@app/core/dispositifs';
import { TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';
import { getFinCommune, NotesPerformancesComponent } from './notes-performances.component';

const LABELS: Record<string, string> = {
  BIP_PERF_1Y_N: 'perf_un',
  PERF365_GLIS_5Y_N: 'perf_cinq_annualise',
  PERF_GLIS_5Y_NA_N: 'perf_cinq_cumule',
};

/** The past performances of a fund, with the day on which their periods end. */
@Component({
  selector: 'app-perf-passees',
  imports: [FormatPipe, NotesPerformancesComponent, TradComponent],
  template: `<ul class="lignes">
      @for (performance of lignes(); track performance.codeDonnee) {
        <li>
          <span>
            <trad [key]="'ui.component.fiche_fond.' + performance.label" />{{
              performance.source === 'CALCULE' ? ' *' : ''
            }}
            @if (performance.dtFin !== fin()) {
              <br />
              <span class="doux petit">
                <trad key="ui.component.fiche_fond.au" [interpolation]="{ date: performance.dtFin | format: 'date' }" />
              </span>
            }
          </span>
          <span class="montant">{{ performance.valeur | format: 'taux_gain' }}</span>
        </li>
      }
    </ul>
    <app-notes-performances [performances]="lignes()" [sansAvertissement]="sansAvertissement()" />`,
})
export class PerfPasseesComponent {
  readonly performances = input<Performance[] | undefined>();
  readonly sansAvertissement = input(false);
  protected readonly fin = computed(() => getFinCommune(this.lignes()));
  protected readonly lignes = computed(() =>
    (this.performances() ?? []).flatMap((performance) => {
      const label = LABELS[performance.codeDonnee];
      return label ? { ...performance, label } : [];
    }),
  );
}
