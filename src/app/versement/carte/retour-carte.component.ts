import { Component, computed, inject } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { PaiementCarte } from './paiement-carte.service';

/** Back from the bank's page, when nothing here knows of the payment any more: what its operation says. */
@Component({
  selector: 'app-retour-carte',
  imports: [FormatPipe, RouterLink, TelephoneComponent, TradComponent],
  template: `<main class="page page--lecture">
    <h1><trad key="versement#ui.page.versement.retour_carte.titre" /></h1>
    @if (paiements.error()) {
      <p class="message message--attention" role="alert">
        <trad key="versement#ui.page.versement.synthese.carte_echec" />
      </p>
    } @else if (paiements.isLoading()) {
      <div class="attente" style="height: 180px" aria-busy="true"></div>
    } @else {
      @for (paiement of paiements.value(); track paiement.reference) {
        <section class="carte">
          <ul class="lignes">
            <li>
              <trad [key]="'versement#ui.page.versement.retour_carte.' + paiement.sort" />
              <strong class="montant">{{ paiement.montant | format: 'amount' }}&nbsp;€</strong>
            </li>
            <li>
              <trad key="ui.label.reference" /><strong>{{ paiement.reference }}</strong>
            </li>
          </ul>
        </section>
      } @empty {
        <p class="message message--attention"><trad key="versement#ui.page.versement.retour_carte.aucun" /></p>
      }
    }
    <a class="bouton bouton--fort" routerLink="/operations"><trad key="ui.component.confirmation.suivre" /></a>
    @if (!isConnu()) {
      <button type="button" class="bouton bouton--clair" (click)="paiements.reload()">
        <trad key="versement#ui.page.versement.synthese.verifier" />
      </button>
    }
    <app-telephone class="centre" />
    <a class="bouton bouton--lien" routerLink="/dashboard"><trad key="ui.button.back_dashboard" /></a>
  </main>`,
})
export class RetourCarteComponent {
  private readonly paiement = inject(PaiementCarte);
  protected readonly paiements = rxResource({ stream: () => this.paiement.getDerniers() });
  protected readonly isConnu = computed(() => {
    const paiements = this.paiements.hasValue() ? this.paiements.value() : [];
    return paiements.length > 0 && paiements.every(({ sort }) => sort !== 'inconnu');
  });
}
