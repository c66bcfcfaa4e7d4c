import { Component, inject } from '@angular/core';
import { EnvoiPapiersComponent } from '@app/shared/flux/envoi-papiers.component';
import { TradComponent } from '@app/shared/texte';
import { tagRachat } from '../tag';
import { NomCasPipe } from '@app/shared/texte/nom-cas.pipe';
import { RachatProvider } from '../rachat.provider';

/** The papers of a retirement contract, then the request itself: it takes no proof. */
@Component({
  selector: 'app-pieces-justificatives',
  imports: [EnvoiPapiersComponent, NomCasPipe, TradComponent],
  template: `<app-envoi-papiers
    titre="rachat#ui.page.art83.liste_pieces.titre"
    suite="/rachat/article83/demande-enregistree"
    [tag]="tag"
    [flux]="provider.flux"
    [base]="provider.deblocages.base()!"
    [envoyer]="envoyer"
    [chercher]="provider.demandeContrat.chercher"
  >
    <p sousTitre class="doux">
      {{ provider.deblocages.base() | nomCas }}
      @if (provider.demandeContrat.contrat(); as contrat) {
        <br />
        <trad
          key="rachat#ui.page.art83.contrat"
          [interpolation]="{ entreprise: contrat.nomEntreprise, contrat: contrat.numeroContrat }"
        />
      }
    </p>
    <p><trad key="rachat#ui.page.art83.demande_enregistree.avant" /></p>
  </app-envoi-papiers>`,
})
export class PiecesJustificativesComponent {
  protected readonly provider = inject(RachatProvider);
  protected readonly tag = tagRachat('contrat_pieces');

  protected readonly envoyer = (idLotUpload?: string) => this.provider.demandeContrat.envoyer(idLotUpload);
}
