import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { HttpBackend, type HttpEvent, type HttpRequest } from '@angular/common/http';
import {
  Component,
  createEnvironmentInjector,
  EnvironmentInjector,
  inject,
  type Provider,
  type ProviderToken,
  runInInjectionContext,
  type Type,
} from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { BrowserTestingModule, platformBrowserTesting } from '@angular/platform-browser/testing';
import {
  ActivatedRoute,
  ChildrenOutletContexts,
  GuardsCheckEnd,
  type OutletContext,
  Router,
  RouterOutlet,
} from '@angular/router';
import { appConfig } from '@app/app.config';
import { type SnackBar, ToastService } from '@app/core/app/toast.service';
import { AuthLoginSuccess } from '@app/core/security';
import { CadreLettreComponent } from '@app/lettres/cadre-lettre.component';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { CadreFluxComponent } from '@app/shared/flux/cadre-flux.component';
import { PARCOURS } from '@app/shared/flux/parcours';
import { ArgentEnRouteProvider } from '@app/shared/operation/argent-en-route.provider';
import { EnCoursProvider } from '@app/shared/operation/en-cours.provider';
import { Store } from '@ngxs/store';
import { HttpCancelService } from '@vek/calls';
import { LexivoProvider } from '@vek/texts';
import { firstValueFrom, from, type Observable } from 'rxjs';
import { vi } from 'vitest';
import type { Authentication } from '@app/core/security/auth.model';
import type { Confirmation } from '@app/core/individu';
import type { CredentialOrSMSCode } from '@app/core/security';
import { appeler } from '../jsdom/appel.ts';
import { oublierEcoutes } from '../jsdom/fenetre.ts';
import { serrer } from '../jsdom/style.ts';
import { Dialogues } from './dialogues.ts';
import { DialoguesOuverts, type Retards } from './retards.ts';
import type { Message } from '../../demo-backend/courrier/messages.ts';
import { PERMISSIONS } from '../../demo-backend/routes/session.ts';
import type { createServer } from '../../demo-backend/server.ts';

const TEXTES = join(import.meta.dirname, '../../demo-backend/textes');
const lireTextes = (langue: string) =>
  Object.fromEntries(
    globSync('*.json', { cwd: join(TEXTES, langue) }).map((fichier) => [
      fichier.slice(0, -'.json'.length).replace('.', ':'),
      JSON.parse(readFileSync(join(TEXTES, langue, fichier), 'utf8')),
    ]),
  );
const resources = { 'fr-FR': lireTextes('fr-FR'), 'en-GB': lireTextes('en-GB') };

/** A page waits for so long before it asks for what was typed. */
const PAUSE = 400;

/** The pages that were made before, and the buttons that were pressed, for any saver. */
const faites = new Set<unknown>();

TestBed.initTestEnvironment(BrowserTestingModule, platformBrowserTesting());

/** They tell more, and lead nowhere. */
const OUVREURS =
  'main button:is(.bouton--lien, .ligne, [aria-expanded=false]):enabled:not(:is(app-abandon, app-cb-tessaro, app-effet-evenement, app-help-tabs, app-inconnus) *)';
const OUI = { open: () => Promise.resolve(true), closeAll: () => Promise.resolve() };

/** What is drawn begins here. Who leaves a page gives up its reads. */
@Component({ imports: [RouterOutlet], template: '<router-outlet />' })
class Racine {
  constructor() {
    const [appels, router] = [inject(HttpCancelService), inject(Router)];
    router.events.subscribe(
      (event) =>
        event instanceof GuardsCheckEnd && event.urlAfterRedirects !== router.url && appels.cancelPendingRequests(),
    );
  }
}

type Serveur = Awaited<ReturnType<typeof createServer>>;
/**
 * The application as one saver uses it: its own router, guards, pages and calls, against a demo back end in the same process.
 * Of its pages nothing is drawn, unless that is asked for.
 */
export class Application {
  private readonly pages = new Map<ActivatedRoute, object>();
  private enCours = 0;
  /** What was said at the foot of the page, or over it. */
  readonly dits: string[] = [];
  private readonly ouverts = new Set<string>();
  private readonly dialogues = new Dialogues(
    (lignes) => this.dits.push(...lignes),
    (confirmation) => this.prouver(confirmation),
  );

  private constructor(
    private readonly serveur: Serveur,
    private readonly token: string,
    private readonly isDessinee: boolean,
    private readonly retards?: Retards,
  ) {}

  static async ouvrir(
    serveur: Serveur,
    login: string,
    isDessinee = false,
    /** Answers that a press waits for come late. */
    retards?: Retards,
  ): Promise<Application> {
    const application = new Application(serveur, serveur.demo.openSession(login).token, isDessinee, retards);
    oublierEcoutes();
    TestBed.resetTestingModule();
    // A page that is destroyed still gives up its answers.
    sessionStorage.clear();
    localStorage.clear();
    // Nothing waits any more in the pages that were open before. The clock would go back with it.
    const maintenant = Date.now();
    vi.clearAllTimers();
    vi.setSystemTime(maintenant);
    const noter = (message: string) => void application.dits.push(message);
    TestBed.configureTestingModule({
      providers: [
        ...appConfig.providers,
        { provide: HttpBackend, useValue: { handle: (request: HttpRequest<unknown>) => application.appeler(request) } },
        // Who is asked again says yes.
        retards
          ? { provide: Dialogs, useClass: DialoguesOuverts }
          : { provide: Dialogs, useValue: isDessinee ? application.dialogues : OUI },
        {
          provide: ToastService,
          useValue: {
            charger: () => undefined,
            oublierEchec: () => undefined,
            fermerAvecPage: () => undefined,
            dire: ({ message = 'ui.page.error.generic' }: SnackBar = {}) =>
              noter(TestBed.inject(LexivoProvider).translateText(message)),
            showSnackBar: noter,
            showLink: noter,
          } satisfies Record<keyof ToastService, unknown>,
        },
      ],
    });
    const textes = TestBed.inject(LexivoProvider);
    await textes._i18n.init({
      lng: 'fr-FR',
      resources,
      defaultNS: 'default',
      nsSeparator: '#',
      initAsync: false,
      parseMissingKeyHandler: (key) => key,
    });
    if (serveur.demo.savers.get(login)?.individu.codeLangue === 'ENG') await textes.changeLanguage('en-GB');
    const session = { token: application.token, login, permissions: PERMISSIONS } as Authentication;
    await firstValueFrom(TestBed.inject(Store).dispatch(new AuthLoginSuccess(session)), { defaultValue: undefined });
    if (isDessinee) TestBed.createComponent(Racine);
    return application;
  }

  private appeler(request: HttpRequest<unknown>): Observable<HttpEvent<unknown>> {
    this.enCours++;
    const reponse = appeler(this.serveur.app, request).finally(() => setImmediate(() => this.enCours--));
    return from(this.retards?.retenir(`${request.method} ${request.urlWithParams}`, reponse) ?? reponse);
  }

  /** Nothing is on its way, and what waits for a pause has had it. */
  async calme() {
    const router = TestBed.inject(Router);
    // The next page may wait for an answer that is held back.
    const isNavigation = () => !!router.currentNavigation() && !this.retards?.isRetenu;
    const isEnRoute = () => this.enCours > 0 || this.dialogues.isAttendu || isNavigation();
    for (let tours = 0; tours < 3; tours++) {
      TestBed.tick();
      // Calls and scripts on their way don't grow old: the application would give them up.
      if (!isEnRoute()) vi.advanceTimersByTime(PAUSE);
      await new Promise((suite) => setImmediate(suite));
      if (isEnRoute()) tours = 0;
      else if (tours === 2 && (await this.dialogues.repondre())) tours = 0;
    }
  }

  /** What a page does about an answer. It may open something that wants another one. */
  async suivre<T>(agir: () => T | Promise<T>): Promise<T> {
    if (!this.isDessinee) return agir();
    let isFini = false;
    const finir = () => (isFini = true);
    const suite = this.retards ? this.retards.presser(agir) : agir();
    Promise.resolve(suite).then(finir, finir);
    do await (this.retards ? this.attendreScripts() : this.calme());
    while ((await this.retards?.poursuivre(this)) || !isFini);
    return suite;
  }

  get adresse() {
    return TestBed.inject(Router).url;
  }

  async aller(adresse: string) {
    await TestBed.inject(Router).navigateByUrl(adresse);
    await this.calme();
  }

  /** What stands around the opened page, then the page. */
  private getContextes() {
    const contextes: OutletContext[] = [];
    let contexte = TestBed.inject(ChildrenOutletContexts).getContext('primary');
    for (; contexte?.route; contexte = contexte.children.getContext('primary')) contextes.push(contexte);
    return contextes;
  }

  /** As the opened page gets it. */
  readonly inject = <T>(token: ProviderToken<T>): T => this.getContextes().at(-1)!.injector.get(token);

  /** The opened page. What stands around it has loaded what it needs. */
  async page(): Promise<object> {
    if (this.isDessinee) {
      await this.attendreScripts();
      const { outlet } = this.getContextes().at(-1)!;
      if (!outlet?.isActivated) throw new Error(`${this.adresse} does not open`);
      return outlet.component!;
    }
    let page: object | undefined;
    for (const { route, injector } of this.getContextes()) {
      page = this.pages.get(route!) ?? (await this.faire(route!, injector));
      this.pages.set(route!, page);
    }
    if (!page) throw new Error(`No page at ${this.adresse}`);
    return page;
  }

  private async faire(route: ActivatedRoute, parent: EnvironmentInjector): Promise<object> {
    const injector = createEnvironmentInjector(
      [{ provide: ActivatedRoute, useValue: route }, EnCoursProvider, ArgentEnRouteProvider],
      parent,
    );
    const isCadre = route.component === CadreFluxComponent;
    const page = isCadre ? {} : runInInjectionContext(injector, () => new (route.component as Type<object>)());
    if (isCadre || page instanceof CadreLettreComponent)
      await firstValueFrom(injector.get(PARCOURS).provider.load(), { defaultValue: undefined });
    if (Object.hasOwn(page, 'load')) {
      const load = (page as { load: unknown }).load as () => Observable<unknown>;
      await firstValueFrom(load(), { defaultValue: undefined });
    }
    if ('ngOnInit' in page) (page.ngOnInit as () => void)();
    await this.calme();
    // The first time, scripts that it asks for come late on a busy machine.
    if (!faites.has(route.component)) {
      faites.add(route.component);
      await this.attendreScripts();
    }
    return page;
  }

  async attendreScripts() {
    await vi.dynamicImportSettled();
    await this.calme();
  }

  /** What is folded unfolds, and what opens over the page is read: of each kind one. */
  async deplier(voir: (nom?: string, lues?: string[]) => void) {
    for (const repli of document.querySelectorAll<HTMLDetailsElement>('details:not(app-help-tabs *)'))
      repli.open = true;
    voir();
    this.dialogues.isLecteur = true;
    for (const bouton of document.querySelectorAll<HTMLButtonElement>(OUVREURS)) {
      const nom = serrer(bouton.textContent);
      const [sorte] = nom.split(/[:?\d]/);
      if (this.ouverts.has(sorte) || !bouton.isConnected) continue;
      this.ouverts.add(sorte);
      bouton.click();
      // The first time, its scripts come late.
      await (faites.has(sorte) ? this.calme() : this.attendreScripts());
      faites.add(sorte);
      const lues = this.dits.splice(0);
      if (lues.length) voir(nom, lues);
      else voir();
    }
    voir();
    this.dialogues.isLecteur = false;
  }

  /** The last page is agreed to, and its order sent. */
  async signer() {
    for (const accord of document.querySelectorAll<HTMLInputElement>('main [type=checkbox][required]'))
      if (!accord.checked) accord.click();
    await this.calme();
    document.querySelector<HTMLButtonElement>('app-etape .pied .boutons > button')?.click();
    await this.calme();
    // The code is asked for by a script of its own.
    await this.attendreScripts();
  }

  /** A part of a page, or what it asks, as it stands beside others. */
  creer<T extends object>(type: Type<T>, providers: Provider[] = []): T {
    const injector = createEnvironmentInjector(providers, TestBed.inject(EnvironmentInjector));
    return runInInjectionContext(injector, () => new type());
  }

  /** The last one that was sent to the saver. */
  get code() {
    return [...this.serveur.demo.memory<Message>('messages').values()].at(-1)?.code;
  }

  /** The proof of an order, as the saver gets it. */
  prouver({ idEvenement }: Confirmation): CredentialOrSMSCode {
    return { numeroOperation: 1, securityType: 'sms', code: this.code!, codeVerify: idEvenement };
  }
}
