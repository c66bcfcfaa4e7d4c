import { afterEach, beforeEach, expect, test, vi } from 'vitest';

const ecouter = vi.spyOn(window, 'addEventListener');
/** The pages that the browser's history has led the router to. */
const pages: string[] = [];
let ouverts: typeof import('./ouverts');

/** A page that is loaded begins with the history as it is. */
async function charger() {
  vi.resetModules();
  ouverts = await import('./ouverts');
  addEventListener('popstate', () => pages.push(location.hash));
  await finir();
}

function decharger() {
  for (const [type, ecoute, options] of ecouter.mock.calls) removeEventListener(type, ecoute, options);
}

/** The browser makes each move in a turn of its own, and one may lead to the next. */
async function finir() {
  for (let tour = 0; tour < 10; tour++) await new Promise((resolve) => setTimeout(resolve, 5));
}

async function revenir() {
  history.back();
  await finir();
}
async function avancer() {
  history.forward();
  await finir();
}

/** As the router opens a page. */
const aller = (page: string) => history.pushState({}, '', page);

/** Something over the page that closes with Back. */
function ouvrir() {
  const revenu = vi.fn(() => void fermer());
  const fermer = ouverts.ouvrirPlace(revenu);
  return { revenu, fermer };
}

beforeEach(async () => {
  aller('#/avant');
  aller('#/page');
  await charger();
  pages.length = 0;
});
afterEach(decharger);

test('Back closes what is open, one after the other, then leaves the page', async () => {
  const dessous = ouvrir();
  const dessus = ouvrir();
  const ajouter = vi.spyOn(history, 'pushState');
  await revenir();
  expect([dessous, dessus].map(({ revenu }) => revenu.mock.calls.length)).toEqual([0, 1]);
  await revenir();
  expect([dessous, dessus].map(({ revenu }) => revenu.mock.calls.length)).toEqual([1, 1]);
  expect(pages).toEqual([]);
  expect(ajouter, 'browsers pass over what is added after Back').not.toHaveBeenCalled();
  await revenir();
  expect(pages).toEqual(['#/avant']);
});

test('what closes by itself has no place any more once that is told, and Back leaves the page', async () => {
  const { revenu, fermer } = ouvrir();
  await fermer();
  aller('#/suite');
  await revenir();
  await revenir();
  expect(pages).toEqual(['#/page', '#/avant']);
  expect(revenu).not.toHaveBeenCalled();
});

test('after a link out of what is open, Back leads to the page, once', async () => {
  const { revenu, fermer } = ouvrir();
  aller('#/suite');
  void fermer();
  ouverts.accorderPlaces();
  await revenir();
  expect(pages).toEqual(['#/page']);
  await revenir();
  expect(pages).toEqual(['#/page', '#/avant']);
  expect(revenu).not.toHaveBeenCalled();
});

test.each([false, true])(
  'Back and Forward pass over what a link has left, in both directions, reloaded: %s',
  async (isRecharge) => {
    const { fermer } = ouvrir();
    aller('#/suite');
    void fermer();
    ouverts.accorderPlaces();
    for (let fois = 0; fois < 2; fois++) {
      pages.length = 0;
      await revenir();
      expect([location.hash, ...pages]).toEqual(['#/page', '#/page']);
      if (isRecharge) {
        decharger();
        await charger();
      }
      await avancer();
      expect([location.hash, pages.at(-1)]).toEqual(['#/suite', '#/suite']);
    }
  },
);

test('what stays open while the page changes is closed by Back over the new one', async () => {
  const { revenu } = ouvrir();
  aller('#/suite');
  ouverts.accorderPlaces();
  await revenir();
  expect(revenu).toHaveBeenCalledOnce();
  expect([location.hash, ...pages]).toEqual(['#/suite']);
  await revenir();
  expect(pages).toEqual(['#/page']);
});

test('Forward after something has closed leads nowhere, and Back leaves the page', async () => {
  ouvrir();
  await revenir();
  await avancer();
  await vi.waitFor(() => expect(history.state).not.toHaveProperty('isPlace'));
  pages.length = 0;
  await revenir();
  expect(pages).toEqual(['#/avant']);
});

test('after a reload nothing is open, and Back leaves the page', async () => {
  ouvrir();
  decharger();
  await charger();
  expect(location.hash).toBe('#/page');
  await revenir();
  expect(pages.at(-1)).toBe('#/avant');
});
