import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, query, toList } from '@vek/services';
import { map, type Observable } from 'rxjs';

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

  getArticlesPopulaires(topicType: string, portalId: string): Observable<KbArticleRef[]> {
    return this.http
      .get<KbArticleRef[]>(`${this.api.url}/api/egain/kb/getArticlesPopulaires`, {
        params: query({ topicType, portalId }),
      })
      .pipe(toList());
  }

  getArticle({ id, kbId }: KbArticleRef): Observable<KbArticle | undefined> {
    const params = query({ articleId: id, portalId: kbId });
    return this.http.get<KbArticle[]>(`${this.api.url}/api/egain/kb/getArticle`, { params }).pipe(
      toList(),
      map(([article]) => article),
    );
  }
}
