import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { RetourSyntheseComponent } from '@app/shared/flux/retour-synthese.component';
import { TradComponent } from '@app/shared/texte';
import { catchError, of } from 'rxjs';
import { tagRachat } from '../tag';
import { AppProvider } from '@app/core/app/app.provider';
import { RachatProvider } from '../rachat.provider';

/** The request about a retirement contract is recorded. */
@Component({
  selector: 'app-demande-enregistree',
  imports: [RetourSyntheseComponent, RouterLink, TradComponent],
  template: `<main class="page">
    <h1><trad key="rachat#ui.page.art83.demande_enregistree.texte1" /></h1>
    <p class="message message--succes" role="status">
      <trad key="rachat#ui.page.art83.demande_enregistree.texte2" />
    </p>
    @if (!isComplet) {
      <p class="message message--attention" role="alert">
        <trad key="rachat#ui.page.rachat.synthese.warning_pieces" />
      </p>
    }
    @if (demande(); as demande) {
      <section class="carte">
        <ul class="lignes">
          <li>
            <trad key="ui.label.reference" /><strong>{{ demande.referenceDS ?? demande.id }}</strong>
          </li>
        </ul>
      </section>
      <a class="bouton bouton--clair" routerLink="/upload" [queryParams]="{ reference: demande.id }">
        <trad
          [key]="isComplet ? 'rachat#ui.page.art83.doc_requis.voir' : 'rachat#ui.page.rachat.synthese.send_justif'"
        />
      </a>
    }
    <a class="bouton bouton--clair" routerLink="/customerService">
      <trad key="rachat#ui.page.art83.demande_enregistree.btn_contacter_centre_gestion" />
    </a>
    <app-retour-synthese />
  </main>`,
})
export class DemandeEnregistreeComponent {
  private readonly provider = inject(RachatProvider);
  protected readonly isComplet = this.provider.flux.resultat()?.isComplet;
  protected readonly demande = toSignal(this.provider.chercherDemande().pipe(catchError(() => of(undefined))));

  constructor() {
    const app = inject(AppProvider);
    app.setTc_vars(tagRachat('contrat_confirmation'));
    app.clearHistory();
  }
}
