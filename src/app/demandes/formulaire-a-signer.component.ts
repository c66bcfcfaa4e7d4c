import { Component, computed, inject, input } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { DocumentsService } from '@app/core/documents/documents.service';
import { IndividuState } from '@app/core/individu';
import { TemplateService } from '@app/core/template';
import { ASignerDirective } from '@app/shared/champs/documents/a-signer.directive';
import { TelechargementService } from '@app/shared/operation/telechargement.service';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { LexivoDirective, TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { needed } from '@vek/calls';
import { map } from 'rxjs';
import { MOTIFS } from './transfert-entrant/motifs';

const PAGE = 'demande-transfert-entrant#ui.page.second_page.';

/** The form that the saver prints and signs: of a transfer, by its reason, or of an early release. */
@Component({
  selector: 'app-formulaire-a-signer',
  imports: [ASignerDirective, AttenteComponent, LexivoDirective, TradComponent],
  template: `<ng-container *lexivo="'demande-transfert-entrant'">
    @if (!type()) {
      <a
        class="bouton"
        target="_blank"
        rel="noopener noreferrer"
        [appASigner]="isASigner() ? adresse() : ''"
        [href]="adresse()"
      >
        <trad [key]="page + 'btn'" />
      </a>
    } @else if (formulaire(); as document) {
      <button
        type="button"
        class="bouton"
        [appASigner]="isASigner() ? document.idDocument : ''"
        (click)="telechargement.ouvrirDocumentAttache(document.idDocument, document.nomFichier)"
      >
        <trad [key]="page + 'btn'" />
      </button>
    } @else {
      <app-attente [de]="formulaires" [hauteur]="52" [erreur]="page + 'formulaire_absent'" />
    }
  </ng-container>`,
})
export class FormulaireASignerComponent {
  private readonly documents = inject(DocumentsService);
  private readonly template = inject(TemplateService);
  private readonly individu = inject(Store).selectSignal(IndividuState.individu);
  protected readonly telechargement = inject(TelechargementService);
  protected readonly page = PAGE;

  readonly isTransfert = input(true);
  /** The reason of a transfer. */
  readonly motif = input<string>();
  /** False where another photo of the signed one is enough. */
  readonly isASigner = input(true);

  protected readonly type = computed(() => MOTIFS.find(({ code }) => code === this.motif())?.formulaire);
  protected readonly adresse = computed(() =>
    this.template.getAddress(
      this.isTransfert()
        ? 'formulaire_demande_de_transfert_individuel_entrant_pdf'
        : 'attestation_demande_deblocage_anticipe_pdf',
    ),
  );
  protected readonly formulaires = rxResource({
    params: () => this.type(),
    stream: ({ params: type }) =>
      this.documents
        .getDocumentsContractuels(this.individu()!.idEntreprise, { type })
        .pipe(map(([formulaire]) => needed(formulaire))),
  });
  protected readonly formulaire = computed(() => (this.formulaires.hasValue() ? this.formulaires.value() : undefined));
}
