import { Component, input, output, signal } from '@angular/core';
import { TradComponent } from '../texte';

/**
 * How long, in milliseconds, a new try shows: else who meets the same failure sees no answer to the click. Shorter than what
 * is announced as a wait.
 */
const ESSAI = 800;

/** Data that could not be loaded, and that the page does without; the way to ask again. Takes no room without any. */
@Component({
  selector: 'app-inconnus',
  imports: [TradComponent],
  template: `@if (textes().length) {
    <div class="message message--attention formulaire" role="alert">
      @for (texte of textes(); track texte) {
        <p [style.visibility]="isEssai() ? 'hidden' : null"><trad [key]="texte" /></p>
      }
      <button type="button" class="bouton bouton--lien" (click)="essayer()">
        @if (isEssai()) {
          <span class="roue" aria-hidden="true"></span>
        }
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
  protected readonly isEssai = signal(false);

  protected essayer() {
    this.isEssai.set(true);
    setTimeout(() => this.isEssai.set(false), ESSAI);
    this.reessayer.emit();
  }
}
