import { inject, Injectable, Injector } from '@angular/core';
import { type MatSnackBarConfig, type MatSnackBarRef, type TextOnlySnackBar } from '@angular/material/snack-bar';
import { HttpCancelService } from '@vek/calls';
import { type ToastLink, type ToastLinkComponent } from './toast-link.component';

/** Short messages at the foot of the page. Their widget is loaded with the first one. */
@Injectable({ providedIn: 'root' })
export class ToastService {
  private readonly injector = inject(Injector);
  private readonly session = inject(HttpCancelService);

  /** Without a duration the message stays until the saver closes it. */
  async showSnackBar(
    message: string,
    action?: string,
    opts?: MatSnackBarConfig,
  ): Promise<MatSnackBarRef<TextOnlySnackBar>> {
    const { MatSnackBar } = await import('@angular/material/snack-bar');
    return this.injector
      .get(MatSnackBar)
      .open(message, action ?? (opts?.duration ? undefined : 'OK'), { duration: 0, ...opts });
  }

  /** Stays until the saver follows or closes it, or the session ends. */
  async showLink(
    message: string,
    lien: ToastLink['lien'],
    fermer: string,
  ): Promise<MatSnackBarRef<ToastLinkComponent>> {
    const [{ MatSnackBar }, { ToastLinkComponent }] = await Promise.all([
      import('@angular/material/snack-bar'),
      import('./toast-link.component'),
    ]);
    const toast = this.injector
      .get(MatSnackBar)
      .openFromComponent(ToastLinkComponent, { data: { message, lien, fermer } });
    const end = this.session.onSessionEnded().subscribe(() => toast.dismiss());
    toast.afterDismissed().subscribe(() => end.unsubscribe());
    return toast;
  }
}
