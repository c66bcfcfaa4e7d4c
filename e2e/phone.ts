import { type Page } from '@playwright/test';
import type { Vault, VaultSession } from '../src/app/core/biometrie/identity.model.ts';

const PHONE_ID = 'telephone-1';

/** Answers of a plug-in to the calls of the application; a method that is missing is one the phone does not have. */
type Plugin = Record<string, (options: never) => unknown>;

/** The phone app's shell, as the application sees it. What it keeps outlives the page. */
export class Phone {
  /** Addresses opened outside the application. */
  readonly opened: string[] = [];
  readonly preferences = new Map<string, string>();
  /** What the application has written, in base64, by its address. */
  readonly files = new Map<string, string>();
  /** Files that were handed to another application. */
  readonly shared: string[] = [];
  /** Why the list of applications hands nothing over, if it does not. */
  shareFailure?: string;
  /** Why the biometrics of this phone refuse, if they do. */
  refusal?: string;
  prompts = 0;
  /** The link that opened the application. */
  launchUrl?: string;
  /** What the phone keeps can be neither read nor written. */
  isPanne = false;
  private session?: VaultSession;
  private locked = false;

  private readonly plugins: Record<string, Plugin> = {
    App: { getLaunchUrl: () => this.launchUrl && { url: this.launchUrl } },
    Browser: { open: ({ url }: { url: string }) => void this.opened.push(url) },
    Device: { getId: () => ({ identifier: PHONE_ID }) },
    Filesystem: {
      writeFile: ({ path, data }: { path: string; data: string }) => {
        const uri = `file:///cache/${path}`;
        this.files.set(uri, data);
        return { uri };
      },
      rmdir: () => this.files.clear(),
    },
    Keyboard: {
      // As Android does where no field has the focus.
      hide: () => {
        throw new Error("Can't close keyboard, not currently focused");
      },
    },
    Preferences: {
      configure: () => undefined,
      migrate: () => ({ migrated: [], existing: [] }),
      get: ({ key }: { key: string }) => ({ value: this.preferences.get(key) ?? null }),
      set: ({ key, value }: { key: string; value: string }) => void this.preferences.set(key, value),
      remove: ({ key }: { key: string }) => void this.preferences.delete(key),
    },
    Share: {
      share: ({ files }: { files: string[] }) => {
        if (this.shareFailure) throw new Error(this.shareFailure);
        this.shared.push(...files);
        return {};
      },
    },
    BiometricVault: {
      configure: () => undefined,
      getBiometricType: () => ({ type: 'Fingerprint' }),
      store: (session: VaultSession) => void (this.session = session),
      hasSession: () => ({ value: !!this.session }),
      getSession: () => (this.locked ? {} : (this.session ?? {})),
      clear: () => void (this.session = undefined),
      lock: () => void (this.locked = true),
      isLocked: () => ({ value: this.locked }),
      unlock: () => {
        this.prompts++;
        if (this.refusal) throw Object.assign(new Error('Refused'), { code: this.refusal });
        this.locked = false;
      },
    } satisfies Record<keyof Vault, unknown>,
  };

  private readonly page: Page;

  /** Written out: the measuring tool reads this file without a compiler. */
  private constructor(page: Page) {
    this.page = page;
  }

  static async start(page: Page): Promise<Phone> {
    const phone = new Phone(page);
    await page.exposeFunction('callPhone', async (plugin: string, method: string, options: unknown) => {
      try {
        if (phone.isPanne && ['BiometricVault', 'Preferences'].includes(plugin)) throw new Error('No keystore');
        return { value: await phone.plugins[plugin][method](options as never) };
      } catch (failure) {
        const { message, code } = failure as Error & { code?: string };
        return { failure: { message, code } };
      }
    });
    const methods = Object.entries(phone.plugins).map(([name, plugin]) => [name, Object.keys(plugin)] as const);
    await page.addInitScript(layBridge, methods);
    return phone;
  }

  /** The saver agreed, at an earlier visit, to open the account by biometrics. */
  async keepSession() {
    const username = '12345678';
    const { request } = this.page;
    const login = await request.post('/public/login/virtualKeyboard', { data: { username, password: '049527' } });
    const headers = { 'X-quor-authorization': (await login.json()).token };
    const { token } = await (await request.post('/api/bio/token', { data: { uuid: PHONE_ID }, headers })).json();
    this.session = { username, token };
    this.preferences.set('login', username);
  }

  /** From the next page on, the shell has no such plug-in. */
  async remove(plugin: string) {
    await this.page.addInitScript((plugin) => {
      const { Capacitor } = window;
      Capacitor.PluginHeaders = Capacitor.PluginHeaders.filter(({ name }) => name !== plugin);
    }, plugin);
  }

  /** Brings another application to the front. */
  async leave() {
    await this.page.evaluate(() => document.dispatchEvent(new Event('pause')));
  }

  async comeBack() {
    await this.page.evaluate(() => document.dispatchEvent(new Event('resume')));
  }

  /** A link in a mail opens the application. */
  async open(url: string) {
    await this.page.evaluate((url) => window.tellApplication('App', 'appUrlOpen', { url }), url);
  }
}

interface Answer {
  value?: unknown;
  failure?: { message: string; code?: string };
}

declare global {
  interface Window {
    Capacitor: { PluginHeaders: { name: string }[] };
    callPhone(plugin: string, method: string, options: unknown): Promise<Answer>;
    tellApplication(plugin: string, event: string, data: unknown): void;
  }
}

/** Runs in the page, before its scripts: what `@capacitor/core` finds on the window of a phone. */
function layBridge(plugins: (readonly [name: string, methods: string[]])[]) {
  const listeners: { plugin: string; event: string; callback: (data: unknown) => void }[] = [];
  const PluginHeaders = plugins.map(([name, methods]) => ({
    name,
    methods: [
      ...methods.map((method) => ({ name: method, rtype: 'promise' })),
      { name: 'addListener', rtype: 'callback' },
      { name: 'removeListener', rtype: 'promise' },
    ],
  }));
  const nativePromise = async (plugin: string, method: string, options: unknown) => {
    const { value, failure } = await window.callPhone(plugin, method, options);
    if (failure) throw Object.assign(new Error(failure.message), { code: failure.code });
    return value;
  };
  const nativeCallback = async (
    plugin: string,
    _method: string,
    { eventName }: { eventName: string },
    callback: (data: unknown) => void,
  ) => String(listeners.push({ plugin, event: eventName, callback }));
  Object.assign(window, {
    androidBridge: {},
    Capacitor: { PluginHeaders, nativePromise, nativeCallback },
    tellApplication: (plugin: string, event: string, data: unknown) =>
      listeners.filter((l) => l.plugin === plugin && l.event === event).forEach(({ callback }) => callback(data)),
  });
}
