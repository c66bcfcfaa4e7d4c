import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { type Interpolation, LEXIVO_PROVIDER } from '@vek/comp';

export interface KeepAliveResult {
  disconnect: boolean;
}

/** Counts down to the end of the session, which the saver can put off. */
@Component({
  selector: 'app-keep-alive-modal',
  imports: [MatDialogModule],
  template: `
    <h2 mat-dialog-title>{{ text('title') }}</h2>
    <mat-dialog-content>{{ sentence() }}</mat-dialog-content>
    <mat-dialog-actions align="end">
      <button type="button" class="bouton bouton--clair" (click)="close(true)">{{ text('leave') }}</button>
      <button type="button" class="bouton bouton--fort" cdkFocusInitial (click)="close(false)">
        {{ text('stay') }}
      </button>
    </mat-dialog-actions>
  `,
  styles: `
    mat-dialog-actions {
      gap: var(--e2);
    }
  `,
})
export class KeepAliveModalComponent {
  private readonly lexivo = inject(LEXIVO_PROVIDER);
  private readonly dialog = inject<MatDialogRef<KeepAliveModalComponent, KeepAliveResult>>(MatDialogRef);
  private readonly end = Date.now() + inject<{ timeToLive: number }>(MAT_DIALOG_DATA).timeToLive * 1000;
  private readonly seconds = signal(this.secondsLeft);

  protected readonly sentence = computed(() =>
    this.text('text', {
      minutes: Math.floor(this.seconds() / 60),
      secondes: String(this.seconds() % 60).padStart(2, '0'),
    }),
  );

  constructor() {
    const timer = setInterval(() => {
      this.seconds.set(this.secondsLeft);
      if (!this.secondsLeft) this.close(true);
    }, 1000);
    inject(DestroyRef).onDestroy(() => clearInterval(timer));
  }

  /** Too late is too late, also for a button pressed on a phone that just woke up. */
  protected close(disconnect: boolean) {
    this.dialog.close({ disconnect: disconnect || !this.secondsLeft });
  }

  protected text(key: string, values?: Interpolation) {
    return this.lexivo.translateKey(`ui.component.keep_alive.${key}`, values);
  }

  private get secondsLeft() {
    return Math.max(0, Math.ceil((this.end - Date.now()) / 1000));
  }
}
