import { type Page } from '@playwright/test';
import { expect, expectAccessible, logIn, test } from './support.ts';

const CAMILLE = '12345678';

const stored = (page: Page) => page.evaluate(() => JSON.stringify({ ...sessionStorage, ...localStorage }));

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
