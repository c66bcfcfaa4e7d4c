import { inject, Injectable } from '@angular/core';
import { environment } from '@env';
import { LEXIVO_PROVIDER, LexivoSetLanguageAction } from '@vek/comp';
import { Store } from '@ngxs/store';
import { firstValueFrom } from 'rxjs';
import { AppState } from './app.state';

/** What every screen needs and no business domain owns. */
@Injectable()
export class AppProviderImpl {
  private readonly store = inject(Store);
  private readonly lexivo = inject(LEXIVO_PROVIDER);

  /** Base URL of the back end. */
  get url(): string {
    return this.store.selectSnapshot(AppState.baseUrl) || environment.backEndApiURI;
  }

  /** Starts the texts in the language of this device. */
  async initLexivo(): Promise<true> {
    const lng = await this.lexivo.initiI18NOptions();
    await firstValueFrom(this.store.dispatch(new LexivoSetLanguageAction(lng)));
    return true;
  }
}
