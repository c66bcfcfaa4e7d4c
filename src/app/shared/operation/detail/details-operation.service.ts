import { inject, Injectable } from '@angular/core';
import { Dialogs } from '../../dialog/dialogs';
import { type ModalOperationData } from './modal-operation.component';

/** The one way to show an operation in full, wherever it is named. */
@Injectable({ providedIn: 'root' })
export class DetailsOperation {
  private readonly dialogs = inject(Dialogs);

  /** Ends when the saver closes it. A second click opens nothing more. */
  async open(data: ModalOperationData): Promise<void> {
    await this.dialogs.open(
      import('./modal-operation.component').then((m) => m.ModalOperationComponent),
      {
        data,
        disableClose: true,
        isLibre: true,
        panelClass: ['mat-vek-dialog', 'mat-fullscreen-modal'],
      },
    );
  }
}
