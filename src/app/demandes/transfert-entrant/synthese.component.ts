import { Component, inject } from '@angular/core';
import { RetourSyntheseComponent } from '@app/shared/flux/retour-synthese.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { TradComponent } from '@app/shared/texte';
import { AppProvider } from '@app/core/app/app.provider';
import { TransfertEntrantProvider } from './transfert-entrant.provider';

/** The transfer is asked for. */
@Component({
  selector: 'app-demande-transfert-synthese',
  imports: [RetourSyntheseComponent, TelephoneComponent, TradComponent],
  template: `<main class="page">
    <h1><trad key="demande-transfert-entrant#ui.page.synthese.title" /></h1>
    <p class="message message--succes" role="status">
      <trad key="demande-transfert-entrant#ui.page.synthese.texte" />
    </p>
    @if (!provider.flux.resultat()?.isComplet) {
      <div class="message message--attention formulaire" role="alert">
        <p><trad key="demande-transfert-entrant#ui.page.synthese.papiers" /></p>
        <app-telephone />
      </div>
    }
    <app-retour-synthese />
  </main>`,
})
export class TransfertSyntheseComponent {
  protected readonly provider = inject(TransfertEntrantProvider);

  constructor() {
    const app = inject(AppProvider);
    app.setTc_vars({ name: 'confirmation_transfert', chapter1: 'transfert', level2: 2 });
    app.clearHistory();
  }
}
