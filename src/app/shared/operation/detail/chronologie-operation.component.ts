import { Component, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { type Action, type EtapeOperation } from '@app/core/operation';
import { OperationTimelineStepComponent } from '../../flux/chronologie/operation-timeline-step.component';
import { OperationTimelineStepperComponent } from '../../flux/chronologie/operation-timeline-stepper.component';
import { TradComponent } from '../../texte';
import { LigneEtapeComponent } from './ligne-etape.component';

/** Where an operation stands, stage by stage. */
@Component({
  selector: 'app-chronologie-operation',
  imports: [
    LigneEtapeComponent,
    OperationTimelineStepComponent,
    OperationTimelineStepperComponent,
    RouterLink,
    TradComponent,
  ],
  template: `<app-operation-timeline-stepper [layout]="layout()">
    @for (etape of etapes(); track $index) {
      <app-operation-timeline-step
        [active]="etape.atteinte"
        [last]="$last"
        [isEnAttente]="!!etape.enAttente"
        [indicateSeuil]="!!etape.seuil"
        [isSeuilValidated]="!!etape.seuilPasse"
      >
        <app-ligne-etape [class.titre]="etape.atteinte || etape.enAttente" [ligne]="etape.titre" />
        @for (ligne of etape.lignes; track ligne.key) {
          <app-ligne-etape class="doux petit" [ligne]="ligne" />
          @if (ligne.action !== offerte() && ligne.action; as action) {
            <a class="bouton bouton--lien" [routerLink]="action.page" [queryParams]="action.params">
              <trad [key]="action.texte ?? ''" />
            </a>
          }
        }
      </app-operation-timeline-step>
    }
  </app-operation-timeline-stepper>`,
  styles: `
    .titre {
      font-weight: 600;
    }
    app-ligne-etape.doux {
      display: block;
    }
  `,
})
export class ChronologieOperationComponent {
  readonly etapes = input.required<EtapeOperation[]>();
  /** What stands beside it already. */
  readonly offerte = input<Action>();
  readonly layout = input<'layout-row' | 'layout-column'>('layout-column');
}
