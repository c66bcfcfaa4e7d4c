import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { RouterLink } from '@angular/router';
import { TradComponent } from '../../texte';

export interface Menu {
  title: string;
  /** Some come late. */
  entries: () => { route: string; key: string }[];
  caption?: string;
}

/** Further pages. */
@Component({
  selector: 'app-menu-dialog',
  imports: [MatDialogModule, RouterLink, TradComponent],
  template: `
    <h2 mat-dialog-title><trad [key]="menu.title" /></h2>
    <mat-dialog-content>
      <ul class="entrees">
        @for (entry of menu.entries(); track entry.route) {
          <li>
            <a [routerLink]="'/' + entry.route"><trad [key]="entry.key" /></a>
          </li>
        }
      </ul>
      @if (menu.caption) {
        <p class="doux petit"><trad [key]="menu.caption" /></p>
      }
    </mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--clair" mat-dialog-close><trad key="ui.button.close" /></button>
    </mat-dialog-actions>
  `,
})
export class MenuDialogComponent {
  protected readonly menu = inject<Menu>(MAT_DIALOG_DATA);
}
