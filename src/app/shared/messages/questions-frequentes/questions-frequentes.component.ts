import { Component, inject, input, signal } from '@angular/core';
import { EgainService } from '@app/core/aide/egain.service';
import { TagService } from '@app/core/atinternet';
import { TradComponent } from '../../texte';
import { ListeQuestionsComponent } from './liste-questions.component';

/**
 * The questions about a topic, behind their title and what tells it apart from others of the page. Asked for when the saver
 * opens them.
 */
@Component({
  selector: 'app-questions-frequentes',
  imports: [ListeQuestionsComponent, TradComponent],
  template: `
    @if (egain.getPortail()) {
      <details class="repli" (toggle)="$any($event.target).open ? open() : undefined">
        <summary>
          <h2><trad key="ui.component.faq.titre" /><ng-content /></h2>
        </summary>
        @if (isOuvert()) {
          <app-liste-questions [type]="type()" />
        }
      </details>
    }
  `,
})
export class QuestionsFrequentesComponent {
  private readonly tag = inject(TagService);
  protected readonly egain = inject(EgainService);

  /** A topic code, or several, joined by commas: the first is the page's own. */
  readonly type = input.required<string>();
  protected readonly isOuvert = signal(false);

  protected open() {
    this.isOuvert.set(true);
    const [chapter1] = this.type().split(',');
    this.tag.click({ name: 'questions_frequentes', chapter1, level2: '4', type: 'navigation' });
  }
}
