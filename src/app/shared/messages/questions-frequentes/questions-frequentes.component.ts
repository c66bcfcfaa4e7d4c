import { AsyncPipe } from '@angular/common';
import {
  Component,
  computed,
  effect,
  type ElementRef,
  inject,
  input,
  linkedSignal,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { ConfigState } from '@app/core/config';
import { EgainService, type KbArticleRef } from '@app/core/egain/egain.service';
import { LexivoState } from '@vek/comp';
import { Store } from '@ngxs/store';
import { EventSSODirective } from '../../texte/event-sso.directive';
import { TagDirective } from '../../page/tag.directive';
import { TradComponent } from '../../texte';
import { BypassSanitizeHtmlPipe } from '../../texte/sanitize-html.pipe';

/** The questions that savers ask most about a topic. */
@Component({
  selector: 'app-questions-frequentes',
  imports: [AsyncPipe, BypassSanitizeHtmlPipe, EventSSODirective, TagDirective, TradComponent],
  templateUrl: './questions-frequentes.component.html',
  styleUrl: './questions-frequentes.component.css',
})
export class QuestionsFrequentesComponent {
  private readonly egain = inject(EgainService);
  private readonly store = inject(Store);
  private readonly portails = this.store.selectSignal(ConfigState.idKb);
  private readonly langue = this.store.selectSignal(LexivoState.activeLng);
  /** Without a portal for the language nothing is asked for, or shown. */
  protected readonly portail = computed(() =>
    this.egain.hasArticles ? this.portails()[this.langue()]?.at(0) : undefined,
  );

  /** Topic code. */
  readonly type = input.required<string>();
  readonly ouvert = input(false);

  /** Asked for when the saver opens them. */
  protected readonly questions = linkedSignal<string, KbArticleRef[] | undefined>({
    source: this.type,
    computation: () => undefined,
  });
  protected readonly reponses = signal<Record<string, string>>({});
  protected readonly failed = signal(false);
  private readonly panneau = viewChild<ElementRef<HTMLDetailsElement>>('panneau');

  constructor() {
    // Another topic may come while the panel is open.
    effect(() => {
      this.type();
      untracked(() => this.panneau()?.nativeElement.open && this.load());
    });
  }

  protected load() {
    const portail = this.portail();
    if (!portail || this.questions()) return;
    const type = this.type();
    this.failed.set(false);
    this.egain.getArticlesPopulaires(type, portail).subscribe({
      next: (questions) => type === this.type() && this.questions.set(questions),
      error: () => this.failed.set(true),
    });
  }

  protected open(question: KbArticleRef) {
    if (this.reponses()[question.id]) return;
    this.failed.set(false);
    this.egain.getArticle(question).subscribe({
      next: (article) => this.reponses.update((all) => ({ ...all, [question.id]: article?.content ?? '' })),
      error: () => this.failed.set(true),
    });
  }
}
