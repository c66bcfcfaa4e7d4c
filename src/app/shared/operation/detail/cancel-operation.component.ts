import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  Injector,
  input,
  output,
  signal,
} from '@angular/core';
import { type Texte } from '@app/core/flux';
import { getDebit, getEffet, type Operation } from '@app/core/operation';
import { DROITS_EFFACER, getPageBulletin } from '@app/core/operation/lettres';
import { type RachatProgramme } from '@app/core/rachat';
import { type Droit } from '@app/core/security';
import { isJour } from '@app/core/utils/dates';
import { type VersementProgramme } from '@app/core/versement/versement.service';
import { Dialogs } from '../../dialog/dialogs';
import { CloneurPermDirective } from '../../page/cloneur-perm.directive';
import { TradComponent } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';
import { AnnulationService, getArret } from '../annulation.service';
import { RappelChoixComponent } from '../rappel-choix.component';

/** Takes a pending operation back, in two steps. */
@Component({
  selector: 'app-cancel-operation',
  imports: [CloneurPermDirective, FormatPipe, RappelChoixComponent, TradComponent],
  template: `@if (isEnRoute()) {
      <p role="status">
        <span class="roue" aria-hidden="true"></span> <trad key="journal#ui.page.journal.op.annulation" />
      </p>
    } @else if (isDemandee()) {
      <div class="question" tabindex="-1">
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
        <p><trad [key]="'journal#ui.page.journal.op.annop' + sorte()" /> {{ sorte() ? '' : suite() }}</p>
        @if (sorte()) {
          <app-rappel-choix [operation]="operation()" />
          <p>{{ suite() }}</p>
        } @else if (limite(); as date) {
          <p>
            <trad key="journal#ui.page.journal.op.annop_limite" [interpolation]="{ date: date | format: 'date' }" />
          </p>
        }
      </div>
      <button type="button" class="bouton bouton--clair" (click)="demander(false)">
        <trad key="ui.button.retour" />
      </button>
      <button type="button" class="bouton bouton--fort" (click)="confirm()">
        <trad [key]="'journal#ui.page.journal.op.confirmop' + sorte()" />
      </button>
    } @else {
      @if (sorte()) {
        <button type="button" class="bouton bouton--clair" [appCloneurPerm]="droits()" (click)="changer()">
          <trad key="journal#ui.page.journal.listop.changer" />
        </button>
      }
      <button type="button" class="bouton bouton--clair" [appCloneurPerm]="droits()" (click)="demander(true)">
        <trad [key]="'journal#ui.page.journal.listop.annulerop' + sorte()" />
      </button>
    }`,
  styles: `
    :host {
      display: grid;
      gap: var(--e3);
      justify-items: center;
      text-align: center;
    }
    .question {
      display: grid;
      gap: var(--e2);
    }
  `,
})
export class CancelOperationComponent {
  private readonly annulation = inject(AnnulationService);
  private readonly dialogs = inject(Dialogs);
  private readonly injector = inject(Injector);
  private readonly destroyRef = inject(DestroyRef);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly operation = input.required<Operation>();
  /** The regular payment that goes on: null where there is none, undefined as long as nobody knows. */
  readonly programme = input<VersementProgramme | null>();
  /** What the cancellation leaves to others. */
  readonly suites = input<readonly Texte[]>();
  /** The regular withdrawals that go on. */
  readonly reguliers = input<readonly RachatProgramme[]>();
  /** The cancellation has ended, and a message has told how. */
  readonly finie = output();
  /** The letter that was answered waits for another answer then. */
  protected readonly sorte = computed(() => (getPageBulletin(this.operation()) ? '_lettre' : ''));
  protected readonly droits = computed((): readonly Droit[] =>
    this.sorte() ? DROITS_EFFACER : ['individuOperation.valider'],
  );
  /** The amount that would leave the saver's account. */
  protected readonly debit = computed(() => getDebit(this.operation()));
  /** The last day to take it back, where it is known. */
  protected readonly limite = computed(() => {
    const { annulable: fin } = getEffet(this.operation());
    return isJour(fin) ? fin : undefined;
  });
  protected readonly suite = computed(() =>
    this.annulation.direSuite(this.operation(), this.programme(), this.suites()),
  );
  protected readonly isDemandee = signal(false);
  protected readonly isEnRoute = computed(() => this.annulation.isEnRoute(this.operation().idOpeInd));

  /** Its letter is open again afterwards. */
  protected async changer() {
    await this.dialogs.open(
      import('../bo-modifier.component').then((m) => m.BoModifierComponent),
      { data: { currentDetail: this.operation() } },
    );
  }

  /** The focus goes where the saver reads on. */
  protected demander(isDemandee: boolean) {
    this.isDemandee.set(isDemandee);
    afterNextRender(() => this.element.querySelector<HTMLElement>('.question, button')?.focus(), {
      injector: this.injector,
    });
  }

  protected async confirm() {
    this.isDemandee.set(false);
    await this.annulation.annuler(this.operation(), this.suite(), getArret(this.programme(), this.reguliers()));
    // It may have been closed meanwhile.
    if (!this.destroyRef.destroyed) this.finie.emit();
  }
}
