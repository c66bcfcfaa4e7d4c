import { Component, computed, input } from '@angular/core';
import { isPieceRenvoyee, type PieceFournie } from '@app/core/juridique';
import { TradComponent } from '@app/shared/texte';

/** The papers that a request was sent back for, and why. */
@Component({
  selector: 'app-pieces-dues',
  imports: [TradComponent],
  template: `@for (piece of renvoyees(); track piece.pieceId) {
    <div class="message message--attention">
      <div>
        <p>
          <trad key="upload#ui.page.upload.document" />&nbsp;<strong
            ><trad
              [key]="'quor-core:base-juridique#piecesJustif.name.' + piece.codePiece"
              fallback="quor-core:base-juridique#piecesJustif.autre"
          /></strong>
        </p>
        <p>
          <trad key="upload#ui.page.upload.motif_rejet_label" />&nbsp;<trad
            [key]="'upload#ui.page.upload.motif_rejet.' + (piece.motifRejet || 'NON_PRECISE')"
            fallback="upload#ui.page.upload.motif_rejet.NON_PRECISE"
          />
        </p>
        @if (piece.commentaireRejet; as commentaire) {
          <p><trad key="upload#ui.page.upload.commentaire_rejet" />&nbsp;{{ commentaire }}</p>
        }
      </div>
    </div>
  }`,
  host: { class: 'formulaire' },
  styles: ':host:empty { display: none; }',
})
export class PiecesDuesComponent {
  readonly pieces = input.required<readonly PieceFournie[]>();
  /** A document that never came has its own place below. */
  protected readonly renvoyees = computed(() => this.pieces().filter(isPieceRenvoyee));
}
