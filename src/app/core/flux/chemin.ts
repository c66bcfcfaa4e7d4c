import { computed, inject, linkedSignal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { filter, map } from 'rxjs';
import { getPageAvant, getPagesAvant } from '../app/pages-avant';

/** A question, with the addresses of the pages that ask it; none when its answer is known already. */
export type Question = readonly string[];

/**
 * The way through a flow: its questions in their order, the last one being the page that sends.
 *
 *     readonly chemin = new Chemin(() => [
 *       ['/versement'],
 *       this.plans().map(({ code }) => `/versement/versement-support/${code}`),
 *       this.isCompteConnu() ? [] : ['/versement/mode-reglement'],
 *       ['/versement/versement-recap'],
 *     ]);
 *
 * `<app-etape>` shows where the saver is and leads back, from the first page to where he came
 * from; `avancer()` leads on.
 */
export class Chemin {
  private readonly router = inject(Router);
  /** The opened page. */
  readonly url = toSignal(
    this.router.events.pipe(
      filter((event) => event instanceof NavigationEnd),
      map(() => this.router.url),
    ),
    { initialValue: this.router.url },
  );
  /** The opened page stays among them while it makes its own answer known. */
  private readonly posees = linkedSignal<{ url: string; questions: readonly Question[] }, readonly Question[]>({
    source: () => ({ url: this.url(), questions: this.questions() }),
    computation: ({ url, questions }, avant) =>
      avant?.source.url === url
        ? questions.map((pages, i) =>
            pages.length ? pages : (avant.value[i] ?? []).filter((page) => this.isOuverte(page)),
          )
        : questions,
  });
  private readonly pages = computed(() => this.posees().flat());
  /** Of the opened page; after the last one for a page that was passed, and is opened from there. */
  private readonly place = computed(() => {
    // The address of a page can be the start of another's.
    const place = this.pages()
      .map((adresse) => this.isOuverte(adresse))
      .lastIndexOf(true);
    return place < 0 ? this.pages().length : place;
  });

  /** Does not change on the way, whatever the answers. */
  readonly total = computed(() => this.questions().length);
  readonly numero = computed(() => {
    const page = this.pages()[this.place()] ?? this.getAFaire();
    const question = this.posees().findIndex((pages) => pages.includes(page));
    return question < 0 ? this.total() : question + 1;
  });
  /** The first page that the saver sees: those before it were passed, or answered elsewhere. */
  readonly isPremiere = computed(() => !this.isQuestion(getPagesAvant().at(0) ?? ''));
  readonly retour = computed(() =>
    this.place() === this.pages().length
      ? this.getAFaire()
      : (this.pages()[this.place() - 1] ?? this.accueil?.() ?? this.getOrigine()),
  );

  constructor(
    readonly questions: () => readonly Question[],
    /** A page of its own that leads to the first question: the way back ends there. */
    private readonly accueil?: () => string,
    /** Where a page that was passed leads back to: the last one, unless an earlier one still asks something. */
    private readonly aFaire?: () => string,
  ) {}

  /** To the next page that asks something; from a page that was passed, back to the last one. */
  avancer(): Promise<boolean> {
    return this.router.navigateByUrl(this.pages()[this.place() + 1] ?? this.getAFaire());
  }

  /** Two pages may differ in nothing but what follows their address. */
  isOuverte(adresse: string): boolean {
    return getPage(adresse) === getPage(this.url()) && this.url().includes(adresse.split('?')[1] ?? '');
  }

  /** The page from which the saver has opened the flow; the open one may have been there under another address. */
  private getOrigine() {
    return getPageAvant((page) => this.isQuestion(page) || getPage(page) === getPage(this.url()));
  }
  private getAFaire() {
    return this.aFaire?.() ?? this.pages().at(-1)!;
  }
  private isQuestion(adresse: string) {
    return this.questions().flat().map(getPage).includes(getPage(adresse));
  }
}

/** The part of an address that names the page. */
const getPage = (adresse: string) => decodeURI(adresse.split(/[?#]/)[0]);
