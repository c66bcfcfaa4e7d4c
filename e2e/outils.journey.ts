import { type Page } from '@playwright/test';
import { type Demo, expect, expectReadable, logIn, reloadAndStay, test } from './support.ts';

const LOGIN = '12345678';
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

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
  await button(page, 'Agir').click();
  await page.getByRole('link', { name: 'Estimer ma retraite' }).click();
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
