import { type Page } from '@playwright/test';
import { type Demo, expect, expectReadable, logInAs, reloadAndStay, test, typeOnKeypad } from './support.ts';

const INES = '34567812';
const NOUVEAU = '730164';

const titre = (page: Page) => page.getByRole('heading', { level: 1 });
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).click();
const sent = async (demo: Demo, url: string) =>
  (await demo.requests()).filter((request) => request.url.startsWith(url));

/** Neither a reload nor a step back lets the saver out, or keeps the saver from going on. */
async function expectHeld(page: Page, question: RegExp) {
  await expect(titre(page)).toContainText(question);
  await expectReadable(page);
  await reloadAndStay(page);
  await page.goBack();
  await expect(titre(page)).toContainText(question);
  await page.goto('/#/dashboard');
  await expect(titre(page)).toContainText(question);
}

async function acceptTerms(page: Page) {
  await page.getByRole('checkbox', { name: /accepte/ }).check();
  await press(page, 'Continuer');
}

async function choosePassword(page: Page, demo: Demo, old = '049527') {
  await page.getByLabel('Mot de passe provisoire').focus();
  await typeOnKeypad(page, demo, old);
  await page.getByLabel('Nouveau mot de passe').focus();
  await typeOnKeypad(page, demo, NOUVEAU);
  await page.getByLabel('Le même, une seconde fois').focus();
  await typeOnKeypad(page, demo, NOUVEAU);
  await press(page, 'Enregistrer');
}

/** Waits for the code that follows those already sent. */
async function typeCode(page: Page, demo: Demo, canal: string) {
  await page.getByLabel('Code reçu').fill((await demo.messages()).filter((m) => m.canal === canal).at(-1)!.code!);
  await press(page, 'Confirmer');
}

test('a new saver gets through, step by step, to the page asked for', async ({ page, demo }) => {
  test.slow();
  await page.goto('/#/operations?type=versement&mois=3');
  await expect(page).toHaveURL(/#\/connexion$/);
  await page.getByLabel('Identifiant').fill(INES);
  await press(page, 'Continuer');
  await typeOnKeypad(page, demo, '049527');
  await press(page, 'Me connecter');

  await expect(page).toHaveURL(/#\/accueil\/cgu$/);
  await expectHeld(page, /règles d'utilisation/);
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  await acceptTerms(page);

  await expect(page).toHaveURL(/#\/accueil\/password\?contexte=MDP_PROVISOIRE$/);
  await expectHeld(page, /mot de passe/);
  await choosePassword(page, demo, '111111');
  await expect(page.getByRole('alert')).toContainText("n'est pas le bon");
  await choosePassword(page, demo);

  await expect(page).toHaveURL(/#\/accueil\/email$/);
  await expectHeld(page, /Votre adresse e-mail/);
  await page.getByLabel('Votre adresse e-mail').fill('Ines@exempel.fr ');
  await press(page, 'Suivant');

  await expect(page).toHaveURL(/#\/accueil\/email-validate$/);
  await expectHeld(page, /Confirmez votre adresse/);
  await expect(page.getByText('ines@exempel.fr')).toBeVisible();
  await press(page, "changer l'adresse");
  await page.getByLabel('Votre adresse e-mail').fill('ines@exemple.fr');
  await press(page, 'Suivant');
  await expect(page.getByText('ines@exemple.fr')).toBeVisible();
  await page.getByLabel('Code reçu').fill('000000');
  await press(page, 'Confirmer');
  await expect(page.getByRole('alert')).not.toBeEmpty();
  await typeCode(page, demo, 'mail');

  await expect(page).toHaveURL(/#\/accueil\/mobile$/);
  await expectHeld(page, /numéro de mobile/);
  await page.getByLabel('Votre numéro de mobile').fill('06 11 11 11 11');
  await press(page, 'Suivant');
  await expect(page).toHaveURL(/#\/accueil\/mobile-validate$/);
  await expectHeld(page, /Confirmez votre numéro/);
  await press(page, 'changer le numéro');
  await page.getByLabel('Votre numéro de mobile').fill('06 22 22 22 22');
  await press(page, 'Suivant');
  await expect(page).toHaveURL(/#\/accueil\/mobile-validate$/);
  await typeCode(page, demo, 'SMS');

  await expect(page).toHaveURL(/#\/accueil\/devices$/);
  await expectHeld(page, /confiance à cet appareil/);
  await page.getByLabel("Nom de l'appareil").fill('Mon ordinateur');
  await press(page, "c'est mon appareil");

  await expect(page).toHaveURL(/#\/operations\?type=versement&mois=3$/);
  const answer = (await sent(demo, '/api/individu/devices/')).find(({ body }) => 'isConfiance' in (body as object));
  expect(answer).toMatchObject({ method: 'PUT', body: { nomTerminal: 'Mon ordinateur', isConfiance: true } });
  expect(Object.keys(answer!.body as object).sort()).toEqual(['id', 'isConfiance', 'nomTerminal']);
  // What is done is not asked again.
  await page.goBack();
  await expect(page).toHaveURL(/#\/dashboard$/);
  await page.goto('/#/accueil/cgu');
  await expect(page).toHaveURL(/#\/dashboard$/);
  await page.goto('/#/logout');
  await expect(page).toHaveURL(/#\/connexion/);
  await logInAs(page, demo, INES, NOUVEAU);
  await expect(page).toHaveURL(/#\/dashboard$/);
});
