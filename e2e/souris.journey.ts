import { type Locator, type Page } from '@playwright/test';
import { jour } from '../demo-backend/commun/jours.ts';
import { enLettres, expect, goOn, logInTo, retenir, test } from './support.ts';

/** Presses at that part of its width, moves on by so many pixels, and releases. */
async function tirer(page: Page, sur: Locator, part: number, pixels: number) {
  await sur.scrollIntoViewIfNeeded();
  const { x, y, width, height } = (await sur.boundingBox())!;
  await page.mouse.move(x + width * part, y + height / 2);
  await page.mouse.down();
  await page.mouse.move(x + width * part + pixels, y + height / 2, { steps: 10 });
  await page.mouse.up();
}

test('a slider follows the mouse', async ({ page }) => {
  await logInTo(page, '/prime/L-INT?letterIsRead=true', '92345678');
  await goOn(page);
  const slider = page.getByRole('slider');
  await tirer(page, slider, 0, (await slider.boundingBox())!.width / 2);
  await expect(page.getByLabel('Je reçois')).toHaveValue('500,00');
});

test('a slider stays in the hand while a message comes', async ({ page }) => {
  await logInTo(page, '/transfert-cet/L-CET/choix', '92345678');
  await page.getByLabel('Je place').fill('9');
  const slider = page.getByRole('slider', { name: 'Jours ajoutés' });
  await tirer(page, slider, 0, (await slider.boundingBox())!.width);
  await expect(page.getByText('10 jours au plus sans impôt')).toBeVisible();
  await expect(page.getByLabel('Jours ajoutés').first()).toHaveValue('2');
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
    return { x: x + width / 2, y: y + height / 2 };
  };
  const [de, vers] = [await milieu(garde), await milieu(recu)];
  for (let fois = 0; fois < 2; fois++) {
    await page.mouse.move(de.x - 20, de.y);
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
  // Before what stands between the thousands, which is no digit.
  for (const touche of ['ArrowRight', 'Delete']) await page.keyboard.press(touche);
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

test('a field that is left says what is wrong with it once the press has ended: no press is lost', async ({ page }) => {
  /** Types there, and presses the button with a mouse that is held for a moment. */
  const quitter = async (champ: Locator, texte: string, bouton: Locator) => {
    await champ.click();
    await page.keyboard.type(texte);
    const avant = (await bouton.boundingBox())!;
    await page.mouse.move(avant.x + 9, avant.y + 9);
    await page.mouse.down();
    await expect(champ).not.toBeFocused();
    await page.evaluate(() => new Promise((dessine) => setTimeout(dessine, 100)));
    expect(await bouton.boundingBox()).toEqual(avant);
    await page.mouse.up();
  };
  const dialog = page.getByRole('dialog');
  await page.goto('/#/connexion');
  await page.getByRole('button', { name: 'Identifiant oublié' }).click();
  await dialog.getByRole('button', { name: 'Le retrouver par e-mail' }).click();
  await quitter(dialog.getByLabel('Adresse e-mail'), 'lucie@exemple', dialog.getByRole('button', { name: 'Fermer' }));
  await expect(dialog).toHaveCount(0);

  await logInTo(page, '/rachat');
  await goOn(page, 'Retirer cet argent');
  await page.getByRole('radio', { name: 'Une partie' }).check();
  await quitter(
    page.getByLabel('Monétaire'),
    '1 5',
    page.getByRole('button', { name: 'Voir ce fonds : Actions Monde' }),
  );
  await expect(dialog).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(page.getByText('Ce nombre est illisible')).toBeVisible();
});

test('a year of two digits counts at the first press, and an event of next month is none of the last century', async ({
  page,
}) => {
  await logInTo(page, '/rachat');
  await page.getByRole('button', { name: 'Je me marie' }).click();
  const champ = page.getByLabel("Date de l'événement");
  /** This browser writes the month first. */
  const taper = async (date: string) => {
    const [annee, mois, jour] = date.split('-');
    await champ.blur();
    await champ.focus();
    await page.keyboard.type(mois + jour + annee.slice(2));
  };
  await taper(jour(30));
  await expect(page.getByRole('alert')).toContainText(`Vous avez indiqué le ${enLettres(jour(30))}.`);
  await taper(jour(-20));
  await tirer(page, page.getByRole('button', { name: 'Voir ce que je peux retirer' }), 0.5, 0);
  await expect(page).toHaveURL(/avoirs-eligibles$/);

  await page.goto('/#/profil/epargnant');
  await page.getByRole('button', { name: 'Répondre aux questions' }).click();
  await page.getByRole('dialog').getByRole('button', { name: "J'accepte" }).click();
  await page.getByLabel('Date de naissance').focus();
  // On the way to 20…, the button waits until the field is left.
  await page.keyboard.type('051702');
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  await tirer(page, page.getByRole('button', { name: 'Continuer' }), 0.5, 0);
  await expect(page).toHaveURL(/connaissance$/);
});

test('a fund is opened from the day that is being typed: the page of that day does not take the press away', async ({
  page,
}) => {
  await logInTo(page, '/dispositif/PEE501');
  const fonds = page.getByRole('link', { name: 'Monétaire' });
  await fonds.waitFor();
  await page.getByLabel('Au', { exact: true }).focus();
  await page.keyboard.type('010520');
  await tirer(page, fonds, 0.5, 0);
  await expect(page).toHaveURL(/PEE501\/101$/);
});

test("the mouse's own Back closes the menu that is open, then leaves the page", async ({ page }) => {
  await page.setViewportSize({ width: 1280, height: 844 });
  await logInTo(page, '/operations');
  await page.goto('/#/dashboard');
  const agir = page.getByRole('button', { name: 'Agir' });
  await agir.click();
  const lien = (await page.locator('main a').filter({ visible: true }).first().boundingBox())!;
  const browser = await page.context().newCDPSession(page);
  const revenir = async () => {
    const presse = { x: lien.x + 5, y: lien.y + 5, button: 'back', clickCount: 1 } as const;
    for (const type of ['mousePressed', 'mouseReleased'] as const)
      await browser.send('Input.dispatchMouseEvent', { type, ...presse });
  };
  await revenir();
  await expect(agir).toHaveAttribute('aria-expanded', 'false');
  await expect(page).toHaveURL(/dashboard$/);
  await revenir();
  await expect(page).toHaveURL(/operations$/);
});

test('a right click on the keypad leaves its digits there', async ({ page }) => {
  // A menu keeps the release to itself.
  await page.addInitScript(() =>
    addEventListener('contextmenu', ({ defaultPrevented }) => {
      const garder = (event: Event) => event.stopImmediatePropagation();
      if (!defaultPrevented) addEventListener('pointerup', garder, { capture: true, once: true });
    }),
  );
  await logInTo(page, '/profil/mot-de-passe');
  const clavier = page.locator('.touches');
  await clavier.getByRole('button').first().click({ button: 'right' });
  await expect(clavier).toHaveCSS('background-size', '100% 100%');
});

test('the last page of a switch stands still once it is drawn', async ({ page }) => {
  await logInTo(page, '/arbitrage');
  await page.getByRole('radio', { name: /^PEE.*Ateliers du Lac/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: /Solidaire/ }).check();
  await goOn(page);
  await page
    .getByRole('button', { name: /^Tout ici/ })
    .first()
    .click();
  const { demande, passer } = await retenir(page, /documents/);
  await goOn(page);
  await demande;
  const accord = page.getByRole('checkbox');
  await expect(accord).toHaveCount(0);
  passer();
  await accord.waitFor();
  const avant = await accord.boundingBox();
  await expect(page.getByRole('button', { name: 'Conditions tarifaires' })).toBeVisible();
  expect(await accord.boundingBox()).toEqual(avant);
});

test('a mouse that slips while it presses still opens a plan, and chooses a card', async ({ page }) => {
  await logInTo(page, '/dashboard');
  await tirer(page, page.getByRole('link', { name: /^Épargne salariale/ }).first(), 0.1, 6);
  await expect(page).toHaveURL(/dispositif/);
  await page.goto('/#/versement');
  const carte = page.locator('label').filter({ hasText: 'Pour un projet' });
  await tirer(page, carte.getByText('Pour un projet'), 0.3, 6);
  await expect(carte.getByRole('radio')).toBeChecked();
});
