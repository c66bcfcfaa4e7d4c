import { Component, inject } from '@angular/core';
import { ConfigState } from '@app/core/config';
import { AbandonComponent } from '@app/shared/flux/abandon.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { tagRente } from './tag';
import { RenteProvider } from './rente.provider';

const PAGE = 'demande-rente#demande_rente.form_page.utilisation_donnees_perso.';

/** Explains the use of the saver's data. Meanwhile the back end is asked which documents the answers call for. */
@Component({
  selector: 'app-utilisation-donnees-perso',
  imports: [AbandonComponent, EtapeComponent, TelephoneComponent, TradComponent],
  template: `<app-etape [titre]="page + 'title'" [tag]="tag" (suivant)="provider.chemin.avancer()">
    <p><trad [key]="page + 'rgbd'" /></p>
    <section class="carte formulaire">
      <p>
        <trad [key]="page + 'solvine_adress'" /><br />
        <trad [key]="'customer-service#component.customer-service.contact.' + edition().adresseAssureur" />
      </p>
      <p><app-telephone /></p>
      <app-abandon url="/customerService" [texte]="page + 'contact_label'" [tagInfo]="tag" />
    </section>
    <p>
      <trad [key]="page + 'cnil_rdv'" />&ngsp;
      <a target="_blank" rel="noopener noreferrer" [href]="cnil">{{ cnil }}</a>
    </p>
  </app-etape>`,
  styles: `
    a {
      overflow-wrap: anywhere;
    }
  `,
})
export class RenteDonneesPersonnellesComponent {
  protected readonly provider = inject(RenteProvider);
  protected readonly tag = tagRente('donnees_personnelles');
  protected readonly page = PAGE;
  protected readonly edition = inject(Store).selectSignal(ConfigState.edition);
  protected readonly cnil = 'https://www.cnil.fr/fr/comprendre-mes-droits';

  constructor() {
    // The page of the papers says what went wrong.
    this.provider.loadBase().subscribe({ error: () => undefined });
  }
}
