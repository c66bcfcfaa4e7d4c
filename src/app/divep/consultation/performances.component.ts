import { Component, computed, inject, input } from '@angular/core';
import { type PerformanceDivep } from '@app/core/divep';
import { getArrondis } from '@app/core/utils/money';
import { GraphiqueComponent, type Graphique } from '@app/shared/fonds/graphique/graphique.component';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { LexivoProvider } from '@vek/texts';

/** Gains of the advised money: the whole time in words, each year as a column. */
@Component({
  selector: 'app-divep-performances',
  imports: [FormatPipe, GraphiqueComponent, TradComponent, TranslatePipe],
  template: `
    <h2><trad key="divep#ui.page.divep.repartition.column.titre" /></h2>
    @if (ensemble()?.perfGlobale; as perf) {
      <p>
        <trad
          key="divep#ui.page.divep.repartition.cone.performance_proposition"
          [interpolation]="{
            dateDebut: ensemble()?.dtDebut | format: 'date',
            dateFin: ensemble()?.dtFin | format: 'date',
            perfGlobale: perf * 100 | format: 'gain',
          }"
        />
      </p>
      @if (annees().length) {
        <app-graphique [graphique]="graphique()" [label]="'divep#ui.page.divep.repartition.column.titre' | translate" />
      }
      <p class="petit doux"><trad key="divep#ui.page.divep.repartition.column.modal_info" /></p>
    } @else {
      <p class="doux"><trad key="divep#ui.page.divep.repartition.cone.perf_non_dispo" /></p>
    }
  `,
  host: { class: 'carte formulaire', style: 'align-content: start; grid-template-columns: minmax(0, 1fr)' },
})
export class PerformancesComponent {
  private readonly lexivo = inject(LexivoProvider);
  private readonly format = inject(FormatPipe);
  /** The whole time, then each year. */
  readonly performances = input.required<readonly PerformanceDivep[]>();

  protected readonly ensemble = computed(() => this.performances().at(0));
  protected readonly annees = computed(() => this.performances().slice(1));
  protected readonly graphique = computed((): Graphique => {
    const texte = (fin: string) => this.lexivo.translateText(`divep#ui.page.divep.repartition.column.${fin}`);
    const labels = this.annees().map(({ dtFin }) => this.format.transform(dtFin, 'date', 'MM/yyyy') ?? '');
    const data = this.annees().map(({ perfGlobale = 0 }) => getArrondis(perfGlobale * 100, 2));
    const pourcent = (valeur: number) => this.format.transform(valeur, 'taux_gain') ?? '';
    return {
      table: {
        titres: [texte('annee'), texte('gain')],
        lignes: labels.map((label, i) => [label, pourcent(data[i])]),
      },
      config: {
        type: 'bar',
        data: {
          labels,
          datasets: [
            { data, backgroundColor: data.map((valeur) => (valeur < 0 ? '#b3261e' : '#1a7144')), maxBarThickness: 56 },
          ],
        },
        options: {
          scales: { y: { ticks: { callback: (valeur) => pourcent(Number(valeur)) } } },
          plugins: { tooltip: { displayColors: false, callbacks: { label: ({ parsed }) => pourcent(parsed.y ?? 0) } } },
        },
      },
    };
  });
}
