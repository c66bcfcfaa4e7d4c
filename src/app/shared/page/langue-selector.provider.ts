import { inject, Injectable } from '@angular/core';
import { APP_PROVIDER } from '@app/core/app/app.model';
import { Store } from '@ngxs/store';
import { deviceStorage } from '@vek/common';
import { LexivoChangeLanguageAction, LexivoState } from '@vek/comp';
import { firstValueFrom } from 'rxjs';

@Injectable({ providedIn: 'root' })
export class LangueSelectorProvider {
  private readonly store = inject(Store);
  private readonly app = inject(APP_PROVIDER);

  available() {
    return this.store.select(LexivoState.available);
  }

  /** Keeps the choice on this device and speaks the new language, the page's title included. */
  async setStorageLangue(langue: string): Promise<void> {
    await firstValueFrom(this.store.dispatch(new LexivoChangeLanguageAction(langue)));
    await deviceStorage.set('langue', langue);
    this.app.setNavigationData(await firstValueFrom(this.app.getNavigationData()));
  }
}
