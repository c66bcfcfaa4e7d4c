import { Component, inject, InjectionToken, input } from '@angular/core';
import { enHaut } from '@app/core/app/page-quittee';
import { type PageTag } from '@app/core/atinternet';
import { type Operation } from '@app/core/operation';
import { Dialogs } from '../dialog/dialogs';
import { ABANDON, type Validation, ValidationDialogComponent } from '../dialog/validation-dialog.component';
import { TradComponent } from '../texte';
import { AppProvider } from '@app/core/app/app.provider';

/** The letter that is being answered: who leaves it reads what happens without an answer. An earlier one may be erased. */
export const LETTRE_OUVERTE = new InjectionToken<() => Operation | undefined>('LETTRE_OUVERTE');

/** The way out of an operation before its end. */
@Component({
  selector: 'app-abandon',
  imports: [TradComponent],
  template: `<button type="button" class="bouton bouton--lien" (click)="abandonner()">
    <trad [key]="texte()" />
  </button>`,
})
export class AbandonComponent {
  private readonly app = inject(AppProvider);
  private readonly dialogs = inject(Dialogs);
  private readonly lettre = inject(LETTRE_OUVERTE, { optional: true });

  readonly url = input('/dashboard');
  /** The key of its text, where it leads somewhere else. */
  readonly texte = input('ui.button.abandon');
  /** The tag of the page that is left. */
  readonly tagInfo = input<PageTag | undefined>();

  protected async abandonner() {
    const lettre = this.lettre?.();
    const data: Validation = lettre ? { ...ABANDON, text: 'ui.component.abandon.lettre', lettre } : ABANDON;
    if (!(await this.dialogs.open<boolean>(ValidationDialogComponent, { data }))) return;
    const tag = this.tagInfo();
    if (tag) this.app.setTc_vars({ name: 'abandonner', chapter1: tag.chapter1, chapter2: tag.name, level2: 2 });
    await this.app.navigate([this.url() || '/dashboard'], undefined, enHaut);
  }
}
