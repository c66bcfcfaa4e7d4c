import { type HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { AppShowSnackBar } from '@app/core/app/app.actions';
import { DemandesService } from '@app/core/demandes-service';
import { DocumentsService } from '@app/core/documents/documents.service';
import { Store } from '@ngxs/store';
import { type Observable } from 'rxjs';

/** Documents that prove an operation. Called in the click itself, or the browser refuses the window. */
@Injectable({ providedIn: 'root' })
export class TelechargementService {
  private readonly store = inject(Store);
  private readonly documents = inject(DocumentsService);
  private readonly demandes = inject(DemandesService);

  ouvrirDocument(idRU: string, fileName: string) {
    this.ouvrir(this.documents.openDocumentEvenement(idRU, fileName));
  }

  /** The slip or form of a service request. */
  ouvrirDemande(idDs: string, fileName: string) {
    this.ouvrir(this.documents.open(this.demandes.getJeton(idDs), fileName));
  }

  private ouvrir(document$: Observable<unknown>) {
    document$.subscribe({
      error: ({ status }: HttpErrorResponse) => {
        const message = `journal#ui.page.journal.document.${status === 404 ? 'introuvable' : 'erreur'}`;
        this.store.dispatch(new AppShowSnackBar({ message, action: 'OK', opts: { duration: 10_000 } }));
      },
    });
  }
}
