import {
  expect,
  expectReadable,
  getPortalToken,
  getSsoToken,
  logIn,
  logInAs,
  logOut,
  reloadAndStay,
  retenir,
  test,
} from './support.ts';

const CAMILLE = '12345678';

test('the phone app starts, logs in with the keypad, and knows the saver the next time', async ({
  page,
  demo,
  phone,
}) => {
  await logInAs(page, demo);
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Camille');
  const requests = await demo.requests();
  const sent = (path: string) => requests.find(({ url }) => url === path);
  expect(sent('/public/login/virtualKeyboard')?.body).toMatchObject({ uuid: 'telephone-1' });
  expect(sent('/api/individu')?.headers['x-quor-platform-info']).toContain('platform=android');
  await phone.open('https://vek.example/#/dispositif/PEE501');
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('PEE');
  await reloadAndStay(page);

  await logOut(page);
  await expect(page.getByLabel('Identifiant')).toHaveValue(CAMILLE);
  await expectReadable(page);
  // From the benefits portal, whose token may name nobody.
  const LUCIE = '80123456';
  for (const [token, login] of [
    ['inconnu', CAMILLE],
    [await getPortalToken(page, LUCIE), LUCIE],
  ]) {
    await page.goto(`/#/connexion?token=${token}`);
    await expect(page).toHaveURL(/#\/connexion$/);
    await expect(page.getByLabel('Identifiant')).toHaveValue(login);
  }
});

test('biometrics open the account, guard it in the background, and wait after a logout', async ({ page, phone }) => {
  await page.clock.install();
  await phone.keepSession();
  await page.goto('/');
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Camille');
  expect(phone.prompts).toBe(1);
  const { terminaux } = await (await page.request.get(`/demo/savers/${CAMILLE}`)).json();
  expect(terminaux, 'the login counts as one of this phone').toContainEqual(
    expect.objectContaining({ uuid: 'telephone-1', lastSuccessDate: expect.any(String) }),
  );
  await page.clock.runFor(1_000);
  await phone.leave();
  await page.clock.runFor(90_000);
  await phone.comeBack();
  await expect(page).toHaveURL(/#\/dashboard$/);

  await logOut(page);
  const unlock = page.getByRole('button', { name: 'sans mot de passe' });
  await expect(unlock).toBeVisible();
  await page.clock.runFor(5_000);
  expect(phone.prompts).toBe(1);
  await unlock.click();
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Camille');
});

test('a link that names another saver asks for no finger: it would open the account of the first one', async ({
  page,
  demo,
  phone,
}) => {
  await phone.keepSession();
  // Links are followed without it.
  await phone.remove('Keyboard');
  // Whom the link names is known later than the phone would ask.
  await demo.fault({ path: 'benify', delay: 1_500 });
  const LUCIE = '80123456';
  phone.launchUrl = `https://vek.example/#/connexion?token=${await getPortalToken(page, LUCIE)}`;
  const { passer } = await retenir(page, /\/phone-[\w-]+\.js$/);
  await page.goto('/');
  const login = page.getByLabel('Identifiant');
  await expect(login, 'a slow phone has not read the link yet').toHaveValue(CAMILLE);
  // It would be asked by itself after a moment.
  await page.waitForTimeout(1_000);
  passer();
  await expect(login).toHaveValue(LUCIE);
  await page.waitForTimeout(1_000);
  expect(phone.prompts).toBe(0);
});

test('of a deceased saver biometrics tell whom to call, once, and then leave the login alone', async ({
  page,
  demo,
  phone,
}) => {
  await phone.keepSession();
  await demo.putSaver(CAMILLE, { individu: { oppositionIndividu: 'Decede' } });
  await page.goto('/');
  const dialog = page.getByRole('dialog');
  await expect(dialog).toContainText('le décès de son titulaire nous a été signalé');
  await dialog.getByRole('button', { name: 'Fermer' }).click();
  await expect(page.getByRole('button', { name: 'sans mot de passe' })).toBeVisible();
  // It would be asked by itself after a moment.
  await page.waitForTimeout(1_000);
  expect(phone.prompts).toBe(1);
  await expect(dialog).toHaveCount(0);
});

test('an account that does not open in the application stays closed there after the fingerprint too', async ({
  page,
  demo,
  phone,
}) => {
  await phone.keepSession();
  await demo.putSaver(CAMILLE, { connexion: { domain: 'pel.localhost', unsupportedApp: true } });
  await page.goto('/');
  const dialog = page.getByRole('dialog');
  await expect(dialog).toContainText("ne s'ouvre pas dans cette application");
  await dialog.getByRole('button', { name: 'Continuer' }).click();
  await expect.poll(() => phone.opened).toEqual(['https://pel.localhost']);
  await page.evaluate(() => (location.hash = '#/dashboard'));
  await expect(page).toHaveURL(/connexion$/);
  await expect(page.getByLabel('Identifiant')).toBeVisible();
});

test('whatever keeps the phone from opening the account, the login leads on to the password', async ({
  page,
  demo,
  phone,
}) => {
  await phone.keepSession();
  phone.refusal = 'KEY_PERMANENTLY_INVALIDATED';
  await page.goto('/');
  await expect(page.getByText('Connectez-vous avec votre mot de passe.')).toBeVisible();
  await logInAs(page, demo);
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Camille');
});

test("who comes by another site's link finds no fingerprint of somebody else's, and takes none away", async ({
  page,
  phone,
}) => {
  const LUCIE = '80123456';
  const unlock = page.getByRole('button', { name: 'sans mot de passe' });
  const empreinte = page.getByRole('switch', { name: 'Me connecter avec mon empreinte' });
  const ouvrirProfil = async () => {
    await logIn(page, LUCIE);
    await phone.open('https://vek.example/#/profil');
  };
  await phone.keepSession();
  await ouvrirProfil();
  await expect(empreinte).not.toBeChecked();
  await logOut(page);
  await expect(page.getByLabel('Identifiant')).toHaveValue(CAMILLE);
  await expect(unlock).toBeVisible();

  await ouvrirProfil();
  await empreinte.click();
  await expect(empreinte).toBeChecked();
  await logOut(page);
  await expect(page.getByLabel('Identifiant')).toHaveValue(LUCIE);
  await unlock.click();
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Lucie');
});

test('a phone that can keep nothing, and answers nothing, lets the saver in', async ({ page, demo, phone }) => {
  phone.isPanne = true;
  await logInAs(page, demo);
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Camille');
});

test('a fingerprint that the back end refuses is not offered again, and the saver learns why', async ({
  page,
  demo,
  phone,
}) => {
  await phone.keepSession();
  await demo.fault({ path: '/public/bio/authenticate', status: 403 });
  await page.goto('/');
  await expect(page.getByText('Connectez-vous avec votre mot de passe, puis activez à nouveau')).toBeVisible();
  await expect(page.getByLabel('Identifiant')).toHaveValue(CAMILLE);
  await expect(page.getByRole('button', { name: 'sans mot de passe' })).toBeHidden();
});

test('a saver who taps before being asked is asked once', async ({ page, phone }) => {
  await phone.keepSession();
  phone.refusal = 'AUTHENTICATION_FAILED';
  await page.clock.install();
  // A busy machine may take a while to say so.
  await page.clock.pauseAt(Date.now() + 20_000);
  await page.goto('/');
  const unlock = page.getByRole('button', { name: 'sans mot de passe' });
  await expect(async () => {
    await page.clock.runFor(20);
    expect(await unlock.isVisible()).toBe(true);
  }).toPass({ intervals: [20] });
  await unlock.click();
  await expect.poll(() => phone.prompts).toBe(1);
  await page.clock.runFor(5_000);
  // A second question would take a moment to reach the phone.
  await page.waitForTimeout(500);
  expect(phone.prompts).toBe(1);
});

test('without biometrics a minute in the background ends the session', async ({ page, demo, phone }) => {
  await page.clock.install();
  await logInAs(page, demo);
  await expect(page).toHaveURL(/#\/dashboard$/);
  await page.clock.runFor(1_000);
  await phone.leave();
  await page.clock.runFor(58_000);
  await phone.comeBack();
  await expect(page).toHaveURL(/#\/dashboard$/);
  await phone.leave();
  // The session ends in the background: the page is a new one when the saver comes back.
  await page.clock.runFor(61_000);
  await expect(page).toHaveURL(/#\/connexion/);
});

test('a fingerprint that is turned on counts at once, and the next person on the phone reads nothing of it', async ({
  page,
  demo,
  phone,
}) => {
  await page.clock.install();
  await logInAs(page, demo);
  await expect(page).toHaveURL(/#\/dashboard$/);
  await phone.open('https://vek.example/#/profil');
  const empreinte = page.getByRole('switch', { name: 'Me connecter avec mon empreinte' });
  await empreinte.click();
  await expect(empreinte).toBeChecked();
  await phone.leave();
  await page.clock.runFor(90_000);
  await phone.comeBack();
  await expect(empreinte).toBeChecked();

  await logOut(page);
  const LUCIE = '80123456';
  await logInAs(page, demo, LUCIE);
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Lucie');
  // A message would leave by itself.
  expect(await page.locator('body').innerText()).not.toContain('empreinte');
  await logOut(page);
  await logInAs(page, demo);
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Vous connecter avec votre empreinte ?');
  await page.getByRole('button', { name: 'Garder mon mot de passe' }).click();
  await expect(page).toHaveURL(/#\/dashboard$/);
});

test('a mailed link for a new password tells who is logged in what to do first', async ({ page, demo, phone }) => {
  await logInAs(page, demo);
  await expect(page).toHaveURL(/#\/dashboard$/);
  await phone.open('https://vek.example/#/connexion/pwd-reset/abc');
  await expect(page.getByText("déconnectez-vous d'abord")).toBeVisible();
  await expect(page).toHaveURL(/#\/dashboard$/);
});

test('a version that works no more is told by one notice', async ({ page, demo, phone }) => {
  const config = await (await page.request.get('/public/configuration')).json();
  const appVersions = { minimale: '99.0', actuelle: '99.0' };
  await demo.fault({ path: '/public/configuration', status: 200, body: JSON.stringify({ ...config, appVersions }) });
  await page.goto('/');
  await expect(page.getByText('ne fonctionne plus')).toBeVisible();
  await expect(page.getByLabel('Identifiant')).toBeVisible();
  await expect(page.getByText('nouvelle version')).toHaveCount(0);
  expect(phone.prompts).toBe(0);
});

test('without biometrics a document of the employer can be read for minutes', async ({ page, demo, phone }) => {
  await page.clock.install();
  await logInAs(page, demo, '92345678');
  await expect(page).toHaveURL(/#\/dashboard$/);
  await phone.open('https://vek.example/#/prime/L-INT');
  await demo.fault({ path: 'jetonDownload', delay: 60_000 });
  await page.getByRole('button', { name: 'Bien choisir' }).click();
  await expect(page.getByRole('progressbar')).toBeVisible();
  await demo.repair();
  await expect.poll(() => phone.opened).toHaveLength(1);
  await expect(page.getByRole('progressbar')).toHaveCount(0);
  await phone.leave();
  await page.clock.runFor(300_000);
  await phone.comeBack();
  await page.clock.runFor(2_000);
  await expect(page).toHaveURL(/#\/prime\/L-INT/);
});

test('minutes away for the code of an order lose nothing; a link that comes too late opens after the login', async ({
  page,
  demo,
  phone,
}) => {
  await page.clock.install();
  await logInAs(page, demo, '92345678');
  await expect(page).toHaveURL(/#\/dashboard$/);
  await phone.open('https://vek.example/#/rachat');
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: 'Une partie' }).check();
  await phone.leave();
  await page.clock.runFor(75_000);
  await phone.comeBack();
  await expect(page.getByRole('radio', { name: 'Une partie' })).toBeChecked();

  await phone.open('https://vek.example/#/operations');
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Mes opérations');
  await phone.leave();
  await page.clock.setSystemTime(Date.now() + 500_000);
  await page.evaluate(() => {
    window.tellApplication('App', 'appUrlOpen', { url: 'https://vek.example/#/prime/L-INT' });
    document.dispatchEvent(new Event('resume'));
  });
  await expect(page).toHaveURL(/#\/connexion/);
  await logInAs(page, demo, '92345678');
  await expect(page).toHaveURL(/#\/prime\/L-INT/);
});

test('of two links that open the application, the second one counts', async ({ page, demo, phone }) => {
  await page.goto('/');
  await expect(page.getByRole('button', { name: 'Identifiant oublié' })).toBeVisible();
  await phone.open(`https://vek.example/#/connexion?token=${await getPortalToken(page)}`);
  await expect(page.getByLabel('Identifiant')).toHaveValue(CAMILLE);

  for (let i = 0; i < 2; i++) await page.request.post('/public/passwordPerdu', { data: { login: CAMILLE } });
  const codes = [...new Set((await demo.messages()).map(({ code }) => code))];
  for (const code of codes) {
    await phone.open(`https://vek.example/#/connexion/pwd-reset/${code}`);
    const isChecked = async () => (await demo.sent(/resetPassword\/verification$/)).map(({ body }) => body);
    await expect.poll(isChecked).toContainEqual({ token: code });
  }
  await page.getByLabel('Nouveau mot de passe').fill('730618');
  await page.getByLabel('Le même').fill('730618');
  await page.getByRole('button', { name: 'Enregistrer' }).click();
  await expect(page.getByRole('status')).toBeVisible();
  const [{ body }] = await demo.sent<{ token: string }>(/public\/resetPassword$/);
  expect(body.token).toBe(codes[1]);
});

test('a link that the phone hands over twice is followed once', async ({ page, phone }) => {
  phone.launchUrl = `https://vek.example/#/sso?authToken=${await getSsoToken(page)}`;
  // The second time it comes while the first one opens the home.
  const accueil = await retenir(page, /\/api\/individu$/);
  await page.goto('/');
  await accueil.demande;
  await phone.open(phone.launchUrl);
  accueil.passer();
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Camille');
});

test('a phone that starts the application anew gives its first link again: the token has served, a page opens', async ({
  page,
  demo,
  phone,
}) => {
  const ouvrir = async (route: string) => {
    // What the web view kept is gone with it.
    await page.evaluate(() => sessionStorage.clear());
    phone.launchUrl = `https://vek.example/#${route}`;
    await page.goto('about:blank');
    await page.goto('/');
  };
  await page.goto('/');
  await page.request.post('/public/passwordPerdu', { data: { login: CAMILLE } });
  const [{ code }] = await demo.messages();
  const lien = `/connexion/pwd-reset/${code}`;
  const champ = page.getByLabel('Nouveau mot de passe');
  // Who was called away finds it again.
  for (let fois = 0; fois < 2; fois++) {
    await ouvrir(lien);
    await expect(champ).toBeVisible();
  }
  await champ.fill('730618');
  await page.getByLabel('Le même').fill('730618');
  await page.getByRole('button', { name: 'Enregistrer' }).click();
  await expect(page.getByRole('status')).toBeVisible();
  await logInAs(page, demo, CAMILLE, '730618');
  await expect(page).toHaveURL(/#\/dashboard$/);
  expect(JSON.stringify([...phone.preferences])).not.toContain(code);
  await ouvrir(lien);
  await expect(page.getByLabel('Identifiant')).toHaveValue(CAMILLE);
  // It would have been followed by now.
  await page.waitForTimeout(500);
  await expect(page).toHaveURL(/#\/connexion$/);

  for (let fois = 0; fois < 2; fois++) {
    await ouvrir('/operations');
    await logInAs(page, demo, CAMILLE, '730618');
    await expect(page).toHaveURL(/#\/operations$/);
  }
});

test('a phone hands the document of a message over to the app that opens it, and keeps it no longer than the session', async ({
  page,
  demo,
  phone,
}) => {
  await logInAs(page, demo);
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Camille');
  await phone.open('https://vek.example/#/customerService/mailbox');
  await page.getByRole('button', { name: 'Votre question sur le retrait anticipé' }).click();
  const piece = page.getByRole('button', { name: 'justificatifs-achat.pdf' });
  const echec = page.getByText("n'a pas pu être téléchargé");
  phone.shareFailure = 'No activity';
  await piece.click();
  await expect(echec).toBeVisible();
  phone.shareFailure = 'Share canceled';
  await piece.click();
  await expect(piece).toBeEnabled();
  await expect(echec).toHaveCount(0);
  phone.shareFailure = undefined;
  await piece.click();
  await expect.poll(() => phone.shared).toEqual([expect.stringMatching(/\/justificatifs-achat\.pdf$/)]);
  expect(Buffer.from(phone.files.get(phone.shared[0])!, 'base64').toString('latin1')).toMatch(/^%PDF/);
  await logOut(page);
  await expect.poll(() => phone.files.size).toBe(0);
});

test('a phone that hands no document over says where to read it', async ({ page, demo, phone }) => {
  await phone.remove('Share');
  await logInAs(page, demo);
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Camille');
  await phone.open('https://vek.example/#/customerService/mailbox');
  await page.getByRole('button', { name: 'Votre question sur le retrait anticipé' }).click();
  await page.getByRole('button', { name: 'justificatifs-achat.pdf' }).click();
  await expect(page.getByText('connectez-vous depuis un navigateur')).toBeVisible();
});
