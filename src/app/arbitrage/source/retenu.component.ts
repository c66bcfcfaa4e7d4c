import { Component, computed, inject, input } from '@angular/core';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { getRetenu, type LigneSource } from '../depart';

/** What of a line can't be moved, until when, and why. Takes no room where all of it can. */
@Component({
  selector: 'app-retenu',
  imports: [FormatPipe, TradComponent],
  template: `@if (retenu(); as retenu) {
    <p class="doux petit">
      <trad
        [key]="'arbitrage#ui.page.arbitrage.source.' + (retenu.jusque ? 'retenu_jusque' : 'retenu')"
        [interpolation]="{
          montant: retenu.montant | format: 'amount',
          date: retenu.jusque | format: 'date',
        }"
      />
      @if (ligne().idFonds) {
        &ngsp;<button type="button" class="bouton bouton--lien petit" (click)="expliquer()">
          <trad key="arbitrage#ui.page.arbitrage.source.pourquoi" /><span class="sr">&nbsp;{{ ligne().libelle }}</span>
        </button>
      }
    </p>
  }`,
  host: { style: 'display: contents' },
})
export class RetenuComponent {
  private readonly dialogs = inject(Dialogs);
  readonly ligne = input.required<LigneSource>();
  protected readonly retenu = computed(() => getRetenu(this.ligne()));

  protected expliquer() {
    this.dialogs.open(
      import('./parts-immobilisees.component').then((m) => m.PartsImmobiliseesComponent),
      { data: this.ligne().fonds[0] },
    );
  }
}
