import { type Locator, type Page } from '@playwright/test';
import { avoir, dansAnnees } from '../demo-backend/argent/portefeuille.ts';
import { jour } from '../demo-backend/commun/jours.ts';
import { pee } from '../demo-backend/savers/plans.ts';
import { type Demo, expect, goOn, it, logInTo, retenir, test, typeOnKeypad } from './support.ts';

const CAMILLE = '12345678';
const JEANNE = '83456712';
const LEO = '92345678';
const SOFIA = '71234568';
const ADELE = '46813579';

const pdf = { name: 'a.pdf', mimeType: 'application/pdf', buffer: Buffer.alloc(10, 1) };

interface Cas {
  /** Up to the press. */
  aller: (page: Page, demo: Demo) => Promise<unknown>;
  /** The answer that the press waits for. */
  tenue: RegExp;
  presser?: string;
  /** What could be corrected meanwhile. */
  corriger: (page: Page) => Locator;
  /** Where the saver goes. By default that page is long in coming. */
  suite?: string;
}

const bouton = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const champ = (page: Page) => page.getByRole('textbox').first();
const radio = (page: Page) => page.getByRole('radio').first();

async function repondre(page: Page, reponse: string | RegExp) {
  const titre = await page.getByRole('heading', { level: 1 }).innerText();
  await page.getByRole('radio', { name: reponse }).click();
  await bouton(page, 'Continuer').click();
  await expect(page.getByRole('heading', { level: 1 })).not.toHaveText(titre);
}

const CAS: Record<string, Cas> = {
  'the amount of a withdrawal': {
    aller: async (page) => {
      await logInTo(page, '/rachat');
      await bouton(page, 'Retirer cet argent').click();
      await page.getByRole('radio', { name: 'Une partie' }).check();
      await champ(page).fill('100');
    },
    tenue: /RACHAT_FONDS_POPIN/,
    corriger: champ,
  },
  'an amount that needs no event': {
    aller: async (page, demo) => {
      const plan = pee('501', [avoir('101', 1500), avoir('103', 900, dansAnnees(3))], { idDispositif: '9101' });
      await demo.putSaver(CAMILLE, { plans: [plan], operations: [] });
      await logInTo(page, '/rachat');
      await page.getByRole('button', { name: /me marie/ }).click();
      await page.getByLabel(/^Date d/).fill(jour(-30));
      await page.getByRole('button', { name: /^Voir ce qu/ }).click();
      await goOn(page);
      await bouton(page, 'Les envoyer plus tard').click();
      await page.getByRole('radio', { name: 'Une partie' }).check();
      await page.getByRole('textbox').last().fill('100');
    },
    tenue: /positionEligibles|rachats/,
    presser: 'Retirer sans cet événement',
    corriger: champ,
  },
  'what is withdrawn': {
    aller: (page) => logInTo(page, '/rachat'),
    tenue: /positionEligibles|rachats/,
    presser: 'Retirer cet argent',
    corriger: (page) => page.locator('main fieldset button').last(),
  },
  'the papers of an event': {
    aller: async (page) => {
      await logInTo(page, '/rachat');
      await page.getByRole('button', { name: /achète mon logement/ }).click();
      await page.getByRole('radio', { name: /^Achat de la résidence/ }).check();
      await page.getByLabel(/^Date d/).fill(jour(-30));
      await page.getByRole('button', { name: /^Voir ce qu/ }).click();
      await goOn(page);
      await page.getByRole('button', { name: /Envoyer plutôt mes justificatifs/ }).click();
      await page.locator('input[type=file]').setInputFiles(pdf);
    },
    tenue: /lotUpload/,
    corriger: (page) => page.locator('input[type=file]'),
  },
  'the bank details of a notary': {
    aller: async (page, demo) => {
      await CAS['the papers of an event'].aller(page, demo);
      await goOn(page);
      await page.getByRole('radio', { name: /^Tout/ }).check();
      await goOn(page);
      await page.getByRole('radio', { name: 'Chez mon notaire' }).check();
      await page.locator('input[type=file]').setInputFiles(pdf);
    },
    tenue: /telecharger/,
    corriger: radio,
  },
  'a question about risk': {
    aller: async (page) => {
      await logInTo(page, '/profil/epargnant');
      await bouton(page, 'Répondre aux questions').click();
      await page.getByRole('dialog').getByRole('button', { name: "J'accepte" }).click();
      await goOn(page);
      await repondre(page, /^Beaucoup/);
      for (let i = 0; i < 3; i++) await repondre(page, 'Jamais');
      await page.getByRole('radio', { name: 'Jamais' }).click();
    },
    tenue: /affichageQuestionComplementaire/,
    corriger: radio,
  },
  'the funds of a letter': {
    aller: async (page) => {
      await logInTo(page, '/amed/L-ECH?letterIsRead=true', LEO);
      await goOn(page);
      await page.getByLabel('Je reçois').fill('0');
      await goOn(page);
      await page.getByLabel(/Bloquer à nouveau/).fill('500');
      await page.getByLabel(/Placer/).fill('500');
      await goOn(page);
      await goOn(page);
    },
    tenue: /optionsPilotage/,
    corriger: (page) => bouton(page, 'Changer le risque ou la date'),
  },
  'the plan of a switch': {
    aller: async (page) => {
      await logInTo(page, '/arbitrage');
      await page.getByRole('radio', { name: /Ateliers du Lac/ }).check();
    },
    tenue: /avoirsEligibles/,
    corriger: radio,
  },
  'the amounts of a payment': {
    aller: async (page) => {
      await logInTo(page, '/versement', '80123456');
      await repondre(page, /retraite/);
      await repondre(page, /^Une fois/);
      await champ(page).fill('200');
      await page.getByRole('radio', { name: /^Non/ }).check();
    },
    tenue: /initVersement/,
    corriger: champ,
  },
  'the plan to be advised on': {
    aller: async (page) => {
      await logInTo(page, '/divep', ADELE);
      await page.getByRole('radio', { name: /^PEE/ }).check();
    },
    tenue: /admissionDivEp/,
    presser: 'Commencer',
    corriger: radio,
  },
  'what has to be read before another risk': {
    aller: async (page) => {
      await logInTo(page, '/dispositif/PERCO501');
      await page.getByRole('link', { name: /Gestion pilotée/ }).click();
      await page.getByRole('button', { name: 'Changer le risque' }).click();
      await page.getByLabel('Quel risque').selectOption('Prudent');
    },
    tenue: /entreprise\/501\/dispositifs/,
    corriger: (page) => page.getByLabel('Quel risque'),
  },
  'another risk of a piloted plan': {
    aller: async (page, demo) => {
      await CAS['what has to be read before another risk'].aller(page, demo);
      await page.getByRole('dialog').getByRole('button', { name: 'Continuer' }).click();
    },
    tenue: /optionsPilotage/,
    presser: 'Confirmer',
    corriger: (page) => page.getByRole('dialog').getByRole('button').first(),
  },
  'a new e-mail address': {
    aller: async (page) => {
      await logInTo(page, '/profil/coordonnees', SOFIA);
      await bouton(page, "Changer d'adresse e-mail").click();
      await page.getByLabel('Votre adresse e-mail').fill('sofia@nouveau.fr');
    },
    tenue: /api\/individu/,
    corriger: champ,
  },
  'the code of a new e-mail address': {
    aller: async (page, demo) => {
      await CAS['a new e-mail address'].aller(page, demo);
      await bouton(page, 'Continuer').click();
      await page.getByLabel('Code reçu').fill('000000');
    },
    tenue: /api\/individu\//,
    presser: 'Confirmer',
    corriger: (page) => bouton(page, 'Garder mon ancienne adresse'),
  },
  'a mandate that is withdrawn': {
    aller: async (page) => {
      await logInTo(page, '/profil/coordonnees-bancaires', JEANNE);
      await page.getByRole('button', { name: "Voir l'autorisation" }).click();
    },
    tenue: /versementsVolontairesProgrammes/,
    presser: 'Retirer mon autorisation',
    corriger: (page) => bouton(page, 'Fermer'),
  },
  'a step of the first use': {
    aller: async (page) => {
      await logInTo(page, '', '34567812');
      await page.getByRole('checkbox').check();
    },
    tenue: /api\/individu$/,
    corriger: (page) => page.getByRole('checkbox'),
    suite: 'contactez-nous',
  },
  'a password': {
    aller: async (page, demo) => {
      await page.goto('/#/connexion');
      await page.getByLabel('Identifiant').fill(SOFIA);
      await bouton(page, 'Continuer').click();
      await typeOnKeypad(page, demo, '049527');
    },
    tenue: /login\/virtualKeyboard$/,
    presser: 'Me connecter',
    corriger: (page) => page.getByRole('button', { name: 'Effacer' }),
    suite: 'contactez-nous',
  },
  'a password chosen by a mailed link': {
    aller: async (page, demo) => {
      await CAS['where a new password goes'].aller(page, demo);
      await page.goto(`/#/connexion/pwd-reset/${(await demo.messages()).at(-1)!.code}`);
      await page.getByLabel('Nouveau mot de passe').fill('730618');
      await page.getByLabel('Le même').fill('730618');
    },
    tenue: /resetPassword/,
    presser: 'Enregistrer',
    corriger: (page) => page.getByLabel('Nouveau mot de passe'),
    suite: 'contactez-nous',
  },
  'where a new password goes': {
    aller: async (page) => {
      await page.goto('/#/connexion/pwd-recovery');
      await page.getByLabel('Identifiant').fill(SOFIA);
      await bouton(page, 'Continuer').click();
      await page.getByLabel('Code postal').fill('75001');
    },
    tenue: /passwordPerdu/,
    presser: 'Recevoir un mot de passe par courrier',
    corriger: (page) => page.getByLabel('Code postal'),
    suite: 'contactez-nous',
  },
};

for (const [nom, cas] of Object.entries(CAS)) {
  it(`${nom} rests until its answer is there, and who has left is not moved`, async ({ page, demo }) => {
    const { aller, tenue, presser = 'Continuer', corriger, suite = 'demande-transfert-entrant' } = cas;
    await aller(page, demo);
    const { passer: repondre } = await retenir(page, tenue);
    await bouton(page, presser).click();
    await expect(corriger(page)).toBeDisabled();
    const { passer: ouvrir } = await retenir(page, /parametres/);
    await page.goto(`/#/${suite}`);
    repondre();
    await page.waitForTimeout(1_000);
    ouvrir();
    await page.waitForTimeout(1_000);
    await expect(page).toHaveURL(new RegExp(`#/${suite}$`));
    await expect(page.getByRole('dialog')).toHaveCount(0);
    await expect(page.getByRole('alert')).toHaveCount(0);
  });
}

test('who has left is not moved, also while the script of the next page is on its way', async ({ page, demo }) => {
  const { aller, tenue } = CAS['the amount of a withdrawal'];
  await aller(page, demo);
  const { passer: repondre } = await retenir(page, tenue);
  await bouton(page, 'Continuer').click();
  await expect(champ(page)).toBeDisabled();
  const { demande, passer: ouvrir } = await retenir(page, /\.js$/);
  await page.goto('/#/contactez-nous');
  await demande;
  const reponse = page.waitForResponse(tenue);
  repondre();
  await (await reponse).finished();
  ouvrir();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Nous contacter');
  await expect(page).toHaveURL(/#\/contactez-nous$/);
});

test('what was asked for opens over no page that the saver is leaving', async ({ page }) => {
  await logInTo(page, '/versement/abondement');
  await page.getByText("Ce que l'entreprise complète").click();
  const { passer: repondre } = await retenir(page, /abondement\/regles/);
  await page
    .getByRole('button', { name: /^Voir la règle/ })
    .first()
    .click();
  const { demande, passer: ouvrir } = await retenir(page, /infos\.routes/);
  await page.goto('/#/info-utiles/mentions-legales');
  await demande;
  const reponse = page.waitForResponse(/abondement\/regles/);
  repondre();
  await (await reponse).finished();
  await page.waitForTimeout(1_000);
  await expect(page.getByRole('dialog')).toHaveCount(0);
  ouvrir();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Mentions légales');
});

/** The question before stands under the same frame. */
for (const nom of ['a question about risk', 'the funds of a letter']) {
  it(`${nom}: Back meanwhile leads to the one before, which goes on as ever`, async ({ page, demo }) => {
    const { aller, tenue } = CAS[nom];
    await aller(page, demo);
    const derniere = page.url();
    // A failure is that of its own question.
    await demo.fault({ path: tenue.source, status: 500, once: true });
    await bouton(page, 'Continuer').click();
    await expect(page.getByRole('alert')).toHaveCount(1);
    await page.goBack();
    await expect(page.getByRole('alert')).toHaveCount(0);
    await goOn(page);

    const { passer: repondre } = await retenir(page, tenue);
    await bouton(page, 'Continuer').click();
    await page.goBack();
    await expect(page).not.toHaveURL(derniere);
    const avant = page.url();
    repondre();
    await page.waitForTimeout(1_000);
    await expect(page).toHaveURL(avant);
    await expect(page.getByRole('alert')).toHaveCount(0);
    await goOn(page);
    await expect(page).toHaveURL(derniere);
    await goOn(page);
  });
}

it("a fund's notice belongs to the choice that raised it, and names its fund", async ({ page, demo }) => {
  const alerte = { code: 'INFO', codeMaquetteAlerte: 'LIBRE', categorie: 'ARBITRAGE_FONDS_POPIN', title: 'En baisse' };
  await demo.putSaver(CAMILLE, { alertes: [{ ...alerte, listeFonds: ['101', '104'], body: '<p>De 2 %.</p>' }] });
  await CAS['the plan of a switch'].aller(page, demo);
  await goOn(page);
  const { passer: repondre } = await retenir(page, /ARBITRAGE_FONDS_POPIN/);
  await page.getByRole('radio', { name: /Monétaire/ }).click();
  await page.getByRole('radio', { name: /Actions Monde/ }).click();
  repondre();
  await expect(page.getByRole('dialog')).toContainText('À savoir sur « Actions Monde »');
  await bouton(page, "J'ai lu, continuer").click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(page.getByRole('radio', { name: /Actions Monde/ })).toBeChecked();
});

it('of two operations in the journal the last one opens', async ({ page }) => {
  await logInTo(page, '/operations', JEANNE);
  const { passer: repondre } = await retenir(page, /versementsVolontairesProgrammes/);
  const voir = (nom: string) =>
    page.getByRole('listitem').filter({ hasText: nom }).getByRole('button', { name: 'Voir le détail' }).first().click();
  await voir('Versement régulier');
  await voir('Intéressement');
  repondre();
  await page.waitForTimeout(1_000);
  await expect(page.getByRole('dialog')).toBeVisible();
  await expect(page).toHaveURL(/#\/operations$/);
});

for (const { quoi, aller, presser, envoi, dit } of [
  {
    quoi: 'a retirement date',
    aller: async (page: Page) => {
      await logInTo(page, '/profil/entreprises', SOFIA);
      await bouton(page, 'Déclarer ma date de retraite').click();
      await page.getByLabel('Date de votre départ').fill(jour());
    },
    presser: 'Continuer',
    envoi: /dateRetraite/,
    dit: "Votre demande n'est pas partie",
  },
  {
    quoi: 'papers',
    aller: async (page: Page) => {
      await logInTo(page, '/upload?reference=J-DS-1', JEANNE);
      const champs = page.locator('input[type=file]');
      await champs.first().waitFor({ state: 'attached' });
      for (const champ of await champs.all()) await champ.setInputFiles(pdf);
    },
    presser: 'Envoyer mes documents',
    envoi: /lotUpload/,
    dit: 'Vos documents ne sont pas partis',
  },
]) {
  it(`${quoi}: who leaves while the requests are read is told that nothing has left`, async ({ page, demo }) => {
    await aller(page);
    const { passer: repondre } = await retenir(page, /api\/demandes/);
    await bouton(page, presser).click();
    await page.goto('/#/contactez-nous');
    repondre();
    await expect(page.getByText(dit)).toBeVisible();
    expect(await demo.sent(envoi)).toEqual([]);
  });
}
