import { expect, expectReadable, logIn, logInAs, reloadAndStay, test } from './support.ts';

test.use({ isBackEndElsewhere: true });

test('the application starts, logs in and shows the home screen', async ({ page, demo }) => {
  await logInAs(page, demo);
  await expect(page.getByText('Ajouté par votre entreprise')).toBeVisible();
  await expectReadable(page);
  await reloadAndStay(page);
  await expect(page.getByText('Ajouté par votre entreprise')).toBeVisible();
});

test('a saver sent by another site reads a plan', async ({ page }) => {
  await logIn(page);
  await page.getByRole('link', { name: /PEE Ateliers du Lac/ }).click();
  await expect(page.getByRole('table', { name: 'Évolution de votre épargne' }).getByRole('row')).toHaveCount(15);

  await page.getByRole('link', { name: 'Actions Monde' }).click();
  const document = await page.getByRole('link', { name: 'Lire le document du fonds' }).getAttribute('href');
  expect(document).toMatch('http://127.0.0.1');
  expect((await page.request.get(document!)).ok()).toBe(true);
});
