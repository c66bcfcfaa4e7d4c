import { inject, Injectable } from '@angular/core';
import { Dialogs } from '../../dialog/dialogs';
import { type ModalOperationData } from './modal-operation.component';

/** The one way to show an operation in full, wherever it is named. */
@Injectable({ providedIn: 'root' })
export class DetailsOperation {
  private readonly dialogs = inject(Dialogs);
  private readonly ouvertes = new Set<string>();

  /** Ends when the saver closes it. A second click opens nothing more. */
  async open(data: ModalOperationData): Promise<void> {
    const { operation, per } = data;
    const id = per?.referenceOperation ?? (typeof operation === 'string' ? operation : operation?.idOpeInd) ?? '';
    if (this.ouvertes.has(id)) return;
    this.ouvertes.add(id);
    try {
      const { ModalOperationComponent } = await import('./modal-operation.component');
      await this.dialogs.open(ModalOperationComponent, {
        data,
        disableClose: true,
        panelClass: ['mat-vek-dialog', 'mat-fullscreen-modal'],
      });
    } finally {
      this.ouvertes.delete(id);
    }
  }
}
