import { Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { IndividuState } from '@app/core/individu';
import { EffetOrdreComponent } from '@app/shared/flux/effet/effet-ordre.component';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { AppProvider } from '@app/core/app/app.provider';
import { ArbitrageProvider } from '../arbitrage.provider';

/** The switch is recorded. */
@Component({
  selector: 'app-arbitrage-synthese',
  imports: [EffetOrdreComponent, RouterLink, TradComponent],
  template: `@if (synthese(); as synthese) {
    <main class="page">
      <h1><trad key="arbitrage#ui.page.arbitrage.synthese.arbitrage_success" /></h1>
      <p class="message message--succes" role="status">
        <trad key="arbitrage#ui.page.arbitrage.synthese.suite" [interpolation]="{ email }" />
      </p>
      <section class="carte">
        <ul class="lignes">
          <li>
            <trad key="ui.label.statut" />
            <strong><trad [key]="'arbitrage#operation.statut.' + synthese.statut" /></strong>
          </li>
          <li>
            <trad key="ui.label.reference" /><strong>{{ synthese.referenceOperation }}</strong>
          </li>
          <li>
            <trad key="ui.label.entreprise" /><strong>{{ entreprise() }}</strong>
          </li>
        </ul>
      </section>
      <app-effet-ordre [effet]="synthese.effet ?? {}" />
      <a class="bouton bouton--fort" routerLink="/operations">
        <trad key="arbitrage#ui.page.arbitrage.synthese.suivre" />
      </a>
      <a class="bouton bouton--clair" routerLink="/dashboard"><trad key="ui.button.back_dashboard" /></a>
      <a class="bouton bouton--lien" routerLink="/arbitrage">
        <trad key="arbitrage#ui.page.arbitrage.synthese.other_ope" />
      </a>
    </main>
  }`,
})
export class ArbitrageSyntheseComponent {
  private readonly provider = inject(ArbitrageProvider);
  private readonly app = inject(AppProvider);
  protected readonly synthese = this.provider.flux.resultat;
  protected readonly entreprise = computed(() => this.provider.nomEntreprise(this.synthese()?.idEnt ?? ''));
  protected readonly email = inject(Store).selectSnapshot(IndividuState.individu)?.individuProfilDto.email;

  constructor() {
    this.app.setTc_vars({ name: 'confirmation', chapter1: 'modifier_mes_placements', level2: 2 });
    this.app.clearHistory();
  }
}
