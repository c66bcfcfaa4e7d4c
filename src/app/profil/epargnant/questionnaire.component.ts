import { Component, DestroyRef, inject } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { QuestionnaireProvider } from '@app/shared/questionnaire/questionnaire.provider';

/** Stands around the questions: who leaves them leaves the attempt. */
@Component({
  selector: 'app-questionnaire',
  imports: [RouterOutlet],
  template: `<router-outlet />`,
  host: { style: 'display: contents' },
})
export class QuestionnaireComponent {
  constructor() {
    const { flux } = inject(QuestionnaireProvider);
    inject(DestroyRef).onDestroy(() => flux.recommencer());
  }
}
