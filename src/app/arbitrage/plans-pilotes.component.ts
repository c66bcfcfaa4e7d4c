import { Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { TradComponent } from '@app/shared/texte';
import { ArbitrageProvider } from './arbitrage.provider';

/** Plans that are managed for the saver, and that no switch leaves: their risk is changed in their own page. */
@Component({
  selector: 'app-plans-pilotes',
  imports: [RouterLink, TradComponent],
  template: `@for (plan of plans(); track plan.codeDispositifMetier) {
    <p>
      <trad
        key="arbitrage#ui.page.arbitrage.accueil.pilote"
        [interpolation]="{ plan: plan.libelleDispositifMetier }"
      />&ngsp;
      <a [routerLink]="['/dispositif', plan.codeDispositifMetier]"><trad key="ui.button.modify_profil_risk" /></a>
    </p>
  }`,
  styles: ':host:empty { display: none; }',
})
export class PlansPilotesComponent {
  private readonly provider = inject(ArbitrageProvider);
  protected readonly plans = computed(() => {
    const quittes = this.provider.departs().flatMap(({ dispositifs }) => dispositifs);
    return this.provider
      .pilotes()
      .filter((plan) => !quittes.some(({ codeDispositifMetier: code }) => code === plan.codeDispositifMetier));
  });
}
