import { Component, computed, inject, input } from '@angular/core';
import { type GrillePilotage } from '@app/core/fonds/graphe-pilote.model';
import { LexivoProvider } from '@vek/texts';
import { FormatPipe } from '../../texte/format.pipe';
import { GraphiqueComponent } from '../graphique/graphique.component';
import { getCouleurFamille, getGrapheGrille, getSeries, isFixe } from './grille';

/** How a piloted plan moves from risk to safety, with its legend. */
@Component({
  selector: 'app-graphe-grille',
  imports: [FormatPipe, GraphiqueComponent],
  template: `
    <app-graphique [graphique]="graphique()" [label]="axe" />
    <ul>
      @for (serie of series(); track serie.name) {
        <li>
          <i [style.background]="serie.couleur"></i>{{ serie.name }}
          @if (isFixe()) {
            <strong>{{ serie.taux[0] | format: 'taux' }}</strong>
          }
        </li>
      }
    </ul>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--e3);
    }
    ul {
      display: flex;
      flex-wrap: wrap;
      gap: var(--e1) var(--e4);
    }
    i {
      display: inline-block;
      width: 14px;
      height: 14px;
      margin-right: var(--e2);
      border-radius: 3px;
      vertical-align: -2px;
    }
  `,
})
export class GrapheGrilleComponent {
  readonly grille = input.required<GrillePilotage>();
  readonly famille = input<'es' | 'er' | 'hes'>('er');
  protected readonly axe = inject(LexivoProvider).translateText('ui.component.part_pilotee.graphe_legende_retraite');
  protected readonly series = computed(() => getSeries(this.grille(), getCouleurFamille(this.famille())));
  protected readonly isFixe = computed(() => isFixe(this.series()));
  private readonly format = inject(FormatPipe);
  protected readonly graphique = computed(() =>
    getGrapheGrille(this.grille(), this.series(), this.axe, (taux) => this.format.transform(taux, 'taux_rond') ?? ''),
  );
}
