import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { afterEach, expect, test, vi } from 'vitest';
import { ConfigState } from '@app/core/config';
import { CaptchaService } from './captcha.service';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/** The vendor's widget, which answers each run with the next of these tokens. */
function start(tokens: (string | undefined)[], { siteKey = 'key', loads = true } = {}) {
  let options: Record<string, (token?: string) => void>;
  const grecaptcha = {
    ready: (done: () => void) => done(),
    render: vi.fn((_element: Element, given: typeof options) => ((options = given), 7)),
    execute: vi.fn(() => {
      const token = tokens.shift();
      if (token) options['callback'](token);
    }),
    reset: vi.fn(),
  };
  vi.stubGlobal('grecaptcha', grecaptcha);
  vi.spyOn(document.head, 'append').mockImplementation((script) => {
    const { onload, onerror } = script as HTMLScriptElement;
    queueMicrotask(() => (loads ? onload : onerror)?.call(script as never, new Event('load') as never));
  });
  const selectSnapshot = (selector: unknown) =>
    selector === ConfigState.config ? { recaptchaPublicKey: siteKey } : undefined;
  TestBed.configureTestingModule({ providers: [{ provide: Store, useValue: { selectSnapshot } }] });
  return { captcha: TestBed.inject(CaptchaService), grecaptcha };
}

// First, as the page loads the script only once.
test('a login goes on where the widget can not be had, and without a site key nothing is loaded', async () => {
  expect(await start([], { loads: false }).captcha.execute()).toBeUndefined();
  TestBed.resetTestingModule();
  const { captcha } = start(['first'], { siteKey: '' });
  expect(await captcha.execute()).toBeUndefined();
});

test('one invisible widget is run for each login, answers, and is reset', async () => {
  const { captcha, grecaptcha } = start(['first', 'second']);
  expect(await captcha.execute()).toBe('first');
  expect(await captcha.execute()).toBe('second');
  expect(grecaptcha.render).toHaveBeenCalledExactlyOnceWith(
    expect.anything(),
    expect.objectContaining({ sitekey: 'key', size: 'invisible' }),
  );
  expect(grecaptcha.reset.mock.calls).toEqual([[7], [7]]);
});

test('a question that is closed without an answer does not hold the login for ever', async () => {
  vi.useFakeTimers();
  const { captcha } = start([undefined]);
  const token = captcha.execute();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await token).toBeUndefined();
});
