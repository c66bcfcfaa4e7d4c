import { Component, input, TemplateRef, viewChild } from '@angular/core';

/** A stage of an operation, with its texts inside. A stepper draws it. */
@Component({ selector: 'app-operation-timeline-step', template: '<ng-template><ng-content /></ng-template>' })
export class OperationTimelineStepComponent {
  /** The stage has been reached. */
  readonly active = input(false);
  readonly last = input(false);
  readonly isEnAttente = input(false);
  /** The stage waits for a price that the saver chose. */
  readonly indicateSeuil = input(false);
  readonly isSeuilValidated = input(false);

  readonly ngContent = viewChild.required(TemplateRef);
}
