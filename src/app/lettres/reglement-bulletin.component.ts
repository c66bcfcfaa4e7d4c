import { Component, inject } from '@angular/core';
import { AddressComponent } from '@app/shared/identite/address.component';
import { CompteBancaireComponent } from '@app/shared/identite/iban/compte-bancaire.component';
import { LexivoComponent, TradComponent } from '@app/shared/texte';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { BulletinProvider } from './bulletin.provider';

/** On which account does the money arrive? Asked where none is known, and where the saver wants another. */
@Component({
  selector: 'app-reglement-bulletin',
  imports: [AddressComponent, CompteBancaireComponent, EtapeComponent, LexivoComponent, TradComponent],
  template: `<lexivo ns="bulletin"
    ><ng-template>
      <app-etape
        [chemin]="provider.chemin"
        titre="bulletin#bulletin.paiement.titre"
        [tag]="{ name: 'choix_reglement', chapter1: provider.page, level2: 2 }"
        [raison]="provider.isCompteRequis() ? 'bulletin#bulletin.paiement.compte_requis' : ''"
        (suivant)="provider.avancer()"
      >
        <section class="carte"><app-compte-bancaire flux="VIR" /></section>
        @if (!provider.paiement.compte() && !provider.isCompteRequis()) {
          <section class="carte formulaire">
            <p><trad key="bulletin#bulletin.paiement.sans_compte" /></p>
            <app-address [address]="provider.individu()?.adressePrincipaleDto" />
            @if (provider.paiement.isAdresseEnChangement()) {
              <p class="message message--attention"><trad key="bulletin#bulletin.paiement.adresse_change" /></p>
            }
            @if (provider.individu()?.estNPAIIndividu === 'Y') {
              <p class="message message--attention"><trad key="bulletin#bulletin.paiement.npai" /></p>
            }
          </section>
        }</app-etape></ng-template
  ></lexivo>`,
})
export class ReglementBulletinComponent {
  protected readonly provider = inject(BulletinProvider);
}
