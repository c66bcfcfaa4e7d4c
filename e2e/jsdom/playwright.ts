import { afterAll, beforeAll, expect as attendre, test as essai, vi } from 'vitest';
import { AUSSI_ICI } from './aussi-ici.ts';
import { correspond, isVu, lire, Locator, type Texte } from './locator.ts';
import { Page } from './page.ts';
import { serrer } from './style.ts';
import { getAvance, getOrigine, setAvance, setOrigine } from '../../demo-backend/commun/jours.ts';
import { createServer } from '../../demo-backend/server.ts';
import type { Demo } from '../support.ts';

/** Journeys with this tag run here, all others in a browser. */
const ICI = '@jsdom';

/** `REPETER=4` runs each journey five times, with answers in other orders. */
const repeats = Number(process.env.REPETER ?? 0);
/** `TOUT=1` tries those too that run in a browser, and expects them to fail. */
const isTout = !!process.env.TOUT;

/** How often something that is expected is looked for. */
const REGARDS = 40;

let page: Page | undefined;

async function obtenir(isLa: () => unknown, quoi: () => string) {
  for (let regards = 0; regards < REGARDS; regards++) {
    await page!.regarder(regards);
    if (await isLa()) return;
  }
  throw new Error(`${quoi()}: ${page}`);
}

const correspondA = (lu: string, texte: Texte) =>
  typeof texte === 'string' ? serrer(lu).includes(texte.replace(/\s+/g, ' ')) : texte.test(lu);

const isEgal = (lu: string, voulu: Texte) => (typeof voulu === 'string' ? lu === voulu : voulu.test(lu));

interface Coche {
  checked?: boolean;
  indeterminate?: boolean;
}

/** What is expected of one place. */
const ATTENDUS: Record<string, (element: HTMLInputElement, ...voulu: never[]) => boolean> = {
  toBeVisible: isVu,
  toBeAttached: () => true,
  toBeChecked: (element, { checked = true, indeterminate = false }: Coche = {}) =>
    indeterminate ? element.indeterminate : element.checked === checked,
  toBeDisabled: (element) => element.matches(':disabled'),
  toBeEnabled: (element) => !element.matches(':disabled'),
  toBeFocused: (element) => element === document.activeElement,
  toBeEmpty: (element) => !(element.value ?? lire(element)),
  toContainText: (element, texte: Texte) => correspondA(element.textContent, texte),
  toHaveText: (element, texte: Texte) => correspond(element.textContent, texte, true),
  toHaveValue: (element, valeur: Texte) => isEgal(element.value, valeur),
  toHaveAttribute: (element, nom: string, valeur: Texte = /^/) =>
    element.hasAttribute(nom) && isEgal(element.getAttribute(nom)!, valeur),
};

/** Whether it is so now; of a place that is missing neither can be said. A list is expected of as many places. */
function isAinsi(ici: Locator | Page, attendu: string, ...voulu: unknown[]): boolean | undefined {
  if (ici instanceof Page)
    return correspond(attendu === 'toHaveURL' ? ici.url() : document.title, voulu[0] as Texte, true);
  const elements = ici.trouver() as HTMLInputElement[];
  if (attendu === 'toHaveCount') return elements.length === voulu[0];
  if (attendu === 'toBeHidden') return !elements.some(isVu);
  const isBon = ATTENDUS[attendu];
  if (!isBon) throw new Error(`${attendu} needs a browser`);
  const [tous, ...reste] = voulu;
  return Array.isArray(tous)
    ? elements.length === tous.length && tous.every((un, n) => isBon(elements[n], ...([un, ...reste] as never[])))
    : elements.length === 1
      ? isBon(elements[0], ...(voulu as never[]))
      : /Visible|Attached/.test(attendu) && !elements.length
        ? false
        : undefined;
}

/** Each member is a matcher; `not` has them all the other way round. */
const attendus = (
  verifier: (attendu: string, isNot: boolean, voulu: unknown[]) => Promise<void>,
  isNot = false,
): object =>
  new Proxy(
    {},
    {
      get: (_, attendu: string) =>
        attendu === 'not' ? attendus(verifier, !isNot) : (...voulu: unknown[]) => verifier(attendu, isNot, voulu),
    },
  );

/** Until nothing is thrown any more. */
async function reessayer(essayer: () => unknown) {
  let echec: unknown;
  const isReussi = async () => {
    try {
      await essayer();
      return true;
    } catch (raison) {
      echec = raison;
      return false;
    }
  };
  await obtenir(isReussi, () => `${echec}`);
}

export const expect = Object.assign(
  (quoi: unknown, message?: string) => {
    if (quoi instanceof Locator || quoi instanceof Page)
      return attendus((attendu, isNot, voulu) =>
        obtenir(
          () => isAinsi(quoi, attendu, ...voulu) === !isNot,
          () => `${quoi} ${isNot ? 'not ' : ''}${attendu} ${voulu}`,
        ),
      );
    if (typeof quoi === 'function') return { toPass: () => reessayer(quoi as () => unknown) };
    return attendre(quoi, message);
  },
  {
    any: attendre.any,
    closeTo: attendre.closeTo,
    objectContaining: attendre.objectContaining,
    arrayContaining: attendre.arrayContaining,
    stringContaining: attendre.stringContaining,
    stringMatching: attendre.stringMatching,
    poll: (regarder: () => unknown) =>
      attendus((attendu, isNot, voulu) =>
        reessayer(async () => {
          const vu = attendre(await regarder());
          const matchers = (isNot ? vu.not : vu) as unknown as Record<string, (...voulu: unknown[]) => void>;
          matchers[attendu](...voulu);
        }),
      ),
  },
);

type Parcours = (avec: { demo: Demo }) => Promise<void>;
type Fixture = (avec: object, use: (demo: Demo) => Promise<void>, info: object) => Promise<void>;

let app: Awaited<ReturnType<typeof createServer>>['app'];
let piloter: Fixture;
let repetition = 0;
const debut = Date.now();

beforeAll(async () => {
  // The back end prints the codes that it sends.
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  ({ app } = await createServer());
  // Who called is told that the line is broken.
  app.addHook('onRequest', async ({ raw }, reply) => {
    Object.assign(raw.socket, { destroy: () => reply.raw.destroy() });
  });
  vi.useFakeTimers({
    now: debut,
    toFake: [
      ...(['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'] as const),
      ...(['requestAnimationFrame', 'cancelAnimationFrame'] as const),
    ],
  });
});

/** The back end has the clock of the page: where its day moves on, the clock does. */
async function avancer(demo: Demo, vers: Parameters<Demo['jour']>[0]) {
  const origine = getOrigine();
  const jour = await demo.jour(vers);
  vi.setSystemTime(Date.now() + getAvance() * 864e5);
  setAvance(0);
  setOrigine(origine);
  return jour;
}

async function derouler(titre: string, parcours: Parcours, autour: Autour[]) {
  // One that took too long may still be under way.
  await page?.fermer();
  vi.setSystemTime(debut);
  setOrigine();
  page = new Page(app);
  const avec = { page, request: page.request, context: { pages: () => [page] } };
  process.env.TZ = autour.flatMap(({ timezoneId }) => timezoneId ?? []).at(-1) ?? 'Europe/Paris';
  const suivre = async (demo: Demo) => {
    const tout = { ...avec, demo: { ...demo, jour: (vers: Parameters<Demo['jour']>[0]) => avancer(demo, vers) } };
    for (const { avant } of autour) await avant?.(tout);
    await parcours(tout);
  };
  await piloter(avec, suivre, { titlePath: [titre], repeatEachIndex: repetition++ });
}
afterAll(() => page?.fermer());

interface Autour {
  titre?: string;
  timezoneId?: string;
  avant?: Parcours;
  isNavigateur?: boolean;
}
/** What stands around the next journeys. Other hooks, and other options than the usual ones, need a browser. */
const autour: Autour[] = [{}];
const entourer = (sien: Autour) => void Object.assign(autour.at(-1)!, sien);

export const test = Object.assign(
  (titre: string, ...suite: [{ tag?: string }, Parcours] | [Parcours]) => {
    const [{ tag }, parcours] = suite.length === 2 ? suite : [{ tag: '' }, suite[0]];
    const isIci = tag === ICI;
    if (!isIci && !isTout) return;
    const ici = [...autour];
    const complet = [...autour.map((un) => un.titre), titre].filter(Boolean).join(' › ');
    const skip = autour.some(({ isNavigateur }) => isNavigateur);
    if (isIci && skip) throw new Error(`${complet} needs a browser`);
    const fails = !isIci && !AUSSI_ICI.some((part) => complet.includes(part));
    const timeout = fails ? 30_000 : 240_000;
    essai(complet, { timeout, repeats, fails, skip }, () => derouler(complet, parcours, ici));
  },
  {
    describe: Object.assign(
      (titre: string, run: () => void) => {
        autour.push({ titre });
        run();
        autour.pop();
      },
      { configure: () => undefined },
    ),
    /** Of what journeys share, only the back end's own calls serve here. */
    extend({ demo: [fixture] }: { demo: [Fixture] }) {
      piloter = fixture;
      return test;
    },
    use: ({ timezoneId, ...autres }: { timezoneId?: string }) =>
      entourer({ timezoneId, isNavigateur: Object.keys(autres).length > 0 }),
    beforeEach: (avant: Parcours) => entourer({ avant }),
    afterEach: () => entourer({ isNavigateur: true }),
    step: (_: string, run: () => Promise<unknown>) => run(),
    slow: () => undefined,
    setTimeout: () => undefined,
  },
);
