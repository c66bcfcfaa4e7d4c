import { Component, computed, inject, input } from '@angular/core';
import { GraphiqueComponent } from '@app/shared/fonds/graphique/graphique.component';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { LexivoProvider } from '@vek/texts';
import { type Cone, getGraphiqueCone, getIssues } from './cone';

/** Chart of the future value: a range, never a promise. */
@Component({
  selector: 'app-divep-cone',
  imports: [FormatPipe, GraphiqueComponent, TradComponent, TranslatePipe],
  template: `
    <h2><trad key="divep#ui.page.divep.repartition.cone.titre" /></h2>
    <p class="message message--attention"><trad key="divep#ui.page.divep.repartition.cone.modal_info2" /></p>
    <app-graphique [graphique]="graphique()" [label]="'divep#ui.page.divep.repartition.cone.titre' | translate" />
    <p>
      <trad
        [key]="'divep#ui.page.divep.repartition.cone.' + (cone().isSousUnAn ? 'dans_un_an' : 'horizon')"
        [interpolation]="{ montant: cone().montant | format: 'amount' }"
      />
    </p>
    <ul class="lignes">
      @for (issue of issues(); track issue.issue) {
        <li>
          <span>
            <i [style.background]="issue.couleur"></i>
            <trad [key]="'divep#ui.page.divep.repartition.cone.' + issue.issue" />
          </span>
          <strong>
            <trad key="divep#ui.page.divep.repartition.cone.entre" [interpolation]="{ de: issue.de, a: issue.a }" />
          </strong>
        </li>
      }
    </ul>
    <details>
      <summary><trad key="divep#ui.page.divep.repartition.cone.modal_titre" /></summary>
      <p class="doux"><trad key="divep#ui.page.divep.repartition.cone.modal_info1" /></p>
    </details>
    <p class="petit doux"><trad key="divep#ui.page.divep.repartition.cone.probabilite_favorable" /></p>
  `,
  styles: `
    i {
      display: inline-block;
      width: 12px;
      height: 12px;
      margin-right: var(--e2);
      border-radius: 3px;
    }
  `,
  host: { class: 'carte formulaire', style: 'align-content: start; grid-template-columns: minmax(0, 1fr)' },
})
export class ConeComponent {
  private readonly lexivo = inject(LexivoProvider);
  readonly cone = input.required<Cone>();

  protected readonly issues = computed(() => getIssues(this.cone(), this.lexivo.langue()));
  protected readonly graphique = computed(() => {
    const texte = (cle: string) => this.lexivo.translateText(`divep#ui.page.divep.repartition.cone.${cle}`);
    return getGraphiqueCone(this.cone(), this.lexivo.langue(), {
      annee: texte('annee'),
      lignes: ['plus_bas', 'bas', 'haut', 'plus_haut'].map(texte),
    });
  });
}
