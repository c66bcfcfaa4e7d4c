import { Component, inject, input } from '@angular/core';
import { type getBlocageVersement } from '@app/core/versement';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';

/** Until when new money in a plan is locked. */
@Component({
  selector: 'app-argent-bloque',
  imports: [FormatPipe, TradComponent],
  template: `
    @switch (jusque()) {
      @case ('retraite') {
        <trad key="versement#ui.page.versement.dispositifs.retraite.bloque" />&ngsp;
        <button type="button" class="bouton bouton--lien petit" (click)="expliquer()">
          <trad key="versement#ui.page.versement.dispositifs.retraite.lien" />
        </button>
      }
      @case (undefined) {
        <trad key="versement#ui.page.versement.dispositifs.bloque" />
      }
      @default {
        <trad
          key="versement#ui.page.versement.dispositifs.bloque_jusque"
          [interpolation]="{ date: jusque() | format: 'date' }"
        />
      }
    }
  `,
})
export class ArgentBloqueComponent {
  private readonly dialogs = inject(Dialogs);
  readonly jusque = input.required<ReturnType<typeof getBlocageVersement>>();

  protected expliquer() {
    this.dialogs.open(import('./retraite-atteinte.component').then((m) => m.RetraiteAtteinteComponent));
  }
}
