import { Component, inject, input } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { DocumentsService } from '@app/core/documents/documents.service';
import { map, of } from 'rxjs';
import { InconnusComponent } from '../messages/inconnus.component';
import { LexivoComponent, TradComponent } from '../texte';
import { TelechargementService } from './telechargement.service';

/** What to know of the amounts of a switch, and what it costs: the price stands in a document, which opens beside the order. */
@Component({
  selector: 'app-note-arbitrage',
  imports: [InconnusComponent, LexivoComponent, TradComponent],
  template: `
    <p class="doux petit">
      <trad [key]="page + 'note'" />
      @if (documents.hasValue()) {
        @let count = documents.value().length;
        &ngsp;<trad [key]="page + (count ? 'frais' : 'frais_aucun')" [interpolation]="{ count }" />
      }
    </p>
    @if (documents.isLoading()) {
      <div class="attente" style="height: 48px" aria-busy="true"></div>
    } @else if (documents.error()) {
      <app-inconnus [textes]="[page + 'frais_inconnus']" (reessayer)="documents.reload()" />
    } @else if (documents.value()?.length) {
      <lexivo ns="journal,profil"
        ><ng-template>
          @for (document of documents.value(); track document.idDocument) {
            <button
              type="button"
              class="bouton bouton--clair"
              (click)="telechargement.ouvrirDocumentAttache(document.idDocument, document.nomFichier)"
            >
              @if (idContrat()) {
                <trad key="profil#ui.page.profil.document.type.NOTICE" />
              } @else {
                {{ document.titre }}
              }
            </button>
          }
        </ng-template></lexivo
      >
    }
  `,
  host: { class: 'formulaire' },
})
export class NoteArbitrageComponent {
  private readonly service = inject(DocumentsService);
  protected readonly telechargement = inject(TelechargementService);
  protected readonly page = 'arbitrage#ui.page.arbitrage.recap.';

  /** The employer whose plan is sold from. */
  readonly idEntreprise = input<string>();
  /** The retirement contract, inside which the switch is made. */
  readonly idContrat = input<string>();

  protected readonly documents = rxResource({
    params: () => ({ idEntreprise: this.idEntreprise(), idContrat: this.idContrat() }),
    stream: ({ params: { idEntreprise, idContrat } }) => {
      if (!idEntreprise) return of([]);
      if (!idContrat) return this.service.getDocumentsTarification(idEntreprise);
      return this.service
        .getDocumentsContractuels(idEntreprise, { type: '', idContrat, metier: 'ERE' })
        .pipe(map((documents) => documents.filter(({ type }) => type === 'NOTICE')));
    },
  });
}
