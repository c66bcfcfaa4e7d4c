import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { API_CONFIG, query, securing } from '@vek/calls';
import { type Observable } from 'rxjs';
import { type CredentialOrSMSCode } from '../security/auth.model';
import { type AdressePostale } from './individu.model';

/** How the saver has to confirm a change: 1 by a code sent by SMS, 2 by the password. */
export interface Confirmation {
  numeroOperation: number;
  idEvenement: string;
}

export type OperationCode =
  | 'MAJ_COORD_BANCAIRE'
  | 'MAJ_COORD_POSTALE'
  | 'MAJ_ETAT_CIVIL'
  | 'MAJ_OFAC'
  | 'REMBOURSEMENT'
  | 'ARBITRAGE'
  | 'BULLETIN_OPTION'
  | 'VERSEMENT'
  | 'DIVEP';

/** With the bundle of its supporting documents. */
type Papiers<T> = T & { idLotUpload?: string };

export type EtatCivilChange = Papiers<{ civilite: string; nom: string; prenom: string }>;
export type DonneesFiscalesChange = Papiers<{
  villeNaissance: string;
  codePaysNaissance: string;
  nationalite: string;
  dateNaissance?: string;
  /** Of the identity document, where one was sent. */
  dateValidite: string | null;
}>;

/** Without documents the back end is told so. */
const prouver = <T>(change: Papiers<T>, preuve: CredentialOrSMSCode) => ({
  ...change,
  ...preuve,
  idLotUpload: change.idLotUpload ?? null,
});

const canalMaj = 'INTERNET';
const FROM_SAVER = { canalMaj, origine: 'SALARIE' };

/** Marks what is sent from the phone app. */
export const originOfPhone = (): Record<string, string> =>
  Capacitor.isNativePlatform() ? { origine: 'smartphone' } : {};

/** Where the saver lives and can be reached, who the saver is, and the proof that it is the saver who changes it. */
@Injectable({ providedIn: 'root' })
export class CoordonneesService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  /** The first step of every operation that is secured. */
  postConfirmOperation(listOperations: OperationCode[]) {
    return this.http.post<Confirmation>(
      `${this.api.url}/api/individu/confirmOperation`,
      { canal: 'WEBSAL', listOperations },
      { params: originOfPhone() },
    );
  }

  majEmail(email: string, idPco?: string): Observable<unknown> {
    return this.put('majEmail', null, { email, canalMaj, idPco });
  }

  /** A number typed as French may be saved as an overseas one. */
  majTelPortable(telPortable: string, idPco?: string): Observable<unknown> {
    return this.put('majTelPortable', null, { telPortable, idPco });
  }

  /** Checks the code that a pending change was confirmed with. 401 and 422 mean a wrong code. */
  validateOperation(code: string, idPco: string, confirms: 'email' | 'mobile'): Observable<unknown> {
    return this.put('validateOperation', null, {
      idPco,
      code,
      canalMaj,
      isConfirmedMail: confirms === 'email',
      isConfirmedMobile: confirms === 'mobile',
    });
  }

  majTelephone(change: { tel: string; mobileType: 'bureau' | 'domicile' }): Observable<unknown> {
    return this.put('majTelephone', change);
  }

  updatePaysFiscal(codePays: string): Observable<unknown> {
    return this.put('paysFiscal', { codePays });
  }

  /** The postal address is right although mail came back. */
  desactiveNPAI(): Observable<unknown> {
    return this.put('npai', null);
  }

  updateEtatCivil(change: EtatCivilChange, preuve: CredentialOrSMSCode): Observable<unknown> {
    return this.put('etatCivil', { ...prouver(change, preuve), ...FROM_SAVER }, originOfPhone());
  }

  updateAdresse(change: Papiers<AdressePostale>, preuve: CredentialOrSMSCode): Observable<unknown> {
    return this.put('adresse', { ...prouver(change, preuve), ...FROM_SAVER }, originOfPhone());
  }

  updateDonneesFiscales(change: DonneesFiscalesChange, preuve: CredentialOrSMSCode): Observable<unknown> {
    return this.put('donneesFiscales', prouver(change, preuve));
  }

  /** The validity date of an identity document that follows a change of tax data: it needs no proof. */
  updateDateValidite(piece: { dateValidite: string; idPco: string; idDs: string }): Observable<unknown> {
    return this.http.put(`${this.api.url}/api/individu/donneesFiscales`, piece);
  }

  private put<T>(address: string, body: unknown, params: Parameters<typeof query>[0] = {}) {
    return this.http.put<T>(`${this.api.url}/api/individu/${address}`, body, {
      params: query(params),
      context: securing(),
    });
  }
}
