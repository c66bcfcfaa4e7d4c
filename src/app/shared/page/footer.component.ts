import { Component, inject } from '@angular/core';
import { ConfigState } from '@app/core/config';
import { environment } from '@env';
import { Store } from '@ngxs/store';

/** Versions of the build and of the back end, for whoever asks for help. */
@Component({
  selector: 'app-footer',
  template: `@if (config(); as config) {
    <footer class="petit doux centre">
      {{ config.labelTc }} {{ config.appVersion }} · {{ config.environment }} · {{ tag }} · {{ config.versionQuor }}
    </footer>
  }`,
})
export class FooterComponent {
  protected readonly config = inject(Store).selectSignal(ConfigState.config);
  protected readonly tag = environment.tag;
}
