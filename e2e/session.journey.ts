import { type Page } from '@playwright/test';
import { type Demo, expect, expectAccessible, logIn, logInAs, test, typeOnKeypad } from './support.ts';

const CAMILLE = '12345678';

const stored = (page: Page) => page.evaluate(() => JSON.stringify({ ...sessionStorage, ...localStorage }));

async function logInByKeypad(page: Page, demo: Demo, login = CAMILLE) {
  await page.getByLabel('Identifiant').fill(login);
  await page.getByRole('button', { name: 'Continuer' }).click();
  await typeOnKeypad(page, demo, '049527');
  await page.getByRole('button', { name: 'Me connecter', exact: true }).click();
  await expect(page).not.toHaveURL(/connexion/);
}

test('a saver sent by another site is logged in, and the way back skips the entry', async ({ page, demo }) => {
  await page.goto('/#/connexion');
  await logIn(page);
  await expect(page).toHaveURL(/#\/dashboard$/);
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Camille');
  expect((await demo.requests()).filter(({ url }) => url.startsWith('/public/sso/'))).toHaveLength(1);
  await page.goBack();
  await expect(page).not.toHaveURL(/sso/);
});

test('a link that is no longer good leads to the login page', async ({ page }) => {
  await page.goto('/#/sso?authToken=old');
  await expect(page.getByRole('alert')).toBeVisible();
  await expectAccessible(page);
  await page.getByRole('link', { name: 'Me connecter' }).click();
  await expect(page).toHaveURL(/#\/connexion$/);
});

for (const fault of [{ status: 500 }, { delay: 30_000 }, { cut: 'before' as const }]) {
  test(`logout ends the session here, also with ${JSON.stringify(fault)}`, async ({ page, demo }) => {
    await logIn(page);
    await demo.fault({ path: '/api/session/', ...fault });
    await page.goto('/#/logout');
    await expect(page).toHaveURL(/#\/connexion\?logout=true$/);
    expect(await stored(page)).not.toContain(CAMILLE);
    await demo.repair();

    await demo.putSaver('87654321', { individu: { prenom: 'Noé', nom: 'Petit' } });
    await logIn(page, '87654321');
    await expect(page.getByRole('heading', { level: 1 })).toContainText('Noé');
    expect(await page.content()).not.toContain('Camille');
    expect(await stored(page)).not.toContain(CAMILLE);
  });
}

test('an idle saver is asked, then logged out', async ({ page }) => {
  await page.clock.install();
  await logIn(page);
  await page.clock.runFor(1_000);
  await expect(page.locator('app-keep-alive')).toBeAttached();
  await page.clock.runFor(480_000);
  const question = page.getByRole('dialog');
  await expect(question).toContainText(/1 min 5\d s/);
  await expectAccessible(page);
  await question.getByRole('button', { name: 'Rester connecté' }).click();
  await page.clock.runFor(400_000);
  await expect(question).toBeHidden();
  await page.clock.runFor(200_000);
  await expect(page).toHaveURL(/#\/connexion\?logout=true$/);
});

test('a touch that wakes a phone opens no page of a session whose time was over', async ({ page }) => {
  await page.clock.install();
  await logIn(page);
  await expect(page.locator('app-keep-alive')).toBeAttached();
  const plan = page.getByRole('link', { name: /PEE/ }).first();
  await plan.waitFor();
  await page.clock.pauseAt(Date.now() + 60_000);
  await page.clock.setSystemTime(Date.now() + 3_600_000);
  await plan.dispatchEvent('click');
  await page.clock.resume();
  await expect(page.getByText('Vous avez été déconnecté')).toBeVisible();
});

test('a logout is one, though the back end refuses what still runs', async ({ page, demo }) => {
  await demo.fault({ path: '/api/(demandes|salaries|individu/entreprises)', delay: 2_000, status: 401 });
  await demo.fault({ path: '/api/session/logout', delay: 3_000 });
  await logIn(page);
  const leaves = page.waitForRequest(/session\/logout/);
  await page.goto('/#/logout');
  await leaves;
  expect(await stored(page)).not.toContain(CAMILLE);
  await expect(page).toHaveURL(/#\/connexion\?logout=true$/);
  await expect(page.getByText('Vous avez été déconnecté')).toBeHidden();
});

test('a reload keeps the saver, however late the configuration comes', async ({ page, demo }) => {
  await logIn(page);
  await demo.fault({ path: '/public/configuration', delay: 1_000 });
  await page.reload();
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Camille');

  await demo.repair();
  await demo.fault({ path: '/public/configuration', status: 500 });
  await page.reload();
  await expect(page.getByRole('alert')).toBeVisible();
  await demo.repair();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Camille');
});

test('a link opened before the login is reached after it, and the way back leads home', async ({ page, demo }) => {
  await page.goto('/#/dispositif/PEE501?x=a%20b');
  await expect(page).toHaveURL(/#\/connexion$/);
  await expect(page.getByText('Vous avez été déconnecté')).toBeHidden();
  await logInByKeypad(page, demo);
  await expect(page).toHaveURL(/#\/dispositif\/PEE501\?x=a%20b$/);
  await page.getByRole('button', { name: 'Retour' }).click();
  await expect(page).toHaveURL(/#\/dashboard$/);
});

test('a login is not held up by what the first page can do without, and a reload in its middle loses nothing', async ({
  page,
  demo,
}) => {
  await page.goto('/#/dispositif/PEE501');
  await demo.fault({ path: '/api/(entreprise|individu/devices|organisation)', delay: 50_000 });
  await demo.fault({ path: '/api/alertes/acquittables', delay: 2_000, once: true });
  await page.getByLabel('Identifiant').fill(CAMILLE);
  await page.getByRole('button', { name: 'Continuer' }).click();
  await typeOnKeypad(page, demo, '049527');
  const alerts = page.waitForRequest(/acquittables/);
  await page.getByRole('button', { name: 'Me connecter', exact: true }).click();
  await alerts;
  await page.reload();
  await expect(page).toHaveURL(/#\/dispositif\/PEE501$/);

  await page.goto('/#/logout');
  await expect(page).toHaveURL(/logout=true$/);
  await logInByKeypad(page, demo);
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Camille', { timeout: 20_000 });
});

for (const { login, reaches } of [
  { login: CAMILLE, reaches: /#\/dispositif\/PEE501$/ },
  { login: '87654321', reaches: /#\/dashboard$/ },
]) {
  test(`after an expired session, ${login} comes to ${reaches.source}`, async ({ page, demo }) => {
    await demo.putSaver('87654321', { individu: { prenom: 'Noé' } });
    await logIn(page);
    await page.goto('/#/dispositif/PEE501');
    await expect(page.getByRole('heading', { level: 1 })).toBeVisible();
    await demo.fault({ path: '/api/individu$', status: 401, once: true });
    await page.reload();
    await expect(page.getByText('Vous avez été déconnecté pour protéger votre compte.')).toBeVisible();
    await expectAccessible(page);
    await logInByKeypad(page, demo, login);
    await expect(page).toHaveURL(reaches);
  });
}

test('a session that ends during a first use leaves all of it to the next login', async ({ page, demo }) => {
  await demo.fault({ path: '/api/organisation', status: 401, once: true });
  await logInAs(page, demo, '34567812');
  await expect(page.getByText('Vous avez été déconnecté')).toBeVisible();
  await logInAs(page, demo, '34567812');
  await expect(page).toHaveURL(/#\/accueil\/cgu/);
});

test('after a logout nothing on the way back names the saver', async ({ page, demo }) => {
  await page.goto('/#/connexion');
  await logInByKeypad(page, demo);
  await expect(page).toHaveURL(/#\/dashboard$/);
  await page.goto('/#/logout');
  await expect(page).toHaveURL(/logout=true$/);
  for (let i = 0; i < 3; i++) {
    await page.goBack();
    await expect(page).toHaveURL(/#\/connexion/);
    expect(await page.evaluate(() => JSON.stringify(history.state))).not.toContain(CAMILLE);
    expect(await page.content()).not.toContain(CAMILLE);
  }
});

test('a second click on the logo loses nothing that is on its way', async ({ page, demo }) => {
  await logIn(page);
  await demo.fault({ path: '/api/(individu/|entreprise)', delay: 1_000 });
  await page.reload();
  const home = page.locator('a[href="#/dashboard"]').first();
  await home.click();
  await home.click();
  await expect(page.getByRole('link', { name: /PEE/ }).first()).toBeVisible();
  await expect(page.getByRole('alert')).toBeHidden();
});

const HOME = ['/api/alertes/acquittables', '/api/individu', '/api/individu/dispositifs'];

for (const { seconds, early } of [
  { seconds: 0, early: HOME },
  { seconds: 600, early: [] },
]) {
  test(`a home reloaded after ${seconds} s asks ${early.length} questions before the application is there`, async ({
    page,
    demo,
  }) => {
    await logIn(page);
    await expect(page.getByText('Votre épargne').first()).toBeVisible();
    const reload = async () => {
      const { length } = await demo.requests();
      const activite = String(Date.now() - seconds * 1000);
      await page.evaluate((activite) => sessionStorage.setItem('activite', activite), activite);
      await page.reload({ waitUntil: 'networkidle' });
      const paths = (await demo.requests()).slice(length).map(({ url }) => url.split('?')[0]);
      return paths.filter((path) => HOME.includes(path)).sort();
    };
    await page.route('**/main-*.js', (route) => route.abort());
    expect(await reload()).toEqual(early);
    await page.unroute('**/main-*.js');
    if (early.length) expect(await reload(), 'the application takes them over').toEqual(early);
  });
}

test('a reload of the entry from another site goes on with the session that it opened', async ({ page, demo }) => {
  await demo.fault({ path: '/api/individu$', delay: 2_000 });
  const entry = logIn(page);
  await page.waitForURL(/sso\?callbackUrl/);
  await page.reload();
  await entry;
  await expect(page).toHaveURL(/#\/dashboard$/);
});

test('an entry that is answered without a session ends in an answer', async ({ page, demo }) => {
  await demo.fault({ path: '/public/sso/', status: 200, body: {} });
  await page.goto('/#/sso?authToken=any');
  await expect(page.getByRole('link', { name: 'Me connecter' })).toBeVisible();
});
