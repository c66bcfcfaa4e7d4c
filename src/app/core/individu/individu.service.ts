import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, needed, path, query, runsOn, toList, withLists } from '@vek/calls';
import { map, type Observable } from 'rxjs';
import { type Consentement, type ContratsPer, GammeConsentements, type Individu } from './individu.model';

/** Labels, with their values, that a saver has read. */
export interface Acquittement {
  listeBnEvtDetail: { donnee: string; valeurAvant: string; valeurApres: string }[];
}

/** The saver record, what hangs on it, and the saver's choices. */
@Injectable({ providedIn: 'root' })
export class IndividuService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);
  private readonly url = (address: string) => `${this.api.url}/api/${address}`;

  getIndividu() {
    return this.http.get<Individu | null>(this.url('individu'), { context: runsOn() }).pipe(
      map(needed),
      map((individu) => ({ ...individu, individuProfilDto: individu.individuProfilDto ?? {} })),
    );
  }

  getContratsPer() {
    return this.http
      .get<ContratsPer | null>(this.url('individu/per/contrats'), { context: runsOn() })
      .pipe(map((answer) => withLists(answer, 'contrats')));
  }

  acceptCGU(): Observable<unknown> {
    return this.http.put(this.url('individu/cgu'), null);
  }

  /** Whether the saver holds something under an employer. */
  getVerificationPositionFonds(idEnt: string): Observable<boolean> {
    return this.http
      .get<{ hasPos?: boolean } | null>(this.api.url + path`/api/individu/entreprises/${idEnt}/positions`)
      .pipe(map((answer) => !!answer?.hasPos));
  }

  /** Records that the saver has read a fund's alert, or that it is being recycled. */
  generationEvenementAcquitement(acquittement: Acquittement): Observable<unknown> {
    return this.http.post(this.url('individu/evenements/acquittement'), acquittement);
  }

  // Consents and preferences

  getListeConsentements() {
    const gammes = Object.values(GammeConsentements).join(',');
    return this.http.get<Consentement[]>(this.url('individuConsentements'), { params: { gammes } }).pipe(
      toList(),
      // Without a name nobody knows what is consented to.
      map((consentements) => consentements.filter(({ nomProduit }) => nomProduit)),
    );
  }

  putConsentementsCommunication({ gamme, famille, ...consentement }: Consentement): Observable<unknown> {
    return this.http.put(this.url('individuConsentements/update'), consentement, {
      params: gamme ? query({ gammeProduit: gamme, familleProduit: famille }) : {},
    });
  }

  /** Consents of one family. */
  putListeConsentementsCommunication(consentements: Consentement[]): Observable<unknown> {
    const [{ gamme, famille }] = consentements;
    return this.http.put(
      this.url('individuListeConsentements/update'),
      { consentements },
      { params: query({ gammeProduit: gamme, familleProduit: famille }) },
    );
  }

  sendPreference(preference: string, choice: 'Y' | 'N'): Observable<unknown> {
    return this.http.put(this.url('individu/preferences'), { preference, choice });
  }

  putProfilage(profilage: boolean): Observable<unknown> {
    return this.http.put(this.url('individu/profilage'), { profilage });
  }

  // Linked account

  linkAccountVisAgreg(account: { username: string; password: string; code?: string }): Observable<unknown> {
    return this.http.post(this.url('individu/compteLie'), account);
  }

  /** Absent when it is not known. */
  getLinkedAccountAmount(): Observable<number | undefined> {
    return this.http
      .get<{ montant?: number } | null>(this.url('individu/compteLie'))
      .pipe(map((answer) => ((answer?.montant ?? -1) < 0 ? undefined : answer?.montant)));
  }

  desactLinkedAccount(): Observable<unknown> {
    return this.http.delete(this.url('individu/compteLie'));
  }
}
