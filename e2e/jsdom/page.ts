import '@angular/compiler';
import type { EventEmitter } from 'node:events';
import { HttpBackend, type HttpRequest } from '@angular/common/http';
import type { ApplicationRef } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { Router } from '@angular/router';
import { AppComponent } from '@app/app.component';
import { appConfig } from '@app/app.config';
import type { FastifyInstance } from 'fastify';
import { from } from 'rxjs';
import { vi } from 'vitest';
import { appeler } from './appel.ts';
import { completerFenetre, oublierEcoutes } from './fenetre.ts';
import { lire, Locator } from './locator.ts';

/** Milliseconds by which the clock leaps after an action, and where something is still to come: a pause is over then. */
const INSTANT = 20;
export const PAUSE = 400;
/** While calls are on their way: the application would give up what takes long. */
const PAS = 5;
/** Nobody waits longer for an answer that is held back. */
const PATIENCE = 1_000;

completerFenetre();

interface Question {
  data?: object;
  headers?: Record<string, string>;
}

/** The whole application in this process, with the members of Playwright's page that journeys without a browser use. */
export class Page {
  private application?: ApplicationRef;
  private enCours = 0;
  /** The application has asked for its page anew, which this window can't load. */
  private isAnew = false;
  private readonly document = new Locator(this, '', () => [document.documentElement]);
  readonly getByRole = this.document.getByRole;
  readonly getByLabel = this.document.getByLabel;
  readonly getByText = this.document.getByText;
  readonly locator = this.document.locator;
  readonly url = () => location.href;

  constructor(private readonly app: FastifyInstance) {
    const { jsdom } = globalThis as unknown as { jsdom: { virtualConsole: EventEmitter } };
    jsdom.virtualConsole.removeAllListeners('jsdomError');
    jsdom.virtualConsole.on('jsdomError', ({ message }: Error) => (this.isAnew ||= message.includes('navigation')));
    vi.stubGlobal('fetch', async (url: string) => {
      const { body, statusCode: status } = await this.suivre(app.inject(url));
      return new Response(body, { status });
    });
    sessionStorage.clear();
    localStorage.clear();
    history.pushState(null, '', '/offline.html');
  }

  private suivre<T>(reponse: Promise<T>): Promise<T> {
    this.enCours++;
    return reponse.finally(() => setImmediate(() => this.enCours--));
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
    const isNavigation = () => !!this.application?.injector.get(Router).currentNavigation();
    // Scripts don't know this clock.
    if (pause === PAUSE) await vi.dynamicImportSettled();
    for (let tours = 0, attente = 0; tours < 3 && attente < PATIENCE; tours++, attente += PAS) {
      if (this.isAnew) return this.reload();
      if (!this.enCours && isNavigation()) await vi.dynamicImportSettled();
      await this.battre(this.enCours || isNavigation() ? PAS : pause);
      if (this.enCours || isNavigation()) tours = 0;
    }
  }

  fermer() {
    this.application?.destroy();
    this.application = undefined;
    oublierEcoutes();
    vi.clearAllTimers();
    document.body.replaceWith(document.createElement('body'));
  }

  async goto(url: string) {
    const { hash, pathname } = new URL(url, location.href);
    if (pathname !== '/') return this.fermer();
    if (this.application) {
      location.hash = hash;
      return this.calme();
    }
    history.pushState(null, '', `/${hash}`);
    return this.reload();
  }

  async reload() {
    this.isAnew = false;
    this.fermer();
    document.body.innerHTML = '<app-root></app-root>';
    const handle = (request: HttpRequest<unknown>) => from(this.suivre(appeler(this.app, request)));
    this.application = await bootstrapApplication(AppComponent, {
      providers: [...appConfig.providers, { provide: HttpBackend, useValue: { handle } }],
    });
    await this.calme(PAUSE);
  }

  readonly evaluate = async <T, A>(run: (argument?: A) => T, argument?: A) => run(argument);

  readonly clock = {
    install: async () => undefined,
    runFor: async (duree: number) => void (await vi.advanceTimersByTimeAsync(duree)),
  };

  toString() {
    return `${this.url()} ${lire(document.body)}`;
  }
}
