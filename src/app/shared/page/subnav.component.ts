import { Component, inject, input } from '@angular/core';
import { environment } from '@env';
import { type Interpolation } from '@vek/texts';
import { TradComponent, TranslatePipe } from '../texte';
import { AppProvider } from '@app/core/app/app.provider';

/** The head of a page. */
export interface NavInfo {
  text: { key: string; interpolation?: Interpolation };
}

@Component({
  selector: 'app-subnav',
  imports: [TradComponent, TranslatePipe],
  template: `
    <button
      type="button"
      class="rond"
      data-defait
      [attr.aria-label]="'ui.button.retour' | translate"
      (click)="app.back()"
    >
      <img [src]="icon + 'arrow_long_prev.svg'" alt="" width="24" height="24" />
    </button>
    <h1 id="question" [attr.aria-describedby]="decritPar() || null">
      <trad [key]="navInfo().text.key" [interpolation]="navInfo().text.interpolation" />
    </h1>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--e2);
    }
    h1 {
      flex: 1;
      min-width: 0;
    }
    .rond {
      display: grid;
      place-items: center;
      flex: none;
      width: 44px;
      height: 44px;
      margin-left: calc(-1 * var(--e2));
      border: 0;
      border-radius: 50%;
      background: none;
      cursor: pointer;
    }
  `,
})
export class SubnavComponent {
  protected readonly app = inject(AppProvider);
  readonly navInfo = input.required<NavInfo>();
  /** What tells the page apart from others of that name. */
  readonly decritPar = input('');
  protected readonly icon = environment.path.icon;
}
