import { Component, inject } from '@angular/core';
import { environment } from '@env';
import { Store } from '@ngxs/store';
import { LexivoToggleAction } from '@vek/texts';

/** Switches the debug mode of the texts. */
@Component({
  selector: 'I18nDebug',
  template: `<button type="button" class="bouton bouton--lien" aria-label="Lexivo" (click)="toggleI18nDebug()">
    <img [src]="icon" alt="" width="24" height="24" />
  </button>`,
  styles: `
    :host {
      position: fixed;
      bottom: var(--e2);
      left: var(--e2);
      z-index: 3;
    }
  `,
})
export class I18nDebuggerComponent {
  private readonly store = inject(Store);
  protected readonly icon = `${environment.path.icon}bug.svg`;

  protected toggleI18nDebug() {
    this.store.dispatch(new LexivoToggleAction());
  }
}
