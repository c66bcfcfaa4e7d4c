import { inject, Injectable, Injector } from '@angular/core';
import { type MatSnackBarConfig, type MatSnackBarRef, type TextOnlySnackBar } from '@angular/material/snack-bar';
import { NavigationEnd, NavigationStart, Router } from '@angular/router';
import { HttpCancelService } from '@vek/calls';
import { LexivoProvider } from '@vek/texts';
import { type ToastLink, type ToastLinkComponent } from './toast-link.component';

interface ToastConfig extends MatSnackBarConfig {
  /** The message only says what is done: it leaves when the saver opens another page. */
  isFait?: boolean;
  /** The message tells what became of an order, or of its answers: only what is sent next closes it. */
  isSort?: boolean;
}

export interface SnackBar {
  /** A translation key, or a text in the saver's language. Without one, that something went wrong. */
  message?: string;
  action?: string;
  /** A duration of 0 keeps the message until it is dismissed. */
  opts?: ToastConfig;
}

/** Nobody has read a message sooner: the page that opens then was on its way. */
const COUP_D_OEIL = 1000;

const getChemin = (url: string) => url.split('?')[0];

/** Short messages at the foot of the page. Their widget is loaded with the first one. */
@Injectable({ providedIn: 'root' })
export class ToastService {
  private readonly injector = inject(Injector);
  private readonly router = inject(Router);
  private readonly session = inject(HttpCancelService);
  /** The last message that says more than what is done. */
  private echec?: MatSnackBarRef<unknown>;
  private isSort = false;

  charger() {
    return Promise.all([import('@angular/material/snack-bar'), import('./toast-link.component')]);
  }

  dire({ message = 'ui.page.error.generic', action, opts }: SnackBar = {}) {
    void this.showSnackBar(this.injector.get(LexivoProvider).translateText(message), action, opts);
  }

  /** Without a duration the message stays until the saver closes it. */
  async showSnackBar(
    message: string,
    action?: string,
    { isFait, isSort = false, ...opts }: ToastConfig = {},
  ): Promise<MatSnackBarRef<TextOnlySnackBar>> {
    const { MatSnackBar } = await import('@angular/material/snack-bar');
    const toast = this.injector
      .get(MatSnackBar)
      .open(message, action ?? (opts.duration ? undefined : 'OK'), { duration: 0, ...opts });
    if (isFait) this.fermerAvecPage(toast);
    else [this.echec, this.isSort] = [toast, isSort];
    return toast;
  }

  /** For who tries again, or sends something else, which a former failure would deny. */
  oublierEchec(isEnvoi = false) {
    if (isEnvoi || !this.isSort) this.echec?.dismiss();
  }

  /** Who is being led to the next page meanwhile reads it there. */
  fermerAvecPage(toast: MatSnackBarRef<unknown>) {
    const vu = Date.now() + COUP_D_OEIL;
    let page = getChemin(this.router.url);
    let isSuite = true;
    const pages = this.router.events.subscribe((event) => {
      if (event instanceof NavigationStart) isSuite = Date.now() < vu;
      if (!(event instanceof NavigationEnd)) return;
      const ouverte = getChemin(event.urlAfterRedirects);
      if (ouverte !== page && !isSuite) toast.dismiss();
      page = ouverte;
    });
    toast.afterDismissed().subscribe(() => pages.unsubscribe());
  }

  /** Stays until the saver follows or closes it, or the session ends. */
  async showLink(
    message: string,
    lien: ToastLink['lien'],
    fermer: string,
  ): Promise<MatSnackBarRef<ToastLinkComponent>> {
    const [{ MatSnackBar }, { ToastLinkComponent }] = await this.charger();
    const toast = this.injector
      .get(MatSnackBar)
      .openFromComponent(ToastLinkComponent, { data: { message, lien, fermer } });
    const end = this.session.onSessionEnded().subscribe(() => toast.dismiss());
    toast.afterDismissed().subscribe(() => end.unsubscribe());
    return toast;
  }
}
