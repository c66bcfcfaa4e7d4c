import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { DomSanitizer, type SafeHtml } from '@angular/platform-browser';
import { Store } from '@ngxs/store';
import { LexivoState, LexivoProvider } from '@vek/texts';
import { API_CONFIG, needed, path, runsOn } from '@vek/calls';
import { map, type Observable, switchMap } from 'rxjs';
import { format } from '../utils/format';
import { cleanHtml } from './clean-html';
import { evaluate, type TemplateFunctions } from './evaluate';

/** HTML from outside, from the back end's text to the screen: load, fill in, clean, show. */
@Injectable({ providedIn: 'root' })
export class TemplateService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);
  private readonly store = inject(Store);
  private readonly lexivo = inject(LexivoProvider);
  private readonly sanitizer = inject(DomSanitizer);

  /** A page of the content system, ready to be shown. Fails where there is none. */
  loadPage(name: string, data: object = {}): Observable<SafeHtml> {
    return this.loadExternalContent(name).pipe(
      map((html) => needed(html?.trim() || null)),
      switchMap((html) => this.compileHtml(html, data)),
      switchMap((html) => this.sanitizeHtml(html)),
    );
  }

  /** Where a document of the content system opens, for a link. */
  getAddress(name: string): string {
    return `${this.api.url}${path`/public/external/${name}`}?locale=${this.lng}`;
  }

  /** A page of the content system as it is written. */
  loadExternalContent(name: string): Observable<string> {
    return this.http.get(this.api.url + path`/public/external/${name}`, {
      params: { locale: this.lng },
      responseType: 'text',
      context: runsOn(),
    });
  }

  /** Fills a text in. Values are escaped, but the text itself still has to be cleaned before it is shown. */
  async compileHtml(htmlText: string, data: object = {}): Promise<string> {
    const { parse } = await import('@handlebars/parser');
    return evaluate(parse(htmlText.replace(MARK, readMark)), data, this.functions);
  }

  /** The one way to show HTML from outside: cleaned, in a box that nothing of it can leave. */
  async sanitizeHtml(html: string): Promise<SafeHtml> {
    return this.sanitizer.bypassSecurityTrustHtml(`<div class="texte">${await cleanHtml(html)}</div>`);
  }

  private readonly functions: TemplateFunctions = {
    amount: (value: unknown) => format(value, 'amount', this.lng),
    percent: (value: unknown) => format(value, 'percent', this.lng),
    nb_parts: (value: unknown) => format(value, 'nb_parts', this.lng),
    date: (value: unknown) => format(value, 'date', this.lng),
    trad: (key: string, value?: unknown) => this.lexivo.translateKey(key + (value || '')),
    ifeq: (left: unknown, right: unknown) => left === right,
    ifCond: compare,
  };

  private get lng() {
    return this.store.selectSnapshot(LexivoState.activeLng);
  }
}

/** Never reads on past the next beginning, so that a text without an end takes no longer than any other. */
export const MARK = /{{(?:(?!{{)[^])*?}}+/g;

/** The content system escapes quotes and signs also where they belong to the template. */
const readMark = (mark: string) =>
  mark.includes('&') ? (new DOMParser().parseFromString(mark, 'text/html').body.textContent ?? '') : mark;

function compare(left: number, operator: string, right: number): boolean {
  switch (operator) {
    case '<':
      return left < right;
    case '<=':
      return left <= right;
    case '>':
      return left > right;
    case '>=':
      return left >= right;
    case '&&':
      return !!left && !!right;
    case '||':
      return !!left || !!right;
    default:
      return false;
  }
}
