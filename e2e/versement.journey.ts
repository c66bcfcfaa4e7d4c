import { type Page } from '@playwright/test';
import { avoir, ligneReguliere } from '../demo-backend/argent/portefeuille.ts';
import { jour } from '../demo-backend/commun/jours.ts';
import type { Plan, Saver } from '../demo-backend/commun/saver.ts';
import { GENRES } from '../demo-backend/savers/genres.ts';
import { SAVERS } from '../demo-backend/savers/index.ts';
import { pee, perCol, pilote } from '../demo-backend/savers/plans.ts';
import { Phone } from './phone.ts';
import {
  type Demo,
  expect,
  expectAccessible,
  expectKept,
  expectReadable,
  expectSaid,
  goOn,
  it,
  logIn,
  logInAs,
  logInTo,
  openAgir,
  read,
  reloadAndStay,
  resterDansLAnnee,
  retenir,
  tabTo,
  test,
  typeOnKeypad,
} from './support.ts';

const LUCIE = '80123456';
const MARC = '35791246';
const titre = (page: Page) => page.getByRole('heading', { level: 1 });
const saver = async (page: Page): Promise<Saver> => (await page.request.get(`/demo/savers/${LUCIE}`)).json();
/** In December a cheque may be placed this year or the next. */
const BLOQUE_CHEQUE =
  jour().slice(5, 7) === '12' ? 'environ 5 ans' : `jusqu'au 1er juin ${Number(jour().slice(0, 4)) + 5}`;
const EXCEPTIONNEL = /versementVolontaireExceptionnel$/;
const pdf = (name: string) => ({ name, mimeType: 'application/pdf', buffer: Buffer.from('%PDF') });

interface Body {
  montant: number;
  typeReglement: string;
  instructions: { idDispositif: string; idFonds: string; valeur: number }[];
}

/** Up to the amounts: employee savings or retirement, once or regularly. */
async function ouvrir(page: Page, but: RegExp, rythme = /^Une fois/) {
  await page.goto('/#/versement');
  await page.getByRole('radio', { name: but }).check();
  await goOn(page);
  await page.getByRole('radio', { name: rythme }).check();
}
const ENREGISTRE = 'Votre demande est enregistrée';
const NOUVEAU = 'FR14 2004 1010 0505 0001 3M02 606';
const EPARGNE = /projet/;
const RETRAITE = /retraite/;

/** From the amounts to the means, all into the first fund. */
async function verserPee(page: Page, montant: string) {
  await ouvrir(page, EPARGNE);
  await goOn(page);
  await page.getByLabel(/^PEE/).fill(montant);
  await goOn(page);
  await page.getByLabel('Monétaire').fill(montant);
  await goOn(page);
}

/** Up to the code for 200 € into the retirement contract. */
async function verserContrat(page: Page, moyen = 'Par chèque') {
  await ouvrir(page, RETRAITE);
  await goOn(page);
  await page.getByLabel(/^Contrat de retraite/).fill('200');
  await page.getByRole('radio', { name: /^Oui/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: moyen }).check();
  await goOn(page);
  await page.getByRole('checkbox').check();
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
}

async function confirmer(page: Page, demo: Demo) {
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await taperCode(page, demo);
}
async function taperCode(page: Page, demo: Demo) {
  await expect(page.getByLabel('Code envoyé')).toBeVisible();
  const { code = '' } = (await demo.messages()).at(-1)!;
  await page.getByLabel('Code envoyé').fill(code);
  await page.getByRole('dialog').getByRole('button', { name: 'Confirmer' }).click();
}

/** From the login to the page of the bank. */
async function payerParCarte(page: Page, demo: Demo, montant = '50') {
  await logInTo(page, '/versement', LUCIE);
  await allerPayer(page, demo, montant);
}
async function allerPayer(page: Page, demo: Demo, montant: string) {
  await verserPee(page, montant);
  await page.getByRole('radio', { name: 'Par carte' }).check();
  await goOn(page);
  await confirmer(page, demo);
  await page.getByRole('button', { name: 'Payer', exact: true }).waitFor();
}

it('an amount below the least is a field in error, to which the reason leads', async ({ page, demo }) => {
  const plans = SAVERS[LUCIE].plans.map((plan) => ({ ...plan, seuilSouscriptionParFonds: 50 }));
  await demo.putSaver(LUCIE, { plans });
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, EPARGNE);
  await goOn(page);
  const montant = page.getByLabel(/^PEE/);
  await montant.fill('49');
  await expect(montant).toHaveAttribute('aria-invalid', 'true');
  await montant.blur();
  await page.getByRole('button', { name: 'Un montant est trop petit.' }).click();
  await expect(montant).toBeFocused();
  await montant.fill('50');
  await expect(montant).not.toHaveAttribute('aria-invalid');
});

test('once, by cheque, shared out as the money that is there; then all begins anew', async ({ page, demo }) => {
  await resterDansLAnnee(demo);
  await logIn(page, LUCIE);
  await page.getByRole('link', { name: 'Verser', exact: true }).first().click();
  await expect(titre(page)).toHaveText(/Pourquoi versez-vous/);
  await expectAccessible(page);
  await page.getByRole('radio', { name: EPARGNE }).check();
  await goOn(page);
  await expectAccessible(page);
  await page.getByRole('radio', { name: 'Une fois' }).check();
  await goOn(page);
  const suivant = page.getByRole('button', { name: 'Continuer' });
  await expect(suivant).toBeDisabled();
  await page.getByLabel(/^PEE/).fill('100');
  await expectAccessible(page);
  await goOn(page);

  await page.getByRole('button', { name: 'Voir ce que votre entreprise ajoute' }).click();
  await expect(page.getByRole('dialog')).toContainText('Sur les premiers 500,00 € versés');
  await page.getByRole('dialog').getByRole('button', { name: 'Fermer' }).click();
  await page.getByLabel('Monétaire').fill('60');
  await page.getByLabel('Actions Monde').fill('50');
  await expect(page.getByLabel('Actions Monde')).toHaveValue('40,00');
  await page.getByRole('button', { name: 'Répartir comme' }).click();
  await expect
    .poll(() => read(page.locator('footer')))
    .toContain("ajoute 90,30 € : 190,30 € arrivent dans vos plans. Cette année, elle peut ajouter jusqu'à 577,92 €.");
  await expectAccessible(page);
  await goOn(page);
  await expect(suivant).toBeDisabled();
  await page.getByRole('radio', { name: 'Par chèque' }).check();
  await expectAccessible(page);
  await page.reload();
  await expect(page.getByRole('radio', { name: 'Par chèque' })).toBeChecked();
  await goOn(page);

  await expect(page.getByText(/^\+.90,30/)).toBeVisible();
  for (const texte of [
    'Chèque 100,00 €',
    '100,00 € moins 9,70 € de prélèvements sociaux + 90,30 €',
    'Frais Aucun',
    `Sera placé dans « PEE » Bloqué ${BLOQUE_CHEQUE} 190,30 €`,
    'Pas de réduction',
    'Risque de cet argent 3 sur 7',
  ]) {
    await expect.poll(() => read(page)).toContain(texte);
  }
  await expectAccessible(page);
  await confirmer(page, demo);
  await expect(titre(page)).toHaveText(ENREGISTRE);
  await expectAccessible(page);

  const [{ body }] = await demo.sent(EXCEPTIONNEL);
  const { montant, typeReglement, instructions } = body as Body;
  expect([montant, typeReglement]).toEqual([100, 'CHQIN']);
  expect(instructions.map(({ idFonds, valeur }) => [idFonds, valeur]).sort()).toEqual([
    ['101', 33.34],
    ['103', 33.33],
    ['104', 33.33],
  ]);
  const slip = page.waitForRequest(/\/public\/telechargement\//);
  const popup = page.waitForEvent('popup');
  await page.getByRole('button', { name: 'Télécharger le bordereau' }).click();
  await Promise.race([slip, popup]);

  const [{ idOpeInd: operation }] = (await saver(page)).operations!;
  await page.getByRole('link', { name: 'Faire un autre versement' }).click();
  await expect(page.getByRole('radio', { name: EPARGNE })).not.toBeChecked();
  await page.goBack();
  await expect(page).toHaveURL(/dashboard$/);
  expect(await demo.sent(EXCEPTIONNEL)).toHaveLength(1);

  // The slip can be had again, as long as the cheque is waited for.
  await page.goto('/#/operations');
  await page.getByRole('button', { name: /^Versement/ }).click();
  const bordereau = page.getByRole('dialog').getByRole('button', { name: 'Télécharger le bordereau' });
  await expect(bordereau).toBeVisible();
  await demo.jour({ operation, statut: 'CPTA' });
  await logInTo(page, '/operations', LUCIE);
  await page.getByRole('button', { name: 'Voir le détail' }).first().click();
  await expect(page.getByRole('dialog')).toContainText('Par chèque');
  await expect(bordereau).toHaveCount(0);
});

test('a debit is booked once, also when its answer is lost, and the plan shows it', async ({ page, demo }) => {
  await resterDansLAnnee(demo);
  await logIn(page, LUCIE);
  const avant = (await saver(page)).plans[0].avoirs.length;
  await verserPee(page, '250');
  await page.getByRole('radio', { name: 'Par prélèvement' }).check();
  await goOn(page);
  await expect(titre(page)).toHaveText(/^Vérifiez avant/);
  await demo.fault({ path: 'dateVl', status: 500 });
  // An answer that says nothing is not "nothing is added".
  await demo.fault({ path: 'simulationAbondement', status: 200, body: {} });
  await page.reload();
  await expect(page.getByRole('alert')).toContainText(
    /ce que votre entreprise ajoute.*les jours dont les prix compteront/s,
  );
  await demo.repair();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(page.getByRole('alert')).toHaveCount(0);
  await expect(page.getByText('Achat au prix du')).toBeVisible();
  // The day was signed: a silent calendar changes nothing, and keeps nobody waiting for long.
  await demo.fault({ path: 'dateVl', delay: 60_000, once: true });
  await demo.fault({ path: 'versementVolontaireExceptionnel', cut: 'after' });
  await confirmer(page, demo);
  await expect(titre(page)).toContainText('Votre demande est enregistrée');
  await expect(page.getByRole('button', { name: 'Confirmer' })).toHaveCount(0);
  await page.reload();
  await expect(titre(page)).toContainText('Votre demande est enregistrée');
  await page.goBack();
  await expect(titre(page)).toContainText('Lucie');

  const { operations = [], plans } = await saver(page);
  expect(operations.map(({ montantBrut, montantNetAbondement }) => [montantBrut, montantNetAbondement])).toEqual([
    [250, 176.09],
  ]);
  await page.goto('/#/operations');
  await expect(page.getByRole('listitem').filter({ hasText: /Versement.*250,00/ })).toHaveCount(1);

  await demo.jour({ operation: operations[0].idOpeInd, statut: 'CPTA' });
  expect((await saver(page)).plans[0].avoirs.length).toBeGreaterThan(avant);
  await logInTo(page, `/dispositif/${plans[0].codeDispositifMetier}`, LUCIE);
  // 250 € and what the recap said that the employer adds, 176,09 €, as the prices are now.
  await expect(page.locator('main')).toContainText(/3.4[1-4]\d,\d\d/);
});

for (const { nom, rythme, plan, journal } of [
  { nom: 'a regular payment', rythme: /^Régul/, plan: /^PER coll/, journal: /^Versement régulier de 600,00/ },
  { nom: 'a payment into a contract', rythme: /^Une/, plan: /^Contrat/, journal: 'Nous attendons votre chèque' },
]) {
  it(`${nom} whose answer is lost is found, and the journal tells of it`, async ({ page, demo }) => {
    await logInTo(page, '/versement', LUCIE);
    await ouvrir(page, RETRAITE, rythme);
    await goOn(page);
    await page.getByLabel(plan).fill('600');
    await page.getByRole('radio', { name: /^Oui/ }).check();
    await expect(page.getByText('seront placés')).toBeVisible();
    await goOn(page);
    if (plan.test('PER coll')) {
      await page.getByLabel('Monétaire').fill('600');
      await goOn(page);
      await expect(page.getByRole('radio', { name: 'Par prélèvement' })).toBeChecked();
    } else {
      await page.getByRole('radio', { name: 'Par chèque' }).check();
    }
    await goOn(page);
    await page.getByLabel("J'ai compris").check();
    await page.reload();
    await page.getByLabel("J'ai compris").check();
    await demo.fault({ path: 'telechargementBordereauCheque', status: 500 });
    await demo.fault({ path: 'versementVolontaireProgramme|/per/versement/7002/A-552[?]', cut: 'after' });
    await confirmer(page, demo);
    await expect(titre(page)).toContainText('Votre demande est enregistrée');
    // A payment that is found ends as one that was answered, with all that is still to be done.
    if (nom.includes('contract')) {
      const bordereau = page.getByRole('button', { name: 'Télécharger le bordereau' });
      await expect(page.getByText('pas pu ouvrir le bordereau')).toBeVisible();
      await expect(bordereau).toBeDisabled();
      await demo.repair();
      await page.getByRole('button', { name: 'Réessayer' }).click();
      await expect(bordereau).toBeEnabled();
    }
    await page.goto('/#/operations');
    await expect(page.getByText(journal)).toHaveCount(1);
  });
}

it('a payment into a contract names the contract alone, whichever part of it gets the money', async ({
  page,
  demo,
}) => {
  const { plans } = await saver(page);
  const contrat = plans.at(-1)!;
  const obligatoire = { idDispositif: '9309', codePocheEpargneRetraite: 'C3', naturePoche: 'CO' };
  await demo.putSaver(LUCIE, {
    plans: [{ ...contrat, ...obligatoire, libelleDispositif: 'Versements obligatoires' }, ...plans],
  });
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, RETRAITE);
  await goOn(page);
  await page.getByLabel(/^Contrat de retraite/).fill('200');
  await page.getByRole('radio', { name: /^Non/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: 'Par chèque' }).check();
  await goOn(page);
  const expectNomme = async () => {
    await expect.poll(() => read(page)).toContain('Sera placé dans « Contrat de retraite »');
    await expect(page.getByText(/Versements (obligatoires|déduits)/)).toHaveCount(0);
  };
  await expectNomme();
  // Compulsory payments come back as an annuity only.
  await expect(page.getByText('peut être versé en rente ou en une fois')).toBeVisible();
  await page.getByRole('checkbox').check();
  await confirmer(page, demo);
  await expect(titre(page)).toHaveText(ENREGISTRE);
  await expectNomme();
  await demo.jour({ jours: 7 });
  await logIn(page, LUCIE);
  await page.locator('app-en-cours app-ligne-suivi').getByRole('button').first().click();
  const effet = page.locator('app-effet-ordre');
  await expect.poll(() => read(effet)).toContain('Sera placé dans « Contrat de retraite »');
});

test('at the end of December, each means says for which year the payment counts', async ({ page, demo }) => {
  const annee = Number(jour().slice(0, 4)) + Number(jour().slice(5) > '12-30');
  await demo.jour({ jour: `${annee}-12-30` });
  await logIn(page, LUCIE);
  // Nothing of this year's top-up can be earned any more.
  await ouvrir(page, EPARGNE);
  const proposes = page.waitForResponse(/optimisationVersement/);
  await goOn(page);
  await proposes;
  await page.getByLabel(/^PEE/).fill('100');
  await expect(page.getByText(/entreprise ajoute/)).toHaveCount(0);
  await goOn(page);
  await page.getByLabel('Monétaire').fill('100');
  await goOn(page);
  const means = (name: string) => page.getByRole('radio', { name });
  for (const [moyen, debut] of [
    ['Par prélèvement', 'Ce versement est placé le \\d janvier\\s: ce que'],
    ['Par chèque', 'Ce que'],
    ['Par carte', 'Ce que'],
  ]) {
    const limite = `votre entreprise peut y ajouter compte dans sa limite de ${annee + 1}`;
    await expect(means(moyen)).toHaveAccessibleName(new RegExp(`${debut} ${limite}`));
  }
  await ouvrir(page, RETRAITE);
  await goOn(page);
  await page.getByLabel(/^Contrat de retraite/).fill('200');
  await page.getByRole('radio', { name: /^Oui/ }).check();
  await goOn(page);
  const enJanvier = `Si ce versement est placé en janvier, il est déduit de vos revenus de ${annee + 1}.`;
  await expect(means('Par chèque')).toHaveAccessibleName(new RegExp(enJanvier));
  await expect(means('Par prélèvement')).toHaveAccessibleName(
    new RegExp(`Placé le \\d janvier, ce versement est déduit de vos revenus de ${annee + 1}\\.$`),
  );
  await expect(means('Par carte')).toHaveAccessibleName(new RegExp(enJanvier));
  await means('Par carte').check();
  await goOn(page);
  await expect.poll(() => read(page)).toContain(`Déduit de vos revenus de ${annee + 1}`);
  await expect.poll(() => read(page.getByRole('contentinfo'))).toContain(enJanvier);
  await expectAccessible(page);
  // What comes back regularly has a year each time.
  await ouvrir(page, RETRAITE, /^Régul/);
  await goOn(page);
  await page.getByLabel(/^PER collectif/).fill('100');
  await page.getByRole('radio', { name: /^Oui/ }).check();
  await goOn(page);
  await page.getByLabel('Monétaire').fill('100');
  await goOn(page);
  await goOn(page);
  await expect
    .poll(() => read(page.getByRole('contentinfo')))
    .toMatch(new RegExp(`Placé le \\d janvier, le premier versement est déduit de vos revenus de ${annee + 1}\\.`));
  await expect.poll(() => read(page)).toContain("Déduit des revenus de l'année où l'argent est placé");
  // Neither taxes nor a top-up: the year changes nothing.
  await ouvrir(page, RETRAITE);
  await goOn(page);
  await page.getByLabel(/^PER collectif/).fill('100');
  await page.getByRole('radio', { name: /^Non/ }).check();
  await goOn(page);
  await page.getByLabel('Monétaire').fill('100');
  await goOn(page);
  await means('Par prélèvement').waitFor();
  await expect(page.getByText(/Placé|placé en janvier/)).toHaveCount(0);
});

it('the amount that earns most in a year is not filled in for each month', async ({ page, demo }) => {
  await resterDansLAnnee(demo);
  await logInTo(page, '/versement');
  await ouvrir(page, EPARGNE, /^Régulièrement Votre entreprise n'ajoute rien aux versements réguliers/);
  await goOn(page);
  await expect(page.getByText('versements faits en une fois')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Saisir ce montant' })).toHaveCount(0);
  await page.getByLabel(/^PEE/).fill('1500');
  await expect(page.getByText('Vous versez 1 500,00 €')).toBeVisible();
  await expect(page.getByText("n'ajoute rien au-delà de")).toHaveCount(0);
  // Where it adds nothing to a single payment either, nothing is said.
  await ouvrir(page, RETRAITE, /^Régulièrement$/);
});

it('a new regular payment says that the old one into its plan goes on, and leads to stopping that', async ({
  page,
  demo,
}) => {
  const { plans } = SAVERS[LUCIE];
  const tenir = (...ids: string[]) =>
    demo.putSaver(LUCIE, {
      versementsProgrammes: ids.map((idDispositif, i) => ({
        idOperation: `V${i}`,
        idDispositif,
        montantNet: 50,
        codeFrequence: 'Mensuelle',
        dateProchainInvestissement: '2099-01-05',
        vvpInstruction: [
          ligneReguliere(
            plans.find((plan) => plan.idDispositif === idDispositif)!,
            '104',
            50,
          ),
        ],
      })),
    });
  const [PEE, PER_COLLECTIF] = ['9301', '9302'];
  const expectPhrase = (phrase: string) =>
    expect.poll(() => read(page)).toContain(`Vous versez 80,00 € chaque mois${phrase}, prélevés sur votre compte`);
  const ancien = page.getByText('Vous avez déjà un versement régulier dans le même plan');
  await tenir(PER_COLLECTIF);
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, EPARGNE, /^Régulièrement/);
  await goOn(page);
  await page.getByLabel(/^PEE/).fill('80');
  await goOn(page);
  await page.getByLabel('Monétaire').fill('80');
  await goOn(page);
  await goOn(page);
  await expectPhrase('');
  await expect(ancien).toHaveCount(0);

  await tenir(PER_COLLECTIF, PEE);
  await demo.fault({ path: 'versementsVolontairesProgrammes', status: 500 });
  await page.reload();
  await expect(page.getByText('pas pu vérifier si vous avez déjà des versements réguliers')).toBeVisible();
  await demo.repair();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expectPhrase(', en plus des 50,00 € que vous versez déjà');
  await expect(ancien).toBeVisible();

  // Nothing is debited for a fund that takes no more.
  await demo.putSaver(LUCIE, { plans: plans.map((plan) => ({ ...plan, offre: ['101'] })) });
  await page.reload();
  await expectPhrase('');
  await expect(ancien).toBeVisible();
  await demo.putSaver(LUCIE, { plans });

  // Stopped in another tab, and begun once more.
  await tenir();
  await page.reload();
  await expectPhrase('');
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await tenir(PEE);
  await taperCode(page, demo);
  await expect(page.getByRole('alert')).toContainText('en plus des 50,00');
  await confirmer(page, demo);
  await expect(titre(page)).toHaveText(ENREGISTRE);
  await expectPhrase(', en plus des 50,00 € que vous versez déjà');
  await expect(page.locator('.bouton--fort')).toHaveText("Arrêter l'ancien versement");
  await page.getByRole('link', { name: "Arrêter l'ancien versement" }).click();
  await expect(page.getByText('Arrêtez celui que vous ne voulez plus')).toBeVisible();
  await page.getByRole('button', { name: 'Arrêter ces versements' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Arrêter ces versements' }).click();
  await expect
    .poll(async () => (await saver(page)).versementsProgrammes!.map(({ montantNet }) => montantNet))
    .toEqual([80]);
  // The new one is there.
  await expect(page.getByText('Les autres continuent.')).toBeVisible();
  await expect(page.getByRole('link', { name: 'Faire un nouveau versement régulier' })).toHaveCount(0);
});

test('regularly, for retirement: deducted or not, fee, account without mandate', async ({ page, demo }) => {
  const { individu } = await saver(page);
  const ibanDto = individu.ibanDto!.map((compte) => ({ ...compte, mandatDto: undefined }));
  await demo.putSaver(LUCIE, { individu: { ibanDto }, parametres: { ACTIVATION_OPTIMISEUR_FISCAL: 'Y' } });
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, RETRAITE, /Régulièrement/);
  await page.getByRole('link', { name: 'Voir mes montants à déclarer' }).click();
  const simulateur = page.waitForEvent('popup');
  await page.getByRole('link', { name: 'Calculer ce que je peux verser' }).click();
  await expect(titre(await simulateur)).toHaveText('Verser pour ma retraite');
  await page.getByRole('button', { name: 'Retour' }).click();
  await page.getByRole('radio', { name: /Régulièrement/ }).check();
  await expect(page.getByLabel('Rythme')).toHaveValue('Mensuelle');
  await expectAccessible(page);
  await goOn(page);
  await expect(titre(page)).toHaveText(/chaque mois/);
  await page.getByLabel(/^PER collectif/).fill('600');
  await page.getByRole('button', { name: 'Dites si vous déduisez' }).click();
  await expect(page.getByRole('radio', { name: /^Oui/ })).toBeFocused();
  await demo.fault({ path: 'simulationTarification', status: 500, once: true });
  await page.getByRole('radio', { name: /^Oui/ }).check();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(page.getByText('594,00 € seront placés')).toBeVisible();
  // Each pocket may cost something else.
  const [{ idDispositif }] = (await saver(page)).plans.filter(({ naturePoche }) => naturePoche === 'VVDF');
  const tarification = (await demo.sent(/simulationTarification$/)).at(-1)!;
  expect(tarification.body).toMatchObject({ instructions: [{ idDispositif, valeur: 600 }] });
  await expectAccessible(page);
  await goOn(page);
  await page.getByLabel('Monétaire').fill('300');
  await page.getByLabel('Obligations Europe').fill('300');
  await goOn(page);
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  await page.getByRole('button', { name: 'Autoriser les prélèvements' }).click();
  await page.getByLabel("J'autorise").check();
  await page.getByRole('button', { name: 'Signer' }).click();
  await goOn(page);

  await expect(page.getByText('Achat au prix du')).toBeVisible();
  await expect(page.getByText(/^Le premier versement est placé au prix du .* autour du même jour/)).toBeVisible();
  // Those that follow can be stopped later.
  await expect(page.getByText(/^Le premier versement peut être annulé/)).toBeVisible();
  await expect(page.getByText("Vous pouvez changer d'avis")).toHaveCount(0);
  for (const texte of [
    '600,00 € chaque mois',
    '− 6,00 €',
    "« PER collectif, versements déduits » Bloqué jusqu'à votre retraite 594,00 €",
    'Monétaire après 3,00 € de frais Risque 1 sur 7 297,00',
    "Déduit des revenus de l'année où l'argent est placé",
  ]) {
    await expect.poll(() => read(page)).toContain(texte);
  }
  await expect(page.getByText('Cochez pour donner votre accord.')).toBeVisible();
  await page.getByLabel("J'ai compris").check();
  await expectAccessible(page);
  await confirmer(page, demo);
  await expect(
    page.getByText(/Premier versement\s: placé au prix du .*Le suivant\s: .*, puis chaque mois/),
  ).toBeVisible();
  await expect(page.getByText(/^Le premier versement peut être annulé/)).toBeVisible();
  const [{ body }] = await demo.sent(/versementVolontaireProgramme$/);
  expect(body).toMatchObject({ montant: 600, codeFrequence: 'Mensuelle', typeReglement: 'PRELEV' });
  expect((await saver(page)).versementsProgrammes).toHaveLength(1);

  await expect(page.getByRole('link', { name: 'Voir mes versements réguliers' })).toBeVisible();
  await page.getByRole('link', { name: 'Faire un autre versement' }).click();
  await page.getByRole('radio', { name: RETRAITE }).check();
  await goOn(page);
  await page.getByRole('radio', { name: /Régulièrement/ }).check();
  await expect(page.getByText('Vous avez déjà des versements réguliers')).toBeVisible();
  await page.getByRole('link', { name: /versements réguliers/ }).click();
  await expect(page).toHaveURL(/profil\/operations/);
  await expect(page.locator('main')).toContainText(/600,00/);

  await page.goto('/#/operations');
  await expect(titre(page)).toHaveText('Mes opérations');
  const detail = page.getByRole('dialog');
  const demanderAnnulation = async () => {
    await page.getByRole('button', { name: /^Versement.*600,00/ }).click();
    await detail.getByRole('button', { name: 'Annuler cette opération' }).click();
  };
  const { versementsProgrammes, operations: debits = [] } = await saver(page);
  const autres = versementsProgrammes!.map((programme) => ({ ...programme, idOperation: 'AUTRE' }));
  for (const [codeLibelleComm, suite, particularite] of [
    // One that is made once, beside regular ones into the same plan.
    ['VV', 'Votre épargne redevient comme avant.', 'INDIV'],
    ['VV_PROG', 'Les versements suivants continuent.', 'INDIV'],
    ['VV_PROG', 'Les versements suivants continuent.', 'ENTREPRISE'],
  ]) {
    const operations = debits.map(({ reglements = [], ...debit }) => ({
      ...{ ...debit, codeLibelleComm },
      reglements: reglements.map((reglement) => ({ ...reglement, particularite })),
    }));
    await demo.putSaver(LUCIE, { versementsProgrammes: autres, operations });
    await reloadAndStay(page);
    await demanderAnnulation();
    await expect(detail).toContainText(suite);
    await detail.getByRole('button', { name: 'Fermer' }).click();
  }
  await demo.fault({ path: 'versementsVolontairesProgrammes', status: 500 });
  await demanderAnnulation();
  await expect(detail).toContainText('Si ce versement est régulier, les suivants continuent.');
  await detail.getByRole('button', { name: 'Fermer' }).click();
  await demo.repair();
  await demo.putSaver(LUCIE, { versementsProgrammes, operations: debits });
  await reloadAndStay(page);
  await demanderAnnulation();
  await expect(detail).toContainText('Chaque mois');
  await expect(detail.locator(':focus')).toContainText('Les versements suivants continuent.');
  await expectAccessible(page);
  const avant = await saver(page);
  await detail.getByRole('button', { name: "Oui, annuler l'opération" }).click();
  await expect(page.getByText(/C'est annulé.*600,00.*Les versements suivants continuent/)).toBeVisible();
  const { operations = [], versementsProgrammes: restants } = await saver(page);
  expect([operations[0].statut, restants?.length]).toEqual(['ANNULE', 1]);
  // Only then are the next ones stopped, on their own page.
  const offre = page.getByRole('button', { name: 'Arrêter aussi les suivants' });
  await offre.click();
  await expect(page).toHaveURL(new RegExp(`/profil/operations/${versementsProgrammes![0].idOperation}$`));
  await expect(detail).toHaveCount(0);
  // The offer leaves with its page.
  const suivants = page.url();
  await demo.putSaver(LUCIE, avant);
  await page.goto('/#/operations');
  await demanderAnnulation();
  await detail.getByRole('button', { name: "Oui, annuler l'opération" }).click();
  await expect(offre).toBeVisible();
  await expect(async () => {
    await page.goto('/#/operations');
    await page.goto(suivants);
    await expect(offre).toHaveCount(0, { timeout: 300 });
  }).toPass();
  await page.getByRole('button', { name: 'Arrêter ces versements' }).click();
  await detail.getByRole('button', { name: 'Arrêter ces versements' }).click();
  await expect(page.getByText(/sont arrêtés/)).toBeVisible();
});

it('an employer that pays what comes back regularly: no account is asked for', async ({ page, demo }) => {
  await demo.putSaver(LUCIE, {
    individu: { ibanDto: [] },
    entreprises: { '501': { parametrageVvp: { payeurVvp: 'Entreprise' } } },
  });
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, EPARGNE, /^Régulièrement$/);
  await page.getByLabel('Rythme').selectOption('Chaque trimestre');
  await goOn(page);
  await page.getByLabel(/^PEE/).fill('50');
  await goOn(page);
  await page.getByLabel('Monétaire').fill('50');
  await goOn(page);
  await expect(page.getByRole('radio', { name: /^Par votre entreprise Ateliers du Lac paie ces/ })).toBeChecked();
  await expect(page.getByText('Compte prélevé')).toHaveCount(0);
  await expectAccessible(page);
  await goOn(page);
  await expect(page.getByText(/^Ateliers du Lac verse 50,00.* chaque trimestre/)).toBeVisible();
  await confirmer(page, demo);
  await expect(titre(page)).toHaveText(ENREGISTRE);
  const [{ body }] = await demo.sent(/versementVolontaireProgramme/);
  expect(body).toMatchObject({ codeFrequence: 'Trimestrielle' });
  await page.getByRole('link', { name: 'Suivre ma demande' }).click();
  await page.getByRole('button', { name: /^Versement 50,00 € Demande enregistrée Placement prévu le/ }).click();
  await expect(page.getByRole('dialog')).toContainText(/Versé par votre entreprise\s*Ateliers du Lac/);
  await expect(page.getByRole('dialog')).not.toContainText(/prélev/i);
});

it('a fee that nobody tells is not taken for none: it is asked for again; one of 0 is told', async ({ page, demo }) => {
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, RETRAITE);
  await goOn(page);
  const cas: [plan: RegExp, path: string, body: object, place: string][] = [
    [/^PER collectif/, 'simulationTarification', { fraisDtoListe: [{ nomProduit: 'OI-VVDF-TRAITEMENT' }] }, '297,00'],
    [/^Contrat de retraite/, '/frais', {}, '294,00'],
  ];
  for (const [plan, path, body, place] of cas) {
    await demo.fault({ path, status: 200, body });
    await page.getByLabel(plan).fill('300');
    await page.getByRole('radio', { name: /^Oui/ }).check();
    await expect(page.getByRole('button', { name: 'Réessayer' })).toBeVisible();
    await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
    await demo.repair();
    await page.getByRole('button', { name: 'Réessayer' }).click();
    await expect(page.getByText(`${place} € seront placés`)).toBeVisible();
    await page.getByLabel(plan).fill('');
  }
  await demo.fault({ path: '/frais', status: 200, body: { montantFraisVersement: 0 } });
  await page.getByLabel(/^Contrat de retraite/).fill('300');
  await expect(page.getByText('Frais : 0,00 €. 300,00 € seront placés')).toBeVisible();
});

it('a ceiling is told before and after, and a contract is paid into alone', async ({ page, demo }) => {
  await resterDansLAnnee(demo);
  await demo.putSaver(LUCIE, {
    parametres: { PLAFOND_VVIND_WEBSAL_AUTORISE_SAISIE: '500', PLAFOND_VVIND_WEBSAL_BLANCHIMENT: '399' },
  });
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, RETRAITE);
  await goOn(page);
  await page.getByLabel(/^PER collectif/).fill('500,01');
  await expect(page.getByRole('alert')).toContainText('au plus 500,00');
  await page.getByLabel(/^PER collectif/).fill('300');
  await page.getByLabel(/^Contrat de retraite/).fill('300');
  await expect(page.getByRole('alert')).toContainText('Vous ne pouvez pas verser en même temps');
  await expectAccessible(page);
  await page.getByRole('button', { name: 'Gardez un seul versement.' }).click();
  await expect(page.getByRole('button', { name: /^Garder/ }).first()).toBeFocused();
  await page.getByRole('button', { name: 'Garder : PER collectif' }).click();
  await expect(page.getByLabel(/^Contrat de retraite/)).toHaveValue('');
  await expect(page.getByLabel(/^PER collectif/)).toHaveValue('300,00');
  await page.getByRole('radio', { name: /^Oui/ }).check();
  await goOn(page);
  await page.getByLabel('Monétaire').fill('300');
  await expect
    .poll(() => read(page.locator('footer')))
    .toContain("n'ajoute rien à ce versement. Elle peut ajouter jusqu'à 577,92 € à d'autres versements.");

  await verserPee(page, '400');
  await page.getByRole('radio', { name: 'Par prélèvement' }).check();
  await goOn(page);
  // Above its own ceiling, and below that of an amount typed by mistake.
  await page.getByLabel("vient d'une origine légale").check();
  await expect(page.getByLabel('Je confirme le montant')).toHaveCount(0);
  // The ceiling is lowered meanwhile: the page of the amounts knows it from the refusal on.
  await demo.putSaver(LUCIE, { parametres: { PLAFOND_VVIND_WEBSAL_AUTORISE_SAISIE: '350' } });
  await confirmer(page, demo);
  await expect(page.getByRole('alert')).toContainText('au plus 350,00');
  await page.goto('/#/versement/versement-dispositif');
  await expect(page.getByRole('alert')).toContainText('au plus 350,00');
  await page.getByLabel(/^PEE/).fill('350');
  await goOn(page);
  await page.getByLabel('Monétaire').fill('350');
  await goOn(page);
  await page.getByRole('radio', { name: 'Par prélèvement' }).check();
  await goOn(page);
  await confirmer(page, demo);
  await expect(titre(page)).toHaveText(ENREGISTRE);
});

const CARTES: { nom: string; parametres: Record<string, string> }[] = [
  { nom: 'a posted form', parametres: { PRESTA_CB: 'PAYBOX' } },
  { nom: 'an older posted form', parametres: { PRESTA_CB: 'ATOS' } },
  { nom: 'the embedded form', parametres: { PRESTA_CB: 'ATOS', VV_CB_WEX_TESSARO_V_3_0: 'Y' } },
];
for (const { nom, parametres } of CARTES) {
  test.describe(`by card, with ${nom}`, () => {
    test.beforeEach(async ({ page, demo }) => {
      await resterDansLAnnee(demo);
      await demo.putSaver(LUCIE, { parametres });
      await logInTo(page, '/versement', LUCIE);
      await verserPee(page, '50');
      await page.getByRole('radio', { name: 'Par carte' }).check();
      await goOn(page);
      await expect(page.getByText("Vous pouvez changer d'avis aujourd'hui seulement.")).toBeVisible();
    });
    const statuts = async (page: Page) => (await saver(page)).operations!.map(({ statut }) => statut);

    test('given up, refused, paid', async ({ page, demo }) => {
      let chargements = 0;
      page.on('load', () => chargements++);
      for (const issue of ['Abandonner', 'Carte refusée']) {
        // The embedded form only says that nothing was paid.
        const isEchec = issue !== 'Abandonner' || nom.includes('embedded');
        chargements = 0;
        await confirmer(page, demo);
        // Our own page says how much.
        if (nom.includes('embedded')) await expect(page.locator('main')).toContainText('Votre versement 50,00 €');
        await page.getByRole('button', { name: issue, exact: true }).click();
        await expect(page).toHaveURL(isEchec ? /status=failed$/ : /status=canceled$/);
        if (nom.includes('embedded')) expect(chargements).toBe(1);
        const dit = `Le paiement par carte ${isEchec ? 'a échoué' : "n'a pas eu lieu"} : rien n'a été débité`;
        await expect(page.getByRole('alert')).toContainText(dit);
        await expectAccessible(page);
        await goOn(page);
      }
      await confirmer(page, demo);
      if (nom.includes('embedded')) await page.getByLabel('Garder ma carte').check();
      await page.getByRole('button', { name: 'Payer', exact: true }).click();
      await expect(titre(page)).toHaveText(ENREGISTRE);
      expect(await statuts(page)).toEqual(['VALIDE', 'ANNULE', 'ANNULE']);

      await page.getByRole('link', { name: 'Suivre ma demande' }).click();
      await expect(titre(page)).toHaveText('Mes opérations');
      await page.goBack();
      await expect(page).toHaveURL(/dashboard$/);
      await page.goForward();
      await page.getByRole('button', { name: /^Versement.*acceptée/ }).click();
      await page.getByRole('button', { name: 'Annuler cette opération' }).click();
      await expect(page.getByRole('dialog')).toContainText('Les 50,00 € déjà payés reviennent sur votre carte.');
    });

    test('left without paying: the payment is cancelled from there, then paid anew', async ({ page, demo }) => {
      await confirmer(page, demo);
      const isEmbarque = nom.includes('embedded');
      await page.getByRole('button', { name: isEmbarque ? 'Quitter sans payer' : 'Aucune réponse' }).click();
      await expect(titre(page)).toHaveText(isEmbarque ? /pas encore payé/ : /pas encore confirmé/);
      await page.getByRole('button', { name: 'Voir et annuler ce versement' }).click();
      await demo.fault({ path: '/api/operation/', method: 'DELETE', delay: 1500, once: true });
      await page.getByRole('button', { name: 'Annuler cette opération' }).click();
      await page.getByRole('button', { name: "Oui, annuler l'opération" }).click();
      // Nobody knows whether the card was debited.
      await expect(page).toHaveURL(/mode-reglement/);
      const dit = page.getByText('Ce versement est annulé. Vous pouvez payer autrement.');
      await expect(dit).toBeVisible();
      await expect(page.getByText("rien n'a été débité")).toHaveCount(0);
      await page.goto('/#/versement');
      await expect(page.getByText('encore ajouter 577,92')).toBeVisible();
      await page.goBack();
      await goOn(page);
      await confirmer(page, demo);
      await page.getByRole('button', { name: 'Payer', exact: true }).click();
      await expect(titre(page)).toHaveText(ENREGISTRE);
      expect(await statuts(page)).toEqual(['VALIDE', 'ANNULE']);
    });

    if (nom.includes('embedded'))
      test('its script is asked for again when it has failed', async ({ page, demo }) => {
        await page.route(/kr-payment-form/, (route) => route.fulfill({ status: 500 }), { times: 1 });
        await confirmer(page, demo);
        await expect(page.getByRole('alert')).toContainText("Rien n'a été débité");
        await page.getByRole('button', { name: 'Réessayer' }).click();
        await page.getByRole('button', { name: 'Payer', exact: true }).click();
        await expect(titre(page)).toHaveText(ENREGISTRE);
      });

    test('no answer, until the bank gives it later', async ({ page, demo }) => {
      await confirmer(page, demo);
      const silence = page.getByRole('button', { name: 'Aucune réponse' });
      await silence.waitFor();
      // The card may have been debited before our own page was loaded anew.
      await (nom.includes('embedded') ? page.reload() : silence.click());
      await expect(titre(page)).toHaveText(/pas encore confirmé/);
      await expect(page.getByRole('link', { name: 'Payer par carte' })).toHaveCount(0);
      await expectAccessible(page);
      await page.goto('/#/versement/paiement-cb');
      await expect(titre(page)).toHaveText(/pas encore confirmé/);
      await page.goBack();
      await expect(titre(page)).toHaveText(/pas encore confirmé/);

      const [{ idOpeInd }] = (await saver(page)).operations!;
      await page.request.post(`/demo/operations/${idOpeInd}`, { data: { statut: 'VALIDE' } });
      await page.getByRole('button', { name: 'Vérifier' }).click();
      await expect(titre(page)).toHaveText(ENREGISTRE);
      expect(await statuts(page)).toEqual(['VALIDE']);
    });
  });
}

test("left while the card's answer is awaited: nobody says that it is not paid", async ({ page, demo }) => {
  await demo.putSaver(LUCIE, { parametres: CARTES.at(-1)!.parametres });
  await payerParCarte(page, demo);
  const paiement = await retenir(page, /passerelle\/embarquee/);
  await page.getByRole('button', { name: 'Payer', exact: true }).click();
  await paiement.demande;
  await page.getByRole('button', { name: 'Quitter sans payer' }).click();
  await expect(titre(page)).toHaveText(/pas encore confirmé/);
  paiement.passer();
  await expect.poll(async () => (await saver(page)).operations![0].statut).toBe('VALIDE');
  await page.getByRole('button', { name: 'Vérifier' }).click();
  await expect(titre(page)).toHaveText(ENREGISTRE);
});

test('back from the bank when the session has ended, or in another tab: what became of the card', async ({
  page,
  demo,
  context,
}) => {
  await payerParCarte(page, demo);
  const payer = page.getByRole('button', { name: 'Payer' });
  const banque = await context.newPage();
  await page.evaluate(() => sessionStorage.clear());
  await payer.click();
  await expect(page).toHaveURL(/connexion/);
  await expect(page.getByRole('status')).toHaveText("Reconnectez-vous pour voir ce qu'est devenu votre paiement.");
  await page.getByLabel('Identifiant').fill(LUCIE);
  await page.getByRole('button', { name: 'Continuer' }).click();
  await typeOnKeypad(page, demo, '049527');
  await page.getByRole('button', { name: 'Me connecter', exact: true }).click();
  await expect(titre(page)).toHaveText('Votre paiement par carte');
  await expect(page.locator('main')).toContainText('Votre carte a été débitée');
  await expectAccessible(page);

  await logIn(banque, LUCIE);
  await banque.goto('/#/versement/mode-reglement?status=canceled');
  await expect(banque.locator('main')).toContainText(/Votre carte a été débitée.*50,00/);
  // Another payment that was begun there knows nothing of the card either.
  await ouvrir(banque, EPARGNE);
  await banque.goto('/#/versement/versement-synthese?status=success');
  await expect(banque.locator('main')).toContainText(/Votre carte a été débitée.*50,00/);

  await demo.fault({ path: '/api/individu', status: 503 });
  await banque.goto('about:blank');
  await banque.goto('/#/versement/mode-reglement?status=success');
  await expect(banque.getByRole('alert')).toContainText('ne payez pas une seconde fois');
  await demo.repair();
  await banque.getByRole('button', { name: 'Réessayer' }).click();
  await expect(banque.locator('main')).toContainText(/Votre carte a été débitée.*50,00/);
});

test('back from the bank on a phone that a mailed link has opened: the card was debited', async ({ page, demo }) => {
  const phone = await Phone.start(page);
  phone.launchUrl = 'https://vek.example/#/operations';
  await logInAs(page, demo, LUCIE);
  await expect(titre(page)).toHaveText('Mes opérations');
  await allerPayer(page, demo, '50');
  await page.getByRole('button', { name: 'Payer' }).click();
  await expect(page.getByText('Votre carte a été débitée')).toBeVisible();
});

test('back from the bank, where the tab remembers an earlier payment: the last one is told', async ({ page, demo }) => {
  await logIn(page, LUCIE);
  const payer = async (issue: string, souvenir?: string) => {
    await verserPee(page, '50');
    await page.getByRole('radio', { name: 'Par carte' }).check();
    await goOn(page);
    await confirmer(page, demo);
    const bouton = page.getByRole('button', { name: issue, exact: true });
    await bouton.waitFor();
    // As Chromium does after other sites were open in the tab.
    const avant = await page.evaluate((souvenir) => {
      const avant = sessionStorage['FluxState'] as string;
      if (souvenir) sessionStorage['FluxState'] = souvenir;
      return avant;
    }, souvenir);
    // The page that the bank leads to may open at the second try only.
    if (souvenir) await demo.fault({ path: '/api/individu$', status: 503 });
    await bouton.click();
    if (souvenir) {
      const reessayer = page.getByRole('button', { name: 'Réessayer' });
      await reessayer.waitFor();
      await demo.repair();
      await reessayer.click();
    }
    return avant;
  };
  await payer('Carte refusée');
  const refus = page.getByRole('alert').filter({ hasText: 'a échoué : rien n' });
  await expect(refus).toBeVisible();
  await page.reload();
  await expect(refus).toBeVisible();
  const refuse = await page.evaluate(() => sessionStorage['FluxState'] as string);

  const paye = await payer('Payer', refuse);
  await expect(titre(page)).toHaveText('Votre paiement par carte');
  const dernier = page.locator('main section').first();
  await expect(dernier).toContainText('Votre carte a été débitée');
  await page.getByRole('link', { name: "Retour à l'accueil" }).click();

  await payer('Carte refusée', paye);
  await expect(titre(page)).toHaveText('Votre paiement par carte');
  await expect(page.locator('main')).toContainText('le plus récent en premier');
  await expect(dernier).toContainText('Ce versement est annulé. Si votre carte a été débitée, cet argent y revient.');
});

test('two cards paid side by side in two tabs: who comes back reads what became of each', async ({
  page,
  demo,
  context,
}) => {
  // Cards of other days are not told.
  await demo.putSaver(LUCIE, { operations: GENRES.filter(({ idOpeInd }) => idOpeInd === 'J-VERS-CARTE') });
  const autre = await context.newPage();
  await payerParCarte(page, demo, '50');
  await payerParCarte(autre, demo, '70');
  await autre.getByRole('button', { name: 'Payer' }).click();
  await expect(titre(autre)).toHaveText(ENREGISTRE);
  await page.getByRole('button', { name: 'Carte refusée' }).click();
  const sorts = page.locator('main section');
  await expect(sorts).toHaveText([/Votre carte a été débitée.*70,00/, /Ce versement est annulé.*50,00/]);
  await expectReadable(page);
  await reloadAndStay(page);
  await expect(sorts).toHaveCount(2);
});

test('a card that is refused while another version comes: the payment begins anew, and why is told', async ({
  page,
  demo,
}) => {
  await payerParCarte(page, demo);
  await page.evaluate(() => {
    const flux = sessionStorage['FluxState'] as string;
    sessionStorage['FluxState'] = flux.replace(/"version":".*?"/g, '"version":"1"');
  });
  await page.getByRole('button', { name: 'Carte refusée' }).click();
  await expect(page.getByText("Votre versement est annulé. L'application a changé")).toBeVisible();
  await expect(page).toHaveURL(/#\/versement$/);
});

test('a payment that was cancelled while the page of the bank is open debits no card', async ({ page, demo }) => {
  await payerParCarte(page, demo);
  const payer = page.getByRole('button', { name: 'Payer' });
  const [{ idOpeInd }] = (await saver(page)).operations!;
  await page.request.post(`/demo/operations/${idOpeInd}`, { data: { statut: 'ANNULE' } });
  await payer.click();
  await expect(page.getByRole('alert')).toContainText("rien n'a été débité");
  expect((await saver(page)).operations!.map(({ statut }) => statut)).toEqual(['ANNULE']);
});

test('the page of the card does not open: only that is tried again, then the card is paid', async ({ page, demo }) => {
  await logInTo(page, '/versement', LUCIE);
  await verserPee(page, '50');
  await page.getByRole('radio', { name: 'Par carte' }).check();
  await goOn(page);
  await demo.fault({ path: '/api/paybox', status: 500, once: true });
  await confirmer(page, demo);
  await expect(page.getByRole('alert')).toContainText("Rien n'a été débité");
  await expectAccessible(page);
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await page.getByRole('button', { name: 'Payer' }).click();
  await expect(titre(page)).toHaveText(ENREGISTRE);
  await expect(page.getByText('Votre carte a été débitée')).toBeVisible();
  expect(await demo.sent(EXCEPTIONNEL)).toHaveLength(1);
});

test('by card, with a lost answer: nothing is debited, and the payment can be cancelled', async ({ page, demo }) => {
  await logInTo(page, '/versement', LUCIE);
  await verserPee(page, '50');
  await page.getByRole('radio', { name: 'Par carte' }).check();
  await goOn(page);
  await demo.fault({ path: 'versementVolontaireExceptionnel$', cut: 'after' });
  await confirmer(page, demo);
  // A payment that is found can be paid as one that was answered.
  await expect(page.getByRole('button', { name: 'Payer', exact: true })).toBeVisible();
  await page.goto('/#/operations');
  await page.getByRole('button', { name: /^Versement/ }).click();
  await page.getByRole('button', { name: 'Annuler cette opération' }).click();
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /^(Oui|Annuler)/ })
    .last()
    .click();
  await expect.poll(async () => (await saver(page)).operations![0].statut).toBe('ANNULE');
  expect((await saver(page)).abondement).toEqual({ percu: 360, restant: 640 });
});

test('into a contract by card: given up, then paid, and its own operation says so', async ({ page, demo }) => {
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, RETRAITE);
  await goOn(page);
  await page.getByLabel(/^Contrat de retraite/).fill('100');
  await page.getByRole('radio', { name: /^Non/ }).check();
  await goOn(page);
  // Where the contract does not say how it shares the payment out, its fee is still that of now.
  await page.route(/initVersement/, async (route) => {
    const response = await route.fetch();
    await route.fulfill({ response, json: { ...(await response.json()), listeSupport: null } });
  });
  await demo.fault({ path: 'A-552/frais', status: 200, body: { montantFraisVersement: 3 } });
  await page.getByRole('radio', { name: 'Par carte' }).check();
  await goOn(page);
  await expect.poll(() => read(page)).toContain('Frais − 3,00 €');
  await page.unroute(/initVersement/);
  await demo.repair();
  await page.goBack();
  for (const [issue, suite] of [
    ['Abandonner', /Comment payez-vous/],
    ['Payer', /enregistré/],
  ] as const) {
    await page.getByRole('radio', { name: 'Par carte' }).check();
    await goOn(page);
    await page.getByLabel("J'ai compris").check();
    await confirmer(page, demo);
    await page.getByRole('button', { name: issue, exact: true }).click();
    await expect(titre(page)).toHaveText(suite);
  }
  const { operations = [], operationsPer = [] } = await saver(page);
  expect(operations).toEqual([]);
  expect(operationsPer.map(({ versement }) => versement?.codeStatutDemande)).toEqual(['VALIDE', 'ANNULE']);
  const envois = await demo.sent(/\/per\/versement\/7002\/A-552\?/);
  expect(envois.map(({ url }) => /deductible=./.exec(url)?.[0])).toEqual(['deductible=N', 'deductible=N']);
});

test('who leaves while the way to the bank is still coming is not led there', async ({ page, demo }) => {
  await logInTo(page, '/versement', LUCIE);
  const { demande, passer: repondre } = await retenir(page, /payboxPel/);
  await verserContrat(page, 'Par carte');
  await taperCode(page, demo);
  await demande;
  const { demande: suivante, passer: ouvrir } = await retenir(page, /\.js$/);
  await page.goto('/#/info-utiles/mentions-legales');
  await suivante;
  const reponse = page.waitForResponse(/payboxPel/);
  repondre();
  await (await reponse).finished();
  ouvrir();
  await expect(titre(page)).toHaveText('Mentions légales');
  await expect(page).toHaveURL(/mentions-legales$/);
});

it('a card still pays into the account of a contract that has closed meanwhile', async ({ page, demo }) => {
  await logInTo(page, '/versement', LUCIE);
  await demo.fault({ path: 'payboxPel', status: 500 });
  await verserContrat(page, 'Par carte');
  await taperCode(page, demo);
  const reessayer = page.getByRole('button', { name: 'Réessayer' });
  await reessayer.waitFor();
  const { plans } = await saver(page);
  await demo.putSaver(LUCIE, { plans: plans.filter(({ codeRegroupement }) => codeRegroupement !== 'RC') });
  await page.reload();
  await reessayer.click();
  const comptes = async () =>
    (await demo.requests(/payboxPel/)).map(({ url }) => /compteReflet=([^&]*)/.exec(url)?.[1]);
  await expect.poll(async () => (await comptes()).length).toBeGreaterThan(1);
  expect(new Set(await comptes())).toEqual(new Set(['CR-7002']));
});

test('into a contract: its limits, its split, a new account whose proof follows', async ({ page, demo }) => {
  const { plans } = await saver(page);
  const autre = { codeDispositifMetier: 'CR2', libelleDispositifMetier: 'Ancien contrat', numeroContratPER: 'CR-7009' };
  const ancien = { ...plans.at(-1)!, ...autre, idDispositif: '9309', idContratPER: '7009' };
  await demo.putSaver(LUCIE, { plans: [...plans, ancien] });
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, RETRAITE);
  await goOn(page);
  await page.getByLabel(/^Contrat de retraite/).fill('20');
  await page.getByRole('radio', { name: /^Oui/ }).check();
  await page.getByRole('button', { name: 'Continuer' }).click();
  await expect(page.getByRole('alert')).toContainText('de 30,00 à 20');
  await expect(page.getByRole('alert')).toBeInViewport({ ratio: 1 });
  await page.getByLabel(/^Contrat de retraite/).fill('1000');
  await expect(page.getByText('980,00 € seront placés')).toBeVisible();
  await goOn(page);

  // The contract shares the money out: no question about funds.
  await expect(titre(page)).toHaveText(/Comment payez-vous/);
  await page.getByRole('radio', { name: 'Par prélèvement' }).check();
  const suivant = page.getByRole('button', { name: 'Continuer' });
  await expect(suivant).toBeDisabled();
  await page.getByRole('button', { name: 'Ajouter un compte' }).click();
  const dialog = page.getByRole('dialog');
  await expect(dialog.getByLabel('IBAN'), 'the account of other payments').toHaveValue(/7890 189$/);
  await dialog.getByLabel('IBAN').fill(NOUVEAU);
  await expect(dialog).toContainText('tous vos versements dans ce contrat, réguliers compris');
  await dialog.getByLabel('BIC').fill('PSSTFRPPPAR');
  const prouverEtSigner = async () => {
    // The list is asked for again after a reload.
    await expect(dialog.locator('input[type=file]')).toHaveCount(2);
    const [rib, identite] = await dialog.locator('input[type=file]').all();
    await identite.setInputFiles(pdf('identite.pdf'));
    await expect(dialog).toContainText('Ajoutez chaque justificatif.');
    await rib.setInputFiles(pdf('rib.pdf'));
    await dialog.getByRole('button', { name: 'Continuer' }).click();
    // Who looks at the account again finds it as it was typed, with its documents.
    await dialog.getByLabel("J'autorise").waitFor();
    await dialog.getByRole('button', { name: 'Retour' }).click();
    await expect(dialog.getByLabel('IBAN')).toHaveValue(NOUVEAU);
    await dialog.getByRole('button', { name: 'Continuer' }).click();
    await dialog.getByLabel("J'autorise").check();
    await expectAccessible(page);
    await dialog.getByRole('button', { name: 'Signer' }).click();
  };
  await prouverEtSigner();

  // The signed account stays with its contract, whatever else is changed. A reload loses its proof alone.
  const payer = async (contrat: RegExp, montant: string) => {
    await page.getByRole('link', { name: 'Retour' }).click();
    for (const champ of await page.getByLabel(/contrat/i).all()) await champ.fill('');
    await page.getByLabel(contrat).fill(montant);
    await page.getByRole('radio', { name: /^Oui/ }).check();
    await expect(page.getByText('seront placés')).toBeVisible();
    await goOn(page);
    await page.getByRole('radio', { name: 'Par prélèvement' }).check();
  };
  await payer(/^Ancien contrat/, '100');
  await expect(page.getByText('Ajoutez le compte à prélever')).toBeVisible();
  await payer(/^Contrat de retraite/, '1000');
  await expect(page.getByText(NOUVEAU)).toBeVisible();
  await expect(page.getByText("Votre demande n'est pas encore envoyée.")).toBeVisible();
  await expect(suivant).toBeEnabled();
  await page.reload();
  await page.getByRole('radio', { name: 'Par prélèvement' }).check();
  await expect(page.getByText(NOUVEAU)).toBeVisible();
  await expect(page.getByText('Joignez à nouveau vos justificatifs.')).toBeVisible();
  await expect(suivant).toBeDisabled();
  await page.getByRole('button', { name: 'Joindre mes justificatifs' }).click();
  await expect(dialog.getByLabel('IBAN')).toHaveValue(NOUVEAU);
  await prouverEtSigner();
  await goOn(page);
  await expect(titre(page)).toHaveText(/^Vérifiez avant/);
  await expect(page.getByText(/^\s*980,00/)).toBeVisible();
  for (const montant of ['FR14 •••• 2606', '− 20,00 €', '326,63 €', '326,74 €', '980,00 €'])
    await expect.poll(() => read(page)).toContain(montant);
  await page.getByLabel("J'ai compris").check();
  await demo.fault({ path: 'uploadRib', status: 500, once: true });
  await confirmer(page, demo);
  await expect(page.getByRole('alert')).toContainText('nous ne savons pas si vos justificatifs sont arrivés');
  await expectAccessible(page);
  await page.reload();
  const papiers = page.locator('input[type=file]');
  await papiers.last().setInputFiles(pdf('identite.pdf'));
  await expect(page.getByRole('button', { name: 'Envoyer mes documents' }), 'the RIB is missing').toBeDisabled();
  await papiers.first().setInputFiles(pdf('rib.pdf'));
  await page.getByRole('button', { name: 'Envoyer mes documents' }).click();
  await expect(page.getByText('Vos justificatifs sont bien arrivés')).toBeVisible();

  await page.getByRole('link', { name: 'Suivre ma demande' }).click();
  await expect(page.locator('main')).toContainText(/Versement.*1.000,00/s);
  // Nobody knows whether the proof has arrived before the payment is booked.
  await demo.fault({ path: 'initVersement', status: 500, once: true });
  await page
    .getByRole('button', { name: /^Versement.*1.000,00/ })
    .first()
    .click();
  await expect(page.getByRole('dialog')).toContainText('si le justificatif de votre nouveau compte est arrivé');
  await page.getByRole('dialog').getByRole('button', { name: 'Réessayer' }).click();
  await expect(page.getByRole('dialog')).toContainText('Sinon, envoyez-les ici');
  await expectAccessible(page);

  const [{ url, body }, ...autres] = await demo.sent(/\/per\/versement\/7002\/A-552\?/);
  expect(autres).toEqual([]);
  expect(url).toMatch(/deductible=O&dateSignature=.+&statutRib=RIB_A_TRANSMETTRE/);
  expect(body).toMatchObject({ montantVersement: 1000, codeTypeVersement: 'VVL', typeReglement: 'PRELEV' });
  expect(await demo.sent(/uploadRib/)).toHaveLength(2);
});

it('the account proposed to a contract: its own, else the one that pays elsewhere, else the one that is paid', async ({
  page,
  demo,
}) => {
  const recoit = {
    id: '1',
    flux: 'VIR',
    iban: 'FR7630004000031234567890143',
    codeBic: 'BNPAFRPP',
    statut: 'Actif',
  } as const;
  const paie = { ...recoit, flux: 'PREL', iban: 'FR7630006000011234567890189' } as const;
  const mandatPer = { iban: NOUVEAU.replaceAll(' ', ''), bic: 'PSSTFRPPPAR', rum: '1', libelleStatutMandat: '' };
  await demo.putSaver(LUCIE, { individu: { ibanDto: [recoit] } });
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, RETRAITE);
  await goOn(page);
  await page.getByLabel(/^Contrat de retraite/).fill('200');
  await page.getByRole('radio', { name: /^Oui/ }).check();
  await goOn(page);
  const expectPropose = async (iban: RegExp) => {
    await page.getByRole('radio', { name: 'Par prélèvement' }).check();
    await page.getByRole('button', { name: /(Changer de|Ajouter un) compte/ }).click();
    await expect(page.getByRole('dialog').getByLabel('IBAN')).toHaveValue(iban);
  };
  await expectPropose(/7890 143$/);
  await demo.putSaver(LUCIE, { individu: { ibanDto: [recoit, paie] } });
  await page.reload();
  await expectPropose(/7890 189$/);
  await demo.putSaver(LUCIE, { mandatPer: { ...mandatPer, codeStatutMandat: 'RES' } });
  await page.reload();
  await expectPropose(/3M02 606$/);
});

it('where the account of a contract is missing, the reason leads to it, and not to the day', async ({ page }) => {
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, RETRAITE, /^Régul/);
  await goOn(page);
  await page.getByLabel(/^Contrat de retraite/).fill('100');
  await page.getByRole('radio', { name: /^Oui/ }).check();
  await goOn(page);
  await expect(page.getByLabel('Prélever quel jour')).toBeVisible();
  await page.getByRole('button', { name: 'Ajoutez le compte à prélever' }).click();
  await expect(page.getByRole('button', { name: 'Ajouter un compte' })).toBeFocused();
});

it('regularly into a contract: on which day, how it stops, and what became of it', async ({ page, demo }) => {
  const compte = { iban: 'FR1420041010050500013M02606', bic: 'PSSTFRPPPAR', rum: 'CR7002-1' };
  const mandater = (codeStatutMandat: string) =>
    demo.putSaver(LUCIE, { mandatPer: { ...compte, codeStatutMandat, libelleStatutMandat: '' } });
  await mandater('ACT');
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, RETRAITE, /^Régul/);
  const verserAuContrat = async () => {
    await page.getByLabel(/^Contrat de retraite/).fill('100');
    await page.getByRole('radio', { name: /^Oui/ }).check();
    await expect(page.getByText('98,00 € seront placés')).toBeVisible();
    await page.getByRole('button', { name: 'Continuer' }).click();
  };
  await page.getByLabel('Rythme').selectOption('Chaque année');
  await goOn(page);
  await page.getByRole('button', { name: "Bloqué jusqu'à la retraite" }).first().click();
  await expect(page.getByRole('dialog')).toContainText('âge légal');
  await page.getByRole('button', { name: 'Fermer' }).click();
  await verserAuContrat();
  await expect(page.getByRole('alert')).toContainText('chaque mois, chaque trimestre');
  await page.getByRole('link', { name: 'Changer de rythme' }).click();
  await page.getByLabel('Rythme').selectOption('Chaque trimestre');
  await goOn(page);
  await verserAuContrat();
  await expect(page).toHaveURL(/mode-reglement$/);
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  await page.getByRole('button', { name: "Voir l'autorisation" }).click();
  await expect(page.getByRole('dialog')).toContainText('CR7002-1');
  await page.getByRole('dialog').getByRole('button', { name: 'Fermer' }).click();
  await page.getByLabel('Prélever quel jour').selectOption('15');
  await page.reload();
  await expect(page.getByLabel('Prélever quel jour')).toHaveValue('15');
  await goOn(page);
  await expect(page.getByText(/^Prélèvement le 15 du mois, parfois dès le prochain.* il continue aussi/)).toBeVisible();
  await expect(page.getByText('ne peut plus être annulée')).toBeHidden();
  await mandater('RES');
  await page.reload();
  await expect(page.getByText('Ajoutez le compte à prélever')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Envoyer', exact: true })).toBeDisabled();
  // One that is not active yet is signed already.
  await mandater('ATT');
  await page.reload();
  await page.getByRole('link', { name: 'Retour' }).click();
  await expect(page.getByText('Ce compte est en cours de vérification.')).toBeVisible();
  await expect(page.getByRole('button', { name: /(Changer de|Ajouter un) compte/ })).toHaveCount(0);
  await goOn(page);
  await page.getByLabel("J'ai compris").check();
  await demo.fault({ path: '/per/versement/7002/A-552[?]', cut: 'after' });
  await confirmer(page, demo);
  await expect(titre(page)).toHaveText(ENREGISTRE);
  const [{ body }] = await demo.sent(/\/per\/versement\/7002\/A-552\?/);
  const echeancier = { codePeriodicite: 'Trimestrielle', jourPrelevement: 15 };
  expect(body).toMatchObject({ codeTypeVersement: 'VVP', typeReglement: 'PRELEV', echeancier });
  await page.goto('/#/operations?filtreOp=per');
  const regulier = page.getByRole('button', { name: /Versement régulier/ }).first();
  await regulier.click();
  await expect(page.getByRole('dialog')).toContainText('FR14 •••• 2606');
  await expect(page.getByRole('dialog')).toContainText(/Pour arrêter ces versements, appelez-nous\..*01.99.00/);
  await expectAccessible(page);
  // Who has called has nothing more to stop.
  const { operationsPer = [] } = await saver(page);
  operationsPer[0].versement!.codeStatutDemande = 'ANNULE';
  await demo.putSaver(LUCIE, { operationsPer });
  await page.reload();
  await regulier.click();
  await expect(page.getByRole('dialog')).toContainText('Référence');
  await expect(page.getByRole('dialog')).not.toContainText('Pour arrêter');
});

it('regularly into a contract that sets the day itself: no price is told, and how it stops', async ({ page, demo }) => {
  await page.route(/\/initVersement/, async (route) => {
    const response = await route.fetch();
    await route.fulfill({ response, json: { ...(await response.json()), jourPrelevements: undefined } });
  });
  const mandatPer = { iban: 'FR1420041010050500013M02606', bic: 'PSSTFRPPPAR', rum: 'CR7002-1' };
  await demo.putSaver(LUCIE, { mandatPer: { ...mandatPer, codeStatutMandat: 'ACT', libelleStatutMandat: '' } });
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, RETRAITE, /^Régul/);
  await goOn(page);
  await page.getByLabel(/^Contrat de retraite/).fill('100');
  await page.getByRole('radio', { name: /^Oui/ }).check();
  await goOn(page);
  await goOn(page);
  await expect(page.getByText(/il continue aussi. Pour en arrêter un, appelez-nous/)).toBeVisible();
  await expect.poll(() => read(page)).toContain("Bloqué jusqu'à votre retraite");
  await expect.poll(() => read(page)).not.toMatch(/à tout moment|au prix du \d|après ce prix/);
  await page.getByLabel("J'ai compris").check();
  await confirmer(page, demo);
  await expect(page.getByText(/^Premier versement.* il continue aussi/)).toBeVisible();
});

it('an amount that can not be read holds the payment, and none changes while it is checked', async ({ page, demo }) => {
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, RETRAITE);
  await goOn(page);
  const contrat = page.getByLabel(/^Contrat de retraite/);
  const suivant = page.getByRole('button', { name: 'Continuer' });
  await contrat.fill('100');
  await page.getByRole('radio', { name: /^Oui/ }).check();
  await page.getByLabel(/^PER collectif/).fill('1OO');
  await expect(page.getByText('Un nombre est illisible')).toBeVisible();
  await expect(suivant).toBeDisabled();
  // On the way to "1 500" nothing is wrong yet.
  await page.getByLabel(/^PER collectif/).fill('1 50');
  await expect(page.getByRole('alert')).toHaveCount(0);
  await expect(suivant).toBeDisabled();
  await contrat.focus();
  await expect(page.getByRole('alert')).toContainText('Ce nombre est illisible');
  await page.getByLabel(/^PER collectif/).fill('');
  await contrat.fill('200');
  await expect(page.getByText('196,00 € seront placés')).toBeVisible();
  await demo.fault({ path: 'initVersement', delay: 2000, once: true });
  await suivant.click();
  await expect(contrat).toBeDisabled();
  await page.getByRole('radio', { name: 'Par chèque' }).check();
  await goOn(page);
  await expect(page.locator('main')).toContainText('196,00');
});

test('a fund that closes on the way leaves its amount to the others; where the plan closes, the payment begins anew', async ({
  page,
  demo,
}) => {
  await logInTo(page, '/versement', LUCIE);
  await verserPee(page, '250');
  await page.getByRole('radio', { name: 'Par chèque' }).check();
  await goOn(page);
  await expect(titre(page)).toHaveText(/^Vérifiez avant/);
  await page.route('**/api/**', async (route) => {
    const response = await route.fetch();
    const close = (_: string, valeur: { idFonds?: string } | null) =>
      valeur?.idFonds === '101' ? { ...valeur, fondsVerrouille: true } : valeur;
    const body = (await response.text()).trim();
    const isJson = body.startsWith('{') || body.startsWith('[');
    await route.fulfill({ response, body: isJson ? JSON.stringify(JSON.parse(body, close)) : body });
  });
  await page.goBack();
  await goOn(page);
  await expect(page.getByRole('alert')).toContainText('Un fonds a changé');
  await expect(page.getByRole('button', { name: 'Envoyer', exact: true })).toBeDisabled();
  const retour = page.getByRole('link', { name: 'Retour' });
  await retour.click();
  await expect(titre(page)).toHaveText(/Comment payez-vous/);
  await retour.click();
  await expect(titre(page)).toHaveText(/Dans quels fonds/);
  await page.getByRole('button', { name: 'Tout ici' }).first().click();
  await goOn(page);
  await page.getByRole('radio', { name: 'Par chèque' }).check();
  const { plans } = await saver(page);
  await demo.putSaver(LUCIE, { plans: plans.filter(({ codeRegroupement }) => codeRegroupement !== 'ES') });
  await goOn(page);
  await expect(page.getByRole('alert').filter({ hasText: 'Ce plan ne prend plus de versement' })).toBeVisible();
  await retour.click();
  await expect(titre(page)).toHaveText(/Une fois ou régulièrement/);
  await expect(page.getByText("Rien n'a été envoyé : choisissez à nouveau")).toBeVisible();
});

for (const refus of ['is gone', 'refuses']) {
  test(`a retirement contract that ${refus} while the code is typed: that is said, and nothing leaves`, async ({
    page,
    demo,
  }) => {
    await logIn(page, LUCIE);
    await verserContrat(page);
    await page.getByLabel('Code envoyé').waitFor();
    if (refus === 'refuses') {
      await page.route(/initVersement/, async (route) => {
        const response = await route.fetch();
        const body = (await response.text()).replaceAll(
          '"autorisationTypeVersement":"O"',
          '"autorisationTypeVersement":"N"',
        );
        await route.fulfill({ response, body });
      });
    } else {
      const { plans } = await saver(page);
      await demo.putSaver(LUCIE, { plans: plans.filter(({ codeRegroupement }) => codeRegroupement !== 'RC') });
    }
    await taperCode(page, demo);
    await expect(page.getByRole('alert').filter({ hasText: 'Ce plan ne prend plus de versement' })).toBeVisible();
    await expect(page.getByText(/Les frais ont changé|bordereau/)).toHaveCount(0);
    expect(await demo.sent(/per\/versement/)).toEqual([]);
  });
}

it('the confirmation tells what was recorded; as long as that can not be read, what was accepted', async ({
  page,
  demo,
}) => {
  await resterDansLAnnee(demo);
  await logInTo(page, '/versement', LUCIE);
  await verserPee(page, '100');
  await page.getByRole('radio', { name: 'Par prélèvement' }).check();
  await goOn(page);
  await expect(page.getByText(/^\+.90,30/)).toBeVisible();
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await page.getByLabel('Code envoyé').waitFor();
  // Another payment has used up what the employer adds: nothing leaves before the saver knows.
  await demo.putSaver(LUCIE, { abondement: { percu: 980, restant: 20 } });
  await taperCode(page, demo);
  await expect(page.getByRole('alert')).toContainText(/Votre entreprise ajoute\s:.*au lieu de/);
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await page.getByLabel('Code envoyé').waitFor();
  await demo.fault({ path: '/api/operation/', status: 500 });
  await taperCode(page, demo);
  await expect(page.getByRole('status')).toContainText('Votre entreprise ajoute 18,06');
});

it('shared out as the money that is there: notices are asked for, what can take nothing is named, and all gives way', async ({
  page,
  demo,
}) => {
  const notice = (idFonds: string, body: string) => ({
    code: 'INFO',
    codeMaquetteAlerte: 'LIBRE',
    categorie: 'VERSEMENT_FONDS_POPIN',
    listeFonds: [idFonds],
    title: 'Avant de verser',
    body,
  });
  await demo.putSaver(LUCIE, {
    alertes: [notice('101', '<p>Ce fonds ferme.</p>'), notice('103', '<p>Ce fonds baisse.</p>')],
  });
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, EPARGNE);
  await goOn(page);
  await page.getByLabel(/^PEE/).fill('100');
  await goOn(page);
  await page.getByRole('button', { name: 'Répartir comme' }).click();
  const dialog = page.getByRole('dialog');
  await expect(dialog).toContainText('Ce fonds ferme');
  await dialog.getByRole('button', { name: 'Choisir un autre fonds' }).click();
  await expect(dialog).toContainText('Ce fonds baisse');
  await dialog.getByRole('button', { name: "J'ai lu" }).click();
  await expect(dialog).toHaveCount(0);
  // What would be its share is left to the saver.
  await expect(page.getByLabel('Solidaire Équilibre')).toHaveValue('33,33');
  const message = page.getByRole('status').filter({ hasText: 'Rien ne peut aller dans Monétaire' });
  await expect(message).toContainText("tant que vous n'avez pas accepté son avertissement. Choisissez où va le reste.");
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  await page.getByLabel('Solidaire Équilibre').fill('80');
  await expect(page.getByLabel('Actions Monde')).toHaveValue('20,00');
  await expect(message).not.toContainText('Choisissez');
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeEnabled();
  await expectKept(page);
  await expect(message).toBeVisible();
  // What was filled in gives way still, and what was typed does not.
  await page.getByLabel('Obligations Europe').fill('10');
  await expect(page.getByLabel('Actions Monde')).toHaveValue('10,00');
  await expect(page.getByLabel('Solidaire Équilibre')).toHaveValue('80,00');
});

it('each fund that takes nothing of a payment shared out as the money that is there says why', async ({
  page,
  demo,
}) => {
  await resterDansLAnnee(demo);
  const avoirs = [avoir('101', 1000), avoir('102', 1000), avoir('103', 50), avoir('104', 1000)];
  const popin = {
    code: 'INFO',
    codeMaquetteAlerte: 'LIBRE',
    categorie: 'VERSEMENT_FONDS_POPIN',
    title: 'Avant de verser',
  };
  await demo.putSaver(LUCIE, {
    alertes: [{ ...popin, listeFonds: ['101'], body: '<p>Ce fonds baisse.</p>' }],
    plans: [pee('501', avoirs, { idDispositif: '9301', offre: ['101', '102', '103'], seuilSouscriptionParFonds: 30 })],
  });
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, EPARGNE);
  await goOn(page);
  await page.getByLabel(/^PEE/).fill('100');
  await goOn(page);
  await page.getByRole('button', { name: 'Répartir comme' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Choisir un autre fonds' }).click();
  const message = page.getByRole('status').filter({ hasText: 'Rien ne peut aller dans' });
  await expect(message).toContainText("dans Monétaire tant que vous n'avez pas accepté son avertissement.");
  await expect(message).toContainText('dans Solidaire Équilibre : sa part serait trop petite.');
  await expect(message).toContainText('dans Actions Monde : ce fonds est fermé aux versements.');
  // The share of a closed fund goes to the others, that of a refused one is left to the saver.
  await expect(page.getByLabel('Obligations Europe')).toHaveValue('51,22');
  await expect(message).not.toContainText('dans Obligations Europe');
});

it('a price alert that is saved on the way leaves the split that was typed', async ({ page, demo }) => {
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, EPARGNE);
  await goOn(page);
  await page.getByLabel(/^PEE/).fill('250');
  await goOn(page);
  const monetaire = page.getByLabel('Monétaire');
  await monetaire.fill('100');
  await page.getByRole('button', { name: 'Voir ce fonds : Monétaire' }).click();
  const fiche = page.getByRole('dialog', { name: 'Monétaire' });
  await fiche.getByText('Recevoir des alertes sur ce fonds').click();
  await fiche.getByLabel('Me prévenir quand une part dépasse').fill('26');
  const lectures = async () => (await demo.requests(/individu\/dispositifs/)).length;
  const avant = await lectures();
  await fiche.getByRole('button', { name: 'Enregistrer' }).click();
  await expect(fiche.getByText('Vos alertes sur ce fonds')).toBeVisible();
  await expect.poll(lectures).toBeGreaterThan(avant);
  await fiche.getByRole('button', { name: 'Fermer' }).click();
  await expect(monetaire).toHaveValue('100,00');
});

it('a piloted plan asks for its profile, and the payment goes on from there', async ({ page, demo }) => {
  const { plans } = await saver(page);
  await demo.putSaver(LUCIE, {
    plans: plans.map((plan, i) => (i ? plan : { ...plan, ...pilote('', '', '') })),
    // The employer lets nobody change one that was chosen.
    entreprises: { '501': { habilitationEntreprise: { flagInternetPilotage: false } } },
  });
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, EPARGNE);
  await goOn(page);
  await page.getByLabel(/^PEE/).fill('100');
  await goOn(page);
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  await expect(page.getByText('Gestion pilotée : à choisir', { exact: true })).toBeVisible();
  await page.getByRole('button', { name: 'Choisir le risque' }).click();
  const dialog = page.getByRole('dialog', { name: 'Choisir le risque' });
  await expect(dialog.getByRole('combobox').nth(0)).toHaveValue('');
  await dialog.getByRole('combobox').nth(0).selectOption('Prudent');
  await dialog.getByRole('combobox').nth(1).selectOption({ index: 1 });
  await dialog.getByRole('combobox').nth(2).selectOption('2040');
  for (const bouton of ['Continuer', 'Confirmer']) await dialog.getByRole('button', { name: bouton }).click();
  await expect(page.getByText('Gestion pilotée : Prudent', { exact: true })).toBeVisible();
  await goOn(page);
  await expect(titre(page)).toHaveText(/Comment payez-vous/);
});

it('a piloted plan whose split stays the same asks for its risk alone', async ({ page, demo }) => {
  await resterDansLAnnee(demo);
  const gestion = { ...pilote('', '', ''), typePilotage: 'Gestion profilée' };
  await demo.putSaver(LUCIE, { plans: [pee('501', [avoir('107', 100)], { idDispositif: '9301', ...gestion })] });
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, EPARGNE);
  await goOn(page);
  await page.getByLabel(/^PEE/).fill('100');
  await goOn(page);
  await expect(page.getByText('Gestion pilotée, à répartition fixe')).toBeVisible();
  await expect(page.getByText("Choisissez d'abord le risque que vous acceptez.")).toBeVisible();
  await page.getByRole('button', { name: 'Choisir le risque', exact: true }).click();
  await page.getByRole('dialog').getByRole('combobox').selectOption('Prudent');
  for (const nom of ['Continuer', 'Confirmer']) {
    await page.getByRole('dialog').getByRole('button', { name: nom }).click();
  }
  await expect(page.getByText('Gestion pilotée : Prudent', { exact: true })).toBeVisible();
  await goOn(page);
  await expect(titre(page)).toHaveText(/Comment payez-vous/);
});

it('a piloted plan takes money once the notices of all its funds are accepted', async ({ page, demo }) => {
  await resterDansLAnnee(demo);
  const notice = { code: 'INFO', codeMaquetteAlerte: 'LIBRE', categorie: 'VERSEMENT_FONDS_POPIN', title: 'À savoir' };
  const gestion = pilote('Prudent', 'PRUDENT', '2050-01-01T00:00:00.000+0100');
  await demo.putSaver(LUCIE, {
    alertes: [
      { ...notice, listeFonds: ['108'], body: '<p>Ce fonds baisse.</p>' },
      { ...notice, listeFonds: ['107', '108'], body: '<p>Leurs prix viennent plus tard.</p>' },
    ],
    plans: [pee('501', [avoir('107', 100), avoir('108', 100)], { idDispositif: '9301', ...gestion })],
  });
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, EPARGNE);
  await goOn(page);
  await page.getByLabel(/^PEE/).fill('100');
  await goOn(page);
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  const dialog = page.getByRole('dialog', { name: 'À savoir sur ces fonds' });
  const lire = page.getByRole('button', { name: "À lire d'abord" });
  // The plan has no field yet: the reason why the saver can't go on leads to what comes before.
  await page.getByRole('button', { name: "Lisez d'abord ce qu'il faut savoir." }).click();
  await expect(lire).toBeFocused();
  await lire.click();
  await dialog.getByRole('button', { name: 'Retour' }).click();
  await lire.click();
  // What is said of both is read once, and recorded for each.
  const dit =
    '« Horizon Croissance » À savoir Ce fonds baisse. « Horizon Sérénité » et « Horizon Croissance » À savoir';
  await expect.poll(() => read(dialog)).toContain(`${dit} Leurs prix viennent plus tard. Retour`);
  await dialog.getByRole('button', { name: "J'ai lu" }).click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  expect(await demo.sent(/[Aa]cquittement/)).toHaveLength(3);
  await goOn(page);
  await expect(titre(page)).toHaveText(/Comment payez-vous/);
});

it('a payment for retirement that lowers no taxes says so before it has an amount', async ({ page }) => {
  await logInTo(page, '/versement', '12345678');
  await page.getByRole('radio', { name: RETRAITE }).check();
  await goOn(page);
  await expect(page.getByText('Ces versements ne baissent pas vos impôts.')).toBeVisible();
});

it('where other payments for retirement lower taxes, the plan itself says that those into it do not', async ({
  page,
}) => {
  await logInTo(page, '/versement', '83456712');
  await page.getByRole('radio', { name: /impôts/ }).check();
  await goOn(page);
  await expect(page.getByText('peut être déduit de votre revenu')).toBeVisible();
  await page.getByRole('radio', { name: 'Une fois' }).check();
  await goOn(page);
  await page.getByLabel('PER collectif').fill('100');
  await expect(page.getByText('Ces versements ne baissent pas vos impôts.')).toBeVisible();
});

it('once only, for retirement: the tax figures are a step aside, and the way back keeps what was typed', async ({
  page,
}) => {
  await logInTo(page, '/versement', MARC);
  await page.getByRole('radio', { name: RETRAITE }).check();
  await goOn(page);
  await expect(titre(page)).toHaveText(/Combien versez/);
  // As on the page that was passed.
  await expect(page.getByText("Besoin d'aide")).toBeVisible();
  await page.getByLabel(/^PER collectif/).fill('250');
  await page.getByRole('link', { name: 'Voir mes montants à déclarer' }).click();
  await expect(titre(page)).toHaveText('Vos montants à déclarer');
  await page.getByRole('button', { name: 'Retour' }).click();
  await expect(page.getByLabel(/^PER collectif/)).toHaveValue('250,00');
  await goOn(page);
  await expect(page.getByRole('button', { name: 'Choisir le risque' })).toBeVisible();
});

for (const [tenus, login] of [
  ['only a contract', '54321687'],
  ['a contract and a PEE', LUCIE],
]) {
  it(`who holds ${tenus} goes straight to the simulator: its insurer alone knows the tax figures`, async ({
    page,
    demo,
  }) => {
    const plans = SAVERS[login].plans.filter(({ typeDispositif }) => !/^PERCO/.test(typeDispositif));
    await demo.putSaver(login, { parametres: { ACTIVATION_OPTIMISEUR_FISCAL: 'Y' }, plans });
    await logInTo(page, '/versement', login);
    if (login === LUCIE) {
      await page.getByRole('radio', { name: RETRAITE }).check();
      await goOn(page);
    }
    const simulateur = page.getByRole('link', { name: 'Calculer ce que je peux verser' });
    await expect(simulateur).toHaveAttribute('href', /calculettes\/per\/$/);
    await expect(page.getByRole('link', { name: 'Voir mes montants à déclarer' })).toHaveCount(0);
  });
}

it('who goes back in a payment, and on again, finds what was filled in, until an earlier answer changes', async ({
  page,
  demo,
}) => {
  const compte = { iban: 'FR1420041010050500013M02606', bic: 'PSSTFRPPPAR', rum: 'CR7002-1' };
  await demo.putSaver(LUCIE, { mandatPer: { ...compte, codeStatutMandat: 'ACT', libelleStatutMandat: '' } });
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, RETRAITE, /^Régul/);
  await page.getByLabel('Rythme').selectOption('Chaque trimestre');
  await expectKept(page);
  await goOn(page);
  const plan = page.getByLabel(/^PER collectif/);
  await plan.fill('600');
  await page.getByRole('radio', { name: /^Oui/ }).check();
  await expectKept(page);
  await goOn(page);
  await page.getByLabel('Monétaire').fill('300');
  await page.getByLabel('Obligations Europe').fill('200');
  await expectKept(page);

  await page.getByRole('link', { name: 'Retour' }).click();
  await plan.fill('500');
  await goOn(page);
  await expect(page.getByLabel('Monétaire')).toHaveValue('');
  await page.getByRole('link', { name: 'Retour' }).click();
  await plan.fill('');
  await page.getByLabel(/^Contrat de retraite/).fill('100');
  await page.getByRole('radio', { name: /^Oui/ }).check();
  await goOn(page);
  await page.getByLabel('Jour').selectOption('15');
  await expectKept(page);
});

it('a contract whose account can not be proved says so, and takes another payment', async ({ page, demo }) => {
  await logInTo(page, '/versement', MARC);
  await page.getByRole('radio', { name: RETRAITE }).check();
  await goOn(page);
  await page.getByLabel(/^Contrat de retraite/).fill('250');
  await goOn(page);
  const listBaseJuridique = [{ codeSousMotif: 'MIV_GED_MAJREF_IBAN', listePacks: [] }];
  await demo.fault({ path: 'juridique/referentiels', status: 200, body: { listBaseJuridique } });
  await page.getByRole('radio', { name: 'Par prélèvement' }).check();
  await page.getByRole('button', { name: 'Ajouter un compte' }).click();
  const dialog = page.getByRole('dialog');
  await expect(dialog.getByRole('alert')).toContainText('ne peut pas être ajouté');
  await expectAccessible(page);
  await demo.repair();
  await dialog.getByRole('button', { name: 'Réessayer' }).click();
  await expect(dialog.locator('input[type=file]')).toHaveCount(2);
  await dialog.getByRole('button', { name: 'Retour' }).click();
  await page.getByRole('radio', { name: 'Par carte' }).check();
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeEnabled();
});

for (const [cas, naturePoche] of [
  ['with a pocket for payments', 'VVDF'],
  ['without pockets', undefined],
]) {
  it(`an insured plan, ${cas}: its fee, and its own split, are those of the order`, async ({ page, demo }) => {
    const { plans } = await saver(page);
    const assure = { naturePoche, typeGestionnaire: 'ASSURANCE', idContratPER: '7002', numeroAffilieRetraite: 'A-552' };
    await demo.putSaver(LUCIE, {
      plans: plans.flatMap((plan) =>
        plan.idDispositif === '9302' ? { ...plan, ...assure } : plan.typeDispositif === 'PEE' ? plan : [],
      ),
    });
    await logInTo(page, '/versement', LUCIE);
    await page.getByRole('radio', { name: RETRAITE }).check();
    await goOn(page);
    await page.getByRole('radio', { name: /^Une fois/ }).check();
    await goOn(page);
    await page.getByLabel(/^PER collectif/).fill('500');
    await expect(page.getByText('490,00 € seront placés')).toBeVisible();
    // It has no pocket for payments that are not deducted.
    await expect(page.getByRole('radio')).toHaveCount(0);
    await page.getByText('Où va votre versement').click();
    await expect(page.getByText('33,33 %').first()).toBeVisible();
    await goOn(page);
    await page.getByRole('radio', { name: 'Par prélèvement' }).check();
    await goOn(page);
    await page.getByRole('heading', { name: 'Où va votre versement' }).click();
    await expect(page.getByText('33,33 %').first()).toBeVisible();
    await page.getByLabel("J'ai compris").check();
    await confirmer(page, demo);
    await expect(page.getByRole('status')).toContainText('Vous versez 500,00');
    await expect.poll(() => read(page)).toContain('− 10,00 €');
    expect((await saver(page)).operations!.map(({ montantBrut, montantNet }) => [montantBrut, montantNet])).toEqual([
      [500, 490],
    ]);
  });
}

it('two insured plans of one payment each have their split under their name', async ({ page, demo }) => {
  const { plans } = await saver(page);
  const [pee, collectif] = plans;
  const assurer = (idContratPER: string, changes: Partial<Plan>) => ({
    ...collectif,
    ...changes,
    typeGestionnaire: 'ASSURANCE',
    idContratPER,
    numeroAffilieRetraite: 'A-552',
  });
  const ancien = { idDispositif: '9309', codeDispositifMetier: 'ANCIEN', libelleDispositifMetier: 'Ancien PER' };
  await demo.putSaver(LUCIE, { plans: [pee, assurer('7002', {}), assurer('7003', ancien)] });
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, RETRAITE);
  await goOn(page);
  await page.getByLabel(/^PER collectif/).fill('100');
  await page.getByLabel(/^Ancien PER/).fill('200');
  await goOn(page);
  await page.getByRole('radio', { name: 'Par prélèvement' }).check();
  await goOn(page);
  await page.getByRole('heading', { name: 'Où va votre versement' }).click();
  await expect
    .poll(() => read(page.locator('app-repartition-contrat')))
    .toMatch(/PER collectif\s?Monétaire.*Ancien PER\s?Monétaire/);
});

it("the employer's top-up: what came, what is left, its rules, and a payment for it", async ({ page, demo }) => {
  await resterDansLAnnee(demo);
  await logInTo(page, '/versement/abondement/PEE501', LUCIE);
  await expect(page.getByText('Versement volontaire').first()).toBeAttached();
  for (const texte of ['325,08 €', '577,92 €', '1 000,00 €']) await expect.poll(() => read(page)).toContain(texte);
  await expectAccessible(page);
  await page.getByRole('button', { name: 'Voir la règle Versement volontaire' }).click();
  await expect(page.getByRole('dialog')).toContainText('PEE');
  await page.getByRole('dialog').getByRole('button', { name: 'Fermer' }).click();

  // A top-up that can't be worked out is not "all is used".
  await demo.fault({ path: 'optimisationVersement', status: 500 });
  await page.reload();
  await expect(page.getByText('Versement volontaire').first()).toBeAttached();
  await expect(page.getByText(/Encore possible|n'ajoute rien/)).toHaveCount(0);
  await demo.repair();
  await page.reload();

  await page.getByRole('button', { name: 'Verser pour le recevoir' }).click();
  await page.getByRole('button', { name: 'Saisir ce montant' }).click();
  await expect(page.getByLabel(/^PEE/)).toHaveValue(/1.140,00/);
  await expectSaid(page, /1.140,00/);
  await expect(page.getByText("Vous versez une seule fois : votre entreprise n'ajoute rien")).toBeVisible();
  const enTrop = page.getByText("n'ajoute rien au-delà de");
  await expect(enTrop).toHaveCount(0);
  await page.getByLabel(/^PEE/).fill('1500');
  await expect(enTrop).toHaveText(/1.140,00\s€\s: les 360,00\s€ de plus sont bloqués aussi/);
  await page.getByLabel(/^PEE/).fill('1140');
  await goOn(page);
  await page.getByRole('button', { name: 'Répartir comme' }).click();
  await goOn(page);
  await page.getByRole('radio', { name: 'Par prélèvement' }).check();
  await goOn(page);
  await expect(page.getByText(/Votre entreprise ajoute .*577,92/)).toBeVisible();
  await confirmer(page, demo);
  await expect(titre(page)).toHaveText(ENREGISTRE);
  expect((await saver(page)).abondement).toEqual({ percu: 1000, restant: 0 });
});

it('the payment that earns most takes the place of what was typed for its plan, and no other', async ({
  page,
  demo,
}) => {
  await resterDansLAnnee(demo);
  const { plans } = await saver(page);
  const pee = plans.find(({ codeDispositifMetier }) => codeDispositifMetier === 'PEE501')!;
  const pei = { ...pee, idDispositif: '9501', codeDispositifMetier: 'PEI', libelleDispositifMetier: 'PEI' };
  await demo.putSaver(LUCIE, { plans: [...plans, pei] });
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, EPARGNE);
  await goOn(page);
  await page.getByLabel(/^PEE/).fill('100');
  await page.getByLabel(/^PEI/).fill('50');
  await page.getByRole('button', { name: 'Saisir ce montant' }).click();
  await expect(page.getByLabel(/^PEE/)).toHaveValue(/1.140,00/);
  await expect(page.getByLabel(/^PEI/)).toHaveValue('50,00');
  await goOn(page);

  await page.getByRole('button', { name: 'Pourcentage' }).click();
  await page.getByRole('button', { name: 'Tout ici : Monétaire' }).click();
  await page.getByLabel('Actions Monde').fill('5');
  await expect(page.locator('footer')).toContainText("Baissez d'abord un autre montant");
  await page.getByLabel('Actions Monde').fill('');
  await goOn(page);
  // Percent, once chosen, holds for the next plan too.
  await page.getByLabel('Monétaire').fill('100');
  await expect(page.getByText('50,00 €', { exact: true })).toBeVisible();
  await expect
    .poll(() => read(page.locator('footer')))
    .toContain(
      'ajoute 577,92 € : 1 767,92 € arrivent dans vos plans. Pour le même ajout, 1 140,00 € suffisent dans « PEE ».',
    );
});

it('where two plans share what the employer adds, no amount of one of them is said to earn all', async ({
  page,
  demo,
}) => {
  await resterDansLAnnee(demo);
  const { plans } = await saver(page);
  const [pee] = plans;
  await demo.putSaver(LUCIE, {
    plans: [pee, { ...pee, idDispositif: '9501', codeDispositifMetier: 'PEI', libelleDispositifMetier: 'PEI' }],
  });
  const proposer = ({ idDispositif, libelleDispositifMetier = '' }: Partial<Plan>) => {
    const nom = { idDispositif, libelleDispositifMetier, titreDispositif: libelleDispositifMetier };
    return {
      ...nom,
      typeDispositif: 'PEE',
      idRegle: 'R1',
      mtVersement: 500,
      mtAbondement: 300,
      mtAbondementNet: 270.9,
    };
  };
  for (const [versement, dit] of [
    [[proposer(pee)], 1],
    [[proposer(pee), proposer({ idDispositif: '9501', libelleDispositifMetier: 'PEI' })], 0],
  ] as const) {
    await demo.fault({ path: 'optimisationVersement', status: 200, body: { versement } });
    await logInTo(page, '/versement', LUCIE);
    await ouvrir(page, EPARGNE);
    await goOn(page);
    await page.getByLabel(/^PEE/).fill('1200');
    await expect(page.getByText('270,90')).toHaveCount(versement.length);
    await expect(page.getByText("n'ajoute rien au-delà de")).toHaveCount(dit);
    await demo.repair();
  }
});

it('what the employer adds can not be checked: the pages that tell it say so, and a new try brings it back', async ({
  page,
  demo,
}) => {
  await resterDansLAnnee(demo);
  await logIn(page, LUCIE);
  await demo.fault({ path: 'api/salaries', status: 500 });
  await page.goto('/#/versement');
  await page.reload();
  await expect(page.getByRole('alert')).toContainText('si vos versements sont déjà ouverts');
  await ouvrir(page, EPARGNE);
  await goOn(page);
  const inconnu = page.getByText('ce que votre entreprise peut encore ajouter');
  await page.getByLabel(/^PEE/).fill('250');
  await expect(inconnu).toBeVisible();
  await goOn(page);
  await page.getByRole('textbox').first().fill('250');
  await expect(inconnu).toBeVisible();
  await expect(page.getByText('arrivent dans vos plans')).toHaveCount(0);
  await demo.repair();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(page.getByText('arrivent dans vos plans')).toBeVisible();
  await expect(inconnu).toHaveCount(0);
  await demo.fault({ path: 'optimisationVersement', status: 500 });
  await page.getByRole('link', { name: 'Retour' }).click();
  await expect(inconnu).toBeVisible();
  await demo.repair();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(page.getByRole('button', { name: 'Saisir ce montant' })).toBeVisible();
  await expect(inconnu).toHaveCount(0);
  await expect(page.getByLabel(/^PEE/)).toHaveValue(/250/);
});

it('amounts are typed once the payment that earns most stands above them, and stay while it is asked for again', async ({
  page,
  demo,
}) => {
  await resterDansLAnnee(demo);
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, EPARGNE);
  const champ = page.getByLabel(/^PEE/);
  const isSousLeMontant = () =>
    page
      .getByRole('button', { name: 'Saisir ce montant' })
      .evaluate((bouton) => !!(document.querySelector('main input')!.compareDocumentPosition(bouton) & 4));
  const premiere = await retenir(page, /optimisationVersement/);
  await goOn(page);
  await premiere.demande;
  await expect(titre(page)).toHaveText(/Combien/);
  await expect(champ).toHaveCount(0);
  premiere.passer();
  await champ.waitFor();
  await expect(page.getByRole('button', { name: 'Saisir ce montant' })).toBeVisible();
  expect(await isSousLeMontant()).toBe(false);

  await demo.fault({ path: 'optimisationVersement', status: 500 });
  await page.reload();
  await champ.fill('1 500 ou 2 000');
  await demo.repair();
  const seconde = await retenir(page, /optimisationVersement/);
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await seconde.demande;
  await expect(champ).toHaveValue('1 500 ou 2 000');
  seconde.passer();
  await expect(page.getByRole('button', { name: 'Saisir ce montant' })).toBeVisible();
  // It moves nothing under the finger.
  expect(await isSousLeMontant()).toBe(true);
  await expect(champ).toHaveValue('1 500 ou 2 000');
});

it('the top-up of who can pay nothing for now, and of who can earn nothing more', async ({ page, demo }) => {
  await resterDansLAnnee(demo);
  await demo.putSaver(LUCIE, { individu: { oppositionIndividu: 'Saisie' } });
  await logInTo(page, '/versement/abondement', LUCIE);
  await expect.poll(() => read(page)).toMatch(/Encore possible 577,92 €.*Un créancier ou un tribunal.*Une question/);
  await expect(page.getByRole('button', { name: 'Verser pour le recevoir' })).toHaveCount(0);

  await demo.putSaver(LUCIE, { individu: { oppositionIndividu: '' }, abondement: { percu: 0, restant: 0 } });
  await logInTo(page, '/versement/abondement', LUCIE);
  const epuise = page.getByText("Cette année, l'entreprise n'ajoute rien à un nouveau versement.");
  await expect(epuise).toBeVisible();
  await page.goto('/#/versement');
  await ouvrir(page, EPARGNE);
  await goOn(page);
  await page.getByLabel(/^PEE/).fill('300');
  await goOn(page);
  await page.getByLabel('Monétaire').fill('300');
  await expect.poll(() => read(page.locator('footer'))).toContain("n'ajoute rien à ce versement : sa limite est");
  // An answer that lacks the amount doesn't tell why.
  await demo.fault({ path: 'optimisationVersement', status: 200, body: { versement: [{ idDispositif: '9301' }] } });
  await page.reload();
  await page.getByLabel('Monétaire').fill('300');
  await expect.poll(() => read(page.locator('footer'))).toContain("n'ajoute rien à ce versement.");
  await demo.repair();

  const { plans } = await saver(page);
  await demo.putSaver(LUCIE, { plans: plans.map((plan) => ({ ...plan, flagVVE: false, flagVVP: false })) });
  await logInTo(page, '/versement/abondement', LUCIE);
  await expect(page.getByText("Aucun de vos plans n'accepte de versement en ligne")).toBeVisible();
  await expect(page.getByRole('link', { name: /^0/ })).toBeVisible();
  await expect(page.getByText(/Quand vous versez|nouveau versement/)).toHaveCount(0);
  await demo.putSaver(LUCIE, { plans });

  // Too late: what was not earned is lost, and the page says for which year a payment counts.
  await demo.putSaver(LUCIE, { abondement: { percu: 360, restant: 640 } });
  await demo.jour({ jour: `${jour().slice(0, 4)}-12-31` });
  await logInTo(page, '/versement/abondement', LUCIE);
  await expect(page.getByText('Un nouveau versement sera sans doute placé en janvier')).toBeVisible();
  await expect(page.getByText('Encore possible')).toBeVisible();
});

it('who may pay into an account under opposition reads before it is sent that the money is held', async ({ page }) => {
  await logInTo(page, '/versement', '56781234');
  await verserPee(page, '250');
  await page.getByRole('radio', { name: 'Par chèque' }).check();
  await goOn(page);
  await expect(page.getByRole('main').getByText('vous ne pouvez pas le retirer pour le moment')).toBeVisible();
});

it('what was added is told also where nobody knows what else can be', async ({ page, demo }) => {
  await demo.putSaver(LUCIE, {
    individu: { oppositionIndividu: 'Saisie' },
    entreprises: { '501': { parametreAbondement: { modeAbondement: 'ENT_CALC' } } },
  });
  await logInTo(page, '/versement/abondement', LUCIE);
  await expect
    .poll(() => read(page))
    .toMatch(/Ajouté par l'entreprise 325,08 € Un créancier ou un tribunal.*Votre entreprise calcule elle-même/);
  await demo.fault({ path: 'api/entreprise/501$', status: 500 });
  await page.reload();
  await expect.poll(() => read(page)).toMatch(/Réessayer En \d+ Ajouté par l'entreprise 325,08 € Questions/);
});

it("what is missing about the employer's top-up is told once, in words that fit the page", async ({ page, demo }) => {
  await resterDansLAnnee(demo);
  await demo.putSaver(LUCIE, { plans: [pee('501', [], { idDispositif: '9301' })] });
  await logInTo(page, '/versement/abondement', LUCIE);
  const complet = /ajouter de l'argent. En \d+ Ajouté par l'entreprise 325,08 € Encore possible 577,92 € Verser pour/;
  const ajout = "Nous n'avons pas pu vérifier ce que votre entreprise peut encore ajouter.";
  for (const [path, dit] of [
    ['api/salaries', ajout],
    ['optimisationVersement', ajout],
    // Which funds an empty plan takes money for decides whether it takes any.
    ['entreprise/501/dispositifs', "Nous n'avons pas pu vérifier si vos versements sont déjà ouverts."],
    ['abondement/501/details', "Une partie de cette page n'a pas pu s'afficher. Votre épargne n'est pas concernée."],
    // No contract stands there.
    ['individu/per/contrats', ''],
  ] as const) {
    await expect.poll(() => read(page), path).toMatch(complet);
    await demo.fault({ path, status: 500 });
    await page.reload();
    const panne = new RegExp(`(Lac|l'argent\\.) ${dit} Réessayer En \\d+ `);
    await expect.poll(() => read(page), path).toMatch(dit ? panne : complet);
    await demo.repair();
    if (!dit) continue;
    // It comes back, however late.
    await demo.fault({ path, delay: 300 });
    await page.getByRole('button', { name: 'Réessayer' }).click();
    await expect.poll(() => read(page), path).toMatch(complet);
    await demo.repair();
  }

  // What is closed after all says so alone.
  await demo.putSaver(LUCIE, { plans: [pee('501', [], { idDispositif: '9301', offre: [] })] });
  await demo.fault({ path: 'entreprise/501/dispositifs', status: 500 });
  await page.reload();
  await expect.poll(() => read(page)).toContain('Encore possible');
  await demo.repair();
  await demo.fault({ path: 'entreprise/501/dispositifs', delay: 300 });
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect
    .poll(() => read(page))
    .toMatch(/Lac En \d+ Ajouté par l'entreprise 325,08 € Aucun de vos plans n'accepte/);
});

it('of each employer it is told what is added: of one without a plan, and of one that was left', async ({
  page,
  demo,
}) => {
  const NADIA = '58246913';
  await logInTo(page, '/versement/abondement', NADIA);
  const employeur = page.getByLabel('Avec quelle entreprise');
  const inconnu = page.getByText("Nous n'avons pas pu vérifier ce que votre entreprise peut encore ajouter");
  await demo.fault({ path: 'api/entreprise/502$', status: 500 });
  await employeur.selectOption('Fonderie Morel');
  await expect(inconnu).toBeVisible();
  await demo.repair();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(page.getByText("Cette entreprise n'ajoute rien en ce moment")).toBeVisible();
  await expect(inconnu).toHaveCount(0);
  await employeur.selectOption('Ateliers du Lac');
  await expect(page.getByText("Ajouté par l'entreprise").first()).toBeVisible();
});

it('who holds only a contract with an employer is promised no top-up', async ({ page }) => {
  await logInTo(page, '/versement/abondement', '54321687');
  await expect(page.getByText("Cette entreprise n'ajoute rien en ce moment")).toBeVisible();
  await expect(page.getByText(/peut ajouter|Au plus, par an/)).toHaveCount(0);
});

it('a second employer, too, adds nothing more in the last days of a year', async ({ page, demo }) => {
  await demo.jour({ jour: `${jour().slice(0, 4)}-12-31` });
  await logInTo(page, '/versement/abondement', '68024179');
  await page.getByLabel('Avec quelle entreprise').selectOption('Ateliers du Lac');
  await expect(page.getByText('Un nouveau versement sera sans doute placé en janvier')).toBeVisible();
});

it('who may still earn a top-up that is not told is not told that there is none', async ({ page, demo }) => {
  await resterDansLAnnee(demo);
  const dire = (flagCommunicationAbd: boolean) => ({ '501': { habilitationEntreprise: { flagCommunicationAbd } } });
  await demo.putSaver(LUCIE, { entreprises: dire(false) });
  await logInTo(page, '/versement/abondement', LUCIE);
  await expect(page.getByText("n'affiche pas ici ce qu'elle peut encore ajouter")).toBeVisible();
  await expect(page.getByText(/n'ajoute rien|577,92/)).toHaveCount(0);
  await page.goto('/#/dashboard');
  await expect(page.getByText('Ajouté par votre entreprise')).toBeVisible();
  await expect(page.getByText('577,92')).toHaveCount(0);

  // Nor where only what can't be read may take a payment.
  const plans = (await saver(page)).plans.map((plan) => ({ ...plan, flagVVE: false, flagVVP: false }));
  await demo.putSaver(LUCIE, { plans, individu: { estIndividuPER: true }, entreprises: dire(true) });
  await demo.fault({ path: 'individu/per/contrats', status: 500 });
  await logInTo(page, '/versement/abondement', LUCIE);
  await expect.poll(() => read(page)).toContain('si vos versements sont déjà ouverts. Réessayer');
  await expect(page.getByText("n'ajoute rien")).toHaveCount(0);
});

test('with letters twice as large, on a small phone, what is typed and its total are whole', async ({ page }) => {
  await page.setViewportSize({ width: 320, height: 700 });
  await logInTo(page, '/versement', LUCIE);
  await page.addStyleTag({ content: 'html { font-size: 200% }' });
  await ouvrir(page, EPARGNE);
  await goOn(page);
  const champ = page.getByLabel(/^PEE/);
  // What comes late moves the field.
  await page.getByRole('button', { name: 'Saisir ce montant' }).waitFor();
  // The phone's keyboard is open.
  await page.setViewportSize({ width: 320, height: 400 });
  await tabTo(page, champ);
  await champ.fill('1500');
  await tabTo(page, champ);
  await champ.blur();
  await expect(page.getByText('Vous versez 1')).toBeVisible();
  expect(await champ.evaluate((un) => un.scrollWidth - un.clientWidth)).toBe(0);
  expect(await page.evaluate(() => document.documentElement.scrollWidth - innerWidth)).toBeLessThanOrEqual(0);
});

test('with letters twice as large, no word of an answer breaks, and what is missing stands at the button', async ({
  page,
}) => {
  await logInTo(page, '/versement', LUCIE);
  await page.addStyleTag({ content: 'html { font-size: 200% }' });
  await page.getByRole('radio', { name: EPARGNE }).check();
  await goOn(page);
  await expect(page.getByText('Choisissez une fois')).toBeInViewport({ ratio: 1 });
  const mot = page.getByText('Régulièrement', { exact: true });
  expect(await mot.evaluate((un) => un.getClientRects().length)).toBe(1);
});

test('on a small phone the field of a fund stands right under its name, also for who goes on by keyboard', async ({
  page,
}) => {
  await page.setViewportSize({ width: 320, height: 568 });
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, EPARGNE);
  await goOn(page);
  await page.getByLabel(/^PEE/).fill('200');
  await goOn(page);
  const champ = page.getByLabel('Obligations Europe');
  const nom = (await page.getByText('Obligations Europe', { exact: true }).boundingBox())!;
  expect((await champ.boundingBox())!.y - nom.y - nom.height).toBeLessThan(12);
  await champ.focus();
  await page.keyboard.press('Tab');
  await expect(page.getByRole('button', { name: 'Tout ici : Obligations Europe' })).toBeFocused();
  await page.keyboard.press('Tab');
  await expect(page.getByRole('button', { name: 'Voir ce fonds : Obligations Europe' })).toBeFocused();
  // The phone's keyboard is open.
  await page.setViewportSize({ width: 320, height: 330 });
  for (const fonds of ['Actions Monde', 'Monétaire', 'Solidaire Équilibre']) {
    await page.getByLabel(fonds).focus();
    const isVu = () =>
      page.getByText(fonds, { exact: true }).evaluate((nom) => {
        const { left, top, height } = nom.getBoundingClientRect();
        return document.elementFromPoint(left + 5, top + height / 2) === nom;
      });
    await expect.poll(isVu).toBe(true);
  }
});

test('a payment for the top-up is shared out over the funds that earn it', async ({ page, demo }) => {
  await resterDansLAnnee(demo);
  await page.route(/\/dispositifs\?/, async (route) => {
    const response = await route.fetch();
    const marquer = (_: string, valeur: { idFonds?: string } | null) =>
      valeur?.idFonds === '102' ? { ...valeur, flagAbondableVV: true } : valeur;
    await route.fulfill({ response, json: JSON.parse(await response.text(), marquer) });
  });
  await logInTo(page, '/versement', LUCIE);
  await page.getByRole('radio', { name: /entreprise ajoute/ }).check();
  await goOn(page);
  await page.getByLabel(/^PER collectif/).fill('100');
  await page.getByRole('radio', { name: /^Oui/ }).check();
  await goOn(page);
  await page.getByRole('button', { name: 'Répartir comme' }).click();
  await expect(page.getByLabel('Obligations Europe')).toHaveValue('100,00');
  await expect(page.getByText('Rien ne peut aller dans')).toHaveCount(0);
  await goOn(page);
});

it('an employer that does not tell how much it adds: what earns it is marked, with its rules where it has some', async ({
  page,
  demo,
}) => {
  const marques = /Complété par|Voir ce que/;
  const regles = page.getByRole('button', { name: marques });
  for (const [employeur, nombre] of [
    [{ habilitationEntreprise: { flagSimulateurAbd: false } }, 1],
    [{ parametreAbondement: { modeAbondement: 'ENT_CALC' } }, 0],
  ] as const) {
    await demo.putSaver(LUCIE, { entreprises: { '501': employeur } });
    await logInTo(page, '/versement', LUCIE);
    await ouvrir(page, EPARGNE);
    await goOn(page);
    await page.getByLabel(/^PEE/).fill('100');
    await goOn(page);
    await page.getByLabel('Monétaire').fill('100');
    await expect(regles).toHaveCount(nombre);
    await expect(page.getByText(marques)).not.toHaveCount(0);
    expect(await demo.requests(/simulationAbondement/)).toEqual([]);
  }
});

it("another employer's top-up: the payment is for that one, also after a reload", async ({ page, demo }) => {
  await resterDansLAnnee(demo);
  const { emplois } = await saver(page);
  await demo.putSaver(LUCIE, {
    individu: { idEntreprise: '502' },
    emplois: emplois.map((emploi) => ({ ...emploi, statut: 'PRESENT' })),
  });
  await logInTo(page, '/versement/abondement', LUCIE);
  await page.getByRole('combobox', { name: /entreprise/ }).selectOption('Ateliers du Lac');
  await page.getByRole('button', { name: 'Verser pour le recevoir' }).click();
  await expect(page.getByRole('button', { name: 'Saisir ce montant' })).toBeVisible();
  await page.reload();
  await page.getByRole('button', { name: 'Saisir ce montant' }).click();
  await goOn(page);
  await page.getByRole('button', { name: 'Répartir comme' }).click();
  await expect(page.getByText('Votre entreprise ajoute 577,92')).toBeVisible();
});

it('who has left an employer reads what it has added, and is promised nothing more', async ({ page, demo }) => {
  const { emplois } = await saver(page);
  await demo.putSaver(LUCIE, { emplois: emplois.map((emploi) => ({ ...emploi, statut: 'SORTI' })) });
  await logIn(page, LUCIE);
  await expect
    .poll(() => read(page))
    .toMatch(/325,08 € Ajouté par votre entreprise à ce que vous placez Voir ce que votre entreprise ajoute/);
  await expect(page.getByText('peut encore ajouter')).toHaveCount(0);
  await page.goto('/#/versement/abondement');
  await expect.poll(() => read(page)).toMatch(/Vous ne travaillez plus dans cette entreprise.*PEE 325,08 €/);
  await expect(page.getByText(/Verser pour le recevoir|Ce que l'entreprise complète|Au plus, par an/)).toHaveCount(0);
  await verserPee(page, '100');
  await page.getByRole('radio', { name: 'Par chèque' }).check();
  await goOn(page);
  await expect.poll(() => read(page)).toContain(`Sera placé dans « PEE » Bloqué ${BLOQUE_CHEQUE} 100,00 €`);
  await confirmer(page, demo);
  await expect(titre(page)).toHaveText(ENREGISTRE);
  expect((await saver(page)).operations![0].montantNetAbondement ?? 0).toBe(0);
});

it('the only fund of a plan stands beside its amount, since no page asks for it', async ({ page, demo }) => {
  await resterDansLAnnee(demo);
  const { plans } = await saver(page);
  await demo.putSaver(LUCIE, {
    plans: plans.map((plan) => ({ ...plan, offre: ['101'], seuilSouscriptionParFonds: 50 })),
  });
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, RETRAITE);
  await goOn(page);
  await expect(page.getByRole('textbox', { name: 'PER collectif Monétaire', exact: true })).toBeVisible();
  await ouvrir(page, EPARGNE);
  await goOn(page);
  const montant = page.getByRole('textbox', { name: 'PEE Monétaire', exact: true });
  await montant.fill('40');
  // What is wrong with the amount stands nearer to it than what can be read about the fund.
  await expect.poll(() => read(page)).toMatch(/Au moins 50,00 € Risque 1 sur 7/);
  await montant.fill('100');
  await expectAccessible(page);
  for (const [bouton, contenu] of [
    ['Voir ce fonds : Monétaire', 'Monétaire'],
    ['Voir ce que votre entreprise ajoute : Monétaire', '100'],
  ]) {
    await page.getByRole('button', { name: bouton }).click();
    await expect(page.getByRole('dialog')).toContainText(contenu);
    await page.getByRole('dialog').getByRole('button', { name: 'Fermer' }).click();
  }
  await goOn(page);
  await expect(page.getByRole('radio', { name: 'Par chèque' })).toBeVisible();
});

it('a plan of which a part is piloted says which is which', async ({ page, demo }) => {
  await resterDansLAnnee(demo);
  const [plan] = (await saver(page)).plans;
  const gere = { ...plan, idDispositif: '9399', ...pilote('Équilibré', 'EQUILIBRE', '2050-01-01T00:00:00.000+0100') };
  await demo.putSaver(LUCIE, { plans: [plan, gere] });
  await logInTo(page, '/versement', LUCIE);
  await ouvrir(page, EPARGNE);
  await goOn(page);
  await expect(page.getByRole('textbox', { name: 'PEE Fonds que vous choisissez', exact: true })).toBeVisible();
  await page.getByRole('textbox', { name: 'PEE Gestion pilotée : Équilibré' }).fill('100');
  await expectAccessible(page);
  await goOn(page);
  // How it is run can be changed on the way.
  await expect(page.getByRole('button', { name: 'Changer le risque ou la date' })).toBeVisible();
  await goOn(page);
  await page.getByRole('radio', { name: 'Par chèque' }).check();
  await goOn(page);
  await expect.poll(() => read(page)).toContain('Gestion pilotée : Équilibré');
});

it('what is under way is told before another payment; one that goes into an empty plan is no first one', async ({
  page,
  demo,
}) => {
  await resterDansLAnnee(demo);
  const { plans } = await saver(page);
  await demo.putSaver(LUCIE, { plans: plans.map((plan) => ({ ...plan, avoirs: [] })) });
  await logInTo(page, '/versement', LUCIE);
  await verserPee(page, '50');
  await page.getByRole('radio', { name: 'Par chèque' }).check();
  await goOn(page);
  await confirmer(page, demo);
  await expect(titre(page)).toHaveText(ENREGISTRE);
  await verserContrat(page);
  await taperCode(page, demo);
  await expect(titre(page)).toHaveText(ENREGISTRE);
  await page.getByRole('link', { name: 'Retour à l' }).click();
  for (const plan of ['PEE', 'Contrat de retraite']) {
    const carte = page.locator('app-cartes').filter({ hasText: plan });
    await expect(carte).toContainText('votre argent est en route');
    await expect(carte.getByRole('link', { name: 'Faire un versement' })).toHaveCount(0);
  }
  await page.goto('/#/versement');
  await expect(page.getByRole('button', { name: /^Versement.*50,00.*enregistrée/ })).toBeVisible();
  await expect(page.getByRole('button', { name: /^Versement.*200,00.*enregistrée/ })).toBeVisible();
  await expectAccessible(page);
  await page.goto('/#/versement/abondement');
  await page.getByRole('button', { name: 'Verser pour le recevoir' }).click();
  await expect(page.getByRole('button', { name: /^Versement.*50,00.*enregistrée/ })).toBeVisible();
});

it('who may not pay yet is told why, and until when', async ({ page, demo }) => {
  const { emplois } = await saver(page);
  await demo.putSaver(LUCIE, {
    emplois: emplois.map((emploi) => ({ ...emploi, dtAccessVV: '2099-02-01T00:00:00.000+0100' })),
  });
  await logInTo(page, '/versement', LUCIE);
  await expect(page.getByRole('alert')).toContainText('à partir du 1er février 2099');
  await expect(page.getByRole('radio')).toHaveCount(0);

  await demo.putSaver(LUCIE, { emplois: emplois.map((emploi) => ({ ...emploi, sousStatut: 'EXPATRIE' })) });
  await page.reload();
  await expect(page.getByRole('alert')).toContainText("Vous travaillez à l'étranger");
  await expect(page.getByRole('radio')).toHaveCount(0);

  // A plan that opens later closes nothing but its own purpose, and that only where no other plan is open.
  const { plans } = await saver(page);
  const autrePee = { ...plans[0], idDispositif: '9309', codeDispositifMetier: 'PEE509', dtAccessEntVV: '2099-03-01' };
  await demo.putSaver(LUCIE, {
    emplois,
    plans: [
      ...plans.map((plan) => ({ ...plan, dtAccessEntVV: plan.typeDispositif === 'PEE' ? '' : '2099-03-01' })),
      autrePee,
    ],
  });
  await page.goto('/#/dashboard');
  await page.reload();
  await ouvrir(page, EPARGNE);
  await goOn(page);
  await expect(page.getByLabel('PEE')).toHaveCount(1);
  await page.goto('/#/versement');
  await page.getByRole('radio', { name: RETRAITE }).check();
  await goOn(page);
  await expect(page.getByRole('alert')).toContainText('à partir du 1er mars 2099');

  // Nor is a plan open where the employer closes online the only way to pay into it.
  await demo.putSaver(LUCIE, {
    entreprises: { 501: { flagVVPInternet: 'N' } },
    plans: [{ ...plans[0], flagVVE: false, flagVVP: true }, ...plans.slice(1), autrePee],
  });
  await page.goto('/#/dashboard');
  await page.reload();
  await page.goto('/#/versement');
  await page.getByRole('radio', { name: EPARGNE }).check();
  await goOn(page);
  await expect(page.getByRole('alert')).toContainText('à partir du 1er mars 2099');

  // The employer adds to savings alone: while these are closed, no payment is for its top-up.
  const opens = (plan: Plan) => (plan.typeDispositif === 'PEE' ? '2099-03-01' : '');
  await demo.putSaver(LUCIE, { plans: plans.map((plan) => ({ ...plan, dtAccessEntVV: opens(plan) })) });
  await page.goto('/#/dashboard');
  await page.reload();
  await page.goto('/#/versement');
  await expect(page.getByRole('radio', { name: RETRAITE })).toBeVisible();
  await expect(page.getByRole('radio', { name: 'ce que mon entreprise ajoute' })).toHaveCount(0);

  await demo.putSaver(LUCIE, { individu: { oppositionIndividu: 'Saisie' } });
  await page.goto('/#/dashboard');
  await page.reload();
  await page.goto('/#/versement');
  await expect(page.getByRole('alert')).toContainText('créancier');
  await expectAccessible(page);
});

it('who can make no payment online that earns a top-up is promised none', async ({ page, demo }) => {
  const { plans } = await saver(page);
  const changer = (change: Partial<Plan>) =>
    plans.map((plan) => (plan.typeDispositif === 'PEE' ? { ...plan, ...change } : plan));
  const regulier = { '501': { flagVVEInternet: 'N' } } as const;
  for (const changes of [
    { plans: changer({ flagVVE: false }) },
    { plans: changer({ flagVVP: false }), entreprises: regulier },
    { plans, entreprises: regulier },
  ]) {
    await demo.putSaver(LUCIE, changes);
    await logInTo(page, '/versement/abondement', LUCIE);
    await expect(page.getByText("n'ajoute rien aux versements que vous pouvez faire en ligne")).toBeVisible();
    await expect(page.getByText('Quand vous versez')).toHaveCount(0);
  }
  await page.goto('/#/versement');
  await ouvrir(page, EPARGNE, /^Régulièrement/);
  await expect(page.getByText("Votre entreprise n'ajoute rien aux versements réguliers.")).toBeVisible();
});

test('whose employer takes no payment online is not led to one, and told so', async ({ page }) => {
  await logIn(page, '23456781');
  await expect(page.getByText("Aucun de vos plans n'accepte de versement en ligne")).toBeVisible();
  await openAgir(page);
  await expect(page.getByRole('link', { name: 'Retirer' })).toHaveCount(2);
  await expect(page.getByRole('link', { name: 'Verser' })).toHaveCount(0);
  await expectAccessible(page);
});

test('of two employers, the chosen one says which plans are paid into', async ({ page, demo }) => {
  await demo.putSaver('12345678', { entreprises: { '502': { flagVVEInternet: 'Y' } } });
  await logInTo(page, '/versement');
  await page.getByRole('radio', { name: EPARGNE }).check();
  await goOn(page);
  for (const employeur of ['Fonderie Morel', 'Ateliers du Lac']) {
    await page.getByRole('combobox', { name: /entreprise/ }).selectOption(employeur);
    await page.getByRole('radio', { name: 'Une fois' }).check();
    await goOn(page);
    await expect(page.getByLabel(/^PEE/)).toHaveValue('');
    await expect(page.getByRole('main')).toContainText(employeur);
    await page.getByLabel(/^PEE/).fill('100');
    await page.getByRole('link', { name: 'Retour' }).click();
  }
});

it('a plan that is still empty at a new employer takes payments; an employer that does not answer keeps none from the other', async ({
  page,
  demo,
}) => {
  await resterDansLAnnee(demo);
  await demo.putSaver('12345678', {
    plans: [pee('501', [avoir('101', 1000)], { idDispositif: 'A' }), pee('503', [], { idDispositif: 'B' })],
  });
  const employeurs = page.getByRole('combobox', { name: /entreprise/ });
  await logInTo(page, '/versement');
  await page.getByRole('radio', { name: EPARGNE }).check();
  await goOn(page);
  await expect(employeurs.locator('option')).toHaveText(['Ateliers du Lac', 'Verrerie Blanc']);
  await demo.fault({ path: '/api/entreprise/503$', status: 500 });
  await page.goto('/#/dashboard');
  await page.reload();
  await page.goto('/#/versement');
  await expect(page.getByRole('alert')).toContainText("Une de vos entreprises n'a pas pu s'afficher");
  await page.getByRole('radio', { name: EPARGNE }).check();
  await demo.repair();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(page.getByRole('alert')).toHaveCount(0);
  await goOn(page);
  await expect(employeurs.locator('option')).toHaveCount(2);
});

it('of two employers, only the one whose plan lowers taxes says so', async ({ page, demo }) => {
  await demo.putSaver('12345678', {
    plans: [
      perCol('501', [avoir('107', 1000, '2100-01-01')], { idDispositif: '9102' }),
      perCol('502', [avoir('107', 1000, '2100-01-01')], { idDispositif: '9104', naturePoche: 'VVDF' }),
    ],
    entreprises: { '502': { flagVVEInternet: 'Y' } },
  });
  await logInTo(page, '/versement');
  await expect(page.getByText('Ces versements ne baissent pas vos impôts.')).toBeVisible();
  await page.getByRole('combobox', { name: /entreprise/ }).selectOption('Fonderie Morel');
  await expect(page.getByText('peut être déduit de votre revenu')).toBeVisible();
});

test('payments that are made regularly only lower taxes too; the rhythm stays, and a former employer is named', async ({
  page,
}) => {
  await logInTo(page, '/versement', '58246913');
  await page.getByRole('radio', { name: /payer moins d'impôts/ }).check();
  await goOn(page);
  await page.getByLabel('Rythme').selectOption({ label: 'Chaque trimestre' });
  await page.getByRole('link', { name: 'Voir mes montants à déclarer' }).click();
  await expect(page.getByText('Vos contrats de retraite ne sont pas comptés')).toBeVisible();
  await page.goBack();
  await expect(page.getByLabel('Rythme').locator('option:checked')).toHaveText('Chaque trimestre');

  await page.goto('/#/versement/abondement');
  await expect(page.getByText('Quand vous versez')).toHaveCount(0);
  await expect(page.getByLabel('Avec quelle entreprise ?').locator('option:checked')).toHaveText('Ateliers du Lac');
});

it('how to pay: what the last days of December miss, and the account that a new one leaves as it was', async ({
  page,
  demo,
}) => {
  const compte = (flux: 'VIR' | 'PREL') => ({
    id: flux,
    flux,
    iban: 'FR1420041010050500013M02606',
    codeBic: 'PSSTFRPP',
    statut: 'Actif',
  });
  await demo.putSaver(LUCIE, { individu: { ibanDto: [compte('VIR'), compte('PREL')] } });
  await demo.jour({ jour: `${jour().slice(0, 4)}-12-31` });
  await logInTo(page, '/versement', LUCIE);
  await verserPee(page, '100');
  const prochaine = Number(jour().slice(0, 4)) + 1;
  const avis = page.getByText(`ce que votre entreprise peut y ajouter compte dans sa limite de ${prochaine}`);
  await expect(avis).toHaveCount(3);

  await page.getByRole('radio', { name: 'Par prélèvement' }).check();
  const dialog = page.getByRole('dialog');
  const changer = async (bouton: string) => {
    await page.getByRole('button', { name: bouton }).click();
    await dialog.getByLabel('IBAN').fill('FR7630006000011234567890189');
    await dialog.getByLabel('BIC').fill('AGRIFRPP');
    await dialog.getByRole('button', { name: 'Continuer' }).click();
  };
  await changer('Changer de compte');
  await dialog.getByRole('button', { name: 'Continuer' }).click();
  await dialog.getByRole('checkbox').check();
  await dialog.getByRole('button', { name: 'Signer' }).click();
  await taperCode(page, demo);
  const reste = page.getByText('Vos retraits arrivent toujours sur FR14 •••• 2606.');
  await expect(reste).toBeVisible();
  await expectAccessible(page);
  await changer('Changer ce compte');
  await taperCode(page, demo);
  await expect(reste).toHaveCount(0);
  // The payment goes on.
  await goOn(page);
  await expect(page.getByText(/^Vous versez 100,00\s€ une seule fois, prélevés/)).toBeVisible();
  const { ibanDto } = (await saver(page)).individu;
  expect(ibanDto?.map(({ iban }) => iban)).toEqual(['FR7630006000011234567890189', 'FR7630006000011234567890189']);
});
