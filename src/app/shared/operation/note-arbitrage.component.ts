import { Component, inject, input, output } from '@angular/core';
import { type DocumentEntreprise } from '@app/core/documents/documents.service';
import { InconnusComponent } from '../messages/inconnus.component';
import { TradComponent } from '../texte';
import { TelechargementService } from './telechargement.service';

/**
 * What to know of the amounts of a switch, and what it costs: the price stands in a document, which opens beside the order. The
 * flow loads the texts of the documents.
 */
@Component({
  selector: 'app-note-arbitrage',
  imports: [InconnusComponent, TradComponent],
  template: `
    <p class="doux petit">
      <trad [key]="page + 'note'" />
      @if (documents(); as documents) {
        @let count = documents.length;
        &ngsp;<trad [key]="page + (count ? 'frais' : 'frais_aucun')" [interpolation]="{ count }" />
      }
    </p>
    <app-inconnus [textes]="documents() ? [] : [page + 'frais_inconnus']" (reessayer)="reessayer.emit()" />
    @for (document of documents(); track document.idDocument) {
      <button
        type="button"
        class="bouton bouton--clair"
        (click)="telechargement.ouvrirDocumentAttache(document.idDocument, document.nomFichier)"
      >
        @if (document.type === 'NOTICE') {
          <trad key="profil#ui.page.profil.document.type.NOTICE" />
        } @else {
          {{ document.titre }}
        }
      </button>
    }
  `,
  host: { class: 'formulaire' },
})
export class NoteArbitrageComponent {
  protected readonly telechargement = inject(TelechargementService);
  protected readonly page = 'arbitrage#ui.page.arbitrage.recap.';

  /** Absent where they could not be loaded. */
  readonly documents = input.required<readonly DocumentEntreprise[] | undefined>();
  readonly reessayer = output();
}
