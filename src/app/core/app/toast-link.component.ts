import { Component, inject } from '@angular/core';
import { MAT_SNACK_BAR_DATA, MatSnackBarModule, MatSnackBarRef } from '@angular/material/snack-bar';

export interface ToastLink {
  message: string;
  lien: { texte: string; open: () => unknown };
  fermer: string;
}

/** A message with a way to what it speaks of, and one to close it. */
@Component({
  selector: 'vek-toast-link',
  imports: [MatSnackBarModule],
  template: `<span matSnackBarLabel>{{ data.message }}</span>
    <span matSnackBarActions>
      <button type="button" class="bouton bouton--lien" matSnackBarAction (click)="open()">
        {{ data.lien.texte }}
      </button>
      <button type="button" class="bouton bouton--lien" matSnackBarAction (click)="toast.dismiss()">
        {{ data.fermer }}
      </button>
    </span>`,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
    }
    [matSnackBarActions] {
      margin-left: auto;
    }
    .bouton {
      padding: 0 var(--e4);
      color: inherit;
    }
  `,
})
export class ToastLinkComponent {
  protected readonly data = inject<ToastLink>(MAT_SNACK_BAR_DATA);
  protected readonly toast = inject(MatSnackBarRef);

  protected open() {
    this.toast.dismiss();
    this.data.lien.open();
  }
}
