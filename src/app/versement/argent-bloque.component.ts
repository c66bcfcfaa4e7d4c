import { Component, inject, input } from '@angular/core';
import { type getDureeBlocage } from '@app/core/versement';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { TradComponent } from '@app/shared/texte';
import { BlocagePipe } from '@app/shared/texte/blocage.pipe';

/** How long new money in a plan is locked. */
@Component({
  selector: 'app-argent-bloque',
  imports: [BlocagePipe, TradComponent],
  template: `
    @switch (duree()) {
      @case ('retraite') {
        <button type="button" class="bouton bouton--lien petit" (click)="expliquer()">
          <span
            ><trad key="versement#ui.page.versement.dispositifs.retraite.bloque" />&ngsp;<trad
              key="versement#ui.page.versement.dispositifs.retraite.lien" /></span
          ><span class="sr">&nbsp;: {{ plan() }}</span>
        </button>
      }
      @case (undefined) {
        <trad key="versement#ui.page.versement.dispositifs.bloque" />
      }
      @default {
        {{ duree() | blocage }}
      }
    }
  `,
})
export class ArgentBloqueComponent {
  private readonly dialogs = inject(Dialogs);
  readonly plan = input.required<string | undefined>();
  readonly duree = input.required<ReturnType<typeof getDureeBlocage>>();

  protected expliquer() {
    this.dialogs.open(import('./retraite-atteinte.component').then((m) => m.RetraiteAtteinteComponent));
  }
}
