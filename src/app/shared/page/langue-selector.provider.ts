import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { deviceStorage } from '@vek/common';
import { LexivoProvider, LexivoState } from '@vek/texts';

@Injectable({ providedIn: 'root' })
export class LangueSelectorProvider {
  private readonly store = inject(Store);
  private readonly lexivo = inject(LexivoProvider);

  available() {
    return this.store.select(LexivoState.available);
  }

  /** Keeps the choice on this device and speaks the new language. */
  async setStorageLangue(langue: string): Promise<void> {
    await this.lexivo.changeLanguage(langue);
    await deviceStorage.set('langue', langue);
  }
}
