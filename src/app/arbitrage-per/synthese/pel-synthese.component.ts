import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { ConfirmationComponent } from '@app/shared/flux/confirmation.component';
import { ordreRecu } from '@app/shared/flux/ordre-recu';
import { TradComponent } from '@app/shared/texte';
import { ArbitragePerProvider } from '../arbitrage-per.provider';

/** The switch is recorded. */
@Component({
  selector: 'app-pel-synthese',
  imports: [ConfirmationComponent, TradComponent],
  template: `@if (recu(); as recu) {
    <app-confirmation
      [effet]="recu.effet"
      [etat]="recu.etat"
      [references]="provider.flux.references()"
      [entreprise]="provider.contrat()?.nomEntreprise"
      [suivi]="suivi"
      [tag]="tag"
    >
      @if (provider.suite(); as suite) {
        <p class="message message--info"><trad [key]="suite" /></p>
      }
    </app-confirmation>
  }`,
})
export class PelSyntheseComponent {
  protected readonly provider = inject(ArbitragePerProvider);
  protected readonly recu = ordreRecu(this.provider.flux);
  protected readonly suivi = inject(Router).parseUrl('/operations?filtreOp=per');
  protected readonly tag = { name: 'confirmation', chapter1: 'modifier_mes_placements', level2: 2 };
}
