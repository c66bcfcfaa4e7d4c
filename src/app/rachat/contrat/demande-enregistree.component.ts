import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { ConfirmationPapiersComponent } from '@app/shared/flux/confirmation-papiers.component';
import { TradComponent } from '@app/shared/texte';
import { RachatProvider } from '../rachat.provider';
import { tagRachat } from '../tag';

/** The request about a retirement contract is recorded. */
@Component({
  selector: 'app-demande-enregistree',
  imports: [ConfirmationPapiersComponent, RouterLink, TradComponent],
  template: `<app-confirmation-papiers
    [phrase]="{ key: 'rachat#ui.page.art83.demande_enregistree.texte2' }"
    [enregistree]="provider.flux.resultat()"
    [contrat]="provider.demandeContrat.contrat()"
    [trouver]="provider.demandeContrat.trouver"
    [tag]="tag"
  >
    <a suite class="bouton bouton--lien" routerLink="/customerService">
      <trad key="rachat#ui.page.art83.demande_enregistree.btn_contacter_centre_gestion" />
    </a>
  </app-confirmation-papiers>`,
})
export class DemandeEnregistreeComponent {
  protected readonly provider = inject(RachatProvider);
  protected readonly tag = tagRachat('contrat_confirmation');
}
