import { Component, inject } from '@angular/core';
import { AppProvider } from '@app/core/app/app.provider';
import { DemandesInconnuesComponent } from '../../messages/demandes-inconnues.component';
import { TelephoneComponent } from '../../messages/telephone.component';
import { TradComponent } from '../../texte';
import { ComptePaiementService } from './compte-paiement.service';

/** What becomes of money whose account is still being checked. Takes no room otherwise. */
@Component({
  selector: 'app-compte-a-verifier',
  imports: [DemandesInconnuesComponent, TelephoneComponent, TradComponent],
  template: `@if (paiement.isEnChangement()) {
      <p class="message message--attention">
        <span>
          <trad
            [key]="'ui.component.compte_ou_cheque.' + (paiement.isPremier() ? 'premier_a_verifier' : 'en_changement')"
          />
          @if (paiement.isPremier() === undefined) {
            &ngsp;<trad key="ui.component.compte_ou_cheque.sans_ancien" />
          }
          @if (paiement.isSansPapiers() && app.isEnSaisie()) {
            &ngsp;<trad key="ui.component.compte_ou_cheque.papiers_apres" />
          }
          @if (!paiement.isPremier()) {
            <br /><app-telephone />
          }
        </span>
      </p>
    } @else if (paiement.isInconnu()) {
      <app-demandes-inconnues texte="ui.component.compte_ou_cheque.inconnu" />
    }`,
  host: { style: 'display: contents' },
})
export class CompteAVerifierComponent {
  protected readonly app = inject(AppProvider);
  protected readonly paiement = inject(ComptePaiementService);
}
