import { type Locator, type Page } from '@playwright/test';
import type { Saver } from '../demo-backend/savers/saver.ts';
import { LOSSES, type Submission } from './losses.ts';
import { type Demo, expect, goOn, logIn, test } from './support.ts';

const CAMILLE = '12345678';
const JEANNE = '83456712';
const LEO = '92345678';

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

/** What the journal tells of a letter or an order: each time that it is recorded, or taken back, once. */
const countEvents =
  (code: string) =>
  ({ evenements = [] }: Saver) =>
    evenements.filter(({ codeProduit }) => codeProduit === `EVT-OPE-${code}`).length;

/** An answer to a letter of the employer: all its questions but the first are answered by what stands there. */
const lettre = (adresse: string, nom: string, repondre: (page: Page) => Promise<void>): Envoi => ({
  login: LEO,
  path: /(bulletinOptions|echeanceLegale)\/[\w-]+(\?.*)?$/,
  async open(page) {
    await page.goto(`/#/${adresse}?letterIsRead=true`);
    await page.getByRole('button', { name: 'Choisir' }).click();
    await repondre(page);
    while (!/recapitulatif|validation/.test(page.url())) await goOn(page);
  },
  async prepare(tab, demo) {
    // A tab that opens its last page after the answer tells that there is one.
    const repondue = tab.getByText('Votre choix est enregistré');
    await tab.locator('app-effet-ordre').or(repondue).first().waitFor();
    if (await repondue.isVisible()) return repondue;
    for (const box of await tab.getByRole('checkbox').all()) await box.check();
    await tab.getByRole('button', { name: 'Envoyer', exact: true }).click();
    return typeCode(tab, demo);
  },
  count: countEvents(`${nom}-DEMANDE`),
  expectTold: (tab, isHeld) =>
    expect(
      tab.getByText(isHeld ? /est enregistrée?\b|est déjà partie/ : 'Nous ne savons pas si votre demande est arrivée'),
    ).not.toHaveCount(0),
});

const ENVOIS: Record<string, Envoi> = {
  bonus: lettre('prime/L-INT', 'INT', (page) => page.getByLabel('Je reçois').fill('333,33')),
  days: lettre('transfert-cet/L-CET', 'VVENT', (page) => page.getByLabel('Jours du compte').fill('2,5')),
  maturity: lettre('amed/L-ECH', 'ECHLEG', (page) => page.getByLabel('Je reçois').fill('250')),
  'change of an answer': {
    login: LEO,
    path: /remiseEnCours$/,
    method: 'PUT',
    async open(page) {
      const { operations }: Saver = await (await page.request.get(`/demo/savers/${LEO}`)).json();
      const data = { operations: operations!.map((operation) => ({ ...operation, statut: 'FIN_SAISIE' })) };
      await page.request.put(`/demo/savers/${LEO}`, { data });
      await page.goto('/#/prime/L-INT?letterIsRead=true');
      await page.getByRole('button', { name: 'Changer mon choix' }).waitFor();
    },
    async prepare(tab) {
      await tab.getByRole('button', { name: 'Changer mon choix' }).click();
      return tab.getByRole('dialog').getByRole('button', { name: 'Changer mon choix' });
    },
    count: countEvents('INT-ANNULATION'),
    // The letter asks again, or stands among what waits for the saver.
    expectTold: (tab, isHeld) =>
      expect(
        tab.getByText(
          isHeld ? /Votre entreprise vous écrit|À décider jusqu/ : 'Nous ne savons pas si votre choix est effacé',
        ),
      ).not.toHaveCount(0),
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
      await tab.goto('/#/operations');
      await expect(tab.getByText(/Changement de fonds de .* annulé/)).toBeVisible();
      await expect(tab.getByText("n'est pas annulée")).toHaveCount(0);
    },
  },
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
