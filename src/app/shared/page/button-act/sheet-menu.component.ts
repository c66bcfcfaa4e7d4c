import { Component, inject } from '@angular/core';
import { MAT_BOTTOM_SHEET_DATA } from '@angular/material/bottom-sheet';
import { RouterLink } from '@angular/router';
import { TradComponent } from '../../texte';

export interface SheetMenu {
  title: string;
  entries: { route: string; key: string }[];
  caption?: string;
}

/** Further pages, in a panel at the foot of the screen. */
@Component({
  selector: 'app-sheet-menu',
  imports: [RouterLink, TradComponent],
  template: `
    <h2><trad [key]="menu.title" /></h2>
    <nav>
      @for (entry of menu.entries; track entry.route) {
        <a [routerLink]="'/' + entry.route">
          <trad [key]="entry.key" />
        </a>
      }
    </nav>
    @if (menu.caption) {
      <p class="doux petit"><trad [key]="menu.caption" /></p>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--e3);
      padding: var(--e4) 0;
    }
    a {
      display: flex;
      align-items: center;
      min-height: 52px;
      border-top: 1px solid var(--trait);
      color: var(--marque-sombre);
      font-weight: 600;
      text-decoration: none;
    }
  `,
})
export class SheetMenuComponent {
  protected readonly menu = inject<SheetMenu>(MAT_BOTTOM_SHEET_DATA);
}
