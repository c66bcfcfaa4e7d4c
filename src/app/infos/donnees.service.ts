import { computed, inject, Injectable } from '@angular/core';
import { ConfigState } from '@app/core/config';
import { IndividuRequest, IndividuState } from '@app/core/individu';
import { environment } from '@env';
import { Store } from '@ngxs/store';
import { API_CONFIG } from '@vek/calls';
import { of } from 'rxjs';
import { AppProvider } from '@app/core/app/app.provider';

/** Written into a `class`: shown, or hidden. */
export const classe = (isMontre: boolean) => (isMontre ? '' : 'd-none');

/** Values with which written pages are filled in. */
@Injectable({ providedIn: 'root' })
export class DonneesService {
  private readonly store = inject(Store);
  private readonly app = inject(AppProvider);
  private readonly api = inject(API_CONFIG);
  private readonly individu = this.store.selectSignal(IndividuState.individu);
  private readonly edition = this.store.selectSignal(ConfigState.edition);

  get isConnecte() {
    return this.app.isAuthenticated;
  }

  /** A visitor counts as a saver of what the edition keeps. */
  readonly familles = computed(() => {
    const individu = this.individu();
    const { isRetraite } = this.edition();
    const isPel = individu ? !!individu.estIndividuPER : isRetraite;
    const isVek = individu ? !!individu.estIndividuVEK : !isPel;
    return { isPel, isVek, isVekAndPel: isPel && isVek, isOnlyPel: isPel && !isVek };
  });
  /** Nobody knows what a saver keeps whose record could not be read. */
  readonly isInconnu = computed(() => this.isConnecte && !this.individu());

  readonly loadFamilles = () => (this.isConnecte ? this.store.dispatch(new IndividuRequest()) : of(undefined));

  get communes() {
    const config = this.store.selectSnapshot(ConfigState.config);
    return {
      kivBaseUrl: config?.kivBaseUrl ?? '',
      pathIcon: environment.path.icon,
      cleanBackEndUrl: this.api.url,
      hasCookies: !!this.store.selectSnapshot(ConfigState.analytics),
    };
  }
}
