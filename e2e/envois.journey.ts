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
};

for (const [kind, { login, open, confirm, ...request }] of Object.entries(ENVOIS)) {
  for (const [loss, send] of Object.entries(LOSSES)) {
    test(`${kind}, ${loss}: one or none is held, and the truth is told`, async ({ page, demo }) => {
      await logIn(page, login);
      await open(page);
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
      const { operations = [] } = await (await page.request.get(`/demo/savers/${login}`)).json();
      expect(operations).toHaveLength(held);
    });
  }
}
