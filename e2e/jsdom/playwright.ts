import { beforeAll, expect as attendre, test as essai, vi } from 'vitest';
import { correspond, isVu, lire, Locator, type Texte } from './locator.ts';
import { Page, PAUSE } from './page.ts';
import { createServer } from '../../demo-backend/server.ts';

/** Journeys with this tag run here, all others in a browser. */
const ICI = '@jsdom';

/** How often something that is expected is looked for. */
const REGARDS = 40;

let page: Page;

async function obtenir(isLa: () => unknown, quoi: () => string) {
  for (let regards = 0; regards < REGARDS; regards++) {
    await page.calme(regards ? PAUSE : undefined);
    if (await isLa()) return;
  }
  throw new Error(`${quoi()}: ${page}`);
}

/** What is expected of one place. */
const ATTENDUS: Record<string, (element: HTMLInputElement, ...voulu: never[]) => boolean> = {
  toBeVisible: isVu,
  toBeChecked: (element, options?: { checked: boolean }) => element.checked === (options?.checked ?? true),
  toContainText: (element, texte: Texte) =>
    typeof texte === 'string' ? lire(element).includes(texte) : texte.test(lire(element)),
  toHaveText: (element, texte: Texte) => correspond(lire(element), texte, true),
};

function attendreIci(ici: Locator | Page, isNot = false) {
  const un = (isBon: (element: HTMLInputElement) => boolean) => () => {
    const elements = (ici as Locator).trouver() as HTMLInputElement[];
    return elements.length === 1 && isBon(elements[0]);
  };
  const regards: Record<string, (...voulu: never[]) => () => boolean> = {
    ...Object.fromEntries(
      Object.entries(ATTENDUS).map(([nom, isBon]) => [nom, (...voulu) => un((element) => isBon(element, ...voulu))]),
    ),
    toBeHidden: () => () => !(ici as Locator).trouver().some(isVu),
    toHaveCount: (nombre: number) => () => (ici as Locator).trouver().length === nombre,
    toHaveURL: (url: Texte) => () => correspond((ici as Page).url(), url, true),
  };
  return Object.fromEntries(
    Object.entries(regards).map(([nom, regard]) => [
      nom,
      (...voulu: never[]) =>
        obtenir(
          () => regard(...voulu)() !== isNot,
          () => `${ici} ${isNot ? 'not ' : ''}${nom} ${voulu}`,
        ),
    ]),
  );
}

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
    if (quoi instanceof Locator || quoi instanceof Page) return { ...attendreIci(quoi), not: attendreIci(quoi, true) };
    if (typeof quoi === 'function') return { toPass: () => reessayer(quoi as () => unknown) };
    return attendre(quoi, message);
  },
  {
    poll: (regarder: () => unknown) => ({
      toBe: (voulu: unknown) => reessayer(async () => attendre(await regarder()).toBe(voulu)),
      toBeGreaterThan: (moins: number) => reessayer(async () => attendre(await regarder()).toBeGreaterThan(moins)),
    }),
  },
);

type Parcours = (avec: object) => Promise<void>;
type Fixture = (avec: object, use: Parcours, info: object) => Promise<void>;

let app: Awaited<ReturnType<typeof createServer>>['app'];
let piloter: Fixture;

beforeAll(async () => {
  // The back end prints the codes that it sends.
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  ({ app } = await createServer());
  // Who called is told that the line is broken.
  app.addHook('onRequest', async ({ raw }, reply) => {
    Object.assign(raw.socket, { destroy: () => reply.raw.destroy() });
  });
  vi.useFakeTimers({
    now: Date.now(),
    toFake: [
      ...(['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'] as const),
      ...(['requestAnimationFrame', 'cancelAnimationFrame'] as const),
    ],
  });
});

async function derouler(titre: string, parcours: Parcours) {
  page = new Page(app);
  const avec = { page, request: page.request, context: { pages: () => [page] } };
  try {
    await piloter(avec, (demo) => parcours({ ...avec, demo }), { titlePath: [titre], repeatEachIndex: 0 });
  } finally {
    // What is still under way would go on in an application that is gone.
    await page.calme(PAUSE);
    page.fermer();
  }
}

const titres: string[] = [];

/** What Playwright's does for journeys without hooks. */
export const test = Object.assign(
  (titre: string, ...suite: [{ tag?: string }, Parcours] | [Parcours]) => {
    const [{ tag }, parcours] = suite.length === 2 ? suite : [{ tag: '' }, suite[0]];
    const complet = [...titres, titre].join(' › ');
    if (tag === ICI) essai(complet, { timeout: 60_000 }, () => derouler(complet, parcours));
  },
  {
    describe: Object.assign(
      (titre: string, run: () => void) => {
        titres.push(titre);
        run();
        titres.pop();
      },
      { configure: () => undefined },
    ),
    /** Of what journeys share, only the back end's own calls serve here. */
    extend({ demo: [fixture] }: { demo: [Fixture] }) {
      piloter = fixture;
      return test;
    },
    afterEach: () => undefined,
  },
);
