import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { TradComponent } from '@app/shared/texte';
import { ArbitrageProvider } from './arbitrage.provider';

/** Plans that no switch leaves. Where one is managed for the saver, and he may, its risk is changed instead. */
@Component({
  selector: 'app-sans-changement',
  imports: [RouterLink, TradComponent],
  template: `@for (plan of provider.sansChangement(); track plan.idDispositif) {
    <p>
      <trad [key]="'arbitrage#ui.page.arbitrage.accueil.' + plan.texte" [interpolation]="{ plan: plan.nom }" />
      @if (plan.action) {
        &ngsp;<a [routerLink]="['/dispositif', plan.codeDispositifMetier, 'pilotee', plan.idDispositif]"
          ><trad [key]="plan.action" /><span class="sr">&nbsp;: {{ plan.nom }}</span></a
        >
      }
    </p>
  }`,
  styles: ':host:empty { display: none; }',
  host: { class: 'colonne colonne--serree' },
})
export class SansChangementComponent {
  protected readonly provider = inject(ArbitrageProvider);
}
