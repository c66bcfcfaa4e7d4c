import { type Locator, type Page } from '@playwright/test';
import type { Saver } from '../demo-backend/savers/saver.ts';
import { LOSSES, type Submission } from './losses.ts';
import { type Demo, expect, goOn, logIn, test, typeOnKeypad } from './support.ts';

const CAMILLE = '12345678';
const SOFIA = '71234568';

interface Envoi extends Pick<Submission, 'path' | 'method'> {
  login: string;
  /** Up to the last page. */
  open(page: Page): Promise<void>;
  /** From there to the button that sends; with a code, that of `typeCode`. */
  prepare(tab: Page, demo: Demo): Promise<Locator>;
  /** How many of them the back end holds: orders, if nothing else is said. */
  count?(saver: Saver): number;
  /** The tab tells the truth: in the title, if nothing else is said. */
  expectTold?(tab: Page, isHeld: boolean): Promise<void>;
}

const countOrders = ({ operations = [], operationsPer = [] }: Saver) => operations.length + operationsPer.length;

const expectTitle = (tab: Page, isHeld: boolean) =>
  expect(tab.getByRole('heading', { level: 1 })).toHaveText(
    isHeld ? /est enregistrée|est déjà partie/ : 'Nous ne savons pas si votre demande est arrivée',
  );

/** The code that has just been sent, up to the button that sends it back. */
async function typeCode(tab: Page, demo: Demo): Promise<Locator> {
  await tab.getByLabel('Code envoyé').waitFor();
  await tab.getByLabel('Code envoyé').fill((await demo.messages()).at(-1)!.code!);
  return tab.getByRole('dialog').getByRole('button', { name: 'Confirmer' });
}

const press = (tab: Page, name: string) => tab.getByRole('button', { name, exact: true }).click();

/** A page of the profile shows what it holds, or says that nobody knows. */
const inProfile = (
  chemin: string,
  valeur: string,
  doute = /Nous ne savons pas/,
): Required<Pick<Envoi, 'login' | 'open' | 'expectTold'>> => ({
  login: SOFIA,
  open: async (page) => void (await page.goto(`/#/profil/${chemin}`)),
  async expectTold(tab, isHeld) {
    await tab.goto(`/#/profil/${chemin}`);
    if (isHeld) await expect(tab.locator('main')).toContainText(valeur);
    else await expect(tab.getByRole('alert').filter({ hasText: doute })).toBeVisible();
    await expect(tab.getByText(valeur)).toHaveCount(isHeld ? 1 : 0);
  },
});

/** What the saver changes of the own record: the newest holds, however often it left. */
const DOSSIER: Record<string, Envoi> = {
  address: {
    ...inProfile('coordonnees', '1 RUE NEUVE'),
    path: /individu\/adresse$/,
    method: 'PUT',
    async prepare(tab, demo) {
      await press(tab, "Changer d'adresse");
      await tab.getByLabel('Numéro et rue').fill('1 rue neuve');
      await tab.getByLabel('Code postal').fill('69003');
      await tab.getByLabel('Ville').fill('Lyon');
      await press(tab, 'Continuer');
      return typeCode(tab, demo);
    },
    count: ({ individu }) => Number(individu.adressePrincipaleDto?.voie === '1 RUE NEUVE'),
  },
  'bank account': {
    ...inProfile('coordonnees-bancaires', 'FR14 2004 1010 0505 0001 3M02 606'),
    path: /individu\/iban$/,
    method: 'PUT',
    async prepare(tab, demo) {
      await tab.getByRole('button', { name: 'Changer de compte' }).first().click();
      await tab.getByLabel('IBAN').fill('FR14 2004 1010 0505 0001 3M02 606');
      await tab.getByLabel('BIC').fill('AGRIFRPP');
      await press(tab, 'Continuer');
      await press(tab, 'Continuer');
      return typeCode(tab, demo);
    },
    count: ({ individu }) => (individu.ibanDto ?? []).filter(({ iban }) => iban.startsWith('FR14')).length,
  },
  'retirement date': {
    ...inProfile('entreprises', 'Votre date de retraite est enregistrée'),
    path: /demande\/dateRetraite/,
    async prepare(tab) {
      await press(tab, 'Déclarer ma date de retraite');
      await tab.getByLabel('Date de votre départ').fill('2026-01-31');
      return tab.getByRole('button', { name: 'Continuer' });
    },
    count: ({ demandes = [] }) => demandes.length,
  },
  'e-mail address': {
    ...inProfile('coordonnees', 'neuf@exemple.fr', /Une erreur est survenue/),
    path: /majEmail/,
    method: 'PUT',
    async prepare(tab) {
      await press(tab, "Changer d'adresse e-mail");
      await tab.getByLabel('Adresse e-mail').fill('neuf@exemple.fr');
      return tab.getByRole('button', { name: 'Suivant' });
    },
    count: ({ individu }) => Number(individu.individuProfilDto.email === 'neuf@exemple.fr'),
  },
  consent: {
    ...inProfile('consentements', ''),
    path: /individuConsentements\/update/,
    method: 'PUT',
    prepare: (tab) => Promise.resolve(tab.getByRole('switch', { name: 'Simulateur de placement' })),
    count: ({ consentements = [] }) =>
      consentements.filter(({ nomProduit, statut }) => statut && nomProduit === 'CONSENTEMENT-TOM').length,
    async expectTold(tab, isHeld) {
      await tab.goto('/#/profil/consentements');
      await expect(tab.getByRole('switch', { name: 'Simulateur de placement' })).toBeChecked({ checked: isHeld });
      await expect(tab.getByRole('alert').filter({ hasText: 'pas reçu de confirmation' })).toHaveCount(isHeld ? 0 : 1);
    },
  },
  password: {
    ...inProfile('mot-de-passe', ''),
    path: /changerMotDePasse$/,
    method: 'PUT',
    async prepare(tab, demo) {
      await typeOnKeypad(tab, demo, '049527');
      for (const champ of ['Nouveau mot de passe', 'Le même']) {
        await tab.getByLabel(champ).click();
        await typeOnKeypad(tab, demo, '730618');
      }
      return tab.getByRole('button', { name: 'Enregistrer' });
    },
    count: ({ password }) => Number(password === '730618'),
    // The copy of a tab learns it by the old one, which is no good any more.
    expectTold: (tab) =>
      expect(tab.getByText(/est changé|Nous ne savons pas si|actuel n'est pas le bon/).first()).toBeVisible(),
  },
  'password, by a mailed link': {
    login: SOFIA,
    path: /public\/resetPassword$/,
    async open(page) {
      await page.request.post('/public/passwordPerdu', { data: { login: SOFIA } });
      const { code } = (await (await page.request.get('/demo/codes')).json()).at(-1);
      await page.goto('/#/logout');
      await page.getByLabel('Identifiant').waitFor();
      await page.goto(`/#/connexion/pwd-reset/${code}`);
    },
    async prepare(tab) {
      await tab.getByLabel('Nouveau mot de passe').fill('730618');
      await tab.getByLabel('Le même').fill('730618');
      return tab.getByRole('button', { name: 'Enregistrer' });
    },
    count: ({ password }) => Number(password === '730618'),
    expectTold: (tab, isHeld) =>
      expect(tab.getByText(isHeld ? /est enregistré|connectez-vous avec lui/ : /Nous ne savons pas si/)).toBeVisible(),
  },
};

const ENVOIS: Record<string, Envoi> = {
  ...DOSSIER,
  arbitrage: {
    login: CAMILLE,
    path: /arbitragesEtendus$/,
    async open(page) {
      await page.goto('/#/arbitrage');
      await page.getByRole('radio', { name: /Ateliers du Lac/ }).check();
      await goOn(page);
      await page.getByRole('radio', { name: /Monétaire/ }).check();
      await page.getByLabel('Montant à déplacer').fill('100');
      await page.getByRole('button', { name: /^Déplacer/ }).click();
      await page.getByLabel('Obligations Europe').fill('100');
      await goOn(page);
    },
    async prepare(tab, demo) {
      await tab.getByRole('checkbox').check();
      await tab.getByRole('button', { name: 'Envoyer', exact: true }).click();
      return typeCode(tab, demo);
    },
  },
  'contract switch': {
    login: '23456781',
    path: /per\/arbitrage\/7001\/A-551$/,
    async open(page) {
      await page.goto('/#/arbitrage');
      await page.getByRole('radio', { name: /Versements volontaires/ }).check();
      await goOn(page);
      await page.getByRole('radio', { name: /équilibrée/ }).check();
      await goOn(page);
    },
    async prepare(tab, demo) {
      await tab.getByRole('checkbox').check();
      await tab.getByRole('button', { name: 'Envoyer', exact: true }).click();
      return typeCode(tab, demo);
    },
  },
  advice: {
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
};

for (const [kind, envoi] of Object.entries(ENVOIS)) {
  const { login, open, prepare, count = countOrders, expectTold = expectTitle, ...request } = envoi;
  for (const [loss, send] of Object.entries(LOSSES)) {
    test(`${kind}, ${loss}: one or none is held, and the truth is told`, async ({ page, demo }) => {
      const getHeld = async () => count(await (await page.request.get(`/demo/savers/${login}`)).json());
      await logIn(page, login);
      await open(page);
      const before = await getHeld();
      const tab = await send({ page, demo, prepare: (tab) => prepare(tab, demo), ...request });
      const isHeld = loss !== 'cut before';
      await expectTold(tab, isHeld);
      expect(await getHeld()).toBe(before + Number(isHeld));
    });
  }
}
