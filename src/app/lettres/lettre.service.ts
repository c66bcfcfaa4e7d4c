import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { type Trace } from '@app/core/flux';
import {
  type BulletinEnregistre,
  type ChoixEcheance,
  type ChoixJours,
  type ChoixPrime,
} from '@app/core/operation/lettres';
import { type CredentialOrSMSCode } from '@app/core/security';
import { API_CONFIG, needed, path } from '@vek/calls';
import { map, type Observable } from 'rxjs';

/** Sends the saver's answer to a letter of the employer. */
@Injectable({ providedIn: 'root' })
export class LettreService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  /** A bonus, or days. */
  repondre(id: string, choix: ChoixPrime | ChoixJours, proof: CredentialOrSMSCode): Observable<Trace[]> {
    return this.post(path`/api/operation/bulletinOptions/${id}`, { ...choix, ...proof });
  }

  repondreEcheance(id: string, choix: ChoixEcheance, proof: CredentialOrSMSCode): Observable<Trace[]> {
    return this.post(path`/api/operation/echeanceLegale/${id}`, { ...choix, ...proof }, { valeurExterne: false });
  }

  private post(adresse: string, body: object, params = {}): Observable<Trace[]> {
    return this.http.post<{ data: BulletinEnregistre }>(this.api.url + adresse, body, { params }).pipe(
      map((answer) => needed(needed(answer).data)),
      map(({ idOpeInd, idEnt }) => [{ idOpeInd, idEnt }]),
    );
  }
}
