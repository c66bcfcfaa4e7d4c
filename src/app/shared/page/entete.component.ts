import { Component, computed, inject } from '@angular/core';
import { ConfigState } from '@app/core/config';
import { AuthState } from '@app/core/security';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { LangSelectorComponent } from './lang-selector.component';
import { LogoComponent } from './logo.component';

/** The header of pages without navigation: login, first steps, operations. */
@Component({
  selector: 'app-entete',
  imports: [LangSelectorComponent, LogoComponent],
  template: `<header class="barre">
    @if (config(); as config) {
      <app-logo
        class="logo"
        [tcc]="config.tcc"
        [labelTc]="config.labelTc"
        [hauteur]="token() ? 40 : edition().hauteurLogo"
      />
      @if (offersLanguages()) {
        <app-lang-selector />
      }
    }
  </header>`,
})
export class EnteteComponent {
  private readonly store = inject(Store);
  protected readonly config = this.store.selectSignal(ConfigState.config);
  protected readonly edition = this.store.selectSignal(ConfigState.edition);
  protected readonly token = this.store.selectSignal(AuthState.token);
  private readonly available = this.store.selectSignal(LexivoState.available);
  protected readonly offersLanguages = computed(
    () => !this.token() && this.available().length > 1 && this.edition().hasLangues,
  );
}
