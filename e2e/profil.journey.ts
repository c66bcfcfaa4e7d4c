import { type Locator, type Page } from '@playwright/test';
import { avoir } from '../demo-backend/argent/portefeuille.ts';
import { getAnnee, jour, jourDansMois, minuit, prochainDuMois } from '../demo-backend/commun/jours.ts';
import type { Saver } from '../demo-backend/commun/saver.ts';
import { SAVERS } from '../demo-backend/savers/index.ts';
import type { Demande } from '../src/app/core/demandes/demandes.model.ts';
import type { Evenement } from '../src/app/core/operation/operation.model.ts';
import {
  confirmByCode,
  type Demo,
  enLettres,
  expect,
  expectReadable,
  expectSaid,
  getSsoToken,
  goOn,
  it,
  logIn,
  logInAs,
  logInFor,
  logInTo,
  logOut,
  reloadAndStay,
  test,
  typeOnKeypad,
} from './support.ts';

const CAMILLE = '12345678';
const SOFIA = '71234568';
/** Lives abroad, and waits for answers. */
const YANIS = '68024179';
const BERNARD = '23456781';
/** His employer adds to what he pays in. */
const LEO = '92345678';
const pdf = (name: string) => ({ name, mimeType: 'application/pdf', buffer: Buffer.alloc(10, 1) });

const ENCORE_PRELEVE = 'Un versement de 150,00 € déjà demandé sera encore prélevé.';

const open = async (page: Page, chemin: string) => {
  await logInTo(page, `/profil/${chemin}`, SOFIA);
};
const button = (place: Page | Locator, name: string | RegExp) => place.getByRole('button', { name, exact: true });
const dialogOf = (page: Page) => page.getByRole('dialog');
const alerts = (page: Page) => dialogOf(page).getByRole('alert').filter({ hasText: /\w/ });
const section = (page: Page, text: string | RegExp) => page.locator('section').filter({ hasText: text });

/** Calls that change the record, in their order. */
const changes = (demo: Demo) => demo.sent(/\/api\/(individu|demande)/);
const names = (sent: { url: string }[]) =>
  sent.map(({ url }) => /lotUpload|telecharger|confirmOperation|[^/]+$/.exec(url)![0]);

async function mistype(page: Page) {
  await page.getByLabel('Code envoyé').fill('000000');
  await button(page, 'Confirmer').click();
  await expect(page.getByLabel('Code envoyé')).toHaveAccessibleDescription(/n'est pas le bon/);
}

test('the menu leads to every page, each readable in both languages, and says what waits', async ({ page }) => {
  test.setTimeout(180_000);
  await open(page, '');
  await expect(page.getByRole('link', { name: 'Votre état civil À compléter' })).toBeVisible();
  await expectReadable(page);
  const links = await page.locator('main a').evaluateAll((found) => found.map((a) => a.getAttribute('href')!));
  expect(links.length).toBeGreaterThan(14);
  const titles = new Set<string>();
  for (const link of [...links, '#/profil/operations/S-VVP?type=versement']) {
    await page.goto(`/${link}`);
    await expect(page.locator('[aria-busy]')).toHaveCount(0);
    await expectReadable(page);
    titles.add(await page.title());
  }
  expect(titles.size).toBeGreaterThan(14);
  await page.goto('/#/profil/clause-beneficiaire');
  await expect(page.locator('main')).toContainText('envoyez cette lettre à : Service retraite, 4 allée');
  await page.evaluate(() => localStorage.setItem('vek.langue', 'en-GB'));
  await page.reload();
  for (const link of links) {
    await page.goto(`/${link}`);
    await expect(page.locator('[aria-busy]')).toHaveCount(0);
    await expect(page.locator('main')).not.toContainText(/\b(votre|vos|vous)\b/i);
  }
});

const PAGES = [
  'coordonnees',
  'etat-civil',
  'donnees-fiscales',
  'entreprises',
  'preferences-contact',
  'consentements',
  'appareils',
  'documents-per',
  'guide-tarifaire',
  'operations?type=versement',
  'operations?type=retrait',
  'operations/S-VVP?type=versement',
];

it('holes in the answers leave every page standing, an outage leaves each with an answer', async ({ page, demo }) => {
  const crashes: string[] = [];
  page.on('pageerror', ({ message }) => crashes.push(message));
  for (const trous of ['null', 'absent'] as const) {
    await demo.putSaver(SOFIA, { trous });
    await logIn(page, SOFIA);
    for (const chemin of PAGES) {
      await page.goto(`/#/profil/${chemin}`);
      await expect(page.locator('[aria-busy]')).toHaveCount(0);
      await expect(page.locator('main')).not.toContainText(/undefined|NaN|null/);
    }
  }
  await page.goto('/#/profil');
  await demo.fault({ path: '/api/(demandes|salaries|organisation|individu/|entreprise)', status: 500 });
  for (const chemin of PAGES) {
    await page.goto(`/#/profil/${chemin}`);
    await expect(page.locator('[aria-busy]')).toHaveCount(0);
    await expect(page.locator('main').getByText('Réessayer').or(page.locator('main section')).first()).toBeVisible();
  }
  await demo.repair();
  await button(page, 'Réessayer').first().click();
  await expect(page.getByRole('heading', { name: 'Placé dans votre PEE' })).toBeVisible();
  expect(crashes).toEqual([]);
});

test('a new address: a wrong code, then the right one, and each paper leaves once', async ({ page, demo }) => {
  await open(page, 'coordonnees');
  await button(page, "Changer d'adresse").click();
  const dialog = dialogOf(page);
  await button(page, 'Continuer').click();
  await expect(alerts(page)).toHaveText([/votre rue/, /cinq chiffres/, /votre ville/]);
  await dialog.getByLabel('Numéro et rue').fill('12 rue des lilas');
  await dialog.getByLabel('Ville').fill('Saint-Remy-en-Bouzemont-Saint-Genest-et-Isson');
  await expect(alerts(page)).toHaveText([/cinq chiffres/, /38 caractères/]);
  await dialog.getByLabel('Ville').fill('');
  await dialog.getByLabel('Code postal').fill('1');
  await expect(alerts(page)).toHaveText([/cinq chiffres/, /votre ville/]);
  await dialog.getByLabel('Code postal').fill('69 003');
  await expect(dialog.getByLabel('Code postal')).toHaveValue('69003');
  await dialog.getByLabel('Ville').fill('lyon');
  await expect(dialog.getByLabel('Numéro et rue')).toHaveCSS('text-transform', 'uppercase');
  // A foreign country by mistake.
  await dialog.getByLabel('Pays').selectOption({ label: 'Italie' });
  await dialog.getByLabel('Pays').selectOption({ label: 'France' });
  await expect(dialog.getByLabel('Code postal')).toHaveValue('69003');
  await expect(dialog.getByLabel('Ville')).toHaveValue(/^lyon$/i);
  // An error that was folded away comes in sight.
  const complement = dialog.getByLabel('Lieu-dit');
  await dialog.locator('summary').click();
  await complement.fill('Au bout du chemin, derrière la vieille grange');
  await dialog.locator('summary').click();
  await expect(complement).toBeHidden();
  await button(page, 'Continuer').click();
  await expect(alerts(page)).toHaveText(/38 caractères/);
  await expect(alerts(page)).toBeInViewport();
  await complement.fill('');
  await dialog.locator('input[type=file]').setInputFiles([pdf('facture.pdf'), pdf('bail.pdf')]);
  await expectReadable(page);
  await button(page, 'Continuer').click();

  await expect(dialog).toContainText('12 RUE DES LILAS');
  await expect(dialog).toContainText('69003 LYON');
  await mistype(page);
  // Back to the form, which is as it was left.
  await page.goBack();
  await expect(dialog.getByLabel('Ville')).toHaveValue('LYON');
  await expect(dialog).toContainText('bail.pdf');
  await button(page, 'Continuer').click();
  await confirmByCode(page, demo);

  await expect(dialog).toBeHidden();
  const adresse = section(page, 'Adresse postale');
  await expect(adresse).toContainText('12 RUE DES LILAS');
  await expect(adresse).toContainText('Nous la vérifions.');
  await expect(adresse.getByRole('button')).toHaveCount(0);
  const sent = await changes(demo);
  expect(names(sent)).toEqual([
    'lotUpload',
    'telecharger',
    'telecharger',
    'confirmOperation',
    'adresse',
    'confirmOperation',
    'adresse',
  ]);
  expect(sent[3].body).toEqual({ canal: 'WEBSAL', listOperations: ['MAJ_COORD_POSTALE'] });
  expect(sent.at(-1)!.body).toMatchObject({
    voie: '12 RUE DES LILAS',
    codePostal: '69003',
    ville: 'LYON',
    pays: 'FRANCE',
    idLotUpload: sent[1].url.split('/').at(-1),
    numeroOperation: 1,
    securityType: 'sms',
    canalMaj: 'INTERNET',
    origine: 'SALARIE',
  });

  // What has changed elsewhere since shows with the next visit.
  await demo.putSaver(SOFIA, { individu: { adressePrincipaleDto: { ville: 'VILLEURBANNE' } } });
  await page.goto('/#/profil');
  await page
    .getByRole('link', { name: /^Vos coordonnées/ })
    .first()
    .click();
  await expect(adresse).toContainText('VILLEURBANNE');
});

it('who awaits cheques reads where they go, before a new address is confirmed and afterwards', async ({
  page,
  demo,
}) => {
  const retrait = (idOpeInd: string, reglement: object) => ({
    ...{ idOpeInd, idEnt: '501', type: 'RACH_AE', casDeGestion: 'PARTIEL', typeAvoirs: 'DISPO', statut: 'CPTA' },
    ...{ codeLibelleComm: 'RACH', dateDeLaDemande: jour(-2), dateComptabilisation: jour(-1), montantNet: 90 },
    reglements: [{ type: 'CHQOUT', nomBeneficiaire: 'Sofia Garnier', montant: 90, ...reglement }],
  });
  const parti = retrait('R1', { dateEmission: minuit(jour()) });
  const vire = retrait('R3', { type: 'VIROUT', dateEmission: minuit(jour(-1)) });
  await demo.putSaver(SOFIA, { operations: [parti, retrait('R2', {}), vire] } as object);
  await open(page, 'coordonnees');
  await button(page, "Changer d'adresse").click();
  const dialog = dialogOf(page);
  await dialog.getByLabel('Numéro et rue').fill('3 rue haute');
  await dialog.getByLabel('Code postal').fill('69001');
  await dialog.getByLabel('Ville').fill('Lyon');
  await button(page, 'Continuer').click();
  const dits = [`parti le ${enLettres(jour())} arrivera encore à votre adresse d'avant`, 'partira à cette adresse'];
  for (const dit of dits) await expect(dialog).toContainText(dit);
  // A transfer goes to no address.
  await expect(dialog).not.toContainText(enLettres(jour(-1)));
  await confirmByCode(page, demo);
  await expect(dialog).toBeHidden();
  for (const dit of dits) await expect(section(page, 'Adresse postale')).toContainText(dit);
  // Before it is given up, too.
  const abandonner = async (suite: string) => {
    await button(page, /^Annuler ce changement/).click();
    await expect(dialog).toContainText(suite);
    await dialog.getByRole('button', { name: 'Retour' }).click();
    await expect(dialog).toBeHidden();
  };
  await abandonner(`parti le ${enLettres(jour())} arrivera peut-être à l'adresse que vous abandonnez`);
  await demo.fault({ path: 'individu/operations', status: 500 });
  await abandonner("Nous n'avons pas pu vérifier si un chèque est déjà parti à cette adresse");
  await demo.repair();
  await page.goto('/#/operations?opeIndId=R2');
  await expect(dialog).toContainText('3 RUE HAUTE, 69001 LYON');
});

test('an address abroad keeps its code with the town; it is lost on its way, found again, and given up', async ({
  page,
  demo,
}) => {
  await open(page, 'coordonnees');
  await button(page, "Changer d'adresse").click();
  const dialog = dialogOf(page);
  await dialog.getByLabel('Numéro et rue').fill('Via Roma 1');
  await dialog.getByLabel('Code postal').fill('10121');
  await dialog.getByLabel('Ville').fill('Turin');
  await dialog.getByLabel('Pays').selectOption({ label: 'Italie' });
  await button(page, 'Continuer').click();
  await expect(dialog).toContainText('10121 TURIN');
  // Who goes back finds each where it was typed.
  await dialog.getByRole('button', { name: 'Retour' }).click();
  await expect(dialog.getByLabel('Code postal')).toHaveValue('10121');
  await button(page, 'Continuer').click();
  await demo.fault({ path: '/api/individu/adresse', cut: 'after' });
  await confirmByCode(page, demo);
  await expect(page.getByRole('status').filter({ hasText: "C'est enregistré" })).toBeVisible();
  await demo.repair();
  // A browser repeats by itself what got no answer: with one proof it stays one change.
  const sents = (await demo.sent<{ codeVerify: string }>(/adresse/)).map(({ body }) => body);
  expect(new Set(sents.map(({ codeVerify }) => codeVerify)).size).toBe(1);
  const [sent] = sents;
  expect(sent).toMatchObject({ idLotUpload: null, pays: 'ITALIE' });
  expect(sent).not.toHaveProperty('codePostal');

  const adresse = section(page, 'Adresse postale');
  await expect(adresse).toContainText('10121 TURIN');
  await expect(adresse).toContainText('Il manque votre justificatif');
  await adresse.getByRole('button', { name: 'Annuler ce changement' }).click();
  await button(page, 'Confirmer').click();
  await expect(adresse).toContainText('4 rue des Tilleuls');
  await adresse.getByRole('button', { name: 'Mon adresse est juste' }).click();
  await expect(adresse).not.toContainText('nous est revenu');
  await reloadAndStay(page);
  await expect(adresse).not.toContainText('nous est revenu');
});

it('an address that the browser fills in at once keeps its second line, and abroad its code', async ({
  page,
  demo,
}) => {
  await open(page, 'coordonnees');
  await button(page, "Changer d'adresse").click();
  const dialog = dialogOf(page);
  await expect(dialog.getByLabel('Pays')).toBeVisible();
  await dialog.getByLabel('Pays').evaluate((pays: HTMLSelectElement) => {
    const remplir = (champ: HTMLInputElement | HTMLSelectElement, valeur: string) => {
      champ.value = valeur;
      for (const type of ['input', 'change']) champ.dispatchEvent(new Event(type, { bubbles: true }));
    };
    const formulaire = pays.closest('form')!;
    const champ = (sorte: string) =>
      formulaire.querySelector<HTMLInputElement>(`:not(details *)[autocomplete=${sorte}]`)!;
    remplir(pays, 'GBR');
    remplir(champ('address-line1'), '221 Baker Street');
    remplir(champ('address-line2'), 'Flat B');
    remplir(champ('postal-code'), 'NW1 6XE');
    remplir(champ('address-level2'), 'London');
  });
  await button(page, 'Continuer').click();
  await confirmByCode(page, demo);
  const adresse = section(page, 'Adresse postale');
  for (const ligne of ['FLAT B', '221 BAKER STREET', 'NW1 6XE LONDON']) await expect(adresse).toContainText(ligne);
});

it('an address waits for the countries, which may be late, or fail', async ({ page, demo }) => {
  await open(page, 'coordonnees');
  const dialog = dialogOf(page);
  const rue = dialog.getByLabel('Numéro et rue');
  const continuer = button(page, 'Continuer');
  await demo.fault({ path: '/public/pays', delay: 25_000, status: 500 });
  await button(page, "Changer d'adresse").click();
  await expect(dialog.getByText('Ajouter un document')).toBeVisible();
  await expect(rue).toHaveCount(0);
  await expect(continuer).toBeDisabled();
  // A list without countries is none.
  for (const body of ['[]', undefined]) {
    await demo.repair();
    if (body) await demo.fault({ path: '/public/pays', status: 200, body });
    await button(page, 'Réessayer').click();
  }
  await dialog.getByLabel('Pays').selectOption('Espagne');
  await rue.fill('Calle Mayor 5');
  await dialog.getByLabel('Code postal').fill('28013');
  await dialog.getByLabel('Ville').fill('Madrid');
  await continuer.click();
  await expect(dialog).toContainText(/28013 MADRID\s*-\s*Espagne/);
});

async function move(tab: Page, demo: Demo, rue: string) {
  await button(tab, "Changer d'adresse").click();
  await dialogOf(tab).getByLabel('Numéro et rue').fill(rue);
  await dialogOf(tab).getByLabel('Code postal').fill('69003');
  await dialogOf(tab).getByLabel('Ville').fill('Lyon');
  await button(tab, 'Continuer').click();
  await confirmByCode(tab, demo);
}

const getRue = async (page: Page) =>
  (await (await page.request.get(`/demo/savers/${SOFIA}`)).json()).individu.adressePrincipaleDto.voie;

for (const secondes of [5, 40, 70]) {
  test(`of two addresses given in two tabs the newer holds, though the older one is ${secondes} s late`, async ({
    page,
    demo,
    context,
  }) => {
    const other = await context.newPage();
    await page.clock.install();
    await open(page, 'coordonnees');
    await open(other, 'coordonnees');
    await demo.fault({ path: '/api/individu/adresse', delay: 600_000, once: true });
    await move(page, demo, '1 rue lente');
    await expect.poll(async () => (await demo.sent(/adresse$/)).length).toBe(1);
    await move(other, demo, '2 rue vive');
    await expect(section(other, 'Adresse postale')).toContainText('2 RUE VIVE');
    await page.clock.runFor(secondes * 1000);
    if (secondes > 60) await expect(alerts(page)).toContainText('pas reçu de réponse');
    await demo.repair();
    if (secondes < 60) await expect(alerts(page)).toContainText('changement plus récent');
    await expect(section(page, 'Adresse postale')).toContainText('2 RUE VIVE');
    expect(await getRue(page)).toBe('2 RUE VIVE');
    // Sent again, it is the newer one.
    await expect(dialogOf(page).getByLabel('Numéro et rue')).toHaveValue('1 RUE LENTE');
    await button(page, 'Continuer').click();
    await confirmByCode(page, demo);
    await expect(section(page, 'Adresse postale')).toContainText('1 RUE LENTE');
    await reloadAndStay(other);
    await expect(section(other, 'Adresse postale')).toContainText('1 RUE LENTE');
  });
}

it('a newer address holds over the one that a reload has left on its way', async ({ page, demo }) => {
  await open(page, 'coordonnees');
  await demo.fault({ path: '/api/individu/adresse', delay: 600_000, once: true });
  await move(page, demo, '1 rue lente');
  await expect.poll(async () => (await demo.sent(/adresse$/)).length).toBe(1);
  await page.reload();
  await move(page, demo, '2 rue vive');
  await expect(section(page, 'Adresse postale')).toContainText('2 RUE VIVE');
  await demo.repair();
  await reloadAndStay(page);
  await expect(section(page, 'Adresse postale')).toContainText('2 RUE VIVE');
  expect(await getRue(page)).toBe('2 RUE VIVE');
});

for (const [chemin, ouvrir, champs] of [
  ['coordonnees', "Changer d'adresse", ['Numéro et rue', 'Code postal', 'Ville']],
  ['etat-civil', 'Changer de nom', ['Civilité', 'Nom', 'Prénom']],
  ['etat-civil', "Envoyer ma pièce d'identité", ['Date de naissance', 'Ville de naissance']],
  ['coordonnees', 'Changer le numéro du domicile', ['Numéro']],
] as const)
  it(`${ouvrir}: each field that is wrong is marked, and says why`, async ({ page }) => {
    await open(page, chemin);
    await button(page, ouvrir).click();
    for (const champ of champs.slice(champs[0] === 'Civilité' ? 1 : 0))
      await dialogOf(page).getByLabel(champ, { exact: true }).fill('');
    await expect(dialogOf(page).locator('[aria-invalid=true]')).toHaveCount(0);
    await dialogOf(page).getByRole('button').last().click();
    await expect(dialogOf(page).locator('[aria-invalid=true]')).toHaveCount(champs.length);
    await expect(dialogOf(page).locator('.champ [role=alert]')).toHaveCount(champs.length);
  });

test('on a small phone, why a password was refused is in sight where it is typed anew', async ({ page, demo }) => {
  await page.setViewportSize({ width: 360, height: 640 });
  await open(page, 'mot-de-passe');
  await typeOnKeypad(page, demo, '000000');
  for (const champ of ['Nouveau mot de passe', 'Le même']) {
    await page.getByLabel(champ).click();
    await typeOnKeypad(page, demo, '730618');
  }
  await button(page, 'Enregistrer').click();
  const raison = page.getByRole('alert').filter({ hasText: "n'est pas le bon" });
  await expect(raison).toBeInViewport({ ratio: 1 });
  await typeOnKeypad(page, demo, '049');
  await expect(raison).toBeInViewport({ ratio: 1 });
});

test('with large letters, why an address or its code was refused is in sight', async ({ page }) => {
  await open(page, 'coordonnees');
  await page.addStyleTag({ content: 'html { font-size: 200% }' });
  await page.setViewportSize({ width: 320, height: 640 });
  await button(page, "Changer d'adresse e-mail").click();
  const adresse = dialogOf(page).getByLabel('Votre adresse e-mail');
  await adresse.fill('sofia@exemple');
  await adresse.press('Enter');
  // What lies under the buttons counts as seen.
  await expect(alerts(page)).toBeInViewport({ ratio: 0.8 });
  await adresse.fill('sofia@exemple.fr');
  await adresse.press('Enter');
  const code = dialogOf(page).getByLabel('Code reçu');
  await code.fill('000000');
  await code.press('Enter');
  await expect(alerts(page)).toContainText("n'est pas le bon");
  await expect(alerts(page)).toBeInViewport({ ratio: 0.8 });
});

test('with large letters, the code is typed in sight, below what it confirms', async ({ page }) => {
  await open(page, 'coordonnees');
  await page.addStyleTag({ content: 'html { font-size: 200% }' });
  await page.setViewportSize({ width: 390, height: 480 });
  await button(page, "Changer d'adresse").click();
  await page.getByLabel('Numéro et rue').fill('1 rue neuve');
  await page.getByLabel('Code postal').fill('69003');
  await page.getByLabel('Ville').fill('Lyon');
  await dialogOf(page).getByRole('button', { name: 'Continuer' }).click();
  await expect(page.getByLabel('Code envoyé')).toBeFocused();
  await expect(page.getByLabel('Code envoyé')).toBeInViewport({ ratio: 1 });
  await expect(dialogOf(page).getByText('1 RUE NEUVE')).toBeInViewport({ ratio: 1 });
});

test('nobody gives up what another tab has confirmed or replaced', async ({ page, demo, context }) => {
  const other = await context.newPage();
  await open(page, 'coordonnees');
  await button(page, 'Changer de numéro de mobile').click();
  await dialogOf(page).getByLabel('Votre numéro').fill('07 82 34 56 78');
  await button(page, 'Continuer').click();
  await expect(dialogOf(page).getByLabel('Code')).toBeVisible();
  await open(other, 'coordonnees');
  await expect(section(other, /^\s*Téléphone mobile/)).toContainText('saisissez le code');
  await dialogOf(page)
    .getByLabel('Code')
    .fill((await demo.messages()).at(-1)!.code);
  await button(page, 'Confirmer').click();
  await expect(dialogOf(page)).toBeHidden();
  await button(other, /^Annuler ce changement/).click();
  await expect(other.getByRole('dialog')).toHaveAccessibleName('Annuler ce changement ?');
  await button(other, 'Confirmer').click();
  await expect(other.getByRole('alert')).toContainText('confirmé ou remplacé sur une autre page');
  await expect(section(other, /^\s*Téléphone mobile/)).toContainText('07 82 34 56 78');
  await expect(section(other, /^\s*Téléphone mobile/)).not.toContainText('saisissez le code');

  await move(page, demo, '1 rue lente');
  await expect(section(page, 'Adresse postale')).toContainText('1 RUE LENTE');
  // This tab does not know of it.
  await move(other, demo, '2 rue vive');
  await expect(section(other, 'Adresse postale')).toContainText('2 RUE VIVE');
  await button(page, /^Annuler ce changement/).click();
  await button(page, 'Confirmer').click();
  await expect(page.getByRole('alert')).toContainText("un plus récent l'a remplacé");
  await expect(section(page, 'Adresse postale')).toContainText('2 RUE VIVE');
  // What was given up is done in both.
  await reloadAndStay(other);
  for (const tab of [page, other]) {
    await button(tab, /^Annuler ce changement/).click();
    await button(tab, 'Confirmer').click();
    await expect(tab.getByRole('status').filter({ hasText: 'Ce changement est annulé' })).toBeVisible();
    await expect(section(tab, 'Adresse postale')).toContainText('4 rue des Tilleuls');
  }
});

test('a number that another tab has changed, then confirmed, is the new one here too', async ({
  page,
  demo,
  context,
}) => {
  const other = await context.newPage();
  const changer = async (tab: Page, numero: string) => {
    await button(tab, 'Changer de numéro de mobile').click();
    await dialogOf(tab).getByLabel('Votre numéro').fill(numero);
    await button(tab, 'Continuer').click();
    await expect(dialogOf(tab).getByLabel('Code')).toBeVisible();
  };
  const confirmer = async (tab: Page, code: string) => {
    await dialogOf(tab).getByLabel('Code').fill(code);
    await button(tab, 'Confirmer').click();
  };
  for (const tab of [page, other]) await open(tab, 'coordonnees');
  await expect(button(other, 'Changer de numéro de mobile')).toBeVisible();
  await changer(page, '07 82 34 56 78');
  await changer(other, '06 98 76 54 32');
  await confirmer(page, '000000');
  await expect(alerts(page)).toContainText("n'est pas le bon");
  await confirmer(other, (await demo.messages()).at(-1)!.code);
  await expect(dialogOf(other)).toBeHidden();
  await confirmer(page, '000000');
  await expect(dialogOf(page)).toBeHidden();
  await expect(section(page, /^\s*Téléphone mobile/)).toContainText('06 98 76 54 32');
});

it('a new number that is given up is said to be, in its dialog and on the page', async ({ page }) => {
  await open(page, 'coordonnees');
  const dialog = dialogOf(page);
  const annule = page.getByText('Ce changement est annulé.');
  for (const renoncer of [
    () => dialog.getByRole('button', { name: 'Garder mon ancien numéro' }).click(),
    async () => {
      await button(page, 'Fermer').click();
      await button(page, /^Annuler ce changement/).click();
      await button(page, 'Confirmer').click();
    },
  ]) {
    await button(page, 'Changer de numéro de mobile').click();
    await expect(annule).toHaveCount(0);
    await dialog.getByLabel('Votre numéro').fill('07 82 34 56 78');
    await button(page, 'Continuer').click();
    await dialog.getByLabel('Code').waitFor();
    await renoncer();
    await expect(annule).toBeVisible();
    await expect(section(page, /^\s*Téléphone mobile/)).toContainText('06 12 34 56 78');
  }
});

test('an e-mail address, a mobile number and a landline', async ({ page, demo }) => {
  await open(page, 'coordonnees');
  const dialog = dialogOf(page);
  await button(page, "Changer d'adresse e-mail").click();
  await dialog.getByLabel('Adresse e-mail').fill('Sofia@nouveau.fr');
  // The code can be given also while the record can't be read.
  await demo.fault({ path: '/api/individu$', status: 500 });
  await button(page, 'Continuer').click();
  await expect(dialog).toContainText('sofia@nouveau.fr');
  await expect(page.getByText("cette page n'est pas encore à jour")).toBeVisible();
  await demo.repair();
  await button(page, 'Actualiser').click();
  // The code can wait, also over a reload: nothing is lost.
  await page.goBack();
  await expect(dialog).toBeHidden();
  await reloadAndStay(page);
  const email = section(page, /^\s*E-mail/);
  await expect(email).toContainText(/ne sert pas encore\s: saisissez le code/);
  const codes = page.getByText('nous y envoyons vos codes');
  await expect(codes).toHaveCount(0);
  await email.getByRole('button', { name: 'Saisir le code' }).click();
  await dialog.getByRole('textbox').fill('000000');
  await button(page, 'Confirmer').click();
  await expect(alerts(page)).toContainText("n'est pas le bon");
  await expect(dialog.getByRole('textbox')).toBeFocused();
  // As it is read aloud, or copied.
  await dialog.getByRole('textbox').fill((await demo.messages()).at(-1)!.code.replace(/^.../, '$& ') + '.');
  await button(page, 'Confirmer').click();
  await expect(dialog).toBeHidden();
  await expect(email).not.toContainText('saisissez le code');
  await expect(email).toContainText('sofia@nouveau.fr');
  await expect(codes).toBeVisible();

  await button(page, 'Changer de numéro de mobile').click();
  await dialog.getByLabel('Votre numéro').fill('07 82 34 56 78');
  await button(page, 'Continuer').dblclick();
  await expectReadable(page);
  expect(await demo.sent(/majTelPortable/)).toHaveLength(1);
  await demo.fault({ path: '/api/pco/cancel', cut: 'after' });
  await dialog.getByRole('button', { name: 'Garder mon ancien numéro' }).click();
  await expect(dialog).toBeHidden();
  await demo.repair();
  await expect(section(page, /^\s*Téléphone mobile/)).toContainText('06 12 34 56 78');

  await button(page, 'Ajouter un numéro du bureau').click();
  await dialog.getByLabel('Numéro').fill('04 50 12');
  await button(page, 'Confirmer').click();
  await expect(alerts(page)).toContainText('quinze chiffres');
  await dialog.getByLabel('Numéro').fill('+33 (0)4 50 12 13 14');
  await button(page, 'Confirmer').click();
  await expect(page.getByText('04 50 12 13 14')).toBeVisible();
  await button(page, 'Changer le numéro du domicile').click();
  await dialog.getByLabel('Numéro').fill('04 50 12 13 14 poste 12');
  await button(page, 'Confirmer').click();
  await expect(alerts(page)).toContainText('sans numéro de poste');
  await expect(dialog.getByLabel('Numéro')).toHaveAttribute('aria-invalid', 'true');
  await dialog.getByLabel('Numéro').fill('+41 (0)22 345 67 89');
  await button(page, 'Confirmer').click();
  await expect(page.getByText('0041223456789')).toBeVisible();
});

test('a new name takes a paper for each pack, and the employer gives it for those who still work there', async ({
  page,
  demo,
}) => {
  await open(page, 'etat-civil');
  await button(page, 'Changer de nom').click();
  const dialog = dialogOf(page);
  await dialog.getByLabel('Civilité').selectOption('Madame');
  await dialog.getByLabel('Nom', { exact: true }).fill('garnier');
  await dialog.getByLabel('Prénom').fill('sofia');
  const files = dialog.locator('input[type=file]');
  await expect(files).toHaveCount(2);
  await files.nth(0).setInputFiles(pdf('passeport.pdf'));
  await button(page, 'Continuer').click();
  await expect(alerts(page)).toContainText('chaque justificatif');
  await expect(alerts(page)).toBeInViewport();
  await files.nth(1).setInputFiles(pdf('naissance.pdf'));
  await expectReadable(page);
  for (const quitter of [() => button(page, 'Retour').click(), () => page.goBack()]) {
    await quitter();
    await expect(dialog).toBeHidden();
    await button(page, 'Changer de nom').click();
    await expect(dialog.getByLabel('Prénom')).toHaveValue('SOFIA');
    await expect(dialog).toContainText('naissance.pdf');
  }
  await button(page, 'Continuer').click();
  await mistype(page);
  await confirmByCode(page, demo);
  const nom = section(page, 'Votre nom');
  await expect(nom).toContainText('GARNIER');
  await expect(nom).toContainText('Nous le vérifions');
  const sent = await changes(demo);
  expect(names(sent)).toEqual([
    'lotUpload',
    'telecharger',
    'telecharger',
    'confirmOperation',
    'etatCivil',
    'etatCivil',
  ]);
  expect(sent.at(-1)!.body).toMatchObject({ civilite: 'MME', nom: 'GARNIER', prenom: 'SOFIA' });

  await logOut(page);
  await logInTo(page, '/profil/etat-civil');
  await expect(button(page, 'Changer de nom')).toBeDisabled();
  await expect(page.getByText('transmet votre nouveau nom')).toBeVisible();
});

test('birth data: an identity document comes with its date, and without it neither leaves', async ({ page, demo }) => {
  await demo.putSaver(SOFIA, { individu: { codePaysNaissance: 'ITA', nationalite: 'BEL' } });
  await open(page, 'etat-civil');
  await button(page, "Envoyer ma pièce d'identité").click();
  const dialog = dialogOf(page);
  const date = dialog.getByLabel('Date de naissance');
  // A year typed as "00" comes as this one too.
  await date.fill('0001-02-28');
  await date.blur();
  await expect(date).toHaveValue('0001-02-28');
  // The year was typed as "80".
  await date.fill('0080-02-29');
  await dialog.getByLabel('Ville de naissance').fill('gap');
  await dialog.locator('input[type=file]').setInputFiles(pdf('carte.pdf'));
  await button(page, 'Continuer').click();
  await expect(alerts(page)).toContainText("jusqu'à quand");
  // A key too many makes no year of six digits.
  await dialog.getByLabel('Date de fin de validité').pressSequentially('01/01/122001');
  await expect(dialog.getByLabel('Date de fin de validité')).toHaveValue('2001-01-01');
  await button(page, 'Continuer').click();
  await expect(alerts(page)).toContainText('moins de cinq ans');
  await dialog.getByRole('button', { name: 'Retirer carte.pdf' }).click();
  await button(page, 'Continuer').click();
  await expect(dialog).toContainText('Nationalité : Belgique');
  await confirmByCode(page, demo);
  await expect(page.getByText("C'est enregistré."), 'the button was far below').toBeInViewport();
  const naissance = section(page, 'Votre naissance');
  await expect(naissance).toContainText('29 février 1980');
  await expect(naissance).toContainText("Il manque votre pièce d'identité");
  await expect(naissance).toContainText("Carte d'identité, passeport ou titre de séjour");
  expect((await demo.sent(/donneesFiscales/))[0].body).toMatchObject({
    dateNaissance: '1980-02-29T00:00:00.000Z',
    villeNaissance: 'GAP',
    // What was not touched stays as the record had it.
    codePaysNaissance: 'ITA',
    nationalite: 'BEL',
    dateValidite: null,
    idLotUpload: null,
  });
});

test('the tax page: amounts to the cent, statements, and the country', async ({ page, demo, context }) => {
  await demo.fault({ path: '/parametres', status: 500 });
  await open(page, 'donnees-fiscales');
  await expect(section(page, 'Votre résidence')).toContainText('En France');
  await demo.repair();
  await button(page, 'Réessayer').click();
  await expect(page.locator('app-donnees-fiscales-impots .montant')).toHaveText([/^300,30/, /^45,55/, /^0,30/]);
  await expect(section(page, 'à ce jour')).toContainText('120,40');
  const opened = context.waitForEvent('page');
  await button(page, "Télécharger l'imprimé fiscal unique").click();
  await expect
    .poll(async () => (await demo.requests()).map(({ url }) => url))
    .toContain('/api/individu/document/S-IFU');
  await (await opened).close();
  await page
    .getByRole('button', { name: /^20\d\d$/ })
    .last()
    .click();
  await expect(section(page, 'Vos relevés fiscaux')).toContainText('Aucun relevé');
  // A statement stands with the year before the one in which it came, and with no other.
  const { evenements } = await (await page.request.get(`/demo/savers/${SOFIA}`)).json();
  const creDate = minuit(`${getAnnee() - 1}-01-20`);
  await demo.putSaver(SOFIA, { evenements: evenements.map((releve: Evenement) => ({ ...releve, creDate })) });
  await button(page, `${getAnnee() - 1}`).click();
  await expect(section(page, 'Vos relevés fiscaux')).toContainText('Aucun relevé');
  await button(page, `${getAnnee() - 2}`).click();
  await expect(button(page, "Télécharger l'imprimé fiscal unique")).toBeVisible();

  await button(page, 'Indiquer mon pays').click();
  const dialog = dialogOf(page);
  await dialog.getByLabel('Pays').selectOption({ label: 'Belgique' });
  await demo.fault({ path: 'paysFiscal', status: 500, once: true });
  await button(page, 'Enregistrer').click();
  await expect(alerts(page)).toBeVisible();
  await button(page, 'Enregistrer').click();
  await expect(dialog).toBeHidden();
  await expect(page.getByText('Belgique')).toBeVisible();
});

test('a retirement date is declared once, with the papers of the second pack', async ({ page, demo }) => {
  await open(page, 'entreprises');
  await button(page, 'Déclarer ma date de retraite').click();
  const dialog = dialogOf(page);
  await dialog.getByLabel('Date de votre départ').fill(jour(1));
  await expect(alerts(page)).toContainText('Choisissez un jour passé');
  await dialog.getByLabel('Date de votre départ').fill('');
  await expect(alerts(page)).toHaveCount(0);
  await button(page, 'Continuer').click();
  await expect(alerts(page)).toContainText('Indiquez la date de votre départ');
  const today = jour();
  await dialog.getByLabel('Date de votre départ').fill(today);
  await dialog.locator('input[type=file]').setInputFiles([pdf('a.pdf'), pdf('b.pdf')]);
  await demo.fault({ path: 'dateRetraite', status: 422, once: true });
  const size = page.viewportSize()!;
  await page.setViewportSize({ ...size, height: 420 });
  await button(page, 'Continuer').click();
  await expect(alerts(page)).toContainText("n'a pas été accepté");
  await expect(alerts(page)).toBeInViewport({ ratio: 0.8 });
  await page.setViewportSize(size);
  await expect(dialog.getByLabel('Date de votre départ')).toHaveValue(today);

  await demo.fault({ path: 'telecharger', delay: 60_000, once: true });
  await button(page, 'Continuer').click();
  await expect.poll(async () => names(await changes(demo)).at(-1)).toBe('telecharger');
  await page.goto('/#/profil');
  await expect(page.getByText("Votre demande n'est pas partie")).toBeVisible();
  await demo.repair();
  await page.goto('/#/profil/entreprises');
  await button(page, 'Déclarer ma date de retraite').click();
  await dialog.getByLabel('Date de votre départ').fill(today);
  await dialog.locator('input[type=file]').setInputFiles(pdf('c.pdf'));
  await button(page, 'Continuer').dblclick();
  await expect(page.getByText('Nous vérifions votre date de retraite')).toBeVisible();
  await expect(button(page, /^Annuler ce changement/)).toHaveCount(0);
  await expect(button(page, 'Déclarer ma date de retraite')).toHaveCount(0);
  // Where the money waits for it, there is a way to the request.
  await page.goto('/#/rachat');
  await expect(page.getByText('Nous vérifions votre date de retraite')).toBeVisible();
  await expect(page.getByRole('link', { name: 'Voir cette demande' })).toBeVisible();
  const sent = await changes(demo);
  expect(names(sent).slice(0, 4)).toEqual(['lotUpload', 'telecharger', 'telecharger', 'dateRetraite']);
  expect(names(sent).slice(-3)).toEqual(['lotUpload', 'telecharger', 'dateRetraite']);
  expect(names(sent).filter((name) => name === 'dateRetraite')).toHaveLength(2);
  expect(sent.at(-1)!.body).toMatchObject({ dateRetraite: `${today}T00:00:00.000Z`, codeEntreprise: 'LAC' });

  // Her employer reports that she left, and no more.
  await demo.jour({ jours: 30 });
  await open(page, 'entreprises');
  await expect(page.getByText('Votre départ à la retraite est enregistré.')).toBeVisible();
  await expect(button(page, 'Déclarer ma date de retraite')).toHaveCount(0);
});

it('who leaves while a retirement date is on its way, and comes back, is not asked for it again', async ({
  page,
  demo,
}) => {
  await open(page, 'entreprises');
  await button(page, 'Déclarer ma date de retraite').click();
  await dialogOf(page).getByLabel('Date de votre départ').fill(jour());
  await demo.fault({ path: 'dateRetraite', delay: 600_000 });
  await button(page, 'Continuer').click();
  await expect.poll(async () => names(await changes(demo))).toContain('dateRetraite');
  await page.goto('/#/profil');
  await expect(page.getByRole('heading', { name: 'Mon profil' })).toBeVisible();
  await page.goto('/#/profil/entreprises');
  await expect(button(page, 'Déclarer ma date de retraite')).toBeVisible();
  await demo.repair();
  await expect(page.getByText('Votre demande est enregistrée')).toBeVisible();
  await expect(page.getByText('Votre date de retraite est enregistrée')).toBeVisible();
  await expect(dialogOf(page)).toHaveCount(0);
  await expect(page.locator('.bouton--fort')).toHaveText(/^\s*Envoyer un justificatif/);
});

for (const [flagRetraiteJustifiee, suite] of [
  [true, 'il est déjà pris en charge'],
  [false, 'Ce changement est annulé'],
] as const) {
  it(`a retirement date that is gone: ${suite}`, async ({ page, demo }) => {
    const demandes: Demande[] = [{ id: 'R-1', statut: 'INIT', activites: [{ dateRetraite: {} }] }];
    await demo.putSaver(SOFIA, { demandes });
    await open(page, 'entreprises');
    await expect(button(page, /^Annuler ce changement/)).toBeVisible();
    await demo.putSaver(SOFIA, { demandes: [], individu: { flagRetraiteJustifiee } });
    await button(page, /^Annuler ce changement/).click();
    await button(page, 'Confirmer').click();
    await expect(page.locator('.message').filter({ hasText: suite })).toBeVisible();
    await expect(page.getByText('Votre départ à la retraite est enregistré.')).toHaveCount(
      Number(flagRetraiteJustifiee),
    );
  });
}

it('papers that nothing demands are no matter where their list is missing; a date may be there twice', async ({
  page,
  demo,
}) => {
  await open(page, 'entreprises');
  await demo.fault({ path: 'juridique/referentiels', status: 500 });
  await button(page, 'Déclarer ma date de retraite').click();
  await expect(alerts(page)).toContainText('Vous pouvez continuer sans eux');
  const today = jour();
  await dialogOf(page).getByLabel('Date de votre départ').fill(today);
  await demo.fault({ path: 'demande/dateRetraite', status: 500 });
  await button(page, 'Continuer').click();
  await expect(alerts(page).first()).toContainText('elle pourrait être enregistrée deux fois');
  await demo.repair();
  await button(page, 'Réessayer').click();
  await expect(dialogOf(page).getByText('Vous pouvez les ajouter maintenant')).toBeVisible();
  await button(page, 'Continuer').click();
  await expect(page.getByText('Votre date de retraite est enregistrée. Il manque')).toBeVisible();

  await page.goto('/#/profil/etat-civil');
  await demo.fault({ path: 'juridique/referentiels', status: 200, body: {} });
  await page.reload();
  await button(page, 'Changer de nom').click();
  await expect(alerts(page)).toContainText('ne peut pas continuer');
  await expect(button(page, 'Continuer')).toBeDisabled();
});

it('while the papers of a change are on their way, nothing of it changes; those that go by post are not asked for', async ({
  page,
  demo,
}) => {
  await page.route(/juridique\/referentiels/, async (route) => {
    const response = await route.fetch();
    const { listBaseJuridique } = await response.json();
    for (const { listePacks } of listBaseJuridique) {
      listePacks.push({ ...listePacks[0], id: 'poste', flagNoNeedWeb: true });
    }
    await route.fulfill({ response, json: { listBaseJuridique } });
  });
  await open(page, 'coordonnees');
  await button(page, "Changer d'adresse").click();
  const dialog = dialogOf(page);
  const champ = dialog.locator('input[type=file]');
  await expect(champ).toHaveCount(1);
  await dialog.getByLabel('Numéro et rue').fill('12 rue des lilas');
  await dialog.getByLabel('Code postal').fill('69003');
  await dialog.getByLabel('Ville').fill('lyon');
  await champ.setInputFiles(pdf('facture.pdf'));
  await demo.fault({ path: 'telecharger', delay: 60_000 });
  await button(page, 'Continuer').click();
  await expect(champ).toBeDisabled();
  await expect(dialog.getByRole('button', { name: /facture.pdf/ })).toBeDisabled();
  await expect(dialog.locator('[inert]')).toContainText('Ville');
  await demo.repair();
  await expect(dialog).toContainText('69003 LYON');
});

it('numbers and an address are read as they are seen: copied from contacts, or typed on an Arabic keyboard', async ({
  page,
  demo,
}) => {
  await open(page, 'coordonnees');
  const champ = dialogOf(page).getByRole('textbox');
  const changer = async (bouton: string, texte: string, valider: string) => {
    await button(page, bouton).click();
    await champ.fill(texte);
    await button(page, valider).click();
  };
  await changer('Changer le numéro du domicile', '\u202a+33 1 98 76 54 32\u202c', 'Confirmer');
  await expect(page.getByText('01 98 76 54 32')).toBeVisible();
  await changer("Changer d'adresse e-mail", 'sofia@nouveau.fr\u200b', 'Continuer');
  await expect(dialogOf(page)).toContainText('sofia@nouveau.fr');
  await button(page, 'Fermer').click();
  await changer('Changer de numéro de mobile', '\u202a+33 7 82 34 56 78\u202c', 'Continuer');
  await expect(dialogOf(page)).toContainText('07 82 34 56 78');
  const { code } = (await demo.messages()).at(-1)!;
  await champ.fill(code.replace(/\d/g, (chiffre) => '٠١٢٣٤٥٦٧٨٩'[Number(chiffre)]));
  await button(page, 'Confirmer').click();
  await expect(dialogOf(page)).toBeHidden();
  await expect(section(page, /^\s*Téléphone mobile/)).toContainText('07 82 34 56 78');
});

it('a foreign mobile number keeps its country after a try that failed', async ({ page, demo }) => {
  await logInTo(page, '/profil/coordonnees');
  await button(page, 'Changer de numéro de mobile').click();
  const pays = page.getByLabel('Pays du numéro');
  await pays.selectOption('+32');
  await page.getByRole('textbox').fill('470 12 34 56');
  await demo.fault({ path: 'majTelPortable', status: 500 });
  await button(page, 'Continuer').click();
  await expect(page.getByRole('alert')).toContainText('pas reçu de réponse');
  await demo.repair();
  await expect(pays).toHaveValue('+32');
  await button(page, 'Continuer').click();
  await expect(page.getByRole('dialog')).toContainText('+32470123456');
  const numeros = (await demo.sent(/majTelPortable/)).map(({ url }) => /\+32\d+/.exec(decodeURIComponent(url))?.[0]);
  expect(numeros).toEqual(['+32470123456', '+32470123456']);
});

it('a mobile number whose code was put off at the first visit is confirmed from the profile', async ({
  page,
  demo,
}) => {
  await demo.putSaver(SOFIA, { individu: { individuProfilDto: { flagConfimTelPortable: true } } });
  await open(page, 'coordonnees');
  await button(page, 'Continuer').click();
  await button(page, 'Continuer sans code').click();
  await button(page, /^Annuler ce changement/).click();
  await dialogOf(page).getByRole('button', { name: 'Confirmer' }).click();
  await button(page, 'Changer de numéro de mobile').click();
  await button(page, 'Continuer').click();
  await expect(dialogOf(page)).toContainText('06 12 34 56 78');
  await dialogOf(page)
    .getByRole('textbox')
    .fill((await demo.messages()).at(-1)!.code);
  await button(page, 'Confirmer').click();
  await expect(dialogOf(page)).toHaveCount(0);
  // Once confirmed, it makes room for another one.
  await button(page, 'Changer de numéro de mobile').click();
  const numero = dialogOf(page).getByRole('textbox');
  await expect(numero).toHaveValue('');
  await button(page, 'Continuer').click();
  await expect(alerts(page)).toHaveText("Donnez un autre numéro, ou gardez l'ancien.");
  await numero.fill('06 12 34 56 78');
  await button(page, 'Continuer').click();
  await expect(alerts(page)).toHaveText("Vous n'avez rien modifié.");
});

it('a contract that debits no account has no permission to show', async ({ page, demo }) => {
  const voir = page.getByRole('heading', { name: 'Votre contrat de retraite' });
  await logInTo(page, '/profil/coordonnees-bancaires', BERNARD);
  await expect(voir).toBeVisible();
  await demo.putSaver(BERNARD, {
    mandatPer: { iban: '', bic: '', rum: '', libelleStatutMandat: '', codeStatutMandat: '' },
  });
  await logInTo(page, '/profil/coordonnees-bancaires', BERNARD);
  await expect(page.getByText(/FR76/).first()).toBeVisible();
  await expect.poll(async () => (await demo.requests(/versement.*init|init.*versement/i)).length).toBe(2);
  await expect(voir).toHaveCount(0);
});

it('who holds contracts alone has no other debited account, unless it can still be debited', async ({ page, demo }) => {
  const preleve = page.getByRole('button', { name: /Changer de compte.*prélevé/ });
  const lesDeux = page.getByLabel('À recevoir mon argent et aux prélèvements');
  const reste = page.getByText('Vos versements sont toujours prélevés');
  const compte = { codeBic: 'AGRIFRPP', statut: 'Actif' };
  const virement = { ...compte, id: '1', flux: 'VIR' as const, iban: 'FR7630006000011234567890189' };
  const prelevement = { ...compte, id: '2', flux: 'PREL' as const, iban: 'FR7630004000031234567890143' };
  for (const mandatDto of [undefined, { rum: '1', ics: '2', statut: 'VALIDE' }]) {
    const nombre = mandatDto ? 1 : 0;
    await demo.putSaver(BERNARD, { individu: { ibanDto: [virement, { ...prelevement, mandatDto }] }, demandes: [] });
    await logInTo(page, '/profil/coordonnees-bancaires', BERNARD);
    await page.getByRole('button', { name: /Changer de compte.*recevez/ }).click();
    await page.getByLabel('IBAN').fill('FR1420041010050500013M02606');
    await page.getByLabel('BIC').fill('AGRIFRPP');
    await button(page, 'Continuer').click();
    if (mandatDto) {
      await expect(lesDeux).toBeVisible();
      await button(page, 'Continuer').click();
    }
    await confirmByCode(page, demo);
    await expect(page.getByText("C'est enregistré.")).toBeVisible();
    await expect(reste).toHaveCount(nombre);
    await expect(preleve).toHaveCount(nombre);
  }
});

it('the debited account is that of a contract that still takes payments', async ({ page, demo }) => {
  const { plans }: Saver = await (await page.request.get(`/demo/savers/${BERNARD}`)).json();
  const enRente = plans.map((plan) => ({ ...plan, avoirs: [], dateRente: '2026-01-01' }));
  const autre = { ...plans[0], idDispositif: '1', idContratPER: '7999', numeroAffilieRetraite: 'A-999' };
  const voir = page.getByRole('heading', { name: 'Votre contrat de retraite' });
  await demo.putSaver(BERNARD, { plans: [...enRente, autre] });
  await logInTo(page, '/profil/coordonnees-bancaires', BERNARD);
  await expect(voir).toBeVisible();
  await demo.putSaver(BERNARD, { plans: enRente });
  await logInTo(page, '/profil/coordonnees-bancaires', BERNARD);
  await expect(page.getByRole('button', { name: /Changer de compte/ })).toBeVisible();
  await expect(page.getByText("ne s'affiche pas")).toHaveCount(0);
  await expect(voir).toHaveCount(0);
});

it('an address abroad that the employer does not open is changed by phone; what is checked asks for nothing', async ({
  page,
}) => {
  await logInTo(page, '/profil', YANIS);
  await expect(page.getByRole('link', { name: 'Votre état civil' })).not.toContainText('À compléter');
  await page.getByRole('link', { name: /Vos coordonnées À/ }).click();
  await expect(page.getByText('appelez-nous pour la changer')).toBeVisible();
  await expect(page.getByRole('link', { name: /^01/ }).first()).toBeVisible();
  await expect(page.getByRole('button', { name: "Changer d'adresse", exact: true })).toHaveCount(0);
  await expectReadable(page);
  await button(page, 'Mon adresse est juste').click();
  await expect(section(page, 'Adresse postale')).toContainText('Pour la changer, appelez-nous.');
});

test('a consent shows what is stored, and a mixed group is accepted as a whole', async ({ page, demo }) => {
  await open(page, 'preferences-contact');
  const infos = section(page, 'Notre lettre et nos conseils');
  const group = infos.getByRole('checkbox', { name: 'Notre lettre et nos conseils' });
  await expect(group).toBeChecked();
  await expect(section(page, 'Autres services')).toContainText('Votre entreprise ne le propose pas');
  await infos.getByRole('button', { name: 'Choisir un par un' }).click();
  await infos.getByRole('checkbox', { name: 'Des conseils' }).click();
  await expect(group).toBeChecked({ indeterminate: true });
  await expect(infos.locator('app-consentement').last()).toContainText("C'est enregistré");
  await expect(infos.getByRole('status')).toHaveCount(1);
  await demo.fault({ path: 'individuListeConsentements', status: 500, once: true });
  await group.click();
  await expect(page.getByRole('alert')).toContainText('pas reçu de confirmation');
  await expect(infos.getByRole('status')).toHaveCount(0);
  await expect(group).toBeChecked({ indeterminate: true });
  await group.click();
  await expect(group).toBeChecked();
  const [, sent] = await demo.sent(/individuListeConsentements/);
  expect((sent.body as { consentements: { statut: boolean }[] }).consentements.map(({ statut }) => statut)).toEqual([
    true,
    true,
  ]);
  // A lost answer says nothing: what is stored does.
  await demo.fault({ path: 'individuListeConsentements', cut: 'after' });
  await group.click();
  await expect(group).not.toBeChecked();
  await expect(group).toBeEnabled();
  await expect(page.getByRole('alert')).toHaveCount(0);
  await demo.repair();

  await demo.fault({ path: 'preferences', status: 412, once: true });
  await button(page, 'Recevoir mes relevés en ligne').click();
  await expect(page.getByRole('alert')).toContainText("préférences de contact n'ont pas pu être enregistrées");
  await button(page, 'Recevoir mes relevés en ligne').click();
  await expectSaid(page, 'Vous recevez vos relevés en ligne');
  await button(page, 'Revenir au courrier').click();
  await dialogOf(page).getByRole('button', { name: 'Revenir au courrier' }).click();
  await expect(page.getByText('Vous recevez vos relevés par courrier')).toBeVisible();
  const sentChoices = (await demo.sent<{ choice: string }>(/preferences/)).map(({ body }) => body.choice);
  expect(sentChoices).toEqual(['Y', 'Y', 'N']);

  // Nobody can be told by e-mail that a statement is there.
  await expect(page.getByText('un e-mail vous prévient')).toBeVisible();
  await demo.putSaver(SOFIA, { individu: { individuProfilDto: { email: '' } } });
  await page.reload();
  await expect(page.getByText('Vos relevés arrivent dans votre espace.', { exact: true })).toBeVisible();
  await expect(button(page, 'Recevoir mes relevés en ligne')).toBeEnabled();
});

it('a consent says that it is stored', async ({ page }) => {
  await open(page, 'consentements');
  const offres = section(page, 'Des offres choisies pour vous');
  await offres.getByRole('checkbox').click();
  await expect(offres.getByRole('status')).toContainText("C'est enregistré");
  await section(page, 'Simulateur de placement').getByRole('checkbox').click();
  await expect(section(page, 'Simulateur de placement').getByRole('status')).toContainText("C'est enregistré");
  await expect(offres.getByRole('status')).toHaveCount(0);
});

it('other accounts are promised only where the employer offers to show them', async ({ page, demo }) => {
  for (const isOffert of [true, false]) {
    await demo.putSaver(SOFIA, { individu: { flagWesave: isOffert, estVisionAgregeeActiveeEnt: isOffert } });
    for (const [chemin, offert, sinon] of [
      ['preferences-contact', "Affichés à côté de celui-ci, sur l'accueil", 'Votre entreprise ne le propose pas'],
      ['consentements', 'WeSave montre vos autres comptes', 'Votre entreprise ne le propose pas'],
      ['vision-agregee', 'Votre accueil montre aussi', 'Votre entreprise ne propose plus'],
    ]) {
      await open(page, chemin);
      await expect(page.getByText(isOffert ? offert : sinon)).toBeVisible();
      await expect(page.getByText(isOffert ? sinon : offert)).toHaveCount(0);
    }
  }
});

it('a subscription is stopped, a second account is unlinked', async ({ page, demo }) => {
  await open(page, 'consentements');
  const abonnement = page.getByRole('switch', { name: "Abonnement à l'analyse" });
  await expect(page.getByText(/, puis 29,00\s€ par an/)).toBeVisible();
  await abonnement.click();
  await demo.fault({ path: '/abonnements$', status: 500 });
  await button(page, "Arrêter l'abonnement").click();
  await expect(abonnement).not.toBeChecked();
  await expect(page.getByText(/, puis 29,00\s€ par an/)).toHaveCount(0);
  await expect(page.getByRole('alert')).toHaveCount(0);
  await demo.repair();
  await expect(abonnement).toBeDisabled();

  await page.goto('/#/profil/vision-agregee');
  const lien = page.getByRole('switch');
  await expect(lien).toBeChecked();
  await lien.click();
  await expect(lien).not.toBeChecked();
  await expect(lien).toBeDisabled();
});

test('where visits are measured, a cookie choice outlives a reload', async ({ page, baseURL }) => {
  const site = baseURL!.replace('localhost', 'mervel.localhost');
  await page.goto(`${site}/#/sso?authToken=${await getSsoToken(page)}`);
  await expect(page).toHaveURL(/#\/dashboard/);
  await page.goto(`${site}/#/profil/cookies`);
  await button(page, 'Tout refuser').click();
  await reloadAndStay(page);
  await expect(page.getByRole('status')).toContainText('Vous avez refusé');
});

it('the profile offers no choice that changes nothing: cookies that are not set, trust in a device', async ({
  page,
  demo,
}) => {
  await open(page, '');
  await expect(page.getByRole('link', { name: 'Vos appareils' })).toBeVisible();
  await expect(page.getByRole('link', { name: 'Cookies' })).toHaveCount(0);
  await page.goto('/#/profil/cookies');
  await expect(page.getByText('Nous ne mesurons pas vos visites.')).toBeVisible();
  await expect(button(page, /Tout/)).toHaveCount(0);
  await page.goto('/#/profil/appareils');
  await expect(page.getByRole('switch', { name: /^Appareil de confiance : \w/ }).first()).toBeVisible();
  await demo.putSaver(SOFIA, { parametres: { 'ACTIVATION-RECONNAISSANCE-TERMINAUX-ZARV': 'N' } });
  await page.reload();
  await expect(page.locator('app-device').first()).toBeVisible();
  await expect(page.getByRole('switch')).toHaveCount(0);
});

it('devices are renamed and removed; the password changes', async ({ page, demo }) => {
  const { terminaux } = await (await page.request.get(`/demo/savers/${SOFIA}`)).json();
  const recent = { id: 'T-3', uuid: 'autre', navigateur: 'Opera', lastSuccessDate: new Date().toISOString() };
  await demo.putSaver(SOFIA, { terminaux: [...terminaux, recent] });
  await logInAs(page, demo, SOFIA);
  await expect(page).toHaveURL(/dashboard/);
  await page.goto('/#/profil/appareils');
  const devices = page.locator('app-device');
  await expect(devices).toHaveCount(3);
  await expect(devices.filter({ hasText: 'Opera' })).toBeVisible();
  await page.getByLabel('Afficher tout').check();
  await expect(devices).toHaveCount(4);
  const inconnu = devices.filter({ hasText: 'Firefox' });
  await inconnu.getByRole('button', { name: /^Renommer Firefox/ }).click();
  const nom = devices.getByLabel("Nom de l'appareil");
  await nom.fill('Chez ma sœur');
  await demo.fault({ path: '/devices/', method: 'PUT', status: 500, once: true });
  await button(page, 'Enregistrer').click();
  await expect(page.getByRole('alert')).toBeVisible();
  await expect(nom).toHaveValue('Chez ma sœur');
  await button(page, 'Enregistrer').click();
  await expect(devices.filter({ hasText: 'Chez ma sœur' })).toBeVisible();
  await inconnu.getByRole('button', { name: 'Supprimer cet appareil Chez ma sœur' }).click();
  await expect(devices).toHaveCount(3);

  await page.goto('/#/profil/mot-de-passe');
  await typeOnKeypad(page, demo, '049527');
  await page.getByLabel('Nouveau mot de passe').click();
  await typeOnKeypad(page, demo, '730618');
  await page.getByLabel('Le même').click();
  await typeOnKeypad(page, demo, '730618');
  await demo.fault({ path: '/api/changerMotDePasse', status: 500, done: true });
  await button(page, 'Enregistrer').click();
  await expect(page.getByRole('alert')).toContainText('Nous ne savons pas si votre mot de passe a changé');
  await reloadAndStay(page);
  await page.getByRole('link', { name: 'Me reconnecter' }).click();
  await expect(page.getByLabel('Identifiant')).toBeVisible();
  await logInAs(page, demo, SOFIA, '730618');
  await expect(page).toHaveURL(/dashboard/);

  await demo.repair();
  await page.goto('/#/profil/mot-de-passe');
  await typeOnKeypad(page, demo, '730618');
  for (const champ of ['Nouveau mot de passe', 'Le même']) {
    await page.getByLabel(champ).click();
    await typeOnKeypad(page, demo, '049527');
  }
  // The session ends with it, and the next login leads back to the page.
  await demo.fault({ path: '/api/individu$', status: 401, once: true });
  await button(page, 'Enregistrer').click();
  await expect(page.getByLabel('Identifiant')).toBeVisible();
  await logInAs(page, demo, SOFIA);
  const change = page.getByRole('heading', { name: 'Votre mot de passe est changé' });
  await expect(change).toBeVisible();
  await page.reload();
  await expect(change).toBeVisible();
});

it('who could make no new regular payments is not told to stop them for another amount', async ({ page, demo }) => {
  const conseil = page.getByText("faites d'abord un nouveau versement régulier");
  for (const [flagVVPInternet, lignes] of [
    ['Y', 1],
    ['N', 0],
  ] as const) {
    await demo.putSaver(SOFIA, { entreprises: { '501': { flagVVPInternet } } });
    await open(page, 'operations/S-VVP?type=versement');
    await expect(section(page, 'Qui paie')).toContainText('prélevé');
    await expect(conseil).toHaveCount(lignes);
  }
  await button(page, 'Arrêter ces versements').click();
  await expect(dialogOf(page)).toContainText("vous ne pourrez pas en commencer d'autres");
  await button(dialogOf(page), 'Arrêter ces versements').click();
  await expect(page.getByText('Vos versements sont arrêtés.')).toBeVisible();
  await expect(page.getByRole('link', { name: 'Faire un nouveau versement régulier' })).toHaveCount(0);
});

it('who changes a regular payment or withdrawal is led to another regular one, and back', async ({ page }) => {
  const retour = page.getByRole('link', { name: 'Retour', exact: true });
  const choisi = page.getByRole('radio', { name: /^Régulièrement/, checked: true });
  await logInTo(page, '/profil/operations/L-VVP?type=versement', LEO);
  await page.getByRole('link', { name: 'Faire un nouveau versement régulier' }).click();
  // What the employer adds to is paid once.
  const buts = page.getByRole('radio', { name: /^Pour/ });
  await expect(buts).toHaveCount(2);
  await buts.last().check();
  await goOn(page);
  await expect(choisi).toBeVisible();
  await reloadAndStay(page);
  await expect(choisi).toBeVisible();
  await retour.click();
  await expect(buts).toHaveCount(2);
  await page.goto('/#/versement');
  await expect(buts).toHaveCount(3);

  await page.goto('/#/profil/operations?type=retrait');
  await page.getByRole('link', { name: 'Arrêter, ou changer de montant' }).first().click();
  await page.getByRole('link', { name: 'Commencer un nouveau retrait régulier' }).click();
  await button(page, 'Retirer cet argent').click();
  await expect(choisi).toBeVisible();
  await retour.click();
  await button(page, 'Retirer cet argent').click();
  await expect(choisi).toBeVisible();
});

it('who could begin no new regular withdrawal is not told how', async ({ page, demo }) => {
  const conseil = page.getByText("commencez d'abord un nouveau retrait régulier");
  for (const [flagRachatProg, lignes, lien] of [
    [true, 1, 'Arrêter, ou changer de montant'],
    [false, 0, 'Arrêter ces retraits'],
  ] as const) {
    await demo.putSaver(SOFIA, { entreprises: { '501': { habilitationEntreprise: { flagRachatProg } } } });
    await open(page, 'operations?type=retrait');
    await page.getByRole('link', { name: lien }).first().click();
    await button(page, 'Arrêter ces retraits').click();
    await expect(dialogOf(page)).toContainText('Votre argent reste placé');
    await expect(dialogOf(page).getByText('Pour recommencer')).toHaveCount(lignes);
    await expect(dialogOf(page).getByText("vous ne pourrez pas en commencer d'autres")).toHaveCount(1 - lignes);
    await expect(conseil).toHaveCount(lignes);
  }
});

it('who has too little for a new regular withdrawal reads how much it takes, before the old one is stopped', async ({
  page,
  demo,
}) => {
  const [plan] = SAVERS[SOFIA].plans;
  await demo.putSaver(SOFIA, { plans: [{ ...plan, avoirs: [avoir('101', 400)] }] });
  await open(page, 'operations?type=retrait');
  await page.getByRole('link', { name: 'Arrêter ces retraits' }).click();
  await expect(
    page.getByText(/^Pour un nouveau retrait régulier, il faut au moins 1\s800,00\s€ disponibles/),
  ).toBeVisible();
  await expect(page.getByRole('link', { name: 'Commencer un nouveau retrait régulier' })).toHaveCount(0);
  await button(page, 'Arrêter ces retraits').click();
  await expect(dialogOf(page)).toContainText('Pour recommencer');
});

it('a first regular withdrawal is offered where one can begin', async ({ page, demo }) => {
  const { plans } = SAVERS[SOFIA];
  const tropPeu = [{ ...plans[0], avoirs: [avoir('101', 400)] }];
  const tropJeune = { flagRetraiteJustifiee: false, rachatProgrammeAgeLegal: false };
  for (const [etat, lignes] of [
    [{ plans }, 1],
    [{ plans: tropPeu }, 0],
    [{ plans, individu: tropJeune }, 0],
  ] as const) {
    await demo.putSaver(SOFIA, { ...etat, rachatsProgrammes: [] });
    await logInTo(page, '/profil/operations?type=retrait', SOFIA);
    await expect(page.getByText('Aucun retrait régulier')).toBeVisible();
    await expect(page.getByRole('link', { name: 'Retirer régulièrement' })).toHaveCount(lignes);
  }
});

test('scheduled payments are shown by plan, and stopped', async ({ page, demo }) => {
  // Two of the three that are left follow the next one.
  const fin = enLettres(jourDansMois(2, prochainDuMois(15))).replace(/^\S+ /, '');
  // The next payment is asked for, and the one after it stands in the list.
  await demo.jour({ jours: 11 });
  await open(page, 'operations?type=versement');
  const versements = section(page, 'Versement dans « PEE » et « PER collectif »');
  await expect(versements).toContainText(/150,00\s€\s*dont 0,60\s€ de frais/);
  // Those into a contract are in no list.
  const duContrat = page.getByText('Pour les arrêter, appelez-nous.');
  await expect(duContrat).toBeVisible();
  await page.getByRole('link', { name: /^Arrêter, ou changer de montant : .*PEE.*, 150,00\s€$/ }).click();
  await expect(section(page, 'Placé dans votre PEE')).toContainText(/Total\s*90,00/);
  await expect(section(page, 'Placé dans votre PER collectif')).toContainText(/Total\s*59,40/);
  await expect(section(page, 'Qui paie')).toContainText('150,00');
  // An account that is not in force is not debited, nor is the one that money is paid to.
  const compte = { id: '6202', iban: 'FR7630006000011234567890189', codeBic: 'AGRIFRPP' };
  const ibanDto = [
    { ...compte, flux: 'VIR' as const, statut: 'Actif' },
    { ...compte, flux: 'PREL' as const, statut: 'Inactif' },
  ];
  await demo.putSaver(SOFIA, { individu: { ibanDto } });
  await reloadAndStay(page);
  await expect(section(page, 'Qui paie')).toContainText('prélevé');
  await expect(section(page, 'Qui paie')).not.toContainText('150,00');
  await expect(page.getByText("faites d'abord un nouveau versement régulier")).toBeVisible();
  await demo.fault({ path: 'deleteVVP', status: 500, once: true });
  await button(page, 'Arrêter ces versements').click();
  await button(dialogOf(page), 'Arrêter ces versements').click();
  await expect(page.getByRole('alert')).toBeVisible();
  await button(page, 'Arrêter ces versements').click();
  await button(dialogOf(page), 'Arrêter ces versements').click();
  await expect(duContrat).toBeVisible();
  await expect(page.getByRole('link', { name: 'Arrêter, ou changer de montant' })).toHaveCount(0);
  await expect(page.getByText('Aucun versement régulier, hors contrat de retraite.')).toBeVisible();
  const arretes = page.getByText('Vos versements sont arrêtés.');
  await expect(arretes).toBeVisible();
  await expectReadable(page);
  // What was asked for before still comes, and can be cancelled.
  await section(page, 'Déjà demandé, pas encore placé')
    .getByRole('button', { name: /^Versement.*150,00/ })
    .click();
  await expect(button(dialogOf(page), 'Annuler cette opération')).toBeVisible();
  await button(dialogOf(page), 'Fermer').click();
  await page.getByRole('link', { name: 'Voir toutes mes opérations' }).click();
  await expect(arretes).toHaveCount(0);
  await page.goto('/#/profil/operations/S-VVP?type=versement');
  await expect(page.getByText("n'existe plus")).toBeVisible();

  await page.goto('/#/profil/operations?type=retrait');
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Vos retraits réguliers');
  const retrait = section(page, 'Retrait de votre PEE');
  await expect(retrait).toContainText(fin);
  await retrait.getByRole('link').click();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Arrêter ou changer ce retrait régulier');
  await expect(retrait).toContainText("Demandé le 15 du mois, l'argent arrive en général une à deux semaines après.");
  const arreter = async () => {
    await button(page, 'Arrêter ces retraits').click();
    await button(dialogOf(page), 'Arrêter ces retraits').click();
  };
  // Who has left the page finds those that go on.
  await demo.fault({ path: 'rachatsProgrammes', method: 'DELETE', status: 500, delay: 1_000, once: true });
  await arreter();
  await page.getByRole('link', { name: 'Accueil' }).click();
  const { rachatsProgrammes } = await (await page.request.get(`/demo/savers/${SOFIA}`)).json();
  // Of the same amount.
  const autre = { ...rachatsProgrammes[0], id: 'AUTRE', instructionsProgramme: [{ libelleDispositifMetier: 'PEG' }] };
  await demo.putSaver(SOFIA, { rachatsProgrammes: [...rachatsProgrammes, autre] });
  await button(page, 'Voir').click();
  await retrait.getByRole('link').click();
  await arreter();
  await expect(
    page.getByText(/Ces retraits sont arrêtés\s: «\sPEE\s», 100,00\s€\. Les autres continuent/),
  ).toBeVisible();
  await section(page, 'Retrait de votre PEG').getByRole('link').click();
  await arreter();
  await expect(page.getByText('Aucun retrait régulier')).toBeVisible();
});

it('of regular payments of one amount, the message names those that were stopped', async ({ page, demo }) => {
  const versements = ['9101', '9102', '9103'].map((idDispositif) => ({
    idOperation: `V-${idDispositif}`,
    idDispositif,
    montantNet: 50,
    codeFrequence: 'Mensuelle',
    dateProchainInvestissement: minuit(jour(12)),
  }));
  await demo.putSaver(CAMILLE, { versementsProgrammes: versements });
  await logInTo(page, '/profil/operations?type=versement', CAMILLE);
  for (const [id, lesquels] of [
    ['9103', /: «\sPEE\s», Fonderie Morel, 50,00\s€\. Les autres continuent/],
    ['9102', /: «\sPER collectif\s», 50,00\s€\. Les autres continuent/],
  ] as const) {
    await page.goto(`/#/profil/operations/V-${id}?type=versement`);
    await button(page, 'Arrêter ces versements').click();
    await button(dialogOf(page), 'Arrêter ces versements').click();
    await expect(page.getByRole('status').filter({ hasText: 'sont arrêtés' })).toHaveText(lesquels);
  }
});

for (const [jours, quand, suite] of [
  [8, 'a day before the next one is asked for', ''],
  [11, 'the last day to cancel it', `${ENCORE_PRELEVE} Si vous n'en voulez plus, annulez-le ci-dessous.`],
  [12, 'the day after', ENCORE_PRELEVE],
  [13, 'the day on which it is debited', ''],
] as const) {
  it(`who stops regular payments on ${quand} reads what is still debited`, async ({ page, demo }) => {
    await demo.jour({ jours });
    await open(page, 'operations/S-VVP?type=versement');
    await button(page, 'Arrêter ces versements').click();
    await button(dialogOf(page), 'Arrêter ces versements').click();
    await expect(section(page, 'Déjà demandé, pas encore placé')).toHaveCount(suite ? 1 : 0);
    await expect(page.getByRole('status')).toHaveText(['Vos versements sont arrêtés.', ...(suite ? [suite] : [])]);
  });
}

for (const [quoi, reglement, lignes] of [
  ['a debit whose account is not told', { type: 'PRELEV' }, 1],
  ['a debit of the employer', { type: 'PRELEV', particularite: 'ENTREPRISE' }, 0],
  ['a cheque', { type: 'CHQIN' }, 0],
  ['a single payment', { type: 'PRELEV', isSeul: true }, 0],
] as const) {
  it(`who stops regular payments while ${quoi} is under way reads what is true of it`, async ({ page, demo }) => {
    const versement = {
      idOpeInd: 'V',
      idEnt: '501',
      type: 'SOUS',
      codeLibelleComm: 'isSeul' in reglement ? 'VV' : 'VV_PROG',
      montantBrut: 150,
      statut: 'FIN_SAISIE',
    } as const;
    const reglements = [{ ...reglement, nomBeneficiaire: '', montant: 77 }];
    await demo.putSaver(SOFIA, { operations: [{ ...versement, reglements }] });
    await open(page, 'operations/S-VVP?type=versement');
    await button(page, 'Arrêter ces versements').click();
    await button(dialogOf(page), 'Arrêter ces versements').click();
    await expect(section(page, 'Déjà demandé, pas encore placé')).toContainText('77,00');
    await expect(page.getByText(ENCORE_PRELEVE)).toHaveCount(lignes);
  });
}

test('the phone opens the account with a finger once the saver says so', async ({ page, demo, phone }) => {
  await logInAs(page, demo, SOFIA);
  await expect(page).toHaveURL(/dashboard/);
  await page.goto('/#/profil');
  const finger = page.getByRole('switch', { name: 'empreinte' });
  await expect(finger).not.toBeChecked();
  await demo.fault({ path: '/api/bio/token', status: 500, once: true });
  await finger.click();
  await expect(finger).toBeEnabled();
  await expect(finger).not.toBeChecked();
  await finger.click();
  await expect(finger).toBeChecked();
  expect(phone.prompts).toBe(0);
  const device = (await demo.sent(/devices/)).at(-1)!;
  expect(device.body).toMatchObject({ biometrics: true });
  await finger.click();
  await expect(finger).not.toBeChecked();
});

it('regular withdrawals say that they wait while the account is blocked, and lead to no other', async ({
  page,
  demo,
}) => {
  await demo.putSaver(SOFIA, { individu: { oppositionIndividu: 'Saisie' } });
  await logInTo(page, '/profil/operations?type=retrait', SOFIA);
  const retrait = section(page, 'Retrait de votre PEE');
  await expect(retrait).toContainText('Quand votre compte ne sera plus bloqué');
  await retrait.getByRole('link').click();
  await expect(button(page, 'Arrêter ces retraits')).toBeEnabled();
  await expect(retrait).toContainText('Quand votre compte ne sera plus bloqué');
  const autre = page.getByRole('link', { name: 'Commencer un nouveau retrait régulier' });
  await expect(autre).toHaveCount(0);
  // Payments go on.
  await page.goto('/#/profil/operations?type=versement');
  await expect(section(page, 'Versement dans')).toContainText('Prochaine fois');
  await expect(page.getByText('ne sera plus bloqué')).toHaveCount(0);

  await demo.putSaver(SOFIA, { individu: { oppositionRachatAutorise: true } });
  await page.goto('/#/profil/operations?type=retrait');
  await page.reload();
  await expect(retrait).toContainText('Prochaine fois');
  await expect(retrait).not.toContainText('ne sera plus bloqué');
  await retrait.getByRole('link').click();
  await expect(autre).toBeVisible();
});

it('regular payments are offered, and changed, only where new ones can begin', async ({ page, demo }) => {
  const { plans, emplois, versementsProgrammes } = SAVERS[SOFIA];
  const premier = page.getByRole('link', { name: 'Verser régulièrement' });
  const plusTard = plans.map((plan) => ({ ...plan, dtAccessEntVV: '2100-01-01T00:00:00.000+0100' }));
  const ailleurs = emplois.map((emploi) => ({ ...emploi, sousStatut: 'EXPATRIE' }));
  const fermes = plans.map((plan) => ({ ...plan, flagDispositifSousAutorise: false }));
  const sansFonds = plans.map((plan) => ({ ...plan, offre: ['104'] }));
  const unJour = /Prochaine fois\s*\d/;
  const plusTardEncore = 'Quand les versements y seront à nouveau possibles';
  for (const [etat, isOuvert, prochaine] of [
    [{ plans, emplois }, true, unJour],
    [{ plans: plusTard, emplois }, false, unJour],
    [{ plans, emplois: ailleurs }, false, unJour],
    // Nothing is debited for a plan that takes no more, or for such a fund.
    [{ plans: fermes, emplois }, false, plusTardEncore],
    [{ plans: sansFonds, emplois }, true, plusTardEncore],
  ] as const) {
    await demo.putSaver(SOFIA, { ...etat, versementsProgrammes });
    await logInTo(page, '/profil/operations?type=versement', SOFIA);
    const lien = isOuvert ? 'Arrêter, ou changer de montant' : 'Arrêter ces versements';
    await expect(page.getByRole('link', { name: lien })).toBeVisible();
    await expect(section(page, 'Versement dans')).toContainText(prochaine);
    await demo.putSaver(SOFIA, { versementsProgrammes: [] });
    await reloadAndStay(page);
    await expect(page.getByText('Aucun versement régulier')).toBeVisible();
    await expect(premier).toHaveCount(isOuvert ? 1 : 0);
  }
  // Into a contract alone, where nobody pays online.
  const contrats = SAVERS['80123456'].plans.filter(({ codeRegroupement }) => codeRegroupement === 'RC');
  await demo.putSaver(SOFIA, { plans: contrats, emplois, parametres: { 'ACTIVATION-VERSEMENT-PER': 'N' } });
  await logInTo(page, '/profil/operations?type=versement', SOFIA);
  await expect(page.getByText('Aucun versement régulier')).toBeVisible();
  await expect(premier).toHaveCount(0);
});

it('an advisor who may confirm orders gives up no new account', async ({ page, demo }) => {
  await demo.putSaver('GDURAND', { conseiller: ['individuOperation.valider'] });
  await demo.putSaver(SOFIA, { demandes: [{ id: 'DS-1', statut: 'INIT', activites: [{ ibanPrelevement: {} }] }] });
  await logInFor(page, SOFIA);
  await page.goto('/#/profil/coordonnees-bancaires');
  await button(page, /^Annuler ce changement/).click();
  await expect(button(page, 'Confirmer')).toBeDisabled();
  // It takes papers, which only the saver attaches.
  await button(page, 'Retour').click();
  await page.goto('/#/profil/etat-civil');
  await button(page, 'Changer de nom').click();
  await expect(dialogOf(page).getByText("Seul l'épargnant peut envoyer cette demande.")).toBeVisible();
  await expect(button(page, 'Continuer')).toBeDisabled();
  // Nothing typed here is offered for the next saver.
  const nom = page.getByLabel('Nom', { exact: true });
  await nom.focus();
  await expect(nom).toHaveAttribute('autocomplete', 'off');
});

it('an advisor begins no change that takes the password of a saver without a mobile', async ({ page, demo }) => {
  await demo.putSaver('GDURAND', {
    conseiller: ['individuOperation.valider', 'iban.controler', 'dateRetraite.modifier'],
  });
  const reserve = dialogOf(page).getByText("Seul l'épargnant peut envoyer cette demande.");
  for (const telPortable of ['+33612345678', '']) {
    const isReserve = !telPortable;
    const ouvert = (bouton: Locator) => (isReserve ? expect(bouton).toBeDisabled() : expect(bouton).toBeEnabled());
    await demo.putSaver(SOFIA, { individu: { individuProfilDto: { telPortable } } });
    await logInFor(page, SOFIA);
    await page.goto('/#/profil/coordonnees-bancaires');
    await ouvert(page.getByRole('button', { name: 'Changer de compte' }).first());
    await page.goto('/#/profil/coordonnees');
    await button(page, "Changer d'adresse").click();
    await ouvert(button(page, 'Continuer'));
    await expect(reserve).toHaveCount(Number(isReserve));
    await button(page, 'Retour').click();
    // It takes no code.
    await page.goto('/#/profil/entreprises');
    await button(page, 'Déclarer ma date de retraite').click();
    await expect(button(page, 'Continuer')).toBeEnabled();
    await expect(reserve).toHaveCount(0);
    await button(page, 'Retour').click();
    await logOut(page);
  }
});

test('an advisor changes only what the advisor may', async ({ page, demo }) => {
  await demo.putSaver('GDURAND', { conseiller: ['individuEmail.modifier'] });
  await demo.putSaver(SOFIA, { demandes: [{ id: 'DS-1', statut: 'INIT', activites: [{ ibanVirement: {} }] }] });
  await logInFor(page, SOFIA);
  await page.goto('/#/profil/coordonnees');
  await expect(button(page, "Changer d'adresse e-mail")).toBeEnabled();
  await button(page, "Changer d'adresse").click();
  await expect(dialogOf(page).getByText("Seul l'épargnant peut envoyer cette demande.")).toBeVisible();
  // What was typed for one saver is not offered for another.
  await dialogOf(page).getByLabel('Ville').focus();
  await expect(dialogOf(page).getByLabel('Ville')).toHaveAttribute('autocomplete', 'off');
  await expect(button(page, 'Continuer')).toBeDisabled();
  await button(page, 'Retour').click();
  await page.goto('/#/profil/coordonnees-bancaires');
  await button(page, /^Annuler ce changement/).click();
  await expect(button(page, 'Confirmer')).toBeDisabled();
  await expect(button(page, 'Confirmer')).toHaveAccessibleDescription("Seul l'épargnant peut le faire.");
  await expectReadable(page);
  await button(page, 'Retour').click();
  await page.goto('/#/profil/mot-de-passe');
  await expect(page.getByText("Seul l'épargnant peut changer son mot de passe.")).toBeVisible();
  await expect(button(page, 'Enregistrer')).toBeDisabled();
  await expectReadable(page);
  await page.goto('/#/profil/preferences-contact');
  await expect(page.getByRole('checkbox').first()).toBeDisabled();
  await page.goto('/#/profil/entreprises');
  await expect(button(page, 'Déclarer ma date de retraite')).toBeDisabled();
  await page.goto('/#/profil/operations/S-VVP?type=versement');
  await expect(button(page, 'Arrêter ces versements')).toBeDisabled();
});
