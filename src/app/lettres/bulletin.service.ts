/*
 * Sends an answer over one of two ways: a bonus or days go straight to the bulletin address by
 * HTTP, a maturity goes through AmedService. On both ways the choice and the saver's proof are
 * merged into one flat object, and what comes back has to pass needed before the caller gets it as
 * the recorded answer.
 */
import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { AmedService, type ChoixEcheanceLegale } from './echeance/amed.service';
import { API_CONFIG, needed, path } from '@vek/calls';
import { map, type Observable } from 'rxjs';
import { type CredentialOrSMSCode } from '@app/core/security/auth.model';
import { type BulletinEnregistre, type ChoixJours, type ChoixPrime } from '@app/core/operation/bulletin.model';

/** Sends the saver's answer to a letter of the employer. */
@Injectable({ providedIn: 'root' })
export class BulletinService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);
  private readonly amed = inject(AmedService);

  /** A bonus, or days. */
  postBulletin(id: string, choix: ChoixPrime | ChoixJours, proof: CredentialOrSMSCode): Observable<BulletinEnregistre> {
    // The request goes out on subscription, and once more for each further one. The proof is
    // spread last, so it wins where a key is in both. The answer is checked first, then the data
    // inside it.
    return this.http
      .post<{ data: BulletinEnregistre }>(this.api.url + path`/api/operation/bulletinOptions/${id}`, {
        ...choix,
        ...proof,
      })
      .pipe(map((answer) => needed(needed(answer).data)));
  }

  postEcheance(id: string, choix: ChoixEcheanceLegale, proof: CredentialOrSMSCode): Observable<BulletinEnregistre> {
    return this.amed
      .validateAmed(id, { ...choix, ...proof })
      .pipe(map((data) => needed(data as BulletinEnregistre | null)));
  }
}
