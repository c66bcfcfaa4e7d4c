import { type Page } from '@playwright/test';
import { LOSSES, type Submission } from './losses.ts';
import { expect, goOn, logIn, test } from './support.ts';

const CAMILLE = '12345678';

interface Envoi extends Pick<Submission, 'path' | 'method'> {
  login: string;
  /** Up to the last page. */
  open(page: Page): Promise<void>;
  /** From there to the button that sends; a code is asked for after "Confirmer". */
  confirm(tab: Page): Promise<void>;
}

const ENVOIS: Record<string, Envoi> = {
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
    async confirm(tab) {
      await tab.getByRole('checkbox').check();
      await tab.getByRole('button', { name: 'Envoyer', exact: true }).click();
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
    async confirm(tab) {
      await tab.getByRole('checkbox').check();
      await tab.getByRole('button', { name: 'Envoyer', exact: true }).click();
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
    async confirm(tab) {
      await tab.getByLabel("J'ai lu les documents").check();
      await tab.getByRole('checkbox').last().check();
      await tab.getByRole('button', { name: 'Envoyer', exact: true }).click();
    },
  },
};

/** All that the back end holds of a saver's orders. */
async function countOrders(page: Page, login: string): Promise<number> {
  const { operations = [], operationsPer = [] } = await (await page.request.get(`/demo/savers/${login}`)).json();
  return operations.length + operationsPer.length;
}

for (const [kind, { login, open, confirm, ...request }] of Object.entries(ENVOIS)) {
  for (const [loss, send] of Object.entries(LOSSES)) {
    test(`${kind}, ${loss}: one or none is held, and the truth is told`, async ({ page, demo }) => {
      await logIn(page, login);
      await open(page);
      const before = await countOrders(page, login);
      const prepare = async (tab: Page) => {
        await confirm(tab);
        await tab.getByLabel('Code envoyé').waitFor();
        await tab.getByLabel('Code envoyé').fill((await demo.messages()).at(-1)!.code!);
        return tab.getByRole('dialog').getByRole('button', { name: 'Confirmer' });
      };
      const tab = await send({ page, demo, prepare, ...request });
      const held = loss === 'cut before' ? 0 : 1;
      await expect(tab.getByRole('heading', { level: 1 })).toHaveText(
        held ? /est enregistrée|est déjà partie/ : 'Nous ne savons pas si votre demande est arrivée',
      );
      expect(await countOrders(page, login)).toBe(before + held);
    });
  }
}
