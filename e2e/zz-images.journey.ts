/*
 * Logs in once per viewport, a phone's and a desktop's, and saves a full-page screenshot of every
 * listed profile page. The listeners are set before the login, so its errors are gathered too; the
 * list is printed at the end, for reading beside the pictures.
 */
import { logIn, test, expect } from './support.ts';
const PAGES = ['', 'coordonnees','etat-civil','coordonnees-bancaires','donnees-fiscales','entreprises','preferences-contact','consentements','cookies','mot-de-passe','appareils','donnees-collectees','vision-agregee','clause-beneficiaire','documents-per','guide-tarifaire','operations?type=versement','operations?type=retrait','operations/S-VVP?type=versement','operations/S-PROG?type=retrait'];
for (const [width, height] of [[390, 844], [1280, 900]]) {
  test(`images ${width}`, async ({ page }) => {
    test.setTimeout(180_000);
    await page.setViewportSize({ width, height });
    const errors: string[] = [];
    page.on('console', (m) => { if (m.type() === 'error') errors.push(`${page.url()} ${m.text()}`); });
    page.on('pageerror', (e) => errors.push(`${page.url()} ${e.message}`));
    await logIn(page, '71234568');
    for (const p of PAGES) {
      await page.goto(`/#/profil/${p}`);
      await page.waitForTimeout(700);
      // Runs of other characters become one underscore: `operations/S-VVP?type=versement` gives
      // `390-operations_S_VVP_type_versement.png`, the empty path `390-menu.png`.
      await page.screenshot({ path: `/tmp/w/profil/${width}-${p.replace(/\W+/g, '_') || 'menu'}.png`, fullPage: true });
    }
    console.log(errors.join('\n'));
  });
}
