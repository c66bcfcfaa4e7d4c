import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { EffetOrdreComponent } from '@app/shared/flux/effet/effet-ordre.component';
import { TradComponent } from '@app/shared/texte';
import { ArbitragePerProvider } from '../arbitrage-per.provider';
import { AppProvider } from '@app/core/app/app.provider';

/** The switch is recorded. */
@Component({
  selector: 'app-pel-synthese',
  imports: [EffetOrdreComponent, RouterLink, TradComponent],
  template: `@if (provider.flux.resultat(); as synthese) {
    <main class="page">
      <h1><trad key="arbitrage#ui.page.arbitrage.synthese.arbitrage_success" /></h1>
      <p class="message message--succes" role="status">
        <trad key="arbitrage#ui.page.arbitrage.synthese.suite" [interpolation]="{ email: provider.email() }" />
      </p>
      <section class="carte">
        <h2><trad key="arbitrage#ui.page.arbitrage.synthese.recapitulatif" /></h2>
        <ul class="lignes">
          <li>
            <trad key="ui.label.statut" />
            <strong><trad [key]="'quor-core:operations#operation.statut.' + synthese.statut" /></strong>
          </li>
          <li>
            <trad key="ui.label.reference" /><strong>{{ synthese.referenceOperation }}</strong>
          </li>
          @if (provider.contrat()?.nomEntreprise; as entreprise) {
            <li>
              <trad key="ui.label.entreprise" /><strong>{{ entreprise }}</strong>
            </li>
          }
        </ul>
      </section>
      <app-effet-ordre [effet]="synthese.effet ?? {}" />
      <a class="bouton bouton--fort" routerLink="/dashboard"><trad key="ui.button.back_dashboard" /></a>
      <a class="bouton bouton--lien" routerLink="/operations" [queryParams]="{ filtreOp: 'per' }">
        <trad key="arbitrage#ui.page.arbitrage.pel.synthese.journal" />
      </a>
    </main>
  }`,
})
export class PelSyntheseComponent {
  private readonly app = inject(AppProvider);
  protected readonly provider = inject(ArbitragePerProvider);

  constructor() {
    this.app.setTc_vars({ name: 'confirmation', chapter1: 'modifier_mes_placements', level2: 2 });
    this.app.clearHistory();
  }
}
