/*
 * Checks that a page survives being reloaded again and again while it is still loading. Each page
 * has its own test, which notes the main heading, turns on late answers in the demo, reloads, and
 * compares the heading once things are quiet. A last test asks for English while its translations
 * answer 500, and takes pictures before and after a reload.
 */
import { appendFileSync } from 'node:fs';
import { expect, goOn, logIn, test } from './support.ts';
const PAGES = ['dashboard', 'dispositif/PEE501', 'operations', 'profil/coordonnees', 'versement', 'rachat', 'arbitrage/choix-cible'];
for (const p of PAGES) {
  test(`S6 ${p}`, async ({ page, demo }) => {
    const errors: string[] = [];
    page.on('pageerror', (e) => errors.push(String(e.stack).slice(0, 600)));
    // A rejected login is let pass here: the heading expected next, within 40 seconds, decides.
    await logIn(page).catch(() => undefined);
    await expect(page.getByRole('heading', { level: 1 })).toContainText('Camille', { timeout: 40_000 });
    if (p.startsWith('arbitrage')) {
      await page.goto('/#/arbitrage');
      await page.getByRole('radio', { name: /Ateliers du Lac/ }).check();
      await goOn(page);
      await page.getByRole('radio', { name: /Actions Monde/ }).check();
      await page.getByRole('button', { name: /^Déplacer/ }).click();
      await expect(page).toHaveURL(/choix-cible/);
    } else await page.goto('/#/' + p);
    // The title is the yardstick for the end, so it is read only once nothing is busy.
    await expect(page.locator('[aria-busy]')).toHaveCount(0);
    const title = await page.getByRole('heading', { level: 1 }).innerText();
    await demo.late({ from: 50, to: 150, seed: p });
    for (let i = 0; i < 14; i++) {
      await page.reload({ waitUntil: 'commit' });
      // The pauses run 0, 397, 794 up to 2382 ms, then wrap to 279, so that reloads cut loading at
      // different stages.
      await page.waitForTimeout((i * 397) % 2500);
    }
    await page.waitForTimeout(4000);
    const now = await page.getByRole('heading', { level: 1 }).innerText().catch(() => '?');
    // Written before the last assertion, so that a failing page leaves its line as well.
    appendFileSync('/tmp/s2/zz6.log', JSON.stringify([p, page.url(), title, now, errors]) + '\n');
    await expect(page.getByRole('heading', { level: 1 })).toHaveText(title);
  });
}
test('S7 english without texts', async ({ page, demo }) => {
  await page.goto('/#/connexion');
  await demo.fault({ path: '/public/translations/en', status: 500 });
  await page.getByRole('button', { name: /EN|English/ }).or(page.getByRole('link', { name: /EN|English/ })).or(page.getByRole('combobox')).first().click().catch((e) => appendFileSync('/tmp/s2/zz6.log', String(e)));
  await page.waitForTimeout(2000);
  await page.screenshot({ path: '/tmp/s2/en1.png' });
  await page.reload();
  await page.waitForTimeout(4000);
  await page.screenshot({ path: '/tmp/s2/en2.png' });
});
