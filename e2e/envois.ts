import { type Locator, type Page } from '@playwright/test';
import { DROITS } from '../demo-backend/acces/droits.ts';
import { jour } from '../demo-backend/commun/jours.ts';
import type { Saver } from '../demo-backend/commun/saver.ts';
import type { Instruction, Operation } from '../src/app/core/operation/operation.model.ts';
import type { Droit } from '../src/app/core/security/auth.model.ts';
import { getPlace, LOSSES, SANS_NAVIGATEUR, openPlace, type Place, type Submission } from './losses.ts';
import { type Demo, expect, it, logIn, logInAs, logInFor, test } from './support.ts';

/** Savers who send. */
export const CAMILLE = '12345678';
export const SOFIA = '71234568';
export const LUCIE = '80123456';
export const JEANNE = '83456712';
export const LEO = '92345678';

export type Envois = Record<string, Envoi>;

export interface Envoi extends Pick<Submission, 'path' | 'method'> {
  login: string;
  /** Up to the last page, which is there at the end. */
  open(page: Page): Promise<void>;
  /** From there to the button that sends; with a code, that of `typeCode`. */
  prepare(tab: Page, demo: Demo): Promise<Locator>;
  /** How many of them the back end holds: orders, if nothing else is said. */
  count?(saver: Saver): number;
  /** A second tab sees that it is done, and offers nothing to send. */
  isSeen?: boolean;
  /** The tab tells the truth: in the title, if nothing else is said. */
  expectTold?(tab: Page, isHeld: boolean): Promise<void>;
  /** An order of the same kind, given by phone. */
  autre?: Partial<Operation>;
  /** It leaves from the last page of a flow. Back leads home after it, or to what can still be changed or done. */
  after?: 'home' | 'change';
  /** The page on which it shows, when not that of the operations; none where it can be made again, or goes on at the bank. */
  suivi?: string;
  /** With which an advisor sends it, if not with that to give orders. Of some (`personne`) only the saver does. */
  droit?: Droit | 'personne';
  /** A page before the last one sends too: an advisor without that right gets no further. */
  isEnvoyeEnChemin?: boolean;
  /** The bank's page needs a browser; one whole row shows there that the others are right without. */
  isInBrowser?: boolean;
}

export const countOrders = ({ operations = [], operationsPer = [] }: Saver) => operations.length + operationsPer.length;

export const expectTitle = (tab: Page, isHeld: boolean) =>
  expect(tab.getByRole('heading', { level: 1 })).toHaveText(
    isHeld ? /est enregistrée|est déjà partie/ : 'Nous ne savons pas si votre demande est arrivée',
  );

/** The code that has just been sent, up to the button that sends it back. */
export async function typeCode(tab: Page, demo: Demo): Promise<Locator> {
  await tab.getByLabel('Code envoyé').waitFor();
  await tab.getByLabel('Code envoyé').fill((await demo.messages()).at(-1)!.code!);
  return tab.getByRole('dialog').getByRole('button', { name: 'Confirmer' });
}

export const countDemandes = ({ demandes = [] }: Saver) => demandes.length;

/** Chooses one file for each document, up to the button that sends them. */
export async function choosePapers(tab: Page, papers: number, name: string): Promise<Locator> {
  const champs = tab.locator('input[type=file]');
  for (let i = 0; i < papers; i++) {
    await champs.nth(i).setInputFiles({ name: `${i}.pdf`, mimeType: 'application/pdf', buffer: Buffer.alloc(10, 1) });
  }
  return tab.getByRole('button', { name });
}

/** Ticks the box, up to the button that sends. */
export async function sign(tab: Page, demo: Demo): Promise<Locator> {
  await tab.getByRole('checkbox').check();
  await tab.getByRole('button', { name: 'Envoyer', exact: true }).click();
  return typeCode(tab, demo);
}

export const press = (tab: Page, name: string) => tab.getByRole('button', { name, exact: true }).click();

/** Events of a letter or an order in the journal: each time that it is recorded, or taken back, makes one. */
export const countEvents =
  (code: string) =>
  ({ evenements = [] }: Saver) =>
    evenements.filter(({ codeProduit }) => codeProduit === `EVT-OPE-${code}`).length;

/** Sells one part of a fund, and buys another where there is one. */
export const vend = (...fonds: string[]) =>
  fonds.map((idFonds, i) => ({
    idDispositif: '1',
    idFonds,
    nombreDeParts: 1,
    ...(fonds.length > 1 && { indicateurArbitrage: i ? 'Cible' : 'Source' }),
  })) as Instruction[];

/** A phone, and a laptop whose page is low. */
const SIZES = [
  { width: 390, height: 844 },
  { width: 1366, height: 650 },
];

/** A last page, from which nothing has left yet. */
async function rouvrir(page: Page, demo: Demo, lastPage: Place) {
  // An open page would hear that its session is gone, and leave for the login just then.
  await page.goto('/offline.html');
  await demo.restore();
  // Without a browser there is none.
  await page.evaluate(() => 'indexedDB' in window && indexedDB.deleteDatabase('partage'));
  await openPlace(page, lastPage);
}

/** Each way to lose the answer, for each kind of sending. */
export function perdreReponses(envois: Envois) {
  for (const [kind, envoi] of Object.entries(envois)) {
    const {
      login,
      open,
      prepare,
      count = countOrders,
      isSeen,
      expectTold = expectTitle,
      autre,
      after,
      suivi = 'operations',
      isInBrowser,
    } = envoi;
    test.describe(kind, () => {
      // The tests run in their order: the first walks to the last page, the others open it as it was then.
      test.describe.configure({ mode: 'default' });
      let lastPage: Place | undefined;
      /** Only who has walked can go back. */
      const openLastPage = async (page: Page, demo: Demo, isWalked = false) => {
        if (lastPage && !isWalked) return rouvrir(page, demo, lastPage);
        await logIn(page, login);
        await open(page);
        await demo.keep();
        lastPage = await getPlace(page);
      };

      const sansNavigateur = isInBrowser ? {} : { tag: '@jsdom' };
      for (const [loss, send] of Object.entries(LOSSES)) {
        if (isSeen && loss === 'two tabs') continue;
        const details = SANS_NAVIGATEUR.includes(loss) ? sansNavigateur : {};
        test(`${loss}: one or none is held, and the truth is told`, details, async ({ page, demo }) => {
          const getHeld = async () => count(await (await page.request.get(`/demo/savers/${login}`)).json());
          // A clock that is replaced under an open page reads 1970 for an instant, and the session ends.
          if (loss === '20 s late') await page.clock.install();
          await openLastPage(page, demo, loss === 'Back' || 'tag' in details);
          const before = await getHeld();
          const tab = await send({ page, demo, ...envoi, prepare: (tab) => prepare(tab, demo) });
          const isHeld = loss !== 'cut before';
          await expectTold(tab, isHeld);
          expect(await getHeld()).toBe(before + Number(isHeld));
        });
      }

      if (after) {
        test('refused: the reason is in sight, on a phone and on a laptop', async ({ page, demo }) => {
          await openLastPage(page, demo);
          const path = envoi.path.source;
          await demo.fault({
            path,
            method: envoi.method ?? 'POST',
            status: 422,
            body: { message: 'Ce plan est fermé.' },
          });
          for (const size of SIZES) {
            await page.setViewportSize(size);
            await (await prepare(page, demo)).click();
            const raison = page.getByRole('alert').filter({ hasText: 'Ce plan est fermé.' });
            await expect(raison).toBeInViewport({ ratio: 1 });
            await expect(page.locator('[aria-busy]')).toHaveCount(0);
            await expect(raison).toBeInViewport({ ratio: 1 });
            await expect(raison.getByRole('link')).toBeVisible();
          }
        });
      }

      if (after && suivi) {
        const titre = 'who logs in again after a session that ended there is not asked to order once more';
        test(titre, sansNavigateur, async ({ page, demo }) => {
          const getHeld = async () => count(await (await page.request.get(`/demo/savers/${login}`)).json());
          const revenir = async (vers: RegExp) => {
            await page.getByText('Connexion fermée pour protéger votre compte').waitFor();
            await demo.repair();
            await logInAs(page, demo, login);
            await expect(page).toHaveURL(vers);
          };
          const finir = async (vers: RegExp) => {
            await demo.repair();
            await demo.fault({ path: '/api/individu$', status: 401, once: true });
            await page.reload();
            await revenir(vers);
          };
          const [lieu, path] = [new RegExp(`#/${suivi}$`), envoi.path.source];
          const nonPartie = page.getByText("Votre demande n'est pas partie");

          await openLastPage(page, demo, true);
          const avant = await getHeld();
          await demo.fault({ path: '/public/session', status: 200, body: { isAuthenticated: false } });
          await demo.fault({ path, method: envoi.method ?? 'POST', status: 401 });
          await (await prepare(page, demo)).click();
          await revenir(lieu);
          await expect(nonPartie).toBeVisible();
          expect(await getHeld()).toBe(avant);

          await openLastPage(page, demo);
          await demo.fault({ path, method: envoi.method ?? 'POST', cut: 'before' });
          await (await prepare(page, demo)).click();
          await expectTold(page, false);
          // A letter tells whether it was answered.
          const isPerdue = await page.getByText("Nous n'avons pas trouvé votre choix").isVisible();
          await finir(lieu);
          await page.getByRole('heading', { level: 1 }).waitFor();
          await expect(nonPartie).toHaveCount(Number(isPerdue));

          await openLastPage(page, demo);
          await (await prepare(page, demo)).click();
          await expectTold(page, true);
          await finir(/#\/dashboard$/);
        });
      }

      if (after === 'home') {
        test('Back and Forward after it lead home, also after a reload, and past the next one: no page begins another', async ({
          page,
          demo,
        }) => {
          await openLastPage(page, demo, true);
          await (await prepare(page, demo)).click();
          await expect(page.getByRole('heading', { level: 1 })).toHaveText(/enregistré/);
          const accueil = /#\/dashboard$/;
          const premierePage = page.url().replace(/(#\/[^/]+).*/, '$1');
          await page.goBack();
          await expect(page).toHaveURL(accueil);
          await page.goForward();
          await expect(page).toHaveURL(accueil);
          await page.reload();
          await expect(page.getByRole('heading', { level: 1 })).toContainText('Bonjour');

          const suivante = page.getByRole('heading', { level: 1 }).filter({ hasNotText: 'Bonjour' });
          // As after another site.
          await page.goto('about:blank');
          await page.goto(premierePage);
          await suivante.waitFor();
          await page.reload();
          await suivante.waitFor();
          await page.goBack();
          await page.goForward();
          await suivante.waitFor();
          // Some begin just after the login.
          for (let i = 0; i < 4; i++) {
            await page.goBack();
            await expect(page).toHaveURL(/#\/dashboard$|^about:blank$/);
          }
        });
      }

      if (autre) {
        const titre = 'lost while another one is given by phone: that one is not taken for it';
        test(titre, sansNavigateur, async ({ page, demo }) => {
          const { operations = [] }: Saver = await (await page.request.get(`/demo/savers/${login}`)).json();
          const donnee = { idOpeInd: 'AUTRE', idEnt: '501', statut: 'FIN_SAISIE', dateDeLaDemande: jour(), ...autre };
          await openLastPage(page, demo);
          const button = await prepare(page, demo);
          await demo.fault({ path: envoi.path.source, method: 'POST', cut: 'before', delay: 2_000 });
          await button.click();
          await expect.poll(async () => (await demo.sent(envoi.path)).length).toBeGreaterThan(0);
          await demo.putSaver(login, { operations: [donnee as Operation, ...operations] });
          await expectTitle(page, false);
          await expect(page.getByText('Nous ne la voyons pas')).toBeVisible();
        });
      }
    });
  }
}

const TOUS = Object.values(DROITS).filter(
  (droit): droit is Droit => typeof droit === 'string' && !['tous', 'personne'].includes(droit),
);

/** Whoever acts for a saver prepares all that leaves from a flow, and sends what the rights of this advisor allow. */
export function envoyerPourEpargnant(envois: Envois) {
  for (const [kind, envoi] of Object.entries(envois)) {
    const { login, open, prepare, path, expectTold = expectTitle, droit = 'individuOperation.valider' } = envoi;
    if (!envoi.after || envoi.suivi === '') continue;
    it(`${kind}: an advisor prepares it, and sends it only with the right to it`, async ({ page, demo }) => {
      const reserve = page.getByText("seul l'épargnant peut l'envoyer");
      const obstacle = page.getByText("Seul l'épargnant peut envoyer cette demande.");
      await demo.putSaver('GDURAND', { conseiller: TOUS.filter((un) => un !== droit) });
      await logInFor(page, login);
      if (envoi.isEnvoyeEnChemin) await expect(open(page)).rejects.toThrow();
      else await open(page);
      await expect(reserve).toBeVisible();
      await expect(obstacle).toBeVisible();
      if (droit === 'personne') return;

      await demo.putSaver('GDURAND', { conseiller: [droit] });
      await logInFor(page, login);
      await open(page);
      await expect(reserve).toHaveCount(0);
      await expect(obstacle).toHaveCount(0);
      await (await prepare(page, demo)).click();
      await expectTold(page, true);
      expect(await demo.sent(path)).toHaveLength(1);
    });
  }
}

/** Each amount that a place tells, once. */
async function readAmounts(place: Locator) {
  const amounts = (await place.innerText()).match(/\d[\d \u00a0\u202f]*,\d\d(?=\s€)/g);
  return [...new Set(amounts)].sort();
}

const moins =
  (part: number) =>
  ({ plans }: Saver) => ({
    plans: plans.map((plan) => ({
      ...plan,
      avoirs: plan.avoirs.map((avoir) => ({ ...avoir, nbParts: Math.round(avoir.nbParts * part * 10_000) / 10_000 })),
    })),
  });

/** Changes between the last page and the code. */
const CHANGES: Record<string, (saver: Saver) => Partial<Saver>> = {
  nothing: () => ({}),
  'a little was sold': moins(0.97),
  'almost all was sold': moins(0.01),
  'another account': ({ individu }) => ({
    individu: { ...individu, ibanDto: individu.ibanDto?.map((c) => ({ ...c, iban: 'FR1420041010050500013M02606' })) },
  }),
  'the top-up is almost used up': () => ({ abondement: { percu: 990, restant: 10 } }),
  'a debt, and advice has another price': () => ({
    dettes: [{ nomCreancier: 'Trésor public', montant: 12.34 }],
    tarifDivep: '99',
  }),
};

/** What a saver signs is what leaves. */
export function changerEntreTemps(envois: Envois, kinds: string[]) {
  for (const kind of kinds) {
    test(`${kind}, whatever changes before the code is typed: nothing leaves, or just what was signed`, async ({
      page,
      demo,
    }) => {
      test.slow();
      const { login, open, prepare, count = countOrders } = envois[kind];
      const getSaver = async (): Promise<Saver> => (await page.request.get(`/demo/savers/${login}`)).json();
      await logIn(page, login);
      await open(page);
      await demo.keep();
      const lastPage = await getPlace(page);
      const effet = page.locator('app-effet-ordre > section.carte').first();
      for (const [i, [change, changer]] of Object.entries(CHANGES).entries()) {
        await test.step(change, async () => {
          await page.setViewportSize(SIZES[i % 2]);
          await rouvrir(page, demo, lastPage);
          const button = await prepare(page, demo);
          const signes = await readAmounts(effet);
          expect(signes).not.toEqual([]);
          const frais = await effet.getByText('Frais', { exact: true }).count();
          const avant = await getSaver();
          await demo.putSaver(login, changer(avant));
          const relue = page.waitForResponse(/\/operations?\/[\w-]+(\?|$)/).catch(() => undefined);
          await button.click();
          const rien = page.getByText(/[Rr]ien n'(est parti|a été envoyé|a été enregistré)|épargne a changé/).first();
          await expect(rien.or(page.getByRole('heading', { name: /est enregistré/ })).first()).toBeVisible();
          const isParti = !(await rien.isVisible());
          expect(count(await getSaver())).toBe(count(avant) + Number(isParti));
          if (change === 'nothing') expect(isParti).toBe(true);
          if (!isParti) return expect(rien).toBeInViewport({ ratio: 1 });
          // Most confirmations read the operation itself.
          if (!/withdrawal|release/.test(kind)) await relue;
          await expect.poll(() => readAmounts(effet)).toEqual(signes);
          await expect(effet.getByText('Frais', { exact: true })).toHaveCount(frais);
        });
      }
    });
  }
}
