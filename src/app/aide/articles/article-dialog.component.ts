/*
 * Shows one article in a dialog, with links to related ones. The signal `ref` says which article
 * is open: the resource fetches the content whenever it changes, and the effect moves the focus to
 * the title. A click on a related article sets `ref`, so reading goes on in the same dialog and no
 * trail of earlier articles is kept.
 */
import { AsyncPipe } from '@angular/common';
import { afterRenderEffect, Component, type ElementRef, inject, signal, viewChild } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { EgainService, type KbArticleRef } from '@app/core/aide/egain.service';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { LexivoDirective, TradComponent } from '@app/shared/texte';
import { EventSSODirective } from '@app/shared/texte/event-sso.directive';
import { SanitizeHtmlPipe } from '@app/shared/texte/sanitize-html.pipe';
import { VideosDirective } from '@app/shared/texte/videos.directive';
import { needed } from '@vek/calls';
import { map } from 'rxjs';
import { ContactsComponent } from '../contact/contacts.component';

/** An article of the knowledge base, those that go with it, and whom to ask for more. */
@Component({
  selector: 'app-article-dialog',
  imports: [
    AsyncPipe,
    AttenteComponent,
    SanitizeHtmlPipe,
    ContactsComponent,
    EventSSODirective,
    LexivoDirective,
    MatDialogModule,
    TradComponent,
    VideosDirective,
  ],
  template: `<ng-container *lexivo="'customer-service'">
    <h2 mat-dialog-title tabindex="-1" #titre>{{ ref().name }}</h2>
    <mat-dialog-content>
      @if (article.hasValue()) {
        @let html = article.value().content | sanitizeHtml | async;
        <div appEventSSO [appVideos]="html" [innerHTML]="html"></div>
        @let related = article.value().related;
        @if (related?.article?.length || related?.externalArticle?.length) {
          <h3><trad key="customer-service#component.customer-service.topics.related" /></h3>
          <ul class="liens">
            @for (autre of related?.article; track autre.id) {
              <li>
                <button type="button" class="bouton bouton--lien" (click)="ref.set(autre)">{{ autre.name }}</button>
              </li>
            }
            @for (autre of related?.externalArticle; track autre.url) {
              <li>
                <a class="bouton bouton--lien" target="_blank" rel="noreferrer" [href]="autre.url">{{ autre.name }}</a>
              </li>
            }
          </ul>
        }
      } @else {
        <app-attente [de]="article" erreur="ui.component.faq.erreur" />
      }
      <app-contacts />
    </mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--fort" mat-dialog-close><trad key="ui.button.close" /></button>
    </mat-dialog-actions>
  </ng-container>`,
  styles: `
    .liens .bouton {
      text-align: left;
    }
    h2 {
      outline: none;
    }
  `,
})
export class ArticleDialogComponent {
  private readonly egain = inject(EgainService);
  /**
   * Starts with the reference from the opener. The title is drawn from it, so the name is there
   * before the content has loaded.
   */
  protected readonly ref = signal(inject<KbArticleRef>(MAT_DIALOG_DATA));
  protected readonly article = rxResource({
    // A new `ref` cancels the request still running, so a slow earlier article can't replace the
    // later one.
    params: () => this.ref(),
    stream: ({ params }) => this.egain.getArticle(params).pipe(map((article) => needed(article ?? null))),
  });
  private readonly titre = viewChild<ElementRef<HTMLElement>>('titre');

  constructor() {
    // Each article is read from its title on.
    afterRenderEffect(() => {
      // Read for the dependency alone: the title element stays the same from one article to the
      // next, so without this line the effect would not run again.
      this.ref();
      // The title may not be rendered yet, hence the `?.`; the effect runs again once it is.
      this.titre()?.nativeElement.focus();
    });
  }
}
