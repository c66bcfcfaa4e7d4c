import { Component, inject, input } from '@angular/core';
import { AdresseChequeComponent } from './adresse-cheque.component';
import { ComptePaiementService } from './compte-paiement.service';
import { CompteBancaireComponent } from './compte-bancaire.component';

/** Where money is paid to: the saver's account, with all its changes, or the address for a cheque where one is sent. */
@Component({
  selector: 'app-compte-ou-cheque',
  imports: [AdresseChequeComponent, CompteBancaireComponent],
  template: `<section class="carte"><app-compte-bancaire flux="VIR" [chapitre]="chapitre()" /></section>
    @if (!paiement.compte() && isCheque()) {
      <app-adresse-cheque />
    }`,
  host: { class: 'colonne' },
})
export class CompteOuChequeComponent {
  protected readonly paiement = inject(ComptePaiementService);

  /** A cheque is sent to who has no account. */
  readonly isCheque = input.required<boolean>();
  readonly chapitre = input('');
}
