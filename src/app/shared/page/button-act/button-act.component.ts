import { Component, computed, inject, input, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import { AppProvider } from '@app/core/app/app.provider';
import { getSsoClickTagInfo } from '@app/core/atinternet/tagging';
import { ConfigState } from '@app/core/config';
import { IndividuState } from '@app/core/individu';
import { HandOffService } from '@app/core/security';
import { Store } from '@ngxs/store';
import { LexivoDirective, TradComponent } from '../../texte';
import { DehorsDirective } from '../dehors.directive';
import { IconeComponent } from '../icone.component';
import { ActionsProvider } from './actions.provider';

/** The bar with what the saver can do next. */
@Component({
  selector: 'app-button-act',
  imports: [DehorsDirective, LexivoDirective, IconeComponent, RouterLink, TradComponent],
  templateUrl: './button-act.component.html',
  styleUrl: './button-act.component.css',
  host: {
    '(document:keydown.escape)': 'toggle.set(false)',
    '(focusin)': 'isAtteint.set($any($event.target).matches(":focus-visible"))',
    '(focusout)': 'isAtteint.set(false)',
  },
})
export class ButtonActComponent {
  private readonly app = inject(AppProvider);
  private readonly store = inject(Store);
  private readonly handOff = inject(HandOffService);
  protected readonly actions = inject(ActionsProvider);

  /** The page in sight has a strong button of its own. */
  readonly isDiscret = input(false);
  readonly toggle = signal(false);
  /** Somebody without a mouse is here. */
  protected readonly isAtteint = signal(false);
  /** Whatever the page shows meanwhile, it stays. */
  readonly isTenu = computed(() => this.toggle() || this.isAtteint());

  private readonly environment = this.store.selectSignal(ConfigState.environment);
  private readonly isMono83 = this.store.selectSignal(IndividuState.isMono83);
  /** Ways into the sister site for those who test; never in production. */
  protected readonly internal = computed(() => {
    if ([undefined, 'prd'].includes(this.environment()?.toLowerCase())) return [];
    return [
      { label: 'Arbitrage', route: this.isMono83() ? 'arbitrage-pel/accueil' : 'arbitrage/accueil' },
      { label: 'Transfert', route: 'transfert/accueil' },
    ];
  });

  protected doToggle() {
    this.toggle.update((isOpen) => !isOpen);
    if (this.toggle()) this.app.setTc_vars({ name: 'affichage_menu', chapter1: '', level2: 2 });
  }

  protected openKiv(route: string) {
    this.toggle.set(false);
    this.handOff.openKiv(route);
    this.app.tag.click({ ...getSsoClickTagInfo(route), chapter1: '' });
  }
}
