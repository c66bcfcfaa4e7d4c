import { FONDS } from '../demo-backend/argent/fonds.ts';
import { jour } from '../demo-backend/commun/jours.ts';
import {
  CAMILLE,
  changerEntreTemps,
  countEvents,
  countOrders,
  envoyerPourEpargnant,
  type Envois,
  expectTitle,
  JEANNE,
  perdreReponses,
  sign,
  typeCode,
  vend,
} from './envois.ts';
import { expect, goOn, logIn, test } from './support.ts';

const ENVOIS: Envois = {
  arbitrage: {
    after: 'home',
    isInBrowser: true,
    autre: { type: 'ARB', instructions: vend('101', '102') },
    login: CAMILLE,
    path: /arbitragesEtendus$/,
    async open(page) {
      await page.goto('/#/arbitrage');
      await page.getByRole('radio', { name: /Ateliers du Lac/ }).check();
      await goOn(page);
      await page.getByRole('radio', { name: /Monétaire/ }).check();
      await page.getByLabel('Montant à déplacer').fill('100');
      await goOn(page);
      await page.getByLabel('Obligations Europe').fill('100');
      await goOn(page);
    },
    prepare: sign,
  },
  'contract switch': {
    after: 'home',
    login: '23456781',
    path: /per\/arbitrage\/7001\/A-551$/,
    async open(page) {
      await page.goto('/#/arbitrage');
      await page.getByRole('radio', { name: /Versements volontaires/ }).check();
      await goOn(page);
      await page.getByRole('radio', { name: /fixe/ }).check();
      await goOn(page);
    },
    prepare: sign,
  },
  advice: {
    after: 'home',
    autre: { type: 'ARB', instructions: vend('101', '102') },
    login: '46813579',
    path: /individu\/divep$/,
    async open(page) {
      await page.goto('/#/divep');
      await page.getByRole('radio', { name: /^PEE/ }).check();
      await page.getByRole('button', { name: 'Commencer' }).click();
      await page.getByRole('radio', { name: 'Acheter un logement' }).check();
      await goOn(page);
      await page.getByLabel('Dans combien de temps').selectOption('8 ans');
      for (let i = 0; i < 3; i++) await goOn(page);
    },
    async prepare(tab, demo) {
      await tab.getByLabel("J'ai lu les documents").check();
      await tab.getByRole('checkbox').last().check();
      await tab.getByRole('button', { name: 'Envoyer', exact: true }).click();
      return typeCode(tab, demo);
    },
  },
  withdrawal: {
    after: 'home',
    autre: { type: 'RACH_AE', typeAvoirs: 'DISPO', instructions: vend('101') },
    login: CAMILLE,
    path: /individu\/rachats$/,
    async open(page) {
      await page.goto('/#/rachat');
      await page.getByRole('button', { name: 'Retirer cet argent' }).click();
      await page.getByRole('radio', { name: 'Une partie' }).check();
      await page.getByLabel('Monétaire').fill('100');
      for (let i = 0; i < 2; i++) await goOn(page);
    },
    prepare: sign,
  },
  'early release': {
    after: 'home',
    login: CAMILLE,
    path: /individu\/rachats$/,
    async open(page) {
      await page.goto('/#/rachat');
      await page.getByRole('button', { name: /me marie/ }).click();
      await page.getByLabel(/^Date d/).fill(jour(-30));
      await page.getByRole('button', { name: 'Voir ce que je peux retirer' }).click();
      await goOn(page);
      await page.getByRole('button', { name: 'Les envoyer plus tard' }).click();
      await page.getByRole('radio', { name: 'Une partie' }).check();
      await page.getByLabel('Actions Monde').fill('1000');
      for (let i = 0; i < 2; i++) await goOn(page);
    },
    prepare: sign,
  },
  'regular withdrawal': {
    after: 'home',
    login: '81234567',
    path: /rachatsProgrammes\/programmes$/,
    async open(page) {
      await page.goto('/#/rachat');
      await page.getByRole('button', { name: 'Retirer cet argent' }).click();
      await page.getByRole('radio', { name: /Régulièrement/ }).check();
      await goOn(page);
      await page.getByRole('radio', { name: "Jusqu'à une date" }).check();
      await page.getByLabel('Dernier mois').selectOption({ index: 2 });
      for (let i = 0; i < 2; i++) await goOn(page);
    },
    prepare: sign,
    count: ({ rachatsProgrammes = [] }) => rachatsProgrammes.length,
  },
  cancellation: {
    login: JEANNE,
    path: /api\/operation\/[\w-]+$/,
    method: 'DELETE',
    open: (page) => page.getByRole('button', { name: 'Voir les 4 autres demandes' }).click(),
    async prepare(tab) {
      await tab
        .getByRole('button', { name: /Voir les \d autres/ })
        .click({ timeout: 1000 })
        .catch(() => undefined);
      await tab.getByRole('button', { name: 'Changement de fonds' }).first().click();
      await tab.getByRole('dialog').getByRole('button', { name: 'Annuler cette opération' }).click();
      return tab.getByRole('dialog').getByRole('button', { name: "Oui, annuler l'opération" });
    },
    count: countEvents('ARB-ANNULATION'),
    async expectTold(tab, isHeld) {
      if (!isHeld) return expect(tab.getByText('regardez vos opérations')).toBeVisible();
      // Its place in the browser's history goes with the dialog.
      await expect(tab.getByRole('dialog')).toHaveCount(0);
      await tab.goto('/#/operations');
      await expect(tab.getByText(/^Changement de fonds.* annulé/)).toBeVisible();
      await expect(tab.getByText("n'est pas annulée")).toHaveCount(0);
    },
  },
};

perdreReponses(ENVOIS);
envoyerPourEpargnant(ENVOIS);
changerEntreTemps(ENVOIS, ['arbitrage', 'contract switch', 'advice', 'withdrawal', 'early release']);

/** The back end of a journey runs in its worker, and so do its prices. */
const monetaire = FONDS.get('101')!;
const { vl } = monetaire;

test.describe('a price that moves', () => {
  test.afterEach(() => void (monetaire.vl = vl));

  for (const kind of ['arbitrage', 'withdrawal']) {
    test(`${kind}: after the login, the new one is signed; before the code, both are told`, async ({ page, demo }) => {
      const { login, open, prepare } = ENVOIS[kind];
      const getOrders = async () => countOrders(await (await page.request.get(`/demo/savers/${login}`)).json());
      const before = await getOrders();
      await logIn(page, login);
      monetaire.vl = vl * 1.01;
      await open(page);
      const effet = page.locator('app-effet-ordre').first();
      await expect(effet).toContainText('100,00');

      const button = await prepare(page, demo);
      monetaire.vl = vl * 1.02;
      await button.click();
      const change = page.getByRole('alert').filter({ hasText: 'a changé depuis' });
      await expect(change).toContainText('Parts vendues de « Monétaire » : 4,0316 au lieu de 4,0715.');
      await expect(change).toBeInViewport({ ratio: 1 });
      expect(await getOrders()).toBe(before);

      await (await prepare(page, demo)).click();
      await expectTitle(page, true);
      await expect(effet).toContainText('100,00');
      expect(await getOrders()).toBe(before + 1);
    });
  }
});
