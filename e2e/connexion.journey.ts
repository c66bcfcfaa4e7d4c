import { type Locator, type Page } from '@playwright/test';
import { type Demo, expect, expectAccessible, it, retenir, test, typeOnKeypad } from './support.ts';

const CAMILLE = '12345678';
const LOGIN = '/public/login/virtualKeyboard';

const submit = (page: Page) => page.getByRole('button', { name: 'Me connecter', exact: true }).click();

async function openPassword(page: Page, login = CAMILLE) {
  await page.goto('/#/connexion');
  await page.getByLabel('Identifiant').fill(login);
  await page.getByRole('button', { name: 'Continuer' }).click();
  await expect(page).toHaveURL(/#\/connexion\/password$/);
}

async function logInAs(page: Page, demo: Demo, login = CAMILLE, password = '049527') {
  await openPassword(page, login);
  await typeOnKeypad(page, demo, password);
  await submit(page);
}

it('a saver logs in with the keypad and finds the own account', async ({ page, demo }) => {
  await page.goto('/#/connexion');
  await expectAccessible(page);
  // In groups, as it is read aloud.
  await openPassword(page, '1234 5678');
  await typeOnKeypad(page, demo, '049527');
  await expectAccessible(page);
  await submit(page);
  await expect(page).toHaveURL(/#\/dashboard$/);
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Camille');

  const [{ body }] = await demo.sent(/login\/virtualKeyboard$/);
  expect(Object.keys(body as object).sort()).toEqual(['idKeyboard', 'password', 'site', 'username', 'uuid']);
  expect(body).toMatchObject({ username: CAMILLE });
  // Calls that need nothing but the session leave together; nothing is asked for twice.
  const calls = (await demo.requests()).map(({ url }) => url.replace(/\?.*/, ''));
  const first = ['', '/bulletinsOptions', '/devices', '/dispositifs'].map((call) => `/api/individu${call}`);
  const asked = calls.filter((url) => [...first, '/api/alertes/acquittables', '/api/entreprise/501'].includes(url));
  expect([...asked].sort()).toEqual(['/api/alertes/acquittables', '/api/entreprise/501', ...first]);
  expect(asked.at(-1)).toBe('/api/entreprise/501');
});

it('a link met before the login opens after it', async ({ page, demo }) => {
  await page.goto('/#/alertes?x=1');
  await expect(page).toHaveURL(/#\/connexion$/);
  await page.getByLabel('Identifiant').fill('45678123');
  await page.getByRole('button', { name: 'Continuer' }).click();
  await typeOnKeypad(page, demo, '049527');
  await submit(page);
  await expect(page).toHaveURL(/#\/alertes/);
  await expectAccessible(page);
  await page.getByRole('link', { name: 'Me déconnecter' }).click();
  await expect(page.getByLabel('Identifiant')).toBeVisible();
  await logInAs(page, demo, '45678123');
  await expect(page).toHaveURL(/#\/alertes/);
  // An alert that can't be recorded as read holds nobody up.
  await demo.fault({ path: '/api/alertes/acquittables/', status: 500 });
  await page.getByRole('checkbox').click();
  await expect(page.getByRole('alert')).toContainText("n'a pas pu être enregistrée");
  await expect(page.getByRole('checkbox')).not.toBeChecked();
  await page.getByRole('button', { name: 'Accéder à mon épargne' }).click();
  await expect(page).toHaveURL(/#\/dashboard$/);
});

it('what only savers can open on a page for everybody opens there after the login', async ({ page, demo }) => {
  const body = '<a href="#/kb?codeArticle=A1">Vos questions</a>';
  await demo.fault({ path: 'external/mentions-legales', status: 200, body });
  await page.goto('/#/info-utiles/mentions-legales');
  await page.getByRole('link', { name: 'Vos questions' }).click();
  await expect(page).toHaveURL(/#\/connexion$/);
  await logInAs(page, demo);
  await expect(page.getByRole('dialog', { name: 'Questions fréquentes' })).toBeVisible();
  await expect(page).toHaveURL(/mentions-legales$/);
});

for (const { fault, says } of [
  { fault: { status: 500 }, says: 'Le service ne répond pas' },
  // An office's filter, not the back end: no try was wrong.
  { fault: { status: 403, body: '<!doctype html><h1>Accès refusé</h1>' }, says: 'Le service ne répond pas' },
  { fault: { cut: 'before' as const }, says: 'La connexion internet est coupée' },
]) {
  it(`the login says what happened and can be used again: ${JSON.stringify(fault)}`, async ({ page, demo }) => {
    await openPassword(page);
    await demo.fault({ path: LOGIN, ...fault });
    await typeOnKeypad(page, demo, '049527');
    await submit(page);
    await expect(page.getByRole('alert')).toContainText(says);
    await expect(page.getByRole('button', { name: /^Touche/ }).first()).toBeFocused();
    await demo.repair();
    await typeOnKeypad(page, demo, '049527');
    await submit(page);
    await expect(page).toHaveURL(/#\/dashboard$/);
  });
}

test('a slow login leaves once, however often the button is pressed', async ({ page, demo }) => {
  await openPassword(page);
  await demo.fault({ path: LOGIN, delay: 60_000 });
  await typeOnKeypad(page, demo, '049527');
  await submit(page);
  await expect(page.getByRole('button', { name: 'Me connecter', exact: true })).toBeDisabled();
  await demo.repair();
  await expect(page).toHaveURL(/#\/dashboard$/);
  expect(await demo.sent(/login\/virtualKeyboard$/)).toHaveLength(1);
});

it('three wrong passwords block the access, and no fourth one leaves', async ({ page, demo }) => {
  await openPassword(page);
  const dialog = page.getByRole('dialog');
  for (const suite of ['Il vous reste 2 essais', 'Il vous reste 1 essai', 'votre accès est bloqué']) {
    await typeOnKeypad(page, demo, '111111');
    await submit(page);
    await expect(dialog).toContainText(suite);
    // Whoever finds the letter tries the password that it has brought.
    await expect(dialog.getByText('puis choisi le vôtre')).toHaveCount(suite.includes('bloqué') ? 0 : 1);
    await expectAccessible(page);
    // It may be another one's.
    await expect(dialog.getByRole('link', { name: 'Identifiant oublié' })).toBeVisible();
    await dialog.getByRole('button', { name: /Réessayer|Fermer/ }).click();
    await expect(dialog).toBeHidden();
  }
  await typeOnKeypad(page, demo, '049527');
  await submit(page);
  await expect(dialog).toContainText('bloqué');
  expect(await demo.sent(/login\/virtualKeyboard$/)).toHaveLength(3);
  await dialog.getByRole('link', { name: 'Obtenir un nouveau mot de passe' }).click();
  await expect(page).toHaveURL(/pwd-recovery/);
});

for (const [nom, fault] of Object.entries({
  fails: { status: 500 },
  'comes without its number': { status: 200, body: { nbEchecs: null } },
  'is empty': { status: 200, body: '' },
  'comes a minute late': { delay: 60_000 },
})) {
  it(`the number of wrong passwords ${nom}: none is invented, and nobody is kept out`, async ({ page, demo }) => {
    await openPassword(page);
    await demo.fault({ path: '/public/login/echecs', ...fault });
    const dialog = page.getByRole('dialog');
    const essayer = async (password: string) => {
      await typeOnKeypad(page, demo, password);
      await submit(page);
      await page.clock.runFor(20_000);
    };
    await essayer('111111');
    await expect(dialog).toContainText("n'est pas le bon");
    await expect(dialog).not.toContainText(/reste|bloqué/);
    await dialog.getByRole('button', { name: 'Réessayer' }).click();
    await essayer('049527');
    await expect(page).toHaveURL(/#\/dashboard$/);
  });
}

it('of a deceased saver the login says whom to call, and nothing else, whoever asks', async ({ page, demo }) => {
  const dialog = page.getByRole('dialog');
  const expectAlone = async () => {
    await expect(dialog).toHaveCount(1);
    await expect(dialog).toContainText('décès');
    await dialog.getByRole('button', { name: 'Fermer' }).click();
    await expect(dialog).toHaveCount(0);
    await expect(page.getByRole('alert')).toHaveCount(0);
  };
  await logInAs(page, demo, '67812345');
  await expectAlone();

  // The death is recorded while the code is on its way.
  await demo.putSaver(CAMILLE, { connexion: { codeSms: true } });
  await logInAs(page, demo);
  await dialog.getByLabel('Code').fill('000000');
  await demo.fault({ path: LOGIN, status: 406 });
  await dialog.getByRole('button', { name: 'Me connecter' }).click();
  await expectAlone();

  await logInAs(page, demo, 'GDURAND', '271828');
  await demo.fault({ path: '/public/login\\?', status: 406 });
  await dialog.getByLabel("Identifiant de l'épargnant").fill('67812345');
  await dialog.getByRole('button', { name: 'Me connecter' }).click();
  await expectAlone();
});

for (const [nom, entrer] of [
  [
    'by the login',
    async (page: Page, demo: Demo) => {
      await logInAs(page, demo, 'GDURAND', '271828');
      await page.getByLabel("Identifiant de l'épargnant").fill('67812345');
      await page.getByRole('dialog').getByRole('button', { name: 'Me connecter' }).click();
    },
  ],
  [
    'from another site',
    async (page: Page) => {
      const data = { username: 'GDURAND', password: '271828' };
      const login = await page.request.post('/public/login?loginCloneur=67812345', { data });
      await page.goto(`/#/sso?authToken=${(await login.json()).token}&loginClone=67812345`);
    },
  ],
] as const) {
  it(`an advisor who comes ${nom} to the account of a deceased saver reads whom to call, and nothing of it stays`, async ({
    page,
    demo,
  }) => {
    await entrer(page, demo);
    const dialog = page.getByRole('dialog');
    await expect(dialog).toContainText('le décès de son titulaire nous a été signalé');
    await expectAccessible(page);
    expect(await page.evaluate(() => JSON.stringify({ ...sessionStorage, ...localStorage }))).not.toContain('67812345');
    await expect.poll(() => demo.sent(/session\/logout/)).toHaveLength(1);
    await dialog.getByRole('button', { name: 'Fermer' }).click();
    await expect(page.getByLabel('Identifiant')).toBeVisible();
    await expect(page).toHaveURL(/#\/connexion\b/);
    await page.goto('/#/dashboard');
    await expect(page).toHaveURL(/#\/connexion$/);
  });
}

it('the code sent by SMS: a wrong one, then the right one', async ({ page, demo }) => {
  await demo.putSaver(CAMILLE, { connexion: { codeSms: true } });
  await logInAs(page, demo);
  const dialog = page.getByRole('dialog');
  const field = dialog.getByLabel('Code');
  await expect(field).toHaveAttribute('placeholder', /\d\d/);
  await field.fill('000000');
  await demo.fault({ path: LOGIN, delay: 60_000 });
  await dialog.getByRole('button', { name: 'Me connecter' }).click();
  // While the code is checked, nothing gives it up: the answer would be told as one to the password.
  await expect(dialog.getByRole('button', { name: 'Retour' })).toBeDisabled();
  await page.goBack();
  await demo.repair();
  await expect(dialog.getByRole('alert')).toContainText("Ce code n'est pas le bon");
  await expect(field).toHaveValue('');
  await expect(field).toBeFocused();
  await expectAccessible(page);
  await dialog.getByRole('button', { name: 'Envoyer un nouveau code' }).click();
  await expect(dialog.getByRole('status')).toHaveText('Un nouveau code est parti.');
  await expect(field).toBeFocused();
  await expectAccessible(page);
  expect(await demo.messages()).toHaveLength(2);
  const [{ code = '' }] = (await demo.messages()).slice(-1);
  await field.fill(code);
  await dialog.getByRole('button', { name: 'Me connecter' }).click();
  await expect(page).toHaveURL(/#\/dashboard$/);
});

it('three wrong codes block the access, as three wrong passwords do', async ({ page, demo }) => {
  await demo.putSaver(CAMILLE, { connexion: { codeSms: true } });
  await logInAs(page, demo);
  const dialog = page.getByRole('dialog');
  for (const suite of ['Il vous reste 2 essais', 'Il vous reste 1 essai', 'votre accès est bloqué']) {
    await dialog.getByLabel('Code').fill('000000');
    await dialog.getByRole('button', { name: 'Me connecter' }).click();
    await expect(dialog).toContainText(suite);
  }
  await expect(dialog).toHaveCount(1);
  await expect(dialog.getByLabel('Code')).toHaveCount(0);
});

test('the state of the service stands on both login pages, in the language of the page', async ({ page, demo }) => {
  const french = '<div class="title">Service ralenti</div><div class="body">Jusqu’à 18 h.</div>';
  const english = '<div class="title">Slow service</div><div class="body">Until 6 pm.</div>';
  await page.route('**/public/external/info_trafic*', (route) => {
    const body = route.request().url().includes('en-GB') ? english : french;
    return route.fulfill({ contentType: 'text/html', body });
  });
  await page.goto('/#/connexion');
  const notice = page.getByRole('status').filter({ hasText: 'Service ralenti' });
  await expect(notice).toBeVisible();
  await page.getByLabel('Identifiant').fill(CAMILLE);
  await page.getByRole('button', { name: 'Continuer' }).click();
  await expect(page).toHaveURL(/password$/);
  await expect(notice).toHaveText(/ralenti\nJusqu/, { useInnerText: true });

  // The saver chooses a language, and goes on at once.
  await page.getByRole('button', { name: 'Modifier' }).click();
  await demo.fault({ path: '/public/translations/en-GB', delay: 500 });
  await page.getByLabel('Langue').selectOption({ label: 'English' });
  await expect(page.getByLabel('Identifiant')).toHaveValue(CAMILLE);
  await page.getByRole('button', { name: 'Continuer' }).click();
  await expect(page.getByRole('status').filter({ hasText: 'Slow service' })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Log in', exact: true })).toBeVisible();
  await expect(page.locator('html')).toHaveAttribute('lang', 'en-GB');

  await demo.fault({ path: '/public/configuration', status: 500 });
  await page.goto('/#/connexion/pwd-recovery');
  await page.reload();
  await expect(page.getByRole('alert')).toContainText('Service indisponible');
  await expect(page.getByRole('status').filter({ hasText: 'Slow service' })).toBeVisible();
});

for (const page of ['connexion', 'connexion/pwd-recovery']) {
  it(`an e-mail address is no identifier, and nobody tries one in vain: ${page}`, async ({ page: onglet }) => {
    await onglet.goto(`/#/${page}`);
    await onglet.getByLabel('Identifiant').fill('camille.martin@exemple.fr');
    await expect(onglet.getByRole('alert')).toContainText(
      'les 8 chiffres en haut de votre relevé de compte, pas votre adresse e-mail',
    );
    await expectAccessible(onglet);
    await expect(onglet.getByRole('button', { name: 'Continuer' })).toBeDisabled();
    await onglet.getByLabel('Identifiant').fill(CAMILLE);
    await expect(onglet.getByRole('alert')).toBeHidden();
    await onglet.getByRole('button', { name: 'Continuer' }).click();
    await expect(onglet.getByLabel(/Touche|Code postal/).first()).toBeVisible();
  });
}

it('a phone number is no identifier either: that is said where it shows, and stops nobody', async ({ page, demo }) => {
  const dit = page.getByText('pas votre adresse e-mail ni votre téléphone');
  await openPassword(page, '06 12 34 56 78');
  await expect(dit).toBeVisible();
  await expectAccessible(page);
  await typeOnKeypad(page, demo, '049527');
  await submit(page);
  expect(await demo.sent(/login\/virtualKeyboard$/)).toHaveLength(1);
  await page.getByRole('button', { name: 'Mot de passe oublié' }).click();
  await page.getByRole('link', { name: 'Obtenir un nouveau mot de passe' }).click();
  await page.getByRole('button', { name: 'Continuer' }).click();
  await expect(dit).toBeVisible();
  await openPassword(page);
  await page
    .getByRole('button', { name: /^Touche/ })
    .first()
    .waitFor();
  await expect(dit).toHaveCount(0);
});

it('who gives a surname is asked for a saver, as advisors are, and finds the way back', async ({ page, demo }) => {
  await logInAs(page, demo, 'Martin');
  await expect(page.getByRole('dialog')).toContainText(/8 chiffres en haut de votre relevé.*nom\. Corriger/);
  await page.getByRole('button', { name: 'Corriger mon identifiant' }).click();
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(page.getByLabel('Identifiant')).toHaveValue('Martin');
  expect(await demo.sent(/login/)).toEqual([]);
});

it('an advisor learns how many tries are left, and logs in for a saver', async ({ page, demo }) => {
  await logInAs(page, demo, 'GDURAND', '271828');
  const dialog = page.getByRole('dialog');
  await dialog.getByLabel("Identifiant de l'épargnant").fill('00000000');
  await dialog.getByRole('button', { name: 'Me connecter' }).click();
  await expect(page.getByRole('alert')).toContainText(/votre mot de passe n'est pas le bon.*Il vous reste 2 essais/);
  await expect(page.getByText('puis choisi le vôtre')).toHaveCount(0);
  await typeOnKeypad(page, demo, '271828');
  await page.getByRole('button', { name: 'Me connecter', exact: true }).click();
  await dialog.getByLabel("Identifiant de l'épargnant").fill(CAMILLE);
  await dialog.getByRole('button', { name: 'Me connecter' }).click();
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Camille');
});

it('a login page that was left open shows what holds when somebody comes back to it', async ({ page, demo }) => {
  await page.goto('/#/connexion');
  await page.getByLabel('Identifiant').fill('1234');
  const revenir = () => page.evaluate(() => void document.dispatchEvent(new Event('visibilitychange')));
  const body = '<div class="title">Service fermé</div><div class="body">Jusqu’à demain.</div>';
  await demo.fault({ path: 'external/info_trafic', status: 200, body });
  await demo.fault({ path: '/public/configuration', status: 500 });
  await revenir();
  await expect(page.getByRole('status').filter({ hasText: 'Service fermé' })).toBeVisible();
  await expect.poll(() => demo.requests(/public\/configuration/)).not.toHaveLength(1);
  // Where no other configuration comes, the known one serves.
  await expect(page.getByLabel('Identifiant')).toHaveValue('1234');
});

test('a lost identifier comes back by a mailed link', async ({ page, demo }) => {
  await page.goto('/#/connexion');
  await page.getByRole('button', { name: 'Identifiant oublié' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByRole('button', { name: 'Le retrouver par e-mail' }).click();
  await expect(dialog).toBeFocused();
  const adresse = dialog.getByLabel('Adresse e-mail');
  await adresse.pressSequentially('camille.martin');
  await adresse.press('Tab');
  await expect(dialog.getByRole('alert')).toContainText("n'est pas correcte");
  await adresse.pressSequentially('@éxemple.fr');
  await adresse.press('Tab');
  await expect(dialog.getByRole('alert'), 'no account has accents there').toContainText("n'est pas correcte");
  await adresse.fill('camille.martin@exemple.fr');
  await dialog.getByRole('button', { name: "M'envoyer l'e-mail" }).click();
  await expect(dialog.getByRole('status')).toContainText('un e-mail vient de partir');
  const lien = `#/connexion/login-recovery?token=${(await demo.messages()).at(-1)!.code}`;
  await page.goto(`/${lien}`);
  const valider = page.getByRole('button', { name: 'Retrouver mon identifiant' });
  await expect(valider).toHaveAccessibleDescription('Indiquez votre nom et votre prénom.');
  await page.evaluate((hash) => (location.hash = hash), lien);
  await expect(page, 'opened again, it leaves the address again').toHaveURL(/login-recovery$/);

  await page.getByText('Quel nom indiquer').click();
  await expect(page.getByText('Celui de votre relevé de compte')).toBeVisible();
  await expectAccessible(page);
  await page.getByLabel('Nom', { exact: true }).fill('Martin');
  await page.getByLabel('Prénom').fill('Camille');
  await page.getByLabel('Code postal').fill('SW1');
  await valider.click();
  await expect(page.getByRole('alert').getByRole('link', { name: '01 99' })).toBeVisible();
  await page.getByLabel('Code postal').fill('75 001');
  await valider.click();
  await expect(page.getByRole('status')).toContainText(CAMILLE);
  await page.getByRole('link', { name: 'Retour à la connexion' }).click();
  await expect(page.getByLabel('Identifiant')).toHaveValue(CAMILLE);
  // Whoever presses Back finds no link, and learns nothing. An address abroad has no postal code.
  await demo.putSaver(CAMILLE, { individu: { nom: "D'Angelo", adressePrincipaleDto: { codePostal: '' } } });
  await page.goBack();
  await page.getByLabel('Nom', { exact: true }).fill('d’Angelo ');
  await page.getByLabel('Prénom').fill('Camille');
  await valider.click();
  await expect(page.getByRole('status')).toContainText("l'adresse e-mail de votre compte");
});

it('a lost password: a letter, and the way back with the identifier', async ({ page, demo }) => {
  await openPassword(page);
  await page.getByRole('button', { name: 'Mot de passe oublié' }).click();
  await page.getByRole('link', { name: 'Obtenir un nouveau mot de passe' }).click();
  await expect(page.getByLabel('Identifiant')).toHaveValue(CAMILLE);
  await page.getByLabel('Identifiant').fill('1234 5678');
  await page.getByRole('button', { name: 'Continuer' }).click();
  const contact = page.getByRole('status');
  await expect(contact).toContainText('***');
  await expect(contact).not.toContainText('camille.martin@');
  const link = (await demo.messages()).at(-1)!.code;
  await page.getByLabel('Code postal').fill('00000');
  await page.getByRole('button', { name: 'courrier' }).click();
  await expect(page.getByRole('dialog').getByRole('link', { name: '01 99' })).toBeVisible();
  await page.getByRole('dialog').getByRole('button', { name: 'Fermer' }).click();
  await page.getByLabel('Code postal').fill('75 001');
  await page.getByRole('button', { name: 'courrier' }).click();
  await expectAccessible(page);
  await page.getByRole('dialog').getByRole('button').last().click();
  await page.getByRole('dialog', { name: 'Le courrier est en route' }).getByRole('button').click();
  await expect(page).toHaveURL(/#\/connexion\/password$/);
  await expect(page.getByText(CAMILLE)).toBeVisible();
  const { body } = (await demo.sent(/passwordPerdu\/identification$/)).at(-1)!;
  expect(body).toEqual({ login: CAMILLE, codePostal: '75001', telPortable: '' });

  await page.goto(`/#/connexion/pwd-reset/${link}`);
  const [choisi, meme] = [page.getByLabel('Nouveau mot de passe'), page.getByLabel('Le même')];
  await expect(choisi).toBeVisible();
  await expect(page, 'whoever reads the address later finds no way in').toHaveURL(/pwd-reset$/);
  const effacer = page.getByRole('button', { name: 'Effacer' });
  await expect(effacer).toHaveCount(0);
  const enregistrer = page.getByRole('button', { name: 'Enregistrer' });
  await choisi.fill('123456');
  await meme.fill('123456');
  await enregistrer.click();
  await expect(page.getByText('trop simple')).toBeVisible();
  await choisi.fill('730618');
  await expect(page.getByText('trop simple')).toHaveCount(0);
  await meme.fill('730');
  await expect(enregistrer).toBeDisabled();
  await expect(page.getByText('deux fois le même')).toBeVisible();
  await expectAccessible(page);
  await effacer.last().click();
  await expect(meme).toBeFocused();
  await expect(meme).toHaveValue('');
  await expect(choisi).toHaveValue('730618');
  await page.reload();
  await expect(page.getByRole('heading', { name: 'Ouvrez à nouveau le lien reçu' })).toBeVisible();
  await page.goto(`/#/connexion/pwd-reset/${link}`);
  await choisi.waitFor();
  await page.goto('/#/contactez-nous');
  await expect(choisi).toHaveCount(0);
  await page.goBack();
  await expect(page.getByRole('heading', { name: 'Ouvrez à nouveau le lien reçu' })).toBeVisible();
});

for (const fault of [{ status: 500 }, { cut: 'before' as const }]) {
  it(`the lost password and the code by SMS survive ${JSON.stringify(fault)}`, async ({ page, demo }) => {
    await page.goto('/#/connexion/pwd-recovery');
    await page.getByLabel('Identifiant').fill(CAMILLE);
    await demo.fault({ path: '/public/passwordPerdu', ...fault });
    await page.getByRole('button', { name: 'Continuer' }).click();
    await expect(page.getByRole('alert')).not.toBeEmpty();
    // Without the link a letter can be asked for.
    await page.getByRole('button', { name: 'Recevoir un mot de passe par courrier' }).click();
    await expect(page.getByText('Demandez un mot de passe provisoire par courrier.')).toBeVisible();
    await expect(page.getByText(/un lien vient de partir|Vous ne recevez rien/)).toHaveCount(0);
    await demo.repair();
    await page.getByRole('button', { name: 'Retour à la connexion' }).click();
    await page.goto('/#/connexion/pwd-recovery');
    await page.getByRole('button', { name: 'Continuer' }).click();
    await page.getByLabel('Code postal').fill('75001');
    await demo.fault({ path: '/public/passwordPerdu', ...fault });
    await page.getByRole('button', { name: 'courrier' }).click();
    await page.getByRole('dialog').getByRole('button', { name: 'Fermer' }).click();
    await demo.repair();
    await page.getByRole('button', { name: 'courrier' }).click();
    await expect(page.getByRole('dialog')).toContainText('provisoire');
    // A second letter would make the password of the first useless.
    await demo.fault({ path: '/public/passwordPerdu/courrier', ...fault });
    await page.getByRole('dialog').getByRole('button').last().click();
    await expect(page.getByRole('dialog', { name: 'Nous ne savons pas si le courrier est parti' })).toBeVisible();
    await demo.repair();

    await demo.putSaver(CAMILLE, { connexion: { codeSms: true } });
    await logInAs(page, demo);
    const dialog = page.getByRole('dialog');
    await dialog.getByLabel('Code').fill((await demo.messages()).at(-1)!.code!);
    await demo.fault({ path: LOGIN, ...fault });
    await dialog.getByRole('button', { name: 'Me connecter' }).click();
    await expect(page.getByRole('alert')).not.toBeEmpty();
  });
}

it('a login whose answer is lost has used its code: the next one sends another', async ({ page, demo }) => {
  await demo.putSaver(CAMILLE, { connexion: { codeSms: true } });
  await logInAs(page, demo);
  const dialog = page.getByRole('dialog');
  const saisirCode = async () => {
    await dialog.getByLabel('Code').fill((await demo.messages()).at(-1)!.code!);
    await dialog.getByRole('button', { name: 'Me connecter' }).click();
  };
  await dialog.getByLabel('Code').waitFor();
  await demo.fault({ path: LOGIN, cut: 'after', once: true });
  await saisirCode();
  await expect(page.getByRole('alert')).toContainText('La connexion internet est coupée');
  await expect(dialog).toHaveCount(0);
  await typeOnKeypad(page, demo, '049527');
  await submit(page);
  await saisirCode();
  await expect(page).toHaveURL(/#\/dashboard$/);
  const { nbEchecs } = await (await page.request.get(`/public/login/echecs?login=${CAMILLE}`)).json();
  expect(nbEchecs).toBe(0);
});

it('a new password that never arrived is not said to be recorded, though its link has run out since', async ({
  page,
  demo,
}) => {
  await page.request.post('/public/passwordPerdu', { data: { login: CAMILLE } });
  await page.goto(`/#/connexion/pwd-reset/${(await demo.messages()).at(-1)!.code}`);
  for (const champ of ['Nouveau mot de passe', 'Le même']) await page.getByLabel(champ).fill('730618');
  await page.clock.runFor(16 * 60_000);
  await demo.fault({ path: '/public/resetPassword$', cut: 'before' });
  await page.getByRole('button', { name: 'Enregistrer' }).click();
  await expect(page.getByRole('heading', { name: "Ce lien n'est plus valable" })).toBeVisible();
  await expect(page.getByText('est enregistré')).toHaveCount(0);
});

test('another language holds, after a reload too', async ({ page, demo }) => {
  await page.goto('/#/connexion');
  await page.getByLabel('Langue').selectOption({ label: 'English' });
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Access your');
  await expect(page).toHaveTitle(/^Log in/);
  await expect(page.locator('html')).toHaveAttribute('lang', 'en-GB');
  const asked = async () => (await demo.requests(/translations\/en-GB\//)).length;
  const before = await asked();
  await page.reload();
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Access your');
  expect(await asked()).toBe(before);
});

it('a keypad that was left open is drawn anew; what is typed on it stays as long as it counts', async ({
  page,
  demo,
}) => {
  await demo.putSaver(CAMILLE, { connexion: { codeSms: true } });
  await openPassword(page);
  const isDrawnAfter = async (minutes: number) => {
    const drawings = async () => (await demo.requests(/virtualKeyboard\?/)).length;
    const before = await drawings();
    await page.clock.runFor(minutes * 60_000);
    return (await drawings()) > before;
  };
  await typeOnKeypad(page, demo, '');
  expect(await isDrawnAfter(11)).toBe(true);
  await typeOnKeypad(page, demo, '049');
  expect(await isDrawnAfter(11)).toBe(false);
  expect(await isDrawnAfter(4)).toBe(true);
  await expect(page.getByRole('button', { name: 'Me connecter', exact: true })).toBeDisabled();
  await typeOnKeypad(page, demo, '049527');
  await submit(page);
  const dialog = page.getByRole('dialog');
  await dialog.getByLabel('Code').waitFor();
  expect(await isDrawnAfter(11)).toBe(false);
  await dialog.getByLabel('Code').fill((await demo.messages()).at(-1)!.code!);
  await dialog.getByRole('button', { name: 'Me connecter' }).click();
  await expect(page).toHaveURL(/#\/dashboard$/);
});

it('what was typed 20 minutes ago is typed anew, on keys that still count, and is no wrong password', async ({
  page,
  demo,
}) => {
  const attendre = () => page.clock.runFor(20 * 60_000);
  const change = page.getByRole('alert').filter({ hasText: 'Les touches ont changé entre-temps' });
  await openPassword(page);
  await typeOnKeypad(page, demo, '049527');
  await attendre();
  await expect(change).toBeVisible();
  await expectAccessible(page);
  expect(await demo.sent(/login\/virtualKeyboard$/)).toEqual([]);

  await demo.putSaver(CAMILLE, { connexion: { codeSms: true } });
  await typeOnKeypad(page, demo, '049527');
  await expect(change, 'no key moves while it is typed').toBeVisible();
  await submit(page);
  await expect(change).toHaveCount(0);
  const dialog = page.getByRole('dialog');
  const saisirCode = async () => {
    await dialog.getByLabel('Code').fill((await demo.messages()).at(-1)!.code!);
    await dialog.getByRole('button', { name: 'Me connecter' }).click();
  };
  await dialog.getByLabel('Code').waitFor();
  await attendre();
  await saisirCode();
  await expect(change).toBeVisible();
  await expect(dialog).toHaveCount(0);
  expect(await demo.sent(/login\/virtualKeyboard$/)).toHaveLength(1);
  await typeOnKeypad(page, demo, '049527');
  await submit(page);
  await saisirCode();
  await expect(page).toHaveURL(/#\/dashboard$/);
});

test('while a key is held, no digit is seen', async ({ page }) => {
  await openPassword(page);
  const clavier = page.locator('.touches');
  await clavier.getByRole('button').first().hover();
  await expect(clavier).toHaveCSS('background-size', '100% 100%');
  await page.mouse.down();
  await expect(clavier).toHaveCSS('background-size', '0px 0px');
  await page.mouse.move(0, 0);
  await page.mouse.up();
  await expect(clavier).toHaveCSS('background-size', '100% 100%');
  // Among keys that show theirs, the one that hides its own would tell it.
  const touche = clavier.getByRole('button').first();
  await touche.focus();
  await page.keyboard.down('Space');
  await expect(touche).toHaveCSS('background-color', 'rgba(0, 0, 0, 0)');
});

/** Between the lightest and the darkest point of what is drawn there. */
async function getContraste(place: Locator): Promise<number> {
  const image = (await place.screenshot()).toString('base64');
  return place.page().evaluate(async (image) => {
    const bytes = Uint8Array.from(atob(image), (lettre) => lettre.charCodeAt(0));
    const dessin = await createImageBitmap(new Blob([bytes], { type: 'image/png' }));
    const pinceau = new OffscreenCanvas(dessin.width, dessin.height).getContext('2d')!;
    pinceau.drawImage(dessin, 0, 0);
    const { data } = pinceau.getImageData(0, 0, dessin.width, dessin.height);
    const lineaire = (i: number) => (data[i] / 255) ** 2.2;
    const clartes = Array.from(
      { length: data.length / 4 },
      (_, i) => 0.2126 * lineaire(4 * i) + 0.7152 * lineaire(4 * i + 1) + 0.0722 * lineaire(4 * i + 2),
    ).sort((a, b) => a - b);
    return (clartes.at(-1)! + 0.05) / (clartes[0] + 0.05);
  }, image);
}

test('where the browser darkens the page, the digits and the signs stand out', async ({ page, demo }) => {
  const navigateur = await page.context().newCDPSession(page);
  await navigateur.send('Emulation.setAutoDarkModeOverride', { enabled: true });
  await openPassword(page);
  await page
    .getByRole('button', { name: /^Touche/ })
    .first()
    .waitFor();
  expect(await getContraste(page.locator('.touches'))).toBeGreaterThan(10);
  await typeOnKeypad(page, demo, '049527');
  await submit(page);
  const fleche = page.locator('app-cartes app-icone').first();
  await expect.poll(() => getContraste(fleche)).toBeGreaterThan(4.5);
});

test('who types before the application is there loses nothing, and goes on', async ({ page }) => {
  let release: () => void = () => undefined;
  const held = new Promise<void>((resolve) => (release = resolve));
  await page.route(/main-.*\.js/, async (route) => {
    await held;
    await route.continue();
  });
  await page.goto('/#/connexion', { waitUntil: 'commit' });
  const field = page.getByLabel('Identifiant');
  await expect(field).toBeVisible();
  await field.pressSequentially('1234');
  release();
  // The application's own field, with the cursor where it was.
  await expect(page.getByRole('button', { name: 'Identifiant oublié' })).toBeVisible();
  await expect(field).toBeFocused();
  await page.keyboard.type('5678');
  await expect(field).toHaveValue(CAMILLE);

  await page.unrouteAll({ behavior: 'ignoreErrors' });
  await page.route(/main-.*\.js/, async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 1500));
    await route.continue();
  });
  await page.reload({ waitUntil: 'commit' });
  await field.fill('camille.martin@exemple.fr');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('alert')).toContainText('pas votre adresse e-mail');
  await page.reload({ waitUntil: 'commit' });
  await field.fill(CAMILLE);
  await page.keyboard.press('Enter');
  await expect(page).toHaveURL(/connexion\/password$/);
  await expect(page.getByText(CAMILLE)).toBeVisible();
});

test('texts of the login that do not arrive are asked for again, and what was typed goes on', async ({
  page,
  demo,
}) => {
  await demo.fault({ path: '/public/translations/fr-FR/connexion', status: 500 });
  // The failure takes the place of the field: a key that comes later reaches nothing.
  const { passer } = await retenir(page, /main-.*\.js/);
  await page.goto('/#/connexion', { waitUntil: 'commit' });
  await page.getByLabel('Identifiant').fill(CAMILLE);
  await page.keyboard.press('Enter');
  passer();
  const retry = page.getByRole('button', { name: 'Réessayer' });
  await expect(retry).toBeVisible();
  await expect(page.getByLabel('Identifiant')).toBeHidden();
  await expectAccessible(page);
  await demo.repair();
  await retry.click();
  await expect(page).toHaveURL(/connexion\/password$/);
  await expect(page.getByText(CAMILLE)).toBeVisible();
});
