import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { getTempsRestant } from '@app/core/security/activite';
import { TradComponent } from '@app/shared/texte';

export interface KeepAliveResult {
  disconnect: boolean;
}

/** Counts down to the end of the session, which the saver can put off. */
@Component({
  selector: 'app-keep-alive-modal',
  imports: [MatDialogModule, TradComponent],
  template: `
    <h2 mat-dialog-title><trad key="ui.component.keep_alive.title" /></h2>
    <mat-dialog-content id="temps-restant"
      ><trad key="ui.component.keep_alive.text" [interpolation]="time()"
    /></mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--clair" (click)="close(true)">
        <trad key="ui.component.keep_alive.leave" />
      </button>
      <button type="button" class="bouton bouton--fort" cdkFocusInitial (click)="close(false)">
        <trad key="ui.component.keep_alive.stay" />
      </button>
    </mat-dialog-actions>
  `,
})
export class KeepAliveModalComponent {
  private readonly dialog = inject<MatDialogRef<KeepAliveModalComponent, KeepAliveResult>>(MatDialogRef);
  private readonly seconds = signal(this.secondsLeft);

  protected readonly time = computed(() => ({
    minutes: Math.floor(this.seconds() / 60),
    secondes: String(this.seconds() % 60).padStart(2, '0'),
  }));

  constructor() {
    const timer = setInterval(() => {
      this.seconds.set(this.secondsLeft);
      if (!this.secondsLeft) this.close(true);
    }, 1000);
    inject(DestroyRef).onDestroy(() => clearInterval(timer));
  }

  /** Too late is too late, also for a button pressed on a phone that just woke up. */
  close(disconnect: boolean) {
    this.dialog.close({ disconnect: disconnect || !this.secondsLeft });
  }

  private get secondsLeft() {
    return Math.max(0, Math.ceil(getTempsRestant()));
  }
}
