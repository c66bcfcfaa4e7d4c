/*
 * Walks a saver through the retirement simulator, its paid analysis and verification, the
 * partners' offers, the calculators and the end of advice on a plan, in a real browser against a
 * demo backend. A typical test sets the saver's data with putSaver, logs in, finds what is on the
 * page by role and visible text, and makes chosen requests fail or wait with fault until repair
 * lifts it. What the page says is then compared with what the backend received, mostly through
 * envois and noms, so that a double order or bill shows. Order matters: a fault is set before the
 * click whose request it has to meet, and a wait for a popup starts before the click that opens
 * it.
 */
import { type Page } from '@playwright/test';
import { jour, minuit } from '../demo-backend/commun/jours.ts';
import {
  confirmByCode,
  type Demo,
  enLettres,
  expect,
  expectReadable,
  it,
  logIn,
  logInAs,
  logInFor,
  logInTo,
  openAgir,
  reloadAndStay,
  retenir,
  test,
} from './support.ts';

const LOGIN = '12345678';
/**
 * A string matches any part of the name, whatever its case, and an action fails when two buttons
 * match. So a name has to fit one button at a time; where a dialog repeats the name of the button
 * behind it, the tests search inside the dialog instead.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

/**
 * Returns right after the click on the link, without waiting for the page of the tool. Callers
 * begin with an expect that retries until that page shows.
 */
const ouvrirOutil = async (page: Page, name: string) => {
  await openAgir(page);
  await button(page, 'Mes outils').click();
  await page.getByRole('link', { name }).click();
};

/** Calls for the simulator, in their order. */
const envois = (demo: Demo) => demo.sent(/simulateur|sapiendo|onsentements\/update|abonnement/);
/**
 * Cuts the query off, then keeps the last part of the path: a URL ending in
 * "/facturation?typeFacturation=CB" gives "facturation". The order of the calls is kept, so a test
 * may compare the whole list or filter it to count one name. A test that needs the query reads the
 * url from envois.
 */
const noms = async (demo: Demo) => (await envois(demo)).map(({ url }) => url.split('?')[0].split('/').at(-1));

// One test is declared for each pair, so both menus have to treat the history alike.
for (const [menu, lien] of [
  ['Mes outils', 'Choisir mes placements'],
  ['Autres opérations', 'Qui reçoit mon épargne à mon décès'],
]) {
  test(`Back closes "${menu}", and after one of its links leads home, once; Forward leads on`, async ({ page }) => {
    await logIn(page);
    const accueil = page.getByRole('heading', { name: 'Camille' });
    const entree = page.getByRole('link', { name: lien });
    // Lays down a known history, operations and then dashboard. The last Back of the test must
    // land on operations; an entry left behind by the menu would stop it on the dashboard instead.
    await page.goto('/#/operations');
    await expect(page.getByRole('heading', { level: 1 })).toHaveText('Mes opérations');
    await page.goto('/#/dashboard');
    await openAgir(page);
    await button(page, menu).click();
    await entree.waitFor();
    // With the menu open, Back has to be used up by closing it: the home page stays, and
    // operations is not reached yet.
    await page.goBack();
    await expect(entree).toBeHidden();
    await expect(accueil).toBeVisible();

    await openAgir(page);
    await button(page, menu).click();
    await entree.click();
    // Waits until home is really left. page.url() below reads at once without retrying, and could
    // otherwise note the address of the dashboard as the one that Forward must lead to.
    await expect(page.getByRole('heading', { level: 1 })).not.toContainText('Camille');
    await expect(entree).toBeHidden();
    const suite = page.url();
    await page.goBack();
    await expect(accueil).toBeVisible();
    await page.goForward();
    await expect(page).toHaveURL(suite);
    // From here the history is walked down: the tool, the dashboard, operations. Two steps back
    // suffice only if the menu and its link added a single entry between them.
    await page.goBack();
    await expect(accueil).toBeVisible();
    await page.goBack();
    await expect(page).toHaveURL(/#\/operations$/);
  });
}

test('a saver agrees, and gets a first estimate from the partner', async ({ page, demo }) => {
  // The partner is to show 150.5, which is 100 + 50.5, the two VIG amounts. The RAD amount of 70
  // stays out; counted in, it would give 220.5.
  await demo.putSaver(LOGIN, {
    cotisations: [
      { statutAffilie: 'VIG', montantCotisation: 100 },
      { statutAffilie: 'VIG', montantCotisation: 50.5 },
      { statutAffilie: 'RAD', montantCotisation: 70 },
    ],
  });
  await logIn(page);
  await ouvrirOutil(page, 'Estimer ma retraite');
  await expect(button(page, 'Estimer ma retraite')).toBeVisible();
  await expectReadable(page);
  await page.getByRole('link', { name: 'En savoir plus' }).click();
  await expect(page.getByRole('link', { name: "Lire les résultats d'une estimation" })).toBeVisible();
  await expectReadable(page);
  await page.goBack();
  await button(page, 'Estimer ma retraite').click();
  await expect(page).toHaveURL(/simuler-retraite\/consentements$/);
  await expect(button(page, 'Continuer')).toBeDisabled();
  await reloadAndStay(page);
  await expectReadable(page);

  await page.getByRole('checkbox').check();
  // The path is a pattern, and leaving out its first letter lets it match in either case. With
  // once, the first update fails and the next goes through, which is why "update" stands twice in
  // the list checked below.
  await demo.fault({ path: 'onsentements/update', status: 500, once: true });
  await button(page, 'Continuer').click();
  await expect(page.getByRole('alert')).toContainText("Votre choix n'a pas été enregistré");
  // Listening starts before the click, since a popup that opens earlier than the wait would be
  // missed.
  const popup = page.waitForEvent('popup');
  // A double click stands for an impatient saver. The exact list below allows one further update,
  // one event and one call to the partner, so the second click must send nothing.
  await button(page, 'Continuer').dblclick();
  const partenaire = await popup;
  await expect(partenaire.getByText('Cotisations : 150.5 €')).toBeVisible();
  // The partner's window holds no handle on the tab that opened it, so it can not steer that tab
  // elsewhere.
  expect(await partenaire.evaluate(() => window.opener)).toBeNull();
  await expect(page).toHaveURL(/simuler-retraite$/);
  // The whole list is compared, in order: consent is recorded before the partner is called, and
  // the refused update is not followed by such a call. The last entry, "sapiendo", is the one
  // whose body is looked at next.
  expect(await noms(demo)).toEqual(['update', 'update', 'evtSimulateurRetraite', 'sapiendo']);
  expect((await envois(demo)).at(-1)!.body).toMatchObject({
    niveau: 1,
    serviceRequested: 'NIVEAU_1',
    gdpr: [{ consent_type: 'NIVEAU_1', status: true }],
    abonnements: [],
  });
});

test('an analysis that the employer pays begins once, also when the way to it fails', async ({ page, demo }) => {
  // The employer pays here, so the analysis starts from a button of its own and passes through no
  // order page or code.
  await demo.putSaver(LOGIN, { individu: { flagAccesNiv2: true, priseEnChargeNiv2: 'ENTREPRISE' } });
  await logInTo(page, '/simuler-retraite');
  await button(page, 'Commencer mon analyse').click();
  // Two agreements are asked for, and the first alone must leave the button disabled.
  await page.getByRole('checkbox').first().check();
  await expect(button(page, 'Continuer')).toBeDisabled();
  await page.getByRole('checkbox').last().check();

  // Without once, the fault lasts until repair, so the way to the partner stays shut however often
  // it is tried. The consent and the subscription that go before it still succeed.
  await demo.fault({ path: '/api/sapiendo', status: 500 });
  await button(page, 'Continuer').click();
  await expect(page.getByRole('alert')).toContainText("ne s'est pas ouvert");
  await demo.repair();
  // The condition passes over a popup that is closed again by the time it is looked at, so the
  // wait ends on a window that stays open.
  const popup = page.waitForEvent('popup', (opened) => !opened.isClosed());
  await button(page, 'Continuer').click();
  await expect((await popup).getByRole('heading', { name: 'Simulateur de retraite' })).toBeVisible();
  const envoyes = await noms(demo);
  // Two clicks on the button, one failed and one good, must leave one subscription and one
  // consent. The second try has to resume at the call to the partner, not start from the
  // beginning.
  expect(envoyes.filter((nom) => nom === 'abonnement')).toHaveLength(1);
  expect(envoyes.filter((nom) => nom === 'update')).toHaveLength(1);
  await expect(button(page, 'Ouvrir mon analyse')).toBeVisible();
});

it('an analysis that is paid for opens, offered or not; who is offered none is not sent to it', async ({
  page,
  demo,
}) => {
  const login = '71234568';
  await logInTo(page, '/simuler-retraite', login);
  await expect(button(page, 'Ouvrir mon analyse')).toBeEnabled();
  await button(page, 'Ouvrir mon analyse').click();
  await page.getByRole('checkbox', { name: "conditions d'utilisation" }).check();
  await page.getByRole('checkbox', { name: 'analyser ma retraite' }).check();
  await expect(button(page, 'Continuer')).toBeEnabled();

  // A locator is looked up anew at each use, so this one serves both visits to the consents page:
  // first with the subscription, then without it.
  const abonnement = page.getByRole('switch', { name: "Abonnement à l'analyse" });
  await page.goto('/#/profil/consentements');
  await expect(abonnement).toBeChecked();
  // The subscription goes away while the page stays loaded. The goto below changes nothing but the
  // hash and reloads no document, so the simulator has to ask for the saver's data again to
  // notice.
  await demo.putSaver(login, { abonnements: [] });
  await page.goto('/#/simuler-retraite');
  // Waits for the button that takes the place of the other. A count of zero would pass at once on
  // a page that is still loading, and prove nothing.
  await expect(button(page, 'Estimer ma retraite')).toBeVisible();
  await expect(button(page, 'Ouvrir mon analyse')).toHaveCount(0);
  await page.goto('/#/profil/consentements');
  await expect(page.getByRole('heading', { name: 'Votre bilan retraite' })).toBeVisible();
  // The heading is there and nothing is loading any more: from here the missing switch means that
  // it is not offered, not that it is late.
  await expect(page.getByRole('progressbar')).toHaveCount(0);
  await expect(abonnement).toHaveCount(0);
});

it('who has no analysis reads where it is ordered, and only while the employer opens that page', async ({
  page,
  demo,
}) => {
  const suite = page.getByText('Il se prend dans « Estimer ma retraite »');
  await logInTo(page, '/profil/consentements', '80123456');
  await expect(suite).toBeVisible();
  // Closes the simulator on the side of the employer alone; the saver still has no analysis. The
  // sentence must go, since it would send the saver to a page that the employer does not open.
  await demo.putSaver('80123456', { entreprises: { '501': { habilitationEntreprise: { flagSimulateurBri: false } } } });
  await page.reload();
  await expect(page.getByRole('heading', { name: 'Votre bilan retraite' })).toBeVisible();
  await expect(page.getByRole('progressbar')).toHaveCount(0);
  await expect(suite).toHaveCount(0);
});

it('who has paid for an analysis that is over opens the past ones, and reads from when it can be taken again', async ({
  page,
  demo,
}) => {
  const login = '71234568';
  // Dates are reckoned from the day of the run, so that "over yesterday" and "until tomorrow" hold
  // whenever the tests are run.
  const [hier, demain] = [jour(-1), jour(1)];
  // Each row gives the access, the end of the stopped subscription, and the sentence to expect, if
  // any. Only the third row expects one: access is open, the saver pays, and the period runs until
  // tomorrow, so the page says "après le" with tomorrow's date in words. Without access, without a
  // known payer, or once the period has ended, no date is announced.
  for (const [individu, fin, suite] of [
    [{ flagAccesNiv2: false }, demain, undefined],
    [{ flagAccesNiv2: true, priseEnChargeNiv2: undefined }, hier, undefined],
    [{ flagAccesNiv2: true, priseEnChargeNiv2: 'SALARIE' }, demain, `après le ${enLettres(demain)}.`],
    [{ flagAccesNiv2: false }, hier, undefined],
  ] as const) {
    // The subscription is stopped in all four rows; what varies is whether its paid period still
    // runs.
    const arretee = { statut: false, libelleStatut: 'DESABONNE', dateFinPeriode: minuit(fin) } as const;
    await demo.putSaver(login, {
      individu,
      abonnements: [{ nomProduit: 'ABONNEMENT-BRI-ANALYSE', prestation: { montantAbonnement: 29 }, ...arretee }],
    });
    await logInTo(page, '/simuler-retraite', login);
    // Past simulations stay open in each of the four cases. Waiting for this button also makes
    // sure that the page has loaded before the sentence is counted, as zero would otherwise be
    // found too early.
    await expect(button(page, 'Revoir mes simulations')).toBeEnabled();
    await expect(page.getByText('Vous pourrez vous abonner à nouveau')).toHaveCount(suite ? 1 : 0);
    if (suite) await expect(page.getByText(suite)).toBeVisible();
  }
  // Goes on with the state left by the last row, no access and a period that ended yesterday: even
  // then the way to the past simulations asks for the two agreements and can be continued.
  await button(page, 'Revoir mes simulations').click();
  await page.getByRole('checkbox', { name: "conditions d'utilisation" }).check();
  await page.getByRole('checkbox', { name: 'analyser ma retraite' }).check();
  await expect(button(page, 'Continuer')).toBeEnabled();
});

it('what is agreed to for an analysis is not agreed to for the estimate', async ({ page }) => {
  await logInTo(page, '/simuler-retraite/consentements');
  const accord = page.getByRole('checkbox');
  await expect(accord).toHaveCount(1);
  // The same page serves both levels, and only the query changes: one box for the estimate, two
  // for the analysis. A tick kept by the page, and not by the level, would still show after the
  // Back below.
  await page.goto('/#/simuler-retraite/consentements?service=NIVEAU_2');
  await expect(accord).toHaveCount(2);
  // all() takes the boxes present at that moment and does not wait for more, so the count of two
  // has to be awaited first.
  for (const un of await accord.all()) await un.check();
  await page.goBack();
  await expect(accord).toHaveCount(1);
  await expect(accord).not.toBeChecked();
});

it('without the employer there is no simulator', async ({ page, demo }) => {
  // Both ways of reading the employer fail, and nothing repairs them during the test. The address
  // of the simulator must then end on the dashboard, with a message that OK puts away for good.
  await demo.fault({ path: '/api/(entreprise/501|individu/entreprises)', status: 500 });
  await logInTo(page, '/simuler-retraite');
  await expect(page).toHaveURL(/#\/dashboard/);
  await button(page, 'OK').click();
  await expect(page.getByText('Une erreur est survenue')).toBeHidden();
});

test('the offers of the partners open where the saver agreed to go', async ({ page, demo }) => {
  await logIn(page);
  await ouvrirOutil(page, 'Offres de nos partenaires');
  await expect(page.getByRole('img', { name: 'Voir le crédit de Zelb' })).toBeVisible();
  await expectReadable(page);
  await page.getByRole('link', { name: 'Voir le crédit de Zelb' }).click();
  await button(page, 'Simuler un crédit').click();
  await expectReadable(page);
  // The offer opens in a window of its own; waiting for that event is the whole check, and nothing
  // is read in the window.
  const popup = page.waitForEvent('popup');
  await page.getByRole('dialog').getByRole('button', { name: 'Simuler mon crédit' }).click();
  await popup;

  await page.goto('/#/mes-outils/offres-partenaires/valdoren');
  await button(page, 'Demander à adhérer').click();
  const suite = button(page, 'Accepter et continuer');
  const accord = page.getByRole('checkbox');
  await expect(suite).toBeDisabled();
  await demo.fault({ path: 'consentementAdi', status: 500, once: true });
  // click(), and not check(): check() fails if the box does not end up ticked, and here the
  // refused request has to leave it unticked. Once the fault is spent, check() serves again below.
  await accord.click();
  await expect(page.getByRole('alert')).toContainText("nous ne savons pas si c'est enregistré");
  await expect(accord).not.toBeChecked();
  await expect(suite).toBeDisabled();
  await accord.check();
  await expect(suite).toBeEnabled();
  await expectReadable(page);

  // A status of 200 with an empty body tells of success but gives nowhere to go, so it has to be
  // shown as a failure to open.
  await demo.fault({ path: 'valdoren/signOn', status: 200, body: '', once: true });
  await suite.click();
  await expect(page.getByRole('alert')).toContainText("ne s'est pas ouvert");
  // The delay leaves two seconds to give up while the sign-on is still under way.
  await demo.fault({ path: 'valdoren/signOn', delay: 2000, once: true });
  await suite.click();
  // The way that is given up leads nowhere.
  const adresse = page.waitForResponse(/valdoren\/signOn/);
  await button(page, 'Abandonner').click();
  // Once the late answer is in, the saver must still be on the offer: the button that asks to join
  // is clicked next, and would not be there had the answer opened the partner's page.
  await adresse;
  await button(page, 'Demander à adhérer').click();
  await accord.check();
  await suite.click();
  await expect(page.getByRole('heading', { name: 'Votre adhésion' })).toBeVisible();
  // Back from the partner must show the offer itself, without the dialog that the saver had gone
  // through.
  await page.goBack();
  await expect(button(page, 'Demander à adhérer')).toBeVisible();
  await expect(page.getByRole('dialog')).toBeHidden();
});

/** Up to the button that subscribes. */
async function preparerAbonnement(page: Page) {
  // Goes through the consents and ticks the terms of sale, then stops: nothing is ordered yet, and
  // the button found by souscrire can be pressed. The caller sets any fault on the order or the
  // bill after this, so that the steps before it run undisturbed.
  await logInTo(page, '/simuler-retraite', '80123456');
  await button(page, "M'abonner à l'analyse").click();
  await page.getByRole('checkbox', { name: "conditions d'utilisation" }).check();
  await page.getByRole('checkbox', { name: 'analyser ma retraite' }).check();
  // The second click falls while the first is being dealt with. The terms of sale must still be
  // the page that comes next, as the box ticked below is there.
  await button(page, 'Continuer').dblclick();
  await page.getByRole('checkbox', { name: 'conditions de vente' }).check();
}
/**
 * Gives the locator and clicks nothing, so that callers can click, double click, or check that it
 * is disabled.
 */
const souscrire = (page: Page) => button(page, "M'abonner et payer");

it('the account that an analysis debits is asked for, and confirmed, without a word of payments', async ({
  page,
  demo,
}) => {
  const compte = { id: '1', iban: 'FR7630006000011234567890189', codeBic: 'AGRIFRPP', statut: 'Actif' };
  // The saver's one account is known for the flux "VIR". Before the analysis can debit it, the
  // page has to ask for it and have an authorisation signed.
  await demo.putSaver('80123456', { individu: { ibanDto: [{ ...compte, flux: 'VIR' }] } });
  await logInTo(page, '/simuler-retraite/abonnement-er', '80123456');
  await page.getByRole('checkbox', { name: "conditions d'utilisation" }).check();
  await page.getByRole('checkbox', { name: 'analyser ma retraite' }).check();
  await button(page, 'Continuer').click();
  await button(page, 'Utiliser ce compte').click();
  const dialog = page.getByRole('dialog');
  await expect(dialog).toContainText('Être prélevé sur ce compte');
  // The same kind of dialog may speak of paying in; here the account pays for an analysis, and
  // that word would mislead the saver.
  await expect(dialog).not.toContainText('versements');
  await button(page, 'Confirmer').click();
  await page.getByLabel("J'autorise").check();
  await button(page, 'Signer').click();
  await expect(dialog).toContainText('Compte prélevé pour cette analyse');
});

test('an analysis that the saver pays is ordered and billed once, whatever fails behind it', async ({ page, demo }) => {
  // The order page is asked for directly, but the agreements come first: the saver is sent to
  // them, and after Continuer comes back to the order as step 2 of 2.
  await logInTo(page, '/simuler-retraite/abonnement-er', '80123456');
  await expect(page).toHaveURL(/consentements/);
  await expect(page.getByRole('img', { name: 'Étape 1 sur 2' })).toBeVisible();
  await expectReadable(page);
  await page.getByRole('checkbox', { name: "conditions d'utilisation" }).check();
  await page.getByRole('checkbox', { name: 'analyser ma retraite' }).check();
  await button(page, 'Continuer').click();
  await expect(page.getByRole('img', { name: 'Étape 2 sur 2' })).toBeVisible();
  await page.goBack();
  // Back on step 1, both boxes have to be unticked again. Waiting for two of them also makes sure
  // that all() on the next line finds both.
  await expect(page.getByRole('checkbox', { checked: false })).toHaveCount(2);
  for (const accord of await page.getByRole('checkbox').all()) await accord.check();
  await button(page, 'Continuer').click();
  await expect(page.getByRole('listitem').filter({ hasText: 'Prélevé sur votre compte' })).toContainText('29,00');
  await expect(button(page, /^Voir l'autorisation.*pour cette analyse$/)).toBeVisible();
  await expect(souscrire(page)).toBeDisabled();
  await page.getByRole('checkbox').check();
  await expectReadable(page);

  await souscrire(page).click();
  await expect(page.getByRole('dialog')).toContainText('29,00 € par an, prélevés sur le compte qui finit par 0189');
  // A wrong code is answered inside the dialog, which stays open; confirmByCode then goes on in
  // it. This refused try must not count as an order or a bill.
  await page.getByLabel('Code envoyé').fill('000000');
  await page.getByRole('dialog').getByRole('button', { name: 'Confirmer' }).click();
  await expect(page.getByRole('dialog').getByRole('alert')).toBeVisible();
  // The subscription is recorded; then the way to the partner fails.
  await demo.fault({ path: '/api/sapiendo', status: 500, once: true });
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese-er/);
  await expect(page.getByText("Votre abonnement à l'analyse est pris")).toBeVisible();
  await expect(page.getByText(`L'analyse est payée jusqu'au ${enLettres(jour(365))}.`)).toBeVisible();
  // The order stands and only the opening failed. The saver must read that trying again costs
  // nothing, or may fear a second payment.
  await expect(page.getByRole('alert')).toContainText('sans rien payer de plus');
  await expectReadable(page);
  const popup = page.waitForEvent('popup', (opened) => !opened.isClosed());
  // This second try succeeds because the fault was set for one call. It opens what is paid for
  // already, so the count of bills below stays at one.
  await button(page, 'Ouvrir mon analyse').click();
  await expect((await popup).getByRole('heading', { name: 'Simulateur de retraite' })).toBeVisible();

  expect((await noms(demo)).filter((nom) => nom === 'facturation')).toHaveLength(1);
  await page.goto('/#/simuler-retraite');
  await expect(page.getByText('Votre abonnement est en cours')).toBeVisible();
  // With a subscription running, the order page must not be offered again, not even by its
  // address: the saver ends on the simulator.
  await page.goto('/#/simuler-retraite/abonnement-er');
  await expect(page).toHaveURL(/simuler-retraite$/);
});

test('an analysis whose bill is refused is not told as paid', async ({ page, demo }) => {
  await preparerAbonnement(page);
  await souscrire(page).click();
  // Set once the code has been asked for, as the bill is sent after the code is confirmed. The
  // order itself goes through; the bill alone is refused.
  await demo.fault({ path: 'facturation', status: 422, once: true });
  await confirmByCode(page, demo);
  // The message about the refusal is awaited first. Only then does the absence of "L'analyse est
  // payée" tell something about the finished page.
  await expect(page.getByText("Le prélèvement n'a pas été accepté")).toBeVisible();
  await expect(page.getByText("L'analyse est payée")).toBeHidden();
});

test('a subscription whose tab closed before the bill is billed on the next visit, once', async ({
  page,
  demo,
  context,
}) => {
  await preparerAbonnement(page);
  await reloadAndStay(page);
  // Reloading clears the tick on the terms of sale, but keeps the saver on the order page: the
  // agreements of the step before are not asked for again.
  await page.getByRole('checkbox').check();
  await souscrire(page).dblclick();
  // The tab closes while the order is held back.
  await demo.fault({ path: 'abonnement$', method: 'PUT', delay: 60_000, once: true });
  await confirmByCode(page, demo);
  // The tab may close only after the order has left it, otherwise there would be nothing to bill
  // later. Looking every 20 ms keeps the time between sending and closing short.
  await expect.poll(() => noms(demo), { intervals: [20] }).toContain('abonnement');
  await page.close();
  await demo.repair();

  // A refused bill does not keep the saver out, and stays due.
  await demo.fault({ path: 'facturation', status: 422, once: true });
  const autre = await context.newPage();
  await logIn(autre, '80123456');
  await autre.goto('/#/simuler-retraite');
  // The order may be recorded only now.
  await expect(async () => {
    await autre.reload();
    await expect(autre.getByRole('alert')).toContainText("n'a pas été accepté", { timeout: 3_000 });
  }).toPass();
  await expectReadable(autre);
  const popup = autre.waitForEvent('popup');
  await button(autre, 'Ouvrir mon analyse').dblclick();
  await (await popup).getByRole('heading', { name: 'Simulateur de retraite' }).waitFor();
  // Then it is recorded, and its answer is lost.
  await demo.fault({ path: 'facturation', done: true, status: 502, once: true });
  await autre.reload();
  await expect(autre.getByText("vous ne paierez qu'une fois")).toBeVisible();
  await autre.reload();
  await expect(button(autre, 'Ouvrir mon analyse')).toBeVisible();
  await expect(autre.getByRole('alert')).toHaveCount(0);
  // Three calls are expected: the one refused with 422, the one whose answer was lost, and the one
  // sent on the reload after it. The backend must still hold a single bill, which is read from the
  // demo's own record below, as counting calls could not show it.
  await expect.poll(async () => (await noms(demo)).filter((nom) => nom === 'facturation').length).toBe(3);
  const { factures } = await (await autre.request.get('/demo/savers/80123456')).json();
  expect(factures).toHaveLength(1);
  const envoyes = await noms(demo);
  expect(envoyes.filter((nom) => nom === 'abonnement')).toHaveLength(1);
});

// Tabs of one context share cookies and storage, so the second tab can know what the first has
// begun.
test('two tabs that asked for their codes subscribe once, and are billed once', async ({ page, demo, context }) => {
  await preparerAbonnement(page);
  const autre = await context.newPage();
  await logIn(autre, '80123456');
  await autre.goto('/#/simuler-retraite/abonnement-er');
  // One box is enough here: the consents given in the first tab hold for the second, which goes
  // straight to the terms of sale.
  await autre.getByRole('checkbox').check();
  // Both tabs reach the request for a code before either confirms, so neither can learn from its
  // page that the other has ordered.
  for (const onglet of [page, autre]) {
    await souscrire(onglet).click();
    await onglet.getByLabel('Code envoyé').waitFor();
  }
  // Confirmed in the reverse order, so the tab that opened last orders first. The other has to
  // find that the subscription exists, and end on the same summary without a second order or bill.
  for (const onglet of [autre, page]) {
    await confirmByCode(onglet, demo);
    await expect(onglet).toHaveURL(/synthese-er/);
  }
  const envoyes = await noms(demo);
  expect(envoyes.filter((nom) => nom === 'abonnement')).toHaveLength(1);
  expect(envoyes.filter((nom) => nom === 'facturation')).toHaveLength(1);

  // Once it is ordered, Back must not bring the order page up again.
  await page.goBack();
  await expect(page).not.toHaveURL(/abonnement-er/);
});

test('an order that failed on one device and was made on another is billed once', async ({ page, demo, browser }) => {
  await preparerAbonnement(page);
  await souscrire(page).click();
  // The connection is cut before the order is carried out, and stays so until repair. The page can
  // not know this from a lost answer, so it says that it does not see the order, and offers to
  // look again.
  await demo.fault({ path: 'abonnement$', method: 'PUT', cut: 'before' });
  await confirmByCode(page, demo);
  await expect(page.getByText('Nous ne la voyons pas')).toBeVisible();
  await demo.repair();

  // A new context shares no cookies or storage with the first, unlike a second tab: it stands for
  // another device, and what the two know of each other has to come from the backend.
  const autre = await (await browser.newContext()).newPage();
  await logIn(autre, '80123456');
  await autre.goto('/#/simuler-retraite/abonnement-er');
  await autre.getByRole('checkbox').check();
  await souscrire(autre).click();
  await confirmByCode(autre, demo);
  await expect(autre).toHaveURL(/synthese-er/);

  // The first device now finds a subscription that it did not order itself. It has to show it as
  // recorded without billing it, since the other device has done so: one bill in the record, not
  // two.
  await button(page, 'Vérifier encore').click();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Votre demande est enregistrée');
  await expect(button(page, 'Ouvrir mon analyse')).toBeVisible();
  await expect(page.getByRole('alert')).toHaveCount(0);
  const { factures } = await (await page.request.get('/demo/savers/80123456')).json();
  expect(factures).toHaveLength(1);
});

test('an answer that comes late moves nobody out of a payment', async ({ page, demo }) => {
  await logInTo(page, '/simuler-retraite/consentements?service=NIVEAU_2', '80123456');
  await page.getByRole('checkbox', { name: "conditions d'utilisation" }).check();
  await page.getByRole('checkbox', { name: 'analyser ma retraite' }).check();
  // The consent is recorded at once but its answer is held back, long enough for the saver to
  // leave for another page.
  await demo.fault({ path: 'onsentements/update', done: true, delay: 20_000 });
  await button(page, 'Continuer').click();
  await expect(page.getByRole('checkbox').first()).toBeDisabled();
  // The request must have arrived before the saver moves on; otherwise the test could pass without
  // any late answer.
  await expect.poll(() => noms(demo)).toContain('update');
  await page.goto('/#/versement');
  const question = page.getByRole('heading', { level: 1 });
  await expect(question).toBeVisible();
  // Listening begins before the fault is lifted, so that the answer can not slip by unseen.
  const answer = page.waitForResponse(/onsentements\/update/);
  await demo.repair();
  await answer;
  // Leaves time for whatever the late answer sets off. Without this pause the address would be
  // checked at once, and would match even if a move to the simulator came just after.
  await page.waitForLoadState('networkidle');
  await expect(page).toHaveURL(/#\/versement/);
});

/**
 * URLSearchParams encodes the values, so signs with a meaning of their own in a query survive: the
 * "+" of the token is written "%2B", as a bare one would be read as a space.
 */
const lienVers = (returnUrl: string) =>
  `/#/simuler-retraite/upgrade?${new URLSearchParams({ service: 'VERIF', returnUrl, token: 'a+b/' })}`;
/**
 * The return address has a query of its own, with "&" and a name without value. It must come
 * through the link as one value, not be split into parameters of the link.
 */
const LIEN = lienVers('https://sapiendo.example/suite?a=1&b');

const accepterConditions = (page: Page) => page.getByLabel("J'accepte les conditions de vente").check();

test('a price that has changed is told before anything is ordered or paid', async ({ page, demo }) => {
  // Changes both prices in the backend while a page is open. That page still shows the old ones,
  // so the difference has to be found when the saver confirms.
  const vendre = (analyse: number, verification: number) =>
    demo.putSaver('80123456', {
      abonnements: [
        { nomProduit: 'ABONNEMENT-BRI-ANALYSE', prestation: { montantAbonnement: analyse } },
        { nomProduit: 'ABONNEMENT-BRI-VERIFICATION', prestation: { montantAbonnement: verification } },
      ],
    });
  await preparerAbonnement(page);
  await souscrire(page).click();
  await page.getByLabel('Code envoyé').waitFor();
  // The code was asked for at 29 euros; before it is given, the price becomes 129. A valid code
  // must then order nothing, and the alert has to name both prices.
  await vendre(129, 49.5);
  await confirmByCode(page, demo);
  // \s also matches the no-break spaces that stand before the euro sign in French amounts.
  await expect(page.getByRole('alert')).toContainText(/129,00\s€ au lieu de 29,00\s€/);
  expect(await noms(demo)).not.toContain('abonnement');

  await page.goto(LIEN);
  await button(page, 'Continuer').click();
  await accepterConditions(page);
  await expect(button(page, 'Payer 49,50 €')).toBeEnabled();
  await vendre(129, 149.5);
  // The button still bears the old price when it is pressed. The page must answer with the new one
  // and send no bill, then carry the new price on the button.
  await button(page, 'Payer 49,50 €').click();
  await expect(page.getByRole('alert')).toContainText(/149,50\s€ au lieu de 49,50\s€/);
  // The terms are agreed to for one price.
  await expect(button(page, 'Payer 149,50 €')).toBeDisabled();
  await accepterConditions(page);
  await expect(button(page, 'Payer 149,50 €')).toBeEnabled();
  expect(await noms(demo)).not.toContain('facturation');
});

test('a link to a verification passes through a new login, and opens once', async ({ page, demo }) => {
  await demo.putSaver(LOGIN, { individu: { priseEnChargeNiv3: 'ENTREPRISE' } });
  await logIn(page);
  // Going from one hash to another would keep the document loaded. The blank page in between makes
  // the link load the site from the start, as a link opened from elsewhere does, and the login has
  // to be passed with the link kept.
  await page.goto('about:blank');
  await page.goto(LIEN);
  await page.getByLabel('Identifiant').waitFor();
  await logInAs(page, demo);
  await expect(page).toHaveURL(/simuler-retraite\/upgrade/);
  const commencer = button(page, 'Commencer ma vérification');
  await expect(commencer).toBeEnabled();
  await expectReadable(page);

  await demo.fault({ path: 'simulateur/upgrade', status: 500, once: true });
  await commencer.click();
  await expect(page.getByRole('alert')).toContainText("ne s'est pas ouvert");
  const popup = page.waitForEvent('popup', (opened) => !opened.isClosed());
  // The first try was spent on the fault; this one must succeed, and its second click send
  // nothing.
  await commencer.dblclick();
  await expect((await popup).getByText('en cours de vérification')).toBeVisible();
  await expect(page).toHaveURL(/simuler-retraite$/);
  // Skips the failed call, takes the second, and collects the rest, which must be empty: two calls
  // in all, one for each try.
  const [, envoi, ...autres] = await envois(demo);
  expect(autres).toHaveLength(0);
  expect(envoi.body).toMatchObject({
    service: 'VERIF',
    returnUrl: 'https://sapiendo.example/suite?a=1&b',
    token: 'a+b/',
    produit: 'EVT-BRI-VERIFICATION',
    niveau: 1,
    serviceRequested: 'NIVEAU_3',
  });
  // The sum is worked out elsewhere from the saver's data; what matters here is that a real amount
  // is sent, and not zero.
  expect((envoi.body as { renteCapital: number }).renteCapital).toBeGreaterThan(0);
});

it('why an advisor can not go on to the partner leads to no box', async ({ page }) => {
  await logInFor(page, '80123456');
  // Both pages can be reached by an advisor who is logged in for a saver, but must not send
  // anything. The reason is text alone: a button in it would lead to a box that changes nothing
  // for an advisor.
  for (const adresse of ['/#/simuler-retraite/consentements?service=NIVEAU_2', '/#/simuler-retraite/optimisation-er']) {
    await page.goto(adresse);
    await expect(page.getByRole('checkbox').first()).toBeEnabled();
    await expect(page.locator('#raison')).toHaveText("Seul l'épargnant peut envoyer cette demande.");
    await expect(page.locator('#raison button')).toHaveCount(0);
  }
});

it('a link to a verification that leads back to an unknown site sends nothing', async ({ page, demo }) => {
  await logIn(page, '80123456');
  // The first address has the known host, but http in place of https. In the second, what stands
  // before the "@" is mere user information, and the host is the one after it. A check that just
  // looked for the known name in the text would accept both.
  for (const elsewhere of ['http://sapiendo.example/', 'https://sapiendo.example@elsewhere.example/']) {
    await page.goto(lienVers(elsewhere));
    await expect(page.getByText("Ce lien n'est pas valide")).toBeVisible();
    await expect(page.getByRole('button', { name: 'Continuer' })).toBeHidden();
  }
  expect(await envois(demo)).toEqual([]);
});

test('a verification is paid by card, and only the subscription says whether it is', async ({ page, demo }) => {
  await logIn(page, '80123456');
  await page.goto(LIEN);
  await button(page, 'Continuer').click();
  const payer = button(page, /Payer 49,50/);
  await expect(payer).toBeVisible();
  await expectReadable(page);
  await reloadAndStay(page);
  // A reload forgets that the terms were accepted, so the button is disabled until the box is
  // ticked again.
  await expect(payer).toBeDisabled();
  await accepterConditions(page);

  // Back from the gateway, then no answer of the bank: the same payment goes on.
  await payer.dblclick();
  // The amount stands on the page of the bank: the double click has led there, and the browser's
  // Back then leaves it without paying or refusing.
  await expect(page.getByText('Montant : 49,50 €')).toBeVisible();
  await page.goBack();
  await expect(page.getByText("n'a pas encore confirmé")).toBeVisible();
  await button(page, 'Reprendre le paiement').click();
  await button(page, 'Aucune réponse').click();
  await expect(page.getByText("n'a pas encore confirmé")).toBeVisible();
  await expectReadable(page);
  // The query is needed here, and noms drops it. A double click, a Back and a resumed payment must
  // have made one bill, marked as paid by card.
  const factures = (await envois(demo)).filter(({ url }) => url.includes('facturation'));
  expect(factures.map(({ url }) => url.split('?')[1])).toEqual(['typeFacturation=CB']);
});

test('a refused card pays again, and the verification begins', async ({ page, demo }) => {
  await logIn(page, '80123456');
  await page.goto(LIEN);
  await button(page, 'Continuer').click();
  const payer = button(page, /Payer 49,50/);
  await accepterConditions(page);
  await payer.click();
  await button(page, 'Carte refusée').click();
  // In sight on a small phone: before all else.
  await expect(page.locator('main')).toContainText(/votre carte n'est pas débitée.*Prix de la vérification/);
  await accepterConditions(page);
  await payer.click();
  await button(page, 'Payer').click();
  await expect(page.getByText('Votre vérification est payée')).toBeVisible();
  await expectReadable(page);
  // Each try by card has a bill of its own: one for the refused card, one for the card that paid.
  expect((await noms(demo)).filter((nom) => nom === 'facturation')).toHaveLength(2);
  await page.getByRole('link', { name: 'Commencer ma vérification' }).click();
  const popup = page.waitForEvent('popup');
  await button(page, 'Commencer ma vérification').click();
  await expect((await popup).getByText('en cours de vérification')).toBeVisible();
});

test('two tabs pay the same verification, whose card is debited once', async ({ page, demo, context }) => {
  const autre = await context.newPage();
  for (const onglet of [page, autre]) {
    await logIn(onglet, '80123456');
    await onglet.goto(LIEN);
    await button(onglet, 'Continuer').click();
    // The second tab accepts no terms: it resumes the payment that the first one began, and the
    // first had accepted them.
    if (onglet === page) await accepterConditions(page);
    // What the first one has begun is not offered as if it were new.
    await button(onglet, onglet === page ? /Payer 49,50/ : 'Reprendre le paiement').click();
    await expect(onglet.getByText('Montant : 49,50 €')).toBeVisible();
  }
  // Both tabs stand on the page of the bank, for the same bill.
  expect((await noms(demo)).filter((nom) => nom === 'facturation')).toHaveLength(1);
  await button(autre, 'Carte refusée').click();
  await accepterConditions(autre);
  // The refusal closed the first bill, so this tab begins a second one, which brings the total
  // checked at the end to two.
  await button(autre, /Payer 49,50/).click();
  await expect(autre.getByText('Montant : 49,50 €')).toBeVisible();

  // The first tab still shows the refused payment.
  await page.goBack();
  // Either button will do: the first tab may still offer to resume the payment, or have learnt of
  // the refusal and show the price. Both must lead to the second bill and not make a third.
  await button(page, /paiement$|Payer 49,50/).click();
  await button(page, 'Payer').click();
  await expect(page.getByText('Votre vérification est payée')).toBeVisible();
  // The bank's page that is still open there debits nothing more.
  await button(autre, 'Payer').click();
  // The bank sends this tab back as canceled, yet the page says that the verification is paid: it
  // goes by the subscription and not by the address.
  await expect(autre).toHaveURL(/status=canceled$/);
  await expect(autre.getByText('Votre vérification est payée')).toBeVisible();
  expect((await noms(demo)).filter((nom) => nom === 'facturation')).toHaveLength(2);
});

test('back from the bank, what became of the card is told whatever fails, and no price goes to it unseen', async ({
  page,
  demo,
}) => {
  const vendre = (montantAbonnement: number) =>
    demo.putSaver('80123456', {
      abonnements: [{ nomProduit: 'ABONNEMENT-BRI-VERIFICATION', prestation: { montantAbonnement } }],
    });
  await logIn(page, '80123456');
  await page.goto(LIEN);
  await button(page, 'Continuer').click();
  await accepterConditions(page);
  await button(page, 'Payer 49,50 €').click();
  await expect(page.getByText('Montant : 49,50 €')).toBeVisible();
  // The pattern covers the employer, the subscriptions and the consents, so nothing is left from
  // which the state of the payment could be read on return.
  await demo.fault({ path: 'api/(entreprise|individu/abonnements|individuConsentements)', status: 500 });
  await button(page, 'Aucune réponse').click();
  await expect(page.getByText("Nous n'avons pas pu lire l'état de votre paiement")).toBeVisible();
  await expectReadable(page);
  // Looking again still fails. The message about a payment page that did not open would be wrong
  // here, as the saver asked for the state and not to pay.
  await button(page, "Voir si c'est payé").click();
  await expect(page.getByText("la page de paiement ne s'est pas ouverte")).toBeHidden();
  await demo.repair();
  await button(page, "Voir si c'est payé").click();
  await expect(page.getByText("n'a pas encore confirmé")).toBeVisible();

  // The price changes while a payment is pending. Resuming must stop at the new price and have it
  // accepted, before the bank shows 149,50 in place of 49,50.
  await vendre(149.5);
  await button(page, 'Reprendre le paiement').click();
  await expect(page.getByRole('alert')).toContainText(/149,50\s€ au lieu de 49,50\s€. Si vous avez déjà payé/);
  await accepterConditions(page);
  await button(page, 'Payer 149,50 €').click();
  await expect(page.getByText('Montant : 149,50 €')).toBeVisible();
  await button(page, 'Payer').click();
  await expect(page.getByText('Votre vérification est payée')).toBeVisible();
  // The listed price drops to 59 after the payment of 149,50. The page must go on telling the
  // amount that was debited, not the one now on sale.
  await demo.putSaver('80123456', {
    abonnements: [{ nomProduit: 'ABONNEMENT-BRI-VERIFICATION', statut: true, prestation: { montantAbonnement: 59 } }],
  });
  await page.reload();
  await expect(page.getByRole('status')).toContainText(/149,50\s€ sont débités/);

  // Once its period is over, another one has a bill of its own.
  const fini = { statut: false, libelleStatut: 'DESABONNE', dateFinPeriode: minuit(jour(-1)) } as const;
  // The period ended yesterday, so the verification is on sale again. The earlier payment must not
  // count for it: the bank is to show 59, the current price.
  await demo.putSaver('80123456', {
    abonnements: [{ nomProduit: 'ABONNEMENT-BRI-VERIFICATION', ...fini, prestation: { montantAbonnement: 59 } }],
  });
  await logIn(page, '80123456');
  await page.goto(LIEN);
  await button(page, 'Continuer').click();
  await accepterConditions(page);
  await button(page, 'Payer 59,00 €').click();
  await expect(page.getByText('Montant : 59,00 €')).toBeVisible();
});

test('who goes back from the payment of a verification, and loads the page anew, goes on from there', async ({
  page,
}) => {
  await logIn(page, '80123456');
  await page.goto(LIEN);
  await button(page, 'Continuer').click();
  await expect(button(page, /Payer 49,50/)).toBeVisible();
  // The link of the page is used, not the browser's Back, and then the page is reloaded: what the
  // verification needs from its link has to outlast both.
  await page.getByRole('link', { name: 'Retour' }).click();
  await expect(button(page, 'Continuer')).toBeVisible();
  await page.reload();
  await button(page, 'Continuer').click();
  await expect(button(page, /Payer 49,50/)).toBeVisible();
});

it('after the bank a card is asked after, whatever can be read or is still offered, also from a new link', async ({
  page,
  demo,
}) => {
  const vendre = (prestation?: { montantAbonnement: number }) =>
    demo.putSaver('80123456', { abonnements: [{ nomProduit: 'ABONNEMENT-BRI-VERIFICATION', prestation }] });
  const inconnu = page.getByText("n'a pas encore confirmé");
  // Without an argument the product is listed without a price. The employer can not be read
  // either, so the page has little to go by and must still ask after the card, without offering to
  // resume a payment.
  await vendre();
  await demo.fault({ path: 'api/entreprise', status: 500 });
  await logInTo(page, '/simuler-retraite/optimisation-er?status=success', '80123456');
  await expect(inconnu).toBeVisible();
  await expect(button(page, 'Reprendre le paiement')).toHaveCount(0);
  // The end sign limits this fault to the saver's own record and spares the longer paths under it.
  // With the saver unreadable, a warning against paying twice is what remains to be said.
  await demo.fault({ path: '/api/individu$', status: 503 });
  await page.reload();
  await expect(page.getByRole('alert')).toContainText('ne payez pas une seconde fois');
  await demo.repair();
  await button(page, 'Réessayer').click();
  await expect(inconnu).toBeVisible();
  // An answer that is the same again is seen to come.
  const lecture = await retenir(page, /individu\/abonnements/);
  await button(page, "Voir si c'est payé").click();
  await expect(inconnu).toBeHidden();
  lecture.passer();
  await expect(inconnu).toBeVisible();
  await vendre({ montantAbonnement: 49.5 });
  // A new link must not start a new payment while the old one is unsettled: Continuer leads back
  // to the question of what became of it.
  await page.goto(LIEN);
  await button(page, 'Continuer').click();
  await expect(inconnu).toBeVisible();
});

it('an address that says paid proves nothing', async ({ page }) => {
  // The address claims success, but no payment was made in this test. The subscription says
  // nothing of one, so the page may say no more than that the bank has not confirmed.
  await logInTo(page, '/simuler-retraite/optimisation-er?status=success', '80123456');
  await expect(page.getByText("n'a pas encore confirmé")).toBeVisible();
  await expect(page.getByText('Votre vérification est payée')).toBeHidden();
  // The price is not known any more: it is seen before the card.
  await button(page, 'Reprendre le paiement').click();
  await expect(button(page, /Payer 49,50/)).toBeVisible();
  await page.getByRole('link', { name: 'Retour' }).click();
  await expect(button(page, 'Estimer ma retraite')).toBeVisible();
});

it('who has nothing to pay, as the employer does, reads how the verification begins', async ({ page, demo }) => {
  // The employer takes the verification on itself, so the page treats it as paid, though no card
  // was used, and says who pays.
  await demo.putSaver('80123456', { individu: { priseEnChargeNiv3: 'ENTREPRISE' } });
  await logInTo(page, '/simuler-retraite/optimisation-er', '80123456');
  await expect(page.getByRole('heading', { name: 'Votre vérification est payée' })).toBeVisible();
  await expect(page.getByRole('status')).toContainText('Votre entreprise paie cette vérification');
  // The page was opened without the return address and the token that a link from the partner
  // carries, so the saver is told to open the verification from the analysis again.
  await expect(page.getByText('ouvrez à nouveau la vérification depuis votre analyse')).toBeVisible();
});

it('whether the employer opens offers is asked again, not guessed', async ({ page, demo }) => {
  await logIn(page);
  await demo.fault({ path: '/api/entreprise/501', status: 500 });
  await page.goto('/#/mes-outils/offres-partenaires');
  // The goto may use what the login has read already; the reload makes the page ask for the
  // employer again and meet the fault.
  await page.reload();
  await expect(page.getByRole('alert')).toBeVisible();
  // An employer that can not be read is not one that refuses. Saying that it offers nothing would
  // turn a passing failure into a wrong answer.
  await expect(page.getByText('ne propose pas')).toBeHidden();
  await demo.repair();
  await button(page, 'Réessayer').click();
  await expect(page.getByRole('link', { name: 'Voir le crédit de Zelb' })).toBeVisible();
});

test('the calculators open in windows of their own', async ({ page }) => {
  await logInTo(page, '/mes-outils');
  await expect(page).toHaveURL(/dashboard/);
  await ouvrirOutil(page, 'Faire un calcul');
  // Given a list, toHaveText checks the number of headings and their order as well as their words.
  await expect(page.getByRole('heading', { level: 2 })).toHaveText([
    'Ma retraite',
    'Me constituer un capital',
    'Emprunter',
    'Recevoir une rente',
  ]);
  await expectReadable(page);
  // The first section is left out, since it opens another simulator from a button and is looked at
  // after the loop.
  for (const titre of ['Me constituer un capital', 'Emprunter', 'Recevoir une rente']) {
    const popup = page.waitForEvent('popup');
    const carte = page.locator('section').filter({ has: page.getByRole('heading', { name: titre }) });
    await carte.getByRole('link').click();
    const calculette = await popup;
    await expect(calculette.getByRole('heading', { name: titre })).toBeVisible();
    // The new window knows neither the tab that opened it nor the address it came from.
    expect(await calculette.evaluate(() => [window.opener, document.referrer])).toEqual([null, '']);
  }
  const kiv = page.waitForEvent('popup');
  await button(page, 'Ouvrir le simulateur').click();
  // The host need not answer during the test. An attempt to go there is enough, so the browser's
  // own error page counts as well; polling passes over the blank address that a new window may
  // begin with.
  await expect.poll(async () => (await kiv).url()).toMatch(/^https:\/\/kiv\.example|chrome-error/);
});

test('advice on a plan ends once the saver confirms it, also when the answer is lost', async ({ page, demo }) => {
  await logIn(page, '46813579');
  await ouvrirOutil(page, 'Choisir mes placements');
  const arreter = button(page, 'Arrêter le conseil');
  const dialog = page.getByRole('dialog');
  await expect(arreter).toHaveCount(1);
  await expectReadable(page);
  await reloadAndStay(page);
  // A function and not a number, so that each call counts the DELETE requests received up to then.
  const arrets = async () => (await demo.requests()).filter(({ method }) => method === 'DELETE').length;

  await arreter.click();
  await expect(dialog).toContainText("rien n'est vendu");
  // Leaving the dialog must send nothing: the count is still zero.
  await dialog.getByRole('button', { name: 'Retour' }).click();
  await expect(dialog).toBeHidden();
  expect(await arrets()).toBe(0);

  await demo.fault({ path: 'desabonnementDivEp', status: 500, once: true });
  await arreter.click();
  // Inside the dialog, as the button that opened it bears the same name.
  await dialog.getByRole('button', { name: 'Arrêter le conseil' }).click();
  await expect(page.getByRole('alert')).toContainText('Nous ne savons pas');

  // The backend carries out the request and the connection drops before the answer. Unlike after
  // the 500 above, the page has to find out that the advice has ended and say so.
  await demo.fault({ path: 'desabonnementDivEp', cut: 'after', once: true });
  await arreter.click();
  await dialog.getByRole('button', { name: 'Arrêter le conseil' }).dblclick();
  await expect(page.getByRole('status')).toContainText('est arrêté');
  await expect(arreter).toBeHidden();
  await expectReadable(page);
  // After the reload nothing is left of what the page itself remembered, so the end of the advice
  // has to come from the backend.
  await reloadAndStay(page);
  await expect(page.getByText('Trois questions')).toBeVisible();
  await expect(arreter).toBeHidden();
  await page.goto('/#/divep');
  // With the old advice over, the plan can be chosen again and new advice begun.
  await page.getByRole('radio', { name: /^PER/ }).check();
  await expect(button(page, 'Commencer')).toBeVisible();
});
