import { type BackendModule, type ReadCallback } from 'i18next';

interface LoaderOptions {
  backEndApiURI: string;
  basicAuth: string | null;
}

const TIME_OUT = 15_000;

/** Loads one namespace in one language. Every load ends, also when the back end is silent. */
export class LexivoLoader implements BackendModule<LoaderOptions> {
  static readonly type = 'backend';
  readonly type = 'backend';
  private options!: LoaderOptions;

  init(_services: unknown, options: LoaderOptions) {
    this.options = options;
  }

  read(lng: string, ns: string, callback: ReadCallback) {
    this.load(lng, ns).then(
      (bundle) => callback(null, bundle),
      (error: Error) => callback(error, null),
    );
  }

  private async load(lng: string, ns: string): Promise<Record<string, unknown>> {
    const { backEndApiURI, basicAuth } = this.options;
    const base = backEndApiURI.replace(/[a-z]*:[a-zA-Z0-9.]*@/, '');
    const response = await fetch(`${base}/public/translations/${encodeURIComponent(lng)}/${encodeURIComponent(ns)}`, {
      headers: {
        'Content-Type': 'application/json',
        ...(basicAuth && { Authorization: `Basic ${btoa(basicAuth)}` }),
      },
      credentials: basicAuth ? 'include' : 'same-origin',
      signal: AbortSignal.timeout(TIME_OUT),
    });
    const bundle = response.status === 200 ? (await response.json())?.[lng]?.[ns] : undefined;
    if (!bundle) throw new Error(`No texts for ${lng}/${ns} (${response.status})`);
    return bundle;
  }
}
