import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { type Observable } from 'rxjs';
import { API_CONFIG, path, query } from '@vek/calls';

export interface PaiementPel {
  email: string;
  montant: number;
  numAffilie: string;
  idContrat: string;
  /** The contract's mirror account. */
  compteReflet: string;
}

/** Access to the embedded card form. */
export interface AccesCarte {
  /** Names this payment; it serves once. */
  formToken: string;
  /** Shop number, a colon, the key. */
  tessaroPublicKey: string;
  /** Where the vendor's files are. */
  tessaroUrl: string;
}

/** Card forms of the payment gateways: a fragment of a page, or the token of the embedded form. */
@Injectable({ providedIn: 'root' })
export class PrestaCbService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  callPrestaCB(
    idOpeInd: string,
    prestaCB: string,
    langue: string,
    email: string,
    isTessaroActive = false,
  ): Observable<string | AccesCarte> {
    const params = { web: this.api.web, email };
    if (prestaCB === 'PAYBOX') return this.page(path`/api/paybox/payment/call/${idOpeInd}/${langue}`, params);
    if (!isTessaroActive) return this.page(path`/api/cb/${idOpeInd}`, params);
    return this.http.get<AccesCarte>(this.api.url + path`/api/tessaro/payment/call/${idOpeInd}/${langue}`, { params });
  }

  callPrestaCBPel(idOpeInd: string, langue: string, paiement: PaiementPel) {
    return this.page(path`/api/payboxPel/payment/call/${idOpeInd}/${langue}`, { ...paiement, web: this.api.web });
  }

  private page(address: string, params: object) {
    return this.http.get(this.api.url + address, { params: query({ ...params }), responseType: 'text' });
  }
}
