import { type HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { ToastService } from '@app/core/app/toast.service';
import { DemandesService } from '@app/core/demandes';
import { DocumentsService } from '@app/core/documents/documents.service';
import { noterOuverture } from '@app/core/documents/ouvertures';
import { OperationService } from '@app/core/operation';
import { catchError, firstValueFrom, map, type Observable, of } from 'rxjs';

/**
 * Documents that prove an operation. Called in the click itself, or the browser refuses the window. Each answers whether
 * the document came; where it did not, the saver was told.
 */
@Injectable({ providedIn: 'root' })
export class TelechargementService {
  private readonly toast = inject(ToastService);
  private readonly documents = inject(DocumentsService);
  private readonly demandes = inject(DemandesService);
  private readonly operations = inject(OperationService);

  ouvrirDocument(idRU: string, fileName: string) {
    return this.ouvrir(this.documents.openDocumentEvenement(of(idRU), fileName));
  }

  /** The notice of an option form, which is made first. */
  ouvrirAvis(idBulletin: string, fileName: string) {
    return this.ouvrir(this.documents.openDocumentEvenement(this.operations.postOperationOI(idBulletin), fileName));
  }

  /** Opens a page that comes with an employer's letter. */
  ouvrirEncart(idEncart: string, titre: string) {
    return this.ouvrir(this.documents.openDocumentEncart(idEncart, titre));
  }

  /** A form or a guide of the saver's employer. */
  ouvrirDocumentAttache(idDocument: string, fileName: string) {
    return this.ouvrir(this.documents.openDocumentAttache(idDocument, fileName, 'contrat'));
  }

  /** The slip or form of a service request. */
  ouvrirDemande(idDs: string, fileName: string) {
    void noterOuverture(idDs);
    return this.ouvrir(this.documents.open(this.demandes.getJeton(idDs), fileName));
  }

  private ouvrir(document$: Observable<unknown>): Promise<boolean> {
    const isVenu$ = document$.pipe(
      map(() => true),
      catchError(({ status }: HttpErrorResponse) => {
        const message = `journal#ui.page.journal.document.${status === 404 ? 'introuvable' : 'erreur'}`;
        this.toast.dire({ message, action: 'OK', opts: { duration: 10_000 } });
        return of(false);
      }),
    );
    return firstValueFrom(isVenu$, { defaultValue: false });
  }
}
