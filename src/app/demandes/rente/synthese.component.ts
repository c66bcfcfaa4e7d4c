import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { RetourSyntheseComponent } from '@app/shared/flux/retour-synthese.component';
import { TradComponent } from '@app/shared/texte';
import { catchError, of } from 'rxjs';
import { tagRente } from './tag';
import { AppProvider } from '@app/core/app/app.provider';
import { RenteProvider } from './rente.provider';

/** The annuity is asked for: what comes next, and what is still missing. */
@Component({
  selector: 'app-demande-rente-synthese',
  imports: [RetourSyntheseComponent, RouterLink, TradComponent],
  template: `<main class="page">
    <h1><trad key="demande-rente#demande_rente.synthese.title" /></h1>
    <p class="message message--succes" role="status"><trad key="demande-rente#demande_rente.synthese.texte" /></p>
    @if (!provider.flux.resultat()?.isComplet) {
      <p class="message message--attention" role="alert">
        <trad key="demande-rente#demande_rente.synthese.papiers" />
      </p>
    }
    @if (demande(); as demande) {
      <section class="carte">
        <ul class="lignes">
          <li>
            <trad key="ui.label.reference" /><strong>{{ demande.referenceDS || demande.id }}</strong>
          </li>
        </ul>
      </section>
      <a class="bouton bouton--clair" routerLink="/upload" [queryParams]="{ reference: demande.id }">
        <trad
          [key]="'demande-rente#demande_rente.synthese.' + (provider.flux.resultat()?.isComplet ? 'voir' : 'envoyer')"
        />
      </a>
    }
    <app-retour-synthese />
  </main>`,
})
export class RenteSyntheseComponent {
  protected readonly provider = inject(RenteProvider);
  protected readonly demande = toSignal(this.provider.chercherDemande().pipe(catchError(() => of(undefined))));

  constructor() {
    const app = inject(AppProvider);
    app.setTc_vars(tagRente('confirmation'));
    app.clearHistory();
  }
}
