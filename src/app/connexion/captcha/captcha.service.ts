import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { ConfigState } from '@app/core/config';
import { loadScript } from '@app/core/utils/scripts';

/** The captcha vendor's page global. */
interface Grecaptcha {
  ready(callback: () => void): void;
  render(container: HTMLElement, options: Record<string, unknown>): number;
  execute(widget: number): void;
  reset(widget: number): void;
}

interface Widget {
  execute(): void;
  reset(): void;
}

const SCRIPT = 'https://www.google.com/recaptcha/api.js?render=explicit';
/** A login does not wait longer for the widget, and not for ever for the saver who closed its question. */
const LOADING_WAIT = 8_000;
const ANSWER_WAIT = 60_000;

/** The invisible captcha. Off unless the back end gives a site key and the client does not refuse it. */
@Injectable({ providedIn: 'root' })
export class CaptchaService {
  private readonly store = inject(Store);
  private widget?: Promise<Widget>;
  /** Hears what the widget answers. */
  private answer: (token?: string) => void = () => undefined;

  /** The token to send, or nothing: the back end says whether it can do without. */
  async execute(): Promise<string | undefined> {
    const siteKey = this.siteKey;
    if (!siteKey) return undefined;
    this.widget ??= this.load(siteKey);
    const widget = await within(LOADING_WAIT, this.widget).catch(() => (this.widget = undefined));
    if (!widget) return undefined;
    const answered = new Promise<string | undefined>((resolve) => (this.answer = resolve));
    widget.execute();
    const token = await within(ANSWER_WAIT, answered);
    // A token serves once.
    widget.reset();
    return token;
  }

  private get siteKey() {
    const refused = this.store.selectSnapshot(ConfigState.enableCaptchaFromClient) === false;
    return refused ? undefined : this.store.selectSnapshot(ConfigState.config)?.recaptchaPublicKey;
  }

  private async load(sitekey: string): Promise<Widget> {
    await loadScript(SCRIPT);
    const { grecaptcha } = window as unknown as { grecaptcha: Grecaptcha };
    await new Promise<void>((resolve) => grecaptcha.ready(resolve));
    const container = document.body.appendChild(document.createElement('div'));
    const id = grecaptcha.render(container, {
      sitekey,
      size: 'invisible',
      callback: (token: string) => this.answer(token),
      'error-callback': () => this.answer(),
    });
    return { execute: () => grecaptcha.execute(id), reset: () => grecaptcha.reset(id) };
  }
}

function within<T>(time: number, answer: Promise<T>): Promise<T | undefined> {
  return Promise.race([answer, new Promise<undefined>((resolve) => setTimeout(resolve, time))]);
}
