import { type Locator, type Page } from '@playwright/test';
import { avoir, dansAnnees } from '../demo-backend/argent/portefeuille.ts';
import { jour, joursOuvresApres, minuit, veille } from '../demo-backend/commun/jours.ts';
import type { Plan, Saver } from '../demo-backend/commun/saver.ts';
import { SAVERS } from '../demo-backend/savers/index.ts';
import { contratRetraite, pee, perCol, pilote } from '../demo-backend/savers/plans.ts';
import { copyTab } from './losses.ts';
import {
  confirmByCode,
  type Demo,
  expect,
  expectAccessible,
  expectKept,
  expectReadable,
  expectSaid,
  goOn,
  it,
  logIn,
  logInTo,
  read,
  tabTo,
  test,
} from './support.ts';

const CAMILLE = '12345678';
const LEO = '92345678';
/** Holds each pocket of a plan. */
const MARTHE = '65432178';
const [VERSEMENT] = SAVERS['71234568'].versementsProgrammes!;
const orders = async (demo: Demo) => (await demo.sent<Order>(/arbitragesEtendus$/)).map(({ body }) => body);

interface Order {
  dispositifs: { idSource: string; idCible: string; fonds: Line[] }[];
  [field: string]: unknown;
}
interface Line {
  idSource: string;
  idCible: string;
  nbParts: number;
  echeances: { dateEcheance: string; nbParts: number }[];
}

/** 75 parts of a euro on one day, 600 on another. */
async function holdTwoDates(page: Page, demo: Demo, autres = 0) {
  const { plans }: Saver = await (await page.request.get(`/demo/savers/${CAMILLE}`)).json();
  const avoirs = [
    { idFonds: '109', nbParts: 75, echeance: '2097-01-01' },
    { idFonds: '109', nbParts: 600, echeance: '2098-01-01' },
    { idFonds: '101', nbParts: 10, echeance: '2099-01-01' },
  ];
  await demo.putSaver(CAMILLE, { plans: [{ ...plans[0], avoirs }, ...plans.slice(1, 1 + autres)] });
}

/** From the fund to what becomes of its money: it stays in its plan unless the saver asks for another. */
async function deplacer(page: Page) {
  await goOn(page);
  await expect(page).toHaveURL(/choix-cible/);
}

/** Up to the funds that get what the saver has in shares; he holds one other fund. */
async function vendreActions(page: Page, demo: Demo) {
  const avoirs = [
    { idFonds: '104', nbParts: 60 },
    { idFonds: '101', nbParts: 40 },
  ];
  await demo.putSaver(CAMILLE, { plans: [pee('501', avoirs, { idDispositif: '8801' })] });
  await logInTo(page, '/arbitrage');
  await page.getByRole('radio', { name: /Actions Monde/ }).check();
  await deplacer(page);
}

/** Up to the funds of the plan that the money comes from. */
async function openFunds(page: Page, fund: RegExp, amount: string) {
  await page.goto('/#/arbitrage');
  await page.getByRole('radio', { name: /Ateliers du Lac/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: fund }).check();
  await page.getByLabel('Montant à déplacer').fill(amount);
  await deplacer(page);
}

/** All that the saver has to agree to: also that money will be locked. */
async function accepter(page: Page) {
  await expect(page.getByRole('heading', { name: "Vérifiez avant d'envoyer" })).toBeVisible();
  await page.getByRole('checkbox').first().waitFor();
  for (const box of await page.getByRole('checkbox').all()) await box.check();
}

async function openConfirmation(page: Page) {
  await goOn(page);
  await expect(page).toHaveURL(/recapitulatif$/);
  await accepter(page);
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  return page.getByRole('dialog');
}

/** Each month, from next month on. */
const verser = (idDispositif: string, nomFonds: string, montantNet: number) => ({
  ...VERSEMENT,
  idOperation: `V-${montantNet}`,
  idDispositif,
  montantNet,
  dateProchainInvestissement: minuit(jour(40)),
  vvpInstruction: [{ ...VERSEMENT.vvpInstruction![0], idDispositif, nomFonds, montantNet }],
});

/** The line takes all that is left. */
const prendreLeReste = (page: Page, ligne: string) =>
  page.getByRole('listitem').filter({ hasText: ligne }).getByRole('button', { name: / ici/ }).click();

it('money of two dates goes to two funds, and the home screen shows it', async ({ page, demo }) => {
  await holdTwoDates(page, demo);
  await logIn(page);
  // The only plan needs no question.
  await page.getByRole('link', { name: 'Changer de fonds' }).click();
  await expect(page).toHaveURL(/choix-source/);
  await expectAccessible(page);
  await page.getByText("Ne déplacer que l'argent de certaines dates").click();
  await page.getByRole('radio', { name: /Fonds en euros/ }).check();
  // All is all again once each date is back; the list stays open meanwhile.
  await page.getByLabel('1er janvier 2097').uncheck();
  await expectSaid(page, /^Vous pouvez déplacer 843,18\s€ de votre PEE, aux dates cochées/);
  await expect(page.getByLabel('Montant à déplacer')).toHaveValue('600,00');
  await expect(page.getByText(/^C'est tout ce que ce fonds a aux dates cochées/)).toBeVisible();
  await page.getByLabel('1er janvier 2098').uncheck();
  await expectSaid(page, /^Il faut au moins une date/);
  await page.getByLabel('1er janvier 2099').click();
  await expect(page.getByLabel('1er janvier 2099')).toBeChecked();
  await expect(page.getByRole('radio', { name: /Fonds en euros.*Rien aux dates cochées/s })).toBeDisabled();
  await expect(page.getByText("Ce fonds n'a rien à déplacer aux dates cochées.")).toBeVisible();
  await expect(page.getByLabel('Montant à déplacer')).toHaveCount(0);
  await page.getByLabel('1er janvier 2098').check();
  await page.getByLabel('1er janvier 2097').check();
  await expect(page.getByText('Il faut au moins une date')).toHaveCount(0);
  await expect(page.getByLabel('Montant à déplacer')).toHaveValue('675,00');
  await page.getByLabel('1er janvier 2099').uncheck();
  await page.getByLabel('Montant à déplacer').fill('1000');
  await expect(page.getByLabel('Montant à déplacer')).toHaveValue('675,00');
  await expect(page.getByText(/^Au plus 675,00\s€$/)).toBeVisible();
  await page.getByLabel('Montant à déplacer').fill('');
  await expect(page.getByText(/^Soit .* parts$/)).toHaveCount(0);
  await page.getByLabel('Montant à déplacer').fill('450');
  await expect(page.getByText('Au plus')).toHaveCount(0);
  await page.getByRole('button', { name: 'Attendre un prix' }).click();
  await expect(page.getByRole('dialog')).toContainText("Si ce prix n'est jamais atteint");
  await page.getByRole('dialog').getByRole('textbox').fill('12,5');
  await page.getByRole('dialog').getByRole('button', { name: 'Enregistrer' }).click();
  await expect(page.getByRole('dialog')).toBeHidden();
  await expectAccessible(page);
  await deplacer(page);
  await page.getByLabel('Monétaire').fill('90');
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  await expect(page.getByText('Risque de cet argent')).toHaveCount(0);
  await page.getByLabel('Obligations Europe').fill('500');
  await expect(page.getByLabel('Obligations Europe')).toHaveValue('360,00');
  await expect(page.getByText('Risque de cet argent')).toBeVisible();
  await expectAccessible(page);

  const dialog = await openConfirmation(page);
  const dates = /Date de déblocage de cet argent : 1er janvier 2097, 1er janvier 2098/;
  await expect.poll(() => read(page)).toMatch(dates);
  await expect.poll(() => read(dialog)).toMatch(dates);
  await page.getByLabel('Code envoyé').fill('000000');
  await dialog.getByRole('button', { name: 'Confirmer' }).click();
  await expect(dialog.getByRole('alert')).toContainText("n'est pas le bon");
  await expect(page.getByLabel('Code envoyé')).toHaveValue('');
  await expectAccessible(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Votre demande est enregistrée');
  await expect(page.getByRole('listitem').filter({ hasText: 'Vente demandée quand' })).toContainText(
    /La part du fonds\s+est au-dessus de\s+12,50/,
  );
  await expectAccessible(page);

  const order = (await orders(demo)).at(-1)!;
  expect(order).toMatchObject({
    numeroOperation: 1,
    securityType: 'sms',
    seuil: { seuil: 12.5, sensPlancher: true },
  });
  const [{ fonds }] = order.dispositifs;
  expect(
    fonds.map(({ idCible, nbParts, echeances }) => [idCible, nbParts, ...echeances.map((e) => e.nbParts)]),
  ).toEqual([
    ['101', 90, 10, 80],
    ['102', 360, 40, 320],
  ]);

  await page.getByRole('link', { name: "Retour à l'accueil" }).click();
  await expect(page.getByText('En cours')).toBeVisible();
  await expect.poll(() => read(page)).toContain('Changement de fonds');
  await page.goto('/#/operations');
  await expect(page.getByRole('button', { name: /Changement de fonds\s*environ\s*450,00/ }).first()).toBeVisible();
  await page.goBack();
  await page.goBack();
  await expect(page).not.toHaveURL(/recapitulatif/);
});

it('who moves money out of one of several pockets reads which, also once it is sent', async ({ page, demo }) => {
  await logInTo(page, '/arbitrage', MARTHE);
  await page.getByRole('radio', { name: /versements déduits/ }).check();
  await goOn(page);
  await expect.poll(() => read(page)).toContain('€ de votre PER collectif, versements déduits.');
  await page.getByRole('radio', { name: /Obligations Europe/ }).check();
  await goOn(page);
  await expect.poll(() => read(page)).toContain('dans votre PER collectif, versements déduits (Ateliers du Lac)');
  await page.getByRole('button', { name: /^Tout ici.*Monétaire/ }).click();
  await goOn(page);
  const phrase = 'quittent « Obligations Europe, PER collectif, versements déduits » pour « Monétaire »';
  await expect.poll(() => read(page)).toContain(phrase);
  await page.getByLabel("J'ai lu les documents").check();
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect(page.getByRole('listitem').filter({ hasText: 'Vous vendez' })).toContainText(
    'PER collectif, versements déduits',
  );
  await page.goto('/#/operations');
  await page.getByRole('button', { name: /Changement de fonds/ }).click();
  await expect(page.getByText('Sera placé dans « PER collectif, versements déduits »')).toBeVisible();
});

it('who moves money into one of several pockets signs which', async ({ page }) => {
  await logInTo(page, '/arbitrage', MARTHE);
  await page.getByRole('radio', { name: /^PEE.*Ateliers du Lac/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: /Monétaire/ }).check();
  await goOn(page);
  await page.getByRole('link', { name: 'Placer dans un autre plan' }).click();
  await page.getByRole('button', { name: 'Effacer : PEE' }).click();
  await page.getByRole('button', { name: /^Tout ici.*PER collectif/ }).click();
  await goOn(page);
  await page.getByRole('button', { name: /^Tout ici.*Obligations Europe/ }).click();
  await goOn(page);
  const phrase = 'pour « Obligations Europe, PER collectif, versements de votre entreprise »';
  await expect.poll(() => read(page)).toContain(phrase);
});

test('that a fund is being replaced wants an answer: Escape gives none', async ({ page }) => {
  const remplace = { modeTraitementII: 'GEL_OST', dateDebutTrtII: minuit(jour(-5)), dateFinTrtII: minuit(jour(5)) };
  await page.route(/avoirsEligibles|positions/, async (route) => {
    const reponse = await route.fetch();
    const texte = (await reponse.text()).replaceAll('"idFonds"', `${JSON.stringify(remplace).slice(1, -1)},"idFonds"`);
    await route.fulfill({ response: reponse, body: texte });
  });
  await logInTo(page, '/arbitrage');
  await page.getByRole('radio', { name: /Ateliers du Lac/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: /Monétaire.*À lire d'abord/ }).click();
  const dialog = page.getByRole('dialog', { name: /Monétaire/ });
  await expect(dialog).toContainText('en cours de remplacement');
  await page.keyboard.press('Escape');
  await expect(dialog).toBeVisible();
  // With large letters no word of it is hidden between its title and its buttons.
  await page.setViewportSize({ width: 320, height: 640 });
  await page.addStyleTag({ content: 'html { font-size: 200% }' });
  const isEntier = () =>
    dialog.locator('mat-dialog-content').evaluate((texte) => texte.scrollHeight <= texte.clientHeight);
  await expect.poll(isEntier).toBe(true);
  await dialog.getByRole('button', { name: 'Choisir un autre fonds' }).click();
  await expect(dialog).toBeHidden();
  await expect(page.getByRole('radio', { name: /Monétaire/ })).not.toBeChecked();
});

it('money that will be locked until retirement is told beside the choice, and has to be accepted', async ({
  page,
  demo,
}) => {
  await logInTo(page, '/arbitrage');
  await page.getByRole('radio', { name: /Ateliers du Lac/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: /Actions Monde/ }).check();
  await deplacer(page);
  await page.getByRole('link', { name: 'Placer dans un autre plan' }).click();
  await expect(page.getByText('disponibles aujourd')).toHaveCount(0);
  await page.getByRole('link', { name: 'Retour' }).click();
  await goOn(page);
  // Amounts that were filled in for the saver give way to those that he types.
  await page.getByLabel(/^PER collectif/).fill('8000');
  await expect(page.getByLabel(/^PEE/)).toHaveValue(/^5\s375,47$/);
  const perte = /4\s784,88\s€ disponibles aujourd'hui seront bloqués jusqu'à la retraite/;
  await expect(page.getByText(perte)).toBeVisible();
  await expectSaid(page, perte);
  await expect(page.getByRole('button', { name: /plus tôt \?\s*PER collectif/ })).toBeVisible();
  await goOn(page);
  await prendreLeReste(page, 'Monétaire');
  await goOn(page);
  await expect(page.getByText(perte)).toBeVisible();
  await goOn(page);
  const achat = await page.getByRole('listitem').filter({ hasText: 'Achat au prix du' }).innerText();
  const [jour] = /\d+(?=(er)?\s\p{L}+\s\d{4})/u.exec(achat)!;
  await page.getByLabel("J'ai lu les documents").check();
  await expect(page.getByRole('button', { name: 'Envoyer', exact: true })).toBeDisabled();
  await page.getByLabel("J'ai compris").check();
  const bloque = /\. [78] \d+,\d\d € : bloqué jusqu'à votre retraite\./;
  await expect.poll(() => read(page.locator('main header'))).toMatch(bloque);
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await expect.poll(() => read(page.getByRole('dialog'))).toMatch(bloque);
  await confirmByCode(page, demo);
  await expect.poll(() => read(page.getByRole('status'))).toMatch(bloque);
  await expect(page.getByRole('listitem').filter({ hasText: 'Vous vendez' })).toContainText('13 375,47');
  await expect(page.getByText(perte)).toBeVisible();

  await page.getByRole('link', { name: "Retour à l'accueil" }).click();
  await page.getByRole('button', { name: /Changement de fonds/ }).click();
  await expect(page.getByRole('dialog')).toContainText(new RegExp(`Achat des nouveaux fonds\\s*Prévu le 0?${jour}\\D`));
  await expect(page.getByRole('dialog')).toContainText("Bloqué jusqu'à votre retraite");
  // 15 314,95 € were available; the prices have moved since.
  const [{ idOpeInd: operation }] = (await (await page.request.get(`/demo/savers/${CAMILLE}`)).json()).operations;
  await demo.jour({ operation, statut: 'CPTA' });
  await logIn(page);
  await expect(page.getByRole('main')).toContainText(/Maintenant\s*10\s[3-7]\d\d,\d\d\s€/);
});

it('money that was sold elsewhere meanwhile: the page says so, and what it shows is what leaves', async ({
  page,
  demo,
}) => {
  await holdTwoDates(page, demo);
  await logInTo(page, '/arbitrage');
  await page.getByRole('radio', { name: /Fonds en euros/ }).check();
  await deplacer(page);
  await page.getByLabel('Monétaire').fill('225');
  await prendreLeReste(page, 'Obligations Europe');
  await goOn(page);
  await accepter(page);
  const { plans } = await (await page.request.get(`/demo/savers/${CAMILLE}`)).json();
  const avoirs = [{ idFonds: '109', nbParts: 300, echeance: '2098-01-01' }];
  await demo.putSaver(CAMILLE, { plans: [{ ...(plans as Plan[])[0], avoirs }] });

  // The signed order is out of date: nothing leaves, and the order is read anew.
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await confirmByCode(page, demo);
  await expect(page.getByRole('alert')).toContainText("Rien n'est parti");
  expect(await orders(demo)).toHaveLength(0);
  for (const message of [/300,00\s€ au lieu de 675,00\s€/, /675,00\s€.*300,00\s€/]) {
    await expect(page.getByRole('alert')).toContainText(message);
    await expect(page.getByRole('button', { name: 'Envoyer', exact: true })).toBeDisabled();
    await expect.poll(() => read(page)).toMatch(/Vous vendez .*300,0 parts 300,00 €.* 100,00 € .* 200,00 €/);
    await page.reload();
  }
  await accepter(page);
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await expect(page.getByRole('dialog')).toContainText(/300,00\s€/);
  await confirmByCode(page, demo);
  await expect(page.getByRole('status')).toContainText(/300,00\s€ quittent/);
  const parts = (await orders(demo)).at(-1)!.dispositifs.flatMap(({ fonds }) => fonds.map(({ nbParts }) => nbParts));
  expect(parts).toEqual([100, 200]);
});

it("company savings go to the employer's part of a retirement plan, which the order opens", async ({ page, demo }) => {
  const RETRAITE = '2100-01-01';
  const gestion = pilote('Prudent', 'PRUDENT', '2050-09-01T00:00:00.000+0100');
  const deduits = { ...gestion, naturePoche: 'VVDF', libelleDispositif: 'Versements déduits' };
  await demo.putSaver(CAMILLE, {
    plans: [
      pee('501', [{ idFonds: '104', nbParts: 60 }], { idDispositif: '8801' }),
      perCol('501', [{ idFonds: '107', nbParts: 10, echeance: RETRAITE }], { idDispositif: '8802', ...deduits }),
    ],
  });
  const getPoches = async () => {
    const { plans }: Saver = await (await page.request.get(`/demo/savers/${CAMILLE}`)).json();
    return plans.map(({ idDispositif, libelleDispositif }) => [idDispositif, libelleDispositif]);
  };
  await logInTo(page, '/arbitrage');
  await page.getByRole('radio', { name: /Actions Monde/ }).check();
  await deplacer(page);
  await page.getByRole('link', { name: 'Placer dans un autre plan' }).click();
  await page.getByRole('button', { name: 'Effacer : PEE' }).click();
  await prendreLeReste(page, 'PER collectif');
  await goOn(page);
  await expect(page.getByText('Gestion pilotée : Prudent')).toBeVisible();
  await expect(page.getByText("n'a pas pu")).toHaveCount(0);
  expect(await getPoches()).toHaveLength(2);
  await openConfirmation(page);
  await expect.poll(() => read(page)).toContain('pour « Gestion pilotée : Prudent, PER collectif »');
  await expect.poll(() => read(page)).toContain('Partie « épargne salariale » de ce plan');
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  expect((await getPoches()).slice(1)).toEqual([
    ['8802', 'Versements déduits'],
    ['8802ES', 'Épargne salariale'],
  ]);
});

test('the foot of a step covers nothing of the amount that is typed, whatever it says', async ({ page, demo }) => {
  const garanti = pee('501', [{ idFonds: '109', nbParts: 100 }], { idDispositif: '8801' });
  await demo.putSaver(CAMILLE, { plans: [garanti], operations: [] });
  await logInTo(page, '/arbitrage');
  await page.getByRole('radio').first().check();
  await deplacer(page);
  // The phone's keyboard is open.
  await page.setViewportSize({ width: 390, height: 450 });
  const champ = page.getByLabel('Actions Monde');
  const getEcart = () =>
    champ.evaluate((un) => {
      const pied = document.querySelector('.pied')!;
      return pied.getBoundingClientRect().top - un.getBoundingClientRect().bottom;
    });
  // A tap does not scroll.
  await champ.evaluate((un: HTMLElement) => {
    scrollBy(0, un.getBoundingClientRect().bottom - innerHeight);
    un.focus({ preventScroll: true });
  });
  await page.keyboard.type('100');
  await expect(page.getByText("Moins d'argent sera garanti")).toBeVisible();
  await expect.poll(getEcart).toBeGreaterThan(0);
});

it('in percent, without dates, over three plans', async ({ page, demo }) => {
  await logInTo(page, '/arbitrage');
  await page.getByRole('radio', { name: /Fonderie Morel/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: /Obligations Europe/ }).check();
  await page.getByLabel('Montant à déplacer').fill('1000');
  await deplacer(page);
  await page.getByRole('link', { name: 'Placer dans un autre plan' }).click();
  await page.getByRole('button', { name: 'Effacer : PEE' }).click();
  await expect(page.getByLabel(/^PEE\s*Fonderie/)).toBeFocused();
  await page.getByLabel(/^PEE\s*Ateliers/).fill('100');
  await expect(page.getByLabel(/^PEE\s*Fonderie/)).toHaveValue('');
  await page.getByLabel(/^PEE\s*Fonderie/).fill('300');
  await page.getByLabel(/^PEE\s*Ateliers/).fill('450,50');
  await prendreLeReste(page, 'PER collectif');
  await goOn(page);
  for (const [place, plan] of ['PEE', 'PER collectif', 'PEE'].entries()) {
    if (place) {
      await goOn(page);
      await expect(page).toHaveURL(/choix-cible/);
      await page.goto('/#/arbitrage/recapitulatif');
      await expect(page).toHaveURL(/#\/arbitrage$/);
      await page.goBack();
    }
    await expect(page.locator('main header')).toContainText(`dans votre ${plan}`);
    // A piloted plan takes its share as a whole.
    if (plan === 'PER collectif') await expect(page.locator('main')).toContainText('249,50');
    else {
      // Percent, once chosen, holds for the next plan too.
      const pourcentage = page.getByRole('button', { name: 'Pourcentage' });
      await expect(pourcentage).toHaveAttribute('aria-pressed', String(place > 0));
      await pourcentage.click();
      await page.getByLabel('Monétaire').fill('70');
      await page.getByLabel('Solidaire Équilibre').fill('50');
      await expect(page.getByLabel('Solidaire Équilibre')).toHaveValue('30,00');
    }
  }
  await openConfirmation(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  const [{ dispositifs }] = await orders(demo);
  expect(dispositifs).toHaveLength(3);
  const lines = dispositifs.flatMap(({ fonds }) => fonds);
  expect(lines.every(({ echeances }) => !echeances.length)).toBe(true);
  expect(lines.reduce((sum, { nbParts }) => sum + nbParts, 0)).toBeCloseTo(1000 / 31.47, 4);
  // Purchases follow the sale.
  const jours = (await demo.requests(/dateVl\?/)).map(({ url }) => new URL(url, 'http://x').searchParams);
  const [vente, achats] = jours.slice(-2).map((params) => [params.get('listeId'), params.has('dtAnnonce')]);
  expect([vente, achats]).toEqual([
    [lines[0].idSource, false],
    // The piloted plan buys two funds.
    [[...new Set(lines.map(({ idCible }) => idCible)), '108'].join(), true],
  ]);
  // Two plans of one name are told apart, and the next switch begins with the usual plan.
  await expect(page.getByRole('status')).toContainText(/Monétaire, PEE \(Ateliers du Lac\).*Monétaire, PEE \(Fonderie/);
  // One fund moves at a time: the way to the next stands before the details.
  const autre = page.getByRole('link', { name: 'Faire un autre changement' });
  await expect(autre.or(page.locator('app-effet-ordre')).first()).toHaveText('Faire un autre changement');
  await autre.click();
  await page.getByRole('radio', { name: /Fonderie Morel/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: /Obligations Europe/ }).check();
  await deplacer(page);
});

it('who goes back in a switch, and on again, finds what was filled in, until an earlier answer changes', async ({
  page,
  demo,
}) => {
  await holdTwoDates(page, demo, 3);
  await logInTo(page, '/arbitrage');
  await page
    .getByRole('radio', { name: /Ateliers du Lac/ })
    .first()
    .check();
  await goOn(page);
  await page.getByText("Ne déplacer que l'argent de certaines dates").click();
  await page.getByRole('radio', { name: /Fonds en euros/ }).check();
  await page.getByLabel('1er janvier 2097').uncheck();
  const montant = page.getByLabel('Montant à déplacer');
  await montant.fill('500');
  await page.getByRole('button', { name: 'Attendre un prix' }).click();
  await page.getByRole('dialog').getByRole('textbox').fill('12,5');
  await page.getByRole('dialog').getByRole('button', { name: 'Enregistrer' }).click();
  await expectKept(page);
  await expect(page.getByText(/^12,50/)).toBeVisible();
  await expect(page.locator('details[open]').getByLabel('1er janvier 2097')).toBeVisible();
  await deplacer(page);
  await page.getByRole('link', { name: 'Placer dans un autre plan' }).click();
  await page.getByLabel(/^PER collectif/).fill('200');
  await expectKept(page);
  // What was filled in for the saver gives way still.
  await page.getByLabel(/^PER collectif/).fill('300');
  await expect(page.getByLabel(/^PEE/)).toHaveValue('200,00');
  await goOn(page);
  await page.getByRole('button', { name: 'Pourcentage' }).click();
  await page.getByLabel('Monétaire').fill('70');
  await expectKept(page);

  for (const adresse of [/choix-dispositif$/, /choix-source$/]) {
    await page.getByRole('link', { name: 'Retour' }).click();
    await expect(page).toHaveURL(adresse);
  }
  await montant.fill('400');
  await goOn(page);
  await expect(page.getByLabel(/^PER collectif/)).toHaveValue('');
  await goOn(page);
  await expect(page.getByLabel('Monétaire')).toHaveValue('');
});

it('who comes back to the plans finds that the one that was filled in gives way still, and keeps what was typed', async ({
  page,
}) => {
  await logInTo(page, '/arbitrage');
  await openFunds(page, /Monétaire/, '500');
  await page.getByRole('link', { name: 'Placer dans un autre plan' }).click();
  const [pee, per] = [page.getByLabel(/^PEE\s*Ateliers/), page.getByLabel(/^PER collectif/)];
  const revenir = async () => {
    await goOn(page);
    await page.getByRole('link', { name: 'Retour' }).click();
  };
  await per.fill('200');
  await expect(pee).toHaveValue('300,00');
  await revenir();
  await per.fill('');
  await expect(pee).toHaveValue('500,00');
  await pee.fill('400');
  await per.fill('100');
  await revenir();
  await per.fill('300');
  await expect(pee).toHaveValue('400,00');
  await expect(page.getByText('Au plus 100,00')).toBeVisible();
});

it('a piloted plan moves as a whole, over two plans, and nothing is left behind', async ({ page, demo }) => {
  const { plans } = await (await page.request.get(`/demo/savers/${CAMILLE}`)).json();
  const [plan] = plans as Plan[];
  const avoirs = [
    { idFonds: '107', nbParts: 6.1234 },
    { idFonds: '108', nbParts: 8.0001 },
  ];
  const pilote = {
    ...plan,
    idDispositif: '1',
    codeDispositifMetier: 'PILOTE',
    modeGestionDispositif: 'PILOTE',
    avoirs,
  };
  const libres = ['A', 'B'].map((code) => ({
    ...plan,
    idDispositif: code,
    codeDispositifMetier: code,
    libelleDispositifMetier: `Plan ${code}`,
    avoirs: [],
  }));
  const notice = { code: 'INFO', codeMaquetteAlerte: 'LIBRE', categorie: 'ARBITRAGE_FONDS_POPIN', title: 'À savoir' };
  await demo.putSaver(CAMILLE, {
    plans: [pilote, ...libres] as Plan[],
    versementsProgrammes: [verser('1', 'Horizon Croissance', 50)],
    alertes: [{ ...notice, listeFonds: ['108'], body: '<p>Ce fonds baisse.</p>' }],
  });
  await logInTo(page, '/arbitrage');
  // The piloted plan is the only one with money: the question which plan is passed.
  await page.getByRole('radio', { name: /^Gestion pilotée/ }).click();
  await expect(page.getByRole('dialog', { name: /Horizon Croissance/ })).toContainText('Ce fonds baisse');
  await page.getByRole('dialog').getByRole('button', { name: "J'ai lu" }).click();
  await expect(page.getByRole('button', { name: /cours|seuil|prix/i })).toHaveCount(0);
  await goOn(page);
  await page.getByLabel('Plan A').fill('100');
  await prendreLeReste(page, 'Plan B');
  await goOn(page);
  for (const code of ['A', 'B']) {
    await expect(page.locator('main header')).toContainText(`dans votre Plan ${code}`);
    if (code === 'B') await page.getByRole('button', { name: 'Pourcentage' }).click();
    await prendreLeReste(page, 'Monétaire');
    if (code === 'A') await goOn(page);
  }
  await openConfirmation(page);
  await expect.poll(() => read(page)).toContain('quittent « Gestion pilotée');
  await expect.poll(() => read(page)).toContain('de 50,00 € achètera encore « Gestion pilotée');
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  const [{ dispositifs }] = await orders(demo);
  expect(dispositifs.map(({ idSource, idCible }) => [idSource, idCible])).toEqual([
    ['1', 'A'],
    ['1', 'B'],
  ]);
  const getSaver = async () => (await page.request.get(`/demo/savers/${CAMILLE}`)).json();
  await demo.jour({ operation: (await getSaver()).operations[0].idOpeInd, statut: 'CPTA' });
  expect(((await getSaver()).plans as Plan[])[0].avoirs).toEqual([]);
});

const UNKNOWN = [
  { cut: 'before' as const },
  { cut: 'after' as const },
  ...[500, 503, 520, 408].map((status) => ({ status, done: true })),
];
for (const fault of UNKNOWN) {
  it(`the submission meets ${JSON.stringify(fault)}: never two orders, and the truth told`, async ({ page, demo }) => {
    await logIn(page);
    // An order of the same day is not taken for this one.
    await openFunds(page, /Monétaire/, '10');
    await page.getByLabel('Obligations Europe').fill('10');
    await openConfirmation(page);
    await confirmByCode(page, demo);
    await expect(page).toHaveURL(/synthese$/);
    await openFunds(page, /Monétaire/, '100');
    await page.getByLabel('Obligations Europe').fill('100');
    await openConfirmation(page);
    await demo.fault({ path: '/arbitragesEtendus', ...fault });
    await confirmByCode(page, demo);
    const isArrive = !('cut' in fault && fault.cut === 'before');
    const titre = isArrive ? 'Votre demande est enregistrée' : 'Nous ne savons pas';
    await expect(page.getByRole('heading', { level: 1 })).toContainText(titre);
    // An order that is found ends as one that was answered.
    await expect(page.getByText(isArrive ? '100,00\u00a0€ quittent' : 'Nous ne la voyons pas')).toBeVisible();
    await expectAccessible(page);
    await expect(page.getByRole('button', { name: 'Envoyer', exact: true })).toHaveCount(0);
    await page.goBack();
    await expect(page.getByRole('heading', { level: 1 })).toContainText(isArrive ? 'Camille' : titre);
    if (!isArrive) await page.getByRole('link', { name: "Retour à l'accueil" }).click();
    await expect(page.getByRole('heading', { level: 1 })).toContainText('Camille');
    // The browser repeats by itself what it lost; the saver proved one order.
    expect(new Set((await orders(demo)).map(({ codeVerify }) => codeVerify)).size).toBe(2);
    const { operations = [] }: Saver = await (await page.request.get(`/demo/savers/${CAMILLE}`)).json();
    expect(operations.filter(({ type }) => type === 'ARB')).toHaveLength(isArrive ? 2 : 1);
  });
}

it('a refused order says why, and can be sent again', async ({ page, demo }) => {
  await logInTo(page, '/arbitrage');
  await openFunds(page, /Monétaire/, '100');
  await page.getByLabel('Obligations Europe').fill('100');
  await openConfirmation(page);
  // Without a last look at the savings nothing leaves.
  await demo.fault({ path: 'arbitrages/dispositifsEligibles', status: 500, once: true });
  await confirmByCode(page, demo);
  await expect(page.getByRole('alert')).toContainText("rien n'a été envoyé");
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(page.getByRole('button', { name: 'Envoyer', exact: true })).toBeFocused();
  expect(await orders(demo)).toEqual([]);
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await page.getByLabel('Code envoyé').waitFor();
  await demo.fault({ path: '/arbitragesEtendus', status: 422, body: { message: 'Ce fonds est fermé.' }, once: true });
  await confirmByCode(page, demo);
  await expect(page.getByRole('alert')).toContainText('Ce fonds est fermé.');
  await accepter(page);
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await expect(page.getByLabel('Code envoyé')).toBeVisible();
  const renvoyer = page.getByRole('button', { name: 'Envoyer un nouveau code' });
  await renvoyer.click();
  await expect(page.getByText('Un nouveau code est parti')).toBeVisible();
  await expect(renvoyer).toHaveAttribute('aria-disabled', 'true');
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
});

it('what a switch costs is told from its document; the order leaves without', async ({ page, demo }) => {
  const liste = { path: 'entreprise/501/documents' };
  const prix = page.getByRole('button', { name: 'Conditions tarifaires' });
  const encore = page.getByRole('button', { name: 'Réessayer' });
  await logInTo(page, '/arbitrage');
  await openFunds(page, /Monétaire/, '100');
  await page.getByLabel('Obligations Europe').fill('100');
  await demo.fault({ ...liste, status: 200, body: [] });
  await goOn(page);
  await expect(page.getByText('voyez « Les frais de vos plans », dans votre profil')).toBeVisible();
  await expect(prix).toHaveCount(0);

  await demo.repair();
  await demo.fault({ ...liste, status: 500 });
  await page.getByRole('link', { name: 'Retour' }).click();
  await goOn(page);
  await expect(page.getByText("Le document qui dit son prix ne s'affiche pas")).toBeVisible();
  await accepter(page);
  await expect(page.getByRole('button', { name: 'Envoyer', exact: true })).toBeEnabled();
  await demo.repair();
  await encore.click();
  await expect(page.getByText('le prix est dans ce document')).toBeVisible();
  await expect(prix).toBeVisible();
  await expect(encore).toHaveCount(0);
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
});

it('a switch does without the documents of a new account: its confirmation only recalls them', async ({
  page,
  demo,
}) => {
  const iban = {
    id: '1',
    flux: 'VIR',
    iban: 'FR7630006000011234567890189',
    codeBic: 'AGRIFRPP',
    statut: 'Actif',
  } as const;
  const demandes = [{ id: 'C', statut: 'ATT_PJ' as const, activites: [{ ibanVirement: {} }] }];
  await demo.putSaver(CAMILLE, { individu: { ibanDto: [iban] }, demandes });
  await logInTo(page, '/arbitrage');
  await openFunds(page, /Monétaire/, '100');
  await page.getByLabel('Obligations Europe').fill('100');
  await openConfirmation(page);
  await confirmByCode(page, demo);
  await expect.poll(() => read(page)).toMatch(/Référence de votre demande .* Envoyer un justificatif pour ce compte/);
  await expect(page.locator('.bouton--fort')).toHaveText(['Suivre ma demande']);
});

test('who leaves while the confirmation is slow has sent nothing, and is not asked later', async ({ page, demo }) => {
  await logInTo(page, '/arbitrage');
  await openFunds(page, /Monétaire/, '100');
  await page.getByLabel('Obligations Europe').fill('100');
  await demo.fault({ path: '/confirmOperation', delay: 1000 });
  await goOn(page);
  await accepter(page);
  await page.getByRole('button', { name: 'Envoyer', exact: true }).dblclick();
  await page.goBack();
  await expect(page).toHaveURL(/choix-cible/);
  await page.waitForTimeout(1500);
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

test('an order that left from a copy of the tab does not leave again', async ({ page, demo }) => {
  await logInTo(page, '/arbitrage');
  await openFunds(page, /Monétaire/, '100');
  await page.getByLabel('Obligations Europe').fill('100');
  await goOn(page);
  const copy = await copyTab(page);
  for (const tab of [page, copy]) {
    await tab.goto('/#/arbitrage/recapitulatif');
    await accepter(tab);
    await tab.getByRole('button', { name: 'Envoyer', exact: true }).click();
    await expect(tab.getByLabel('Code envoyé')).toBeVisible();
    await confirmByCode(tab, demo);
    await expect(tab.getByRole('heading', { level: 1 })).toContainText(
      tab === page ? 'Votre demande est enregistrée' : 'Votre demande est déjà partie',
    );
  }
  expect(await orders(demo)).toHaveLength(1);
});

it('the session ends while the code is being typed: the login opens, and no code is called wrong', async ({
  page,
  demo,
}) => {
  await logInTo(page, '/arbitrage');
  await openFunds(page, /Monétaire/, '100');
  await page.getByLabel('Obligations Europe').fill('100');
  await openConfirmation(page);
  await page.request.post('/demo/sessions/end');
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/connexion/);
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

test('a minute of silence, and two quick clicks', async ({ page, demo }) => {
  await page.clock.install();
  await logInTo(page, '/arbitrage');
  await openFunds(page, /Monétaire/, '100');
  await page.getByLabel('Obligations Europe').fill('100');
  await openConfirmation(page);
  await demo.fault({ path: '/arbitragesEtendus', delay: 30_000 });
  const { code = '' } = (await demo.messages()).at(-1)!;
  await page.getByLabel('Code envoyé').fill(code);
  await page.getByRole('dialog').getByRole('button', { name: 'Confirmer' }).dblclick();
  await expect.poll(async () => (await orders(demo)).length).toBe(1);
  await page.clock.runFor(61_000);
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Nous ne savons pas');
  expect(await orders(demo)).toHaveLength(1);
});

it('a reload does not send again an order on its way', async ({ page, demo }) => {
  await logInTo(page, '/arbitrage');
  await openFunds(page, /Monétaire/, '100');
  await page.getByLabel('Obligations Europe').fill('100');
  await openConfirmation(page);
  await demo.fault({ path: '/arbitragesEtendus', delay: 20_000 });
  await confirmByCode(page, demo);
  await expect.poll(async () => (await orders(demo)).length).toBe(1);
  await page.reload();
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Nous ne savons pas');
  await expect(page.getByRole('button', { name: 'Envoyer', exact: true })).toHaveCount(0);
  await demo.fault({ path: '/api/individu/dispositifs', status: 500 });
  await page.reload();
  await expect(page.getByRole('alert')).toContainText('Votre demande est déjà partie');
});

it('the only plan is not asked for, however slow the network', async ({ page, demo }) => {
  await holdTwoDates(page, demo);
  await logIn(page);
  await demo.fault({ path: '/avoirsEligibles', delay: 1500 });
  await page.getByRole('link', { name: 'Changer de fonds' }).click();
  await page.evaluate(() => {
    const asked = () => document.body.innerText.includes('Dans quel plan') && (document.body.dataset['asked'] = 'yes');
    new MutationObserver(asked).observe(document.body, { childList: true, subtree: true });
  });
  await expect(page).toHaveURL(/choix-source/);
  await expect(page.locator('body')).not.toHaveAttribute('data-asked');
});

test('a plan that is gone after a reload is chosen anew', async ({ page, demo }) => {
  await logInTo(page, '/arbitrage');
  await openFunds(page, /Monétaire/, '100');
  const { plans } = await (await page.request.get(`/demo/savers/${CAMILLE}`)).json();
  await page.getByLabel('Obligations Europe').fill('100');
  await goOn(page);
  await expect(page).toHaveURL(/recapitulatif$/);
  await demo.putSaver(CAMILLE, { plans: (plans as Plan[]).slice(1) });
  await page.reload();
  // The only one that is left needs no choice.
  await expect(page).toHaveURL(/choix-source$/);
  await expect(page.getByRole('radio').first()).toBeVisible();
  await expect(page.getByRole('radio', { checked: true })).toHaveCount(0);
});

test('a reload goes on, a typed address does not skip a step, a new switch starts afresh', async ({ page }) => {
  await logInTo(page, '/arbitrage/recapitulatif');
  await expect(page).toHaveURL(/#\/arbitrage$/);
  await openFunds(page, /Monétaire/, '100');
  await page.getByLabel('Obligations Europe').fill('60');
  await page.reload();
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Vers quels fonds');
  await page.getByRole('link', { name: 'Retour' }).click();
  await expect(page.getByLabel('Montant à déplacer')).toHaveValue('100,00');
  await page.getByRole('button', { name: 'Abandonner' }).click();
  await expectAccessible(page);
  await page.getByRole('dialog').getByRole('button', { name: 'Abandonner' }).click();
  await expect(page).toHaveURL(/#\/dashboard$/);
  await page.goto('/#/arbitrage/choix-source');
  await expect(page).toHaveURL(/#\/arbitrage$/);
  await expect(page.getByRole('radio', { checked: true })).toHaveCount(0);
});

test('a step back while the flow still loads opens that step', async ({ page, demo }) => {
  await logInTo(page, '/arbitrage');
  await openFunds(page, /Monétaire/, '100');
  await demo.fault({ path: '/dispositifsEligibles', delay: 1_500 });
  const asked = page.waitForRequest(/dispositifsEligibles/);
  await page.reload();
  await asked;
  await page.goBack();
  await expect(page.getByLabel('Montant à déplacer')).toHaveValue('100,00');
});

it('one switch after the other; Back does not lose sight of an order on its way', async ({ page, demo }) => {
  await logInTo(page, '/arbitrage');
  await openFunds(page, /Fonds en euros|Monétaire|Obligations/, '100');
  await page.getByRole('textbox').first().fill('100');
  await openConfirmation(page);
  await expect(page.getByLabel('Code envoyé')).toBeVisible();
  // Out of the code, to the order; then to the step before.
  await page.goBack();
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(page).toHaveURL(/recapitulatif/);
  await page.goBack();
  await expect(page).toHaveURL(/choix-cible/);

  await goOn(page);
  await accepter(page);
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await page.route('**/arbitragesEtendus', async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 1500));
    await route.continue();
  });
  await expect(page.getByLabel('Code envoyé')).toBeVisible();
  await confirmByCode(page, demo);
  await page.goBack();
  await expect(page).toHaveURL(/synthese$/);
  expect(await orders(demo)).toHaveLength(1);

  // One cent of three due dates: one of them gives less than that.
  const { plans }: Saver = await (await page.request.get(`/demo/savers/${CAMILLE}`)).json();
  const avoirs = ['2097', '2098', '2099'].map((annee) => ({ idFonds: '101', nbParts: 10, echeance: `${annee}-06-01` }));
  await demo.putSaver(CAMILLE, { plans: [{ ...plans[0], avoirs }, ...plans.slice(1)] });
  await page.unroute('**/arbitragesEtendus');
  await page.getByRole('link', { name: 'Faire un autre changement' }).click();
  await openFunds(page, /Monétaire/, '0,01');
  await page.getByLabel('Obligations Europe').fill('0,01');
  await openConfirmation(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
});

it('an account under opposition is told why', async ({ page }) => {
  await logInTo(page, '/arbitrage', '56781234');
  await expect(page.getByRole('alert')).toContainText('bloquer votre compte');
});

it('an opposition that lets the saver change funds still holds what is bought', async ({ page, demo }) => {
  await demo.putSaver('81234567', { individu: { oppositionIndividu: 'Saisie', oppositionArbitrageAutorise: true } });
  await logInTo(page, '/arbitrage', '81234567');
  await page.getByRole('radio').first().check();
  await goOn(page);
  await page
    .getByRole('button', { name: /^Tout ici/ })
    .first()
    .click();
  await goOn(page);
  await expect.poll(() => read(page)).toMatch(/Sera placé dans « PEE » Bloqué pour le moment 5 000,00 €/);
});

it('a contract without anything to switch: no question, and what the account keeper says of it', async ({ page }) => {
  await logInTo(page, '/arbitrage', '54321687');
  await expect(page.getByText('Pendant ce changement, vous ne pouvez pas changer de fonds.')).toBeVisible();
  await expect(page.getByRole('alert')).toHaveText(/^\s*Aucun de vos plans ne permet aujourd'hui/);
  await expectReadable(page);
});

it('a fund names the orders that hold some of its parts', async ({ page }) => {
  await logInTo(page, '/arbitrage', '83456712');
  await page.getByRole('radio', { name: /PEE/ }).check();
  await goOn(page);
  await page.getByRole('button', { name: 'Pourquoi ? Monétaire' }).click();
  const dialog = page.getByRole('dialog');
  await expect
    .poll(() => read(dialog))
    .toMatch(
      /Changement de fonds demandé le \d+\D+ \d+ Référence J-ARB-1 500,00 € .* parts Retrait demandé le .* Référence \S+ 1 200,00 €/,
    );
  await expectAccessible(page);
});

it('a fund names the letter whose answer holds some of its parts', async ({ page, demo }) => {
  await logInTo(page, '/amed/L-ECH', LEO);
  await goOn(page);
  await page.getByLabel('Je reçois').fill('1000');
  await goOn(page);
  await accepter(page);
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await page.goto('/#/arbitrage');
  await page.getByRole('button', { name: 'Pourquoi ? Obligations Europe' }).click();
  await expect
    .poll(() => read(page.getByRole('dialog')))
    .toMatch(/Courrier « Fin de blocage » Référence L-ECH 1 000,00 €/);
});

for (const [fonds, blocage, liens] of [
  ['Monétaire', "Cet argent n'est pas bloqué.", 0],
  ['Actions Monde', 'Le blocage ne change pas', 1],
] as const) {
  it(`${fonds}: only locked money is told to be locked, and how to have it earlier`, async ({ page }) => {
    await logInTo(page, '/arbitrage', LEO);
    await page.getByRole('radio', { name: fonds }).check();
    await deplacer(page);
    await prendreLeReste(page, 'Solidaire Équilibre');
    await expect(page.getByRole('button', { name: 'Retirer cet argent plus tôt ?' })).toHaveCount(liens);
    await goOn(page);
    await expect(page.getByText(blocage)).toBeVisible();
  });
}

it('a plan that a withdrawal takes whole names it, since nothing of it can be moved', async ({ page, demo }) => {
  await logInTo(page, '/rachat');
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: 'Une partie' }).check();
  await page.getByRole('button', { name: /^Tout prendre\s: PEE \(Fonderie Morel\)/ }).click();
  await goOn(page);
  await goOn(page);
  await accepter(page);
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await page.goto('/#/arbitrage');
  await page.getByRole('radio', { name: /PEE\s*Fonderie/ }).check();
  await goOn(page);
  await expect(page.getByRole('alert')).toContainText("Rien ne peut être déplacé aujourd'hui dans votre PEE (Fonderie");
  await expect(page.getByRole('button', { name: /^Retrait/ })).toBeVisible();
  await expectReadable(page);
});

test('a plan that keeps its money is named, a fund says why, and another plan tells its pocket, its documents and its price', async ({
  page,
}) => {
  await logInTo(page, '/arbitrage', MARTHE);
  await page.getByRole('radio', { name: /PEE\s*Fonderie/ }).check();
  await goOn(page);
  await expect(page.getByRole('alert')).toContainText("Rien ne peut être déplacé aujourd'hui dans votre PEE (Fonderie");
  await page.getByRole('link', { name: 'Choisir un autre plan' }).click();
  await page.getByRole('radio', { name: /PEE\s*Ateliers/ }).check();
  await goOn(page);
  await page.getByRole('button', { name: 'Pourquoi' }).click();
  await expect
    .poll(() => read(page.getByRole('dialog')))
    .toMatch(
      /Disponible maintenant Le règlement .* 10,163 parts Disponible le 1er juin (\d+) .* avant le 15 février \1 .* parts/,
    );
  await page.getByRole('button', { name: 'Fermer' }).click();
  await page.goBack();
  await page.getByRole('radio', { name: /non déduits/ }).check();
  await expect(page.getByRole('listitem').getByText('versements non déduits (Ateliers du Lac)')).toBeVisible();
  // Without "Continuer" the next page is still about the plan of before.
  await page.goForward();
  await expect(page.getByRole('button', { name: 'Pourquoi' })).toBeVisible();
  await page.goBack();
  await page.getByRole('radio', { name: /non déduits/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: /Obligations/ }).check();
  await page.getByRole('button', { name: 'Attendre un prix' }).click();
  await page.getByRole('dialog').getByRole('textbox').fill('40');
  await page.getByRole('dialog').getByRole('button', { name: 'Enregistrer' }).click();
  await deplacer(page);
  await prendreLeReste(page, 'Actions Monde');
  await goOn(page);
  await expect
    .poll(() => read(page))
    .toMatch(/Sera placé dans « PER collectif, versements non déduits ».*jamais atteint.* rien n'est vendu/);
  await expect(page.getByRole('link', { name: /^Document/ })).toBeVisible();
  await expectReadable(page);
});

it('shares that a plan keeps in their fund until a day can be moved from then on', async ({ page, demo }) => {
  const fin = [0, 1].map((annees) => dansAnnees(annees, '02-15')).find((fin) => fin > jour())!;
  const avoirs = [avoir('106', 300), avoir('106', 500, fin.replace('02-15', '06-01'))];
  const gestion = { ...pilote('Prudent', 'PRUDENT', '2050-09-01'), naturePoche: 'ES' };
  const gere = perCol('501', [avoir('108', 100)], { idDispositif: '8802', ...gestion });
  await demo.putSaver(CAMILLE, { plans: [pee('501', avoirs, { idDispositif: '8801' }), gere] });
  await demo.jour({ jour: veille(fin) });
  await logInTo(page, '/arbitrage');
  await expect(page.getByRole('alert')).toContainText("Rien ne peut être déplacé aujourd'hui");
  await expect(page.getByRole('alert')).toContainText('PER collectif : en gestion pilotée');
  await page.getByRole('button', { name: 'Pourquoi' }).click();
  await expect(page.getByRole('dialog')).toContainText('Le règlement du plan ne permet pas de le déplacer avant');
  await demo.jour({ jour: fin });
  await logInTo(page, '/arbitrage');
  await page.getByRole('radio', { name: /Actionnariat du Lac/ }).check();
  await expect(page.getByText(/€ ne peuvent pas être déplacés$/)).toBeVisible();
  await deplacer(page);
  await prendreLeReste(page, 'Monétaire');
  await openConfirmation(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
});

it('a fund without a price each day says when its next one is, and a large switch whom to call', async ({
  page,
  demo,
}) => {
  const { plans } = await (await page.request.get(`/demo/savers/${CAMILLE}`)).json();
  const avoirs = [
    { idFonds: '206', nbParts: 2000, echeance: '2097-01-01' },
    { idFonds: '101', nbParts: 10, echeance: '2097-01-01' },
  ];
  await demo.putSaver(CAMILLE, { plans: [{ ...(plans as Plan[])[0], avoirs }] });
  await logInTo(page, '/arbitrage');
  await expect(page.getByText(/^Prochain prix le \d/)).toHaveCount(1);
  await page.getByRole('radio', { name: /Pays Émergents.*Prochain prix/ }).check();
  await deplacer(page);
  await prendreLeReste(page, 'Monétaire');
  await goOn(page);
  await accepter(page);
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await confirmByCode(page, demo);
  await expect(page.getByRole('alert')).toContainText(/atteint 20\s000,00\s€/);
  await expect(page.getByRole('link', { name: /^01 / })).toBeVisible();
  await expectReadable(page);
});

it('who lives in the United States is told why the employer lets nobody there switch', async ({ page, demo }) => {
  await demo.putSaver(CAMILLE, { individu: { idEntreprise: '502', adressePrincipaleDto: { pays: 'ETATS-UNIS' } } });
  await logInTo(page, '/arbitrage');
  await expect(page.getByRole('alert')).toContainText('États-Unis');
});

it('a message stands before the switch once, and one about a fund has to be accepted', async ({ page, demo }) => {
  const message = { code: 'INFO', codeMaquetteAlerte: 'LIBRE' };
  await demo.putSaver(CAMILLE, {
    alertes: [
      {
        ...message,
        categorie: 'ARBITRAGE_ACCUEIL_POPIN',
        title: 'Fermeture',
        body: '<p>Pas de vente le 1er janvier.</p>',
      },
      {
        ...message,
        categorie: 'ARBITRAGE_FONDS_POPIN',
        listeFonds: ['101'],
        title: 'Fonds en baisse',
        body: '<p>Ce fonds a perdu 2 %.</p>',
      },
    ],
  });
  await logInTo(page, '/arbitrage');
  const dialog = page.getByRole('dialog');
  await expect(dialog).toContainText('Pas de vente le 1er janvier');
  await dialog.getByRole('button', { name: 'Fermer' }).click();
  await page.getByRole('radio', { name: /Ateliers du Lac/ }).check();
  await goOn(page);
  const fund = page.getByRole('radio', { name: /Monétaire/ });
  await demo.fault({ path: 'ARBITRAGE_FONDS_POPIN', delay: 60_000 });
  await fund.click();
  // Who went on now would be asked twice, and lose the choice.
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  await demo.repair();
  await expect(dialog).toContainText('Ce fonds a perdu 2 %');
  await expectAccessible(page);
  await dialog.getByRole('button', { name: 'Choisir un autre fonds' }).click();
  await expect(fund).not.toBeChecked();
  await fund.click();
  await dialog.getByRole('button', { name: "J'ai lu" }).click();
  await expect(fund).toBeChecked();
  await page.goto('/#/dashboard');
  await page.getByRole('link', { name: 'Changer de fonds' }).click();
  await expect(page.getByRole('radio').first()).toBeVisible();
  await expect(dialog).toBeHidden();
  const lues = await demo.requests(/alertes/);
  await page.reload();
  await expect.poll(async () => (await demo.requests(/alertes/)).length).toBeGreaterThan(lues.length);
  await expect(page.getByRole('radio').first()).toBeVisible();
  await expect(dialog).toBeHidden();
});

test('in English, by keyboard alone, with an amount as it is written there', async ({ page, demo }) => {
  await page.goto('/#/connexion');
  await page.getByLabel('Langue').selectOption('en-GB');
  await expect(page.getByRole('button', { name: 'Continue' })).toBeVisible();
  await logInTo(page, '/arbitrage');
  const press = async (target: Locator, key: string) => {
    await tabTo(page, target);
    await page.keyboard.press(key);
  };
  await press(page.getByRole('radio').first(), 'Space');
  await press(page.getByRole('button', { name: 'Continue' }), 'Enter');
  await expect(page).toHaveURL(/choix-source/);
  await press(page.getByRole('radio', { name: /Money market fund/ }), 'Space');
  await press(page.getByLabel('Amount to move'), 'ControlOrMeta+a');
  await page.keyboard.type('1,234');
  await press(page.getByRole('button', { name: 'Continue' }), 'Enter');
  await expect(page.locator('main header')).toContainText('1,234.00');
  await press(page.getByLabel('European bonds'), 'ControlOrMeta+a');
  await page.keyboard.type('1,234.00');
  await press(page.getByRole('button', { name: 'Continue' }), 'Enter');
  await expect(page).toHaveURL(/recapitulatif/);
  // What keeps the order back leads to the box.
  await press(page.locator('#raison').getByRole('button'), 'Enter');
  await expect(page.getByRole('checkbox')).toBeFocused();
  await press(page.getByRole('checkbox'), 'Space');
  await press(page.getByRole('button', { name: 'Send', exact: true }), 'Enter');
  const code = page.getByLabel('Code sent to');
  await expect(code).toBeFocused();
  await page.keyboard.type((await demo.messages()).at(-1)!.code!);
  await page.keyboard.press('Enter');
  await expect(page.getByRole('heading', { name: 'Your request has been recorded' })).toBeVisible();
  const [{ dispositifs }] = await orders(demo);
  expect(dispositifs[0].fonds[0].nbParts).toBeCloseTo(1234 / 24.318, 3);
});

it('the days whose prices count can be missing: the page says so, and the switch is possible', async ({
  page,
  demo,
}) => {
  await logInTo(page, '/arbitrage');
  await openFunds(page, /Monétaire/, '100');
  await page.getByLabel('Obligations Europe').fill('100');
  await demo.fault({ path: 'dateVl', status: 500 });
  const dialog = await openConfirmation(page);
  await expect(dialog).toBeVisible();
  await dialog.getByRole('button', { name: 'Retour' }).click();
  await expect(page.getByRole('alert')).toContainText('les jours dont les prix compteront');
  await demo.repair();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(page.getByRole('alert')).toHaveCount(0);
  await expect(page.getByRole('main')).toContainText(/au prix du/);
});

it('a piloted plan alone changes no funds, and leads to the risk that can be changed', async ({ page, demo }) => {
  const horizon = '2050-09-01T00:00:00.000+0100';
  const gestion = pilote('Équilibré', 'EQUILIBRE', horizon);
  const avoirs = [{ idFonds: '107', nbParts: 40 }];
  const notice = { code: 'INFO', codeMaquetteAlerte: 'LIBRE', categorie: 'ARBITRAGE_FONDS_POPIN', title: 'À savoir' };
  await demo.putSaver(CAMILLE, {
    plans: [pee('501', avoirs, { idDispositif: '8801', ...gestion })],
    alertes: [{ ...notice, listeFonds: ['108'], body: '<p>Ce fonds baisse.</p>' }],
  });
  await logInTo(page, '/arbitrage');
  await expect(page.getByRole('heading', { name: 'Vos fonds sont choisis pour vous' })).toBeVisible();
  await expect(page.getByText('PEE : en gestion pilotée')).toBeVisible();
  await expect(page.getByText('Aucun de vos plans')).toHaveCount(0);
  await page.getByRole('link', { name: 'Changer le risque ou la date' }).click();
  await page.getByRole('button', { name: 'Changer le risque ou la date' }).click();
  await page.getByLabel('Quel risque').selectOption('Dynamique');
  await page.getByRole('dialog').getByRole('button', { name: 'Continuer' }).click();
  // It buys a fund that is not held yet.
  const lecture = page.getByRole('dialog', { name: /Horizon Croissance/ });
  await expect(lecture).toContainText('Ce fonds baisse');
  await lecture.getByRole('button', { name: "J'ai lu" }).click();
  await expect(page.getByRole('button', { name: 'Confirmer' })).toBeVisible();
});

test('another risk can be asked for again where the notices of its funds could not be shown', async ({
  page,
  demo,
}) => {
  const notice = { code: 'INFO', codeMaquetteAlerte: 'LIBRE', categorie: 'ARBITRAGE_FONDS_POPIN', title: 'À savoir' };
  await demo.putSaver(CAMILLE, { alertes: [{ ...notice, listeFonds: ['108'], body: '<p>Ce fonds baisse.</p>' }] });
  await page.route('**/avertissement-fonds.component-*.js', (route) => route.abort());
  await logInTo(page, '/dispositif/PERCO501/pilotee/9102');
  await page.getByRole('button', { name: 'Changer le risque' }).click();
  await page.getByLabel('Quel risque').selectOption('Prudent');
  const perdu = page.waitForEvent('requestfailed');
  await page.getByRole('dialog').getByRole('button', { name: 'Continuer' }).click();
  await perdu;
  await expect(page.getByLabel('Quel risque')).toBeEnabled();
  await expect(page.getByRole('dialog').getByRole('button', { name: 'Continuer' })).toBeEnabled();
});

it("plans whose funds can't be changed are named beside the others, unless there are none", async ({ page, demo }) => {
  const fermer = (id: string) => ({
    [id]: { habilitationEntreprise: { flagInternetARB: false, flagArbitrageEpargneRetraiteWeb: false } },
  });
  const pel = { idContratPER: '7009', numeroContratPER: 'CR-7009', numeroAffilieRetraite: 'A-909' };
  await demo.putSaver(CAMILLE, {
    entreprises: { ...fermer('502'), '501': { habilitationEntreprise: { flagArbitrageEpargneRetraiteWeb: false } } },
    plans: [
      pee('501', [{ idFonds: '104', nbParts: 10 }], { idDispositif: '8801' }),
      pee('502', [{ idFonds: '104', nbParts: 900 }], { idDispositif: '8802' }),
      contratRetraite('502', [{ idFonds: '104', nbParts: 90 }], { idDispositif: '8803', ...pel }),
    ],
  });
  await logInTo(page, '/arbitrage');
  await expect(page.getByText('PEE (Fonderie Morel) : pas de changement de fonds en ligne')).toBeVisible();
  await expect(page.getByText('Contrat de retraite : pas de changement de fonds en ligne')).toBeVisible();
  await expect(page.getByText('pas de changement')).toHaveCount(2);
  await demo.putSaver(CAMILLE, { entreprises: fermer('501') });
  await logInTo(page, '/arbitrage');
  await expect(page.getByRole('alert')).toContainText('Aucun de vos plans');
  await expect(page.getByText('pas de changement')).toHaveCount(0);
  const poche = (naturePoche: string, libelleDispositif: string) => ({ naturePoche, libelleDispositif });
  await demo.putSaver(CAMILLE, {
    entreprises: { '501': { habilitationEntreprise: { flagInternetARB: true } } },
    plans: [
      perCol('501', [avoir('101', 100)], { idDispositif: '8804', ...poche('VVNDF', 'Versements') }),
      perCol('501', [avoir('108', 400)], {
        ...{ idDispositif: '8805', ...poche('ES', 'Épargne salariale') },
        ...pilote('Prudent', 'PRUDENT', '2050-09-01'),
      }),
    ],
  });
  await logInTo(page, '/arbitrage');
  await expect(page.getByText('Vous pouvez déplacer les 100,00')).toBeVisible();
  await expect(page.getByText('Épargne salariale : en gestion pilotée')).toBeVisible();
});

test('what a switch holds is told beside the available money until it is sold; the rest can be withdrawn', async ({
  page,
  demo,
}) => {
  await vendreActions(page, demo);
  await prendreLeReste(page, 'Monétaire');
  await openConfirmation(page);
  await confirmByCode(page, demo);
  await page.getByRole('link', { name: "Retour à l'accueil" }).click();
  const demande = 'dont 5 275,20 € déjà demandés';
  const carte = page.getByRole('link', { name: /PEE Ateliers/ });
  await expect.poll(() => read(carte)).toContain(`Disponible : 6 247,92 € ${demande}`);
  const maintenant = page.getByRole('button', { name: /^Maintenant/ });
  await expect.poll(() => read(maintenant)).toBe(`Maintenant ${demande} 6 247,92 €`);
  await expect(maintenant).toHaveAccessibleName(/\(\s?dont .* demandés\s?\)/);
  await maintenant.click();
  await expect.poll(() => read(page.getByRole('dialog'))).toContain(demande);
  await page.getByRole('button', { name: 'Fermer' }).click();
  await page.getByRole('link', { name: 'Voir toutes les dates' }).click();
  await expect(page).toHaveURL(/echeances$/);
  await expect.poll(() => read(maintenant)).toBe(`Maintenant ${demande} 6 247,92 €`);
  await page.goto('/#/dispositif/PEE501');
  await expect.poll(() => read(page)).toContain(`Disponible maintenant ${demande} 6 247,92 €`);
  for (const [fonds, attendu] of Object.entries({
    'Actions Monde': `Maintenant ${demande} 5 275,20 €`,
    Monétaire: 'Maintenant 972,72 €',
  })) {
    await page.getByRole('link', { name: fonds }).click();
    await page.getByText('Quand cet argent sera disponible').click();
    await expect.poll(() => read(page)).toContain(attendu);
    await page.goBack();
  }

  const { operations } = await (await page.request.get(`/demo/savers/${CAMILLE}`)).json();
  const vente = operations[0].instructions[0].dateVlExecution.slice(0, 10);
  await demo.jour({ jour: joursOuvresApres(vente, 1) });
  await logIn(page);
  await expect(page.locator('app-en-cours')).toContainText('Achat des nouveaux fonds');
  await expect(maintenant).not.toContainText('demandés');
  await page.goto('/#/rachat');
  await expect(page.getByRole('button', { name: 'Retirer cet argent' })).toBeVisible();
});

it('the last page tells how much is already held of each fund', async ({ page, demo }) => {
  await vendreActions(page, demo);
  await page.getByLabel('Monétaire').fill('1000');
  await prendreLeReste(page, 'Obligations Europe');
  await goOn(page);
  for (const [fonds, parts] of Object.entries({ Monétaire: '40,0', 'Obligations Europe': '0,0' })) {
    await page.getByRole('button', { name: `Voir ce fonds : ${fonds}` }).click();
    await expect.poll(() => read(page.getByRole('dialog'))).toContain(`Nombre de parts ${parts} `);
    await page.getByRole('button', { name: 'Fermer' }).click();
  }
});

it('a switch is taken back where the next one begins: its money can be moved again', async ({ page, demo }) => {
  await vendreActions(page, demo);
  await prendreLeReste(page, 'Monétaire');
  await openConfirmation(page);
  await confirmByCode(page, demo);
  await page.getByRole('link', { name: 'Faire un autre changement' }).click();
  await page.getByRole('radio', { name: /Monétaire/ }).check();
  const fonds = page.getByRole('radio', { name: /Actions Monde/ });
  await expect(fonds).toBeDisabled();
  await page.getByRole('button', { name: 'Changement de fonds' }).click();
  await page.getByRole('button', { name: 'Annuler cette opération' }).click();
  await page.getByRole('button', { name: "Oui, annuler l'opération" }).click();
  await expect(page.getByText("C'est annulé")).toBeVisible();
  await expect(page.getByRole('radio', { name: /Monétaire/ })).toBeChecked();
  await fonds.check();
  await expect(page.getByLabel('Montant à déplacer')).toHaveValue(/^5\s275,20$/);
});

it('what a switch changes about a regular withdrawal is told before it is signed, and the home tells what will come', async ({
  page,
  demo,
}) => {
  const ODILE = '81234567';
  const { plans } = await (await page.request.get(`/demo/savers/${ODILE}`)).json();
  const [{ idEntreprise: idEnt, libelleDispositifMetier }] = plans as Plan[];
  const regulier = {
    ...{ id: 'R', statut: 'VALIDE', idEnt, frequence: 'Mensuelle', natureFiscale: 'COURT_TERME' },
    ...{
      montant: 300,
      montantRestant: 5000,
      nombreRachatsGeneres: 0,
      instructionsProgramme: [{ libelleDispositifMetier }],
    },
    // The money is sold by then, and not placed yet.
    ...{ dateProchaineExecution: minuit(joursOuvresApres(jour(), 3)), dateMiseEnPlace: minuit(jour(-9)) },
  };
  await demo.putSaver(ODILE, { rachatsProgrammes: [regulier] } as Partial<Saver>);
  await logIn(page, ODILE);
  const choisir = async (montant: string) => {
    await page.goto('/#/arbitrage');
    await page.getByRole('radio').first().check();
    await page.getByLabel('Montant à déplacer').fill(montant);
    await deplacer(page);
    await prendreLeReste(page, 'Obligations');
  };
  await choisir('5000');
  const garanti = page.getByText("Moins d'argent sera garanti");
  await expect(garanti).toBeVisible();
  await goOn(page);
  await expect(garanti).toBeVisible();
  await expect(page.getByText(/300,00\s€ du .* n'aura pas lieu.* Le suivant sera demandé le \d/)).toBeVisible();
  await choisir('4900');
  await openConfirmation(page);
  const reduit = page.getByText(/ sera d'environ 100,00\s€, au lieu de 300,00\s€\.$/);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect(reduit).toBeVisible();
  await page.goto('/#/dashboard');
  await expect.poll(() => read(page)).toMatch(/Retrait régulier environ 100,00 €/);
  // Before it is sold too, what can't be taken out has its reason.
  await page.goto('/#/rachat');
  await expect.poll(() => read(page)).toMatch(/100,00 € 4 900,00 € changent de fonds jusqu'au \d/);
  await expect(page.getByRole('button', { name: /^Pourquoi/ })).toHaveCount(0);
});

/** To the last page of a switch out of his shares. */
async function quitterActions(page: Page, montant: string) {
  await page.getByRole('radio', { name: /Actions Monde/ }).check();
  await page.getByLabel('Montant à déplacer').fill(montant);
  await deplacer(page);
  await page.getByLabel('Monétaire').fill(montant);
  await goOn(page);
  await accepter(page);
}

it('who leaves a fund reads which answered bonus still buys it, and changes that', async ({ page, demo }) => {
  const encore = page.getByText(/^Votre prime d'intéressement achètera encore «\sActions Monde\s»/);
  await logInTo(page, '/prime/L-INT?letterIsRead=true', LEO);
  while (!page.url().endsWith('recapitulatif')) await goOn(page);
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  for (const montant of ['100', '3200']) {
    await page.goto('/#/arbitrage');
    await quitterActions(page, montant);
    await expect(encore).toHaveCount(montant === '100' ? 0 : 1);
  }
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect(encore).toBeVisible();
  await page.getByRole('link', { name: 'Changer ce choix' }).click();
  await expect(page).toHaveURL(/prime\/L-INT/);
  await page.getByRole('link', { name: 'Voir mon choix' }).click();
  await page.getByRole('button', { name: 'Changer mon choix' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Effacer et choisir à nouveau' }).click();
  await page.getByRole('link', { name: 'Continuer' }).click();
  while (!/supports/.test(page.url())) await goOn(page);
  // What is held is no example: it is to be sold.
  await expect(page.getByText('Réparti comme dans votre choix précédent.')).toBeVisible();
  await expect(page.getByText("Rien n'est prévu dans Actions Monde")).toBeVisible();
  await expect(page.getByLabel('Actions Monde')).toHaveValue('');
});

it('who leaves a fund reads that regular payments still buy it, and comes to where they are stopped', async ({
  page,
  demo,
}) => {
  const versementsProgrammes = [verser('8201', 'Monétaire', 70), verser('8201', 'Actions Monde', 60)];
  await demo.putSaver(LEO, { versementsProgrammes, rachatsProgrammes: [] });
  const encore = page.getByText(/^Votre versement régulier de \d/);
  const inconnu = page.getByText("Nous n'avons pas pu vérifier si des versements réguliers achètent encore");
  const quitter = async (montant: string) => {
    await logInTo(page, '/arbitrage', LEO);
    await quitterActions(page, montant);
  };
  await quitter('100');
  await expect(encore).toHaveCount(0);
  await demo.fault({ path: 'versementsVolontairesProgrammes', status: 500 });
  await quitter('3200');
  await expect(inconnu).toBeVisible();
  await demo.repair();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(encore).toHaveText(/de 60,00\s€ achètera encore «\sActions Monde\s»\./);
  await expect(inconnu).toHaveCount(0);
  await accepter(page);
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await page.getByRole('link', { name: 'Changer ce choix' }).click();
  await expect(page.getByRole('button', { name: 'Arrêter ces versements' })).toBeVisible();
  await expect(page).toHaveURL(/V-60$/);
});
