import { avoir } from '../demo-backend/argent/portefeuille.ts';
import { jour } from '../demo-backend/commun/jours.ts';
import type { Plan } from '../demo-backend/commun/saver.ts';
import { racheter } from '../demo-backend/ordres/rachats.ts';
import { enregistrerVersement } from '../demo-backend/ordres/versements.ts';
import {
  expect,
  expectAccessible,
  it,
  logIn,
  logInAs,
  logInTo,
  logOut,
  openAgir,
  read,
  resterDansLAnnee,
  test,
} from './support.ts';
import { SAVERS } from '../demo-backend/savers/index.ts';
import { pee, perCol } from '../demo-backend/savers/plans.ts';

const CAMILLE = '12345678';
const LEO = '92345678';
/** Holds savings and retirement contracts. */
const LUCIE = '80123456';

test('the home screen says what is there, where, and when it is free', async ({ page, demo }) => {
  await resterDansLAnnee(demo);
  await logIn(page);
  await expect(page.getByText('Ajouté par votre entreprise à ce que vous placez')).toBeVisible();
  await expect(page.getByText('Votre entreprise peut encore ajouter')).toBeVisible();
  await expect.poll(() => read(page)).toContain('Votre épargne 51 446,57 €');
  await expect.poll(() => read(page)).toContain('Maintenant 15 314,95 €');
  await expect.poll(() => read(page)).toContain('À la retraite 26 756,15 €');
  await expect.poll(() => read(page)).toContain('Votre entreprise peut encore ajouter 577,92 €');
  await expect(page.locator('a[href="#/versement/abondement"]')).toHaveText('Voir ce que votre entreprise ajoute');
  await expectAccessible(page);
  const calls = (await demo.requests()).map(({ method, url }) => `${method} ${url}`);
  expect(calls).toContain('GET /api/salaries');
  expect(calls).toContain('GET /api/individu/abondement/501/details');
  const optimisation = (await demo.requests(/optimisationVersement/)).at(0);
  expect(optimisation?.body).toEqual({
    oav: 'VV',
    flagAbondementConsomme: true,
    niveau: 'Dispositif',
    cadre: 'NORMAL',
  });
});

test('a payment that is taken back leaves its top-up to be had, and the home says so at once', async ({
  page,
  demo,
}) => {
  await resterDansLAnnee(demo);
  const saver = structuredClone(SAVERS[CAMILLE]);
  const instructions = [{ idDispositif: '9101', idFonds: '101', valeur: 200 }];
  enregistrerVersement(saver, { montant: 200, idEnt: '501', typeReglement: 'PRELEV', instructions }, false);
  await demo.putSaver(CAMILLE, saver);
  await logIn(page);
  await expect.poll(() => read(page)).toContain('Votre entreprise peut encore ajouter 424,41 €');
  await page.getByRole('button', { name: /^Versement/ }).click();
  await page.getByRole('button', { name: /^Annuler/ }).click();
  await page.getByRole('button', { name: "Oui, annuler l'opération" }).click();
  await expect.poll(() => read(page)).toContain('Votre entreprise peut encore ajouter 577,92 €');
});

test('with a phone held sideways a long dialog is read from its beginning', async ({ page }) => {
  await page.setViewportSize({ width: 667, height: 320 });
  await logInTo(page, '/dashboard/echeances');
  await page.getByRole('button', { name: /7\s525,07\s€/ }).click();
  const titre = page.getByRole('dialog').getByRole('heading', { name: 'Disponible le' });
  await expect(titre).toBeFocused();
  await expect(titre).toBeInViewport();
});

for (const [epargnant, lignes] of [
  [CAMILLE, 1],
  ['81234567', 0],
] as const) {
  it(`only who has locked money reads that some is: ${epargnant}`, async ({ page }) => {
    await logInTo(page, '/dashboard/echeances', epargnant);
    await expect(page.getByRole('button', { name: /Maintenant/ })).toBeVisible();
    await expect(page.getByText('Ce que vous placez est bloqué')).toHaveCount(lignes);
  });
}

it('the date of retirement is asked for only where it frees something', async ({ page, demo }) => {
  const epargne = pee('501', [{ idFonds: '101', nbParts: 40, echeance: '2098-01-01' }], { idDispositif: '8801' });
  const plans = [epargne, perCol('501', [avoir('101', 500, '2100-01-01')], { idDispositif: '8802' })];
  await demo.putSaver('81234567', { plans });
  await logInTo(page, '/dashboard/echeances', '81234567');
  const date = page.getByText('donnez-nous votre date de départ');
  await expect(page.getByText('permettent de retirer cet argent plus tôt')).toBeVisible();
  await expect(date).toHaveCount(0);
  await demo.putSaver('81234567', { individu: { flagRetraiteJustifiee: false } });
  await page.reload();
  await expect(date).toBeVisible();
  await demo.putSaver('81234567', { plans: [epargne] });
  await page.reload();
  await expect(page.getByText('permettent de retirer cet argent plus tôt')).toBeVisible();
  await expect(date).toHaveCount(0);
  // What is closed to withdrawals, no event frees.
  await demo.putSaver('81234567', { plans: [{ ...epargne, fondsSansRetrait: ['101'] }] });
  await page.reload();
  await expect(page.getByText('Ce que vous placez est bloqué')).toBeVisible();
  await expect(page.getByText('permettent de retirer cet argent plus tôt')).toHaveCount(0);
  await demo.putSaver('81234567', { plans, parametres: { ACTIVATION_MISE_EN_DISPO_PERCO: 'N' } });
  await page.reload();
  await expect(page.getByRole('button', { name: "Télécharger mon attestation d'épargne" })).toBeVisible();
  await expect(date).toHaveCount(0);
});

it('who can ask for no annuity online finds whom to call', async ({ page, demo }) => {
  await demo.putSaver('54321687', { parametres: { 'ACTIVATION-RENTE-PER': 'N' } });
  await logInTo(page, '/dashboard/echeances', '54321687');
  for (const route of ['dashboard/echeances', 'profil/entreprises']) {
    await page.goto(`/#/${route}`);
    await expect
      .poll(() => read(page))
      .toMatch(/Vous demandez alors une rente.* votre contrat se demande par téléphone : 01/);
  }
  await demo.putSaver('54321687', { individu: { oppositionIndividu: 'Saisie' } });
  await logInTo(page, '/dashboard/echeances', '54321687');
  await expect(page.locator('main').getByText('vous ne pouvez pas le retirer pour le moment')).toBeVisible();
  await expect(page.locator('main').getByRole('link', { name: /^01/ })).toHaveCount(1);
});

it('money that is held back by an opposition is not said to arrive soon', async ({ page, demo }) => {
  await demo.putSaver(CAMILLE, { individu: { oppositionIndividu: 'Saisie' } });
  await logInTo(page, '/dashboard/echeances');
  const blocage = 'vous ne pouvez pas le retirer pour le moment';
  await expect(page.locator('main').getByText(blocage)).toBeVisible();
  await expect(page.getByText('permettent de retirer cet argent plus tôt')).toHaveCount(0);
  await expectAccessible(page);
  await page.getByRole('button', { name: /Bloqué pour le moment/ }).click();
  const dialog = page.getByRole('dialog');
  await expect(dialog).toContainText(blocage);
  await expect(dialog).not.toContainText('semaines après votre demande');
  await dialog.getByRole('button', { name: 'Fermer' }).click();
  await page.goto('/#/dispositif/PEE501');
  await expect(page.locator('main').getByText(blocage)).toBeVisible();
  await page.goto('/#/dashboard/echeances');

  await demo.putSaver(CAMILLE, { individu: { oppositionRachatAutorise: true } });
  await page.reload();
  await expect(page.getByText('permettent de retirer cet argent plus tôt')).toBeVisible();
  await expect(page.getByText(blocage)).toHaveCount(0);
});

it('the home tells where each order stands, and first what waits for the saver', async ({ page }) => {
  await logIn(page, '83456712');
  const lignes = page.locator('app-en-cours').getByRole('listitem');
  await expect(lignes).toHaveCount(4);
  const dire = async (n: number) => (await lignes.nth(n).innerText()).replace(/[\u00a0\u202f\s]+/g, ' ');
  expect(await dire(0)).toMatch(
    /^Retrait Achat de la résidence principale environ 2 500,00 € Attend vos justificatifs Demandé le \d.* \d+ Envoyer mes justificatifs : Retrait Achat de la résidence principale Demandé le \d.* \d+$/,
  );
  expect(await dire(1)).toMatch(
    /^Changement de fonds environ 500,00 € Demande acceptée Vente de vos parts au prix du \d.* Demandé le \d/,
  );
  await expectAccessible(page);
  await page.getByRole('button', { name: 'Voir les 4 autres demandes' }).click();
  await expect(lignes).toHaveCount(8);
  await expect(lignes.nth(3).getByRole('button')).toBeFocused();
  // By cheque, into a plan and into a contract.
  await expect(lignes.filter({ hasText: 'Nous attendons votre chèque' })).toHaveCount(2);
  await lignes.first().getByRole('link', { name: 'Envoyer mes justificatifs' }).click();
  await expect(page).toHaveURL(/upload\?reference=J-DS-1/);
});

test('what comes late moves nothing that is there; what could not come can be asked for again', async ({
  page,
  demo,
}) => {
  await demo.fault({ path: '/api/alertes\\?', delay: 60_000 });
  await demo.fault({ path: '/api/demandes', delay: 60_000, status: 500 });
  await demo.fault({ path: '/api/salaries', delay: 60_000 });
  await demo.putSaver(CAMILLE, {
    alertes: [
      {
        code: 'INFO',
        codeMaquetteAlerte: 'LIBRE',
        categorie: 'DASHBOARD_ALERTE',
        title: 'Compte bloqué',
        type: 'DANGER',
        body: '<p>Appelez-nous.</p>',
      },
    ],
  });
  await logIn(page);
  const plan = page.getByRole('link', { name: /Fonderie Morel/ });
  const dates = page.getByRole('link', { name: 'Voir toutes les dates' });
  await dates.waitFor();
  const places = async () => [await plan.boundingBox(), await dates.boundingBox()];
  const avant = await places();
  await demo.repair();
  await expect(page.getByText('Appelez-nous.')).toBeVisible();
  await expect(page.getByText("ne s'affiche pas")).toBeVisible();
  await expect(page.getByText('Ajouté par votre entreprise à ce que vous placez')).toBeVisible();
  expect(await places()).toEqual(avant);
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(page.getByText("ne s'affiche pas")).toBeHidden();
});

test('what is told late of the total moves no button under it', async ({ page, demo }) => {
  await demo.fault({ path: '/operations\\?.*statut', delay: 60_000, status: 500 });
  await logIn(page);
  const verser = page.getByRole('link', { name: 'Verser' }).first();
  await page.getByRole('link', { name: /Fonderie Morel/ }).waitFor();
  const avant = await verser.boundingBox();
  await demo.repair();
  await expect(page.getByText("Sans l'argent en cours de placement")).toBeVisible();
  expect(await verser.boundingBox()).toEqual(avant);
});

test('what is told late of a plan moves no other while that one is pressed', async ({ page, demo }) => {
  // All of it in sight: a browser keeps what is pressed in its place once the page has scrolled.
  await page.setViewportSize({ width: 1280, height: 1200 });
  await demo.fault({ path: '/operations\\?.*statut', delay: 60_000 });
  await logIn(page, '83456712');
  const contrat = page.getByRole('link', { name: 'Contrat de retraite' });
  await page.getByRole('link', { name: 'Voir toutes les dates' }).waitFor();
  await contrat.hover();
  const avant = await contrat.boundingBox();
  await page.mouse.down();
  await demo.repair();
  // Nothing tells that what has come waits.
  await page.waitForTimeout(1_000);
  expect(await contrat.boundingBox()).toEqual(avant);
  await page.mouse.up();
  await expect(page).toHaveURL(/dispositif/);
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Contrat de retraite');
});

it('one list that hangs does not hide what else is on its way', async ({ page, demo }) => {
  await demo.fault({ path: '/api/demandes', delay: 60_000 });
  await logIn(page, '83456712');
  const enCours = page.locator('app-en-cours');
  await expect(enCours).toContainText('Changement de fonds', { timeout: 15_000 });
  await expect(enCours).toContainText("Une partie de vos demandes ne s'affiche pas");
  await demo.repair();
  await expect(enCours).toContainText('Attend vos justificatifs');
  await expect(enCours).not.toContainText("ne s'affiche pas");
});

it('a regular withdrawal that nobody can count with hides nothing else; regular payments are found', async ({
  page,
  demo,
}) => {
  const [retrait] = SAVERS[LEO].rachatsProgrammes!;
  await demo.putSaver(LEO, { rachatsProgrammes: [{ ...retrait, dateProchaineExecution: 'inconnue' }] });
  await logIn(page, LEO);
  const enCours = page.locator('app-en-cours');
  await expect(enCours).toContainText("Prime d'intéressement");
  await expect(enCours).toContainText("Une partie de vos demandes ne s'affiche pas");
  await enCours.getByRole('link', { name: 'Changer ou arrêter mes versements réguliers' }).click();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Vos versements réguliers');
});

test.describe('where panels slide away', () => {
  test.use({ contextOptions: { reducedMotion: 'no-preference' } });
  test('a page that is opened from one begins at its top', async ({ page }) => {
    await logIn(page);
    await openAgir(page);
    await page.getByRole('button', { name: 'Autres opérations' }).click();
    const panneau = page.getByRole('dialog');
    await panneau.getByRole('link', { name: "Transférer une épargne d'ailleurs" }).click();
    await expect(panneau).toHaveCount(0);
    await expect(page.getByRole('heading', { level: 1 })).toBeInViewport();
  });
});

test('the action button takes the place of the three that have scrolled away', async ({ page }) => {
  await logIn(page);
  await expect(page.getByText('Ajouté par votre entreprise à ce que vous placez')).toBeVisible();
  const agir = page.getByRole('button', { name: 'Agir' });
  await expect(agir).toBeHidden();
  // What else it offers can be had from the menu meanwhile.
  const menu = page.getByRole('button', { name: 'Menu' });
  await menu.click();
  await page.getByRole('button', { name: 'Autres opérations' }).click();
  const suite = page.getByRole('dialog', { name: 'Autres opérations' });
  await expect(suite.getByRole('link', { name: /^Qui reçoit mon épargne/ })).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(menu).toBeFocused();
  await menu.click();
  await page.keyboard.press('Tab');
  await page.keyboard.press('Escape');
  await expect(menu).toBeFocused();
  await page.mouse.wheel(0, 600);
  await expect(page.getByRole('banner')).not.toBeInViewport();
  await expect(agir).toBeInViewport();
  await page.mouse.wheel(0, -100);
  await expect(page.getByRole('banner')).toBeInViewport();
  await page.setViewportSize({ width: 1280, height: 800 });
  // Its entries come after it, and leave with the focus.
  await agir.press('Enter');
  const entrees = page.locator('#menu-agir > *');
  for (const entree of await entrees.all()) {
    await page.keyboard.press('Tab');
    await expect(entree).toBeFocused();
  }
  await page.keyboard.press('Tab');
  await expect(entrees).toHaveCount(0);
});

test('on a wide screen each part of the home stands right under the one above it', async ({ page, demo }) => {
  await resterDansLAnnee(demo);
  await page.setViewportSize({ width: 1280, height: 800 });
  await logIn(page);
  await page.getByText('Quels justificatifs').waitFor();
  const plans = page.locator('section').filter({ has: page.getByRole('heading', { name: 'Mes plans' }) });
  const apports = page.getByRole('heading', { name: 'Ce que votre entreprise a versé' });
  const ecart = async () => {
    const { y, height } = (await plans.boundingBox())!;
    return (await apports.boundingBox())!.y - y - height;
  };
  await expect.poll(ecart).toBeLessThan(60);
  // Beside a short column, too.
  await page.getByRole('link', { name: /PEE/ }).evaluateAll((cartes) => cartes.forEach((carte) => carte.remove()));
  await expect.poll(ecart).toBeLessThan(60);
});

for (const [width, role, name] of [
  [860, 'link', 'Mes opérations'],
  [390, 'button', 'Menu'],
] as const)
  test(`at ${width} pixels the menu says late that there is something new, and moves nothing`, async ({
    page,
    demo,
  }) => {
    await page.setViewportSize({ width, height: 800 });
    await demo.fault({ path: 'messagerie/news|SMB-MESSAGES', delay: 60_000 });
    await logIn(page, LUCIE);
    await page.getByRole('link', { name: 'Voir toutes les dates' }).waitFor();
    const places = () =>
      Promise.all([page.getByRole(role, { name }), page.locator('h1')].map((element) => element.boundingBox()));
    const text = page.getByRole('banner').getByText('(du nouveau)');
    await expect(text).toHaveCount(0);
    const avant = await places();
    await demo.repair();
    await expect(text).not.toHaveCount(0);
    expect((await places()).map((place) => place?.y)).toEqual(avant.map((place) => place?.y));
    expect((await places())[0]?.x).toBe(avant[0]?.x);
  });

it('a home that is left before it is drawn ends without an error', async ({ page, demo }) => {
  await logIn(page);
  const errors: string[] = [];
  page.on('console', (message) => message.type() === 'error' && errors.push(message.text()));
  await demo.fault({ path: '/api/individu/dispositifs', delay: 1_000 });
  await page.reload();
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Camille');
  await page.goto('/#/profil');
  await expect(page.getByRole('heading', { level: 1 })).not.toContainText('Camille');
  expect(errors).toEqual([]);
});

test('the way back leads to where the saver was on the home', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 800 });
  await logIn(page);
  await page.getByText('Quels justificatifs').waitFor();
  await page.getByRole('link', { name: /PEE Fonderie Morel/ }).scrollIntoViewIfNeeded();
  const place = () => page.evaluate(() => Math.round(scrollY));
  const avant = await place();
  expect(avant).toBeGreaterThan(300);
  for (const revenir of [() => page.goBack(), () => page.getByRole('button', { name: 'Retour' }).click()]) {
    await page.getByRole('link', { name: /PEE Fonderie Morel/ }).click();
    await expect(page.getByRole('heading', { level: 1 })).toHaveText('PEE');
    await expect.poll(place).toBe(0);
    await revenir();
    await expect.poll(place).toBe(avant);
  }
});

it('plans that could not be loaded can be asked for again, and hide nothing else', async ({ page, demo }) => {
  await resterDansLAnnee(demo);
  await demo.fault({ path: '/api/individu/dispositifs', status: 500 });
  await logIn(page);
  await expect(page.getByRole('alert')).toContainText("Vos plans n'ont pas pu s'afficher");
  await expect(page.getByText('Ajouté par votre entreprise à ce que vous placez')).toBeVisible();
  await demo.repair();
  // What the employer can add is answered before them.
  await demo.fault({ path: '/api/individu/dispositifs', delay: 1_000 });
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(page.getByRole('link', { name: /Fonderie Morel/ })).toBeVisible();
  await expect(page.getByText('Votre entreprise peut encore ajouter')).toBeVisible();
});

it('the days on which money is available can be asked for again', async ({ page, demo }) => {
  await demo.fault({ path: '/api/individu/dispositifs', status: 500 });
  await logInTo(page, '/dashboard/echeances');
  const reessayer = page.getByRole('button', { name: 'Réessayer' });
  await reessayer.waitFor();
  await demo.repair();
  await reessayer.click();
  await expect(page.getByRole('button', { name: 'Maintenant' })).toBeVisible();
  await expect(reessayer).toHaveCount(0);
});

for (const timezoneId of ['Europe/Paris', 'America/Martinique']) {
  test.describe(timezoneId, () => {
    test.use({ timezoneId });

    test('availability dates are the same everywhere', async ({ page, demo }) => {
      const avoirs = [
        { idFonds: '109', nbParts: 10, echeance: jour(-1) },
        { idFonds: '109', nbParts: 5.5, echeance: '2020-01-01' },
        { idFonds: '109', nbParts: 100, echeance: '2099-06-01' },
        { idFonds: '101', nbParts: 1, echeance: '2099-06-01' },
        { idFonds: '102', nbParts: 0, echeance: '2098-01-01' },
        { idFonds: '109', nbParts: 7, echeance: '2100-01-01' },
      ];
      const { plans } = await (await page.request.get(`/demo/savers/${CAMILLE}`)).json();
      await demo.putSaver(CAMILLE, { plans: [{ ...(plans as Plan[])[0], avoirs }] });
      await logInTo(page, '/dashboard/echeances?dispositif=PEE501');
      await expect(page.getByRole('button', { name: 'Maintenant' })).toBeVisible();
      await expect.poll(() => read(page)).toContain('Maintenant 15,50 €');
      await expect.poll(() => read(page)).toContain('1er juin 2099 124,32 €');
      await expect.poll(() => read(page)).toContain('À la retraite 7,00 €');
      await expect.poll(() => read(page)).not.toContain('2098');
      await expectAccessible(page);

      await page.getByRole('button', { name: '1er juin 2099' }).click();
      const dialog = page.getByRole('dialog');
      await expect(dialog).toContainText('Fonds en euros');
      await expect(dialog).toContainText('Monétaire');
      await expectAccessible(page);
      await dialog.getByRole('button', { name: 'Fermer' }).click();

      const certificate = page.waitForRequest(/attestationPosition\/jetonDownload\?modele=PAR_ECHEANCE&idUser=1001/);
      await page.getByRole('button', { name: 'Télécharger' }).click();
      await certificate;
    });
  });
}

test.describe('far from Paris', () => {
  test.use({ timezoneId: 'America/Martinique' });

  test('alerts stand together by what they are about, the gravest open', async ({ page, demo }) => {
    const alerte = (title: string, type: string, body: string) => ({
      code: 'INFO',
      codeMaquetteAlerte: 'LIBRE',
      categorie: 'DASHBOARD_ALERTE',
      title,
      type,
      body: `<div>${body}</div>`,
    });
    await demo.putSaver(CAMILLE, {
      alertes: [
        alerte('Une pièce est attendue', 'WARNING', 'Pour votre retrait de mars.'),
        alerte('Compte bloqué', 'DANGER', 'Appelez-nous. <img src="x" alt="" onerror="document.title = 1">'),
        alerte('Une pièce est attendue', 'WARNING', 'Pour votre retrait de juin.'),
      ],
    });
    await logIn(page);
    const bandeau = page.locator('app-bandeau-alertes');
    await expect(bandeau.getByText('Appelez-nous.')).toBeVisible();
    await expect(bandeau.locator('section')).toHaveText([/^Compte bloqué/, /^Une pièce est attendue \(2\)/, /Paris/]);
    await expect(bandeau.getByText('retrait de juin')).toBeHidden();
    await expect(bandeau.getByText('America/Martinique')).toBeHidden();
    await bandeau.locator('summary', { hasText: 'Une pièce est attendue' }).press('Enter');
    await expect(bandeau.getByText('retrait de mars')).toBeVisible();
    await expect(bandeau.getByText('retrait de juin')).toBeVisible();
    await expectAccessible(page);
  });

  it('the warning about the clock is open where there is room', async ({ page }) => {
    await page.setViewportSize({ width: 1280, height: 800 });
    await logIn(page);
    const fuseau = page.locator('app-bandeau-alertes').getByText('America/Martinique');
    await expect(fuseau).toBeVisible();
    await page.setViewportSize({ width: 390, height: 800 });
    await page.reload();
    await expect(page.getByText("n'est pas à l'heure de Paris")).toBeVisible();
    await expect(fuseau).toBeHidden();
  });
});

test('a message in front of the home screen is seen once, by the saver', async ({ page, demo }) => {
  const popin = {
    id: 'ete',
    code: 'INFO',
    codeMaquetteAlerte: 'LIBRE',
    categorie: 'DASHBOARD_POPIN',
    title: 'Horaires : {{saison}}',
    body: '<div>Nous répondons de 10 h à 16 h.</div>',
    data: JSON.stringify({ saison: "l'été & après" }),
  };
  await demo.putSaver(CAMILLE, { alertes: [popin] });
  const message = page.getByRole('dialog', { name: "Horaires : l'été & après" });

  await logInAs(page, demo, 'GDURAND', '271828');
  await page.getByLabel("Identifiant de l'épargnant").fill(CAMILLE);
  await page.getByRole('dialog').getByRole('button', { name: 'Me connecter' }).click();
  await message.getByRole('button', { name: 'Fermer' }).click();
  await logOut(page);

  await logIn(page);
  await expect(message).toBeVisible();
  // Nobody has closed it yet.
  await page.reload();
  await expect(message).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(message).toBeHidden();
  await page.reload();
  await expect(page.getByText('Quels justificatifs')).toBeVisible();
  await expect(message).toBeHidden();
});

it('a second account: a refusal, then the code that it wants, then its amount beside the plans', async ({
  page,
  demo,
}) => {
  await demo.putSaver(CAMILLE, { individu: { estVisionAgregeeActiveeEnt: true } });
  await demo.putSaver('23456781', { connexion: { codeSms: true } });
  await logIn(page);
  await page.getByRole('button', { name: 'Relier mon compte' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByLabel('Identifiant').fill('23456781');
  await dialog.getByLabel('Mot de passe').fill('000000');
  await dialog.getByRole('button', { name: 'Confirmer' }).click();
  await expect(dialog.getByRole('alert')).toBeVisible();
  await expect(dialog.getByLabel('Mot de passe')).toHaveValue('');
  await dialog.getByLabel('Mot de passe').fill('049527');
  await dialog.getByRole('button', { name: 'Confirmer' }).click();
  const code = dialog.getByLabel('Code');
  await expect(code).toBeFocused();
  await expect(dialog.getByRole('alert')).toHaveCount(0);
  await expectAccessible(page);
  await code.fill('000000');
  await dialog.getByRole('button', { name: 'Confirmer' }).click();
  await expect(dialog.getByRole('alert')).toContainText("Ce code n'est pas le bon");
  await expect(code).toBeFocused();
  await code.fill((await demo.messages()).at(-1)!.code!);
  await dialog.getByRole('button', { name: 'Confirmer' }).click();
  await expect(page.locator('#montantVisionAgregee')).toHaveText(/15.320,40/);
  await expect.poll(() => read(page)).toContain('Votre épargne 66 766,97 €');

  await demo.fault({ path: 'individu/compteLie', delay: 2_000, status: 500 });
  await page.reload();
  await expect(page.locator('app-cartes-visionagregee .attente')).toBeVisible();
  await expect(page.getByText('Sans votre autre compte')).toBeVisible();
  await expect(page.getByText('Montant non disponible')).toBeVisible();
});

test('a tap is heard while the next page is not there yet', async ({ page }) => {
  let letGo!: () => void;
  const isSeen = new Promise<void>((resolve) => (letGo = resolve));
  // The home may ask for it before the saver does.
  await page.route('**/rachat-*.js', async (route) => {
    await isSeen;
    await route.continue();
  });
  await logIn(page);
  await page.getByRole('link', { name: 'Retirer' }).click();
  await expect(page.getByRole('progressbar', { name: 'Un instant' })).toBeVisible();
  letGo();
  await expect(page).toHaveURL(/#\/rachat/);
  await expect(page.getByRole('progressbar')).toBeHidden();
});

it('a plan that an insurer keeps is named, also where it is the only one', async ({ page, demo }) => {
  const assure = { idDispositif: '8801', typeGestionnaire: 'ASSURANCE' };
  await demo.putSaver(CAMILLE, { plans: [perCol('501', [avoir('109', 1250.5)], assure)] });
  await logIn(page);
  await expect(page.getByText('Votre PER collectif est géré par un assureur : 1 250,50 €.')).toBeVisible();
  await expect(page.getByText("Vous n'avez pas de plan")).toBeHidden();

  const deux = ['501', '502'].map((id) => perCol(id, [avoir('109', 99)], { ...assure, idDispositif: id }));
  await demo.putSaver(CAMILLE, { plans: deux });
  await logIn(page);
  await expect(
    page.getByText('Votre PER collectif (Fonderie Morel) est géré par un assureur : 99,00 €.'),
  ).toBeVisible();

  const rente = { idContratPER: '7003', dateRente: '2026-01-01' };
  const plans = [perCol('501', [], { ...assure, ...rente })];
  await demo.putSaver(CAMILLE, { plans, individu: { estIndividuRentier: true } });
  await logIn(page);
  await expect(page.getByText('Ce contrat vous verse une rente depuis le 1er janvier 2026.')).toBeVisible();
});

it('who holds a contract alone is offered no switch that the account keeper has closed', async ({ page, demo }) => {
  const changer = page.getByRole('link', { name: 'Changer de fonds' });
  await logIn(page, LUCIE);
  await expect(changer).toBeVisible();
  const { plans } = await (await page.request.get(`/demo/savers/${LUCIE}`)).json();
  await demo.putSaver(LUCIE, {
    plans: plans.filter(({ idContratPER }: Plan) => idContratPER),
    parametres: { 'ACTIVATION-ARBITRAGE-PER': 'N' },
  });
  await logIn(page, LUCIE);
  await expect(page.getByRole('link', { name: 'Retirer' })).toBeVisible();
  await expect(changer).toHaveCount(0);
});

it('who can pay in nowhere is not told what the employer would add to payments', async ({ page }) => {
  await logIn(page, '57246813');
  await expect(page.getByText("Aucun de vos plans n'accepte de versement en ligne")).toBeVisible();
  await expect(page.getByRole('link', { name: 'Voir ce qui reste possible' })).toHaveCount(0);
  await expect(page.getByText('peut encore ajouter')).toHaveCount(0);
});

it('whose account is blocked is not told that something of the top-up is left', async ({ page, demo }) => {
  const abondement = { percu: 0, restant: 1000 };
  const tuile = page.locator('app-cartes-contributions').getByRole('link');
  await demo.putSaver('56781234', { abondement, individu: { oppositionVVAutorise: false } });
  await logIn(page, '56781234');
  await expect(tuile).toHaveText('Voir ce que votre entreprise ajoute');
  await expect(page.getByText('peut encore ajouter')).toHaveCount(0);
});

it('whose account is blocked reads on each page that no money is available now', async ({ page }) => {
  await logIn(page, '56781234');
  await expect.poll(() => read(page)).toMatch(/Bloqué pour le moment : 1 200,00 €.*Bloqué pour le moment ?1 200,00 €/);
  for (const lieu of ['dashboard/echeances', 'dispositif/PEE501', 'dispositif/PEE501/101']) {
    await page.goto(`/#/${lieu}`);
    await expect(page.getByText('Bloqué pour le moment'), lieu).toHaveCount(1);
    await expect(page.getByText(/^(Maintenant|Disponible maintenant)$/)).toHaveCount(0);
  }
});

it('who has no plan to which the employer adds is not told that something of it is left', async ({ page, demo }) => {
  const abondement = { percu: 0, restant: 1000 };
  await demo.putSaver(CAMILLE, {
    plans: [perCol('501', [avoir('101', 10)], { idDispositif: '9101' })],
    operations: [],
    abondement,
  });
  await logIn(page);
  await expect(page.locator('app-cartes-contributions').getByRole('link')).toHaveText(
    'Voir ce que votre entreprise ajoute',
  );
});

it('two withdrawals, each rounded up, ask for no more than there is', async ({ page, demo }) => {
  const moitie = avoir('107', 10.0065);
  const plan = pee('501', [{ ...moitie, nbParts: 2 * moitie.nbParts }], { idDispositif: '9101' });
  const { idDispositif, idEntreprise: idEnt } = plan;
  const saver = { ...structuredClone(SAVERS[CAMILLE]), plans: [plan], operations: [] };
  const ligne = {
    idDispositif,
    idEnt,
    idFonds: '107',
    nbParts: moitie.nbParts,
    montant: 10.01,
    avoirs: 'DISPO' as const,
  };
  for (let n = 0; n < 2; n++) racheter(saver, { type: 'PARTIEL', avoirs: 'DISPO', instructions: [ligne] }, 'programme');
  await demo.putSaver(CAMILLE, saver);
  await logIn(page);
  await expect.poll(() => read(page)).toContain('Maintenant dont 20,01 € déjà demandés 20,01 €');
  await page.goto(`/#/dispositif/${plan.codeDispositifMetier}`);
  await expect.poll(() => read(page)).toContain('Disponible maintenant dont 20,01 € déjà demandés 20,01 €');
  await page.goto(`/#/dispositif/${plan.codeDispositifMetier}/107`);
  await page.getByText('Quand cet argent sera disponible').click();
  await expect.poll(() => read(page)).toContain('dont 20,01 € déjà demandés 20,01 €');
});

test('an empty plan invites to pay, but not with an employer that was left', async ({ page, demo }) => {
  const plans = SAVERS[CAMILLE].plans.map((plan) => ({ ...plan, avoirs: [], dureeBlocage: 8 }));
  await demo.putSaver(CAMILLE, { plans });
  await logIn(page);
  const chez = (nom: string) => page.locator('app-cartes').filter({ hasText: nom });
  await expect(chez('Fonderie Morel')).toHaveText(
    /^\s*PEE\s*Fonderie Morel\s*Ce plan est vide\.\s*Tout savoir sur ce plan\s*$/,
  );
  await expect(chez('Ateliers du Lac').getByRole('link', { name: 'Faire un versement' })).toHaveCount(2);
  await expect(
    chez('Ateliers du Lac').getByText("y ajouter de l'argent. Vous pouvez le retirer après 8 ans."),
  ).toHaveCount(1);
});
