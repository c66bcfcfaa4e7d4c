import { type HttpErrorResponse } from '@angular/common/http';
import { Component, computed, DestroyRef, inject, input, type OnInit, signal } from '@angular/core';
import { Keyboard } from '@capacitor/keyboard';
import { IdentityService } from '@app/core/biometrie';
import { ConfigRequest, ConfigState } from '@app/core/config';
import { type Authentication, SecurityService } from '@app/core/security';
import { TradComponent } from '@app/shared/texte';
import { environment } from '@env';
import { Store } from '@ngxs/store';
import { firstValueFrom } from 'rxjs';
import { AppProvider } from '@app/core/app/app.provider';
import { ConnexionProvider } from '../connexion.provider';

/** Opens the session that the phone keeps, with the device's biometrics in place of the password. */
@Component({
  selector: 'app-biometric-unlock',
  imports: [TradComponent],
  template: `@if (offered()) {
    <button type="button" class="bouton bouton--clair" [disabled]="!identifiant()" (click)="unlock()">
      @if (identity.type() === 'touchid') {
        <img [src]="icon" alt="" width="24" height="24" />
      }
      <trad key="connexion#ui.page.connexion.biometrie" />
    </button>
  }`,
})
export class BiometricUnlockComponent implements OnInit {
  private readonly provider = inject(ConnexionProvider);
  private readonly app = inject(AppProvider);
  protected readonly identity = inject(IdentityService);
  private readonly security = inject(SecurityService);
  private readonly store = inject(Store);

  readonly identifiant = input.required<string>();
  /** Asks for the biometrics when the page opens. */
  readonly asks = input(true);

  protected readonly icon = `${environment.path.icon}touch.svg`;
  private readonly available = signal(false);
  /** The saver was asked, or has gone on without. */
  private isSettled = false;
  private isPending = false;
  /** The kept session belongs to one identifier, and goes when the back end refuses it. */
  protected readonly offered = computed(
    () => this.available() && !!this.identity.titulaire() && this.identity.titulaire() === this.identifiant(),
  );

  constructor() {
    inject(DestroyRef).onDestroy(() => (this.isSettled = true));
  }

  async ngOnInit() {
    await this.identity.ready();
    await firstValueFrom(this.store.dispatch(new ConfigRequest()));
    const [type] = await Promise.all([this.identity.getBiometricType(), this.identity.hasStoredSession()]);
    this.available.set(type !== 'none' && this.store.selectSnapshot(ConfigState.touchId));
    if (!this.available() || !this.identity.titulaire() || this.app.version() === 'perimee' || !this.asks()) return;
    // It may name another saver.
    await this.app.lien;
    await new Promise((resolve) => setTimeout(resolve, 500));
    if (this.isSettled) return;
    // Android refuses where no field has the focus.
    await Keyboard.hide().catch(() => undefined);
    // A link into the login pages, such as one to a new password, comes first.
    if (this.app.redirectUrl?.startsWith('/connexion')) await this.app.navigate([this.app.redirectUrl]);
    else if (this.offered()) await this.unlock();
  }

  protected async unlock() {
    this.isSettled = true;
    if (this.isPending) return;
    this.isPending = true;
    try {
      await this.identity.unlock();
      // Another identifier may have come meanwhile.
      if (!this.offered()) return;
      if (await this.identity.isLocked()) throw new Error('The vault stays locked');
      const session = await this.identity.restoreSession();
      // A changed finger empties the vault; one that failed when another saver logged in keeps the former one's session.
      if (!session || session.username !== this.identity.titulaire()) {
        await this.identity.oublier();
        return;
      }
      this.app.loading.set(true);
      const authentication = await this.authenticate(session.token);
      if (authentication) await this.provider.land(authentication, session.username);
    } catch (failure) {
      const isDuTelephone = (failure as HttpErrorResponse).status === undefined;
      const message = 'ui.biometrics.auth.failure';
      this.app.showSnackBar(isDuTelephone ? { message, opts: { duration: 10_000, isFait: true } } : {});
    } finally {
      this.isPending = false;
      this.app.loading.set(false);
    }
  }

  /** Only a refusal makes the kept token useless: a lost connection does not. */
  private async authenticate(token: string): Promise<Authentication | undefined> {
    const uuid = this.store.selectSnapshot(ConfigState.deviceInfo)?.uuid;
    try {
      return await firstValueFrom(this.security.authenticateWithBioToken(token, uuid));
    } catch (failure) {
      if (![401, 403].includes((failure as HttpErrorResponse).status)) throw failure;
      await this.identity.oublier('renew');
      return undefined;
    }
  }
}
