import { inject, Injectable, isDevMode } from '@angular/core';
import { Store } from '@ngxs/store';
import { deviceStorage } from '@vek/common';
import { API_CONFIG } from '@vek/calls';
import i18next, { type i18n } from 'i18next';
import { LexivoLoader } from './lexivo-loader';
import { LexivoSetLanguageAction } from './lexivo.actions';
import { LEXIVO_INITIAL_STATE } from './lexivo.model';
import { LexivoState } from './lexivo.state';

export type Interpolation = Record<string, unknown>;

/** Resolves every text of the application from its key: a namespace, `#` and a dotted key. */
@Injectable({ providedIn: 'root' })
export class LexivoProvider {
  private readonly store = inject(Store);
  private readonly api = inject(API_CONFIG);
  readonly _i18n: i18n = i18next.createInstance();
  /** The language on screen. Every text follows it. */
  readonly langue = this.store.selectSignal(LexivoState.activeLng);
  readonly debug = this.store.selectSignal(LexivoState.display);

  /** Starts the engine in the language chosen on this device and answers that language. */
  async initiI18NOptions(): Promise<string> {
    const available = this.store.selectSnapshot(LexivoState.available);
    const stored = await deviceStorage.get('langue');
    const active = this.store.selectSnapshot(LexivoState.activeLng) || LEXIVO_INITIAL_STATE.fallbackLng;
    const lng = available.some(({ id }) => id === stored) ? stored! : active;
    await this._i18n
      .use(new LexivoLoader(this.api.url, this.api.basicAuth))
      .use({
        type: 'logger',
        log: () => undefined,
        warn: (args: unknown[]) => console.warn(...args),
        error: (args: unknown[]) => console.error(...args),
      })
      .init({
        lng,
        fallbackLng: false,
        load: 'currentOnly',
        ns: ['default'],
        defaultNS: 'default',
        nsSeparator: '#',
        keySeparator: '.',
        returnNull: false,
        // A name from outside in place of a key is none of our texts: nothing in it is evaluated.
        parseMissingKeyHandler: (key, defaut?: string) => defaut ?? key,
        initAsync: false,
        debug: isDevMode(),
        maxRetries: 1,
        // As for all that is read: a moving train is soon under another mast, and not everybody comes back together.
        retryTimeout: 1000 + Math.random() * 1000,
      });
    try {
      this.checkLoaded(lng, ['default']);
      return lng;
    } catch (error) {
      // A language without its texts keeps nobody out.
      const { fallbackLng } = LEXIVO_INITIAL_STATE;
      if (lng === fallbackLng) throw error;
      await this._i18n.changeLanguage(fallbackLng);
      this.checkLoaded(fallbackLng, ['default']);
      return fallbackLng;
    }
  }

  /** The text as HTML: values are escaped. */
  translateKey(key: string, interpolation?: Interpolation): string {
    return this._i18n.t(key, interpolation ?? {});
  }

  /** The text for where no HTML is read: messages, attributes, titles. Of several keys, the first that has one. */
  translateText(key: string | string[], interpolation?: Interpolation): string {
    return this._i18n.t(key, { ...interpolation, interpolation: { escapeValue: false } });
  }

  loadKey(ns: string, key: string): unknown {
    return this._i18n.getResource(this.activeLng, ns, key);
  }

  /** Waits for these only, and tells what is missing of them: the engine would go by all texts that are on their way. */
  loadNamespaces(ns: string[], callback: (error?: unknown) => void) {
    const { language, options, services } = this._i18n;
    // Another language brings them all.
    options.ns = [...new Set([...(options.ns ?? []), ...ns])];
    services.backendConnector.load([language], ns, () => {
      try {
        this.checkLoaded(this._i18n.language, ns);
        callback();
      } catch (error) {
        callback(error);
      }
    });
  }

  /** The texts of one namespace take the place of another's, until what is answered gives it back. */
  surcharger(ns: string, par: string): () => void {
    const [lng, avant] = [this.activeLng, this.getResourceBundle(ns)];
    const textes = Object.entries(this.getResourceBundle(par));
    for (const [key, text] of textes) this.addResource(ns, key, String(text));
    return () => {
      // A text that only the other one had is missing again.
      for (const [key] of textes) this._i18n.addResource(lng, ns, key, avant[key] as string);
    };
  }

  addResource(ns: string, key: string, value: string) {
    this._i18n.addResource(this.activeLng, ns, key, value);
  }

  getResourceBundle(ns: string): Record<string, unknown> {
    return flattenNS(this._i18n.getResourceBundle(this.activeLng, ns) ?? {});
  }

  removeResourceBundle(lng: string, ns: string) {
    this._i18n.removeResourceBundle(lng, ns);
  }

  /** Ends once the new language is set, or fails and leaves the former one. */
  async changeLanguage(lng: string): Promise<void> {
    const former = this._i18n.language;
    try {
      await this._i18n.changeLanguage(lng);
      // A page that was opened meanwhile has asked for its texts in the former language only.
      const namespaces = Object.keys(this._i18n.getDataByLanguage(former) ?? {});
      await this._i18n.loadNamespaces(namespaces);
      this.checkLoaded(lng, namespaces);
    } catch (error) {
      await this._i18n.changeLanguage(former);
      throw error;
    }
    this.store.dispatch(new LexivoSetLanguageAction(lng));
  }

  /** The engine goes on without texts that it could not load. */
  private checkLoaded(lng: string, namespaces: string[]) {
    const missing = namespaces.filter((ns) => !this._i18n.hasResourceBundle(lng, ns));
    if (missing.length) throw new Error(`No texts in ${lng} for ${missing}`);
  }

  private get activeLng() {
    return this.store.selectSnapshot(LexivoState.activeLng);
  }
}

export function flattenNS(record: object, prefix = ''): Record<string, unknown> {
  return Object.assign(
    {},
    ...Object.entries(record).map(([name, value]) =>
      typeof value === 'object' && value !== null ? flattenNS(value, `${prefix}${name}.`) : { [prefix + name]: value },
    ),
  );
}
