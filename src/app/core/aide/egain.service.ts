import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { API_CONFIG, query, toList } from '@vek/calls';
import { forkJoin, map, type Observable, of } from 'rxjs';
import { ConfigState } from '../config';
import { ConfigProvider } from '../config/config.provider';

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
  related?: { article?: KbArticleRef[]; externalArticle?: { url: string; name: string }[] };
}

/** A theme: it holds others, or articles. */
export interface KbTopic {
  topic: { id: string; name: string };
  topicTree?: KbTopic[];
}

/** Without its name or its id an entry can't be chosen; the others can. */
const avecNom = <T extends { id: string; name: string }>(entree?: T) => !!entree?.id && !!entree.name;

const lisibles = (themes: readonly KbTopic[]): KbTopic[] =>
  themes
    .filter(({ topic }) => avecNom(topic))
    .map((theme) => ({ ...theme, topicTree: lisibles(theme.topicTree ?? []) }));

/**
 * The keeper of the savings plans, or the insurer of the retirement contracts: they answer questions about their own.
 */
export type Teneur = 'vek' | 'bqa';

/** The knowledge base, through the back end. */
@Injectable({ providedIn: 'root' })
export class EgainService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);
  private readonly config = inject(ConfigProvider);
  private readonly store = inject(Store);
  private readonly portails = this.store.selectSignal(ConfigState.idKb);
  private readonly langue = this.store.selectSignal(LexivoState.activeLng);

  /** Without a portal for the language nothing is asked for, or shown. */
  getPortail(teneur: Teneur = 'vek'): string | undefined {
    const portails = (this.config.edition.hasArticles && this.portails()[this.langue()]) || [];
    return (teneur === 'bqa' ? portails[1] : undefined) ?? portails[0];
  }

  /** Of one topic, or of several, joined by commas; an article of two topics comes once. */
  getArticlesPopulaires(topicTypes: string, portalId: string): Observable<KbArticleRef[]> {
    if (!this.config.edition.hasArticles) return of([]);
    const lists = topicTypes
      .split(',')
      .map((topicType) => this.getArticles('getArticlesPopulaires', { topicType, portalId }));
    return forkJoin(lists).pipe(
      map((found) => [...new Map(found.flat().map((article) => [article.id, article])).values()]),
    );
  }

  getArticle({ id, kbId }: Pick<KbArticleRef, 'id' | 'kbId'>): Observable<KbArticle | undefined> {
    if (!this.config.edition.hasArticles) return of(undefined);
    return this.get<KbArticle[]>('getArticle', { articleId: id, portalId: kbId }).pipe(
      toList(),
      map(([article]) => article),
    );
  }

  search(q: string, portalId: string) {
    return this.getArticles('search', { q, portalId });
  }

  getTopics(portalId: string) {
    return this.get<KbTopic[]>('getTopics', { portalId }).pipe(toList(), map(lisibles));
  }

  getArticlesOfTopic(topicId: string, portalId: string) {
    return this.getArticles('getArticles', { topicId, portalId });
  }

  private getArticles(call: string, params: Record<string, string>) {
    return this.get<KbArticleRef[]>(call, params).pipe(
      toList(),
      map((articles) => articles.filter(avecNom)),
    );
  }

  private get<T>(call: string, params: Record<string, string>): Observable<T> {
    return this.http.get<T>(`${this.api.url}/api/egain/kb/${call}`, { params: query(params) });
  }
}
