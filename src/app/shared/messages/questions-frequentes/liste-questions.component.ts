/*
 * Lists the questions of a topic as folding panels and fetches an answer when its panel is opened.
 * A click on a summary only changes `ouverte`; the binding then opens the panel, and the toggle
 * event that follows calls `open`, which fills `reponses` or `echec`. From these two the template
 * picks the answer, an error with a retry button, or the spinner. The list is asked for anew when
 * the topic or the language changes.
 */
import { AsyncPipe } from '@angular/common';
import { Component, inject, input, linkedSignal, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { EgainService, type KbArticleRef } from '@app/core/aide/egain.service';
import { LexivoState } from '@vek/texts';
import { Store } from '@ngxs/store';
import { of } from 'rxjs';
import { AttenteComponent } from '../../page/attente.component';
import { TagDirective } from '../../page/tag.directive';
import { TradComponent, TranslatePipe } from '../../texte';
import { EventSSODirective } from '../../texte/event-sso.directive';
import { SanitizeHtmlPipe } from '../../texte/sanitize-html.pipe';
import { VideosDirective } from '../../texte/videos.directive';

/** The questions that savers ask most about a topic, each with its answer. */
@Component({
  selector: 'app-liste-questions',
  imports: [
    AsyncPipe,
    AttenteComponent,
    SanitizeHtmlPipe,
    EventSSODirective,
    TagDirective,
    TradComponent,
    TranslatePipe,
    VideosDirective,
  ],
  template: `
    @if (questions.hasValue()) {
      @for (question of questions.value(); track $index) {
        <details [open]="question === ouverte()" (toggle)="$any($event.target).open ? open(question) : undefined">
          <summary
            (click)="$event.preventDefault(); ouverte.set(question === ouverte() ? undefined : question)"
            [appAtTag]="{
              name: question.name,
              chapter1: 'pedagogie',
              chapter2: 'questions_frequentes',
              level2: '6',
              type: 'action',
            }"
          >
            {{ question.name }}
          </summary>
          @if (reponses()[question.id]; as reponse) {
            @let html = reponse | sanitizeHtml | async;
            <div appEventSSO [appVideos]="html" [innerHTML]="html"></div>
          } @else if (echec() === question.id) {
            <p class="message message--erreur" role="alert"><trad key="ui.component.faq.erreur" /></p>
            <button type="button" class="bouton bouton--lien" (click)="open(question)">
              <trad key="ui.button.reessayer" />
            </button>
          } @else {
            <span class="roue" role="progressbar" [attr.aria-label]="'ui.component.chargement' | translate"></span>
          }
        </details>
      } @empty {
        <p class="doux"><trad key="ui.component.faq.aucune" /></p>
      }
    } @else {
      <app-attente [de]="questions" erreur="ui.component.faq.erreur" [hauteur]="96" />
    }
  `,
  styleUrl: './questions-frequentes.component.css',
  styles: `
    details + details {
      border-top: 1px solid var(--trait);
    }
  `,
})
export class ListeQuestionsComponent {
  private readonly egain = inject(EgainService);
  private readonly langue = inject(Store).selectSignal(LexivoState.activeLng);

  /** A topic code, or several, joined by commas. */
  readonly type = input.required<string>();

  /**
   * Both inputs are read in `params`, so a change of either drops the request under way and starts
   * another. Without a portal the stream gives an empty list, which ends the wait and shows the
   * text for no questions.
   */
  protected readonly questions = rxResource({
    params: () => ({ type: this.type(), langue: this.langue() }),
    stream: ({ params }) => {
      const portail = this.egain.getPortail();
      return portail ? this.egain.getArticlesPopulaires(params.type, portail) : of([]);
    },
  });
  /** One at a time. */
  protected readonly ouverte = signal<KbArticleRef | undefined>(undefined);
  /**
   * Answers by question id. Only the language is the source: a new language empties the record,
   * while a new topic keeps what was already fetched.
   */
  protected readonly reponses = linkedSignal<string, Record<string, string>>({
    source: this.langue,
    computation: () => ({}),
  });
  /** The question whose answer did not come. */
  protected readonly echec = signal('');

  /**
   * Runs on the toggle of a panel that opens and on the retry button. Clearing `echec` first puts
   * the spinner back in place of the error while the answer is fetched again.
   */
  protected open(question: KbArticleRef) {
    this.echec.set('');
    // A panel that is closed and opened again stops here, as its answer is already held.
    if (this.reponses()[question.id]) return;
    // The answer is stored under the id of its own question, so one that comes late, when another
    // panel is open, still lands in the right place. An article that is missing or has empty
    // content counts as a failure, else the spinner would turn for ever.
    this.egain.getArticle(question).subscribe({
      next: (article) =>
        article?.content
          ? this.reponses.update((all) => ({ ...all, [question.id]: article.content }))
          : this.echec.set(question.id),
      error: () => this.echec.set(question.id),
    });
  }
}
