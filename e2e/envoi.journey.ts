import { type BrowserContext, type Page } from '@playwright/test';
import type { Saver } from '../demo-backend/commun/saver.ts';
import { confirmByCode, type Demo, expect, goOn, logIn, test } from './support.ts';

const CAMILLE = '12345678';
const ORDRE = '/arbitragesEtendus$';
const titre = (page: Page) => page.getByRole('heading', { level: 1 });
const confirmer = (page: Page) => page.getByRole('dialog').getByRole('button', { name: 'Confirmer' });
const changements = async (page: Page) => {
  const { operations = [] }: Saver = await (await page.request.get(`/demo/savers/${CAMILLE}`)).json();
  return operations.filter(({ type }) => type === 'ARB');
};

/** Up to the proof of a switch of 10 €. */
async function preparer(page: Page) {
  await page.goto('/#/arbitrage');
  await page.getByRole('radio', { name: /Ateliers du Lac/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: /Monétaire/ }).check();
  await page.getByLabel('Montant à déplacer').fill('10');
  await goOn(page);
  await page.getByLabel('Obligations Europe').fill('10');
  await goOn(page);
}

async function demander(page: Page) {
  // The boxes stand there once the order is worked out.
  await page.getByRole('checkbox').first().waitFor();
  for (const box of await page.getByRole('checkbox').all()) await box.check();
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
}

async function copier(page: Page, context: BrowserContext): Promise<Page> {
  const kept = await page.evaluate(() => ({ ...sessionStorage }));
  const copie = await context.newPage();
  await copie.goto('/offline.html');
  await copie.evaluate((entries) => {
    for (const [key, value] of Object.entries(entries)) sessionStorage.setItem(key, value as string);
  }, kept);
  await copie.goto('/#/arbitrage/recapitulatif');
  return copie;
}

test('a password typed without a keypad proves one order, though the browser repeats it', async ({ page, demo }) => {
  await page.route('**/public/configuration*', async (route) => {
    const response = await route.fetch();
    await route.fulfill({ response, json: { ...(await response.json()), virtualKeyboardEnabled: false } });
  });
  await demo.putSaver(CAMILLE, { securisation: 'motDePasse' });
  await logIn(page);
  await preparer(page);
  await demander(page);
  await demo.fault({ path: ORDRE, cut: 'after' });
  await page.getByRole('textbox', { name: 'Mot de passe' }).fill('049527');
  await confirmer(page).click();
  await expect(titre(page)).toHaveText('Votre demande est enregistrée');
  expect(await changements(page)).toHaveLength(1);
});

test('a tap beside the code of an order reaches nothing behind it', async ({ page, demo }) => {
  await logIn(page);
  await preparer(page);
  await demander(page);
  const accord = page.getByRole('checkbox', { includeHidden: true }).first();
  const { x, y } = (await accord.boundingBox())!;
  await page.getByLabel('Code envoyé').waitFor();
  await page.mouse.click(x + 5, y + 5);
  await page.mouse.click(5, 5);
  await expect(accord).toBeChecked();
  // Back leaves the code, not the page.
  await page.goBack();
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(accord).toBeChecked();
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await page.getByLabel('Code envoyé').waitFor();
  await confirmByCode(page, demo);
  await expect(titre(page)).toHaveText('Votre demande est enregistrée');
});

test('two copies of a tab, confirmed in the same instant, book once', async ({ page, demo, context }) => {
  await logIn(page);
  await preparer(page);
  const tabs = [page, await copier(page, context)];
  for (const tab of tabs) {
    await demander(tab);
    await tab.getByLabel('Code envoyé').fill(await dernierCode(tab, demo));
  }
  await Promise.all(tabs.map((tab) => confirmer(tab).click()));
  const titres = () => Promise.all(tabs.map((tab) => titre(tab).innerText()));
  await expect
    .poll(async () => (await titres()).sort())
    .toEqual(['Votre demande est déjà partie', 'Votre demande est enregistrée']);
  expect(await changements(page)).toHaveLength(1);
});

/** The code of the operation that this tab has just begun. */
async function dernierCode(tab: Page, demo: Demo): Promise<string> {
  await tab.getByLabel('Code envoyé').waitFor();
  return (await demo.messages()).at(-1)!.code;
}

test('Back, twice, while an order is on its way: it goes on, and its end is told', async ({ page, demo }) => {
  await logIn(page);
  await preparer(page);
  await demander(page);
  await demo.fault({ path: ORDRE, delay: 3000 });
  await confirmByCode(page, demo);
  await page.evaluate(() => history.back());
  await page.waitForTimeout(300);
  await page.evaluate(() => history.back());
  await expect(titre(page)).toHaveText('Votre demande est enregistrée');
  expect(await changements(page)).toHaveLength(1);
});
