import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { map, type Observable, tap } from 'rxjs';
import { type SnackBar, ToastService } from '../app/toast.service';
import { ConfigState } from '../config';
import { ConfigProvider } from '../config/config.provider';
import { IndividuState } from '../individu/individu.state';
import { NavigationService } from '../app/navigation.service';
import { hasDroit } from './auth.model';
import { AuthState } from './auth.state';
import { SecurityService } from './security.service';

const OK: SnackBar = { action: 'OK', opts: { duration: 10_000 } };

/** Leads the saver to another site, logged in there by a token where that site may have one. */
@Injectable({ providedIn: 'root' })
export class HandOffService {
  private readonly securityService = inject(SecurityService);
  private readonly navigation = inject(NavigationService);
  private readonly store = inject(Store);
  private readonly toast = inject(ToastService);
  private readonly configProvider = inject(ConfigProvider);

  /** The sister saver site. An advisor arrives there with the session itself and the saver's name. */
  openKiv(route = '') {
    const { session } = this;
    const { kivBaseUrl } = this.config;
    if (!session) return this.navigation.navigateExternal(`${kivBaseUrl}#${route}`);
    const { agentCloneur, token } = session;
    const login = this.store.selectSnapshot(IndividuState.individu)?.login ?? session.login;
    const langue = this.store.selectSnapshot(LexivoState.activeLng);
    const address$ = this.securityService.getTempToken().pipe(
      map(({ generatedToken }): Record<string, string> =>
        agentCloneur
          ? { authToken: token, loginClone: login, callbackUrl: btoa(route) }
          : { authToken: generatedToken, callbackUrl: btoa(route), fromMobileApp: 'true', langue },
      ),
      map((params) => `${kivBaseUrl}#sso?${new URLSearchParams(params)}`),
    );
    this.open(address$, { message: 'ui.page.error.kiv', opts: { duration: 3000 } });
  }

  /**
   * A partner's page. Links come from delivered pages: one that leads to no known partner opens without a token, and so
   * does each one for an advisor who may not act there.
   */
  openPartner(address: string) {
    if (!hasDroit(this.session, 'individuOperation.valider') || !this.configProvider.isPartner(address))
      return this.navigation.navigateExternal(address);
    const codeLangue = this.store.selectSnapshot(LexivoState.languageCode);
    const address$ = this.securityService
      .getRolfinToken()
      .pipe(map(({ token }) => withParams(address, { codeLangue, token })));
    this.open(address$, { message: 'ui.page.error.rolfin', opts: { duration: 3000 } });
  }

  /** The shareholder portal of an employer. */
  openShareholderPortal(idEntr: string) {
    const { nerkUrl } = this.config;
    const address$ = this.securityService
      .getNerkToken(idEntr)
      .pipe(map(({ data }) => withParams(nerkUrl, { DATA: data })));
    this.open(address$, { message: 'ui.page.error.vantrel', ...OK });
  }

  openLinkedAccount(username: string) {
    const address$ = this.securityService.getTokenLinkedAccount(username).pipe(
      map(({ token }) => new URLSearchParams({ callbackUrl: btoa('/dashboard'), authToken: token })),
      map((params) => `https://${this.config.pelBqElsHost}/#/sso?${params}`),
    );
    this.open(address$, { message: 'ui.page.error.generic', ...OK });
  }

  /** Tokens travel encrypted or not at all. */
  private open(address$: Observable<string>, failure: SnackBar) {
    const secure$ = address$.pipe(
      tap((address) => {
        if (!address.startsWith('https://')) throw new Error('A token needs a secure address');
      }),
    );
    this.navigation.navigateExternalLater(secure$).subscribe({ error: () => this.toast.dire(failure) });
  }

  private get session() {
    return this.store.selectSnapshot(AuthState.authentication);
  }
  private get config() {
    return this.store.selectSnapshot(ConfigState.config)!;
  }
}

function withParams(address: string, params: Record<string, string>): string {
  const url = new URL(address);
  for (const [name, value] of Object.entries(params)) url.searchParams.set(name, value);
  return url.href;
}
