import { Component, computed, inject } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { PaiementCarte } from './paiement-carte.service';

/** Back from the bank's page, when nothing here knows of the payment any more: what the operations of that day say. */
@Component({
  selector: 'app-retour-carte',
  imports: [AttenteComponent, FormatPipe, RouterLink, TelephoneComponent, TradComponent],
  template: `<main class="page page--lecture">
    <h1><trad key="versement#ui.page.versement.retour_carte.titre" /></h1>
    @if (paiements.hasValue() && !paiements.isLoading()) {
      @if (paiements.value()[1]; as autre) {
        <p>
          <trad
            [key]="'versement#ui.page.versement.retour_carte.plusieurs' + (isMele() ? '_meles' : '')"
            [interpolation]="{ date: autre.jour | format: 'date' }"
          />
        </p>
      }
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
    } @else {
      <app-attente [de]="paiements" erreur="versement#ui.page.versement.synthese.carte_echec" [hauteur]="180" />
    }
    <a class="bouton bouton--fort" routerLink="/operations"><trad key="ui.label.confirm_go_journal" /></a>
    @if (isAVerifier()) {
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
  /** Nobody knows whether the last one into a plan came before that into a contract. */
  protected readonly isMele = computed(
    () => this.paiements.hasValue() && new Set(this.paiements.value().map(({ isContrat }) => isContrat)).size > 1,
  );
  protected readonly isAVerifier = computed(
    () =>
      this.paiements.hasValue() &&
      (!this.paiements.value().length || this.paiements.value().some(({ sort }) => sort === 'inconnu')),
  );
}
