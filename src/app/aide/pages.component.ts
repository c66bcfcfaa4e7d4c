/*
 * Shows which lines of a list are on display and steps to the page before or after. A click just
 * changes page, which is bound both ways, so the parent has to bring the lines that belong to it.
 */
import { Component, computed, input, model } from '@angular/core';
import { TradComponent } from '@app/shared/texte';

/** Leads through a list, one page after the other, where it has more than one. */
@Component({
  selector: 'app-pages',
  imports: [TradComponent],
  template: `
    @if (page() || total() > taille()) {
      <button type="button" class="bouton bouton--lien" [disabled]="page() === 0" (click)="page.set(page() - 1)">
        <trad key="ui.component.pages.precedent" />
      </button>
      <span class="montant" aria-live="polite">{{ lignes() }}</span>
      <button
        type="button"
        class="bouton bouton--lien"
        [disabled]="(page() + 1) * taille() >= total()"
        (click)="page.set(page() + 1)"
      >
        <trad key="ui.component.pages.suivant" />
      </button>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: space-between;
      gap: var(--e3);
    }
    :host(:empty) {
      display: none;
    }
  `,
})
export class PagesComponent {
  readonly total = input.required<number>();
  /**
   * Has to match the page size of the list, or the range and the end of the list come out wrong.
   */
  readonly taille = input(10);
  /** Counted from 0. */
  readonly page = model.required<number>();

  /**
   * With 25 lines, page 2 gives "21-25", the end being capped at the total. An empty list gives
   * "0-0".
   */
  protected readonly lignes = computed(() => {
    const [total, taille, page] = [this.total(), this.taille(), this.page()];
    return `${total ? page * taille + 1 : 0}-${Math.min((page + 1) * taille, total)}`;
  });
}
