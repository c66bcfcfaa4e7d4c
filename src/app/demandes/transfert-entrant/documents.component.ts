import { Component, computed, inject } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { DocumentsService } from '@app/core/documents/documents.service';
import { TemplateService } from '@app/core/template';
import { EnvoiPapiersComponent } from '@app/shared/flux/envoi-papiers.component';
import { TelechargementService } from '@app/shared/operation/telechargement.service';
import { TradComponent } from '@app/shared/texte';
import { of } from 'rxjs';
import { TransfertEntrantProvider } from './transfert-entrant.provider';

const PAGE = 'demande-transfert-entrant#ui.page.second_page.';

/** The form to sign, the other papers, and the request itself. */
@Component({
  selector: 'app-demande-transfert-upload-files',
  imports: [EnvoiPapiersComponent, TradComponent],
  template: `<app-envoi-papiers
    [chemin]="provider.chemin"
    suite="/demande-transfert-entrant/synthese"
    plusTard="demande-transfert-entrant#ui.page.second_page.plus_tard"
    droit="individuOperation.valider"
    [tag]="tag"
    [flux]="provider.flux"
    [base]="base()"
    [attente]="bases"
    [isPartiel]="true"
    [envoyer]="envoyer"
    [chercher]="provider.chercher"
  >
    <p sousTitre class="doux">
      <trad [key]="'demande-transfert-entrant#request.type.' + provider.reponses().choix?.code" />
    </p>
    <p class="message message--info">
      <trad [key]="destination().key" [interpolation]="destination().interpolation" />
    </p>
    <p class="message message--attention">
      <trad [key]="page + (provider.motif()?.aide === 'intra_tc' ? 'avertissement_ici' : 'avertissement')" />
    </p>
    <section class="carte formulaire">
      <p><trad [key]="page + 'p1'" />&ngsp;<trad [key]="page + 'option1'" /></p>
      @if (!provider.motif()) {
        <a class="bouton bouton--clair" target="_blank" rel="noopener noreferrer" [href]="formulaireContrat">
          <trad [key]="page + 'btn'" />
        </a>
      } @else if (formulaires.isLoading()) {
        <div class="attente" style="height: 52px" aria-busy="true"></div>
      } @else if (formulaire(); as document) {
        <button
          type="button"
          class="bouton bouton--clair"
          (click)="telechargement.ouvrirDocumentAttache(document.idDocument, document.nomFichier)"
        >
          <trad [key]="page + 'btn'" />
        </button>
      } @else {
        <p class="message message--attention" role="alert"><trad [key]="page + 'formulaire_absent'" /></p>
        <button type="button" class="bouton bouton--clair" (click)="formulaires.reload()">
          <trad key="ui.button.reessayer" />
        </button>
      }
    </section>
    <p><trad [key]="page + 'option2'" /></p>
  </app-envoi-papiers>`,
})
export class TransfertDocumentsComponent {
  private readonly documents = inject(DocumentsService);
  protected readonly telechargement = inject(TelechargementService);
  protected readonly provider = inject(TransfertEntrantProvider);
  protected readonly tag = { name: 'documents_transfert', chapter1: 'transfert', level2: 2 };
  protected readonly page = PAGE;

  protected readonly destination = computed(() =>
    this.provider.direDestination('first_page.notice', this.provider.contrat()),
  );
  protected readonly bases = rxResource({ stream: () => this.provider.loadBase() });
  protected readonly base = computed(() => (this.bases.hasValue() ? this.bases.value() : undefined));
  protected readonly envoyer = (idLotUpload?: string) => this.provider.envoyer(this.base()!, idLotUpload);

  protected readonly formulaireContrat = inject(TemplateService).getAddress(
    'formulaire_demande_de_transfert_individuel_entrant_pdf',
  );
  protected readonly formulaires = rxResource({
    params: () => this.provider.motif()?.formulaire,
    stream: ({ params: type }) =>
      type ? this.documents.getDocumentsContractuels(this.provider.individu()!.idEntreprise, { type }) : of([]),
  });
  protected readonly formulaire = computed(() =>
    this.formulaires.hasValue() ? this.formulaires.value().at(0) : undefined,
  );
}
