import { Component, computed, inject, input } from '@angular/core';
import { IndividuState } from '@app/core/individu/individu.state';
import { AuthState } from '@app/core/security';
import { Store } from '@ngxs/store';
import { TradComponent } from '../texte';

/** For whom an advisor acts. Savers see nothing of it. */
@Component({
  selector: 'app-pour-epargnant',
  imports: [TradComponent],
  template: `@if (epargnant(); as epargnant) {
    <trad key="ui.component.conseiller.pour" [interpolation]="epargnant" />
    @if (isCode()) {
      <br /><trad key="ui.component.conseiller.code" />
    }
  }`,
  styles: `
    :host {
      display: block;
    }
    :host(:empty) {
      display: none;
    }
  `,
})
export class PourEpargnantComponent {
  /** The saver was sent a code. */
  readonly isCode = input(false);
  private readonly store = inject(Store);
  private readonly isConseiller = this.store.selectSignal(AuthState.isAgentCloneur);
  private readonly individu = this.store.selectSignal(IndividuState.individu);
  protected readonly epargnant = computed(() => {
    const individu = this.individu();
    if (!individu || !this.isConseiller()) return undefined;
    const { prenom, nom, login } = individu;
    return { prenom, nom, login };
  });
}
