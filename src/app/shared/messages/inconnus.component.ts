import { Component, input, output } from '@angular/core';
import { TradComponent } from '../texte';

/** Data that could not be loaded, and that the page does without; the way to ask again. Takes no room without any. */
@Component({
  selector: 'app-inconnus',
  imports: [TradComponent],
  template: `@if (textes().length) {
    <div class="message message--attention formulaire" role="alert">
      @for (texte of textes(); track texte) {
        <p><trad [key]="texte" /></p>
      }
      <button type="button" class="bouton bouton--lien" (click)="reessayer.emit()">
        <trad key="ui.button.reessayer" />
      </button>
    </div>
  }`,
  host: { style: 'display: contents' },
})
export class InconnusComponent {
  /** The keys of the texts that name them. */
  readonly textes = input.required<readonly string[]>();
  readonly reessayer = output();
}
