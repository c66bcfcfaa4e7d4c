import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, needed, path, query, toList } from '@vek/calls';
import { map, type Observable, switchMap } from 'rxjs';
import { NavigationService } from '../app/navigation.service';

export interface DocumentEntreprise {
  idDocument: string;
  nomFichier: string;
  titre: string;
  /** Codes: what it is, and among which documents it is listed. */
  type?: string;
  categorie?: string;
  /** The contracts that it applies to. */
  contrats?: string[];
}

interface Jeton {
  token: string;
}

/** Documents open in two steps: the back end gives a token, and the document is shown with it outside this page. */
@Injectable({ providedIn: 'root' })
export class DocumentsService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);
  private readonly navigation = inject(NavigationService);

  /** An empty type asks for all. */
  getDocumentsContractuels(idEnt: string, { type, ...wanted }: { type: string; idContrat?: string; metier?: string }) {
    return this.http
      .get<DocumentEntreprise[]>(this.api.url + path`/api/entreprise/${idEnt}/documents`, {
        params: { type, ...query({ ...wanted, statut: 'ACTIF' }) },
      })
      .pipe(toList());
  }

  getDocumentsTarification(idEnt: string) {
    return this.getDocumentsContractuels(idEnt, { type: 'CONDITIONTARIFAIRE' });
  }

  /** Opens a letter's attachment, of a contract or of a news item. */
  openDocumentAttache(idDocument: string, fileName: string, entiteAttachement: 'contrat' | 'news') {
    const address = path`/api/courrier/documentAttache/${idDocument}/jetonDownload`;
    return this.open(this.jeton(address, { entiteAttachement }), fileName);
  }

  openDocumentEncart(idEncart: string, fileName: string) {
    return this.open(this.jeton(path`/api/courrier/documentEncart/${idEncart}/jetonDownload`), fileName);
  }

  openAttestationPosition(idUser: string) {
    const jeton$ = this.jeton('/api/individu/attestationPosition/jetonDownload', { modele: 'PAR_ECHEANCE', idUser });
    return this.open(jeton$, 'attestation.pdf');
  }

  openAttestationPret() {
    return this.open(this.jeton('/api/individu/pret/attestation/jetonDownload'), 'attestation-pret.pdf');
  }

  /** Opens the document of an event or an operation. */
  openDocumentEvenement(idRU$: Observable<string>, fileName: string) {
    const answer$ = idRU$.pipe(
      switchMap((idRU) =>
        this.http.get<{ message: string; filename?: string }>(this.api.url + path`/api/individu/document/${idRU}`),
      ),
    );
    return this.navigation.navigateExternalLater(
      answer$.pipe(map(({ message, filename = fileName }) => this.address(message, filename))),
    );
  }

  /** Opens what a token stands for. Called in the click itself, or the browser refuses the window. */
  open(jeton$: Observable<Jeton>, fileName: string): Observable<unknown> {
    return this.navigation.navigateExternalLater(jeton$.pipe(map(({ token }) => this.address(token, fileName))));
  }

  private jeton(address: string, params = {}) {
    return this.http.get<Jeton>(this.api.url + address, { params });
  }

  private address(token: string, fileName: string) {
    return this.api.url + path`/public/telechargement/${needed(token)}/${fileName}`;
  }
}
