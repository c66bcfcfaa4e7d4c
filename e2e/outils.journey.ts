import { type Page } from '@playwright/test';
import { confirmByCode, type Demo, expect, expectReadable, logIn, reloadAndStay, test } from './support.ts';

const LOGIN = '12345678';
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

const ouvrirOutil = async (page: Page, name: string) => {
  await button(page, 'Agir').click();
  await button(page, 'Mes outils').click();
  await page.getByRole('link', { name }).click();
};

/** What left for the simulator, in its order. */
const envois = async (demo: Demo) =>
  (await demo.requests()).filter(
    ({ method, url }) => method !== 'GET' && /simulateur|sapiendo|onsentements\/update|abonnement/.test(url),
  );
const noms = async (demo: Demo) => (await envois(demo)).map(({ url }) => url.split('?')[0].split('/').at(-1));

test('a saver agrees, and gets a first estimate from the partner', async ({ page, demo }) => {
  await demo.putSaver(LOGIN, {
    cotisations: [
      { statutAffilie: 'VIG', montantCotisation: 100 },
      { statutAffilie: 'VIG', montantCotisation: 50.5 },
      { statutAffilie: 'RAD', montantCotisation: 70 },
    ],
  });
  await logIn(page);
  await ouvrirOutil(page, 'Estimer ma retraite');
  await expect(button(page, 'Estimer ma retraite')).toBeVisible();
  await expectReadable(page);
  await button(page, 'Estimer ma retraite').click();
  await expect(page).toHaveURL(/simuler-retraite\/consentements$/);
  await expect(button(page, 'Continuer')).toBeDisabled();
  await reloadAndStay(page);
  await expectReadable(page);

  await page.getByRole('checkbox').check();
  const popup = page.waitForEvent('popup');
  await button(page, 'Continuer').dblclick();
  const partenaire = await popup;
  await expect(partenaire.getByText('Cotisations : 150.5 €')).toBeVisible();
  expect(await partenaire.evaluate(() => window.opener)).toBeNull();
  await expect(page).toHaveURL(/simuler-retraite$/);
  expect(await noms(demo)).toEqual(['update', 'evtSimulateurRetraite', 'sapiendo']);
  expect((await envois(demo)).at(-1)!.body).toMatchObject({
    niveau: 1,
    serviceRequested: 'NIVEAU_1',
    gdpr: [{ consent_type: 'NIVEAU_1', status: true }],
    abonnements: [],
  });
});

test('an analysis that the employer pays begins once, also when the way to it fails', async ({ page, demo }) => {
  await demo.putSaver(LOGIN, { individu: { flagAccesNiv2: true, priseEnChargeNiv2: 'ENTREPRISE' } });
  await logIn(page);
  await page.goto('/#/simuler-retraite');
  await button(page, 'Commencer mon analyse').click();
  await page.getByRole('checkbox').first().check();
  await expect(button(page, 'Continuer')).toBeDisabled();
  await page.getByRole('checkbox').last().check();

  await demo.fault({ path: '/api/sapiendo', status: 500 });
  await button(page, 'Continuer').click();
  await expect(page.getByRole('alert')).toContainText("ne s'est pas ouvert");
  await demo.repair();
  const popup = page.waitForEvent('popup', (opened) => !opened.isClosed());
  await button(page, 'Continuer').click();
  await expect((await popup).getByRole('heading', { name: 'Simulateur de retraite' })).toBeVisible();
  const envoyes = await noms(demo);
  expect(envoyes.filter((nom) => nom === 'abonnement')).toHaveLength(1);
  expect(envoyes.filter((nom) => nom === 'update')).toHaveLength(1);
  await expect(button(page, 'Ouvrir mon analyse')).toBeVisible();
});

test('without the employer there is no simulator', async ({ page, demo }) => {
  await demo.fault({ path: '/api/entreprise/501', status: 500 });
  await logIn(page);
  await page.goto('/#/simuler-retraite');
  await expect(page).toHaveURL(/#\/dashboard/);
});

test('the offers of the partners open where the saver agreed to go', async ({ page, demo }) => {
  await logIn(page);
  await ouvrirOutil(page, 'Offres de nos partenaires');
  await expect(page.getByRole('img', { name: 'Voir le crédit de Zelb' })).toBeVisible();
  await expectReadable(page);
  await page.getByRole('link', { name: 'Voir le crédit de Zelb' }).click();
  await button(page, 'Simuler un crédit').click();
  await expectReadable(page);
  const popup = page.waitForEvent('popup');
  await page.getByRole('dialog').getByRole('button', { name: 'Simuler mon crédit' }).click();
  await popup;

  await page.goto('/#/mes-outils/offres-partenaires/valdoren');
  await button(page, 'Demander à adhérer').click();
  const suite = button(page, 'Accepter et continuer');
  const accord = page.getByRole('checkbox');
  await expect(suite).toBeDisabled();
  await demo.fault({ path: 'consentementAdi', status: 500, once: true });
  await accord.click();
  await expect(page.getByRole('alert')).toContainText("n'a pas été enregistré");
  await expect(accord).not.toBeChecked();
  await expect(suite).toBeDisabled();
  await accord.check();
  await expect(suite).toBeEnabled();
  await expectReadable(page);

  await demo.fault({ path: 'valdoren/signOn', status: 200, body: '', once: true });
  await suite.click();
  await expect(page.getByRole('alert')).toContainText("ne s'est pas ouvert");
  await demo.fault({ path: 'valdoren/signOn', delay: 1500, once: true });
  await suite.click();
  await button(page, 'Abandonner').click();
  await button(page, 'Demander à adhérer').click();
  await accord.check();
  await expect(suite).toBeEnabled();
  // The way that was given up leads nowhere.
  await page.waitForTimeout(2000);
  await expect(suite).toBeEnabled();
  await suite.click();
  await expect(page.getByRole('heading', { name: 'Votre adhésion' })).toBeVisible();
  await page.goBack();
  await expect(button(page, 'Demander à adhérer')).toBeVisible();
  await expect(page.getByRole('dialog')).toBeHidden();
});

test('an analysis that the saver pays is ordered and billed once, whatever fails behind it', async ({ page, demo }) => {
  await logIn(page, '80123456');
  await page.goto('/#/simuler-retraite/abonnement-er');
  await expect(page.getByText('Avant de vous abonner')).toBeVisible();
  await page.goto('/#/simuler-retraite');
  await button(page, "M'abonner à l'analyse").click();
  await page.getByRole('checkbox', { name: "conditions d'utilisation" }).check();
  await page.getByRole('checkbox', { name: 'analyser ma retraite' }).check();
  await button(page, 'Continuer').click();
  await expect(page).toHaveURL(/abonnement-er/);
  const souscrire = button(page, /M'abonner pour 29,00/);
  await expect(souscrire).toBeDisabled();
  await page.getByRole('checkbox').check();
  await expectReadable(page);

  await souscrire.click();
  await page.getByLabel('Code envoyé').fill('000000');
  await page.getByRole('dialog').getByRole('button', { name: 'Confirmer' }).click();
  await expect(page.getByRole('alert')).toBeVisible();
  // The subscription is recorded, its answer is lost; then the way to the partner fails.
  await demo.fault({ path: '/api/individu/abonnement', method: 'PUT', cut: 'after', once: true });
  await demo.fault({ path: '/api/sapiendo', status: 500, once: true });
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese-er/);
  await expect(page.getByText('Vous êtes abonné')).toBeVisible();
  await expect(page.getByRole('alert')).toContainText('sans rien payer de plus');
  await expectReadable(page);
  const popup = page.waitForEvent('popup');
  await button(page, 'Ouvrir mon analyse').click();
  await expect((await popup).getByRole('heading', { name: 'Simulateur de retraite' })).toBeVisible();

  // The wrong code and the right one. A browser may repeat the cut request by itself, with the same proof.
  const ordres = (await envois(demo)).filter(({ url }) => url.endsWith('/abonnement'));
  expect(new Set(ordres.map(({ body }) => JSON.stringify(body))).size).toBe(2);
  expect((await noms(demo)).filter((nom) => nom === 'facturation')).toHaveLength(1);
  await page.goto('/#/simuler-retraite/abonnement-er');
  await expect(page.getByText('Vous ne pouvez pas vous abonner maintenant')).toBeVisible();
});

test('whether the employer opens offers is asked again, not guessed', async ({ page, demo }) => {
  await logIn(page);
  await demo.fault({ path: '/api/entreprise/501', status: 500 });
  await page.goto('/#/mes-outils/offres-partenaires');
  await page.reload();
  await expect(page.getByRole('alert')).toBeVisible();
  await expect(page.getByText('ne propose pas')).toBeHidden();
  await demo.repair();
  await button(page, 'Réessayer').click();
  await expect(page.getByRole('link', { name: 'Voir le crédit de Zelb' })).toBeVisible();
});

test('the calculators open in windows of their own', async ({ page }) => {
  await logIn(page);
  await page.goto('/#/mes-outils');
  await expect(page).toHaveURL(/dashboard/);
  await ouvrirOutil(page, 'Faire un calcul');
  await expect(page.getByRole('heading', { level: 2 })).toHaveText([
    'Ma retraite',
    'Me constituer un capital',
    'Emprunter',
    'Recevoir une rente',
  ]);
  await expectReadable(page);
  for (const titre of ['Me constituer un capital', 'Emprunter', 'Recevoir une rente']) {
    const popup = page.waitForEvent('popup');
    const carte = page.locator('section').filter({ has: page.getByRole('heading', { name: titre }) });
    await carte.getByRole('link').click();
    const calculette = await popup;
    await expect(calculette.getByRole('heading', { name: titre })).toBeVisible();
    expect(await calculette.evaluate(() => [window.opener, document.referrer])).toEqual([null, '']);
  }
  const kiv = page.waitForEvent('popup');
  await button(page, 'Ouvrir le simulateur').click();
  await expect.poll(async () => (await kiv).url()).toMatch(/^https:\/\/kiv\.example|chrome-error/);
});

test('advice on a plan ends once the saver confirms it, also when the answer is lost', async ({ page, demo }) => {
  await logIn(page, '46813579');
  await ouvrirOutil(page, 'Choisir mes placements');
  const arreter = button(page, 'Arrêter le conseil');
  const dialog = page.getByRole('dialog');
  await expect(arreter).toHaveCount(1);
  await expectReadable(page);
  await reloadAndStay(page);
  const arrets = async () => (await demo.requests()).filter(({ method }) => method === 'DELETE').length;

  await arreter.click();
  await expect(dialog).toContainText("rien n'est vendu");
  await dialog.getByRole('button', { name: 'Annuler' }).click();
  await expect(dialog).toBeHidden();
  expect(await arrets()).toBe(0);

  await demo.fault({ path: 'desabonnementDivEp', status: 500, once: true });
  await arreter.click();
  await dialog.getByRole('button', { name: 'Arrêter le conseil' }).click();
  await expect(page.getByRole('alert')).toContainText('Nous ne savons pas');

  await demo.fault({ path: 'desabonnementDivEp', cut: 'after', once: true });
  await arreter.click();
  await dialog.getByRole('button', { name: 'Arrêter le conseil' }).dblclick();
  await expect(page.getByRole('status')).toContainText('est arrêté');
  await expect(arreter).toBeHidden();
  await expectReadable(page);
  await reloadAndStay(page);
  await expect(page.getByText('Trois questions')).toBeVisible();
  await expect(arreter).toBeHidden();
  await page.goto('/#/divep');
  await page.getByRole('radio', { name: /^PER/ }).check();
  await expect(button(page, 'Commencer')).toBeVisible();
});
