import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { ConfirmationComponent } from '@app/shared/flux/confirmation.component';
import { ordreRecu } from '@app/shared/flux/ordre-recu';
import { TradComponent } from '@app/shared/texte';
import { ArbitrageProvider } from '../arbitrage.provider';

/** The switch is recorded. */
@Component({
  selector: 'app-arbitrage-synthese',
  imports: [ConfirmationComponent, RouterLink, TradComponent],
  template: `@if (recu(); as recu) {
    <app-confirmation
      [effet]="recu.effet"
      [etat]="recu.etat"
      [references]="provider.flux.references()"
      [entreprise]="provider.nomEmployeur()(recu.traces?.at(0)?.idEnt)"
      [tag]="tag"
    >
      <a suite class="bouton bouton--lien" routerLink="/arbitrage">
        <trad key="arbitrage#ui.page.arbitrage.synthese.other_ope" />
      </a>
    </app-confirmation>
  }`,
})
export class ArbitrageSyntheseComponent {
  protected readonly provider = inject(ArbitrageProvider);
  protected readonly recu = ordreRecu(this.provider.flux);
  protected readonly tag = { name: 'confirmation', chapter1: 'modifier_mes_placements', level2: 2 };
}
