import { Component, computed, inject, input, output, signal } from '@angular/core';
import { getEffet, type Operation } from '@app/core/operation';
import { getPageBulletin } from '@app/core/operation/bulletin.model';
import { CloneurPermDirective } from '../../page/cloneur-perm.directive';
import { TradComponent } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';
import { AnnulationService } from '../annulation.service';

/** Takes a pending operation back, in two steps. */
@Component({
  selector: 'app-cancel-operation',
  imports: [CloneurPermDirective, FormatPipe, TradComponent],
  template: `@if (isEnRoute()) {
      <p role="status">
        <span class="roue" aria-hidden="true"></span> <trad key="journal#ui.page.journal.op.annulation" />
      </p>
    } @else if (isDemandee()) {
      @if (debit(); as montant) {
        <p>
          <strong>
            <trad
              key="journal#ui.page.journal.op.annop_debit"
              [interpolation]="{ montant: montant | format: 'amount' }"
            />
          </strong>
        </p>
      }
      <p><trad [key]="'journal#ui.page.journal.op.annop' + sorte()" /></p>
      <button type="button" class="bouton bouton--clair" (click)="isDemandee.set(false)">
        <trad key="ui.button.retour" />
      </button>
      <button type="button" class="bouton bouton--fort" (click)="confirm()">
        <trad [key]="'journal#ui.page.journal.op.confirmop' + sorte()" />
      </button>
    } @else {
      <button
        #droit="cloneurPerm"
        type="button"
        class="bouton bouton--clair"
        [appCloneurPerm]="[sorte() ? 'bulletinOptions.modifier' : 'individuOperation.valider']"
        (click)="isDemandee.set(true)"
      >
        <trad [key]="'journal#ui.page.journal.listop.annulerop' + sorte()" />
      </button>
      @if (droit.unAuthorized()) {
        <p class="doux petit"><trad [key]="'journal#ui.page.journal.op.conseiller' + sorte()" /></p>
      }
    }`,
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
  /** The cancellation has ended, and a message has told how. */
  readonly finie = output();
  /** The letter that was answered waits for another answer then. */
  protected readonly sorte = computed(() => (getPageBulletin(this.operation()) ? '_lettre' : ''));
  /** The amount that would leave the saver's account. */
  protected readonly debit = computed(() => {
    const { depart } = getEffet(this.operation());
    return depart?.type === 'prelevement' ? depart.montant : 0;
  });
  protected readonly isDemandee = signal(false);
  protected readonly isEnRoute = computed(() => this.annulation.isEnRoute(this.operation().idOpeInd));

  protected async confirm() {
    this.isDemandee.set(false);
    await this.annulation.annuler(this.operation());
    this.finie.emit();
  }
}
