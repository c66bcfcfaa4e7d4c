import { grilleFixe } from '../demo-backend/argent/pilotage.ts';
import { avoir } from '../demo-backend/argent/portefeuille.ts';
import { jour } from '../demo-backend/commun/jours.ts';
import type { Saver } from '../demo-backend/commun/saver.ts';
import { racheter } from '../demo-backend/ordres/rachats.ts';
import { SAVERS } from '../demo-backend/savers/index.ts';
import { perCol, pilote } from '../demo-backend/savers/plans.ts';
import {
  enLettres,
  expect,
  expectAccessible,
  expectReadable,
  expectSaid,
  it,
  logIn,
  logInFor,
  logInTo,
  logOut,
  read,
  retenir,
  test,
} from './support.ts';

/** Holds a retirement contract alone. */
const MARC = '54321687';
/** Several pockets of her plan are piloted. */
const NINA = '57246813';

const histories = (requests: { url: string }[]) =>
  requests
    .filter(({ url }) => url.includes('/historique'))
    .map(({ url }) => new URL(url, 'http://x').searchParams.get('duree'));

it('a plan opens from its card, with its balance over a year', async ({ page, demo }) => {
  await logIn(page);
  await page.getByRole('link', { name: /PEE Ateliers du Lac/ }).click();
  await expect(page).toHaveURL(/#\/dispositif\/PEE501$/);
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('PEE');
  await expect(page.getByRole('table', { name: 'Évolution de votre épargne' }).getByRole('row')).toHaveCount(15);
  await expect.poll(() => read(page)).toContain('21 480,02 €');
  await expect.poll(() => read(page)).toMatch(/Monétaire Risque 1 sur 7 Une part valait [\d,]+ € le/);
  await expect(page.getByText('Vous choisissez vos fonds')).toBeVisible();
  await expect(page.getByText('Votre entreprise ajoute à vos versements')).toBeVisible();
  await expect(page.getByRole('link', { name: 'Voir combien' })).toHaveAttribute(
    'href',
    '#/versement/abondement/PEE501',
  );
  await expectAccessible(page);
  expect(histories(await demo.requests())).toEqual(['12', '60']);

  await page.getByLabel('Période').selectOption('3 ans');
  await expect(page.getByRole('table', { name: 'Évolution de votre épargne' }).getByRole('row')).toHaveCount(39);
  await page.getByLabel('Période').selectOption('1 an');
  await page.getByLabel('Période').selectOption('5 ans');
  await expect(page.getByRole('table', { name: 'Évolution de votre épargne' }).getByRole('row')).toHaveCount(63);
  expect(histories(await demo.requests())).toEqual(['12', '60', '36']);

  await page.reload();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('PEE');

  const body = { duree: 3, listegrapheHistoriqueMvDetailDto: [] };
  await demo.fault({ path: '/historique.*duree=3(&|$)', status: 200, body });
  await page.getByLabel('Période').selectOption('3 mois');
  await expect(page.getByText('aucun montant pour cette période')).toBeVisible();
  await page.getByLabel('Période').selectOption('1 an');
  await expect(page.getByRole('table', { name: 'Évolution de votre épargne' })).toBeVisible();
});

it('where the employer works out itself what it adds, neither the plan nor its fund leads to an amount', async ({
  page,
  demo,
}) => {
  await demo.putSaver('12345678', { entreprises: { '501': { parametreAbondement: { modeAbondement: 'ENT_CALC' } } } });
  await logInTo(page, '/dispositif/PEE501');
  const lien = page.getByRole('link', { name: 'Voir combien' });
  await expect(page.getByText('Votre entreprise ajoute à vos versements')).toBeVisible();
  await expect(lien).toHaveCount(0);
  await page
    .getByRole('link', { name: /Monétaire/ })
    .first()
    .click();
  await expect(page.getByText(/Votre entreprise (ajoute|complète)/)).toBeVisible();
  await expect(lien).toHaveCount(0);
});

it('the plan on an earlier day', async ({ page, demo }) => {
  await logInTo(page, '/dispositif/PEE501');
  await demo.fault({ path: 'dispositifs.*date=2020', status: 500 });
  await page.getByLabel('Au', { exact: true }).fill('2020-03-01');
  await page.getByRole('button', { name: 'Réessayer' }).waitFor();
  await demo.repair();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(page.getByText('Voir les autres fonds du plan')).toBeVisible();
  await expect(page.getByRole('link', { name: 'Actions Monde' })).toHaveCount(0);
  await expect(page.locator('.montant--total')).toHaveText(/^[45]\s\d{3},\d\d/);
});

it('the keyboard goes on with the first fund that was not shown before', async ({ page }) => {
  await logInTo(page, '/dispositif/PEE501');
  await page.getByRole('button', { name: 'Voir les autres fonds du plan' }).click();
  await expect(page.getByRole('link', { name: 'Obligations Europe' })).toBeFocused();
});

test('a day is typed over another one: on the way stand days to come, and 31 February', async ({ page, demo }) => {
  await logInTo(page, '/dispositif/PEE501');
  const champ = page.getByLabel('Au', { exact: true });
  await expect(champ).toHaveValue(jour());
  // This browser writes the month first.
  for (const [touches, tape] of [
    ['12312025', '2025-12-31'],
    ['02152026', '2026-02-15'],
  ]) {
    await champ.focus();
    await page.keyboard.type(touches);
    await expect(champ).toHaveValue(tape);
    await champ.blur();
  }
  const demandes = async () => (await demo.requests()).flatMap(({ url }) => /dispositifs.*date=([^&]+)/.exec(url)?.[1]);
  await expect.poll(async () => (await demandes()).filter(Boolean)).toHaveLength(2);
  await champ.fill(jour(1));
  await champ.blur();
  await expect(champ).toHaveValue('2026-02-15');
  await expect(champ).toHaveAccessibleDescription('Votre épargne dans ce plan');
  const montant = await page.locator('.montant--total').innerText();
  await expectSaid(page, montant);
});

test('with letters twice as large the table of funds scrolls, not the page', async ({ page }) => {
  await page.setViewportSize({ width: 1280, height: 800 });
  await logInTo(page, '/dispositif/PEE501');
  await page.addStyleTag({ content: 'html { font-size: 200% }' });
  const derniere = page.getByRole('button', { name: 'Durée conseillée' });
  await expect(derniere).not.toBeInViewport();
  expect(await page.evaluate(() => document.documentElement.scrollWidth - innerWidth)).toBeLessThanOrEqual(0);
  await derniere.focus();
  await expect(derniere).toBeInViewport();
});

test('funds sort by a figure, and the other funds of the plan join them', async ({ page }) => {
  await page.setViewportSize({ width: 1280, height: 800 });
  await logInTo(page, '/dispositif/PEE501');
  const names = page.locator('tbody th a');
  await expect(names).toHaveText(['Actions Monde', 'Monétaire', 'Solidaire Équilibre', 'Actionnariat du Lac']);
  await page.getByRole('button', { name: 'Sur 1 an' }).click();
  await expect(names).toHaveText(['Actions Monde', 'Actionnariat du Lac', 'Solidaire Équilibre', 'Monétaire']);
  await page.getByRole('button', { name: 'Sur 1 an' }).click();
  await expect(names.first()).toHaveText('Monétaire');
  await page.getByRole('button', { name: 'Voir les autres fonds' }).click();
  await expect(names).toHaveCount(6);
  await expect(names.first()).toHaveText('Actions Monde');
  await expect(page.getByRole('button', { name: 'Voir les autres fonds' })).toBeHidden();
  await expectAccessible(page);
  await names.getByText('Obligations Europe').click();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Obligations Europe');
  await page.reload();
  await expect(page.getByText('Performances passées', { exact: true })).toBeVisible();
  await expectReadable(page);
});

it('on a phone each figure of a fund says what it is', async ({ page }) => {
  await logInTo(page, '/dispositif/PEE501');
  const fonds = page.locator('app-support-list li').filter({ hasText: 'Actions Monde' });
  await expect.poll(() => read(fonds)).toContain('Montant 13 375,47 € Sur 1 an + 11,90 %');
  await expect(fonds).not.toContainText(/ au \d/);
  await expect(page.getByText(`Performances au ${enLettres(jour())}.`)).toBeVisible();
  await page.getByRole('group', { name: 'Afficher' }).getByRole('button', { name: 'Gain ou perte' }).click();
  await expect.poll(() => read(fonds)).toMatch(/Gain ou perte \+ 1 \d{3},\d\d €/);
  await expectAccessible(page);
});

it('a price alert on a fund: created, changed, deleted, created again', async ({ page, demo }) => {
  await logInTo(page, '/dispositif/PEE501');
  await page.getByRole('link', { name: 'Monétaire' }).click();
  await expect(page).toHaveURL(/#\/dispositif\/PEE501\/101$/);
  await page.reload();
  await page.getByText('Recevoir des alertes sur ce fonds').click();
  const above = page.getByLabel('Me prévenir quand une part dépasse');
  const save = page.getByRole('button', { name: 'Enregistrer' });
  await above.fill('abc');
  await expect(page.getByRole('alert')).toContainText('Ce nombre est illisible');
  await page.getByLabel('Me prévenir quand une part passe').fill('20');
  await expect(save).toBeDisabled();
  await page.getByLabel('Me prévenir quand une part passe').fill('');
  await above.fill('24,31');
  await expect(page.getByRole('alert')).toContainText('choisissez un montant plus élevé');
  await expect(save).toBeDisabled();
  await above.fill('24,5');
  await save.click();
  const remove = page.getByRole('button', { name: 'Supprimer mes alertes' });
  await expect(remove).toBeEnabled();
  await above.fill('25');
  await save.click();
  await expect(save).toBeEnabled();
  await expectAccessible(page);
  await remove.click();
  await expect(above).toHaveValue('');
  await above.fill('26');
  // Recorded, and its answer lost.
  await demo.fault({ path: '/alertes$', method: 'POST', status: 502, done: true, once: true });
  await save.click();
  await expect(remove).toBeEnabled();
  await expect(page.getByText('Votre changement est enregistré')).toBeVisible();
  // What is emptied is gone, also the only one.
  await page.getByLabel('Me prévenir quand une part passe').fill('20');
  await above.fill('');
  await save.click();
  await expect(save).toBeEnabled();
  await expect(above).toHaveValue('');
  await page.getByLabel('Me prévenir quand une part passe').fill('');
  await save.click();
  await expect(remove).toHaveCount(0);
  await expect(save).toBeDisabled();
  const writes = await demo.sent(/\/alertes/);
  expect(writes.map(({ method }) => method)).toEqual(['POST', 'PUT', 'DELETE', 'POST', 'POST', 'DELETE', 'DELETE']);
  expect(writes[0].body).toEqual({ idFonds: '101', type: 'VL', sens: 'PLAFOND', valeur: '24.5' });
});

test('a price alert is saved in front of a flow: nothing is asked on the way out', async ({ page }) => {
  await logInTo(page, '/rachat');
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: 'Une partie' }).check();
  await page.getByRole('button', { name: 'Voir ce fonds : Monétaire' }).click();
  const fiche = page.getByRole('dialog', { name: 'Monétaire' });
  await fiche.getByText('Recevoir des alertes sur ce fonds').click();
  await fiche.getByLabel('Me prévenir quand une part dépasse').fill('26');
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Continuer ma saisie' }).click();
  await fiche.getByRole('button', { name: 'Enregistrer' }).click();
  await expect(fiche.getByText('Vos alertes sur ce fonds')).toBeVisible();
  // The only one is emptied: nothing is left to save, and the focus stays near.
  await fiche.getByLabel('Me prévenir quand une part dépasse').fill('');
  await fiche.getByRole('button', { name: 'Enregistrer' }).click();
  await expect(fiche.locator('summary', { hasText: 'Recevoir des alertes sur ce fonds' })).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

it('the sheet of a fund in a retirement contract: the money comes as an annuity', async ({ page }) => {
  await logIn(page, MARC);
  await page.getByRole('link', { name: /Contrat de retraite/ }).click();
  await page.getByRole('link', { name: 'Fonds en euros' }).click();
  await page.getByText('Quand cet argent sera disponible').click();
  await expect(page.getByText('En rente, dès la retraite')).toBeVisible();
});

it('an advisor reads before a form is filled in that only the saver can send it', async ({ page, demo }) => {
  await demo.putSaver('GDURAND', { conseiller: [] });
  await logInFor(page, '12345678');
  for (const [adresse, bouton] of [
    ['dispositif/PEE501/101', 'Recevoir des alertes sur ce fonds'],
    ['dispositif/PERCO501/pilotee/9102', 'Changer le risque'],
    ['rendez-vous/123'],
  ]) {
    await page.goto(`/#/${adresse}`);
    if (bouton) await page.getByText(bouton).first().click();
    await expect(page.getByText("Seul l'épargnant peut le faire.")).toBeVisible();
  }
});

it('another risk profile and horizon for the piloted part', async ({ page, demo }) => {
  await logInTo(page, '/dispositif/PERCO501');
  await page.getByRole('link', { name: /Gestion pilotée/ }).click();
  await expect(page).toHaveURL(/pilotee/);
  await expect(page.getByText('Ateliers du Lac')).toBeVisible();
  await page.reload();
  await page.getByRole('button', { name: 'Changer le risque' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByLabel('Quel risque').selectOption('Prudent');
  await dialog.locator('#monthStart').selectOption('octobre');
  await dialog.locator('#yearStart').selectOption('2041');
  await dialog.getByRole('button', { name: 'Continuer' }).click();
  // Nothing changes before the saver has seen what it was and what it will be.
  await expect(dialog.getByRole('listitem').first()).toContainText(/Équilibré\s*devient\s*Prudent/);
  const save = dialog.getByRole('button', { name: 'Confirmer' });
  await expectAccessible(page);
  await demo.fault({ path: '/optionsPilotage/', status: 500 });
  await save.click();
  await expect(dialog.getByRole('alert')).toContainText("nous ne savons pas si c'est enregistré");
  await demo.repair();
  await save.click();
  await expect(dialog).toBeHidden();
  await expect(page.getByText("C'est changé")).toBeVisible();
  await expect(page.locator('main')).toContainText('Prudent');
  await expect(page.locator('main')).toContainText('octobre 2041');
  const requests = await demo.requests();
  expect(requests.filter(({ url }) => url.includes('optionsPilotage')).at(-1)?.body).toEqual({
    profil: 'Prudent',
    horizon: '10/2041',
  });
  expect(requests.some(({ url }) => url.includes('dateHorizon=01%2F10%2F2041'))).toBe(true);
});

it('another risk, while money of the last change is on its way, names all that changes', async ({ page, demo }) => {
  const dialog = page.getByRole('dialog');
  const choisir = async (profil: string) => {
    await logInTo(page, '/dispositif/PERCO501/pilotee/9102');
    await page.getByRole('button', { name: 'Changer le risque' }).click();
    await dialog.getByLabel('Quel risque').selectOption(profil);
    await dialog.getByRole('button', { name: 'Continuer' }).click();
  };
  await choisir('Prudent');
  await dialog.getByRole('button', { name: 'Confirmer' }).click();
  await expect(dialog).toBeHidden();
  await demo.jour({ jours: 2 });
  await choisir('Dynamique');
  await expect(page.getByText('En cours de placement')).toBeVisible();
  // The plan holds 16 000 € of it.
  await expect(dialog).toContainText(/Vous changez la façon dont 2\d\s\d{3},\d\d\s€ sont placés/);
});

test('what has to be read before another risk is asked for again, and fails for nobody who has closed it', async ({
  page,
  demo,
}) => {
  // The message and the dialog's buttons have just room enough.
  await page.setViewportSize({ width: 320, height: 568 });
  const echec = page.getByText("Nous n'avons pas pu vérifier ce qu'il faut savoir");
  const dialog = page.getByRole('dialog');
  const changer = async () => {
    await page.getByRole('button', { name: 'Changer le risque' }).click();
    await dialog.getByLabel('Quel risque').selectOption('Prudent');
    await dialog.getByRole('button', { name: 'Continuer' }).click();
  };
  await logInTo(page, '/dispositif/PERCO501/pilotee/9102');
  await demo.fault({ path: 'entreprise/501/dispositifs', status: 500 });
  await changer();
  await expect(echec).toBeVisible();
  await demo.repair();
  await dialog.getByRole('button', { name: 'Continuer' }).click();
  await expect(dialog.getByRole('button', { name: 'Confirmer' })).toBeVisible();
  await expect(echec).toHaveCount(0);
  await page.reload();

  await demo.fault({ path: 'entreprise/501/dispositifs', status: 500 });
  const { passer } = await retenir(page, /entreprise\/501\/dispositifs/);
  await changer();
  await dialog.getByRole('button', { name: 'Retour' }).click();
  await expect(dialog).toHaveCount(0);
  passer();
  await page.waitForTimeout(1000);
  await expect(echec).toHaveCount(0);

  // Nothing is bought of a closed fund.
  const notice = { code: 'INFO', codeMaquetteAlerte: 'LIBRE', categorie: 'ARBITRAGE_FONDS_POPIN', title: 'En baisse' };
  await demo.putSaver('12345678', { alertes: [{ ...notice, listeFonds: ['108'], body: '' }] });
  const ferme = { idFonds: '108', libelleFonds: 'Horizon Croissance', fondsVerrouille: true };
  const body = { dispositifs: [{ idDispositif: '9102', fondsAutorises: [ferme] }] };
  await demo.repair();
  await demo.fault({ path: 'entreprise/501/dispositifs', status: 200, body });
  await page.reload();
  await changer();
  await expect(dialog.getByRole('button', { name: 'Confirmer' })).toBeVisible();
});

test('where the money comes from, with every call late', async ({ page, demo }) => {
  await logIn(page);
  await demo.fault({ path: '/api/', delay: 2000 });
  await page.goto('/#/dispositif/PERCO501/detail-origine');
  await page.reload();
  await expect(page.getByRole('heading', { name: 'Épargne salariale' })).toBeVisible();
  await expect(page.getByRole('link', { name: 'Horizon Croissance' })).toBeVisible();
  await expectAccessible(page);
  // The table of funds has the room of a wide screen.
  await page.setViewportSize({ width: 1160, height: 800 });
  const table = page.getByRole('table');
  await expect(table).toBeVisible();
  const { x, width } = (await table.boundingBox())!;
  expect(x + width).toBeLessThan(1160);
});

it('where the money comes from is told without the employer, and that something is missing', async ({ page, demo }) => {
  await logIn(page);
  await demo.fault({ path: String.raw`/api/entreprise/\d+$`, status: 500 });
  await page.goto('/#/dispositif/PERCO501/detail-origine');
  await page.reload();
  const manque = page.getByText("Une partie de cette page n'a pas pu s'afficher");
  await expect(manque).toBeVisible();
  await expect(page).toHaveTitle(/^D'où vient cet argent/);
  await expect(page.getByText(/€ de (gain|perte)/)).toHaveCount(0);
  await demo.repair();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(page.getByText(/€ de (gain|perte)/)).not.toHaveCount(0);
  await expect(manque).toHaveCount(0);
});

it('a plan managed in rare ways shows what is true of it', async ({ page }) => {
  await logIn(page, '35791246');
  const ouvrir = async (adresse: string, titre: string) => {
    await page.goto(`/#/dispositif/${adresse}`);
    await expect(page.getByRole('heading', { level: 1 })).toHaveText(titre);
  };
  // One compartment of a contract that is managed freely.
  await ouvrir('ART83503/nonPilotee?type=4704', 'Versements volontaires');
  await expect.poll(() => read(page)).toContain('5 000,00 €');

  // A split that stays the same, kept at an employer who lets nobody change it.
  await ouvrir('PERCO502', 'PER collectif');
  await page.getByRole('link', { name: /Gestion pilotée/ }).click();
  await expect(page.getByText('garde toujours cette répartition')).toBeVisible();
  await expect(page.getByText('Date visée')).toHaveCount(0);
  await expect(page.getByRole('button', { name: /le risque/ })).toHaveCount(0);

  // No profile yet, with an employer who lets the saver choose it.
  await ouvrir('PERCO503/pilotee/4702', 'PER collectif');
  await expect(page.getByRole('button', { name: 'Choisir le risque et la date' })).toBeVisible();
  await expectAccessible(page);
});

for (const [quoi, part, attendus] of [
  ['all of its money', 1, [/choisissez comment votre argent sera placé/, /prochains versements/]],
  ['a part of its money', 0.25, [/changez la façon dont 300,00\s€ sont placés/, /fonds suivront/]],
] as const)
  it(`another risk for a plan, while ${quoi} is asked for: that follows only if it stays there`, async ({
    page,
    demo,
  }) => {
    const ODILE = '81234567';
    const tenu = avoir('107', 400);
    const plan = perCol('501', [tenu], {
      idDispositif: '9102',
      ...pilote('Équilibré', 'EQUILIBRE', '2050-01-01T00:00:00.000+0100'),
    });
    const saver = { ...structuredClone(SAVERS[ODILE]), plans: [plan], operations: [] };
    const ligne = { idDispositif: '9102', idFonds: '107', idEnt: '501', nbParts: tenu.nbParts * part };
    const instructions = [{ ...ligne, montant: 400 * part, avoirs: 'DISPO' as const }];
    racheter(saver, { type: 'PARTIEL', avoirs: 'DISPO', instructions });
    await demo.putSaver(ODILE, saver);
    await logInTo(page, '/dispositif/PERCO501/pilotee/9102', ODILE);
    await page.getByRole('button', { name: 'Changer le risque' }).click();
    const dialog = page.getByRole('dialog');
    await dialog.getByLabel('Quel risque').selectOption('Prudent');
    await dialog.getByRole('button', { name: 'Continuer' }).click();
    await expect(dialog).toContainText("L'argent que vous retirez ne change pas de fonds, sauf si vous annulez");
    await expect(dialog).toContainText(attendus[0]);
    await dialog.getByRole('button', { name: 'Confirmer' }).click();
    await expect(page.getByText(attendus[1])).toBeVisible();
  });

it('a split that stays the same asks for no date, and shows none', async ({ page, demo }) => {
  const { plans }: Saver = await (await page.request.get(`/demo/savers/${NINA}`)).json();
  await demo.putSaver(NINA, { plans: plans.map((plan) => ({ ...plan, typePilotage: 'Gestion profilée' })) });
  await logInTo(page, '/dispositif/PERCO501', NINA);
  await page.getByRole('link', { name: 'Gestion pilotée' }).first().click();
  await expect(page.getByText('garde toujours cette répartition')).toBeVisible();
  await page.getByRole('button', { name: 'Changer le risque', exact: true }).click();
  const dialog = page.getByRole('dialog', { name: 'Changer le risque', exact: true });
  await dialog.getByRole('combobox').selectOption('Dynamique');
  for (const bouton of ['Continuer', 'Confirmer']) await dialog.getByRole('button', { name: bouton }).click();
  await expect(page.getByText("C'est changé")).toBeVisible();
  await expect(page.getByText('Date visée')).toHaveCount(0);
  expect((await demo.sent(/optionsPilotage/)).at(-1)?.body).toEqual({ profil: 'Dynamique' });
});

it('a pocket whose split stays the same has no date, and changes apart from those that have one', async ({
  page,
  demo,
}) => {
  const { plans }: Saver = await (await page.request.get(`/demo/savers/${NINA}`)).json();
  const fixe = { ...plans[1], typePilotage: 'Gestion profilée' };
  await demo.putSaver(NINA, { plans: [fixe, plans[2]] });
  // Its record, and its grid, may have one of former times.
  const grille = { ...grilleFixe('Équilibré'), dateHorizon: fixe.profilePilotageDto!.dateHorizonPlacement };
  await demo.fault({ path: 'graphPilote/6102', status: 200, body: grille });
  await logInTo(page, '/dispositif/PERCO501/pilotee/6102', NINA);
  await expect(page.getByText('garde toujours cette répartition')).toBeVisible();
  await expect(page.getByText('Date visée')).toHaveCount(0);
  await page.getByRole('link', { name: 'Voir cette épargne' }).click();
  await expect(page.getByText('Date visée', { exact: true })).toBeVisible();
  await expect(page.getByText(/salariale\s» a une autre répartition, qui ne change pas/)).toBeVisible();
  await page.getByRole('button', { name: 'Changer le risque ou la date' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByLabel('Quel risque').selectOption('Prudent');
  for (const bouton of ['Continuer', 'Confirmer']) await dialog.getByRole('button', { name: bouton }).click();
  await expect(page.getByText("C'est changé")).toBeVisible();
  expect((await demo.sent(/optionsPilotage/)).map(({ url }) => url.split('/').at(-1))).toEqual(['6103']);
});

it('from one plan straight to another, each has its own other funds', async ({ page }) => {
  await logInTo(page, '/dispositif/PERCO501');
  await expect(page.getByText('Horizon Croissance')).toBeVisible();
  await page.goto('/#/dispositif/PEE501');
  await page.getByRole('button', { name: 'Voir les autres fonds' }).click();
  await expect(page.getByText('Obligations Europe')).toBeVisible();
  await expect(page.getByText('Horizon Croissance')).toHaveCount(0);
});

it('the browser names each plan and fund as its page does', async ({ page }) => {
  await logInTo(page, '/dispositif/PEE501');
  await expect(page).toHaveTitle(/^PEE, Ateliers du Lac/);
  await page.getByRole('link', { name: 'Actions Monde' }).click();
  await expect(page).toHaveTitle(/^Actions Monde/);
  await page.goto('/#/dispositif/PEE502');
  await expect(page).toHaveTitle(/^PEE, Fonderie Morel/);
});

it('the plan of an employer that the saver has left says who pays its fees', async ({ page }) => {
  const parti = page.getByText('Vous ne travaillez plus dans cette entreprise');
  await logInTo(page, '/dispositif/PEE501');
  await expect(page.getByText('Votre entreprise ajoute à vos versements')).toBeVisible();
  await expect(parti).toBeHidden();
  await logOut(page);
  await logInTo(page, '/dispositif/PEE501', '58246913');
  await expect(parti).toBeVisible();
  await page.getByRole('link', { name: 'Voir les frais' }).click();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Les frais de vos plans');
});

it('a plan that the saver does not have, a part that the plan has not, and one that holds nothing', async ({
  page,
  demo,
}) => {
  const { plans }: Saver = await (await page.request.get('/demo/savers/12345678')).json();
  await demo.putSaver('12345678', { plans: plans.map((plan) => ({ ...plan, avoirs: [] })) });
  await logInTo(page, '/dispositif/AUTRE');
  await expect(page.getByRole('heading', { level: 1 })).toContainText('ne contient rien');
  await page.goto('/#/dispositif/PERCO501/nonPilotee');
  await expect(page.getByText("Rien n'est placé dans cette partie du plan.")).toBeVisible();
  await expect(page.getByRole('main')).not.toContainText('€');
  await page.goto('/#/dispositif/PEE501/nonPilotee');
  await expect.poll(() => read(page)).toContain('0,00 €');
  await expect(page.getByRole('button', { name: 'Montant' })).toHaveCount(0);
});

it('the page about a part of a contract names the contract', async ({ page }) => {
  await logInTo(page, '/dispositif/ART83502/pilotee/9201', '23456781');
  await expect.poll(() => read(page)).toMatch(/Versements obligatoires\s+Contrat de retraite, Fonderie Morel/);
});

it('the questions of a plan come when they are opened, and say when they fail', async ({ page, demo }) => {
  await logInTo(page, '/dispositif/PEE501');
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('PEE');
  await demo.fault({ path: '/getArticle', status: 500 });
  await page.getByText('Questions fréquentes').click();
  await expect(page.getByRole('alert')).toContainText("Les réponses ne s'affichent pas");
  await demo.repair();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await page.getByText('Quand puis-je retirer mon argent').click();
  await expect(page.getByText('à partir du jour où elle est placée')).toBeVisible();
  await expectAccessible(page);
});

it('in English the profile of a piloted plan has its English name, and calls know it by its own', async ({
  page,
  demo,
}) => {
  await page.goto('/#/connexion');
  await page.getByLabel('Langue').selectOption('en-GB');
  await expect(page.getByRole('button', { name: 'Continue' })).toBeVisible();
  await logInTo(page, '/dispositif/PERCO501');
  await page.getByRole('link', { name: /Balanced/ }).click();
  await expect(page.locator('main')).toContainText('Balanced');
  await page.getByRole('button', { name: 'Change' }).click();
  await page.locator('#risqueProfil').selectOption('Cautious');
  await expect.poll(async () => (await demo.requests(/graphPilote.*profil=Prudent/)).length).toBeGreaterThan(0);
  await expect(page.locator('body')).not.toContainText(/Équilibré|Prudent/);
});

it('how another risk would place the money can be asked for again', async ({ page, demo }) => {
  await logInTo(page, '/dispositif/PERCO501/pilotee/9102');
  await page.getByRole('button', { name: 'Changer le risque' }).click();
  const dialog = page.getByRole('dialog');
  await demo.fault({ path: 'graphPilote.*profil=Prudent', status: 500, once: true });
  await dialog.locator('#risqueProfil').selectOption('Prudent');
  await expect(dialog.getByRole('alert')).toContainText("n'a pas pu s'afficher");
  await dialog.getByRole('button', { name: 'Réessayer' }).click();
  await expect(dialog.getByText('Années avant la date visée').first()).toBeVisible();
  await expect(dialog.getByRole('alert')).toHaveCount(0);
});

it('a new risk reaches each pocket that is shown, and the page names those that keep their own', async ({
  page,
  demo,
}) => {
  const getSaver = async (): Promise<Saver> => (await page.request.get(`/demo/savers/${NINA}`)).json();
  const { plans } = await getSaver();
  // Its money is needed earlier.
  const proche = { ...plans[1], idDispositif: '6105', libelleDispositif: 'PER collectif, logement' };
  proche.profilePilotageDto = { ...proche.profilePilotageDto!, dateHorizonPlacement: '2035-09-01T00:00:00.000+0200' };
  await demo.putSaver(NINA, { plans: [...plans, proche] });
  await logInTo(page, '/dispositif/PERCO501', NINA);
  await expect(page.getByText('Date visée : septembre 2035')).toBeVisible();
  await expectAccessible(page);
  await page.getByRole('link', { name: 'Gestion pilotée' }).first().click();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('PER collectif');
  await expect(page.locator('.montant--total')).toHaveText(/^3.500/);
  await expect(page.getByText('« PER collectif, logement » a un autre risque')).toContainText('septembre 2035');
  await page.getByRole('button', { name: 'Changer le risque' }).click();
  const dialog = page.getByRole('dialog');
  await expect(dialog).toContainText("C'est votre choix actuel.");
  await expect(dialog.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  await dialog.getByLabel('Quel risque').selectOption('Prudent');
  await dialog.getByRole('button', { name: 'Continuer' }).click();
  await expect(dialog).toContainText(/3.100,00.€ sont placés/);
  await expect(dialog).toContainText(/proposé pour .\sPER collectif, cotisations\s.\s: rien n'y change/);
  await demo.fault({ path: '/optionsPilotage/dispositif/6102', status: 422 });
  await dialog.getByRole('button', { name: 'Confirmer' }).click();
  await expect(dialog.getByRole('alert')).toContainText('enregistré pour « PER collectif, épargne salariale »');
  // Still refused, it is still named.
  await dialog.getByRole('button', { name: 'Confirmer' }).click();
  await expect.poll(() => demo.sent(/optionsPilotage/)).toHaveLength(3);
  await expect(dialog.getByRole('alert')).toContainText('« PER collectif, épargne salariale »');
  await demo.repair();
  await dialog.getByRole('button', { name: 'Confirmer' }).click();
  await expect(dialog).toBeHidden();
  await expect(page.getByText('« PER collectif, cotisations » a un autre risque')).toBeVisible();
  await expect(page.locator('.montant--total')).toHaveText(/^3.100/);
  expect((await getSaver()).plans.at(-1)).toEqual(proche);
  const changes = (await demo.sent(/optionsPilotage/)).map(({ url }) => url.split('/').at(-1));
  expect(changes.sort()).toEqual(['6102', '6102', '6102', '6103']);
  await expectAccessible(page);
  // Without gains, what is held is told, not what was paid in.
  await page.goto('/#/dispositif/PERCO501/detail-origine');
  await expect(page.getByRole('heading', { name: 'Vos fonds' })).toBeVisible();
  await expect(page.locator('main')).not.toContainText('Versé');
});

it('a plan that takes no payment shows the documents of its funds to who changes them', async ({ page, demo }) => {
  await logIn(page, NINA);
  // The last page alone waits for the documents, also where the holdings were asked for again meanwhile.
  await demo.fault({ path: 'avoirsEligibles', status: 500, once: true });
  await demo.fault({ path: 'entreprise/501/dispositifs', delay: 6000, once: true });
  let isRecu = false;
  page.on('response', (response) => (isRecu ||= response.url().includes('entreprise/501/dispositifs')));
  await page.goto('/#/arbitrage');
  await expect(page.getByText("Ce plan n'a pas pu s'ouvrir")).toBeVisible();
  await page.getByRole('button', { name: 'Continuer' }).click();
  await page.getByRole('radio', { name: /Monétaire/ }).check();
  expect(isRecu).toBe(false);
  await page.getByText("Ne déplacer que l'argent de certaines dates").click();
  await expect(page.getByRole('checkbox')).toHaveCount(2);
  await page.getByRole('button', { name: 'Continuer' }).click();
  await page
    .getByRole('listitem')
    .filter({ hasText: 'Obligations Europe' })
    .getByRole('button', { name: / ici/ })
    .click();
  await page.getByRole('button', { name: 'Continuer' }).click();
  await expect(page.getByRole('link', { name: /^Document/ })).toBeVisible();
});
