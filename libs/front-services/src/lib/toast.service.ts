import { inject, Injectable, Injector } from '@angular/core';
import { type MatSnackBarConfig, type MatSnackBarRef, type TextOnlySnackBar } from '@angular/material/snack-bar';

/** Short messages at the foot of the page. Their widget is loaded with the first one. */
@Injectable({ providedIn: 'root' })
export class ToastService {
  private readonly injector = inject(Injector);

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
}
