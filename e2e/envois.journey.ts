import { type Locator, type Page } from '@playwright/test';
import type { Saver } from '../demo-backend/savers/saver.ts';
import { LOSSES, type Submission } from './losses.ts';
import { type Demo, expect, goOn, logIn, test } from './support.ts';

const CAMILLE = '12345678';
const LUCIE = '80123456';

interface Envoi extends Pick<Submission, 'path' | 'method'> {
  login: string;
  /** Up to the last page. */
  open(page: Page): Promise<void>;
  /** From there to the button that sends; with a code, that of `typeCode`. */
  prepare(tab: Page, demo: Demo): Promise<Locator>;
  /** How many of them the back end holds: orders, if nothing else is said. */
  count?(saver: Saver): number;
  /** The tab tells the truth: in the title, if nothing else is said. */
  expectTold?(tab: Page, isHeld: boolean): Promise<void>;
}

const countOrders = ({ operations = [], operationsPer = [] }: Saver) => operations.length + operationsPer.length;

const expectTitle = (tab: Page, isHeld: boolean) =>
  expect(tab.getByRole('heading', { level: 1 })).toHaveText(
    isHeld ? /est enregistrée|est déjà partie/ : 'Nous ne savons pas si votre demande est arrivée',
  );

/** The code that has just been sent, up to the button that sends it back. */
async function typeCode(tab: Page, demo: Demo): Promise<Locator> {
  await tab.getByLabel('Code envoyé').waitFor();
  await tab.getByLabel('Code envoyé').fill((await demo.messages()).at(-1)!.code!);
  return tab.getByRole('dialog').getByRole('button', { name: 'Confirmer' });
}

/** A payment by Lucie, up to its last page. */
async function pay(page: Page, rhythm: string, plan: string, means: string) {
  await page.goto('/#/versement');
  await page.getByRole('radio', { name: plan === 'PEE' ? /projet/ : /retraite/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: rhythm }).check();
  await goOn(page);
  await page.getByLabel(plan).fill('100');
  if (plan !== 'PEE') await page.getByRole('radio', { name: /^Oui/ }).check();
  await goOn(page);
  if (plan === 'PEE') {
    await page.getByLabel('Monétaire').fill('100');
    await goOn(page);
  }
  if (rhythm === 'Une fois') await page.getByRole('radio', { name: means }).check();
  await goOn(page);
}

const preparePayment = async (tab: Page, demo: Demo) => {
  await tab.getByRole('button', { name: 'Envoyer', exact: true }).click();
  return typeCode(tab, demo);
};

const ENVOIS: Record<string, Envoi> = {
  payment: {
    login: LUCIE,
    path: /versementVolontaireExceptionnel$/,
    open: (page) => pay(page, 'Une fois', 'PEE', 'Par prélèvement'),
    prepare: preparePayment,
  },
  'regular payment': {
    login: LUCIE,
    path: /versementVolontaireProgramme$/,
    open: (page) => pay(page, 'Régulièrement', 'PEE', 'Par prélèvement'),
    prepare: preparePayment,
    count: ({ versementsProgrammes = [] }) => versementsProgrammes.length,
  },
  'payment into a contract': {
    login: LUCIE,
    path: /per\/versement\/7002\/A-552\?/,
    open: (page) => pay(page, 'Une fois', 'Contrat retraite', 'Par chèque'),
    async prepare(tab, demo) {
      await tab.getByLabel("J'ai compris").check();
      return preparePayment(tab, demo);
    },
  },
  'payment by card': {
    login: LUCIE,
    path: /versementVolontaireExceptionnel$/,
    open: (page) => pay(page, 'Une fois', 'PEE', 'Par carte'),
    prepare: preparePayment,
    // It goes on to the page of the bank, or says that the card was not debited.
    async expectTold(tab, isHeld) {
      const payer = tab.getByRole('button', { name: 'Payer' });
      const title = tab.getByRole('heading', { name: isHeld ? /est enregistrée|est déjà partie/ : /ne savons pas/ });
      await expect(payer.or(title)).toBeVisible();
    },
  },
  arbitrage: {
    login: CAMILLE,
    path: /arbitragesEtendus$/,
    async open(page) {
      await page.goto('/#/arbitrage');
      await page.getByRole('radio', { name: /Ateliers du Lac/ }).check();
      await goOn(page);
      await page.getByRole('radio', { name: /Monétaire/ }).check();
      await page.getByLabel('Montant à déplacer').fill('100');
      await page.getByRole('button', { name: /^Déplacer/ }).click();
      await page.getByLabel('Obligations Europe').fill('100');
      await goOn(page);
    },
    async prepare(tab, demo) {
      await tab.getByRole('checkbox').check();
      await tab.getByRole('button', { name: 'Envoyer', exact: true }).click();
      return typeCode(tab, demo);
    },
  },
  'contract switch': {
    login: '23456781',
    path: /per\/arbitrage\/7001\/A-551$/,
    async open(page) {
      await page.goto('/#/arbitrage');
      await page.getByRole('radio', { name: /Versements volontaires/ }).check();
      await goOn(page);
      await page.getByRole('radio', { name: /équilibrée/ }).check();
      await goOn(page);
    },
    async prepare(tab, demo) {
      await tab.getByRole('checkbox').check();
      await tab.getByRole('button', { name: 'Envoyer', exact: true }).click();
      return typeCode(tab, demo);
    },
  },
  advice: {
    login: '46813579',
    path: /individu\/divep$/,
    async open(page) {
      await page.goto('/#/divep');
      await page.getByRole('radio', { name: /^PEE/ }).check();
      await page.getByRole('button', { name: 'Commencer' }).click();
      await page.getByRole('radio', { name: 'Acheter un logement' }).check();
      await goOn(page);
      await page.getByLabel('Dans combien de temps').selectOption('8 ans');
      for (let i = 0; i < 3; i++) await goOn(page);
    },
    async prepare(tab, demo) {
      await tab.getByLabel("J'ai lu les documents").check();
      await tab.getByRole('checkbox').last().check();
      await tab.getByRole('button', { name: 'Envoyer', exact: true }).click();
      return typeCode(tab, demo);
    },
  },
};

for (const [kind, envoi] of Object.entries(ENVOIS)) {
  const { login, open, prepare, count = countOrders, expectTold = expectTitle, ...request } = envoi;
  for (const [loss, send] of Object.entries(LOSSES)) {
    test(`${kind}, ${loss}: one or none is held, and the truth is told`, async ({ page, demo }) => {
      const getHeld = async () => count(await (await page.request.get(`/demo/savers/${login}`)).json());
      await logIn(page, login);
      await open(page);
      const before = await getHeld();
      const tab = await send({ page, demo, prepare: (tab) => prepare(tab, demo), ...request });
      const isHeld = loss !== 'cut before';
      await expectTold(tab, isHeld);
      expect(await getHeld()).toBe(before + Number(isHeld));
    });
  }
}
