import { setTimeout as wait } from 'node:timers/promises';
import { test as base, expect, type BrowserContext, type Locator, type Page } from '@playwright/test';
import type { Fault, Lateness, ReceivedRequest } from '../demo-backend/commun/demo.ts';
import { avancerHorloge } from '../demo-backend/commun/horloge.ts';
import { jour } from '../demo-backend/commun/jours.ts';
import type { Saver } from '../demo-backend/commun/saver.ts';
import type { Message } from '../demo-backend/courrier/messages.ts';
import { createServer } from '../demo-backend/server.ts';
import { serveSite } from '../demo-backend/site/site.ts';
import { SITE } from '../tools/site.ts';
import { moveBackEnd } from './elsewhere.ts';
import { Phone } from './phone.ts';
import { traduire } from './traduire.ts';

type PartialDeep<T> = { [K in keyof T]?: T[K] extends object ? PartialDeep<T[K]> : T[K] };

/** The demo back end, as a journey steers it. */
export interface Demo {
  putSaver(login: string, changes: PartialDeep<Saver>): Promise<void>;
  fault(fault: Fault): Promise<void>;
  repair(): Promise<void>;
  /** Makes the present state of the back end the one that `restore` brings back, in a later journey too. */
  keep(): Promise<void>;
  restore(): Promise<void>;
  /**
   * Moves the day on: by some days, to a day, which may be an earlier one, or until an operation has a state. Open sessions
   * end: log in anew. Answers the new day as yyyy-MM-dd.
   */
  jour(vers: { jours: number } | { jour: string } | { operation: string; statut: string }): Promise<string>;
  /** Every answer comes 20 to 80 ms late, until something else is asked for. */
  late(late: Lateness): Promise<void>;
  /** Requests received at this path, oldest first. */
  requests(path?: RegExp): Promise<ReceivedRequest[]>;
  /** Requests received at this path that were to change something. */
  sent<Body = unknown>(path: RegExp): Promise<(ReceivedRequest & { body: Body })[]>;
  /** SMS codes, mailed links and letters, oldest first. */
  messages(): Promise<Message[]>;
  /** The digits on a keypad, in the order of its keys. */
  keypad(image: string): Promise<string>;
}

interface Fixtures {
  demo: Demo;
  /** `test.use({ isBackEndElsewhere: true })`: the application is served by one site, its back end by another. */
  isBackEndElsewhere: boolean;
  /** Milliseconds by which the page draws late. `VEK_DRAWING_DELAY=60` finds journeys and pages that count on its speed. */
  drawingDelay: number;
  /** The browser translates the page. `TRADUIT=1` has it do so in all journeys. */
  isTraduit: boolean;
  /** The journey runs in the phone app. */
  phone: Phone;
}

/** The messages that a screen reader says, where nobody sees them. */
const DIT = 'body > [aria-live] > p';

const ACTIONS =
  'blur check clear click dblclick fill focus goBack goForward goto press pressSequentially reload selectOption setInputFiles type uncheck';

/** An action ends when the page has drawn what it changes: what is read next is not of before. */
function endWhenDrawn<Actor extends object>(actor: Actor, getPage: (actor: Actor) => Page) {
  const methods = actor as Record<string, (...args: unknown[]) => Promise<unknown>>;
  for (const name of ACTIONS.split(' ').filter((name) => name in actor)) {
    const act = methods[name];
    Object.assign(actor, {
      async [name](this: Actor, ...args: unknown[]) {
        const result = await act.apply(this, args).catch(pointToJourney);
        await haveDrawn(getPage(this));
        return result;
      },
    });
  }
}

/** A text is looked for where it is read: what is said of it stands in the page a second time. */
function findSeen(pages: Page) {
  const { getByText } = pages;
  pages.getByText = function (this: Page, ...text) {
    return getByText.apply(this, text).and(this.locator(`:not(${DIT}, ${DIT} *)`));
  };
}

/** A failed action stands where the journey asked for it, not in `endWhenDrawn`. */
function pointToJourney(error: Error) {
  error.stack = error.stack?.replace(/\n +at .*/, '');
  throw error;
}

/** The page may be gone by then, and where its clock stands still it draws nothing. */
async function haveDrawn(page: Page) {
  const drawing = page.evaluate(() => new Promise((done) => setTimeout(() => setTimeout(done))));
  await Promise.race([drawing.catch(() => undefined), wait(1_000, undefined, { ref: false })]);
}

export const test = base.extend<Fixtures, { site: string; actions: void }>({
  actions: [
    async ({ browser }, use) => {
      const page = await browser.newPage();
      endWhenDrawn(Object.getPrototypeOf(page) as Page, (page) => page);
      endWhenDrawn(Object.getPrototypeOf(page.locator('html')) as Locator, (locator) => locator.page());
      findSeen(Object.getPrototypeOf(page) as Page);
      await page.close();
      await use();
    },
    { scope: 'worker', auto: true },
  ],
  /** The built application and a back end of this worker's own, on a free port. */
  site: [
    async ({}, use) => {
      const { app } = await createServer();
      serveSite(app, SITE);
      const { port } = new URL(await app.listen({ port: 0, host: '127.0.0.1' }));
      await use(`http://localhost:${port}`);
      await app.close();
    },
    { scope: 'worker' },
  ],
  baseURL: ({ site }, use) => use(site),
  context: async ({ context }, use) => {
    const { AVANCE } = process.env;
    if (AVANCE) await context.addInitScript(avancerHorloge, Number(AVANCE));
    await use(context);
  },
  isBackEndElsewhere: [false, { option: true }],
  drawingDelay: [Number(process.env.VEK_DRAWING_DELAY ?? 0), { option: true }],
  isTraduit: [!!process.env.TRADUIT, { option: true }],
  page: async ({ page, site, isBackEndElsewhere, drawingDelay, isTraduit }, use) => {
    if (drawingDelay) await page.context().addInitScript(drawLate, drawingDelay);
    if (isTraduit) await page.context().addInitScript(traduire);
    if (isBackEndElsewhere) await moveBackEnd(page, site);
    endWhenDrawn(page.keyboard, () => page);
    const sites = watchToken(page.context());
    await use(page);
    // A journey may end while its page still asks.
    if (!page.isClosed()) await page.unrouteAll({ behavior: 'ignoreErrors' });
    expect(sites.size, `Sites that saw the session's token: ${[...sites]}`).toBeLessThanOrEqual(1);
  },
  phone: async ({ page, site }, use) => {
    await moveBackEnd(page, site);
    await use(await Phone.start(page));
  },
  demo: [
    async ({ context, request }, use, { titlePath, repeatEachIndex }) => {
      const late = async (data: Lateness) => void (await request.put('/demo/late', { data }));
      const requests = async (path = /^/): Promise<ReceivedRequest[]> =>
        (await (await request.get('/demo/requests')).json()).filter(({ url }: ReceivedRequest) => path.test(url));
      await request.post('/demo/reset');
      // `--repeat-each` tries other orders.
      await late({ from: 20, to: 80, seed: `${titlePath} ${repeatEachIndex}` });
      let isAvance = false;
      await use({
        putSaver: async (login, changes) => void (await request.put(`/demo/savers/${login}`, { data: changes })),
        fault: async (fault) => void (await request.post('/demo/faults', { data: fault })),
        repair: async () => void (await request.delete('/demo/faults')),
        keep: async () => void (await request.put('/demo/kept')),
        restore: async () => void (await request.post('/demo/kept')),
        jour: async (vers) => {
          // An open page has the clock of its first day. It is left first: the end of its session would lead it to the login.
          for (const page of context.pages()) {
            if (page.url().startsWith('http')) await page.evaluate(() => sessionStorage.clear());
            await page.goto('about:blank');
          }
          // On a busy machine a year of all savers takes longer than an action may.
          const answer = await request.post('/demo/jour', { data: vers, timeout: 0 });
          if (!answer.ok()) throw new Error(await answer.text());
          isAvance = true;
          return (await answer.json()).jour;
        },
        late,
        requests,
        sent: async <Body>(path: RegExp) =>
          (await requests(path)).filter(({ method }) => method !== 'GET') as (ReceivedRequest & { body: Body })[],
        messages: async () => (await request.get('/demo/codes')).json(),
        keypad: async (image) => (await request.post('/demo/keypad', { data: { image } })).text(),
      });
      // The next file reads prices before its first journey.
      if (isAvance) await request.post('/demo/reset');
    },
    { auto: true },
  ],
});

/** A journey that needs no browser, and takes a tenth of the time: `npx vitest run --project jsdom` runs it. */
export const it = (title: string, journey: Parameters<typeof test>[2]) => test(title, { tag: '@jsdom' }, journey);

/** Runs in the page, before its scripts. What is to be drawn next waits for the next turn or the next frame. */
function drawLate(delay: number) {
  const { setTimeout, requestAnimationFrame } = window;
  const later = (callback: TimerHandler, wait = 0, ...values: unknown[]) =>
    setTimeout(callback, wait || delay, ...values);
  const frame = (callback: FrameRequestCallback) => setTimeout(() => requestAnimationFrame(callback), delay);
  Object.assign(window, { setTimeout: later, requestAnimationFrame: frame, cancelAnimationFrame: clearTimeout });
}

/** The sites that are told a session's token, by a header or in an address: the back end's alone. */
function watchToken(context: BrowserContext): Set<string> {
  const sites = new Set<string>();
  const tokens = new Set<string>();
  context.on('request', (request) => {
    const { origin, pathname, search } = new URL(request.url());
    const token = request.headers()['x-quor-authorization'];
    if (token) tokens.add(token);
    if (token || [...tokens].some((known) => decodeURIComponent(pathname + search).includes(known))) sites.add(origin);
  });
  return sites;
}

/** What a screen reader says when something has happened, without a move of the focus. */
export const expectSaid = (page: Page, text: string | RegExp) =>
  expect(page.locator(DIT).filter({ hasText: text }).first()).toBeAttached();

/** The text that a saver reads there, each blank a plain one: figures use several kinds. */
export async function read(place: Page | Locator): Promise<string> {
  const text = await ('goto' in place ? place.locator('main') : place).innerText();
  return text.replace(/\s+/g, ' ');
}

/** Not the last days of a year: payments given then are placed in the next one, and earn nothing of this year's top-up. */
export async function resterDansLAnnee(demo: Demo) {
  const fin = `${jour().slice(0, 4)}-12-15`;
  if (jour() > fin) await demo.jour({ jour: fin });
}

const DATE = new Intl.DateTimeFormat('fr-FR', { dateStyle: 'long', timeZone: 'UTC' });
/** A day, given as yyyy-MM-dd, in the saver's words. */
export const enLettres = (jour: string) => DATE.format(new Date(jour)).replace(/^1 /, '1er ');

/** The key that shows a digit. */
export async function lireClavier(page: Page, demo: Pick<Demo, 'keypad'>) {
  const keys = page.getByRole('button', { name: /^Touche/ });
  await keys.first().waitFor();
  const drawing = await keys
    .first()
    .locator('..')
    .evaluate((keypad) => getComputedStyle(keypad).backgroundImage);
  const shown = await demo.keypad(/base64,(.*)"/.exec(drawing)![1]);
  return (digit: string) => keys.nth(shown.indexOf(digit));
}

/** Presses the keys that show these digits. */
export async function typeOnKeypad(page: Page, demo: Pick<Demo, 'keypad'>, digits: string) {
  const getTouche = await lireClavier(page, demo);
  for (const digit of digits) await getTouche(digit).click();
}

/** The token that another site puts into its link to this saver's account. */
export async function getSsoToken(page: Page, username = '12345678', password = '049527'): Promise<string> {
  const login = await page.request.post('/public/login/virtualKeyboard', { data: { username, password } });
  const headers = { 'X-quor-authorization': (await login.json()).token };
  const answer = await page.request.post('/api/sso/token', { data: {}, headers });
  return (await answer.json()).generatedToken;
}

/** Opens the application for a saver as another site does, without the login pages. */
export const logIn = (page: Page, username?: string, password?: string) => logInTo(page, '', username, password);

/** Opens one of its pages in the same way, without the home. */
export async function logInTo(page: Page, route: string, username?: string, password?: string) {
  // A session that it replaces ends with its page, which loads anew.
  const isReplaced =
    page.url().startsWith('http') && (await page.evaluate(() => /"token":"/.test(sessionStorage['AuthState'])));
  const anew = isReplaced && page.waitForEvent('load');
  const authToken = await getSsoToken(page, username, password);
  await page.goto(`/#/sso?${new URLSearchParams({ authToken, callbackUrl: btoa(route) })}`);
  await anew;
  await expect(page).toHaveURL(/#\/(?!sso)\w/);
}

/** Opens the application for an advisor who acts for this saver, as a sister site does. */
export async function logInFor(page: Page, username: string) {
  const data = { username: 'GDURAND', password: '271828' };
  const login = await page.request.post(`/public/login?loginCloneur=${username}`, { data });
  await page.goto(`/#/sso?authToken=${(await login.json()).token}&loginClone=${username}`);
  await expect(page).toHaveURL(/#\/(?!sso)\w/);
}

/** The token with which the benefits portal names a saver. */
export async function getPortalToken(page: Page, login = '12345678'): Promise<string> {
  return (await (await page.request.post(`/demo/savers/${login}/portail`)).json()).token;
}

/** Logs in with the keypad, as a saver does. */
export async function logInAs(page: Page, demo: Demo, login = '12345678', password = '049527') {
  // Opened once more, the page would take the focus while the identifier is typed.
  if (!/#\/connexion(\?|$)/.test(page.url())) await page.goto('/#/connexion');
  await page.getByLabel('Identifiant').fill(login);
  await page.getByRole('button', { name: 'Continuer' }).click();
  await typeOnKeypad(page, demo, password);
  await page.getByRole('button', { name: 'Me connecter', exact: true }).click();
}

/** Opens the menu of the home. On a phone it is there between the buttons of the first screen and the end of the page. */
export async function openAgir(page: Page) {
  let offset = 600;
  const agir = page.getByRole('button', { name: 'Agir' });
  await expect(async () => {
    // A short page has few places where neither is in sight.
    offset = offset > 200 ? offset - 50 : 600;
    await page.evaluate((y) => scrollTo(0, y), offset);
    await agir.click({ timeout: 1_000 });
    // What comes late moves the page, and may take the button from under the click.
    await expect(agir).toHaveAttribute('aria-expanded', 'true', { timeout: 1_000 });
  }).toPass();
}

/** Up to the login page, which is a new one. */
export async function logOut(page: Page) {
  await page.goto('/#/logout');
  await expect(page.getByLabel('Identifiant')).toBeVisible();
}

/** Types the code of the last SMS into the open securing dialog. */
export async function confirmByCode(page: Page, demo: Demo) {
  const field = page.getByLabel('Code envoyé');
  await field.waitFor();
  await field.fill((await demo.messages()).at(-1)!.code);
  await page.getByRole('dialog').getByRole('button', { name: 'Confirmer' }).click();
}

/** Reloads the page, and expects the same address and saver. */
export async function reloadAndStay(page: Page) {
  const address = page.url();
  const title = await page.getByRole('heading', { level: 1 }).innerText();
  await page.reload();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText(title);
  await expect(page).toHaveURL(address);
}

/** Moves with the Tab key alone. Nothing that stands fast covers where the saver is. */
export async function tabTo(page: Page, target: Locator) {
  await target.waitFor();
  const isBehind = await target.evaluate(
    (element) => !!(element.compareDocumentPosition(document.activeElement!) & Node.DOCUMENT_POSITION_FOLLOWING),
  );
  for (let i = 0; i < 60; i++) {
    if (await target.evaluate((element) => element === document.activeElement)) break;
    await page.keyboard.press(isBehind ? 'Shift+Tab' : 'Tab');
  }
  await expect(target).toBeFocused();
  const isCovered = () =>
    target.evaluate((element) => {
      const { left, top, width, height } = element.getBoundingClientRect();
      const above = document.elementFromPoint(left + width / 2, top + height / 2);
      return !above || !(element.contains(above) || above.contains(element));
    });
  await expect.poll(isCovered).toBe(false);
}

/** A screen reader says the page's question, since the focus stands there, and the browser names the page so. */
export async function expectHeard(page: Page, question: RegExp, title = question) {
  await expect(page.locator('h1:focus')).toHaveAccessibleName(question);
  await expect(page).toHaveTitle(title);
}

/** To the next page of a flow. */
export async function goOn(page: Page, action: string | RegExp = /Continuer|Tout épargner/) {
  const address = page.url();
  await page.getByRole('button', { name: action }).click();
  await expect(page).not.toHaveURL(address);
}

/**
 * Who goes back from here, and on again, finds what was filled in: by "Retour", and by the browser's Back. `action` leads on
 * from the page before.
 */
export async function expectKept(page: Page, action?: string | RegExp) {
  const address = page.url();
  const getFields = () =>
    page
      .locator('main input:not([type=file]), main select, main textarea, main .nom')
      .evaluateAll((fields) =>
        (fields as HTMLInputElement[]).map(({ value, checked, textContent }) => [value ?? textContent, checked]),
      );
  const focused = page.locator(':focus');
  if (await focused.count()) await focused.blur();
  const filledIn = await getFields();
  const back = page.getByRole('link', { name: 'Retour', exact: true });
  for (const goBack of [() => back.click(), () => page.goBack()]) {
    await goBack();
    await expect(page).not.toHaveURL(address);
    await goOn(page, action);
    await expect(page).toHaveURL(address);
    await expect.poll(getFields, address).toEqual(filledIn);
  }
}

/** Fills in the pages of a flow, each with the name of its button, and goes back from each, and on again. */
export async function expectRetrouvees(
  page: Page,
  pages: [remplir: () => Promise<unknown>, suite?: string | RegExp][],
) {
  for (const [i, [remplir, suite]] of pages.entries()) {
    await remplir();
    if (i) await expectKept(page, pages[i - 1][1]);
    if (i < pages.length - 1) await goOn(page, suite);
  }
}

/** These calls or scripts come once the journey lets them pass. `demande` ends when the first one is asked for. */
export async function retenir(page: Page, adresse: RegExp) {
  let demander!: () => void;
  let passer!: () => void;
  const demande = new Promise<void>((suite) => (demander = suite));
  const passage = new Promise<void>((suite) => (passer = suite));
  await page.route(adresse, async (route) => {
    demander();
    await passage;
    await route.continue();
  });
  return { demande, passer };
}

export { expect };
export { expectAccessible, expectReadable } from './readable.ts';
