import { type Locator, type Page } from '@playwright/test';
import { confirmByCode, expect, goOn, logIn, test } from './support.ts';

test.use({ hasTouch: true, isMobile: true, viewport: { width: 360, height: 640 } });

/** Taps the words of an answer, as people do, and not its small circle. */
async function choisir(page: Page, texte: string) {
  const reponse = page.locator('label').filter({ hasText: texte });
  await reponse.getByText(texte).first().tap();
  await expect(reponse.getByRole('radio')).toBeChecked();
}

test('a payment, and back home', async ({ page, demo }) => {
  await logIn(page, '80123456');
  const menu = page.getByRole('button', { name: 'Menu' });
  await page.getByRole('link', { name: 'Verser' }).first().tap();
  await choisir(page, 'Pour un projet');
  await goOn(page);
  await choisir(page, 'Une fois');
  await goOn(page);
  await page.getByLabel(/^PEE/).fill('200');
  await goOn(page);
  await page.getByLabel('Monétaire').fill('200');
  await goOn(page);
  await choisir(page, 'Par chèque');
  await goOn(page);
  await page.getByRole('button', { name: 'Envoyer' }).click();
  await confirmByCode(page, demo);
  await page.getByRole('link', { name: "Retour à l'accueil" }).tap();
  await expect(menu).toBeVisible();
  await page.goBack();
  await expect(menu).toBeVisible();
  await page.goForward();
  await expect(menu).toBeVisible();
  await page.goto('/#/accueil');
  await expect(page).toHaveURL(/dashboard$/);
  await expect(menu).toBeVisible();
});

/** A finger comes down there, and scrolls the page. */
async function defiler(page: Page, sur: Locator) {
  await sur.evaluate((element) => element.scrollIntoView({ block: 'center' }));
  const { x, y, width, height } = (await sur.boundingBox())!;
  const doigt = await page.context().newCDPSession(page);
  const toucher = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    doigt.send('Input.dispatchTouchEvent', { type, touchPoints });
  const avant = await page.evaluate(() => scrollY);
  const debut = { x: x + width / 4, y: y + height / 2 };
  await toucher('touchStart', debut);
  for (let pas = 1; pas <= 10; pas++) await toucher('touchMove', { ...debut, y: debut.y + 15 * pas });
  await toucher('touchEnd');
  await expect.poll(() => page.evaluate(() => scrollY)).toBeLessThan(avant);
}

test('a bonus: a finger that scrolls the page over a slider changes no amount', async ({ page }) => {
  await logIn(page, '92345678');
  await page.goto('/#/prime/L-INT?letterIsRead=true');
  await goOn(page);
  await page.getByLabel('Je reçois').fill('400');
  const garde = page.getByRole('slider');
  await expect(garde).toHaveValue('600');
  await defiler(page, garde);
  await expect(garde).toHaveValue('600');
});
