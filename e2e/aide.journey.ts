import { type Page } from '@playwright/test';
import {
  expect,
  expectAccessible,
  expectReadable,
  getSsoToken,
  it,
  logIn,
  logInAs,
  logInTo,
  reloadAndStay,
  test,
} from './support.ts';

const CAMILLE = '12345678';
/** Has savings plans and a retirement contract. */
const DEUX = '80123456';

const open = async (page: Page, chemin: string, login?: string) => {
  await logInTo(page, `/${chemin}`, login);
};
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });
const dialogOf = (page: Page) => page.getByRole('dialog').last();

const articles = Array.from({ length: 25 }, (_, i) => ({ id: i + 1, kbId: 'vek', name: `Réponse ${i + 1}` }));

test('a question finds its answer, page by page, and leads to the next', async ({ page, demo }) => {
  await open(page, 'dashboard');
  await button(page, 'Menu').click();
  await page.getByRole('link', { name: 'Aide' }).click();
  await expectReadable(page);
  const field = page.getByRole('searchbox');
  await field.fill('a');
  await expect(button(page, 'Chercher')).toBeDisabled();

  await demo.fault({ path: 'kb/search', status: 200, body: articles });
  await field.fill('été & hiver');
  await field.press('Enter');
  await expect(page.getByText('1-10')).toBeVisible();
  await button(page, 'Suivants').click();
  await button(page, 'Suivants').click();
  await expect(page.getByText('21-25')).toBeVisible();
  await expect(button(page, /Réponse 2\d/)).toHaveCount(5);
  await expect(button(page, 'Suivants')).toBeDisabled();
  const searches = await demo.requests(/kb\/search/);
  expect(searches.map(({ url }) => new URLSearchParams(url.split('?')[1]).get('q'))).toEqual(['été & hiver']);
  await demo.repair();

  await field.fill('xyz');
  await field.press('Enter');
  await expect(page.getByText('Aucune réponse pour ces mots')).toBeVisible();
  await expect(page.getByRole('main').locator('a[href^="tel:"]')).toHaveCount(2);

  const question = button(page, 'Quels justificatifs');
  await question.press('Enter');
  await expect(dialogOf(page).locator('video')).toHaveAttribute('data-pret', 'true');
  const title = dialogOf(page).getByRole('heading').first();
  await expect(title).toBeFocused();
  await expectAccessible(page);
  await button(page, 'Quand puis-je retirer').last().click();
  await expect(page.getByRole('dialog')).toHaveCount(1);
  await expect(dialogOf(page)).toContainText('environ 5 ans');
  await expect(title).toBeFocused();
  await button(page, 'Et avant ?').click();
  await expect(page.getByText('mariage ou Pacs, troisième enfant')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(question).toBeFocused();
});

it('the answers found are about the savings that are chosen, and leave with the question', async ({ page, demo }) => {
  await open(page, 'customerService', DEUX);
  await demo.fault({ path: 'kb/search.*portalId=vek', status: 200, body: articles });
  const field = page.getByRole('searchbox');
  await field.fill('retirer');
  await button(page, 'Chercher').click();
  await button(page, 'Suivants').click();
  await expect(button(page, 'Réponse 11')).toBeVisible();
  await page.getByLabel('Votre question porte sur').selectOption('Contrat de retraite');
  await expect(button(page, /^Réponse/)).toHaveCount(0);
  await expect(page.getByRole('heading', { name: /réponses trouvées/ })).toBeVisible();
  await expect(page.getByText('1-10')).toBeVisible();
  await field.fill('');
  await expect(page.getByRole('heading', { name: /réponses trouvées/ })).toHaveCount(0);
  // Who comes back asks about the same.
  await page.getByRole('link', { name: 'Voir tous les thèmes' }).click();
  await expect(button(page, 'Retirer mon argent')).toBeVisible();
  await expect(button(page, 'Participation et intéressement')).toHaveCount(0);
  await button(page, 'Retour').click();
  await expect(page.getByLabel('Votre question porte sur')).toHaveValue('bqa');
  await expect(button(page, "Une rente, qu'est-ce que c'est ?")).toBeVisible();
});

test('themes open level by level, stay open after a reload, and back climbs the same way', async ({ page }) => {
  await open(page, 'customerService');
  await page.getByRole('link', { name: 'Voir tous les thèmes' }).click();
  await expect(page).toHaveURL(/themes\?portalId=vek&filterTcc=vek/);
  await expect(page.locator('.entrees li')).toHaveCount(10);
  await button(page, 'Plus de thèmes').press('Enter');
  await expect(page.locator('.entrees li')).toHaveCount(12);
  await expect(page.locator('.entrees button').nth(10)).toBeFocused();
  await expect(button(page, 'Plus de thèmes')).toBeHidden();
  const title = page.getByRole('heading', { level: 1 });
  await button(page, 'Retirer mon argent').press('Enter');
  await expect(title).toHaveText('Retirer mon argent');
  await expect(title).toBeFocused();
  await button(page, 'Retirer plus tôt').dblclick();
  await expect(page).toHaveURL(/&theme=retirer&theme=deblocage$/);
  await expect(button(page, 'Quels justificatifs')).toBeVisible();
  await expectReadable(page);
  await reloadAndStay(page);
  await expect(button(page, 'Quels justificatifs')).toBeVisible();
  await page.goBack();
  await expect(button(page, "L'argent disponible")).toBeVisible();
  await page.goForward();
  await expect(title).toHaveText('Retirer plus tôt');
  await button(page, 'Retour').click();
  await expect(title).toHaveText('Retirer mon argent');
  await button(page, 'Retour').click();
  await expect(title).toHaveText('Toutes les réponses, par thème');
  await button(page, 'Retour').click();
  await expect(page).toHaveURL(/customerService$/);
});

it('an entry with a hole takes no other with it', async ({ page, demo }) => {
  const message = { activityid: '7103', boite: 'SMB_VEK', subject: 'Une réponse', createdate: '2026-12-01 10:00:00' };
  const list = [{}, null, { emaildata: { subject: 'Sans identifiant' } }, { emaildata: message }];
  await demo.fault({ path: 'smb/messages', status: 200, body: { list } });
  const themes = [{ topicTree: [] }, { topic: { id: '1' } }, { topic: { id: '2', name: 'Verser' } }];
  await demo.fault({ path: 'kb/getTopics', status: 200, body: themes });
  await open(page, 'customerService/mailbox');
  await expect(page.locator('.entrees li')).toHaveText([/Une réponse/]);
  await page.goto('/#/customerService/themes?portalId=vek');
  await expect(page.locator('.entrees li')).toHaveText([/Verser/]);
});

test('without answers in the language, help says so and leads to a person', async ({ page, demo }) => {
  await page.addInitScript(() => localStorage.setItem('vek.langue', 'en-GB'));
  await open(page, 'customerService', DEUX);
  await expect(page.getByText('1 place des Tilleuls')).toBeVisible();
  await expect(page.getByLabel('Your question is about')).toHaveCount(0);
  await expect(page.getByText('4 allée des Érables')).toBeVisible();
  await expectReadable(page);
  await page.getByRole('link', { name: 'See common questions' }).click();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Common questions');
  await page.goto('/#/customerService/themes?portalId=vek');
  await expect(page.getByText('There is no answer here yet')).toBeVisible();
  await expectReadable(page);
  expect(await demo.requests(/egain\/kb/)).toEqual([]);
});

it('with the knowledge base down the page still helps', async ({ page, demo }) => {
  await demo.fault({ path: '/egain/kb/', status: 503 });
  await open(page, 'customerService');
  await expect(page.getByRole('alert').first()).toContainText("ne s'affichent pas");
  await expect(button(page, 'Écrire un message')).toBeVisible();
  await expectReadable(page);
  await demo.repair();
  await button(page, 'Réessayer').first().click();
  await expect(button(page, 'Quels justificatifs')).toBeVisible();
});

it('nothing stands over a list without questions', async ({ page, demo }) => {
  await demo.fault({ path: 'getArticlesPopulaires', status: 200, body: [] });
  await open(page, 'customerService');
  await expect(page.getByRole('link', { name: 'Voir tous les thèmes' })).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Questions fréquentes' })).toHaveCount(0);
});

test('tutorials show what the employer does not hide', async ({ page, demo }) => {
  await open(page, 'customerService');
  await page.getByRole('link', { name: 'Voir comment faire' }).click();
  await expect(page.getByRole('link', { name: 'Ouvrir la fiche' }).first()).toHaveAttribute(
    'href',
    /\/public\/aide\/content\/Verser-web\.pdf\?locale=fr-FR&subject=1&case=VEK$/,
  );
  await expectReadable(page);
  await button(page, 'Voir la vidéo').first().click();
  await expect(dialogOf(page).locator('video')).toHaveAttribute('data-pret', 'true');

  const habilitationEntreprise = { flagMasquerVideo: true, flagMasquerFichePratique: true, flagMasquerDossier: true };
  await demo.fault({
    path: '/api/entreprise/501$',
    status: 200,
    body: { idEntreprise: '501', habilitationEntreprise },
  });
  await page.goto('/#/customerService');
  await page.reload();
  await expect(button(page, 'Quels justificatifs')).toBeVisible();
  await expect(page.getByRole('link', { name: 'Voir comment faire' })).toHaveCount(0);
  // An employer may come without any rights.
  await demo.repair();
  await demo.fault({ path: '/api/entreprise/501$', status: 200, body: { idEntreprise: '501' } });
  await page.reload();
  await expect(page.getByRole('link', { name: 'Voir comment faire' })).toBeVisible();
});

test('one edition has its own hours and no player: no video is offered', async ({ page, baseURL }) => {
  const site = baseURL!.replace('localhost', 'wex.localhost');
  await page.goto(`${site}/#/sso?authToken=${await getSsoToken(page)}`);
  await expect(page).toHaveURL(/#\/dashboard/);
  await page.goto(`${site}/#/customerService/tuto`);
  await expect(page.getByRole('link', { name: 'Ouvrir la fiche' })).toHaveCount(3);
  await expect(page.getByText(/vidéo/i)).toHaveCount(0);
  await page.goto(`${site}/#/customerService`);
  await expect(page.getByText('de 9 h à 17 h')).toBeVisible();
  await expect(page.getByRole('link', { name: 'Voir comment faire' })).toBeVisible();
  await expect(page.getByText(/vidéo/i)).toHaveCount(0);
});

it('a question about the answer that comes late opens nothing over what the saver does by then', async ({
  page,
  demo,
}) => {
  await open(page, 'customerService/mailbox');
  await button(page, /Votre question sur le retrait anticipé/).click();
  await expect(button(page, 'Répondre')).toBeVisible();
  await demo.fault({ path: 'enquete', delay: 60_000 });
  await button(page, 'Fermer').click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await button(page, 'Écrire un message').click();
  await expect(page.getByLabel('Votre message')).toBeVisible();
  await demo.repair();
  await expect.poll(async () => (await demo.sent(/enquete\/reponse/)).length).toBe(1);
  await page.getByLabel("De quoi s'agit-il ?").selectOption('Un retrait');
  await page.getByLabel('Plus précisément').selectOption("Les délais d'un retrait");
  await page.getByLabel('Votre message').fill('Bonjour');
  await button(page, 'Envoyer').click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  expect(await demo.requests(/enquete\?/)).toEqual([]);
});

test('a message is read, downloaded from, answered by keyboard alone, and the answer rated', async ({ page, demo }) => {
  await open(page, 'customerService/mailbox');
  const message = button(page, /Votre question sur le retrait anticipé/);
  await expect(message.locator('strong')).toBeVisible();
  await expectReadable(page);
  await message.press('Enter');
  const download = page.waitForEvent('download');
  await button(page, 'justificatifs-achat.pdf').press('Enter');
  expect((await download).suggestedFilename()).toBe('justificatifs-achat.pdf');

  await expect(dialogOf(page)).not.toContainText('Vous ne pouvez plus répondre');
  await button(page, 'Répondre').press('Enter');
  const text = page.getByLabel('Votre message');
  await expect(text).toHaveValue('');
  await expect(dialogOf(page)).toContainText(/Le message auquel vous répondez\s*\S/);
  await expect(dialogOf(page).last()).toContainText('Envoyez vos justificatifs depuis « En cours »');
  const send = button(page, 'Envoyer');
  await text.fill(' \n');
  await expect(send).toBeDisabled();
  await text.fill('');
  await page.keyboard.type('Merci, une question encore.');
  await expectAccessible(page);

  // Lost on the way: the text stays, here and after the dialog was closed.
  await demo.fault({ path: 'smb/message', method: 'POST', status: 502, once: true });
  await send.press('Enter');
  await expect(dialogOf(page)).toContainText('Votre texte est gardé');
  await expectAccessible(page);
  await page.keyboard.press('Escape');
  await button(page, 'Répondre').press('Enter');
  await button(page, 'Reprendre mon texte').press('Enter');
  await expect(text).toHaveValue('Merci, une question encore.');
  // The acknowledgement alone fails: the message has left.
  await demo.fault({ path: 'EVT-EGAIN-AR-SMB', status: 500 });
  await send.press('Enter');
  await expect(page.getByText('Votre message est envoyé')).toBeVisible();
  await expect(page.getByRole('dialog')).toHaveCount(1);
  const [, reply] = await demo.sent(/smb\/message$/);
  expect(reply.body).toMatchObject({
    activityId: '7103',
    smb: 'SMB_VEK',
    subject: 'Votre question sur le retrait anticipé',
    content: expect.stringMatching(
      /^Merci, une question encore\.\n\n --Original Message-- [^]*Subject: Votre question sur le retrait anticipé/,
    ),
    categoryId: null,
    byPassHTML: true,
  });

  await page.keyboard.press('Escape');
  await button(page, 'Donner mon avis').press('Enter');
  await page.getByLabel('Non').press('Space');
  await button(page, 'Question suivante').press('Enter');
  await page.getByLabel('Plutôt oui').press('Space');
  await expectAccessible(page);
  await demo.fault({ path: 'enquete/reponse/', method: 'PUT', status: 502, done: true, once: true });
  await button(page, 'Envoyer mon avis').press('Enter');
  await expect(page.getByText('Nous ne savons pas si votre avis est arrivé')).toBeVisible();
  await button(page, 'Envoyer mon avis').press('Enter');
  await expect(page.getByText('votre avis est enregistré')).toBeVisible();
  const choix = { choix: '0,4' };
  expect((await demo.sent(/enquete\/reponse\//)).map(({ body }) => body)).toEqual([choix, choix]);
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(message.locator('strong')).toHaveCount(0);
});

test('what opens late opens on its own page alone', async ({ page }) => {
  await open(page, 'customerService');
  await page.goto('/#/customerService/mailbox');
  let arrive!: () => void;
  const arrived = new Promise<void>((resolve) => (arrive = resolve));
  await page.route(/message-dialog/, async (route) => {
    await arrived;
    await route.continue();
  });
  const asked = page.waitForRequest(/message-dialog/);
  await button(page, /relevé annuel/).click();
  await asked;
  await button(page, 'Retour').click();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Aide et contact');
  const script = page.waitForResponse(/message-dialog/);
  arrive();
  await (await script).finished();
  await expectReadable(page);
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

it('an answer that is too old to be replied to says so', async ({ page, demo }) => {
  const message = button(page, /Votre question sur le retrait anticipé/);
  await open(page, 'customerService/mailbox');
  await message.waitFor();
  await demo.jour({ jours: 9 });
  await open(page, 'customerService/mailbox');
  await message.click();
  await expect(dialogOf(page)).toContainText('Vous ne pouvez plus répondre à ce message');
  await expect(button(page, 'Répondre')).toHaveCount(0);
});

test('a new message names its subject, and is found among those sent', async ({ page, demo }) => {
  await open(page, 'customerService/mailbox');
  await button(page, 'Écrire un message').click();
  await page.getByLabel("De quoi s'agit-il ?").selectOption('Un retrait');
  await page.getByLabel('Plus précisément').selectOption("Les délais d'un retrait");
  await page.getByLabel('Votre message').fill('Quand vient mon virement ?');
  await button(page, 'Envoyer').dblclick();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  expect((await demo.sent(/smb\/message$/)).map(({ body }) => body)).toEqual([
    {
      activityId: null,
      smb: null,
      content: 'Quand vient mon virement ?',
      subject: "Les délais d'un retrait",
      categoryId: 1,
      byPassHTML: true,
    },
  ]);
  await button(page, 'Messages envoyés').click();
  await button(page, /Les délais d'un retrait/).click();
  await expect(dialogOf(page)).toContainText('Quand vient mon virement ?');
  await expect(button(page, 'Répondre')).toHaveCount(0);
  // The message is deleted, and the answer lost.
  await demo.fault({ path: 'smb/message', method: 'DELETE', done: true, status: 502, once: true });
  await button(page, 'Supprimer').click();
  await expect(page.getByText('Le message est supprimé.')).toBeVisible();
  // The question that was answered before stays.
  await expect(button(page, /Les délais d'un retrait/)).toHaveCount(0);
  await expect(button(page, 'Retrait anticipé')).toBeVisible();
  await expect(button(page, 'Suivants')).toHaveCount(0);
});

it('the late answer to a message leaves the text of the next alone', async ({ page, demo }) => {
  const text = page.getByLabel('Votre message');
  await open(page, 'customerService/mailbox');
  await button(page, 'Écrire un message').click();
  await page.getByLabel("De quoi s'agit-il ?").selectOption('Un retrait');
  await page.getByLabel('Plus précisément').selectOption("Les délais d'un retrait");
  await text.fill('Quand vient mon virement ?');
  await demo.fault({ path: 'smb/message$', method: 'POST', delay: 60_000 });
  await button(page, 'Envoyer').click();
  await expect.poll(() => demo.sent(/smb\/message$/)).toHaveLength(1);
  // Back waits for it.
  await page.goBack();
  await expect(dialogOf(page)).toBeVisible();
  await page.goto('/#/dashboard');
  await expect(button(page, 'Écrire un message')).toHaveCount(0);
  await page.goto('/#/customerService/mailbox');
  await button(page, 'Écrire un message').click();
  await expect(dialogOf(page)).toContainText('Nous ne la voyons pas');
  await button(page, 'Reprendre mon texte').click();
  await text.fill('Quand vient mon virement, et sur quel compte ?');
  await demo.repair();
  await expect(page.getByText('Votre demande est enregistrée.')).toBeVisible();
  await expect(text).toHaveValue('Quand vient mon virement, et sur quel compte ?');
  await expect(button(page, 'Envoyer')).toBeEnabled();
});

it('a message arrives once, though the browser repeats it', async ({ page, demo }) => {
  await open(page, 'customerService/mailbox');
  await button(page, 'Écrire un message').click();
  await page.getByLabel("De quoi s'agit-il ?").selectOption('Un retrait');
  await page.getByLabel('Plus précisément').selectOption("Les délais d'un retrait");
  await page.getByLabel('Votre message').fill('Quand vient mon virement ?');
  await demo.fault({ path: 'smb/message$', method: 'POST', cut: 'after', once: true });
  await button(page, 'Envoyer').click();
  await expect(page.getByText('Votre message est envoyé.')).toBeVisible();
  await button(page, 'Messages envoyés').click();
  await expect(button(page, /Les délais d'un retrait/)).toHaveCount(1);
});

it('where the mailbox is closed, nothing leads there, and its page names a person to call', async ({ page, demo }) => {
  await demo.putSaver(CAMILLE, {
    entreprises: { '501': { habilitationEntreprise: { flagOuvertureSecureMailBox: false } } },
  });
  const news = [{ id: '801', date: '2026-12-01T09:30:00.000+0100', titre: 'Votre question', type: 'smb' }];
  await demo.fault({ path: 'messagerie/news$', status: 200, body: news });
  const main = page.getByRole('main');
  const telephone = page.locator('a[href^="tel:"]');
  await open(page, 'actualites', CAMILLE);
  await page.locator('summary').click();
  await expect(main.locator(telephone)).toBeVisible();
  await expect(page.getByRole('link', { name: 'Répondre' })).toHaveCount(0);
  await page.goto('/#/customerService');
  await page.getByRole('searchbox').fill('être rappelé');
  await button(page, 'Chercher').click();
  await button(page, 'Puis-je être rappelé').click();
  await expect(dialogOf(page)).toContainText('Sans messagerie, appelez-nous.');
  await expect(page.locator('a[href*="mailbox"]')).toHaveCount(0);
  await page.goto('/#/customerService/mailbox');
  await expect(page.getByText("La messagerie n'est pas ouverte")).toBeVisible();
  await expect(main.locator(telephone)).toBeVisible();
  await expect(button(page, 'Écrire un message')).toHaveCount(0);
  expect(await demo.requests(/smb\/messages/)).toEqual([]);
});

it('a session that ends while the saver writes leads back to the mailbox, and leaves no text to the next person', async ({
  page,
  demo,
  request,
}) => {
  await open(page, 'customerService/mailbox');
  const ecrire = async () => {
    await button(page, /Votre question/).click();
    await button(page, 'Répondre').click();
  };
  await ecrire();
  const text = page.getByLabel('Votre message');
  await text.fill('Une longue question');
  await request.post('/demo/sessions/end');
  await button(page, 'Envoyer').click();
  await expect(page.getByText('Connexion fermée pour protéger votre compte')).toBeVisible();
  await logInAs(page, demo);
  await expect(page).toHaveURL(/mailbox/);
  await ecrire();
  await expect(text).toHaveValue('');
  await text.fill('Une autre question');
  await button(page, 'Envoyer').click();
  await expect(page.getByText('Votre message est envoyé')).toBeVisible();
  await button(page, 'Répondre').click();
  await expect(text).toHaveValue('');
});

test('what others wrote runs nothing', async ({ page, demo }) => {
  const attack =
    '<img src=x onerror="window.hit=1"><script>window.hit=1</script><a href="javascript:window.hit=1">ici</a>';
  const link = '<a href="https://guides.example/">guide</a>';
  await demo.fault({
    path: 'smb/message/7103\\?',
    status: 200,
    body: [
      { emaildata: { activityid: '7103', subject: attack, htmlcontent: `Bonjour ${attack} ${link}`, createdate: '' } },
    ],
  });
  await open(page, 'customerService/mailbox');
  await button(page, /Votre question/).click();
  await page.getByText('ici', { exact: true }).click();
  const guide = page.waitForEvent('popup');
  await page.getByText('guide', { exact: true }).click();
  await guide;
  await page.keyboard.press('Escape');
  await demo.fault({ path: 'external/contact', status: 200, body: `<p>Contact ${attack}</p>` });
  await page.goto('/#/contactez-nous');
  await expect(page.getByText('ici', { exact: true })).toBeVisible();

  const article = { id: 9, kbId: 'vek', name: `Réponse ${attack}` };
  await demo.fault({ path: 'kb/search', status: 200, body: [article] });
  const externalArticle = [{ url: 'javascript:window.hit=1', name: 'ailleurs' }];
  const content = `<form action="https://other.example"><button>envoyer</button></form>${attack}<a href="/pdf/a">lire</a>`;
  await demo.fault({
    path: 'kb/getArticle\\?',
    status: 200,
    body: [{ ...article, content, related: { externalArticle } }],
  });
  await page.goto('/#/customerService');
  await page.getByRole('searchbox').fill('ici');
  await page.keyboard.press('Enter');
  await button(page, /^Réponse <img/).click();
  for (const text of ['envoyer', 'ici', 'ailleurs']) await page.getByText(text, { exact: true }).click();
  // A document opens beside the application.
  const document = page.waitForEvent('popup');
  await page.getByText('lire', { exact: true }).click();
  await document;
  await expect(dialogOf(page)).toBeVisible();
  expect(await page.evaluate(() => 'hit' in window)).toBe(false);
});

test('news is marked until it is read, and stays read', async ({ page, demo }) => {
  await page.setViewportSize({ width: 320, height: 640 });
  await open(page, 'dashboard');
  const menu = page.getByRole('button', { name: /^Menu.*nouveau/ });
  await expect(menu).toBeVisible();
  const [barre, logo] = [await menu.boundingBox(), await page.locator('header app-logo').boundingBox()];
  expect(barre!.y, 'the mark finds its place on a narrow screen').toBeLessThan(logo!.y + logo!.height);
  await menu.click();
  const link = page.getByRole('link', { name: /Actualités.*nouveau/ });
  await link.click();
  await expectReadable(page);
  const item = page.locator('summary', { hasText: 'Votre relevé arrive en ligne' });
  await expect(item).toContainText('Nouveau');
  await item.click();
  await expect(page.getByRole('link', { name: 'Mes opérations' }).last()).toBeVisible();
  await expectAccessible(page);
  await item.click();
  await item.click();
  await page.locator('summary', { hasText: 'faux conseillers' }).click();
  await expect(page.getByText('jamais votre mot de passe')).toBeVisible();
  await button(page, 'Que faire en cas de doute').click();
  await expect(page.getByText('Raccrochez')).toBeVisible();
  await expect(page).toHaveURL(/#\/actualites$/);
  await expect(item).not.toContainText('Nouveau');
  expect(await demo.sent(/majDateDerNewsLue/)).toHaveLength(1);
  expect(await demo.requests(/messagerie\/news\/801$/)).toHaveLength(1);

  const document = page.waitForEvent('popup');
  await page.getByRole('link', { name: 'Comment le lire' }).click();
  await (await document).waitForURL(/telechargement|blank|^$/);
  expect(await demo.requests(/documentAttache\/guide-releve\/jetonDownload\?entiteAttachement=news/)).toHaveLength(1);

  await open(page, 'actualites');
  await expect(item).toBeVisible();
  await expect(item).not.toContainText('Nouveau');
});

for (const timezoneId of ['Europe/Paris', 'America/Martinique']) {
  test.describe(timezoneId, () => {
    test.use({ timezoneId });

    test('a call is booked, moved and given up', async ({ page, demo }) => {
      await open(page, 'rendez-vous/123');
      await expectReadable(page);
      const days = page.getByRole('group');
      const confirm = button(page, 'Confirmer ce rendez-vous');
      await days.first().getByRole('button', { name: 'Matin' }).click();
      await page.getByRole('checkbox').check();
      await days.first().getByRole('button', { name: 'Après-midi' }).click();
      await expect(confirm).toBeDisabled();
      await expect(page.getByText("Acceptez l'enregistrement pour confirmer")).toBeVisible();
      await expect(page.getByText('Nous vous appellerons')).toHaveCount(0);
      await page.getByRole('checkbox').check();
      await expect(page.getByText("Acceptez l'enregistrement pour confirmer")).toHaveCount(0);

      // Somebody else was faster.
      await demo.fault({ path: 'modifierRdv', status: 200, body: { success: false }, once: true });
      await confirm.click();
      await expect(page.getByRole('alert')).toContainText("vient d'être pris");
      const day = await days.first().getAttribute('aria-label');
      await days.first().getByRole('button', { name: 'Après-midi' }).click();
      await page.getByRole('checkbox').check();
      await confirm.dblclick();
      await expect(page).toHaveURL(/dashboard/);
      const bookings = await demo.sent(/modifierRdv\/123$/);
      expect(bookings).toHaveLength(2);
      expect(bookings[1].body).toMatchObject({ numCreneau: 1, action: 'enregistrer' });
      await expect(page.getByText(`Nous vous appellerons ${day}, l'après-midi, au 06`)).toBeVisible();
      const [jour] = (bookings[1].body as { date: string }).date.split('/');
      expect(day).toContain(` ${Number(jour) === 1 ? '1er' : Number(jour)} `);

      await page.goto('/#/rendez-vous/123');
      await expect(page.getByText(`${day}, Après-midi`)).toBeVisible();
      await expect(days.first().getByRole('button', { name: 'Après-midi' })).toBeDisabled();
      const question = page.getByRole('dialog');
      await button(page, 'Annuler ce rendez-vous').click();
      await expect(question).toContainText(`Nous ne vous appellerons pas l'après-midi du ${day}.`);
      await button(page, 'Le garder').click();
      await expect(question).toHaveCount(0);
      const autre = await days.nth(2).getAttribute('aria-label');
      await days.nth(2).getByRole('button', { name: 'Matin' }).click();
      await page.getByRole('checkbox').check();
      await button(page, 'Déplacer mon rendez-vous').click();
      await expect(page).toHaveURL(/dashboard/);
      expect((await demo.sent(/modifierRdv/)).at(-1)!.body).toMatchObject({ action: 'modifier' });

      await page.goto('/#/rendez-vous/123');
      await button(page, 'Annuler ce rendez-vous').click();
      await expect(question).toContainText(`Nous ne vous appellerons pas le matin du ${autre}.`);
      await button(page, "Oui, l'annuler").click();
      await expect(page).toHaveURL(/dashboard/);
      expect(await demo.sent(/deleteRdv\/123\?canalAnnulation=ANNULE$/)).toHaveLength(1);

      await page.goto('/#/rendez-vous/123');
      await expect(page.getByText('Ce rendez-vous est annulé ou terminé')).toBeVisible();
      await expect(page).toHaveURL(/dashboard/);
      // One that customer service has begun is open.
      await demo.putSaver('12345678', { rendezVous: { '123': { sousStatut: 'UCCE', priorite: 'RACHAT' } } });
      await page.goto('/#/rendez-vous/123');
      await days.first().getByRole('button', { name: 'Matin' }).click();
      await page.getByRole('checkbox').check();
      await button(page, 'Déplacer mon rendez-vous').click();
      await expect.poll(() => demo.sent(/modifierRdv/)).toHaveLength(4);
    });
  });
}

it('where no half-day is free there is a number to call', async ({ page, demo }) => {
  const plein = [0, 1].map((numCreneau) => ({ dateRdv: '2026-06-05', numCreneau, nbRdvPossible: 2, nbRdvPris: 2 }));
  await demo.fault({ path: 'rdv/disponibilites', status: 200, body: plein });
  await open(page, 'rendez-vous/123');
  await expect(page.getByText("Il n'y a plus de place")).toBeVisible();
  await expect(page.getByRole('link', { name: /^01/ })).toBeVisible();
  await expect(page.getByRole('checkbox')).toHaveCount(0);
});

test('a visitor reads every page of information', async ({ page, demo }) => {
  test.setTimeout(120_000);
  await page.goto('/#/connexion');
  await page.getByRole('link', { name: 'Informations utiles' }).click();
  await expect(page.getByRole('link', { name: 'Mentions légales' })).toBeVisible();
  await expectReadable(page);
  const visibles = page.locator('app-contenu a:visible');
  await expect(visibles).toHaveCount(9);
  const links = await visibles.evaluateAll((all) => all.map((a) => a.getAttribute('href')!));
  for (const link of links.filter((href) => href.startsWith('#/'))) {
    await page.goto(`/${link}`);
    await expect(page.locator('[aria-busy]')).toHaveCount(0);
    await expect(page.getByRole('alert')).toHaveCount(0);
    await expectReadable(page);
  }
  await page.setViewportSize({ width: 768, height: 800 });
  await page.goto('/#/info-utiles/deblocages');
  await expect(page.getByText('Mariage ou Pacs')).toBeVisible();
  await button(page, 'PER collectif').click();
  await expect(page.getByText('Mariage ou Pacs')).toBeHidden();
  await expect(page.getByText('Invalidité', { exact: true })).toBeVisible();
  await page.goto('/#/info-utiles');
  await page.setViewportSize({ width: 769, height: 800 });
  await page.goto('/#/info-utiles/deblocages');
  await expect(page.locator('table')).toBeVisible();
  expect((await demo.requests(/external\/tableau/)).map(({ url }) => /-(mobile|desktop)/.exec(url)![1])).toEqual(
    expect.arrayContaining(['mobile', 'desktop']),
  );
  await page.goto('/#/info-utiles');
  // Built from a commit, or without one.
  await expect(page.locator('footer')).toContainText(/Version [\d.]+ \(([\da-f]{7,}|dev)\)/);
  await button(page, 'Retour').click();
  await expect(page).toHaveURL(/deblocages$/);
});

test('pages of information lead to a place on each other, and a list stays while it is filled in anew', async ({
  page,
  demo,
}) => {
  await page.setViewportSize({ width: 390, height: 480 });
  // What is open to a retirement contract comes later.
  await logIn(page, DEUX);
  await demo.fault({ path: 'ACTIVATION-DOC-CONTRAT-PER', delay: 1_000 });
  await page.goto('/#/info-utiles');
  const entree = page.getByRole('link', { name: 'Vos données personnelles' });
  await expect(entree).toBeVisible();
  await demo.fault({ path: 'external/info_utiles', delay: 1_000 });
  await expect.poll(() => demo.requests(/external\/info_utiles/)).toHaveLength(2);
  expect(await entree.isVisible()).toBe(true);
  await entree.click();
  await page.getByRole('link', { name: 'vous rappeler' }).click();
  await expect(page).toHaveURL(/cgu#callback$/);
  await expect(page.getByRole('heading', { name: 'Être rappelé' })).toBeInViewport();
  await page.getByRole('link', { name: 'Vos droits sur ces données' }).click();
  await expect(page.getByRole('heading', { name: 'Vos droits' })).toBeInViewport();
});

test('a visitor who comes straight to a page reads it for the edition, in the language chosen there', async ({
  page,
  demo,
  baseURL,
}) => {
  await demo.late({ from: 0, to: 0 });
  await demo.fault({ path: '/public/configuration', delay: 1_500 });
  await page.goto(`${baseURL!.replace('localhost', 'pel.localhost')}/#/info-utiles/deblocages`);
  await expect(button(page, 'PER obligatoire')).toBeVisible();
  await expect(button(page, 'PEE')).toHaveCount(0);
  await page.getByLabel('Langue').selectOption({ label: 'English' });
  await expect(page.locator('app-contenu').last()).toContainText('Make your request');

  const opened = page.waitForEvent('popup');
  await page.evaluate(() => void window.open(location.href, '_blank'));
  const tab = await opened;
  await button(tab, 'Back').click();
  await expect(tab).toHaveURL(/#\/connexion$/);
});

it('a saver with both kinds of savings chooses whom to complain to; a company has pages of its own', async ({
  page,
}) => {
  await open(page, 'info-utiles/reclamations', DEUX);
  await expect(page.getByText('Dites-nous ce qui ne va pas')).toBeVisible();
  await button(page, 'Contrat de retraite').click();
  await expect(page.getByText('Votre contrat de retraite')).toBeVisible();
  await page.goto('/#/documents-entreprise');
  await page.getByRole('link', { name: 'Liste des fonds' }).click();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Liste des fonds');
  await expectReadable(page);
});

it('pages of information open without the record of the saver, and what rests on it waits for that', async ({
  page,
  demo,
}) => {
  await logIn(page, DEUX);
  await demo.fault({ path: '/api/individu$', status: 500 });
  await page.goto('/#/info-utiles');
  await page.reload();
  await expect(page.getByText('Le lien vers les documents des contrats de retraite')).toBeVisible();
  await expect(page.getByRole('link', { name: /contrats de retraite/ })).toHaveCount(0);
  await page.getByRole('link', { name: 'Mentions légales' }).click();
  await expect(page).toHaveURL(/mentions-legales$/);
  await expect(page.getByRole('button', { name: 'Réessayer' })).toHaveCount(0);
  await page.goto('/#/info-utiles/deblocages');
  await expect(page.getByRole('button', { name: 'Réessayer' })).toBeVisible();
  await expect(page.getByText('Mariage ou Pacs')).toHaveCount(0);
  await demo.repair();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(page.getByRole('button', { name: 'Contrat de retraite' })).toBeVisible();
  await expect(page.getByRole('heading', { level: 1 })).toBeFocused();
  await page.goto('/#/info-utiles');
  await expect(page.getByRole('link', { name: /contrats de retraite/ })).toBeVisible();
});

test('help on a screen: one kind at a time, and those that the employer leaves', async ({ page, demo }) => {
  await open(page, 'profil/donnees-fiscales');
  await page.reload();
  await page.getByText("Besoin d'aide").click();
  await button(page, 'Vidéo').click();
  await expect(page.locator('video')).toHaveAttribute('data-pret', 'true');
  await button(page, 'Fiches à télécharger').click();
  await expect(page.locator('video')).toHaveCount(0);
  await expect(page.getByRole('link', { name: 'Comprendre' })).toHaveAttribute('href', /subject=fiscalite&case=VEK$/);
  await button(page, 'Questions fréquentes').click();
  await page.getByText('Mes versements baissent-ils').click();
  await expect(page.getByText('imposé quand vous le retirez')).toBeVisible();
  await expectReadable(page);

  const habilitationEntreprise = { flagMasquerVideo: true, flagMasquerDossier: true };
  const entreprise = { idEntreprise: '501', nomEntreprise: 'Ateliers du Lac', habilitationEntreprise };
  await demo.fault({ path: '/api/entreprise/501$', status: 200, body: entreprise });
  await page.goto('/#/dashboard');
  await page.reload();
  await expect(page.getByText('Quels justificatifs')).toBeVisible();
  await expect(button(page, 'Fiches à télécharger')).toBeVisible();

  // There are no questions in English: nothing offers them, or says that there are none.
  await page.evaluate(() => localStorage.setItem('vek.langue', 'en-GB'));
  await page.reload();
  await expect(button(page, 'Factsheets')).toBeVisible();
  await expect(page.locator('app-help-tabs').getByText(/question/i)).toHaveCount(0);
  await button(page, 'Factsheets').click();
  await expect(page.getByRole('link', { name: 'Basics' })).toBeVisible();
});

it('help that the employer hides stays hidden on a page that is opened first', async ({ page }) => {
  await open(page, 'profil/donnees-fiscales', '35791246');
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Vos impôts');
  await reloadAndStay(page);
  await page.getByText("Besoin d'aide").click();
  await expect(button(page, 'Questions fréquentes')).toBeVisible();
  await expect(button(page, /Vidéo|Fiches|Guides/)).toHaveCount(0);
});

test('alerts are read group by group, step by step, before anything else', async ({ page, demo }) => {
  const alerte = (id: string, code: string, contexte = 'REGLEMENTAIRE') => ({
    id,
    code,
    contexte,
    codeMaquetteAlerte: 'AUCUNE',
    title: `Titre ${code}`,
    body: `<div>Texte ${id}</div>`,
  });
  // News has no id, and may be long.
  const longue = { ...alerte('', 'D'), id: undefined, body: `<p>${'Une longue nouvelle. '.repeat(1_000)}</p>` };
  const alertes = [alerte('b1', 'B'), alerte('b2', 'B'), alerte('a1', 'A'), alerte('c1', 'C', 'COMMUNICATION'), longue];
  await demo.putSaver('12345678', { alertes });
  await open(page, 'dashboard');
  await expect(page).toHaveURL(/#\/alertes/);
  await expect(page.getByRole('heading', { level: 2 })).toHaveText(['Titre A', 'Titre B', 'Titre D']);
  await expect(page.getByText('Encore à lire')).toHaveText(/2$/);
  await expectReadable(page);
  const next = button(page, 'Continuer');
  for (const box of await page.getByRole('checkbox').all()) {
    await expect(next).toBeDisabled();
    await box.press('Space');
    await expect(box).toBeDisabled();
    await box.press('Space');
    await expect(box).toBeChecked();
    await expect(box).toBeFocused();
  }
  await next.click();
  await expect(page).toHaveURL(/alertes\?etape=1/);
  // Recorded, and its answer lost.
  await demo.fault({ path: 'acquittables/c1', status: 502, done: true, once: true });
  await page.getByRole('checkbox').check();
  await expect(page.getByRole('alert')).toHaveCount(0);
  await button(page, 'Accéder à mon épargne').click();
  await expect(page).toHaveURL(/dashboard/);
  const ids = (await demo.sent(/acquittables\//)).map(({ url }) => url.split('/').at(-1)!.split('?')[0]);
  expect(ids).toEqual(['a1', 'b1', 'b2', 'c1']);
  await page.reload();
  await expect(page.getByRole('heading', { name: 'Bonjour' })).toBeVisible();
});
