/*
 * Wraps the back end's calls for alerts and for the thresholds and reports set on funds. Lists of
 * alerts pass through one private method, which gives an id to those that come without;
 * acknowledging an alert later relies on the isSansId mark set there to choose its call. Nothing
 * is cached here, and a request goes out only when its observable is subscribed to.
 */
import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { API_CONFIG, path, query, runsOn, toList } from '@vek/calls';
import { concat, map, type Observable, toArray } from 'rxjs';
import { ConfigState } from '../config';
import { type Alerte, type AlerteFonds, type Categorie } from './alerte.model';

/** News comes without an id: its words are its own. */
const withId = (alerte: Alerte): Alerte =>
  alerte.id
    ? alerte
    : { ...alerte, id: [alerte.codeMaquetteAlerte, alerte.title, alerte.body].join('-'), isSansId: true };

@Injectable({ providedIn: 'root' })
export class AlerteService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);
  private readonly store = inject(Store);

  /** Alerts of these categories, in the saver's language. */
  getAlertes(...categories: Categorie[]) {
    return this.listIci({ categories: categories.join() });
  }

  /** Those of a code, wherever they stand. */
  getAlertesDeCode(codes: 'COMM-OFAC' | 'SMB-MESSAGES-NONLUS') {
    return this.listIci({ codes });
  }

  private listIci(params: Record<string, string>) {
    // Matched in upper case: 'en' finds the entry whose codeIso2 is 'EN', and its langId is sent.
    // A language that is not in the list falls back to 'FRA'.
    const code = this.store.selectSnapshot(LexivoState.languageCode).toUpperCase();
    const langue = this.store.selectSnapshot(ConfigState.langues).find(({ codeIso2 }) => codeIso2 === code);
    return this.list('/api/alertes', { langue: langue?.langId ?? 'FRA', ...params });
  }

  getAlerteAcquittable(lang: string) {
    return this.list('/api/alertes/acquittables', { lang });
  }

  /** Words can be too long for an address. */
  acquitteAlerte({ id = '', isSansId }: Alerte): Observable<unknown> {
    if (isSansId) return this.eteindreAlerte([id]);
    return this.http.put(this.api.url + path`/api/alertes/acquittables/${id}`, null);
  }

  eteindreAlerte(ids: string[]): Observable<unknown> {
    return this.http.put(`${this.api.url}/api/alertes/eteindre`, { ids });
  }

  getAlertesFonds(idFonds: string) {
    const params = { statut: 'EN_COURS' };
    return this.http.get<AlerteFonds[]>(this.api.url + path`/api/fonds/${idFonds}/alertes`, { params }).pipe(toList());
  }

  /** Creates the alerts of a fund, or changes those that it has; the others end. */
  saveAlertesFonds(tenues: readonly AlerteFonds[], voulues: readonly AlerteFonds[]): Observable<unknown> {
    const getAdresse = ({ idFonds }: AlerteFonds) => this.api.url + path`/api/fonds/${idFonds}/alertes`;
    // Starts with all held alerts; those that match a wanted one leave the set, and the rest are
    // deleted. With VL/PLAFOND 7 and REPORT 9 held, and VL/PLAFOND and VL/PLANCHER wanted, the
    // calls are a PUT on 7, a POST, then a DELETE of 9.
    const finies = new Set(tenues);
    const calls = voulues.map((alerte) => {
      // Type and sens identify an alert within the fund, not its id or valeur, so a changed
      // threshold updates the held one.
      const tenue = tenues.find(({ sens, type }) => sens === alerte.sens && type === alerte.type);
      if (!tenue?.id) return this.http.post(getAdresse(alerte), alerte);
      finies.delete(tenue);
      return this.http.put(getAdresse(alerte) + path`/${tenue.id}`, alerte);
    });
    const fins = [...finies].map((alerte) => this.http.delete(getAdresse(alerte) + path`/${alerte.id ?? ''}`));
    // concat starts a call only after the one before has completed, so a failure keeps the later
    // ones, deletions included, from being sent. toArray emits once at the end, with an empty
    // array if there was nothing to do.
    return concat(...calls, ...fins).pipe(toArray());
  }

  private list(address: string, params: Record<string, string>) {
    return this.http
      .get<{ alertes?: Alerte[] }>(this.api.url + address, { params: query(params), context: runsOn() })
      .pipe(
        toList('alertes'),
        map((alertes) => alertes.map(withId)),
      );
  }
}
