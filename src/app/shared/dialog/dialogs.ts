import { type ComponentType } from '@angular/cdk/portal';
import { inject, Injectable, Injector, type TemplateRef } from '@angular/core';
import { type MatDialog, type MatDialogConfig } from '@angular/material/dialog';
import { firstValueFrom } from 'rxjs';

/** The one way to open a dialog. The widget is loaded with the first one; a navigation closes it. */
@Injectable({ providedIn: 'root' })
export class Dialogs {
  private readonly injector = inject(Injector);
  private widgetLoaded?: MatDialog;

  /** Ends when the dialog closes, with what it answers. */
  async open<Result = unknown, Data = unknown>(
    content: ComponentType<unknown> | TemplateRef<unknown>,
    config?: MatDialogConfig<Data>,
  ): Promise<Result | undefined> {
    const dialogs = await this.widget();
    const dialog = dialogs.open<unknown, Data, Result>(content, { panelClass: 'mat-vek-dialog', ...config });
    return firstValueFrom(dialog.afterClosed());
  }

  /** Slides a panel up from the foot of the screen. */
  async openSheet<Data>(content: ComponentType<unknown>, data: Data) {
    const { MatBottomSheet } = await import('@angular/material/bottom-sheet');
    this.injector.get(MatBottomSheet).open(content, { data });
  }

  closeAll() {
    this.widgetLoaded?.closeAll();
  }

  private async widget() {
    if (!this.widgetLoaded) {
      const { MatDialog } = await import('@angular/material/dialog');
      this.widgetLoaded = this.injector.get(MatDialog);
    }
    return this.widgetLoaded;
  }
}
