import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { AddressComponent } from '@app/shared/identite/address.component';
import { EtatCivilComponent } from '@app/shared/identite/etat-civil.component';
import { TradComponent } from '@app/shared/texte';
import { tagRente } from './tag';
import { RenteProvider } from './rente.provider';

/** Is this still you? The letters about the annuity go there. */
@Component({
  selector: 'app-demande-rente-infos',
  imports: [AddressComponent, EtapeComponent, EtatCivilComponent, RouterLink, TradComponent],
  template: `<app-etape
    titre="demande-rente#demande_rente.form_page.vos_infos.title"
    [tag]="tag"
    (suivant)="provider.chemin.avancer()"
  >
    @if (provider.contrat(); as contrat) {
      <section class="carte">
        <ul class="lignes">
          <li>
            <span class="doux"><trad key="demande-rente#demande_rente.form_page.vos_infos.contrat" /></span>
            <span>{{ contrat.numeroContrat }}</span>
          </li>
          <li>
            <span class="doux"><trad key="demande-rente#demande_rente.form_page.vos_infos.affilie" /></span>
            <span>{{ contrat.numeroAffilieRetraite }}</span>
          </li>
        </ul>
      </section>
    }
    @if (provider.individu(); as individu) {
      <section class="carte formulaire">
        <app-etat-civil [individu]="individu" />
        @if (individu.adressePrincipaleDto; as adresse) {
          <app-address [address]="adresse" />
        }
        <div>
          <p class="doux petit"><trad key="demande-rente#demande_rente.form_page.vos_infos.email" /></p>
          <p>{{ individu.individuProfilDto.email || '-' }}</p>
        </div>
      </section>
    }
    <p class="doux"><trad key="demande-rente#demande_rente.form_page.vos_infos.texte" /></p>
    <a class="bouton bouton--lien" routerLink="/profil">
      <trad key="demande-rente#demande_rente.form_page.vos_infos.modifier" />
    </a>
  </app-etape>`,
})
export class RenteInfosComponent {
  protected readonly provider = inject(RenteProvider);
  protected readonly tag = tagRente('informations');
}
