import '@angular/compiler';
import { EventEmitter } from 'node:events';
import { HttpBackend, type HttpRequest } from '@angular/common/http';
import type { ApplicationRef } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { Router } from '@angular/router';
import type { FastifyInstance } from 'fastify';
import { from, NEVER } from 'rxjs';
import { vi } from 'vitest';
import { Detours } from './detours.ts';
import { arriver, completerFenetre, oublierEcoutes } from './fenetre.ts';
import { evaluer, lire, Locator } from './locator.ts';
import { ecran, lireStyles, TELEPHONE } from './style.ts';

/** Milliseconds by which the clock leaps after an action, and where something is still to come: a pause is over then. */
const INSTANT = 20;
export const PAUSE = 400;
/** While calls are on their way: the application would give up what takes long. */
const PAS = 5;
/** Nobody waits longer for an answer that is held back. */
const PATIENCE = 1_000;

/** The real one. */
const { setTimeout } = globalThis;

completerFenetre();

const rien = () => undefined;
const SUR_PLACE = { go: rien, back: rien, forward: rien, pushState: rien, replaceState: rien };

interface Question {
  data?: object;
  headers?: Record<string, string>;
}

/** The whole application in this process, with the members of Playwright's page that journeys without a browser use. */
export class Page {
  private application?: ApplicationRef;
  private enCours = new Set<Promise<unknown>>();
  private isFermee = false;
  /** The application has asked for its page anew, which this window can't load. */
  private isAnew = false;
  private readonly document = new Locator(this, '', () => [document.documentElement]);
  readonly getByRole = this.document.getByRole;
  readonly getByLabel = this.document.getByLabel;
  readonly getByText = this.document.getByText;
  readonly locator = this.document.locator;
  readonly url = () => location.href;
  private readonly detours = new Detours();
  readonly route = this.detours.ajouter;
  readonly unroute = this.detours.oublier;
  private readonly annonces = new EventEmitter();
  readonly on = (quoi: 'pageerror', dire: (erreur: Error) => void) => this.annonces.on(quoi, dire);
  readonly waitForEvent = (quoi: 'load') => new Promise((suite) => this.annonces.once(quoi, suite));

  /** A journey that took too long goes no further. */
  private static ouverte: Page;

  constructor(private readonly app: FastifyInstance) {
    Page.ouverte = this;
    const { jsdom } = globalThis as unknown as { jsdom: { virtualConsole: EventEmitter } };
    jsdom.virtualConsole.removeAllListeners('jsdomError');
    jsdom.virtualConsole.on('jsdomError', (erreur: Error) => {
      if (erreur.message.includes('navigation')) this.isAnew = true;
      else if (!/^Not implemented/i.test(erreur.message)) this.annonces.emit('pageerror', erreur);
    });
    vi.stubGlobal('fetch', async (url: string) => {
      const { body, statusCode: status } = await this.suivre(app.inject(url));
      return new Response(body, { status });
    });
    Object.assign(ecran, TELEPHONE);
    sessionStorage.clear();
    localStorage.clear();
    history.pushState(null, '', '/offline.html');
  }

  /** An answer for the page that asked: for no other one. */
  private suivre<T>(reponse: Promise<T>): Promise<T> {
    const { enCours } = this;
    enCours.add(reponse);
    return new Promise((suite, echec) => {
      const finir = (dire: () => void) => {
        if (enCours !== this.enCours) return;
        dire();
        setImmediate(() => enCours.delete(reponse));
      };
      reponse.then(
        (recue) => finir(() => suite(recue)),
        (raison) => finir(() => echec(raison)),
      );
    });
  }

  /** A call beside the application. */
  private async demander(method: 'GET' | 'POST' | 'PUT' | 'DELETE', url: string, { data, headers }: Question = {}) {
    let isRecue = false;
    const reponse = this.app.inject({ method, url, payload: data, headers }).finally(() => (isRecue = true));
    while (!isRecue) await this.battre(PAS);
    const { statusCode, body } = await reponse;
    return { ok: () => statusCode < 400, json: async () => JSON.parse(body), text: async () => body };
  }

  readonly request = {
    get: (url: string, question?: Question) => this.demander('GET', url, question),
    post: (url: string, question?: Question) => this.demander('POST', url, question),
    put: (url: string, question?: Question) => this.demander('PUT', url, question),
    delete: (url: string, question?: Question) => this.demander('DELETE', url, question),
  };

  private async battre(duree: number) {
    vi.advanceTimersByTime(duree);
    await new Promise((suite) => setImmediate(suite));
  }

  /** Nothing is on its way any more. With a `PAUSE` what waits for one has had it. */
  async calme(pause = INSTANT): Promise<void> {
    if (Page.ouverte !== this) throw new Error('This journey is over.');
    const isNavigation = () => !!this.application?.injector.get(Router).currentNavigation();
    // Scripts don't know this clock.
    if (pause === PAUSE) await vi.dynamicImportSettled();
    lireStyles();
    for (let tours = 0, attente = 0; tours < 3 && attente < PATIENCE; tours++, attente += PAS) {
      if (this.isAnew) return this.recharger();
      if (!this.enCours.size && isNavigation()) await vi.dynamicImportSettled();
      await this.battre(this.enCours.size || isNavigation() ? PAS : pause);
      if (this.enCours.size || isNavigation()) tours = 0;
    }
  }

  /** Before each look at what is expected. What is long in coming may not know this clock: it has real time too. */
  async regarder(regards: number) {
    if (regards > 3) await new Promise((suite) => setTimeout(suite, 25));
    await this.calme(regards ? PAUSE : undefined);
  }

  /** The page is gone at once, as in a browser: what the application still does while it ends changes nothing. */
  async fermer() {
    const gardes = [sessionStorage, localStorage].map((garde) => [garde, { ...garde }] as const);
    Object.assign(history, SUR_PLACE);
    this.isFermee = true;
    this.enCours = new Set();
    await vi.dynamicImportSettled();
    await this.battre(PAUSE);
    this.application?.destroy();
    await this.battre(PAUSE);
    this.application = undefined;
    oublierEcoutes();
    const maintenant = Date.now();
    vi.clearAllTimers();
    // The clock would go back with them.
    vi.setSystemTime(maintenant);
    vi.resetModules();
    document.head.replaceChildren();
    document.body.replaceWith(document.createElement('body'));
    for (const [garde, contenu] of gardes) {
      garde.clear();
      Object.assign(garde, contenu);
    }
    for (const nom of Object.keys(SUR_PLACE)) Reflect.deleteProperty(history, nom);
    Object.assign(history, { go: this.aller, back: () => this.aller(-1), forward: () => this.aller(1) });
    this.isFermee = this.isAnew = false;
  }

  async goto(url: string) {
    const { hash, pathname } = new URL(url, location.href);
    if (pathname !== '/') return this.fermer();
    if (this.application) {
      location.hash = hash;
      return this.calme();
    }
    history.pushState(null, '', `/${hash}`);
    return this.recharger();
  }

  readonly reload = () => this.recharger();
  readonly goBack = () => this.aller(-1).then(() => this.calme(PAUSE));
  readonly goForward = () => this.aller(1).then(() => this.calme(PAUSE));

  /** A move in the history comes about later, as an answer does. */
  private readonly aller = (pas: number) => {
    History.prototype.go.call(history, pas);
    return this.suivre(arriver());
  };

  private async recharger() {
    await this.fermer();
    document.body.innerHTML = '<app-root></app-root>';
    const appeler = async (request: HttpRequest<unknown>) => {
      const url = location.origin + request.urlWithParams;
      return this.detours.appeler(this.app, request, url).finally(() => this.annonces.emit('reponse', url));
    };
    const handle = (request: HttpRequest<unknown>) => (this.isFermee ? NEVER : from(this.suivre(appeler(request))));
    // Its modules begin anew too.
    const [{ AppComponent }, { appConfig }] = await Promise.all([
      import('@app/app.component'),
      import('@app/app.config'),
    ]);
    this.application = await bootstrapApplication(AppComponent, {
      providers: [...appConfig.providers, { provide: HttpBackend, useValue: { handle } }],
    });
    await this.calme(PAUSE);
    this.annonces.emit('load');
  }

  readonly viewportSize = () => ({ ...ecran });
  setViewportSize(taille: typeof ecran) {
    Object.assign(ecran, taille);
    dispatchEvent(new Event('resize'));
    return this.calme();
  }
  readonly waitForTimeout = (duree: number) => this.calme(duree);
  /** The clock goes on once somebody waits. */
  waitForResponse(appel: RegExp): PromiseLike<void> {
    let isVenue = false;
    this.annonces.on('reponse', (url: string) => (isVenue ||= appel.test(url)));
    const attendre = async () => {
      for (let attente = 0; !isVenue; attente += PAUSE) {
        if (attente > 20_000) throw new Error(`${appel} has no answer: ${this}`);
        await this.calme(PAUSE);
      }
    };
    return { then: (suite, echec) => attendre().then(suite, echec) };
  }
  async evaluate<T, A>(run: (argument: A) => T, argument: A) {
    await this.calme();
    return evaluer(run, argument);
  }

  readonly clock = {
    install: async () => undefined,
    runFor: async (duree: number) => void (await vi.advanceTimersByTimeAsync(duree)),
  };

  toString() {
    return `${this.url()} ${lire(document.body)}`;
  }
}
