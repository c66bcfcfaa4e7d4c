import { Component, inject, input, output, signal } from '@angular/core';
import { type Operation } from '@app/core/operation';
import { LexivoComponent, TradComponent } from '../../texte';
import { AnnulationService } from '../annulation.service';

/** Takes a pending operation back, in two steps. */
@Component({
  selector: 'app-cancel-operation',
  imports: [LexivoComponent, TradComponent],
  template: `<lexivo ns="journal"
    ><ng-template>
      @if (showconfirmation()) {
        <p><trad key="journal#ui.page.journal.op.annop" /></p>
        <button type="button" class="bouton bouton--fort" (click)="confirm()">
          <trad key="journal#ui.page.journal.op.confirmop" />
        </button>
        <button type="button" class="bouton bouton--clair" (click)="showconfirmation.set(false)">
          <trad key="ui.button.abandon" />
        </button>
      } @else {
        <button type="button" class="bouton bouton--clair" (click)="showconfirmation.set(true)">
          <trad key="journal#ui.page.journal.listop.annulerop" />
        </button>
      }</ng-template
  ></lexivo>`,
  styles: `
    :host {
      display: grid;
      gap: var(--e3);
      justify-items: center;
      text-align: center;
    }
  `,
})
export class CancelOperationComponent {
  private readonly annulation = inject(AnnulationService);

  readonly operation = input.required<Operation>();
  /** The cancellation has left: its outcome is told as a message. */
  readonly partie = output();
  protected readonly showconfirmation = signal(false);

  protected confirm() {
    this.showconfirmation.set(false);
    this.annulation.annuler(this.operation());
    this.partie.emit();
  }
}
