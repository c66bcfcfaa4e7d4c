import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, query, toList } from '@vek/services';
import { map, type Observable, of } from 'rxjs';
import { CONFIG_PROVIDER, Tcc } from '../config';

/** An article of the knowledge base, as lists name it. */
export interface KbArticleRef {
  id: string;
  /** The portal that it is read under. */
  kbId: string;
  name: string;
}

export interface KbArticle extends KbArticleRef {
  /** HTML. */
  content: string;
}

/** The knowledge base, through the back end. */
@Injectable({ providedIn: 'root' })
export class EgainService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);
  private readonly config = inject(CONFIG_PROVIDER);

  /** One edition has no articles of its own. */
  get hasArticles() {
    return this.config.configTCC !== Tcc.WEX;
  }

  getArticlesPopulaires(topicType: string, portalId: string): Observable<KbArticleRef[]> {
    if (!this.hasArticles) return of([]);
    return this.http
      .get<KbArticleRef[]>(`${this.api.url}/api/egain/kb/getArticlesPopulaires`, {
        params: query({ topicType, portalId }),
      })
      .pipe(toList());
  }

  getArticle({ id, kbId }: KbArticleRef): Observable<KbArticle | undefined> {
    if (!this.hasArticles) return of(undefined);
    const params = query({ articleId: id, portalId: kbId });
    return this.http.get<KbArticle[]>(`${this.api.url}/api/egain/kb/getArticle`, { params }).pipe(
      toList(),
      map(([article]) => article),
    );
  }
}
