import { Component, inject } from '@angular/core';
import { ConfigState } from '@app/core/config';
import { environment } from '@env';
import { Store } from '@ngxs/store';
import { TradComponent } from '../texte';

/** The versions of the application and of the back end, for whoever asks for help. */
@Component({
  selector: 'app-footer',
  imports: [TradComponent],
  template: `<footer class="petit doux centre">
    <trad key="ui.component.footer.version" [interpolation]="{ version }" />
    @if (config()?.versionQuor; as version) {
      <br /><trad key="ui.component.footer.serveur" [interpolation]="{ version }" />
    }
  </footer>`,
})
export class FooterComponent {
  protected readonly version = `${environment.appVersion} (${environment.tag})`;
  protected readonly config = inject(Store).selectSignal(ConfigState.config);
}
