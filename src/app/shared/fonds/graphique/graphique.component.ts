import { Component, DestroyRef, effect, type ElementRef, inject, input, viewChild } from '@angular/core';
import { type Chart, type ChartConfiguration } from 'chart.js';

/** A chart, with the same figures as a table for those who cannot see the drawing. */
export interface Graphique {
  config: ChartConfiguration<'line'> | ChartConfiguration<'doughnut'> | ChartConfiguration<'bar'>;
  table: { titres: string[]; lignes: string[][] };
}

@Component({
  selector: 'app-graphique',
  template: `
    <div class="cadre" aria-hidden="true"><canvas #canvas></canvas></div>
    @if (graphique().table.lignes.length) {
      <div class="sr">
        <table>
          <caption>
            {{
              label()
            }}
          </caption>
          <thead>
            <tr>
              @for (titre of graphique().table.titres; track $index) {
                <th scope="col">{{ titre }}</th>
              }
            </tr>
          </thead>
          <tbody>
            @for (ligne of graphique().table.lignes; track $index) {
              <tr>
                @for (cellule of ligne; track $index) {
                  <td>{{ cellule }}</td>
                }
              </tr>
            }
          </tbody>
        </table>
      </div>
    }
  `,
  styles: `
    :host {
      display: block;
      position: relative;
      /* The drawing follows the page, also when that gets narrower. */
      min-width: 0;
    }
    .cadre {
      position: relative;
      height: 260px;
      background: var(--blanc);
    }
  `,
})
export class GraphiqueComponent {
  readonly graphique = input.required<Graphique>();
  readonly label = input.required<string>();
  private readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');
  private chart?: Chart;
  private readonly destroyRef = inject(DestroyRef);

  constructor() {
    effect(() => this.draw(this.graphique(), this.canvas().nativeElement));
    this.destroyRef.onDestroy(() => this.chart?.destroy());
  }

  private async draw(graphique: Graphique, canvas: HTMLCanvasElement) {
    const { Chart } = await import('./chart');
    if (this.destroyRef.destroyed || graphique !== this.graphique()) return;
    this.chart?.destroy();
    this.chart = new Chart(canvas, graphique.config as ChartConfiguration);
  }
}

/** A colour of the style sheet, however it is written there, as the six digits that drawings add a strength to. */
export function getCouleur(nom: string): string {
  const pinceau = document.createElement('canvas').getContext('2d')!;
  pinceau.fillStyle = getComputedStyle(document.body).getPropertyValue(nom).trim();
  return pinceau.fillStyle;
}
