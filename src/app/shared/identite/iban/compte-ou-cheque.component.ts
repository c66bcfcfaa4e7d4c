import { Component, inject, input } from '@angular/core';
import { IndividuState } from '@app/core/individu';
import { Store } from '@ngxs/store';
import { TradComponent } from '../../texte';
import { AddressComponent } from '../address.component';
import { ComptePaiementService } from './compte-paiement.service';
import { CompteBancaireComponent } from './compte-bancaire.component';

/** Where money is paid to: the saver's account, with all its changes, or the address for a cheque where one is sent. */
@Component({
  selector: 'app-compte-ou-cheque',
  imports: [AddressComponent, CompteBancaireComponent, TradComponent],
  template: `<section class="carte"><app-compte-bancaire flux="VIR" [chapitre]="chapitre()" /></section>
    @if (!paiement.compte() && isCheque()) {
      <section class="carte formulaire">
        <p><trad key="ui.component.compte_ou_cheque.cheque" /></p>
        <app-address [address]="individu()?.adressePrincipaleDto" />
        @if (paiement.isAdresseEnChangement()) {
          <p class="message message--info"><trad key="ui.component.compte_ou_cheque.adresse_en_changement" /></p>
        }
        @if (individu()?.estNPAIIndividu === 'Y') {
          <p class="message message--attention"><trad key="ui.component.compte_ou_cheque.npai" /></p>
        }
      </section>
    }`,
  host: { class: 'colonne' },
})
export class CompteOuChequeComponent {
  protected readonly paiement = inject(ComptePaiementService);
  protected readonly individu = inject(Store).selectSignal(IndividuState.individu);

  /** A cheque is sent to who has no account. */
  readonly isCheque = input.required<boolean>();
  readonly chapitre = input('');
}
