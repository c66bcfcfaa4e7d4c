import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { LexivoProvider } from '@vek/texts';
import { TranslatePipe } from '../texte';
import { LangueSelectorProvider } from './langue-selector.provider';
import { AppProvider } from '@app/core/app/app.provider';

@Component({
  selector: 'app-lang-selector',
  imports: [TranslatePipe],
  template: `<select
    [attr.aria-label]="'ui.component.lang_selector' | translate"
    (change)="choose($any($event.target))"
  >
    @for (langue of available(); track langue.id) {
      <option [value]="langue.id" [selected]="langue.id === active()">{{ langue.name }}</option>
    }
  </select>`,
  styles: `
    select {
      min-height: 44px;
      border: 0;
      background: none;
      color: var(--marque-sombre);
      font: inherit;
      cursor: pointer;
    }
  `,
})
export class LangSelectorComponent {
  private readonly provider = inject(LangueSelectorProvider);
  private readonly app = inject(AppProvider);
  protected readonly active = inject(LexivoProvider).langue;
  protected readonly available = toSignal(this.provider.available(), { initialValue: [] });

  protected choose(select: HTMLSelectElement) {
    this.app.oublierEchec();
    this.provider.setStorageLangue(select.value).catch(() => {
      select.value = this.active();
      this.app.showSnackBar({});
    });
  }
}
