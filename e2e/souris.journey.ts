import { type Locator, type Page } from '@playwright/test';
import { expect, goOn, logInTo, test } from './support.ts';

/** Presses there, moves by that much, and releases. */
async function tirer(page: Page, sur: Locator, de: number, a: number) {
  await sur.scrollIntoViewIfNeeded();
  const { x, y, width, height } = (await sur.boundingBox())!;
  await page.mouse.move(x + width * de, y + height / 2);
  await page.mouse.down();
  await page.mouse.move(x + width * a, y + height / 2, { steps: 10 });
  await page.mouse.up();
}

test('a slider follows the mouse', async ({ page }) => {
  await logInTo(page, '/prime/L-INT?letterIsRead=true', '92345678');
  await goOn(page);
  await tirer(page, page.getByRole('slider'), 0.01, 0.5);
  await expect(page.getByLabel('Je reçois')).toHaveValue('500,00');
});
