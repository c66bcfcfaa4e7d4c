import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { environment } from '@env';
import { Store } from '@ngxs/store';
import { type LexivoConfig } from '@vek/comp';
import { type ApiConfig } from '@vek/services';
import { AppState } from './core/app/app.state';

/** Where the texts come from. */
export class MyLexivoFactory implements LexivoConfig {
  get web() {
    return environment.name === 'web';
  }
  get backEndApiURI() {
    return this.web ? '.' : sessionStorage.getItem('backEndApiURI') || environment.backEndApiURI;
  }
  get production() {
    return environment.production;
  }
  get basicAuth() {
    return environment.basicAuth;
  }
}

/** Where every call goes: the base URL may change at a login. */
@Injectable()
export class BackEndConfig implements ApiConfig {
  private readonly store = inject(Store);
  readonly web = !Capacitor.isNativePlatform();

  get url() {
    return this.store.selectSnapshot(AppState.baseUrl) || environment.backEndApiURI;
  }
}
