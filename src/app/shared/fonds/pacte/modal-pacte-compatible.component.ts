import { Component, computed, input, output, signal } from '@angular/core';
import { type Dispositif } from '@app/core/dispositifs';
import { TradComponent } from '../../texte';
import { getNoticePacte } from './notice';

/** What the PACTE law changes for payments into some plans. The saver accepts it before going on. */
@Component({
  selector: 'app-modal-pacte-compatible',
  imports: [TradComponent],
  template: `<form class="formulaire" (submit)="accept($event)">
    <ul class="lignes">
      @for (plan of plans(); track $index) {
        <li>
          <span>
            <strong>{{ plan.libelle }}</strong>
            @if (plan.notice) {
              <br /><trad [key]="'ui.component.pacte.' + plan.notice" />
            }
          </span>
        </li>
      }
    </ul>
    <label class="case">
      <input type="checkbox" [checked]="accord()" (change)="accord.set($any($event.target).checked)" />
      <trad key="ui.component.pacte.accord" />
    </label>
    <button class="bouton bouton--fort" [disabled]="!accord()"><trad key="ui.button.continuer" /></button>
    @if (displayBackButton()) {
      <button type="button" class="bouton bouton--clair" (click)="back.emit()">
        <trad key="ui.button.precedent" />
      </button>
    }
  </form>`,
})
export class ModalPacteCompatibleComponent {
  readonly listDispos = input.required<readonly Dispositif[]>();
  /** The saver's choice of deductible payments into an article-83 contract: "O" or "N". */
  readonly switchDeductibleART83 = input<string>();
  readonly displayBackButton = input(false);
  readonly acceptAlerte = output();
  readonly back = output();

  protected readonly accord = signal(false);
  protected readonly plans = computed(() =>
    this.listDispos().map((plan) => ({
      libelle: plan.libelleDispositifMetier,
      notice: getNoticePacte(plan, this.switchDeductibleART83()),
    })),
  );

  protected accept(event: Event) {
    event.preventDefault();
    if (this.accord()) this.acceptAlerte.emit();
  }
}
