import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { type Observable } from 'rxjs';
import { API_CONFIG, path } from './api-config';
import { query } from './query';

type OuiNon = 'O' | 'N';

export interface InitVersementPer {
  /** Absent where no direct debit was ever signed. */
  mandat?: {
    iban: string;
    bic: string;
    dateSignature?: string;
    rum: string;
    infoCreancier?: { ics: string };
    libelleStatutMandat: string;
    codeStatutMandat: string;
  };
  compteReflet: string;
}

export interface FraisPer {
  montantFraisVersement: number;
  tauxFraisVersement: number;
  montantNetVersement: number;
}

/** Voluntary payments into a retirement contract. */
@Injectable({ providedIn: 'root' })
export class PerServices {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  getInitVersement(idContrat: string, numAffilie: string, codeLangue = 'fr', deductible: OuiNon = 'O') {
    const address = path`/api/individu/per/versement/${idContrat}/${numAffilie}/initVersement`;
    return this.http.get<InitVersementPer>(this.api.url + address, { params: { codeLangue, deductible } });
  }

  getTauxfrais(idContrat: string, numAffilie: string, typeVersement?: string, montantBrut?: number) {
    const address = path`/api/individu/per/versement/${idContrat}/${numAffilie}/frais`;
    const params = query({ typeVersement, montantBrut: montantBrut || undefined });
    return this.http.get<FraisPer>(this.api.url + address, { params });
  }

  /** `signe` dates the signature of the mandate: now. */
  postVersementPer(
    body: object,
    idContrat: string,
    numAffilie: string,
    { statutRib, signe, deductible = 'O' }: { statutRib?: string; signe?: boolean; deductible?: OuiNon } = {},
  ) {
    const params = query({ deductible, dateSignature: signe ? new Date().toISOString() : undefined, statutRib });
    return this.http.post<{ message: { referenceOperation: string } }>(
      this.api.url + path`/api/individu/per/versement/${idContrat}/${numAffilie}`,
      body,
      { params },
    );
  }

  postUploadRib(documents: object[], idContrat: string, numAffilie: string, refOpe: string): Observable<unknown> {
    return this.http.post(
      this.api.url + path`/api/individu/per/${idContrat}/${numAffilie}/uploadRib/${refOpe}`,
      documents,
    );
  }

  getOperationsEnCours(idInd: string, nature: string, filtres: Record<string, string> = {}): Observable<unknown> {
    const params = { ...filtres, limit: 10, nature };
    return this.http.get(this.api.url + path`/api/individu/per/${idInd}/operations`, { params });
  }
}
