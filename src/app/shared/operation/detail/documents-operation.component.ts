import { Component, computed, inject, input } from '@angular/core';
import { type Demande } from '@app/core/demandes';
import { getEtatDemande, getMoyen, type Operation } from '@app/core/operation';
import { TradComponent } from '../../texte';
import { TelechargementService } from '../telechargement.service';

/** The request by which a validity date is asked has no document. */
const SANS_DOCUMENT = 'DSI-DEMANDE-WEB-OFAC';

/** Documents of an operation: its notices, the slip of a cheque, the sheet that covers papers. */
@Component({
  selector: 'app-documents-operation',
  imports: [TradComponent],
  template: `@if (demande(); as demande) {
      <p>
        <trad [key]="'journal#ui.page.journal.op.' + (isCheque() ? 'regch' : 'regcourrier')" />
      </p>
      <button
        type="button"
        [class]="'bouton bouton--' + (isCheque() ? 'fort' : 'clair')"
        (click)="ouvrirDemande(demande)"
      >
        <trad [key]="'journal#ui.page.journal.op.' + (isCheque() ? 'bv' : 'bec')" />
      </button>
    }
    @for (avis of avis(); track avis.id) {
      <button type="button" class="bouton bouton--clair" (click)="telechargement.ouvrirDocument(avis.id, AVIS)">
        <trad key="journal#ui.page.journal.op.ao" />
      </button>
    }`,
  styles: `
    :host {
      display: grid;
      gap: var(--e3);
      justify-items: center;
      text-align: center;
    }
    :host:empty {
      display: none;
    }
  `,
})
export class DocumentsOperationComponent {
  protected readonly telechargement = inject(TelechargementService);

  readonly operation = input.required<Operation>();
  readonly demandes = input<Demande[]>([]);

  protected readonly AVIS = 'avis opération';
  protected readonly avis = computed(() =>
    (this.operation().relevesUnitaires ?? []).filter(({ flagDocumentArchive }) => flagDocumentArchive === 'Y'),
  );
  /** As long as a cheque or papers are awaited. */
  protected readonly demande = computed(() =>
    this.demandes().find(
      (demande) =>
        !!demande.id &&
        String(demande.id) === this.operation().idDS &&
        demande.codeProduit !== SANS_DOCUMENT &&
        getEtatDemande(demande) !== 'etude',
    ),
  );
  protected readonly isCheque = computed(() =>
    this.operation().reglements?.some(({ type }) => getMoyen(type)?.avecBordereau),
  );

  protected ouvrirDemande({ id, codeProduit }: Demande) {
    this.telechargement.ouvrirDemande(id, codeProduit || 'document');
  }
}
