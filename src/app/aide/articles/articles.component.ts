/*
 * Lists articles as buttons and opens the clicked one in a dialog, whose code is imported at the
 * click. The reference goes along as the dialog's data.
 */
import { Component, inject, input } from '@angular/core';
import { type KbArticleRef } from '@app/core/aide/egain.service';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { IconeComponent } from '@app/shared/page/icone.component';

/** Articles by their names; each opens. */
@Component({
  selector: 'app-articles',
  imports: [IconeComponent],
  template: `
    <ul class="entrees">
      @for (article of articles(); track $index) {
        <li>
          <button type="button" (click)="open(article)">
            <span>{{ article.name }}</span><app-icone nom="arrow_simple_next.svg" />
          </button>
        </li>
      }
    </ul>
  `,
  host: { style: 'display: block' },
})
export class ArticlesComponent {
  private readonly dialogs = inject(Dialogs);

  /**
   * The same article may appear twice: the template tracks by position, not by id.
   */
  readonly articles = input.required<readonly KbArticleRef[]>();

  protected open(data: KbArticleRef) {
    // Not awaited here: `Dialogs` is given the promise of the component.
    const dialog = import('./article-dialog.component').then((m) => m.ArticleDialogComponent);
    this.dialogs.open(dialog, {
      panelClass: ['mat-vek-dialog', 'mat-fullscreen-modal'],
      autoFocus: 'first-heading',
      data,
    });
  }
}
