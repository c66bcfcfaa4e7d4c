import { type Page } from '@playwright/test';
import { confirmByCode, type Demo, expect, goOn, it, logInAs, logInTo, retenir } from './support.ts';

const BERNARD = '23456781';
const CAMILLE = '12345678';
const JEANNE = '83456712';
const LEO = '92345678';
const NADIA = '58246913';

const revenir = (page: Page) =>
  page
    .getByRole('button', { name: 'Retour', exact: true })
    .or(page.getByRole('link', { name: 'Retour', exact: true }))
    .click();

it('each link of a page leads to one whose way back leads to it', async ({ page }) => {
  await logInTo(page, '/dashboard');
  for (const depart of ['dispositif/PERCO501', 'profil', 'customerService']) {
    await page.goto(`/#/${depart}`);
    const ici = page.url();
    const liens = page.getByRole('main').locator('a[href^="#/"]:not([target])');
    await liens.first().waitFor();
    for (const adresse of new Set(await liens.evaluateAll((tous) => tous.map((lien) => lien.getAttribute('href')!)))) {
      await page.locator(`main a[href="${adresse}"]`).first().click();
      await expect(page, adresse).not.toHaveURL(ici);
      await revenir(page);
      await expect(page, adresse).toHaveURL(ici);
    }
  }
});

it('who looks elsewhere from a payment goes on where he was; a link begins another', async ({ page }) => {
  await logInTo(page, '/versement', JEANNE);
  const projet = page.getByRole('radio', { name: /projet/ });
  await projet.check();
  await goOn(page);
  const regulier = page.getByRole('radio', { name: /^Régulièrement/ });
  await regulier.check();
  await page.getByRole('link', { name: 'Voir mes versements réguliers' }).click();
  await expect(page).toHaveURL(/profil\/operations/);
  await revenir(page);
  await expect(regulier).toBeChecked();
  await goOn(page);
  await expect(page.getByRole('textbox').first()).toBeVisible();
  await page.goto('/#/profil');
  await page.goto('/#/versement');
  await expect(projet).not.toBeChecked();
  // The first one is over then.
  for (const adresse of [/profil$/, /dashboard$/]) {
    await revenir(page);
    await expect(page).toHaveURL(adresse);
  }
});

it('the next order leads back past the one that has left', async ({ page, demo }) => {
  await logInTo(page, '/arbitrage');
  await page.getByRole('radio', { name: /^PEE.*Ateliers du Lac/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: /Solidaire/ }).check();
  await goOn(page);
  await page
    .getByRole('button', { name: /^Tout ici/ })
    .first()
    .click();
  await goOn(page);
  await page.getByRole('checkbox').check();
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await confirmByCode(page, demo);
  await page.getByRole('link', { name: 'Faire un autre changement' }).click();
  await expect(page).toHaveURL(/arbitrage$/);
  await revenir(page);
  await expect(page).toHaveURL(/dashboard$/);
});

it('what has to be read on the way back to a payment loses nothing of it', async ({ page, demo }) => {
  const alerte = { id: 'a1', code: 'A', codeMaquetteAlerte: 'AUCUNE', title: 'À lire', body: 'Les frais changent.' };
  await demo.putSaver(JEANNE, { alertes: [{ ...alerte, contexte: 'REGLEMENTAIRE' }] });
  // They come once the payment was begun, and left.
  const alertes = await retenir(page, /alertes\/acquittables/);
  await logInTo(page, '/versement', JEANNE);
  await page.getByRole('radio', { name: /projet/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: /^Une fois/ }).check();
  await goOn(page);
  const etape = page.url();
  await page.goto('/#/profil');
  const arrivees = page.waitForResponse(/alertes\/acquittables/);
  alertes.passer();
  await arrivees;
  await page.getByRole('heading', { level: 1 }).click();
  await revenir(page);
  await page.getByRole('checkbox').check();
  await page.getByRole('button', { name: 'Accéder à mon épargne' }).click();
  await expect(page.getByRole('textbox').first()).toBeVisible();
  await expect(page).toHaveURL(etape);
});

it('an address that leads on to another page leaves out none of those before', async ({ page }) => {
  await logInTo(page, '/arbitrage');
  await page.getByRole('radio').first().check();
  await goOn(page);
  await page.goto('/#/versement/mode-reglement');
  await expect(page).toHaveURL(/versement$/);
  for (const adresse of [/choix-source$/, /arbitrage$/, /dashboard$/]) {
    await revenir(page);
    await expect(page).toHaveURL(adresse);
  }
});

it('who looks elsewhere from a request goes on where he was, also after a reload', async ({ page }) => {
  await logInTo(page, '/demande-rente', BERNARD);
  await goOn(page);
  const changer = page.getByRole('link', { name: 'Changer mes informations' });
  await changer.click();
  await page.getByRole('link', { name: 'Vos coordonnées', exact: true }).click();
  await page.reload();
  await revenir(page);
  await revenir(page);
  await expect(changer).toBeVisible();
  await goOn(page);
  await expect(page).toHaveURL(/infos-fiscales/);
});

it('a letter leads back to where it was opened, and what it opens leads back to it', async ({ page }) => {
  await logInTo(page, '/dispositif/PEE501', LEO);
  await page.goto('/#/amed/L-ECH');
  await goOn(page);
  await expect(page).toHaveURL(/souhait$/);
  await page.goto('/#/rachat');
  for (const adresse of [/souhait$/, /amed\/L-ECH/, /dispositif\/PEE501$/, /dashboard$/]) {
    await revenir(page);
    await expect(page).toHaveURL(adresse);
  }
});

/** Answers a letter as it is proposed. */
async function repondre(page: Page, demo: Demo, lettre: string) {
  await page.goto(`/#/${lettre}?letterIsRead=true`);
  const envoyer = page.getByRole('button', { name: 'Envoyer', exact: true });
  do await goOn(page);
  while (!(await envoyer.isVisible()));
  for (const box of await page.getByRole('checkbox').all()) await box.check();
  await envoyer.click();
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
}

for (const [login, lettre, suite] of [
  [LEO, 'prime/L-INT', 'Y répondre'],
  [LEO, 'prime/L-INT', 'Changer mon choix'],
  [NADIA, 'amed/N-ECH-1', 'Changer mon choix'],
]) {
  it(`a letter that was answered, then "${suite}", leads back to where it was opened: ${lettre}`, async ({
    page,
    demo,
  }) => {
    await logInTo(page, '/dashboard/echeances?dispositif=PEE501', login);
    await repondre(page, demo, lettre);
    await page
      .getByRole('link', { name: suite })
      .or(page.getByRole('button', { name: suite }))
      .click();
    const confirmer = page.getByRole('dialog').getByRole('button', { name: 'Effacer et choisir à nouveau' });
    if (suite.startsWith('Changer')) await confirmer.click();
    await expect(page).not.toHaveURL(/synthese$/);
    await revenir(page);
    await expect(page).toHaveURL(/echeances\?dispositif=PEE501$/);
  });
}

/** A withdrawal by cheque, left at its last page. Answers the address of that page. */
async function laisserRetrait(page: Page, demo: Demo): Promise<string> {
  await demo.putSaver(CAMILLE, { individu: { ibanDto: [] } });
  await logInTo(page, '/rachat');
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await goOn(page);
  await goOn(page);
  const recap = page.url();
  await page.getByRole('link', { name: "Changer d'abord d'adresse" }).click();
  await expect(page).toHaveURL(/coordonnees$/);
  return recap;
}

async function changerAdresse(page: Page, demo: Demo) {
  await page.getByRole('button', { name: "Changer d'adresse", exact: true }).click();
  await expect(page.getByText('Vous aviez commencé une autre demande')).toHaveCount(0);
  await page.getByLabel('Numéro et rue').fill('12 rue des lilas');
  await page.getByLabel('Code postal').fill('69003');
  await page.getByLabel('Ville').fill('Lyon');
  await page.getByRole('dialog').getByRole('button', { name: 'Continuer' }).click();
  await confirmByCode(page, demo);
}

it('a withdrawal that was left for a new address is found again after it, and after its document', async ({
  page,
  demo,
}) => {
  const recap = await laisserRetrait(page, demo);
  await changerAdresse(page, demo);
  const finir = page.getByRole('button', { name: 'Finir cette autre demande' });
  await finir.click();
  await expect(page).toHaveURL(recap);

  await page.goto('/#/profil/coordonnees');
  await expect(finir).toBeVisible();
  await page.getByRole('button', { name: /^Envoyer un justificatif/ }).click();
  const document = page.locator('input[type=file]');
  await document.setInputFiles({ name: 'a.pdf', mimeType: 'application/pdf', buffer: Buffer.alloc(10, 1) });
  await expect(finir).toHaveCount(0);
  await page.getByRole('button', { name: 'Envoyer mes documents' }).click();
  await finir.click();
  await expect(page).toHaveURL(recap);
  await page.getByRole('checkbox').check();
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  // Nothing waits any more.
  await page.goto('/#/profil/coordonnees');
  await expect(page.getByText('Nous la vérifions.')).toBeVisible();
  await expect(finir).toHaveCount(0);
});

it('a withdrawal that was left for a new address begins anew after it, when the session has ended there', async ({
  page,
  demo,
}) => {
  await laisserRetrait(page, demo);
  await demo.fault({ path: '/api/individu$', status: 401, once: true });
  await page.reload();
  await page.getByText('Connexion fermée pour protéger votre compte').waitFor();
  await logInAs(page, demo);
  await expect(page).toHaveURL(/coordonnees$/);
  await changerAdresse(page, demo);
  await expect(page.getByText("Vous aviez commencé une autre demande : elle n'est pas encore partie.")).toBeVisible();
  await page.getByRole('button', { name: 'Recommencer' }).click();
  await expect(page).toHaveURL(/#\/rachat$/);
  // What begins takes its place.
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await expect(page).not.toHaveURL(/#\/rachat$/);
  await page.goto('/#/profil/coordonnees');
  await expect(page.getByRole('button', { name: 'Finir cette autre demande' })).toBeVisible();
});
