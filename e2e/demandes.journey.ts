import { type Page } from '@playwright/test';
import { type Demo, expect, expectReadable, goOn, logIn, reloadAndStay, test } from './support.ts';

const CAMILLE = '12345678';
/** Holds a retirement contract. */
const BERNARD = '23456781';
const pdf = (name: string, size = 10) => ({ name, mimeType: 'application/pdf', buffer: Buffer.alloc(size, 1) });
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });
const title = (page: Page) => page.getByRole('heading', { level: 1 });
const changes = async (demo: Demo) =>
  (await demo.requests()).filter(({ method, url }) => method !== 'GET' && /\/api\/(individu|demande)/.test(url));
const names = async (demo: Demo) =>
  (await changes(demo)).map(({ method, url }) => `${method} ${/lotUpload$|telecharger|attacher|[^/]+$/.exec(url)![0]}`);
const posts = async (demo: Demo, path: RegExp) => (await changes(demo)).filter(({ url }) => path.test(url));

// A day is the same day there.
test.use({ timezoneId: 'America/Martinique' });

test.describe('the papers of a pending request', () => {
  const piece = (id: string, statut = 'Attendu') => ({ pieceId: id, packId: id, codePiece: 'PASSEPORT', statut });
  const nom = { id: 'DS-1', statut: 'INIT', referenceDS: 'DS-1001', affichageBordereau: true } as const;
  const open = async (page: Page, demo: Demo, demande: object) => {
    await demo.putSaver(CAMILLE, { demandes: [{ ...nom, activites: [], ...demande }] });
    await logIn(page);
    await page.goto('/#/upload?reference=DS-1');
  };
  const etatCivil = { activites: [{ etatCivil: {}, piecesJustif: [piece('1')] }] };

  test('leave one after the other in one bundle; a failed one keeps all that was chosen', async ({ page, demo }) => {
    await open(page, demo, etatCivil);
    const champs = page.locator('input[type=file]');
    await expect(champs).toHaveCount(2);
    await expectReadable(page);
    await champs.nth(0).setInputFiles(pdf('lourd.pdf', 5_000_001));
    await expect(page.getByText('lourd.pdf dépasse 5 Mo')).toBeVisible();
    await button(page, 'Retirer lourd.pdf').click();
    await champs.nth(0).setInputFiles(pdf('recto.pdf', 1_000_000));
    await champs.nth(1).setInputFiles(pdf('naissance.pdf', 3_000_000));
    await demo.fault({ path: 'telecharger', status: 502, once: true });
    await button(page, 'Envoyer mes documents').click();
    await expect(page.getByText('Vos documents ne sont pas arrivés')).toBeVisible();
    expect(await names(demo)).toEqual(['POST lotUpload', 'POST telecharger']);
    await button(page, 'Envoyer mes documents').dblclick();
    await expect(page.getByText('Vos documents sont arrivés')).toBeVisible();
    expect((await names(demo)).slice(2)).toEqual([
      'POST lotUpload',
      'POST telecharger',
      'POST telecharger',
      'PUT attacher',
    ]);
    await reloadAndStay(page);
    await expect(page.getByText('Vos documents sont arrivés')).toBeVisible();
    await expectReadable(page);
  });

  test('a lost answer is looked up: nothing has to be sent again', async ({ page, demo }) => {
    await open(page, demo, etatCivil);
    for (const i of [0, 1])
      await page
        .locator('input[type=file]')
        .nth(i)
        .setInputFiles(pdf(`${i}.pdf`));
    await demo.fault({ path: 'attacherLotUpload', status: 504, done: true });
    await button(page, 'Envoyer mes documents').click();
    await expect(page.getByText('Vos documents sont arrivés')).toBeVisible();
    expect(await posts(demo, /attacher/)).toHaveLength(1);
  });

  test('can go by post, and the request can be given up', async ({ page, demo }) => {
    await open(page, demo, etatCivil);
    await page.getByLabel('Comment les envoyer').selectOption({ label: 'Par courrier' });
    await expect(page.locator('input[type=file]')).toHaveCount(0);
    await expect(button(page, 'Ouvrir le bordereau')).toBeVisible();
    await expectReadable(page);
    await button(page, 'Annuler ma demande').click();
    await page.getByRole('dialog').getByRole('button', { name: 'Annuler ma demande' }).click();
    await expect(page.getByText('Votre demande est annulée')).toBeVisible();
    await page.goto('/#/upload?reference=DS-1');
    await expect(page.getByText("Cette demande n'est plus ouverte")).toBeVisible();
  });
});

test('an annuity: the answers stay, the papers follow from them, a lost answer is never sent again', async ({
  page,
  demo,
}) => {
  await logIn(page, BERNARD);
  await page.goto('/#/demande-rente');
  await expect(title(page)).toHaveText('Demander une rente');
  await expectReadable(page);
  await button(page, 'Commencer ma demande').click();
  await reloadAndStay(page);
  await expectReadable(page);
  await goOn(page);
  const oui = page.getByRole('radio', { name: 'Oui' });
  await oui.first().check();
  await oui.last().check();
  await expectReadable(page);
  await goOn(page);
  await page.goBack();
  await expect(oui.first()).toBeChecked();
  await expect(oui.last()).toBeChecked();
  await goOn(page);
  await page.getByRole('radio', { name: 'Non' }).check();
  await expect(page.getByLabel('Quand voulez-vous').locator('option')).toHaveText([
    'Choisir',
    'Chaque mois',
    'Chaque trimestre',
    'Chaque semestre',
    'Chaque année',
  ]);
  await page.getByLabel('Quand voulez-vous').selectOption('T');
  await page.getByLabel('Autre chose').fill('Merci de me rappeler.');
  await reloadAndStay(page);
  await expect(page.getByLabel('Autre chose')).toHaveValue('Merci de me rappeler.');
  await expectReadable(page);
  await goOn(page);
  await expectReadable(page);
  await goOn(page);
  await reloadAndStay(page);
  await page.locator('input[type=file]').first().setInputFiles(pdf('retraite.pdf'));
  await expectReadable(page);
  await demo.fault({ path: 'rente$', status: 504, done: true });
  await button(page, 'Envoyer ma demande').dblclick();
  await expect(title(page)).toContainText('Nous ne savons pas');
  await expect(page.getByText('Une demande est arrivée')).toBeVisible();
  await reloadAndStay(page);
  const [demande, ...autres] = await posts(demo, /\/rente$/);
  expect(autres).toEqual([]);
  expect(demande.body).toEqual({
    flagReversion: false,
    commentaire: 'Merci de me rappeler.',
    periodicite: 'T',
    flagResFisc: true,
    flagAdherentCfe: true,
    canal: 'INTERNET',
    idLotUpload: expect.any(String),
  });
  const question = (await demo.requests()).find(({ url }) => url.includes('soustyperente'))!;
  expect(question.url).toMatch(/flagAdherentCfe=true&flagResFisc=true&flagReversion=false$/);
});

test('savings from elsewhere: one address, a reason first, and no bundle of an earlier transfer', async ({
  page,
  demo,
}) => {
  await logIn(page);
  await page.goto('/#/demande-transfert-entrant');
  await expect(button(page, 'Continuer')).toBeDisabled();
  await expectReadable(page);
  await page.getByRole('radio', { name: /Dans un plan d'une autre entreprise/ }).check();
  await button(page, 'Continuer').click();
  await expect(title(page)).toHaveText('Vos documents');
  await expect(page).toHaveURL(/#\/demande-transfert-entrant$/);
  await reloadAndStay(page);
  await expect(button(page, 'Ouvrir le formulaire')).toBeVisible();
  await expectReadable(page);
  await page.goBack();
  await expect(title(page)).toContainText('Où est votre épargne');
  await button(page, 'Continuer').click();
  await page.locator('input[type=file]').first().setInputFiles(pdf('formulaire.pdf'));
  await button(page, 'Envoyer ma demande').dblclick();
  await expect(title(page)).toHaveText('Votre demande de transfert est enregistrée');
  await expectReadable(page);

  await page
    .getByRole('link', { name: /accueil/i })
    .first()
    .click();
  await expect(page).toHaveURL(/dashboard$/);
  await page.goto('/#/demande-transfert-entrant');
  await expect(page.getByText('Vous avez déjà demandé un transfert')).toBeVisible();
  await page.getByRole('radio', { name: /Dans un plan d'une autre entreprise/ }).check();
  await button(page, 'Continuer').click();
  await demo.fault({ path: 'individu/transfert/\\d+$', status: 504, done: true });
  await button(page, 'Envoyer sans document').click();
  await expect(title(page)).toContainText('Nous ne savons pas');
  await expect(page.getByText('Une demande est arrivée')).toBeVisible();
  await reloadAndStay(page);
  const envois = await posts(demo, /individu\/transfert/);
  expect(envois.map(({ url, body }) => [/\?idLotUpload=./.test(url), body])).toEqual([
    [true, {}],
    [false, {}],
  ]);
});
