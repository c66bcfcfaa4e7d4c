import { booleanAttribute, Component, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { IndividuState } from '@app/core/individu';
import { Store } from '@ngxs/store';
import { DemandesInconnuesComponent } from '../../messages/demandes-inconnues.component';
import { LexivoDirective, TradComponent } from '../../texte';
import { AddressComponent } from '../address.component';
import { ComptePaiementService } from './compte-paiement.service';

/** The address to which a cheque is sent, and whether it will get there. */
@Component({
  selector: 'app-adresse-cheque',
  imports: [AddressComponent, DemandesInconnuesComponent, LexivoDirective, RouterLink, TradComponent],
  template: `@if (paiement.manque(); as manque) {
      <div class="message message--attention formulaire" role="alert">
        <p><trad [key]="manque" /></p>
        <a routerLink="/profil/coordonnees"><trad key="ui.component.compte_ou_cheque.adresse" /></a>
      </div>
    } @else {
      <section class="carte formulaire">
        <p>
          <trad key="ui.component.compte_ou_cheque.cheque" />
          @if (!avecFrais()) {
            &ngsp;<trad key="ui.component.compte_ou_cheque.cheque_frais" />
          }
        </p>
        <app-address [address]="individu()?.adressePrincipaleDto" />
        <app-demandes-inconnues />
        @if (paiement.adresseEnChangement(); as etat) {
          <ng-container *lexivo="'profil'">
            <p [class]="'message message--' + (etat === 2 ? 'info' : 'attention')">
              <trad [key]="'profil#ui.page.profil.mes_coordonnees.alerte_postale_' + etat" />
            </p>
          </ng-container>
        } @else {
          <a routerLink="/profil/coordonnees"><trad key="ui.component.compte_ou_cheque.changer_adresse" /></a>
        }
        @if (paiement.isAdresseDouteuse()) {
          <p class="message message--attention">
            <trad key="ui.component.compte_ou_cheque.npai" />&ngsp;<trad
              key="ui.component.compte_ou_cheque.npai_compte"
            />
          </p>
        }
      </section>
    }`,
  host: { style: 'display: contents' },
})
export class AdresseChequeComponent {
  protected readonly paiement = inject(ComptePaiementService);
  /** The page tells the fees. */
  readonly avecFrais = input(false, { transform: booleanAttribute });
  protected readonly individu = inject(Store).selectSignal(IndividuState.individu);
}
