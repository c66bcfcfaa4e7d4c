import { Component, inject, input } from '@angular/core';
import { type PageTag } from '@app/core/atinternet';
import { Dialogs } from '../dialog/dialogs';
import { ValidationDialogComponent } from '../dialog/validation-dialog.component';
import { TradComponent } from '../texte';
import { AppProvider } from '@app/core/app/app.provider';

/** The way out of an operation before its end. */
@Component({
  selector: 'app-abandon',
  imports: [TradComponent],
  template: `<button type="button" class="bouton bouton--lien" (click)="abandonner()">
    <trad key="ui.button.abandon" />
  </button>`,
})
export class AbandonComponent {
  private readonly app = inject(AppProvider);
  private readonly dialogs = inject(Dialogs);

  readonly url = input('/dashboard');
  /** The tag of the page that is left. */
  readonly tagInfo = input<PageTag | undefined>();

  protected async abandonner() {
    if (!(await this.dialogs.open<boolean>(ValidationDialogComponent))) return;
    const tag = this.tagInfo();
    if (tag) this.app.setTc_vars({ name: 'abandonner', chapter1: tag.chapter1, chapter2: tag.name, level2: 2 });
    await this.app.navigate([this.url() || '/dashboard']);
  }
}
