import { Component, inject, signal } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { Store } from '@ngxs/store';
import { APP_PROVIDER } from './app.model';
import { ConfigDeviceInfoRequest, ConfigRequest } from './core/config';

@Component({
  selector: 'app-root',
  imports: [RouterOutlet],
  template: `@if (lexivoIsOk()) {
    <router-outlet />
  }`,
})
export class AppComponent {
  private readonly app = inject(APP_PROVIDER);
  private readonly store = inject(Store);
  protected readonly lexivoIsOk = signal(false);

  constructor() {
    this.app.initLexivo().then(() => this.lexivoIsOk.set(true));
    this.store.dispatch([new ConfigDeviceInfoRequest(), new ConfigRequest()]);
  }
}
