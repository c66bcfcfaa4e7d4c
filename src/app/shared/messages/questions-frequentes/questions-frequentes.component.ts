import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { ConfigState } from '@app/core/config';
import { EgainService } from '@app/core/egain/egain.service';
import { LexivoState } from '@vek/comp';
import { Store } from '@ngxs/store';
import { TradComponent } from '../../texte';
import { ListeQuestionsComponent } from './liste-questions.component';

/** The questions about a topic, behind their title. Asked for when the saver opens them. */
@Component({
  selector: 'app-questions-frequentes',
  imports: [ListeQuestionsComponent, TradComponent],
  template: `
    @if (portail()) {
      <details class="carte" [open]="ouvert()" (toggle)="isOuvert.set(isOuvert() || $any($event.target).open)">
        <summary>
          <h2><trad key="ui.component.faq.titre" /></h2>
        </summary>
        @if (isOuvert()) {
          <app-liste-questions [type]="type()" />
        }
      </details>
    }
  `,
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
  protected readonly isOuvert = linkedSignal(this.ouvert);
}
