import { Component, computed, inject } from '@angular/core';
import { LangSelectorComponent } from '@app/shared/lang-selector/lang-selector.component';
import { LogoComponent } from '@app/shared/logo/logo.component';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/comp';
import { CONNEXION_PROVIDER } from '../connexion.provider';

const WITH_LANGUAGES = ['pel', 'kor', 'vam'];

@Component({
  selector: 'app-connexion-header',
  imports: [LangSelectorComponent, LogoComponent],
  template: `<header class="barre">
    @if (config(); as config) {
      <app-logo class="logo" [tcc]="config.tcc" [labelTc]="config.labelTc" />
      @if (offersLanguages()) {
        <app-lang-selector />
      }
    }
  </header>`,
})
export class ConnexionHeaderComponent {
  protected readonly config = inject(CONNEXION_PROVIDER).configuration;
  private readonly available = inject(Store).selectSignal(LexivoState.available);
  protected readonly offersLanguages = computed(
    () => this.available().length > 1 && WITH_LANGUAGES.includes(this.config()?.tcc ?? ''),
  );
}
