import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { deviceStorage } from '@vek/common';
import { LexivoProvider, LexivoState } from '@vek/texts';
import { firstValueFrom } from 'rxjs';
import { AppProvider } from '@app/core/app/app.provider';

@Injectable({ providedIn: 'root' })
export class LangueSelectorProvider {
  private readonly store = inject(Store);
  private readonly app = inject(AppProvider);
  private readonly lexivo = inject(LexivoProvider);

  available() {
    return this.store.select(LexivoState.available);
  }

  /** Keeps the choice on this device and speaks the new language, the page's title included. */
  async setStorageLangue(langue: string): Promise<void> {
    await this.lexivo.changeLanguage(langue);
    await deviceStorage.set('langue', langue);
    this.app.setNavigationData(await firstValueFrom(this.app.getNavigationData()));
  }
}
