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

test('an amount that is selected with the mouse stays in its field, and a part of it is corrected', async ({
  page,
}) => {
  await logInTo(page, '/prime/L-INT?letterIsRead=true', '92345678');
  await goOn(page);
  const [recu, garde] = [page.getByLabel('Je reçois'), page.getByRole('textbox', { name: "J'épargne" })];
  await expect(garde).toHaveValue(/^1\s000,00$/);
  const getSelection = (champ: Locator) =>
    champ.evaluate((input: HTMLInputElement) => input.value.slice(input.selectionStart!, input.selectionEnd!));
  const milieu = async (champ: Locator) => {
    const { x, y, width, height } = (await champ.boundingBox())!;
    return { x: x + width / 2, y: y + height / 2, droite: x + width };
  };
  const [de, vers] = [await milieu(garde), await milieu(recu)];
  for (let fois = 0; fois < 2; fois++) {
    await page.mouse.move(de.droite - 20, de.y);
    await page.mouse.down();
    await page.mouse.move(vers.x, vers.y, { steps: 20 });
    await page.mouse.up();
    expect(await getSelection(garde)).toMatch(/^1\s000,00$/);
    await expect(recu).toHaveValue('');
  }
  // A click selects all, the next one places the cursor.
  await recu.click();
  await garde.click();
  expect(await getSelection(garde)).toMatch(/^1\s000,00$/);
  await garde.click();
  expect(await getSelection(garde)).toBe('');
  await page.keyboard.press('Home');
  for (const touche of ['ArrowRight', 'ArrowRight', 'Delete']) await page.keyboard.press(touche);
  await expect(recu).toHaveValue('900,00');
});

test('who closes a dialog with Escape finds the page where it was', async ({ page }) => {
  await logInTo(page, '/rachat');
  await goOn(page, 'Retirer cet argent');
  await page.getByRole('radio', { name: 'Une partie' }).check();
  const fiche = page.getByRole('button', { name: 'Voir ce fonds : Monétaire' });
  await fiche.evaluate((bouton) => scrollBy(0, bouton.getBoundingClientRect().top - 630));
  const avant = (await fiche.boundingBox())!;
  // `click` would scroll first.
  await page.mouse.click(avant.x + 9, avant.y + 9);
  await expect(page.getByRole('dialog')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(fiche).toBeFocused();
  expect(await fiche.boundingBox()).toEqual(avant);
});
