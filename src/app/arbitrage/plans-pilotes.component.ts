import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { TradComponent } from '@app/shared/texte';
import { ArbitrageProvider } from './arbitrage.provider';

/** Plans that are managed for the saver, and that no switch leaves. Where the saver may, their risk is changed instead. */
@Component({
  selector: 'app-plans-pilotes',
  imports: [RouterLink, TradComponent],
  template: `@for (plan of provider.pilotes(); track plan.idDispositif) {
    <p>
      <trad key="arbitrage#ui.page.arbitrage.accueil.pilote" [interpolation]="{ plan: plan.nom }" />
      @if (plan.action) {
        &ngsp;<a [routerLink]="['/dispositif', plan.codeDispositifMetier, 'pilotee', plan.idDispositif]"
          ><trad [key]="plan.action"
        /></a>
      }
    </p>
  }`,
  styles: ':host:empty { display: none; }',
})
export class PlansPilotesComponent {
  protected readonly provider = inject(ArbitrageProvider);
}
