import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { ConfigState } from '../config';

/** The captcha vendor's page global. */
interface Grecaptcha {
  ready(callback: () => void): void;
  execute(siteKey: string, options: { action: string }): PromiseLike<string>;
}

const SCRIPT = 'https://www.google.com/recaptcha/api.js';
/** A login does not wait longer: without an answer the back end decides. */
const LONGEST_WAIT = 8_000;

/** The invisible captcha. Off unless the back end gives a site key and the client does not refuse it. */
@Injectable({ providedIn: 'root' })
export class CaptchaService {
  private readonly store = inject(Store);
  private script?: Promise<Grecaptcha | undefined>;

  /** The token to send, or nothing: the back end says whether it can do without. */
  async execute(action: string): Promise<string | undefined> {
    const siteKey = this.siteKey;
    if (!siteKey) return undefined;
    const silence = new Promise<undefined>((resolve) => setTimeout(resolve, LONGEST_WAIT));
    return Promise.race([this.token(siteKey, action).catch(() => undefined), silence]);
  }

  private get siteKey() {
    const refused = this.store.selectSnapshot(ConfigState.enableCaptchaFromClient) === false;
    return refused ? undefined : this.store.selectSnapshot(ConfigState.config)?.recaptchaPublicKey;
  }

  private async token(siteKey: string, action: string) {
    this.script ??= this.load(siteKey);
    return (await this.script)?.execute(siteKey, { action });
  }

  private load(siteKey: string): Promise<Grecaptcha | undefined> {
    return new Promise((resolve) => {
      const script = document.createElement('script');
      script.src = `${SCRIPT}?render=${encodeURIComponent(siteKey)}`;
      script.onload = () => {
        const { grecaptcha } = window as unknown as { grecaptcha?: Grecaptcha };
        if (grecaptcha) grecaptcha.ready(() => resolve(grecaptcha));
        else resolve(undefined);
      };
      script.onerror = () => {
        this.script = undefined;
        resolve(undefined);
      };
      document.head.append(script);
    });
  }
}
