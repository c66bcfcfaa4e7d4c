import { type Page } from '@playwright/test';
import { jeanne } from '../demo-backend/savers/jeanne.ts';
import {
  confirmByCode,
  type Demo,
  expect,
  expectAccessible,
  expectReadable,
  getPortalToken,
  getSsoToken,
  goOn,
  it,
  logIn,
  logInTo,
  logInFor,
  logOut,
  logInAs,
  test,
  typeOnKeypad,
} from './support.ts';

const CAMILLE = '12345678';
const NOE = '87654321';
/** Has a retirement contract too. */
const LUCIE = '80123456';

const stored = (page: Page) => page.evaluate(() => JSON.stringify({ ...sessionStorage, ...localStorage }));

const token = (page: Page) => page.evaluate(() => JSON.parse(sessionStorage.getItem('AuthState')!).token as string);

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
    await logOut(page);
    expect(await stored(page)).not.toContain(CAMILLE);
    await demo.repair();

    await demo.putSaver('87654321', { individu: { prenom: 'Noé', nom: 'Petit' } });
    await logIn(page, '87654321');
    await expect(page.getByRole('heading', { level: 1 })).toContainText('Noé');
    expect(await page.content()).not.toContain('Camille');
    expect(await stored(page)).not.toContain(CAMILLE);
  });
}

test('an idle saver is asked, then logged out, in each copy of the tab', async ({ page, context }) => {
  await page.clock.install();
  await logIn(page);
  const copy = await context.newPage();
  await openTab(copy, await getTab(page));
  await page.clock.runFor(1_000);
  await expect(page.locator('app-keep-alive')).toBeAttached();
  await page.clock.runFor(480_000);
  const question = page.getByRole('dialog');
  await expect(question).toContainText(/1 min \d+ s/);
  await expectAccessible(page);
  await expect(copy.getByRole('dialog')).toBeVisible();
  await question.getByRole('button', { name: 'Rester connecté' }).click();
  await page.clock.runFor(400_000);
  await expect(question).toBeHidden();
  await expect(copy.getByRole('dialog')).toBeHidden();
  await page.clock.runFor(100_000);
  await question.waitFor();
  // In one leap: the browser's history has a clock of its own, and is waited for.
  await page.clock.fastForward(100_000);
  for (const tab of [page, copy])
    await expect(tab.getByText('Connexion fermée pour protéger votre compte')).toBeVisible();
});

test('Back stays, when an idle saver is asked, and what was typed is there; the logout still leads out', async ({
  page,
}) => {
  await page.clock.install();
  await logInTo(page, '/arbitrage');
  await page.getByRole('radio', { name: /Ateliers du Lac/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: /Monétaire/ }).check();
  const montant = page.getByLabel('Montant à déplacer');
  await montant.fill('100');
  // What is on its way would wait for eight minutes too.
  await page.waitForLoadState('networkidle');
  const question = page.getByRole('dialog', { name: 'Êtes-vous toujours là' });
  await page.clock.runFor(480_000);
  await question.waitFor();
  await page.goBack();
  await expect(question).toBeHidden();
  // The clock also counts what a busy machine takes.
  await page.clock.runFor(400_000);
  await expect(question).toBeHidden();
  await expect(montant).toHaveValue(/^100/);
  await page.clock.runFor(80_000);
  await question.getByRole('button', { name: 'Me déconnecter' }).click();
  await expect(page).toHaveURL(/#\/connexion\?logout=true$/);
});

test('a tab that was left too long shows and asks for nothing when it is opened again', async ({ page }) => {
  await page.clock.install();
  await logInTo(page, '/operations');
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Mes opérations');
  await page.goto('about:blank');
  await page.clock.setSystemTime(Date.now() + 700_000);
  const asked: string[] = [];
  page.on('request', (request) => asked.push(new URL(request.url()).pathname));
  await page.goto('/#/operations');
  await expect(page.getByText('Connexion fermée pour protéger votre compte')).toBeVisible();
  expect(asked.filter((path) => /^\/api\/(?!session)/.test(path))).toEqual([]);
});

test('a saver whose clock is ahead logs in all the same', async ({ page, demo }) => {
  await page.clock.install({ time: Date.now() + 3 * 3_600_000 });
  await logInAs(page, demo);
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Camille');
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
  await expect(page.getByText('Connexion fermée pour protéger votre compte')).toBeVisible();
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
  await expect(page.getByText('Connexion fermée pour protéger votre compte')).toBeHidden();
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

for (const [whose, revenir] of [
  ["the page's", (page: Page) => page.getByRole('button', { name: 'Retour' }).click()],
  ["the browser's", (page: Page) => page.goBack()],
] as const) {
  test(`a link opened before the login is reached after it, and ${whose} way back leads home`, async ({
    page,
    demo,
  }) => {
    await page.goto('/#/dispositif/PEE501?x=a%20b');
    await expect(page).toHaveURL(/#\/connexion$/);
    await expect(page.getByText('Connexion fermée pour protéger votre compte')).toBeHidden();
    await logInByKeypad(page, demo);
    await expect(page).toHaveURL(/#\/dispositif\/PEE501\?x=a%20b$/);
    await expect(page.getByRole('heading', { level: 1 })).toBeVisible();
    await revenir(page);
    await expect(page).toHaveURL(/#\/dashboard$/);
    await expect(page.getByRole('heading', { level: 1 })).toContainText('Camille');
  });
}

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

for (const { login, link, reaches } of [
  { login: CAMILLE, link: '/#/dashboard', reaches: /#\/dispositif\/PEE501$/ },
  { login: CAMILLE, link: '/#/operations', reaches: /#\/operations$/ },
  { login: NOE, reaches: /#\/dashboard$/ },
]) {
  test(`after an expired session and the link ${link}, ${login} comes to ${reaches.source}`, async ({ page, demo }) => {
    await demo.putSaver('87654321', { individu: { prenom: 'Noé' } });
    await logInTo(page, '/dispositif/PEE501');
    await expect(page.getByRole('heading', { level: 1 })).toBeVisible();
    await demo.fault({ path: '/api/individu$', status: 401, once: true });
    await page.reload();
    await expect(page.getByText('Connexion fermée pour protéger votre compte.')).toBeVisible();
    // Who came from another site may know no identifier.
    await expect(page.getByText("le site d'où vous veniez")).toBeVisible();
    expect(await stored(page)).not.toContain(CAMILLE);
    await expectAccessible(page);
    if (link) await page.goto(link);
    await expect(page).toHaveURL(/#\/connexion$/);
    await logInByKeypad(page, demo, login);
    await expect(page).toHaveURL(reaches);
  });
}

it('who came from the benefits portal reads the way back there, once the session has ended', async ({ page, demo }) => {
  await page.goto(`/#/connexion?token=${await getPortalToken(page)}`);
  await demo.fault({ path: '/api/individu$', status: 401, once: true });
  await logInAs(page, demo);
  await expect(page.getByText("le site d'où vous veniez")).toBeVisible();
});

test('a session that ends during a first use leaves all of it to the next login', async ({ page, demo }) => {
  await demo.fault({ path: '/api/organisation', status: 401, once: true });
  await logInAs(page, demo, '34567812');
  await expect(page.getByText('Connexion fermée pour protéger votre compte')).toBeVisible();
  await expect(page.getByText("le site d'où vous veniez")).toHaveCount(0);
  await logInAs(page, demo, '34567812');
  await expect(page).toHaveURL(/#\/accueil\/cgu/);
});

/** A switch, up to the page that sends it. */
async function prepareOrder(page: Page, meanwhile?: () => Promise<void>) {
  await page.goto('/#/arbitrage');
  await page.getByRole('radio', { name: /Ateliers du Lac/ }).check();
  await goOn(page);
  await meanwhile?.();
  await page.getByRole('radio', { name: /Monétaire/ }).check();
  await page.getByLabel('Montant à déplacer').fill('100');
  await goOn(page);
  await page.getByRole('listitem').first().getByRole('button', { name: / ici/ }).click();
  await goOn(page);
  await expect(page).toHaveURL(/recapitulatif$/);
  // The boxes stand there once the order is worked out.
  await page.getByRole('checkbox').first().waitFor();
  for (const box of await page.getByRole('checkbox').all()) await box.check();
  return page.getByRole('button', { name: 'Envoyer' });
}

test('an advisor sends an order only with the right to, and the next person has rights of their own', async ({
  page,
  demo,
}) => {
  await demo.putSaver('GDURAND', { conseiller: ['individuEmail.modifier'] });
  await demo.putSaver(CAMILLE, { operations: jeanne.operations!.slice(0, 1) });
  await logInAs(page, demo, 'GDURAND', '271828');
  await page.getByLabel("Identifiant de l'épargnant").fill(CAMILLE);
  await page.getByRole('dialog').getByRole('button', { name: 'Me connecter' }).click();
  await expect(page).toHaveURL(/dashboard$/);
  await page.getByRole('button', { name: 'Changement de fonds' }).click();
  const dialog = page.getByRole('dialog');
  const annuler = dialog.getByRole('button', { name: 'Annuler cette opération' });
  await expect(annuler).toBeDisabled();
  await expect(annuler).toHaveAccessibleDescription("Seul l'épargnant peut le faire.");
  await expectAccessible(page);
  await dialog.getByRole('button', { name: 'Fermer' }).click();
  await page.goto('/#/arbitrage');
  await expect(page.getByText("mais seul l'épargnant peut l'envoyer")).toBeVisible();
  await expect(await prepareOrder(page)).toBeDisabled();
  await expect(page.getByText("Seul l'épargnant peut envoyer cette demande.")).toBeVisible();

  await logOut(page);
  await logIn(page);
  await expect(await prepareOrder(page)).toBeEnabled();
});

it('an advisor reads first that nobody else sends the order of a saver who has no mobile for the code', async ({
  page,
  demo,
}) => {
  const reserve = page.getByText("seul l'épargnant peut l'envoyer : il n'a pas de numéro de mobile");
  await logInFor(page, CAMILLE);
  await page.goto('/#/arbitrage');
  await expect(page.getByRole('radio', { name: /Ateliers du Lac/ })).toBeVisible();
  await expect(reserve).toHaveCount(0);
  await logOut(page);

  await demo.putSaver(CAMILLE, { individu: { individuProfilDto: { telPortable: '' } } });
  await logInFor(page, CAMILLE);
  // Its papers leave without a code.
  await page.goto('/#/demande-transfert-entrant');
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Où est votre épargne');
  await expect(reserve).toHaveCount(0);
  await page.goto('/#/arbitrage');
  await expect(reserve).toBeVisible();
  await expect(await prepareOrder(page)).toBeDisabled();
  await expect(page.getByText("Seul l'épargnant peut envoyer cette demande.")).toBeVisible();
  expect(await demo.sent(/confirmOperation/)).toEqual([]);
  await logOut(page);

  await logIn(page);
  await expect(await prepareOrder(page)).toBeEnabled();
  await expect(reserve).toHaveCount(0);
});

test("an advisor reads for whom he acts, and is never asked for the saver's password", async ({ page, demo }) => {
  await demo.putSaver(CAMILLE, { securisation: 'motDePasse' });
  await logInFor(page, CAMILLE);
  const pour = page.getByText('Vous agissez pour Camille Martin, 12345678');
  await expect(pour).toBeVisible();
  // A page for everybody, opened anew.
  await page.goto('/#/contactez-nous');
  await page.reload();
  await expect(pour).toBeVisible();
  await page.setViewportSize({ width: 1280, height: 500 });
  await page.goto('/#/dashboard');
  await expect.poll(() => page.evaluate(() => (scrollTo(0, 500), scrollY))).toBe(500);
  await expect(pour).toBeInViewport();
  await page.setViewportSize({ width: 390, height: 844 });
  const envoyer = await prepareOrder(page);
  await expect(page.locator('.pied').filter({ has: pour })).toBeVisible();
  await envoyer.click();
  const dialog = page.getByRole('dialog', { name: "Seul l'épargnant peut confirmer cette demande." });
  await expect(dialog.getByRole('button')).toHaveText(['Retour']);
  await expectAccessible(page);
  await dialog.getByRole('button').click();
  await demo.putSaver(CAMILLE, { securisation: 'sms' });
  await envoyer.click();
  await expect(page.getByRole('dialog').getByText('Demandez-lui le code reçu.')).toBeVisible();
  await expect(page.getByRole('dialog').filter({ has: pour })).toBeVisible();
  await expectAccessible(page);
  await page.getByRole('dialog').getByRole('button', { name: 'Retour' }).click();
  await logOut(page);
  await expect(pour).toHaveCount(0);

  // The steps that were opened for one saver are not for the next.
  await logInFor(page, LUCIE);
  const adresses = [];
  for (let pas = 0; pas < 3; pas++) {
    await page.goBack();
    await expect(page.getByRole('heading', { level: 1 })).toContainText('Lucie');
    adresses.push(new URL(page.url()).hash);
  }
  expect(adresses).toEqual(Array(3).fill('#/dashboard'));
  await logOut(page);
  await logIn(page);
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Camille');
  await expect(pour).toHaveCount(0);
});

const A_LIRE = {
  id: 'a1',
  code: 'A',
  codeMaquetteAlerte: 'AUCUNE',
  title: 'À lire',
  body: 'Les frais changent.',
  contexte: 'REGLEMENTAIRE',
};
async function lire(page: Page) {
  await page.getByRole('checkbox').check();
  await page.getByRole('button', { name: 'Accéder à mon épargne' }).click();
}

test('what must be read first holds nobody up when it comes late, and waits until an order is done', async ({
  page,
  demo,
}) => {
  await demo.putSaver(CAMILLE, { alertes: [A_LIRE] });
  await demo.fault({ path: 'alertes/acquittables', status: 500 });
  await logIn(page);
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Camille');
  await demo.repair();

  // The next page asks for the alerts again, and the answer is late.
  await demo.fault({ path: 'alertes/acquittables', delay: 60_000 });
  await prepareOrder(page, async () => {
    const answered = page.waitForResponse(/acquittables/);
    await demo.repair();
    await answered;
  });
  await expect(async () => {
    await page.goto('/#/profil');
    await page.goto('/#/dispositif/PEE501');
    await expect(page).toHaveURL(/#\/alertes$/, { timeout: 500 });
  }).toPass();
  await lire(page);
  await expect(page).toHaveURL(/#\/dispositif\/PEE501$/);
});

it('a link to a page that is closed to the saver leads home: after the login, from another site, after what must be read', async ({
  page,
  demo,
}) => {
  const accueil = () => expect(page.getByRole('heading', { level: 1 })).toContainText('Camille');
  await page.goto('/#/demande-rente');
  await expect(page).toHaveURL(/#\/connexion$/);
  await logInByKeypad(page, demo);
  await accueil();

  await logOut(page);
  await logInTo(page, '/demande-rente');
  await accueil();

  await logOut(page);
  await demo.putSaver(CAMILLE, { alertes: [A_LIRE] });
  await logInTo(page, '/demande-rente');
  await lire(page);
  await accueil();
  await expect(page).toHaveURL(/#\/dashboard$/);
});

it('an order goes on before what must be read, also when it is found again at the second try', async ({
  page,
  demo,
}) => {
  await logIn(page);
  await prepareOrder(page);
  await demo.putSaver(CAMILLE, { alertes: [A_LIRE] });
  await demo.fault({ path: '/api/individu$', status: 503 });
  await page.reload();
  const reessayer = page.getByRole('button', { name: 'Réessayer' });
  await reessayer.waitFor();
  await demo.repair();
  await reessayer.click();
  await expect(page.getByRole('button', { name: 'Envoyer' })).toBeVisible();
  await expect(page).toHaveURL(/recapitulatif$/);
});

test('a session that ends while an order leaves ends at the login, with its reason', async ({ page, demo }) => {
  const errors: string[] = [];
  page.on('pageerror', ({ message }) => errors.push(message));
  await logIn(page);
  const send = await prepareOrder(page);
  await demo.fault({ path: 'arbitragesEtendus$', status: 401 });
  await demo.fault({ path: '/public/session', status: 200, body: { isAuthenticated: false } });
  await send.click();
  await confirmByCode(page, demo);
  await expect(page.getByText('Connexion fermée pour protéger votre compte')).toBeVisible();
  expect(errors.filter((message) => !message.includes('addEventListener'))).toEqual([]);
});

test('after a logout nothing on the way back names the saver, and it leads out', async ({ page, demo }) => {
  await page.goto('/unsupported_browser.html');
  await page.goto('/#/connexion');
  await logInByKeypad(page, demo);
  await expect(page).toHaveURL(/#\/dashboard$/);
  await logOut(page);
  for (let i = 0; i < 3; i++) {
    await page.goBack();
    await expect(page).toHaveURL(/#\/connexion/);
    expect(await page.evaluate(() => JSON.stringify(history.state))).not.toContain(CAMILLE);
    expect(await page.content()).not.toContain(CAMILLE);
  }
  await page.goBack();
  await expect(page).toHaveURL(/unsupported_browser/);
});

test('Back finds what the same saver had opened before the logout, and the home in place of an order', async ({
  page,
  demo,
}) => {
  const titre = page.getByRole('heading', { level: 1 });
  await logInTo(page, '/profil');
  await expect(titre).toHaveText('Mon profil');
  await page.goto('/#/arbitrage');
  await page.getByRole('radio').first().waitFor();
  await logOut(page);
  await logInAs(page, demo);
  await expect(titre).toContainText('Camille');
  const adresses = [];
  for (let pas = 0; pas < 4; pas++) {
    await page.goBack();
    await expect(page).toHaveURL(/#\/(dashboard|profil)$/);
    adresses.push(new URL(page.url()).hash);
  }
  expect(adresses).toEqual([...Array(3).fill('#/dashboard'), '#/profil']);
  await expect(titre).toHaveText('Mon profil');
});

test('Back from another site into what was opened for the saver before leads home', async ({ page }) => {
  await logInTo(page, '/profil');
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Mon profil');
  await page.goto('/offline.html');
  await logOut(page);
  await logIn(page, LUCIE);
  await expect(async () => {
    await page.goBack();
    await expect(page).toHaveURL(/offline/, { timeout: 500 });
  }).toPass();
  await page.goBack();
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Lucie');
  await expect(page).toHaveURL(/#\/dashboard$/);
});

for (const by of ['/#/connexion?logout=true', '/offline.html']) {
  test(`a page of before the logout, found by Back from ${by}, waits for nobody`, async ({ page, demo }) => {
    await demo.putSaver(NOE, { individu: { prenom: 'Noé' } });
    await page.goto('/#/connexion');
    await logInByKeypad(page, demo);
    await page.goto('/#/operations');
    await expect(page.getByRole('heading', { level: 1 })).toHaveText('Mes opérations');
    await logOut(page);
    await page.goto(by);
    await expect(async () => {
      await page.goBack();
      await expect(page).toHaveURL(/#\/connexion$/, { timeout: 500 });
    }).toPass();
    await logInByKeypad(page, demo, NOE);
    await expect(page).toHaveURL(/#\/dashboard$/);
  });
}

/** The storage of the tab. */
const getTab = (page: Page) => page.evaluate(() => ({ ...sessionStorage }) as Record<string, string>);

/** Opens the home in a tab with this storage, which browsers copy with a tab and bring back with a page. */
async function openTab(page: Page, kept: Record<string, string>) {
  await page.goto('/offline.html');
  await page.evaluate((kept) => Object.assign(sessionStorage, kept), kept);
  await page.goto('/#/dashboard');
}

for (const lost of [false, true]) {
  test(`a logout ${lost ? 'whose call is lost ' : ''}closes the copies of its tab, and none opens again`, async ({
    page,
    demo,
    context,
  }) => {
    await logIn(page);
    await expect(page.getByRole('heading', { level: 1 })).toContainText('Camille');
    const kept = await getTab(page);
    const copy = await context.newPage();
    await openTab(copy, kept);
    await expect(copy.getByRole('heading', { level: 1 })).toContainText('Camille');

    if (lost) await demo.fault({ path: '/api/session/', cut: 'before' });
    await logOut(page);
    for (const tab of [copy, page]) {
      await expect(tab.getByLabel('Identifiant')).toBeVisible();
      await expect(tab.getByText('Connexion fermée pour protéger votre compte')).toBeHidden();
      expect((await stored(tab)) + (await tab.content())).not.toMatch(/12345678|Camille/);
      await tab.goto('about:blank');
    }
    const { length } = await demo.requests();
    await openTab(page, kept);
    await expect(page.getByLabel('Identifiant')).toBeVisible();
    expect((await stored(page)) + (await page.content())).not.toMatch(/12345678|Camille/);
    const asked = (await demo.requests()).slice(length).map(({ url }) => url);
    expect(asked.filter((url) => url.startsWith('/api/'))).toEqual([]);
  });
}

test('a link opened before the login is reached after it, also by who reads about security in between', async ({
  page,
  demo,
}) => {
  await page.goto('/#/dispositif/PEE501');
  await page.getByRole('link', { name: 'Sécurité' }).click();
  await expect(page.getByRole('heading', { level: 1 })).toContainText('sécurité');
  await page.getByRole('button', { name: 'Retour' }).click();
  await logInByKeypad(page, demo);
  await expect(page).toHaveURL(/#\/dispositif\/PEE501$/);
});

it('the way back leads to each page that the saver came from, once, and ends at the home, however he has come', async ({
  page,
}) => {
  const titre = page.getByRole('heading', { level: 1 });
  const revenir = async (...pages: string[]) => {
    for (const lue of pages) {
      await page.getByRole('button', { name: 'Retour' }).click();
      await expect(titre).toContainText(lue);
    }
  };
  const tarifs = '/#/profil/guide-tarifaire';
  await logInTo(page, '/profil');
  // A link of another site.
  await page.goto('about:blank');
  await page.goto(tarifs);
  await page
    .getByRole('link', { name: /contact/i })
    .first()
    .click();
  await expect(titre).toContainText('Nous contacter');
  await revenir('Les frais de vos plans', 'Bonjour');
  // Links in texts, one of them to a page that was open before.
  for (const adresse of [tarifs, '/#/info-utiles/cgu', tarifs, '/#/contactez-nous']) await page.goto(adresse);
  await revenir('Les frais de vos plans', "Conditions d'utilisation", 'Bonjour');
  // The browser's Back after a reload.
  for (const adresse of [tarifs, '/#/contactez-nous']) await page.goto(adresse);
  await page.reload();
  await page.goBack();
  await expect(titre).toContainText('Les frais de vos plans');
  await revenir('Bonjour');
});

test('who clicks twice opens one page and presses nothing on it, and goes one page back', async ({ page }) => {
  await logInTo(page, '/profil');
  // The next page is there before the second click.
  const deuxFois = { delay: 200 };
  await page.getByRole('link', { name: 'Vos coordonnées', exact: true }).dblclick(deuxFois);
  await expect(page.getByRole('heading', { name: 'Vos coordonnées' })).toBeVisible();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await page.getByRole('button', { name: 'Retour' }).dblclick(deuxFois);
  await expect(page.getByRole('heading', { name: 'Mon profil' })).toBeVisible();
  await page.goto('/#/rachat');
  await page.getByRole('button', { name: 'Retirer cet argent' }).dblclick(deuxFois);
  await expect(page).toHaveURL(/rachat\/saisie/);
  await expect(page.getByRole('radio').first()).toBeVisible();
  await expect(page.getByRole('radio', { checked: true })).toHaveCount(0);
  // A tablet counts two quick taps on neighbours as a double one.
  const [tout, partie] = [page.getByRole('radio').first(), page.getByRole('radio').nth(1)];
  await tout.click();
  await partie.hover();
  await page.mouse.down({ clickCount: 2 });
  await page.mouse.up({ clickCount: 2 });
  await expect(partie).toBeChecked();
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

const HOME = [
  '/api/alertes',
  '/api/alertes/acquittables',
  '/api/demandes',
  '/api/entreprise/501',
  '/api/individu',
  '/api/individu/bulletinsOptions',
  '/api/individu/dispositifs',
  '/api/individu/operations',
  '/api/individu/operations',
  '/api/individu/per/1010/operations',
];

for (const { seconds, early } of [
  { seconds: 0, early: HOME },
  { seconds: 600, early: [] },
]) {
  test(`a home reloaded after ${seconds} s asks ${early.length} questions before the application is there`, async ({
    page,
    demo,
  }) => {
    await logIn(page, LUCIE);
    await expect(page.getByText('Votre épargne').first()).toBeVisible();
    const reload = async () => {
      const { length } = await demo.requests();
      const cle = await page.evaluate(() => `activite.${sessionStorage.getItem('session')}`);
      const signe = String(Date.now() - seconds * 1000);
      if (seconds) await page.evaluate(([cle, signe]) => localStorage.setItem(cle, signe), [cle, signe]);
      await page.reload({ waitUntil: 'networkidle' });
      // The menu asks for its own mark, when the first screen stands.
      const asked = (await demo.requests()).slice(length).filter(({ url }) => !url.includes('SMB-MESSAGES-NONLUS'));
      const paths = asked.map(({ url }) => url.split('?')[0]);
      return paths.filter((path) => HOME.includes(path)).sort();
    };
    await page.route('**/main-*.js', (route) => route.abort());
    expect(await reload()).toEqual(early);
    await page.unroute('**/main-*.js');
    if (early.length) expect(await reload(), 'the application takes them over').toEqual(early);
  });
}

/** A link of another site that opens this saver's account. */
const getLien = async (page: Page, username: string) =>
  `/#/sso?authToken=${await getSsoToken(page, username)}&callbackUrl=${btoa('/operations')}`;

test('a link to another account asks first, and a dead one changes nothing', async ({ page, demo }) => {
  await demo.putSaver(NOE, { individu: { prenom: 'Noé' } });
  await logInTo(page, '/profil');
  await page.goto('/#/sso?authToken=old');
  await expect(page.getByRole('alert')).toContainText(`Le compte ${CAMILLE} reste ouvert`);
  expect(page.url()).not.toContain('old');
  await expectAccessible(page);
  await page.getByRole('button', { name: `Rester sur le compte ${CAMILLE}` }).click();
  await expect(page).toHaveURL(/#\/profil$/);

  await page.goto(await getLien(page, NOE));
  await expect(page.getByText(`Ce lien ouvre le compte ${NOE}`)).toBeVisible();
  expect(page.url()).not.toContain('authToken');
  await expectReadable(page);
  const refuse = page.waitForRequest(/session\/logout/);
  await page.getByRole('button', { name: `Rester sur le compte ${CAMILLE}` }).click();
  await expect(page).toHaveURL(/#\/profil$/);
  const [stays, dropped] = [await token(page), (await refuse).headers()['x-quor-authorization']];
  expect(dropped).not.toBe(stays);

  await page.goto(await getLien(page, NOE));
  const ended = page.waitForRequest(/session\/logout/);
  const anew = page.waitForEvent('load');
  await page.getByRole('button', { name: `Ouvrir le compte ${NOE}` }).click();
  expect((await ended).headers()['x-quor-authorization']).toBe(stays);
  await anew;
  await expect(page).toHaveURL(/#\/operations$/);
  await page.goto('/#/dashboard');
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Noé');
  expect(await stored(page)).not.toContain(CAMILLE);
});

test('a reload of the entry from another site goes on with the session that it opened', async ({ page, demo }) => {
  await demo.fault({ path: '/api/individu$', delay: 2_000 });
  const entry = logIn(page);
  await page.waitForRequest(/api\/individu$/);
  await page.reload();
  await entry;
  await expect(page).toHaveURL(/#\/dashboard$/);
});

test('an entry that is answered without a session ends in an answer', async ({ page, demo }) => {
  await demo.fault({ path: '/public/sso/', status: 200, body: {} });
  await page.goto('/#/sso?authToken=any');
  await expect(page.getByRole('link', { name: 'Me connecter' })).toBeVisible();
});

test('a window that opens beside the application holds nothing of the session', async ({ page, demo, context }) => {
  await demo.putSaver(CAMILLE, { individu: { flagWesave: true } });
  await context.route('https://wesave.example/', (route) => route.fulfill({ body: route.request().postData()! }));
  await demo.fault({ path: 'wesave/consentement', status: 500 });
  await logIn(page);
  // Who has consented is not asked to, only since that can't be read.
  await expect(page.getByText('Nous ne savons pas si vous avez relié WeSave')).toBeVisible();
  await expect(page.getByRole('link', { name: 'Découvrir WeSave' })).toHaveCount(0);
  await page.goto('/#/dashboard/wesave');
  const reessayer = page.locator('form').getByRole('button', { name: 'Réessayer' });
  await reessayer.waitFor();
  await demo.repair();
  await reessayer.click();
  await expect(reessayer).toHaveCount(0);
  await page.goto('/#/dashboard');
  // The consent leads to the partner at once.
  await page.getByRole('link', { name: 'Découvrir WeSave' }).click();
  await page.getByLabel("J'accepte que mes données").check();
  const first = page.waitForEvent('popup');
  await page.getByRole('button', { name: 'Continuer' }).click();
  await expect((await first).getByText(/^token=/)).toBeVisible();
  await expect(page).toHaveURL(/#\/dashboard$/);
  await (await first).close();

  await demo.fault({ path: 'wesave/token', delay: 2_000 });
  const open = page.getByRole('button', { name: 'Ouvrir WeSave' });
  const opened = page.waitForEvent('popup');
  await open.click();
  const partner = await opened;
  await expect(partner.getByText("Un instant, la page s'ouvre")).toBeVisible();
  await expect(partner.getByText(/^token=/)).toBeVisible();
  await open.click();
  await expect(open).toBeEnabled();
  await expect(page.getByRole('alert')).toBeHidden();

  await partner.goto(page.url());
  await expect(partner).toHaveURL(/#\/connexion$/);
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Camille');
});

test('a page that opened the application can not lead its tab elsewhere later', async ({ page, baseURL }) => {
  // The browser takes another name of this machine for another site.
  await page.goto(baseURL!.replace('localhost', '127.0.0.1') + '/unsupported_browser.html');
  const popup = page.waitForEvent('popup');
  const opened = await page.evaluateHandle((url) => window.open(url), `${baseURL}/#/connexion`);
  const application = await popup;
  await expect(application.getByRole('button', { name: 'Identifiant oublié' })).toBeVisible();
  // For the page that opened it, the tab is gone.
  expect(await opened.evaluate((tab) => tab!.closed)).toBe(true);
});

test('a text from outside stays in its place, however it is styled', async ({ page, demo }) => {
  const style = 'POSITION:fixed; inset:0; margin:-900px; padding:900px; z-index:9999; background:red';
  const body = `<div class="cdk-overlay-container" style="${style}">Composez le 0199</div><p>Fin du texte</p>`;
  await demo.fault({ path: '/public/external/(cgu|info_trafic)', status: 200, body });
  await page.goto('/#/info-utiles/cgu');
  await expect(page.getByText('Fin du texte')).toBeVisible();
  // Playwright clicks only what nothing lies over.
  await page.getByRole('button', { name: 'Retour' }).click({ trial: true });
});
