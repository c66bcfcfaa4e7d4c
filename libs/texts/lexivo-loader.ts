import { getTrueStatus, withBasicAuth } from '@vek/calls';
import { VERSION } from '@vek/common';
import { type ReadCallback } from 'i18next';

type Bundle = Record<string, unknown>;

const TIME_OUT = 15_000;
const ONE_HOUR = 3_600_000;

/** Loads one namespace in one language, once an hour for each tab and build. Every load ends, also when the back end is silent. */
export class LexivoLoader {
  readonly type = 'backend';
  readonly callbackApi = true;

  constructor(
    private readonly url: string,
    private readonly basicAuth: string | null,
  ) {}

  read(lng: string, ns: string, callback: ReadCallback) {
    // `start.js` reads the texts of the login under this name.
    const key = `lexivo_${lng}-${ns}`;
    const kept = getKept(key);
    if (kept) return callback(null, kept);
    this.load(lng, ns).then(
      (bundle) => {
        keep(key, bundle);
        callback(null, bundle);
      },
      // With `true`, texts that failed once are asked for again: not those that don't exist, such as an employer's own.
      (error: Error) => callback(error, error.cause !== 404),
    );
  }

  private async load(lng: string, ns: string): Promise<Bundle> {
    const base = this.url.replace(/[a-z]*:[a-zA-Z0-9.]*@/, '');
    const { headers, credentials } = withBasicAuth(this.basicAuth);
    const response = await fetch(`${base}/public/translations/${encodeURIComponent(lng)}/${encodeURIComponent(ns)}`, {
      headers: { 'Content-Type': 'application/json', ...headers },
      credentials,
      signal: AbortSignal.timeout(TIME_OUT),
    });
    const body = await response.text();
    const bundle = response.status === 200 ? JSON.parse(body)?.[lng]?.[ns] : undefined;
    if (!bundle) throw new Error(`No texts for ${lng}/${ns}`, { cause: getTrueStatus(response.status, body) });
    return bundle;
  }
}

function getKept(key: string): Bundle | undefined {
  try {
    const { i18nStamp, i18nVersion, ...bundle } = JSON.parse(sessionStorage.getItem(key)!);
    return i18nVersion === VERSION && i18nStamp + ONE_HOUR > Date.now() ? bundle : undefined;
  } catch {
    return undefined;
  }
}

function keep(key: string, bundle: Bundle) {
  try {
    sessionStorage.setItem(key, JSON.stringify({ ...bundle, i18nStamp: Date.now(), i18nVersion: VERSION }));
  } catch {
    // A full storage only means that the next reload asks again.
  }
}
