import { NgTemplateOutlet } from '@angular/common';
import { Component, contentChildren, input } from '@angular/core';
import { IconeComponent } from '../../page/icone.component';
import { TradComponent } from '../../texte';
import { OperationTimelineStepComponent } from './operation-timeline-step.component';

/** The stages of an operation, in a row or one below the other. */
@Component({
  selector: 'app-operation-timeline-stepper',
  imports: [IconeComponent, NgTemplateOutlet, TradComponent],
  templateUrl: './operation-timeline-stepper.component.html',
  styleUrl: './operation-timeline-stepper.component.css',
})
export class OperationTimelineStepperComponent {
  readonly layout = input<'layout-row' | 'layout-column'>('layout-column');
  protected readonly steps = contentChildren(OperationTimelineStepComponent);

  protected etat(step: OperationTimelineStepComponent) {
    if (step.isEnAttente()) return 'en_attente';
    return step.active() ? 'atteinte' : 'a_venir';
  }
}
