import { Component, inject } from '@angular/core';
import { RachatService } from '@app/core/rachat';
import { EnvoiPapiersComponent } from '@app/shared/flux/envoi-papiers.component';
import { TradComponent } from '@app/shared/texte';
import { map, type Observable } from 'rxjs';
import { type Depart } from '../chemin';
import { toDateQuery } from '@app/core/utils/dates';
import { type RachatEnregistre } from '../rachat.provider';
import { tagRachat } from '../tag';
import { RachatProvider } from '../rachat.provider';

/** The papers of a retirement contract, then the request itself: it takes no proof. */
@Component({
  selector: 'app-pieces-justificatives',
  imports: [EnvoiPapiersComponent, TradComponent],
  template: `<app-envoi-papiers
    [numero]="2"
    [total]="provider.chemin().length"
    titre="rachat#ui.page.art83.liste_pieces.titre"
    retour="/rachat/article83/documents-requis"
    suite="/rachat/article83/demande-enregistree"
    [tag]="tag"
    [flux]="provider.flux"
    [base]="provider.base()!"
    [envoyer]="envoyer"
    [chercher]="provider.chercher"
  >
    <p sousTitre class="doux">
      <trad [key]="'quor-core:base-juridique#casdeblocage.name.' + provider.base()?.codeSousMotif" />
    </p>
  </app-envoi-papiers>`,
})
export class PiecesJustificativesComponent {
  private readonly service = inject(RachatService);
  protected readonly provider = inject(RachatProvider);
  protected readonly tag = tagRachat('contrat_pieces');

  protected readonly envoyer = (idLotUpload?: string): Observable<RachatEnregistre> => {
    const depart = this.provider.reponses().depart as Extract<Depart, { parcours: 'CONTRAT' }>;
    const { idContrat, numeroAffilieRetraite } = this.provider.contrat()!;
    const demande = { idCasDeblocage: depart.idSousMotif, dateMotif: toDateQuery(depart.date), idLotUpload };
    return this.service
      .postRachatContrat(idContrat, numeroAffilieRetraite, demande)
      .pipe(map(() => ({ operations: [], montantNet: 0, isComplet: !!idLotUpload })));
  };
}
