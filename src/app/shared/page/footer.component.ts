import { Component } from '@angular/core';
import { environment } from '@env';
import { TradComponent } from '../texte';

/** The version of the application, for whoever asks for help. */
@Component({
  selector: 'app-footer',
  imports: [TradComponent],
  template: `<footer class="petit doux centre">
    <trad key="ui.component.footer.version" [interpolation]="{ version }" />
  </footer>`,
})
export class FooterComponent {
  protected readonly version = environment.appVersion;
}
