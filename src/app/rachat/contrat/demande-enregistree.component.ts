import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { APP_PROVIDER } from '@app/core/app/app.model';
import { RetourSyntheseComponent } from '@app/shared/flux/retour-synthese.component';
import { TradComponent } from '@app/shared/texte';
import { RACHAT_PROVIDER } from '../rachat.provider';
import { tagRachat } from '../tag';

/** The request about a retirement contract is recorded. */
@Component({
  selector: 'app-demande-enregistree',
  imports: [RetourSyntheseComponent, RouterLink, TradComponent],
  template: `<main class="page page--etroite">
    <h1><trad key="rachat#ui.page.art83.demande_enregistree.texte1" /></h1>
    <p class="message message--succes" role="status">
      <trad key="rachat#ui.page.art83.demande_enregistree.texte2" />
    </p>
    @if (!isComplet) {
      <p class="message message--attention" role="alert">
        <trad key="rachat#ui.page.rachat.synthese.warning_pieces" />
      </p>
    }
    <a class="bouton bouton--clair" routerLink="/customerService">
      <trad key="rachat#ui.page.art83.demande_enregistree.btn_contacter_centre_gestion" />
    </a>
    <app-retour-synthese />
  </main>`,
})
export class DemandeEnregistreeComponent {
  protected readonly isComplet = inject(RACHAT_PROVIDER).flux.resultat()?.isComplet;

  constructor() {
    const app = inject(APP_PROVIDER);
    app.setTc_vars(tagRachat('contrat_confirmation'));
    app.clearHistory();
  }
}
