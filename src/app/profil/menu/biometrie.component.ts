import { ToastService } from '@app/core/app/toast.service';
import { Component, inject, signal } from '@angular/core';
import { IdentityService } from '@app/core/biometrie';
import { ConfigState } from '@app/core/config';
import { AppareilService } from '@app/core/individu';
import { AuthState } from '@app/core/security';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { finalize } from 'rxjs';

/** Opening the account with a finger or a face, where the phone can: the switch shows what the phone keeps. */
@Component({
  selector: 'app-biometrie',
  imports: [TradComponent],
  template: `
    @if (type(); as type) {
      <label class="case">
        <input type="checkbox" role="switch" [checked]="isActive()" [disabled]="pending()" (click)="toggle($event)" />
        <span><trad [key]="'profil#ui.page.profil.main_page.' + type + '.label'" /></span>
        @if (pending()) {
          <span class="roue" aria-hidden="true"></span>
        }
      </label>
    }
  `,
})
export class BiometrieComponent {
  private readonly store = inject(Store);
  private readonly identity = inject(IdentityService);
  private readonly toast = inject(ToastService);
  private readonly appareil = inject(AppareilService);

  /** Empty where nothing can be offered. */
  protected readonly type = signal('');
  protected readonly isActive = this.identity.isSessionStored;
  protected readonly pending = signal(false);

  constructor() {
    this.load();
  }

  private async load() {
    // The advisor's phone would open the account as the saver.
    if (this.store.selectSnapshot(AuthState.isAgentCloneur)) return;
    await this.identity.ready();
    if (!this.store.selectSnapshot(ConfigState.touchId) || !(await this.identity.isBiometricsAvailable())) return;
    await this.identity.hasStoredSession();
    this.type.set(await this.identity.getBiometricType());
  }

  protected toggle(event: Event) {
    event.preventDefault();
    if (this.pending()) return;
    this.pending.set(true);
    this.appareil
      .setBiometrics(!this.isActive())
      .pipe(finalize(() => this.pending.set(false)))
      .subscribe({ error: () => this.toast.dire() });
  }
}
