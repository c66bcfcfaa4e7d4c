import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, path } from '@vek/calls';
import { type Observable } from 'rxjs';
import { originOfPhone } from './coordonnees.service';
import { type CredentialOrSMSCode } from '../security/auth.model';

export interface CompteBancaire {
  iban: string;
  bic: string;
}

/** An account that the back end has checked, with the bundle of its supporting documents. */
export interface CompteVerifie extends CompteBancaire {
  idLotUpload?: string;
}

/** A checked account and its uses: transfers to the saver, direct debits, or both. */
export interface ChangementIban extends CompteVerifie {
  type?: 'VIR' | 'PREL' | 'TOUS';
}

export type IbanChange = ChangementIban & CredentialOrSMSCode;

@Injectable({ providedIn: 'root' })
export class IbanService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  /** 406: the back end refuses the account. */
  postVerification(compte: CompteBancaire): Observable<unknown> {
    return this.http.post(`${this.api.url}/api/iban/verification`, compte);
  }

  putIban({ type = 'VIR', ...change }: IbanChange): Observable<unknown> {
    const body = { ...change, type, canalMaj: 'INTERNET', origine: 'SALARIE' };
    return this.http.put(`${this.api.url}/api/individu/iban`, body, { params: originOfPhone() });
  }

  /** Signs the mandate with which an account is debited. */
  createMandat(idIban: string): Observable<unknown> {
    return this.http.post(this.api.url + path`/api/iban/${idIban}/mandat`, null);
  }

  /** Ends a mandate through the change of bank details that brought it. */
  revoqueMandat(idPco: string): Observable<unknown> {
    return this.http.put(this.api.url + path`/api/pco/${idPco}/revoqueMandat`, null);
  }
}
