import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, needed, path, runsOn, toList, withLists } from '@vek/calls';
import { map, type Observable } from 'rxjs';

/** A message that the account keeper publishes to its savers. */
export interface Actualite {
  id: string;
  /** To the millisecond: it tells what was read before, and what was not. */
  date: string;
  titre: string;
  /** "smb": one to answer in the mailbox. */
  type: 'groupe_news' | 'smb';
}

export interface DetailActualite {
  messageId: string;
  /** HTML. */
  content?: string;
  attachments: { id: string; name: string }[];
}

@Injectable({ providedIn: 'root' })
export class ActualitesService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  /** Newest first. */
  getActualites(): Observable<Actualite[]> {
    return this.http.get<Actualite[]>(`${this.api.url}/api/messagerie/news`, { context: runsOn() }).pipe(
      toList(),
      // Without one of these it can't be told from others, or opened.
      map((actualites) =>
        actualites
          .filter(({ id, titre, date }) => id && titre && date)
          .sort((a, b) => Date.parse(b.date) - Date.parse(a.date)),
      ),
    );
  }

  getDetail(id: string): Observable<DetailActualite> {
    return this.http
      .get<DetailActualite | null>(this.api.url + path`/api/messagerie/news/${id}`)
      .pipe(map((detail) => withLists(needed(detail), 'attachments')));
  }

  /** Where an attachment opens. */
  getAdressePiece(id: string, idPiece: string): Observable<string> {
    return this.http
      .get<{ attachment: { contentUrl: string }[] }>(
        this.api.url + path`/api/messagerie/news/${id}/attachment/${idPiece}`,
      )
      .pipe(map(({ attachment }) => new URL(attachment[0].contentUrl, this.api.url || location.href).href));
  }

  /** Everything published until then counts as read. */
  majDateDerNewsLue(dtDerNewsLue: string) {
    return this.http.put(`${this.api.url}/api/individu/majDateDerNewsLue`, null, { params: { dtDerNewsLue } });
  }
}
