import { avoir } from '../demo-backend/argent/portefeuille.ts';
import { type Locator, type Page } from '@playwright/test';
import { jour, joursOuvresApres, minuit } from '../demo-backend/commun/jours.ts';
import type { Plan, Saver } from '../demo-backend/commun/saver.ts';
import { echeance } from '../demo-backend/savers/leo.ts';
import { pee, perCol } from '../demo-backend/savers/plans.ts';
import type { Operation } from '../src/app/core/operation/operation.model.ts';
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
  logInFor,
  logInTo,
  read,
  reloadAndStay,
  resterDansLAnnee,
  test,
} from './support.ts';

// These journeys walk a letter from its first page to its last, and check each screen.
test.describe.configure({ timeout: 120_000 });

const LEO = '92345678';
/** She has letters of one name from two employers, and about two funds of one plan. */
const NADIA = '58246913';
/** Her employer has many plans. */
const MARGOT = '75319864';
const getLeo = async (page: Page): Promise<Saver> => (await page.request.get(`/demo/savers/${LEO}`)).json();

/** The answers that left, oldest first. */
const reponses = async (demo: Demo) =>
  (await demo.sent<Reponse>(/bulletinOptions\/[\w-]+$|echeanceLegale/)).map(({ body }) => body);
interface Reponse {
  instructions: {
    idInstruction: string;
    idFonds: string;
    valeur: number;
    pourcentage: number;
    origineAvoirs?: string;
  }[];
  [member: string]: unknown;
}

/** Léo under an employer that pays nothing out itself and adds nothing; his letters are its own. */
async function changerEmployeur(page: Page, demo: Demo, plans: Saver['plans']) {
  const { operations = [] } = await getLeo(page);
  await demo.putSaver(LEO, {
    plans,
    operations: operations.map((operation) => ({
      ...operation,
      idEnt: '502',
      operationCollective: { ...operation.operationCollective!, idEntreprise: '502', nomEntreprise: 'Fonderie Morel' },
    })),
  });
}
const DEUX_PLANS = [
  pee('502', [avoir('101', 1000), avoir('102', 3000)], { idDispositif: 'A' }),
  perCol('502', [avoir('101', 100), avoir('102', 100), avoir('103', 100)], { idDispositif: 'B' }),
];

async function ouvrir(page: Page, adresse: string) {
  await page.goto(`/#/${adresse}?letterIsRead=true`);
  await page.getByRole('button', { name: 'Continuer' }).click();
  await expect(page).not.toHaveURL(/letterIsRead/);
}
const ligne = (page: Page, nom: string) => page.getByRole('listitem').filter({ hasText: nom });

async function confirmer(page: Page, demo: Demo) {
  await page.locator('app-effet-ordre').waitFor();
  for (const box of await page.getByRole('checkbox').all()) await box.check();
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await confirmByCode(page, demo);
}

test('a bonus in six taps and one field, then changed', async ({ page, demo }) => {
  // Nothing was added yet, as in a new year, in which the bonus may be placed.
  await demo.putSaver(LEO, { abondement: { percu: 0, restant: 1000 } });
  await logIn(page, LEO);
  await expect(page.locator('app-en-cours').getByRole('heading')).toHaveText(['À vous de choisir', 'En cours']);
  await page.getByRole('link', { name: 'Intéressement' }).click();
  await expect(page).toHaveURL(/prime\/L-INT\/lettre$/);
  await expect(page.getByText('Votre intéressement est arrivé')).toBeVisible();
  await expectReadable(page);

  let taps = 0;
  const tap = async (name: string) => {
    taps++;
    await page.getByRole('link', { name }).or(page.getByRole('button', { name })).click();
  };
  await tap('Continuer');
  await expect(page.getByText('Placement dans votre PEE, sur le fonds Monétaire')).toBeVisible();
  // The rest of a double tap on the letter's own button.
  await page.getByRole('button', { name: 'Continuer' }).dispatchEvent('click', { detail: 2 });
  await expectReadable(page);
  await expect(page).toHaveURL(/letterIsRead/);
  await tap('Continuer');
  await expect(page.locator('app-phrase-ordre')).toContainText(
    /est placé.*PEE\s: bloqué jusqu'au 1er juin \d+\.\s+PER collectif\s: bloqué jusqu'à votre retraite\./,
  );
  await page.getByLabel('Je reçois').fill('1000');
  const perdu = page.getByText(
    "Vous ne placez rien : votre entreprise n'ajoute rien. Si vous placez tout, elle ajoute jusqu'à 677,25",
  );
  await expect(perdu).toBeVisible();
  await goOn(page);
  await expect(page).toHaveURL(/recapitulatif$/);
  await expect(perdu).toBeVisible();
  await expect(page.getByText(/^Payé après le/)).toBeVisible();
  // The order does not wait for it.
  await demo.fault({ path: 'optimisationVersement', delay: 60_000 });
  await page.reload();
  await page.locator('app-effet-ordre').waitFor();
  await demo.repair();
  await expect(perdu).toBeVisible();
  await page.goBack();
  await page.getByLabel('Je reçois').fill('600');
  await expect(perdu).toHaveCount(0);
  await expect(page.getByLabel("J'épargne")).toHaveValue('400,00');
  await expect(page.getByText("À payer avec l'impôt sur vos revenus")).toContainText('environ 68,12');
  await expect(page.getByText('+ 361,20')).toBeVisible();
  await expectSaid(page, /^Vous recevez 600,00\s€, et gardez 400,00\s€ dans votre épargne\.$/);
  await expectReadable(page);
  await tap('Continuer');
  await expect(page.getByRole('heading', { level: 1 })).toHaveText(/plans/);
  await expectReadable(page);
  await tap('Continuer');
  await expect(page).toHaveURL(/supports/);
  await expect(page.getByText(/ajoute 361,20/)).toBeVisible();
  await expect(page.getByText('Réparti comme votre épargne actuelle')).toBeVisible();
  await expect(page.getByText('Cet argent est bloqué environ 5 ans.')).toBeVisible();
  await expect(page.locator('footer')).toContainText('3 sur 7');
  // On a small phone too the first fund stands above the foot.
  const taille = page.viewportSize()!;
  await page.setViewportSize({ width: 360, height: 640 });
  const [pied, premier] = [page.locator('footer'), page.getByText('Monétaire', { exact: true }).first()];
  const [haut, bas] = [await pied.boundingBox(), await premier.boundingBox()];
  expect(bas!.y + bas!.height).toBeLessThan(haut!.y);
  await page.setViewportSize(taille);
  await expectReadable(page);
  await reloadAndStay(page);
  // The employer pays by itself, also when it can't be asked once more.
  await demo.fault({ path: 'optionsPaiement', status: 500 });
  await tap('Continuer');
  await expect(page).toHaveURL(/recapitulatif$/);
  await expect(page.getByText('environ 68,12')).toBeVisible();
  await expect(page.getByText(/^Bloqué jusqu.au 1er juin/)).toBeVisible();
  await expect(page.getByText(/^Placement vers le .+ Ce que vous recevez est payé juste après/)).toBeVisible();
  await expectReadable(page);
  await tap('Envoyer');
  await page.getByLabel('Code envoyé').fill('000000');
  expect(taps).toBe(6);
  await page.getByRole('dialog').getByRole('button', { name: 'Confirmer' }).click();
  await expect(page.getByRole('dialog').getByRole('alert')).toContainText("n'est pas le bon");
  // What the employer adds was signed: it does not change because it can't be asked again.
  await demo.fault({ path: 'simulationAbondement', status: 500 });
  await confirmByCode(page, demo);

  await expect(page).toHaveURL(/synthese$/);
  await demo.repair();
  await expect(page.getByRole('link', { name: 'Y répondre' })).toBeVisible();
  await expectReadable(page);
  const [, reponse] = await reponses(demo);
  expect(reponse).toMatchObject({ reglement: { type: 'ENTPAY', montant: 600 }, securityType: 'sms' });
  expect(reponse.instructions.reduce((somme, { valeur }) => somme + Math.round(valeur * 100), 0)).toBe(40_000);

  // The letter, opened again, tells what was answered.
  await page.goto('/#/prime/L-INT');
  await expect(page.getByText("Votre choix est enregistré. Vous pouvez changer d'avis")).toBeVisible();
  await page.getByRole('link', { name: 'Voir mon choix' }).click();
  const choix = page.locator('app-effet-ordre');
  await expect(choix).toContainText('Sera placé dans « PEE »');
  await expect.poll(() => read(choix)).toContain('600,00 €');
  await expect(choix).toContainText(/Bloqué jusqu.au 1er juin/);
  await expect(page.getByText('Si vous ne répondez pas')).toHaveCount(0);
  await reloadAndStay(page);
  await expect(page.getByRole('button', { name: 'Changer mon choix' })).toBeVisible();
  // So does the home.
  await page.goto('/#/dashboard');
  await page.locator('app-ligne-suivi').filter({ hasText: "Prime d'intéressement" }).getByRole('button').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Changer mon choix' }).click();
  await page.locator('app-bo-modifier').getByRole('button', { name: 'Effacer et choisir à nouveau' }).click();
  await expect(page).toHaveURL(/L-INT\/lettre$/);
  await page.getByRole('link', { name: 'Continuer' }).click();
  await page.getByRole('button', { name: 'Continuer' }).click();
  // Who wants only other funds is paid as before.
  await expect(page.getByLabel('Je reçois')).toHaveValue('600,00');
  await page.getByLabel('Je reçois').fill('');
  await goOn(page);
  await goOn(page);
  await goOn(page);
  await confirmer(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  expect((await reponses(demo)).at(-1)!.reglement).toBeUndefined();

  await page.getByRole('link', { name: "Retour à l'accueil" }).click();
  await expect(page.getByRole('link', { name: 'Participation' })).toBeVisible();
  await expect(page.getByRole('link', { name: 'Intéressement' })).toHaveCount(0);
  await page.goBack();
  await expect(page).not.toHaveURL(/recapitulatif/);
});

it('who places a bonus in an account under opposition reads before it is sent that the money is held', async ({
  page,
  demo,
}) => {
  const retenu = page.locator('main').getByText('vous ne pouvez pas le retirer pour le moment');
  await demo.putSaver(LEO, { individu: { oppositionIndividu: 'Saisie' } });
  await logIn(page, LEO);
  await ouvrir(page, 'prime/L-INT');
  await page.getByLabel('Je reçois').fill('1000');
  await goOn(page);
  await expect(page.getByText(/^Payé après le/)).toBeVisible();
  await expect(retenu).toHaveCount(0);
  await page.goBack();
  await page.getByLabel('Je reçois').fill('600');
  while (!page.url().endsWith('recapitulatif')) await goOn(page);
  await expect(retenu).toBeVisible();
});

it('savings that fall due in an account under opposition: their payment is held, and no day is promised', async ({
  page,
  demo,
}) => {
  const retenu = /Paiement retenu\s: un créancier ou un tribunal/;
  await demo.putSaver(LEO, { individu: { oppositionIndividu: 'Saisie' } });
  await logIn(page, LEO);
  const { operations = [] }: Saver = await (await page.request.get(`/demo/savers/${LEO}`)).json();
  await page.goto('/#/amed/L-ECH');
  await expect.poll(() => read(page)).toMatch(/reste dans le fonds Obligations Europe\. Bloqué pour le moment/);
  await demo.putSaver(LEO, {
    operations: operations.map(({ operationCollective, ...une }) => ({
      ...une,
      operationCollective: operationCollective && { ...operationCollective, optionDefautEcheanceLegale: 'REMB' },
    })),
  });
  await page.reload();
  await expect.poll(() => read(page)).toMatch(/Si vous ne répondez pas Paiement retenu : un créancier ou un tribunal/);
  await demo.putSaver(LEO, { operations });
  await page.reload();
  await ouvrir(page, 'amed/L-ECH');
  await page.getByLabel('Je reçois').fill('1000');
  while (!page.url().endsWith('validation')) await goOn(page);
  await expect.poll(() => read(page)).toMatch(retenu);
  await expect(page.getByText(/Payé après|Arrive au plus tard/)).toHaveCount(0);
  await confirmer(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect.poll(() => read(page)).toMatch(retenu);
  await demo.jour({ operation: 'L-ECH', statut: 'CPTA' });
  await demo.jour({ jours: 14 });
  await logIn(page, LEO);
  await expect(page.locator('app-ligne-suivi').filter({ hasText: 'Fin de blocage' })).toContainText(retenu);
});

it('who presses on without a choice reads on the button that all of it is saved', async ({ page }) => {
  await logIn(page, LEO);
  for (const lettre of ['prime/L-INT', 'amed/L-ECH']) {
    await ouvrir(page, lettre);
    await expect(page.locator('.bouton--fort')).toHaveText('Tout épargner');
    await page.getByLabel('Je reçois').fill('1000');
    await expect(page.locator('.bouton--fort')).toHaveText('Continuer');
  }
});

it('nobody knows how a bonus is paid: no account is named, and the answer leaves as soon as it is signed', async ({
  page,
  demo,
}) => {
  await logIn(page, LEO);
  await demo.fault({ path: 'optionsPaiement', status: 500 });
  await ouvrir(page, 'prime/L-INT');
  await page.getByLabel('Je reçois').fill('1000');
  await goOn(page);
  await expect(page.getByText('pas pu vérifier comment cet argent vous sera payé')).toBeVisible();
  await expect.poll(() => read(page)).toMatch(/Vous recevez 1 000,00 €/);
  await expect.poll(() => read(page)).not.toMatch(/FR76|Payé par/);
  // Known at the last look, it changes nothing that was signed.
  await demo.repair();
  await confirmer(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  expect((await reponses(demo)).at(-1)!.reglement).toEqual({ type: 'ENTPAY', montant: 1000 });
  await expect.poll(() => read(page)).toMatch(/Payé par/);
});

it('what nobody could tell of a bonus before its answer left, the confirmation tells as it was recorded', async ({
  page,
  demo,
}) => {
  await logIn(page, LEO);
  for (const path of ['optionsPaiement', 'simulationAbondement', '/api/demandes$']) {
    await demo.fault({ path, status: 500 });
  }
  await ouvrir(page, 'prime/L-INT');
  await page.getByLabel('Je reçois').fill('600');
  while (!page.url().endsWith('recapitulatif')) await goOn(page);
  await expect.poll(() => read(page)).toMatch(/gardez 400,00 € dans votre épargne\. .*pas pu calculer/);
  await confirmer(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect
    .poll(() => read(page))
    .toMatch(
      /gardez \d+,\d\d € dans votre épargne, avec ce que votre entreprise ajoute.*Sur votre compte .*0189 600,00 €/,
    );
  await expect(page.getByText('comment cet argent vous sera payé')).toHaveCount(0);
  await expect(page.getByText('Nous ne savons pas si ce compte est déjà vérifié')).toBeVisible();
});

test("an employer's own words stand in its bonus letter alone, also when they come after the saver has left", async ({
  page,
  demo,
}) => {
  await logIn(page, LEO);
  const mots = page.waitForResponse(/LAC/);
  await demo.fault({ path: 'LAC', delay: 2_000 });
  await page.goto('/#/prime/L-INT?letterIsRead=true');
  await page.waitForRequest(/LAC/);
  await page.goto('/#/transfert-cet/L-CET?letterIsRead=true');
  await expect(page.getByText("D'où vient ce chiffre ?")).toBeVisible();
  await mots;
  await page.goto('/#/amed/L-ECH');
  await expect(page.getByText("D'où vient ce chiffre ?")).toBeVisible();
  await page.goto('/#/prime/L-INT?letterIsRead=true');
  await expect(page.getByText("D'où vient votre prime ?")).toBeVisible();
  await page.goto('/#/transfert-cet/L-CET?letterIsRead=true');
  await expect(page.getByText("D'où vient ce chiffre ?")).toBeVisible();
});

it('a bonus is split as today, but for the funds that do not take so little: these are named', async ({
  page,
  demo,
}) => {
  const { plans } = await getLeo(page);
  await demo.putSaver(LEO, { plans: plans.map((plan) => ({ ...plan, seuilSouscriptionParFonds: 50 })) });
  await logIn(page, LEO);
  await ouvrir(page, 'prime/L-INT');
  await page.getByLabel("J'épargne").fill('110');
  await goOn(page);
  await goOn(page);
  for (const fonds of ['Monétaire', 'Obligations Europe']) {
    await expect(page.getByText(`Rien ne peut aller dans ${fonds}\u00a0: sa part serait trop petite.`)).toBeVisible();
  }
  await expect(page.getByLabel('Actions Monde')).toHaveValue('110,00');
  await goOn(page);
  await expect(page).toHaveURL(/recapitulatif$/);
});

it('what an employer adds to a bonus is heard with it, not with what is paid out', async ({ page, demo }) => {
  await logIn(page, LEO);
  await ouvrir(page, 'prime/L-INT');
  await page.getByLabel("J'épargne").fill('600');
  await goOn(page);
  await goOn(page);
  await goOn(page);
  await confirmer(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await page.goto('/#/operations');
  const nom = /^Prime d'intéressement 1\s000,00\s€ \+ [\d,]+\s€ de votre entreprise .*Paiement de 400,00/;
  await expect(page.getByRole('button', { name: nom })).toBeVisible();
});

it('while the money of a plan changes funds, what is left there is no example', async ({ page, demo }) => {
  await resterDansLAnnee(demo);
  const { operations = [] } = await getLeo(page);
  const ligne = (indicateurArbitrage: 'Source' | 'Cible', idFonds: string, changes = {}) => ({
    ...{ idInstruction: idFonds, type: 'ARB', statut: 'VALIDE' as const, indicateurArbitrage, ...changes },
    ...{ idDispositif: '8201', typeDispositif: 'PEE', idFonds, montantNet: 500, nombreDeParts: 5 },
  });
  const arbitrer = (vendu: string) =>
    ({
      ...{ idOpeInd: 'L-ARB', idEnt: '501', type: 'ARB', codeLibelleComm: 'ARB', statut: 'VALIDE' },
      instructions: [ligne('Source', vendu, { dateVlReel: '2027-03-08T00:00:00.000+0100' }), ligne('Cible', '104')],
    }) as Operation;
  const commeAvoirs = page.getByRole('button', { name: 'Répartir comme mon épargne actuelle' });
  for (const [enCours, proposition] of [
    [[], 'Réparti comme votre épargne'],
    [[arbitrer('102')], "Placé d'abord dans «\u00a0Monétaire\u00a0»"],
    // It is being left: the saver says where else it goes.
    [[arbitrer('101')], "Tout n'est pas encore réparti."],
  ] as const) {
    await demo.putSaver(LEO, { operations: [...operations, ...enCours] });
    await logIn(page, LEO);
    await ouvrir(page, 'prime/L-INT');
    await page.getByLabel("J'épargne").fill('400');
    await goOn(page);
    await goOn(page);
    await expect(page.getByText(proposition)).toBeVisible();
    await page.getByLabel('Monétaire').fill('1');
    await expect(commeAvoirs).toHaveCount(enCours.length ? 0 : 1);

    await page.goto('/#/versement');
    await page.getByRole('radio').first().check();
    await goOn(page);
    await page.getByRole('textbox').first().fill('500');
    await goOn(page);
    await expect(page.getByRole('heading', { level: 1 })).toHaveText('Dans quels fonds ?');
    await expect(commeAvoirs).toHaveCount(enCours.length ? 0 : 1);
  }
});

it('what is under way is told late: the split that stands there stays, and that of today can be had', async ({
  page,
}) => {
  let repondre!: () => void;
  const reponse = new Promise<void>((resolve) => (repondre = resolve));
  await page.route('**/api/individu/operations?*', async (route) => {
    await reponse;
    await route.continue();
  });
  await logIn(page, LEO);
  await ouvrir(page, 'prime/L-INT');
  await page.getByLabel("J'épargne").fill('400');
  await goOn(page);
  await goOn(page);
  await expect(page.getByLabel('Monétaire')).toHaveValue('400,00');
  repondre();
  const commeAvoirs = page.getByRole('button', { name: 'Répartir comme mon épargne actuelle' });
  await expect(commeAvoirs).toBeVisible();
  await expect(page.getByLabel('Monétaire')).toHaveValue('400,00');
  await commeAvoirs.click();
  await expect(page.getByLabel('Monétaire')).toHaveValue('145,45');
});

test('a bonus over two plans; a change of mind leaves nothing behind; its answer is lost', async ({ page, demo }) => {
  await changerEmployeur(page, demo, DEUX_PLANS);
  await logIn(page, LEO);
  await ouvrir(page, 'prime/L-INT');
  await page.getByLabel("J'épargne").fill('400');
  await goOn(page);
  await page.getByLabel('PEE').fill('300');
  await page.getByLabel('PER collectif').fill('200');
  await expect(page.getByLabel('PER collectif')).toHaveValue('100,00');
  await goOn(page);
  await expect(page.getByLabel('Monétaire')).toHaveValue('75,00');
  await expect(page.getByLabel('Obligations Europe')).toHaveValue('225,00');
  await goOn(page);
  await page.getByRole('button', { name: 'Pourcentage' }).click();
  for (const [nom, part] of [
    ['Monétaire', '33,34'],
    ['Obligations Europe', '33,33'],
    ['Solidaire Équilibre', '33,33'],
  ]) {
    await expect(page.getByLabel(nom)).toHaveValue(part);
  }
  await goOn(page);
  await expect(page.getByText('FR76')).toBeVisible();
  await expect.poll(() => read(page)).toContain('Sera placé dans « PER collectif »');

  // Back to the plans: all goes to one of them.
  for (const etape of [/supports/, /supports/, /dispositifs$/]) {
    const adresse = page.url();
    await page.getByRole('link', { name: 'Retour' }).click();
    await expect(page).not.toHaveURL(adresse);
    await expect(page).toHaveURL(etape);
  }
  await page.getByLabel('PER collectif').fill('');
  await page.getByLabel('PEE').fill('400');
  await goOn(page);
  await expect(page.getByLabel('Obligations Europe')).toHaveValue('300,00');
  await goOn(page);
  await expect(page).toHaveURL(/recapitulatif$/);
  await expect(page.getByText('PER collectif')).toHaveCount(0);
  // The browser's history still leads to the funds of the other.
  for (const etape of [/supports/, /dispositifs$/, /supports/, /recapitulatif$/]) {
    await page.goBack();
    await expect(page).toHaveURL(etape);
  }
  await expect(page.getByText('Placé dans « PEE »')).toBeVisible();

  // The network goes with the answer: the letter may still wait, and can be looked at again.
  let isPerdu = false;
  await page.route(/L-INT$/, (route) => {
    isPerdu ||= route.request().method() === 'POST';
    return isPerdu ? route.abort() : route.fallback();
  });
  await confirmer(page, demo);
  await expect(page.getByRole('alert')).toContainText("attend peut-être encore votre choix jusqu'au");
  await expect(page.getByText('Appelez-nous avant')).toHaveCount(0);
  const verifier = page.getByRole('button', { name: 'Vérifier encore' });
  await expect(verifier).toBeEnabled();
  await expectReadable(page);
  await page.unroute(/L-INT$/);
  await verifier.click();
  await expect(page.getByText("nous l'attendons jusqu'au")).toBeVisible();

  await demo.fault({ path: 'bulletinOptions/L-INT', cut: 'after' });
  await confirmer(page, demo);
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Votre choix est enregistré');
  await expect(page.getByText('L-INT')).toBeVisible();
  await page.reload();
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Votre choix est enregistré');
  // The browser may repeat the call that was cut, with the same proof.
  expect(new Set((await reponses(demo)).map(({ codeVerify }) => codeVerify)).size).toBe(1);
  expect((await reponses(demo))[0]).toMatchObject({ reglement: { type: 'VIROUT', montant: 600 } });

  // Another letter starts without these answers.
  await ouvrir(page, 'prime/L-RSP');
  await expect(page.getByLabel('Je reçois')).toHaveValue('');
  await page.getByLabel('Je reçois').fill('500');
  await expect(page.getByLabel("J'épargne")).toHaveValue('300,00');
  await page.goto('/#/prime/L-RSP/recapitulatif');
  await expect(page).toHaveURL(/L-RSP\/lettre$/);
});

test('on a wide screen the buttons follow a short page, in its column, and make way for a message', async ({
  page,
  demo,
}) => {
  await page.setViewportSize({ width: 1366, height: 768 });
  await logInTo(page, '/prime/L-INT?letterIsRead=true', LEO);
  const suite = page.getByRole('button', { name: 'Continuer' });
  const getBords = async (lieu: Locator) => {
    const { x, y, width, height } = (await lieu.boundingBox())!;
    return { droite: x + width, haut: y, bas: y + height };
  };
  const [carte, aide] = [page.locator('main .carte'), page.getByText("Besoin d'aide")];
  expect((await getBords(suite)).droite).toBeCloseTo((await getBords(carte)).droite, 0);
  expect((await getBords(suite)).haut - (await getBords(aide)).bas).toBeLessThan(80);
  await page.getByText("D'où vient votre prime").click();
  await demo.fault({ path: 'document', status: 500 });
  await page.getByRole('button', { name: "Télécharger l'avis" }).click();
  const message = page.locator('mat-snack-bar-container');
  await expect(message).toBeVisible();
  expect((await getBords(suite)).bas).toBeLessThan((await getBords(message)).haut);
});

test.describe('with a finger', () => {
  test.use({ hasTouch: true, isMobile: true });

  test('days that are added at once have the focus, without a keyboard', async ({ page }) => {
    await logIn(page, LEO);
    await ouvrir(page, 'transfert-cet/L-CET');
    await page.getByLabel('Je place').fill('4');
    await page.getByRole('button', { name: 'Tout ajouter' }).click();
    const ajoutes = page.getByRole('slider', { name: 'Ou faites glisser : Jours ajoutés par votre entreprise' });
    await expect(ajoutes).toBeFocused();
    await expect(ajoutes).toHaveAttribute('aria-valuetext', '2');
  });
});

test('days over two plans, with those that the employer adds', async ({ page, demo }) => {
  const plans = [
    perCol('502', [avoir('101', 600), avoir('102', 400)], { idDispositif: 'A', codeDispositifMetier: 'PA' }),
    perCol('502', [], { idDispositif: 'B', codeDispositifMetier: 'PB', libelleDispositifMetier: 'PER Avenir' }),
  ];
  await changerEmployeur(page, demo, plans);
  await logIn(page, LEO);
  await ouvrir(page, 'transfert-cet/L-CET');
  await expect(page.locator('app-phrase-ordre')).toContainText("Bloqué jusqu'à votre retraite.");
  const auPlus = page.getByText(/^Au plus 10\sjours$/);
  await page.getByLabel('Je garde').fill('11');
  await expect(auPlus).toBeVisible();
  // All of them are kept again, and nobody asked for more.
  await page.getByLabel('Je place').fill('4');
  await page.getByLabel('Je place').fill('');
  await expect(page.getByLabel('Je garde')).toHaveValue('10');
  await expect(auPlus).toHaveCount(0);
  await page.getByLabel('Je place').fill('4');
  await page.getByRole('button', { name: 'Tout ajouter' }).click();
  await expect(page.getByText('Jours placés')).toContainText('6, soit');
  // Other days: those that the employer adds are chosen anew.
  await page.getByLabel('Je garde').fill('5');
  await expect(page.getByLabel('Je place')).toHaveValue('5');
  await expect(page.getByRole('textbox', { name: 'Jours ajoutés' })).toHaveValue('');
  await expect(page.getByText("Votre entreprise en ajoute jusqu'à")).toBeVisible();
  await expectReadable(page);
  await page.locator('footer').getByRole('button', { name: 'Ajouter les jours de mon entreprise (2)' }).click();
  await expect.poll(() => read(page.getByText('Jours placés'))).toContain('7, soit 1 260,00');
  await expectReadable(page);
  await goOn(page);
  await page.getByLabel('PER collectif').fill('4');
  await page.getByLabel('PER Avenir').fill('5');
  await expect(page.getByLabel('PER Avenir')).toHaveValue('3');
  await expect(page.getByText(/^Au plus 3\sjours$/)).toBeVisible();
  await expectReadable(page);
  await goOn(page);
  await page.getByRole('button', { name: 'Pourcentage' }).click();
  await expect(page.getByLabel('Monétaire')).toHaveValue('60,00');
  await goOn(page);
  await reloadAndStay(page);
  // Nothing is held in this one.
  await page.getByLabel('Monétaire').fill('540');
  await goOn(page);
  await expect(page.getByText('loi PACTE')).toHaveCount(2);
  await expect(page.getByText("Si vous l'êtes, appelez-nous")).toBeVisible();
  await expectReadable(page);
  await confirmer(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  const [reponse] = await reponses(demo);
  expect(reponse).toMatchObject({ valType: 'pourcentage', nombreJours: 5, nombreJoursAbd: 2 });
  expect(reponse.instructions.map(({ valeur, origineAvoirs }) => [valeur, origineAvoirs])).toEqual([
    [34.28, undefined],
    [22.86, undefined],
    [42.86, undefined],
    [34.28, 'ABD'],
    [22.86, 'ABD'],
    [42.86, 'ABD'],
  ]);

  await page.getByRole('button', { name: 'Changer mon choix' }).click();
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /choix|Effacer/ })
    .click();
  await page.getByRole('link', { name: 'Continuer' }).click();
  const sansChoix = page.getByText("Aucun choix n'est enregistré");
  await expect(sansChoix).toBeVisible();
  await page.getByRole('button', { name: 'Continuer' }).click();
  await page.getByRole('button', { name: 'Abandonner' }).click();
  await expect(page.getByRole('dialog').and(page.locator(':has-text("Vos jours restent où ils sont")'))).toBeVisible();
  await expect(sansChoix).toBeVisible();
  await page.getByRole('button', { name: 'Continuer ma saisie' }).click();
  await page.getByLabel('Je place').fill('10');
  await page.getByRole('button', { name: 'Tout ajouter' }).click();
  await goOn(page);
  await page.getByLabel('PER collectif').fill('11');
  await expect(page.getByText('10 jours au plus sans impôt')).toBeVisible();
  await page.getByRole('link', { name: 'Retour' }).click();
  await page.getByLabel('Je place').fill('1,5');
  await goOn(page);
  // As the days before were shared out: what stands there gives way.
  await page.getByLabel('PER Avenir').fill('1,5');
  await goOn(page);
  await page.getByLabel('Monétaire').fill('');
  await ligne(page, 'Obligations Europe').getByRole('button', { name: 'Tout ici' }).click();
  await goOn(page);
  const nonDemandes = 'que vous ne demandez pas : 2, soit 360,00 €';
  await expect.poll(() => read(page)).toContain(nonDemandes);
  await expect(page.getByRole('link', { name: 'Revenir à ce choix' })).toHaveAttribute('href', /L-CET\/choix$/);
  await expectReadable(page);
  await confirmer(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect.poll(() => read(page)).toContain(nonDemandes);
  expect((await reponses(demo)).at(-1)).toMatchObject({
    valType: 'montant',
    nombreJours: 1.5,
    instructions: [{ idDispositif: 'B', idFonds: '102', valeur: 270 }],
  });
});

it('days beyond those that go untaxed: the tax on them is told with the choice, before it is signed, and after', async ({
  page,
  demo,
}) => {
  await changerEmployeur(page, demo, [perCol('502', [avoir('101', 600)], { idDispositif: 'A' })]);
  await logIn(page, LEO);
  await ouvrir(page, 'transfert-cet/L-CET');
  await page.getByLabel('Je place').fill('10');
  await page.getByRole('button', { name: 'Tout ajouter' }).click();
  const impot = "À payer avec l'impôt sur vos revenus : environ 39,60 €, si votre taux est de 11 %";
  await expect.poll(() => read(page)).toContain(impot);
  await expectReadable(page);
  while (!page.url().endsWith('recapitulatif')) await goOn(page);
  await expect.poll(() => read(page)).toContain(impot);
  await expectReadable(page);
  await confirmer(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect.poll(() => read(page)).toContain(impot);
});

it('of days with a quarter among them, a round number can be placed, or kept', async ({ page, demo }) => {
  const { operations = [] } = await getLeo(page);
  const jours = (lettre: Operation) =>
    lettre.idOpeInd === 'L-CET' ? { ...lettre, cetNbJoursTransferables: 7.25 } : lettre;
  await demo.putSaver(LEO, { operations: operations.map(jours) });
  await logIn(page, LEO);
  await ouvrir(page, 'transfert-cet/L-CET');
  const refus = page.getByText('Les jours se comptent par demi-journée.');
  for (const [champ, jours, isRefuse] of [
    ['Je place', '5', false],
    ['Je place', '5,1', true],
    ['Je garde', '2,2', true],
    ['Je garde', '2', false],
  ] as const) {
    await page.getByLabel(champ).fill(jours);
    await expect(refus).toHaveCount(isRefuse ? 1 : 0);
  }
  await expect(page.getByLabel('Je place')).toHaveValue('5,25');
  await goOn(page);
  await goOn(page);
  await confirmer(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  expect(await reponses(demo)).toMatchObject([{ nombreJours: 5.25 }]);
});

it('days that the employer alone gives can be placed', async ({ page, demo }) => {
  const { operations = [] } = await getLeo(page);
  await demo.putSaver(LEO, { operations: operations.map((lettre) => ({ ...lettre, cetNbJoursTransferables: 0 })) });
  await logIn(page, LEO);
  await expect(page.locator('app-ligne-suivi').filter({ hasText: 'Jours à placer' })).toContainText('2 jours');
  await ouvrir(page, 'transfert-cet/L-CET');
  await expect(page.locator('app-phrase-ordre')).toContainText('Vous pouvez en placer 2.');
  await expect(page.getByLabel('Je place')).toHaveCount(0);
  await page.getByRole('button', { name: 'Tout ajouter' }).click();
  await goOn(page);
  await goOn(page);
  await confirmer(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  expect(await reponses(demo)).toMatchObject([{ nombreJours: 0, nombreJoursAbd: 2 }]);
});

it('a letter without any days asks for nothing, on the home neither', async ({ page, demo }) => {
  const { operations = [] } = await getLeo(page);
  const sansJours = { cetNbJoursTransferables: 0, cetNbJoursTransferablesAbd: 0 };
  await demo.putSaver(LEO, { operations: operations.map((lettre) => ({ ...lettre, ...sansJours })) });
  await logIn(page, LEO);
  await expect(page.locator('app-ligne-suivi').filter({ hasText: "Prime d'intéressement" })).toHaveCount(1);
  await expect(page.getByText('Jours à placer')).toHaveCount(0);
  await page.goto('/#/transfert-cet/L-CET?letterIsRead=true');
  await expect(page.getByText('Jours de votre compte épargne-temps que vous pouvez placer')).toBeVisible();
  await expect(page.getByText(/À décider|Si vous ne répondez pas/)).toHaveCount(0);
});

it('days that no plan takes are not offered, and nothing is asked', async ({ page, demo }) => {
  const { plans } = await getLeo(page);
  await demo.putSaver(LEO, { plans: plans.map((plan) => ({ ...plan, idEntreprise: '502' })) });
  await logIn(page, LEO);
  await page.goto('/#/transfert-cet/L-CET?letterIsRead=true');
  await expect(page.getByText("n'ouvre aucun plan à cet argent")).toBeVisible();
  await expect.poll(() => read(page)).toMatch(/10 jours Jours de votre compte épargne-temps Votre entreprise/);
  await expect.poll(() => read(page)).toMatch(/Ce qui s'applique Vos jours restent où ils sont\./);
  await expect(page.getByText(/À décider|Si vous ne répondez pas|Aucun choix/)).toHaveCount(0);
  await expect(page.getByRole('button', { name: 'Continuer' })).toHaveCount(0);
});

it('days that have no price yet are confirmed as they were signed', async ({ page, demo }) => {
  const { operations = [] } = await getLeo(page);
  const sansTaux = operations.map((operation) => ({ ...operation, cetTauxJournalier: undefined }));
  await demo.putSaver(LEO, { operations: sansTaux });
  await logIn(page, LEO);
  await ouvrir(page, 'transfert-cet/L-CET');
  await page.getByLabel('Je place').fill('5');
  await goOn(page);
  await goOn(page);
  const effet = () => read(page.locator('app-effet-ordre .lignes').first());
  await expect.poll(effet).toMatch(/5 jours.*Bloqué jusqu'à votre retraite/);
  const signe = await effet();
  await confirmer(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Votre choix est enregistré');
  await expect.poll(effet).toBe(signe);
  // Also once the record is read.
  await expect.poll(async () => (await demo.requests(/\/api\/operation\/L-CET$/)).length).toBeGreaterThan(0);
  await expect.poll(effet).toBe(signe);
});

it('an advisor answers for money that falls due: paid out, kept, locked again and moved; then changes it', async ({
  page,
  demo,
}) => {
  await logInFor(page, LEO);
  await page.getByRole('link', { name: 'Fin de blocage' }).click();
  const plusTot = page.getByText('Pour recevoir cet argent plus tôt, utilisez');
  await expect(plusTot).toBeVisible();
  await expect(page.getByRole('link', { name: 'Retirer' })).toHaveAttribute('href', /rachat$/);
  await expectReadable(page);
  await page.getByRole('button', { name: 'Continuer' }).click();
  await page.getByLabel('Je reçois').fill('250');
  await expect(plusTot).toBeVisible();
  await expectReadable(page);
  await goOn(page);
  await page.getByLabel(/Laisser/).fill('350');
  await page.getByLabel(/Bloquer/).fill('100');
  await page.getByLabel(/Placer/).fill('400');
  await expect(page.getByLabel(/Placer/)).toHaveValue('300,00');
  await expect(page.getByText('300,00 € disponibles')).toBeVisible();
  await expectReadable(page);
  await goOn(page);
  for (const nom of ['Monétaire', 'Obligations Europe', 'Actions Monde']) await page.getByLabel(nom).fill('');
  for (const [nom, montant] of [
    ['Monétaire', '33,34'],
    ['Obligations Europe', '33,33'],
    ['Actions Monde', '33,33'],
  ]) {
    await page.getByLabel(nom).fill(montant);
  }
  await goOn(page);
  await expect(page.getByText('Gestion pilotée : Équilibré')).toBeVisible();
  await reloadAndStay(page);
  await goOn(page);
  await expect(page).toHaveURL(/validation$/);
  await expectReadable(page);
  await confirmer(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  const [reponse] = await reponses(demo);
  expect(reponse.instructions.map(({ pourcentage }) => pourcentage)).toEqual([3.34, 3.33, 3.33, 30, 25]);
  expect(reponse.pourcentageDefaut).toBe(35);
  // The piloted plan stands for its funds, which change by themselves.
  const effet = page.locator('app-effet-ordre');
  await expect(effet).toContainText('Équilibré');
  await expect(effet).not.toContainText('Sérénité');
  await page.goto('/#/amed/L-ECH');
  await expect(ligne(page, 'Obligations Europe').last()).toBeVisible();
  await expect.poll(() => read(page)).toMatch(/Reste dans « PEE » 350,00 €/);
  await expectReadable(page);

  await page.goto('/#/operations');
  await page.getByRole('button', { name: /choix/ }).first().click();
  await expect(page.getByRole('dialog')).toContainText('Disponible à tout moment');
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /choix|Effacer/ })
    .click();
  await expect(page).toHaveURL(/amed\/L-ECH/);
  await page.getByRole('button', { name: 'Continuer' }).click();
  await page.getByLabel('Je reçois').fill('5000');
  await expect(page.getByLabel('Je reçois')).toHaveValue(/^1\s000,00$/);
  await goOn(page);
  await expect(page).toHaveURL(/validation$/);
  await confirmer(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  expect((await reponses(demo)).at(-1)).toMatchObject({ instructions: [{ pourcentage: 100 }], pourcentageDefaut: 0 });
  // It can't be withdrawn beside that.
  await page.goto('/#/rachat');
  await page.getByRole('button', { name: /Pourquoi ne puis-je pas retirer 1.000,00/ }).click();
  await expect(page.getByRole('dialog')).toContainText(
    /Demandé par votre réponse au courrier «\sFin de blocage\s»\.\s+Vous pouvez changer d'avis jusqu'au \d/,
  );
});

it('money that falls due can be paid out without the list of plans; what is kept waits for it', async ({
  page,
  demo,
}) => {
  await demo.fault({ path: String.raw`/entreprise/\d+/dispositifs`, status: 500 });
  await logIn(page, LEO);
  await ouvrir(page, 'amed/L-ECH');
  await page.getByLabel('Je reçois').fill('100');
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  await page.getByLabel('Je reçois').fill('1000');
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeEnabled();
  await page.getByLabel('Je reçois').fill('100');
  await demo.repair();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(page.getByRole('button', { name: 'Réessayer' })).toBeHidden();
  await expect(page.getByLabel('Je reçois')).toHaveValue('100,00');
  await goOn(page);
  await expect(page.getByLabel('Laisser dans votre PEE')).toBeVisible();
});

it('money that falls due, and can stay in one plan alone, begins nothing anew without the list of plans', async ({
  page,
  demo,
}) => {
  const { plans, operations = [] } = await getLeo(page);
  const lettre = echeance('L-ECH', plans[0].avoirs[0], { plan: plans[0] }, 'REMB');
  await demo.putSaver(LEO, { operations: [...operations.filter(({ idOpeInd }) => idOpeInd !== 'L-ECH'), lettre] });
  await logInTo(page, '/amed/L-ECH', LEO);
  await page.getByRole('button', { name: 'Continuer' }).click();
  await expect(page).toHaveURL(/souhait$/);
  await demo.fault({ path: String.raw`/entreprise/\d+/dispositifs`, status: 500 });
  await page.reload();
  await page.getByLabel('Je reçois').fill('1000');
  await expect(page).toHaveURL(/souhait$/);
});

it('who is paid all that falls due is told that nothing is left to the regular withdrawals', async ({ page, demo }) => {
  const { plans } = await getLeo(page);
  // Only what falls due is available.
  const seules = plans.map((plan) => ({ ...plan, avoirs: plan.avoirs.filter(({ idFonds }) => idFonds !== '101') }));
  await demo.putSaver(LEO, { plans: seules });
  await logInTo(page, '/amed/L-ECH', LEO);
  await page.getByRole('button', { name: 'Continuer' }).click();
  await page.getByLabel('Je reçois').fill('5000');
  await goOn(page);
  await expect(page).toHaveURL(/validation$/);
  await expect(page.getByText("Vos retraits réguliers s'arrêteront")).toBeVisible();
});

it('what is locked again for five years is there for regular withdrawals that go on longer', async ({ page, demo }) => {
  const { plans, rachatsProgrammes = [] } = await getLeo(page);
  await demo.putSaver(LEO, {
    plans: plans.map((plan) => ({ ...plan, avoirs: plan.avoirs.filter(({ idFonds }) => idFonds !== '101') })),
    rachatsProgrammes: rachatsProgrammes.map((un) => ({ ...un, montant: 10, nombreOccurrencesDemande: undefined })),
    versementsProgrammes: [],
  });
  await logInTo(page, '/amed/L-ECH', LEO);
  await page.getByRole('button', { name: 'Continuer' }).click();
  await page.getByLabel('Je reçois').fill('0');
  await goOn(page);
  await page.getByLabel(/Bloquer à nouveau/).fill('300');
  await goOn(page);
  await page.getByRole('textbox', { name: 'Obligations Europe' }).fill('300');
  await goOn(page);
  await expect(page).toHaveURL(/validation$/);
  await expect(page.getByText('300,00').first()).toBeVisible();
  await expect(page.getByText(/retraits réguliers/)).toHaveCount(0);
});

it('money that falls due leaves a guaranteed fund: that is said with the funds, and before it is signed', async ({
  page,
  demo,
}) => {
  const { plans, operations = [] } = await getLeo(page);
  const garanti = avoir('109', 3000);
  const [plan, cible] = [{ ...plans[0], avoirs: [garanti, ...plans[0].avoirs.slice(1)] }, plans[1]];
  const lettre = echeance('L-ECH', garanti, { plan, cible }, 'MAINT_DISPO');
  const autres = operations.filter(({ idOpeInd }) => idOpeInd !== lettre.idOpeInd);
  await demo.putSaver(LEO, { plans: [plan, cible], operations: [...autres, lettre] });
  await logIn(page, LEO);
  await ouvrir(page, 'amed/L-ECH');
  await page.getByLabel('Je reçois').fill('0');
  await goOn(page);
  await page.getByLabel(/Bloquer à nouveau/).fill('1000');
  await goOn(page);
  const perdue = page.getByText("Moins d'argent sera garanti");
  const risque = page.getByText('Risque de cet argent');
  await expect(page.getByText("Tout n'est pas encore réparti")).toBeVisible();
  await expect(risque).toHaveCount(0);
  await page.getByRole('textbox', { name: 'Obligations Europe' }).fill('1000');
  await expect(risque).toBeVisible();
  await expect(perdue).toBeVisible();
  await goOn(page);
  await expect(page).toHaveURL(/validation$/);
  await expect(perdue).toBeVisible();
});

for (const { nom, horizon, grilles } of [
  { nom: 'is told again', horizon: '2100-09-01' },
  { nom: 'whose target date has passed stays', horizon: '2020-09-01' },
  { nom: 'that is offered no more stays', horizon: '2100-09-01', grilles: [{ profilDeRisque: 'Prudent' }] },
  { nom: 'stays where there is none to choose', horizon: '2100-09-01', grilles: [] },
]) {
  it(`money that falls due goes into a piloted plan: its profile ${nom}`, async ({ page, demo }) => {
    const { plans } = await getLeo(page);
    const dateHorizonPlacement = `${horizon}T00:00:00.000+0100`;
    await demo.putSaver(LEO, {
      plans: plans.map(({ profilePilotageDto: profil, ...plan }) => ({
        ...plan,
        ...(grilles && { grillesPilotageDto: grilles }),
        profilePilotageDto: profil && { ...profil, dateHorizonPlacement },
      })),
    });
    await logIn(page, LEO);
    await ouvrir(page, 'amed/L-ECH');
    await page.getByLabel('Je reçois').fill('0');
    await goOn(page);
    await page.getByLabel(/Placer/).fill('1000');
    await goOn(page);
    await expect(page.getByText('Gestion pilotée : Équilibré')).toBeVisible();
    await goOn(page);
    await expect(page).toHaveURL(/validation$/);
    // What he holds of its funds, as on the other pages.
    await page.getByRole('button', { name: 'Voir ce fonds' }).first().click();
    await expect.poll(() => read(page.getByRole('dialog'))).toMatch(/Nombre de parts [1-9]/);
    const envoye = { profil: 'Équilibré', horizon: `09/${horizon.slice(0, 4)}` };
    expect((await demo.sent(/optionsPilotage/)).map(({ body }) => body)).toEqual([envoye]);
  });
}

const AVRIL = avoir('101', 10, `${new Date().getUTCFullYear() + 1}-04-30`);
for (const [cas, changes, duree] of [
  ['in years, where the plan frees money on several days of the year', { avoirs: [AVRIL] }, 'environ 5 ans'],
  ['as five years, where the plan tells none', { dureeBlocage: undefined }, 'environ 5 ans'],
  ['without any, where the rules of the plan alone tell', { typeDispositif: 'CET' }, 'selon les règles du plan'],
] as const) {
  it(`savings that are locked again: that is told ${cas}`, async ({ page, demo }) => {
    const [plan, ...autres] = (await getLeo(page)).plans;
    const avoirs = [...plan.avoirs, ...('avoirs' in changes ? changes.avoirs : [])];
    await demo.putSaver(LEO, { plans: [{ ...plan, ...changes, avoirs }, ...autres] });
    await logIn(page, LEO);
    await ouvrir(page, 'amed/L-ECH');
    await page.getByLabel('Je reçois').fill('0');
    await goOn(page);
    await page.getByLabel(/Bloquer à nouveau/).fill('1000');
    const perte = `1 000,00 € disponibles aujourd'hui seront bloqués ${duree}.`;
    await expect.poll(() => read(page)).toContain(perte);
    while (!page.url().endsWith('validation')) await goOn(page);
    await expect.poll(() => read(page)).toContain(perte);
    await expect.poll(() => read(page)).toContain(`Sera placé dans « PEE » Bloqué ${duree}`);
    await expect(page.getByRole('checkbox', { name: /bloqué/ })).toBeVisible();
  });
}

it('where a bonus goes without an answer can be asked again', async ({ page, demo }) => {
  await logInTo(page, '/prime/L-INT', LEO);
  const suite = page.getByRole('link', { name: 'Continuer' });
  await suite.waitFor();
  await demo.fault({ path: 'entreprise/501/dispositifs', status: 500 });
  await suite.click();
  await expect(page.getByRole('alert')).toContainText("Nous n'avons pas pu vérifier où ira cet argent");
  await demo.repair();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(page.locator('app-sans-choix')).toContainText('Placement dans votre PEE');
});

it('a bonus that no plan takes is paid out; what must be placed of another is asked about by phone', async ({
  page,
  demo,
}) => {
  await logIn(page, LEO);
  await demo.fault({ path: '/api/entreprise/\\w+/dispositifs', status: 200, body: { dispositifs: [] } });
  await page.goto('/#/prime/L-RSP?letterIsRead=true');
  await expect(page.getByText('Appelez-nous pour en savoir plus')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Continuer' })).toHaveCount(0);
  await expectReadable(page);
  await ouvrir(page, 'prime/L-INT');
  await expect(page).toHaveURL(/recapitulatif$/);
  await confirmer(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  const [reponse] = await reponses(demo);
  expect(reponse).toMatchObject({ reglement: { montant: 1000 }, instructions: [] });
});

it('a bonus goes to the blocked account and to retirement only where its employer is known to allow it', async ({
  page,
  demo,
}) => {
  const [compte, retraite] = DEUX_PLANS;
  await changerEmployeur(page, demo, [{ ...compte, typeDispositif: 'RSP' }, retraite]);
  await demo.fault({ path: 'entreprise/502$', status: 500 });
  await logIn(page, LEO);
  await ouvrir(page, 'prime/L-INT');
  await goOn(page);
  await page.getByLabel('PER collectif').fill('400');
  const inconnu = page.locator('footer').getByText("Une information n'a pas pu se charger");
  await expect(inconnu).toBeVisible();
  await demo.repair();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(inconnu).toHaveCount(0);
  await goOn(page);
  while (!page.url().includes('recapitulatif')) await goOn(page);
  await expect(page.locator('footer')).toContainText('Cochez');
  await demo.putSaver(LEO, { entreprises: { '502': { habilitationEntreprise: { flagExclusiviteCcbPerco: true } } } });
  await page.reload();
  await expect(page.locator('footer')).toContainText('Choisissez entre le compte bloqué et la retraite');
});

it('many plans: each fund has its rule, each kind of plan its notice, and a closed plan counts', async ({
  page,
  demo,
}) => {
  await logIn(page, MARGOT);
  await ouvrir(page, 'prime/M-INT');
  await goOn(page);
  await expect(page.getByRole('listitem').locator('label strong')).toHaveText(['PEE', 'PEE Groupe', 'PER collectif']);
  // Either savings plan earns as much: only where the choice earns less is there another to propose.
  const proposition = page.getByRole('button', { name: 'Répartir ainsi' });
  await page.getByLabel('PER collectif').fill('1400');
  await page.locator('#montant-PEE501').fill('100');
  await expect(proposition).toBeVisible();
  await page.getByLabel('PER collectif').fill('');
  await page.locator('#montant-PEE501').fill('1500');
  await expect(proposition).toHaveCount(0);
  await page.locator('#montant-PEE501').fill('100');
  await page.getByLabel('PER collectif').fill('1400');
  await expect(proposition).toBeVisible();
  const pied = page.locator('footer');
  // All of next year's top-up, where the bonus is placed then.
  const ailleurs = /Dans un autre plan, votre entreprise ajouterait jusqu'à (577,92|903,00) €/;
  await expect.poll(() => read(pied)).toMatch(ailleurs);
  await goOn(page);
  await expect.poll(() => read(pied)).toContain('ajoute 90,30 € à votre prime : 1 590,30 € arrivent');
  // No fund changes that.
  await expect(pied).not.toContainText("jusqu'à");
  await expectReadable(page);
  for (const [fonds, plan] of [
    ['Gestion pilotée : Prudent', '7502'],
    ['Actions Monde', '7503'],
  ]) {
    await page.getByRole('button', { name: new RegExp(`Voir ce que.*${fonds}`) }).click();
    await expect(page.getByRole('dialog')).toContainText("l'entreprise ajoute");
    await page.getByRole('button', { name: 'Fermer' }).click();
    expect((await demo.requests(/abondement\/regles/)).at(-1)!.url).toContain(`/501/${plan}/INT?cadre=NORMAL`);
  }
  await goOn(page);
  await expect(page.getByText('Votre épargne pour la retraite')).toBeVisible();
  await expect(page.getByRole('button', { name: /Complété|Voir ce que/ })).toHaveCount(0);

  await page.goto('/#/transfert-cet/M-CET');
  await expect(page.getByText('15 jours')).toBeVisible();
  await expect(page.getByText('Questions fréquentes')).toHaveCount(0);
  await page.getByRole('button', { name: 'Continuer' }).click();
  await page.getByLabel('Je place').fill('12,5');
  await page.getByRole('button', { name: 'Tout ajouter' }).click();
  await expect(page.getByRole('textbox', { name: 'Jours ajoutés' })).toHaveValue('1,25');
  await expect(page.getByText('10 jours au plus sans impôt')).toBeVisible();
  await expectReadable(page);
  await goOn(page);
  await goOn(page);
  await expect.poll(() => read(page)).toContain('13,75 jours entrent dans votre épargne : 2 475,00 €');
});

it('a typed split stays when the risk of its piloted plan changes, and when the notice of a fund is accepted', async ({
  page,
  demo,
}) => {
  const notice = { code: 'INFO', codeMaquetteAlerte: 'LIBRE', categorie: 'PRIME_FONDS_POPIN', listeFonds: ['104'] };
  await demo.putSaver(MARGOT, { alertes: [{ ...notice, title: 'Fonds en baisse', body: '<p>Il a perdu 2 %.</p>' }] });
  await logIn(page, MARGOT);
  await ouvrir(page, 'prime/M-INT');
  await goOn(page);
  await goOn(page);
  const montant = (id: string) => page.locator(`#montant-${id}`);
  await montant('7502-107').fill('1000');
  await montant('7503-102').fill('300');
  await page.getByRole('button', { name: 'Changer le risque' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByLabel('Quel risque').selectOption('Dynamique');
  await dialog.getByRole('button', { name: 'Continuer' }).click();
  await dialog.getByRole('button', { name: 'Confirmer' }).click();
  await expect(ligne(page, 'entreprise ajoute').first()).toContainText('Dynamique');
  await page.getByRole('button', { name: "À lire d'abord" }).click();
  await dialog.getByRole('button', { name: "J'ai lu" }).click();
  await montant('7503-104').fill('200');
  await expect(montant('7502-107')).toHaveValue(/^1.000,00$/);
  await goOn(page);
  await expect.poll(() => read(page)).toMatch(/Dynamique dont [\d,]+ € de votre entreprise/);
  await confirmer(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  const [{ instructions }] = await reponses(demo);
  expect(instructions.map(({ idFonds, valeur }) => [idFonds, valeur])).toEqual([
    ['107', 1000],
    ['102', 300],
    ['104', 200],
  ]);
});

it('a bonus for retirement: what another plan would earn is said where plans are chosen, and before it leaves', async ({
  page,
  demo,
}) => {
  await logIn(page, MARGOT);
  await ouvrir(page, 'prime/M-INT');
  await goOn(page);
  const ailleurs = page.getByText(/^Dans un autre plan, votre entreprise ajouterait jusqu'à (577,92|903,00)/);
  const retraite = page.getByLabel('PER collectif');
  await page.locator('#montant-PEE501').fill('100');
  await expect(page.getByRole('button', { name: 'Répartir ainsi' })).toBeVisible();
  await expect(ailleurs).toHaveCount(0);
  await page.locator('#montant-PEE501').fill('');
  await retraite.fill('1500');
  await expect(page.locator('footer').filter({ has: ailleurs })).toBeVisible();
  await demo.fault({ path: 'optimisationVersement', status: 500 });
  while (!page.url().endsWith('recapitulatif')) await goOn(page);
  await expect(page.getByText(/pas pu vérifier si votre entreprise ajouterait plus/)).toBeVisible();
  await demo.repair();
  await page.goBack();
  await goOn(page);
  await expect(ailleurs).toBeVisible();
  await page.getByRole('link', { name: 'Revenir à ce choix' }).click();
  await expect(retraite).toHaveValue(/^1\s?500,00$/);
  await page.getByRole('button', { name: 'Répartir ainsi' }).click();
  await expect(ailleurs).toHaveCount(0);
  while (!page.url().endsWith('recapitulatif')) await goOn(page);
  await expect(page.locator('app-effet-ordre')).toContainText('PEE');
  await expect(ailleurs).toHaveCount(0);
});

it('what an employer adds to a bonus is promised for plans that take it, and for no other', async ({ page, demo }) => {
  const { plans }: Saver = await (await page.request.get(`/demo/savers/${MARGOT}`)).json();
  const fermer = (fermes: string[]) =>
    plans.map((plan) => ({
      ...plan,
      flagDispositifINT: !fermes.includes(plan.idDispositif),
      flagDispositifSousAutorise: true,
    }));
  const ajout = page.getByText(/Ajouté par votre entreprise|votre entreprise ajouterait|votre entreprise peut ajouter/);
  const ouvrirPlans = async () => {
    await logIn(page, MARGOT);
    await ouvrir(page, 'prime/M-INT');
    await expect(page.getByLabel("J'épargne")).toHaveValue(/1.500,00/);
  };
  await demo.putSaver(MARGOT, { plans: fermer(['7501']) });
  await ouvrirPlans();
  await expect(ajout).toBeVisible();
  await goOn(page);
  await page.getByLabel('PER collectif').fill('1500');
  await expect.poll(() => read(page)).toMatch(/peut ajouter en \d+ PEE Placez/);

  await demo.putSaver(MARGOT, { plans: fermer(['7501', '7502', '7503']) });
  await ouvrirPlans();
  await expect(ajout).toHaveCount(0);
  while (!page.url().endsWith('recapitulatif')) await goOn(page);
  await page.locator('app-effet-ordre').waitFor();
  await expect(ajout).toHaveCount(0);
});

it('other funds that earn more of the top-up are told of where they stand, not beside those of another plan', async ({
  page,
  demo,
}) => {
  const { plans }: Saver = await (await page.request.get(`/demo/savers/${MARGOT}`)).json();
  await demo.putSaver(MARGOT, { plans: plans.map((plan) => ({ ...plan, offre: ['102', '106'] })) });
  await logIn(page, MARGOT);
  await ouvrir(page, 'prime/M-INT');
  await goOn(page);
  await page.getByLabel('PER collectif').fill('1000');
  await page.locator('#montant-PEEGROUPE501').fill('500');
  await goOn(page);
  const pied = page.locator('footer');
  await page.getByLabel('Actionnariat du Lac').fill('500');
  await expect.poll(() => read(pied)).toContain("Avec d'autres fonds, elle ajouterait jusqu'à 451,50 €");
  await goOn(page);
  await expect(page).toHaveURL(/PERCO501$/);
  await page.getByLabel('Obligations Europe').fill('1000');
  await expect.poll(() => read(pied)).toContain("n'ajoute rien à ces placements.");
  await expect(pied).not.toContainText("jusqu'à");
});

it('who changes the answer on a later visit reads again what the employer adds', async ({ page, demo }) => {
  await logIn(page, MARGOT);
  await ouvrir(page, 'prime/M-INT');
  // All of next year's top-up, where the bonus is placed then.
  const ajout = page.getByText(/^\+\s(577,92|903,00)/);
  await expect(ajout).toBeVisible();
  for (let i = 0; i < 3; i++) await goOn(page);
  await confirmer(page, demo);
  await expect(page).toHaveURL(/synthese$/);

  await logInTo(page, '/prime/M-INT', MARGOT);
  await page.getByRole('button', { name: 'Changer mon choix' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Effacer et choisir à nouveau' }).click();
  await page.getByRole('button', { name: 'Continuer' }).click();
  await expect(ajout).toBeVisible();
});

it('a changed answer begins with the plan and the funds that were chosen, not with those that are held', async ({
  page,
  demo,
}) => {
  await changerEmployeur(page, demo, DEUX_PLANS);
  await logIn(page, LEO);
  await ouvrir(page, 'prime/L-INT');
  await goOn(page);
  await page.getByLabel('PER collectif').fill('1000');
  await goOn(page);
  await page.getByLabel('Monétaire').fill('1000');
  await goOn(page);
  await confirmer(page, demo);
  await page.getByRole('button', { name: 'Changer mon choix' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Effacer et choisir à nouveau' }).click();
  await expect(page).toHaveURL(/L-INT/);
  await ouvrir(page, 'prime/L-INT');
  // Less of it is placed.
  await page.getByLabel('Je reçois').fill('100');
  await goOn(page);
  await expect(page.getByLabel('PER collectif')).toHaveValue('900,00');
  await reloadAndStay(page);
  await goOn(page);
  await expect(page.getByText('Réparti comme dans votre choix précédent.')).toBeVisible();
  await expect(page.getByLabel('Monétaire')).toHaveValue('900,00');
  await expect(page.getByLabel('Actions Monde')).toHaveValue('');
  await expectReadable(page);
});

it('who is paid a bonus leaves its top-up to others that could earn it: the confirmation says so', async ({
  page,
  demo,
}) => {
  const { operations = [], plans } = await getLeo(page);
  const [pee, per] = plans;
  const participation = operations.find(({ idOpeInd }) => idOpeInd === 'L-RSP')!;
  const placer = (idOpeInd: string, plan: typeof pee, montantNet: number, montantBrutAbondement = 0) => {
    const { idDispositif, typeDispositif } = plan;
    const instructions = [{ type: 'SOUS', idDispositif, typeDispositif, idFonds: plan.avoirs[0].idFonds, montantNet }];
    return { ...participation, idOpeInd, statut: 'FIN_SAISIE', montantBrutAbondement, instructions } as Operation;
  };
  let isRspAbondee = true;
  await page.route(/\/501\/dispositifs/, async (route) => {
    const response = await route.fetch();
    const offre = JSON.stringify(await response.json());
    const json = JSON.parse(offre.replaceAll('"flagAbondableRSP":true', `"flagAbondableRSP":${isRspAbondee}`));
    await route.fulfill({ response, json });
  });
  for (const [placees, isDit, isAbondee = true] of [
    [[placer('L-RSP', pee, 600)], true],
    // Its fund earns something for the other kind of bonus alone.
    [[placer('L-RSP', pee, 600)], false, false],
    // The other 100 euros are paid out.
    [[placer('L-RSP', pee, 500, 500)], false],
    // For retirement nothing is added.
    [[placer('L-RSP', per, 600)], false],
    [[placer('L-RSP', pee, 500, 500), placer('L-RSP-2', pee, 600, 250)], true],
  ] as const) {
    isRspAbondee = isAbondee;
    const percu = placees.reduce((somme, { montantBrutAbondement = 0 }) => somme + montantBrutAbondement, 0);
    const autres = operations.filter((une) => une !== participation);
    await demo.putSaver(LEO, { abondement: { percu, restant: 1000 - percu }, operations: [...autres, ...placees] });
    await logIn(page, LEO);
    await ouvrir(page, 'prime/L-INT');
    await page.getByLabel('Je reçois').fill('1000');
    await goOn(page);
    const propose = placees.some(({ instructions }) => isAbondee && instructions![0].idDispositif === pee.idDispositif)
      ? page.waitForResponse(/optimisationVersement.*L-RSP/)
      : undefined;
    await confirmer(page, demo);
    await expect(page).toHaveURL(/synthese$/);
    await propose;
    await expectReadable(page);
    await expect(page.getByText('Refaites le choix de votre autre prime')).toHaveCount(isDit ? 1 : 0);
  }
});

it('a payment that could earn what a bonus leaves is named once its answer is erased, or pays all out', async ({
  page,
  demo,
}) => {
  const { operations = [], plans } = await getLeo(page);
  const [{ idDispositif, typeDispositif, avoirs }] = plans;
  const instructions = [{ type: 'SOUS', idDispositif, typeDispositif, idFonds: avoirs[0].idFonds, montantNet: 500 }];
  const ordre = { statut: 'FIN_SAISIE', operationAnnulable: true, dateDeLaDemande: jour(), instructions };
  const versement = { ...ordre, idOpeInd: 'V1', idEnt: '501', type: 'SOUS', codeLibelleComm: 'VV', montantNet: 500 };
  const prime = operations.find(({ idOpeInd }) => idOpeInd === 'L-INT')!;
  await demo.putSaver(LEO, {
    abondement: { percu: 1000, restant: 0 },
    operations: [
      { ...prime, ...ordre, montantBrutAbondement: 750 },
      { ...versement, montantBrutAbondement: 250 },
    ] as Operation[],
  });
  await logIn(page, LEO);
  await page.goto('/#/prime/L-INT?letterIsRead=true');
  const dialog = page.getByRole('dialog');
  await page.getByRole('button', { name: 'Changer mon choix' }).click();
  await expect(dialog).toContainText("Choisissez à nouveau dès aujourd'hui");
  await dialog.getByRole('button', { name: 'Retour' }).click();
  await page.getByRole('button', { name: "Voir l'opération" }).click();
  await dialog.getByRole('button', { name: 'Effacer mon choix' }).click();
  const dit = /Vous avez aussi fait un versement\. Vous pouvez encore l'annuler et le refaire/;
  await expect(dialog).toContainText(dit);
  await expectAccessible(page);
  await dialog.getByRole('button', { name: /^Oui/ }).click();
  await expect(page.getByText(/Votre choix est effacé.*Vous avez aussi fait un versement/)).toBeVisible();

  await ouvrir(page, 'prime/L-INT');
  await page.getByLabel('Je reçois').fill('1000');
  await goOn(page);
  await confirmer(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect(page.getByText(dit)).toBeVisible();
});

it('who erases an answer that took the money of regular withdrawals reads what becomes of them', async ({
  page,
  demo,
}) => {
  const { operations = [] } = await getLeo(page);
  const echeance = operations.find(({ idOpeInd }) => idOpeInd === 'L-ECH')!;
  const [paye] = echeance.instructions!.filter(({ type }) => type === 'RACH_TIT');
  await demo.putSaver(LEO, {
    operations: [
      {
        ...echeance,
        statut: 'FIN_SAISIE',
        operationAnnulable: true,
        instructions: [{ ...paye, statut: 'FIN_SAISIE', montantNet: 1000 }],
      },
    ],
  });
  await logIn(page, LEO);
  await page.goto('/#/amed/L-ECH');
  const dit = "Vos retraits réguliers continuent, tant qu'il reste de l'argent disponible.";
  const dialog = page.getByRole('dialog');
  await page.getByRole('button', { name: 'Changer mon choix' }).click();
  await expect(dialog).toContainText(dit);
  await dialog.getByRole('button', { name: 'Retour' }).click();
  await page.getByRole('button', { name: "Voir l'opération" }).click();
  await dialog.getByRole('button', { name: 'Effacer mon choix' }).click();
  await expect(dialog).toContainText(dit);

  await demo.fault({ path: 'programme', status: 500 });
  await page.reload();
  await page.getByRole('button', { name: 'Changer mon choix' }).click();
  await expect(dialog).toContainText("Vos retraits réguliers, s'il y en a, continuent.");
});

it('what is taken from a proposed fund goes to no other', async ({ page }) => {
  await logIn(page, MARGOT);
  await ouvrir(page, 'prime/M-INT');
  await goOn(page);
  await goOn(page);
  const continuer = page.getByRole('button', { name: 'Continuer' });
  await page.getByRole('button', { name: 'Effacer : Gestion pilotée : Prudent' }).click();
  await expect.poll(() => read(page)).toContain('Reste 642,85 €');
  await expect(page.getByLabel('Actions Monde')).toHaveValue('342,86');
  await expect(continuer).toBeDisabled();
  await page.getByLabel('Monétaire').fill('1500');
  await expect(page.getByLabel('Actions Monde')).toHaveValue('');
  await page.getByLabel('Monétaire').fill('100');
  await expect(page.getByLabel('Actions Monde')).toHaveValue('342,86');
});

it('funds that were filled in give way also to who comes back, and those that were typed in do not', async ({
  page,
}) => {
  await logIn(page, MARGOT);
  await ouvrir(page, 'prime/M-INT');
  await goOn(page);
  await goOn(page);
  const [obligations, actions] = [page.getByLabel('Obligations Europe'), page.getByLabel('Actions Monde')];
  await obligations.fill('750');
  await expect(actions).toHaveValue('171,43');
  await expectKept(page);
  await page.getByLabel('Solidaire Équilibre').fill('375');
  await expect(actions).toHaveValue('85,71');
  await goOn(page);
  await page.getByRole('link', { name: 'Retour' }).click();
  await page.getByLabel('Solidaire Équilibre').fill('');
  await expect(actions).toHaveValue('171,43');
  await expect(obligations).toHaveValue('750,00');
});

it('what stays where it is gives way to another use also for who comes back', async ({ page }) => {
  await logInTo(page, '/amed/L-ECH?letterIsRead=true', LEO);
  await goOn(page);
  await goOn(page);
  await page.getByLabel(/Bloquer/).fill('400');
  await expect(page.getByLabel(/Laisser/)).toHaveValue('600,00');
  await goOn(page);
  await page.getByRole('link', { name: 'Retour' }).click();
  await page.getByLabel(/Bloquer/).fill('1000');
  await expect(page.getByLabel(/Laisser/)).toHaveValue('');
  await goOn(page);
});

it('an amount that finds no place does not lead on', async ({ page }) => {
  const continuer = page.getByRole('button', { name: 'Continuer' });
  await logInTo(page, '/amed/L-ECH?letterIsRead=true', LEO);
  await goOn(page);
  await goOn(page);
  await page.getByLabel(/Laisser/).fill('');
  await page.getByLabel(/Bloquer/).fill('1000');
  await page.getByLabel(/Laisser/).fill('1000');
  const plein = "Baissez d'abord un autre montant";
  await expect(page.locator('footer')).toContainText(plein);
  await expect(continuer).toBeDisabled();
  await expectReadable(page);
  await page.getByRole('button', { name: /Effacer : Laisser/ }).click();
  await expect(page.getByText(plein)).toHaveCount(0);
  await expect(continuer).toBeEnabled();
  await page.getByLabel(/Laisser/).fill('1000');
  await page.getByLabel(/Bloquer/).fill('');
  await expect(page.getByText(plein)).toHaveCount(0);
  await page.getByLabel(/Laisser/).fill('1000');
  await expect(continuer).toBeEnabled();
});

for (const [adresse, lectures] of [
  ['prime/L-INT', 'bulletinsOptions concomitantes dateVl dispositifs individu optionsPaiement simulationAbondement'],
  ['transfert-cet/L-CET', 'bulletinsOptions dateVl dispositifs individu optionsPaiement'],
] as const) {
  it(`midnight is near, and the site slow: all that the answer to ${adresse} rests on is read at once`, async ({
    page,
    demo,
  }) => {
    await logIn(page, LEO);
    await ouvrir(page, adresse);
    if (adresse.includes('CET')) await page.getByLabel('Je place').fill('1');
    const envoyer = page.getByRole('button', { name: 'Envoyer', exact: true });
    while (!(await envoyer.isVisible())) await goOn(page);
    await page.locator('app-effet-ordre').waitFor();
    for (const box of await page.getByRole('checkbox').all()) await box.check();
    await envoyer.click();
    await page.getByLabel('Code envoyé').waitFor();
    const avant = (await demo.requests(/^\/api/)).length;
    const lire = async () => (await demo.requests(/^\/api/)).slice(avant).map(({ url }) => url.split('?')[0]);
    await demo.fault({ path: '^/api/', delay: 60_000 });
    await confirmByCode(page, demo);
    const nommer = (url: string) =>
      url
        .replace(/\/\d+$/, '')
        .split('/')
        .at(-1);
    await expect.poll(async () => (await lire()).map(nommer).sort().join(' ')).toBe(lectures);
    await demo.repair();
    await expect(page).toHaveURL(/synthese$/);
    expect((await lire())[lectures.split(' ').length]).toMatch(/bulletinOptions\/L-/);
  });
}

async function passerLimite(page: Page, demo: Demo, changes?: Partial<Operation>) {
  const { operations = [] } = await getLeo(page);
  const dateLimiteRetourBO = minuit(jour(-1));
  await demo.putSaver(LEO, {
    operations: operations.map((operation): Operation => ({
      ...operation,
      ...changes,
      operationCollective: { ...operation.operationCollective!, dateLimiteRetourBO },
    })),
  });
}

for (const isRechargee of [false, true]) {
  it(`an answer is lost, and the letter closes: what holds is told${isRechargee ? ', also once the page is loaded anew' : ''}`, async ({
    page,
    demo,
  }) => {
    await logIn(page, LEO);
    await ouvrir(page, 'transfert-cet/L-CET');
    await page.getByLabel('Je place').fill('1');
    await goOn(page);
    await goOn(page);
    await demo.fault({ path: 'bulletinOptions/L-CET', status: 502, delay: 60_000 });
    await confirmer(page, demo);
    await expect.poll(() => demo.sent(/bulletinOptions\/L-CET/)).toHaveLength(1);
    await passerLimite(page, demo, { statut: 'ANNULE', canalValidation: 'DEFAUT' });
    await (isRechargee ? page.reload() : demo.repair());
    await expect(page.getByText('La date limite est passée sans réponse')).toBeVisible();
    await expect(page.getByText('Vos jours restent où ils sont')).toBeVisible();
  });
}

test('a letter of somebody else says so; one whose deadline passed meanwhile refuses the answer', async ({
  page,
  demo,
}) => {
  await logIn(page, LEO);
  await page.goto('/#/prime/INCONNU');
  await expect(page.getByRole('alert')).toContainText("quelqu'un d'autre");
  await expectReadable(page);
  await page.goto('/#/prime/L-CET');
  await expect(page).toHaveURL(/transfert-cet\/L-CET\/lettre$/);

  await ouvrir(page, 'transfert-cet/L-CET');
  await page.getByLabel('Je place').fill('1');
  await goOn(page);
  await goOn(page);
  const { operations = [] } = await getLeo(page);
  await passerLimite(page, demo);
  await confirmer(page, demo);
  await expect(page.getByText('La date limite est passée sans réponse')).toBeVisible();
  await expect(page.getByText('Vos jours restent où ils sont')).toBeVisible();
  await expect(page.getByText('10 jours', { exact: true })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Continuer' })).toHaveCount(0);
  expect((await getLeo(page)).operations!.find(({ idOpeInd }) => idOpeInd === 'L-CET')!.statut).toBe('EN_COURS');

  // Until its default is carried out it is on its way like any order.
  await page.goto('/#/operations');
  const passee = page.locator('app-ligne-suivi').filter({ hasText: 'Jours à placer' });
  await expect(passee).toContainText('Date limite passée');
  await passee.getByRole('button').click();
  await expect(page.getByRole('dialog')).toContainText('Vos jours restent où ils sont');
  await page.keyboard.press('Escape');

  // A booked operation can't be changed, and nothing offers it.
  await demo.putSaver(LEO, { operations: operations.map((operation) => ({ ...operation, statut: 'CPTA' as const })) });
  await page.goto('/#/amed/L-ECH');
  await expect(page.getByText('Il ne peut plus être changé')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Changer mon choix' })).toHaveCount(0);
});

for (const [adresse, champ, valeur] of [
  ['prime/L-INT', 'Je reçois', '500,00'],
  ['amed/L-ECH', 'Je reçois', '500,00'],
  ['transfert-cet/L-CET', 'Je place', '5'],
] as const) {
  it(`who erases the answer to ${adresse}, and goes back, finds what was chosen`, async ({ page, demo }) => {
    await logIn(page, LEO);
    await ouvrir(page, adresse);
    await page.getByLabel(champ).fill(valeur);
    const envoyer = page.getByRole('button', { name: 'Envoyer', exact: true });
    while (!(await envoyer.isVisible())) await goOn(page);
    await confirmer(page, demo);
    await page.getByRole('button', { name: 'Changer mon choix' }).click();
    await page.getByRole('dialog').getByRole('button', { name: 'Effacer et choisir à nouveau' }).click();
    await expect(page).not.toHaveURL(/synthese$/);
    while (!(await page.getByLabel(champ).isVisible())) await page.goBack();
    await expect(page.getByLabel(champ)).toHaveValue(valeur);
  });
}

it('a choice is taken back although nobody heard so; the next one was made elsewhere', async ({ page, demo }) => {
  await logIn(page, LEO);
  await ouvrir(page, 'transfert-cet/L-CET');
  await page.getByLabel('Je place').fill('5');
  await goOn(page);
  // The plan is managed for the saver, who can change how.
  await expect(page.getByRole('button', { name: 'Changer le risque' })).toBeVisible();
  await goOn(page);
  await confirmer(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect.poll(() => read(page)).toContain('5 jours entrent dans votre épargne : 900,00 €');
  await expectReadable(page);
  await page.goBack();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Votre choix est enregistré');

  await demo.fault({ path: 'remiseEnCours', status: 500, done: true });
  await page.getByRole('button', { name: 'Changer mon choix' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Effacer et choisir à nouveau' }).click();
  await expect(page).toHaveURL(/lettre$/);
  // The page that told of the choice is gone from the way back.
  await page.goBack();
  await expect(page.getByLabel('Je place')).toBeVisible();
  await page.goForward();
  await page.getByRole('link', { name: 'Continuer' }).click();
  await page.getByRole('button', { name: 'Continuer' }).click();
  await page.getByLabel('Je place').fill('4');
  await goOn(page);
  await goOn(page);

  const { operations = [] } = await getLeo(page);
  const repondues = operations.map((operation) =>
    operation.idOpeInd === 'L-CET' ? { ...operation, statut: 'FIN_SAISIE' as const, cetNbJoursSaisi: 9 } : operation,
  );
  await demo.putSaver(LEO, { operations: repondues });
  await confirmer(page, demo);
  await expect(page.getByText("Votre choix est enregistré. Vous pouvez changer d'avis")).toBeVisible();
  await expect(page.getByText('Ce courrier a déjà une réponse')).toBeVisible();
  await expect.poll(() => read(page)).toContain('9 jours');

  const annulees = operations.map((operation) => ({ ...operation, statut: 'ANNULE' as const }));
  await demo.putSaver(LEO, { operations: annulees });
  await page.reload();
  await expect(page.getByText('Ce courrier est annulé')).toBeVisible();
  await expect(page.getByText('Votre choix est enregistré')).toHaveCount(0);
});

it('an account added on the way leads on to the plans', async ({ page, demo }) => {
  await changerEmployeur(page, demo, DEUX_PLANS);
  await demo.putSaver(LEO, { individu: { ibanDto: [] } });
  await logIn(page, LEO);
  await ouvrir(page, 'prime/L-INT');
  await page.getByLabel('Je reçois').fill('600');
  await goOn(page);
  await expect(page).toHaveURL(/reglement$/);
  await expectReadable(page);
  // This employer sends no cheques.
  await expect(page.getByText('Ajoutez un compte pour recevoir cet argent')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  await page.getByRole('button', { name: 'Ajouter un compte' }).click();
  await page.getByLabel('IBAN').fill('FR7630006000011234567890189');
  await page.getByLabel('BIC').fill('AGRIFRPP');
  await page.getByRole('dialog').getByRole('button', { name: 'Continuer' }).click();
  await expect(page.getByRole('heading', { name: 'À quoi servira ce compte ?' })).toBeVisible();
  await page.getByRole('dialog').getByRole('button', { name: 'Continuer' }).click();
  await confirmByCode(page, demo);
  await expect(page.getByText('7890 189')).toBeVisible();
  await goOn(page);
  await expect(page.getByRole('heading', { level: 1 })).toHaveText(/plans/);

  // It is gone while the order is being signed.
  while (!page.url().endsWith('recapitulatif')) await goOn(page);
  await expect(page.getByText('Sur votre compte')).toBeVisible();
  await demo.putSaver(LEO, { individu: { ibanDto: [] } });
  await confirmer(page, demo);
  await expect(page.getByText('Ajoutez un compte pour recevoir cet argent')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Envoyer', exact: true })).toBeDisabled();
  expect(await reponses(demo)).toEqual([]);
});

test('an employer that does not tell what it adds: nothing is asked, nothing is said of it', async ({ page, demo }) => {
  await page.route(/\/api\/(entreprise\/\d+|individu\/entreprises)$/, async (route) => {
    const response = await route.fetch();
    const body = (await response.text()).replaceAll('"flagCommunicationAbd":true', '"flagCommunicationAbd":false');
    await route.fulfill({ response, body });
  });
  await logIn(page, LEO);
  await ouvrir(page, 'prime/L-INT');
  await page.getByLabel('Je reçois').fill('600');
  await goOn(page);
  await goOn(page);
  await goOn(page);
  await expect(page).toHaveURL(/recapitulatif$/);
  await expect(page.getByText('Placé dans « PEE »')).toBeVisible();
  await expect(page.getByText('Votre entreprise ajoute')).toHaveCount(0);
  const demandes = await demo.requests(/\/api\/abondement\//);
  expect(demandes.filter(({ body }) => (body as { oav?: string } | undefined)?.oav === 'INT')).toEqual([]);

  // All of the other bonus has to be placed: how much is no question.
  const { operations = [] } = await getLeo(page);
  await demo.putSaver(LEO, {
    operations: operations.map((operation) => ({
      ...operation,
      operationCollective: { ...operation.operationCollective!, tauxInvestissementMinimumRSP: 100 },
    })),
  });
  await page.goto('/#/prime/L-RSP?letterIsRead=true');
  await expect(page.getByText('placer toute cette prime : rien ne peut vous être payé')).toBeVisible();
  await ouvrir(page, 'prime/L-RSP');
  await expect(page.getByRole('heading', { level: 1 })).toHaveText(/plans/);
  await expect(page.getByText(/sur 600,00/)).toBeVisible();
});

it('an employer that works out elsewhere what it adds to a bonus: its funds say so, and no rule is offered', async ({
  page,
  demo,
}) => {
  await demo.putSaver(LEO, { entreprises: { '501': { parametreAbondement: { modeAbondement: 'ENT_CALC' } } } });
  await logIn(page, LEO);
  await ouvrir(page, 'prime/L-INT');
  await goOn(page);
  await goOn(page);
  await expect(page.getByText('Complété par votre entreprise')).not.toHaveCount(0);
  await expect(page.getByRole('button', { name: /Complété|Voir ce que votre entreprise/ })).toHaveCount(0);
  expect(await demo.requests(/simulationAbondement/)).toEqual([]);
});

it('the first bonus of a new employer, under which nothing is held yet, earns its top-up', async ({ page, demo }) => {
  await demo.putSaver(LEO, {
    individu: { idEntreprise: '502' },
    plans: [pee('501', [], { idDispositif: 'A' })],
    abondement: { percu: 0, restant: 1000 },
  });
  await logInTo(page, '/prime/L-INT', LEO);
  await ouvrir(page, 'prime/L-INT');
  await goOn(page);
  await page.getByLabel('Monétaire').fill('1000');
  await expect.poll(() => read(page.locator('footer'))).toContain('Votre entreprise ajoute 677,25 €');
});

it('money that falls due and can only be locked again: its funds tell how to have it earlier, the box that it is all', async ({
  page,
  demo,
}) => {
  const { operations = [] } = await getLeo(page);
  // Also where there is one fund.
  for (const fonds of ['101', undefined]) {
    await demo.putSaver(LEO, {
      operations: operations.map(({ specifiqueEcheanceLegale: offre, instructions = [], ...operation }) => ({
        ...operation,
        specifiqueEcheanceLegale: offre && { ...offre, asArbitrage: false },
        operationCollective: { ...operation.operationCollective!, optionDefautEcheanceLegale: 'REMB' as const },
        instructions: instructions.filter(({ type, idFonds }) => !fonds || type === 'RACH_TIT' || idFonds === fonds),
      })),
    });
    await logIn(page, LEO);
    await ouvrir(page, 'amed/L-ECH');
    await page.getByLabel('Je reçois').fill('0');
    await goOn(page);
    await expect(page.getByRole('heading', { level: 1 })).toHaveText('Où placer cet argent ?');
    await expect(page.getByText(/Bloqué jusqu'au/)).toContainText('Retirer cet argent plus tôt ?');
    await page.getByText('Questions fréquentes').click();
    await expect.poll(async () => (await demo.requests(/ZARV_AMED_PEE_VV/)).length).toBeGreaterThan(0);
    await goOn(page);
    await expect(page.getByRole('checkbox', { name: "J'ai compris que cet argent sera bloqué." })).toBeVisible();
  }
});

it("a bonus for a plan with one fund: its page opens the employer's rule", async ({ page, demo }) => {
  const [pee, per] = (await getLeo(page)).plans;
  await demo.putSaver(LEO, { abondement: { percu: 0, restant: 1000 }, plans: [{ ...pee, offre: ['101'] }, per] });
  // The account keeper has nothing to say of this type.
  await page.route(/\/501\/dispositifs/, async (route) => {
    const response = await route.fetch();
    const [offert, ...autres] = (await response.json()).dispositifs;
    await route.fulfill({ response, json: { dispositifs: [{ ...offert, typeDeDispositif: 'PEG' }, ...autres] } });
  });
  await logIn(page, LEO);
  await ouvrir(page, 'prime/L-INT');
  await goOn(page);
  await goOn(page);
  await page.getByRole('button', { name: 'Voir ce que votre entreprise ajoute' }).click();
  await expect(page.getByRole('dialog')).toContainText("l'entreprise ajoute");
});

it('the last page of a bonus says that its value can fall, unless it is lent to the employer or guaranteed', async ({
  page,
  demo,
}) => {
  const [pee] = (await getLeo(page)).plans;
  for (const [idFonds, canBaisser] of [
    ['101', true],
    ['109', false],
    ['CCB1', false],
  ] as const) {
    await demo.putSaver(LEO, { plans: [{ ...pee, offre: [idFonds] }] });
    await logInTo(page, '/prime/L-INT?letterIsRead=true', LEO);
    while (!page.url().endsWith('recapitulatif')) await goOn(page);
    await expect(page.getByText('Documents de ces fonds')).toBeVisible();
    await expect(page.getByText('peut baisser comme monter')).toHaveCount(canBaisser ? 1 : 0);
  }
});

it('what was typed for the funds of one plan is no news on the page of the next', async ({ page, demo }) => {
  await changerEmployeur(page, demo, DEUX_PLANS);
  await logIn(page, LEO);
  await ouvrir(page, 'prime/L-INT');
  await goOn(page);
  await page.getByRole('textbox').first().fill('500');
  await page.getByRole('textbox').last().fill('500');
  await goOn(page);
  await page.getByRole('textbox').first().fill('500');
  const cedee = page.locator('app-repartition .sr[role=status]');
  await expect(cedee).not.toHaveCount(0);
  await goOn(page);
  await expect(page).toHaveURL(/supports\/PER/);
  await expect(cedee).toHaveCount(0);
});

/** Of a plan that locks money again, and takes some that stays free. */
const ECHEANCE = echeance(
  'L-ECH',
  DEUX_PLANS[0].avoirs[1],
  { plan: DEUX_PLANS[0], cible: DEUX_PLANS[0] },
  'MAINT_DISPO',
);

/** Opens a letter of an employer with these plans. */
async function ouvrirAvec(page: Page, demo: Demo, adresse: string, plans: Plan[]) {
  await changerEmployeur(page, demo, plans);
  const { operations = [] } = await getLeo(page);
  await demo.putSaver(LEO, { operations: [...operations.filter(({ type }) => type !== ECHEANCE.type), ECHEANCE] });
  await logIn(page, LEO);
  await ouvrir(page, adresse);
}
const lireChamps = (page: Page) =>
  page.getByRole('textbox').evaluateAll((tous) => tous.map((champ) => (champ as HTMLInputElement).value));
async function remplir(page: Page, valeurs: readonly string[]) {
  const champs = page.getByRole('textbox');
  for (const i of valeurs.keys()) await champs.nth(i).fill('');
  for (const [i, valeur] of valeurs.entries()) await champs.nth(i).fill(valeur);
  await champs.nth(valeurs.length - 1).blur();
}

/** What is typed on each page, field by field; then another first answer. */
for (const [adresse, pages, autre] of [
  ['prime/L-INT', [['400'], ['300', '100'], ['100', '200'], ['60', '20', '20']], '500'],
  ['transfert-cet/L-CET', [['4'], ['100', '620']], '5'],
  ['amed/L-ECH', [['500'], ['100', '150', '250'], ['100', '50'], ['50', '200']], '600'],
] as const) {
  it(`who goes back in ${adresse}, and on again, finds what was typed, until an earlier answer changes`, async ({
    page,
    demo,
  }) => {
    await ouvrirAvec(page, demo, adresse, DEUX_PLANS);
    const lire = () => lireChamps(page);
    const passees: { url: string; typees: string[] }[] = [];
    for (const valeurs of pages) {
      await remplir(page, valeurs);
      const [url, typees] = [page.url(), await lire()];
      passees.push({ url, typees });
      await page.getByRole('link', { name: 'Retour' }).click();
      await expect(page).not.toHaveURL(url);
      await goOn(page);
      await expect(page).toHaveURL(url);
      await expect.poll(lire).toEqual(typees);
      await page.goBack();
      await page.goForward();
      await expect.poll(lire).toEqual(typees);
      await goOn(page);
    }
    await page.goto(passees[0].url);
    await expect.poll(lire).toEqual(passees[0].typees);
    await page.getByRole('textbox').first().fill(autre);
    await goOn(page);
    await expect(page).toHaveURL(passees[1].url);
    await expect.poll(lire).not.toEqual(passees[1].typees);
  });
}

const DEUX_PERCOL = ['Avenir', 'Horizon'].map((nom) =>
  perCol('502', [], { idDispositif: nom, codeDispositifMetier: nom, libelleDispositifMetier: `PER ${nom}` }),
);
for (const [adresse, plans, pages] of [
  ['transfert-cet/L-CET', DEUX_PERCOL, [['4', '6', '2'], ['4', '2'], ['420', '300'], ['360']]],
  ['amed/L-ECH', DEUX_PLANS, [['600'], ['150', '300', '150'], ['120', '180'], ['60', '90']]],
] as const) {
  it(`a changed answer in ${adresse} begins with all that was chosen`, async ({ page, demo }) => {
    await ouvrirAvec(page, demo, adresse, plans);
    const lire = () => lireChamps(page);
    const choisis: string[][] = [];
    for (const valeurs of pages) {
      await remplir(page, valeurs);
      choisis.push(await lire());
      await goOn(page);
    }
    await confirmer(page, demo);
    await page.getByRole('button', { name: 'Changer mon choix' }).click();
    await page.getByRole('dialog').getByRole('button', { name: 'Effacer et choisir à nouveau' }).click();
    await expect(page.getByRole('dialog')).toBeHidden();
    await ouvrir(page, adresse);
    for (const valeurs of choisis) {
      await expect.poll(lire).toEqual(valeurs);
      await goOn(page);
    }
  });
}

it('each letter leads to the one that closes next, whatever that is about, until none is left', async ({
  page,
  demo,
}) => {
  await logIn(page, LEO);
  const suivante = page.getByRole('link', { name: 'Y répondre' });
  for (const [lettre, champ, valeur, suite] of [
    ['amed/L-ECH', 'Je reçois', '1000', /Ateliers du Lac · Jours à placer.*À décider jusqu'au/],
    ['transfert-cet/L-CET', 'Je place', '1', /Prime d'intéressement/],
    ['prime/L-INT', 'Je reçois', '1000', /Prime de participation/],
  ] as const) {
    await ouvrir(page, lettre);
    await page.getByLabel(champ).fill(valeur);
    while (!/recapitulatif|validation/.test(page.url())) await goOn(page);
    await confirmer(page, demo);
    await expect(page.locator('section').filter({ has: suivante })).toContainText(suite);
  }
  await suivante.click();
  await page.getByRole('link', { name: 'Continuer' }).click();
  await page.getByRole('button', { name: 'Continuer' }).click();
  while (!page.url().endsWith('recapitulatif')) await goOn(page);
  await confirmer(page, demo);
  await expect(page.getByRole('button', { name: 'Changer mon choix' })).toBeVisible();
  await expect(suivante).toHaveCount(0);
});

it('the letter that waits next is offered also where it had to be asked for again', async ({ page, demo }) => {
  await logIn(page, LEO);
  await ouvrir(page, 'prime/L-INT');
  await page.getByLabel('Je reçois').fill('1000');
  await goOn(page);
  await page.route(/individu\/bulletinsOptions/, (route) =>
    page.url().endsWith('synthese') ? route.fulfill({ status: 500 }) : route.continue(),
  );
  await confirmer(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  const reessayer = page.getByRole('button', { name: 'Réessayer' });
  await expect(reessayer).toBeVisible();
  await page.unroute(/individu\/bulletinsOptions/);
  await reessayer.click();
  await expect(page.getByRole('link', { name: 'Y répondre' })).toBeVisible();
});

it('Back from the next letter asks nothing again in the one that was answered', async ({ page, demo }) => {
  await logIn(page, LEO);
  await ouvrir(page, 'prime/L-INT');
  await page.getByLabel('Je reçois').fill('1000');
  await goOn(page);
  await confirmer(page, demo);
  await page.getByRole('link', { name: 'Y répondre' }).click();
  await expect(page).toHaveURL(/L-CET/);
  // Its confirmation, then its question.
  for (const adresse of [/L-INT\/lettre$/, /L-INT\?letterIsRead/]) {
    await page.goBack();
    await expect(page).toHaveURL(adresse);
    await expect(page.getByRole('heading', { level: 1 })).toBeVisible();
  }
  await expect(page.getByRole('button', { name: 'Changer mon choix' })).toBeVisible();
});

it('money that falls due and can only be paid out: that is not asked', async ({ page, demo }) => {
  const { operations = [] } = await getLeo(page);
  await demo.putSaver(LEO, {
    operations: operations.map(({ specifiqueEcheanceLegale: offre, ...operation }) => ({
      ...operation,
      specifiqueEcheanceLegale: offre && { ...offre, asReblocage: false, asArbitrage: false },
      operationCollective: { ...operation.operationCollective!, optionDefautEcheanceLegale: 'REMB' as const },
    })),
  });
  await logIn(page, LEO);
  await ouvrir(page, 'amed/L-ECH');
  await expect(page).toHaveURL(/validation$/);
  await expect(page.getByText('Sur votre compte')).toBeVisible();
  // It is sold later, at another price.
  await expect(page.getByText(/^Vous recevrez environ .*, moins les prélèvements sociaux/)).toBeVisible();
  const { individu } = await getLeo(page);
  const iban = 'FR1420041010050500013M02606';
  await demo.putSaver(LEO, { individu: { ibanDto: [{ ...individu.ibanDto![0], iban }] } });
  await confirmer(page, demo);
  await expect(page.getByRole('alert')).toContainText('Sur votre compte : FR14 •••• 2606 au lieu de');
  expect(await reponses(demo)).toEqual([]);
  await confirmer(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  expect(await reponses(demo)).toMatchObject([{ instructions: [{ pourcentage: 100 }], pourcentageDefaut: 0 }]);

  // By cheque, to an address from which mail came back, and held until the birth data are checked.
  await demo.putSaver(LEO, {
    individu: { ibanDto: [], estNPAIIndividu: 'Y', estSoumisOfac: true },
    emplois: [{ idEntreprise: '501', libelleEntreprise: 'Ateliers du Lac', statut: 'SORTI' }],
  });
  // Nobody knows whether this employer sends any.
  await demo.fault({ path: 'optionsPaiement', status: 500 });
  await page.reload();
  await page.getByRole('button', { name: 'Changer mon choix' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Effacer et choisir à nouveau' }).click();
  await page.getByRole('button', { name: 'Continuer' }).click();
  await expect(page).toHaveURL(/reglement$/);
  await goOn(page);
  await expect(page).toHaveURL(/validation$/);
  await expect(page.getByText('pas pu vérifier comment cet argent vous sera payé')).toBeVisible();
  await expect.poll(() => read(page)).not.toContain('chèque');
  await demo.repair();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(page.getByText('revenu')).toBeVisible();
  const jourPaiement = page.getByText(/^(Payé|Arrive)/);
  await expect(jourPaiement).toHaveCount(0);
  // Nor is there an address any more.
  const { adressePrincipaleDto } = individu;
  await demo.putSaver(LEO, { individu: { adressePrincipaleDto: { codePostal: '', ville: '' } } });
  await confirmer(page, demo);
  await expect(page.getByRole('alert').filter({ hasText: 'Nous ne savons pas où envoyer' })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Envoyer', exact: true })).toBeDisabled();
  await demo.putSaver(LEO, { individu: { adressePrincipaleDto } });
  await page.reload();
  await expectReadable(page);
  await confirmer(page, demo);
  await expect(
    page.getByText("Ce paiement attend que nous ayons reçu et vérifié votre pièce d'identité"),
  ).toBeVisible();
  await expect(jourPaiement).toHaveCount(0);
  await page.getByRole('link', { name: "Envoyer ma pièce d'identité" }).click();
  await expect(page.getByRole('heading', { name: 'Votre naissance' })).toBeVisible();
});

test('days pass: what nobody answered follows its default, and what is paid out is told until it has arrived', async ({
  page,
  demo,
}) => {
  await changerEmployeur(page, demo, DEUX_PLANS);
  await demo.putSaver(LEO, { versementsProgrammes: [], rachatsProgrammes: [] });
  await logIn(page, LEO);
  await ouvrir(page, 'prime/L-RSP');
  await page.getByLabel('Je reçois').fill('200');
  while (!page.url().endsWith('recapitulatif')) await goOn(page);
  await confirmer(page, demo);
  await expect(page).toHaveURL(/synthese$/);

  const suivi = (nom: string) => page.locator('app-ligne-suivi').filter({ hasText: nom });
  await demo.jour({ operation: 'L-INT', statut: 'VALIDE' });
  await logIn(page, LEO);
  await expect(suivi('Intéressement')).toContainText('Sans réponse de votre part');
  await suivi('Intéressement').getByRole('button').click();
  await expect(page.getByRole('dialog')).toContainText('Sera placé dans « PEE »');
  await expect(page.getByRole('dialog')).not.toContainText('Demandée le');

  // Placed, and not yet paid.
  const place = await demo.jour({ operation: 'L-RSP', statut: 'CPTA' });
  await logIn(page, LEO);
  await expect(suivi('Participation')).toContainText(/200,00\s€ arrivent le/);
  // Nothing is paid on a weekend.
  await demo.jour({ jour: joursOuvresApres(place, 1) });
  await logIn(page, LEO);
  await expect(suivi('Participation')).toContainText(/200,00\s€ payés le/);
  await demo.jour({ jour: joursOuvresApres(place, 6) });
  await logIn(page, LEO);
  await expect(suivi('Fin de blocage')).toBeVisible();
  await expect(suivi('Participation')).toHaveCount(0);
});

it('where the employer has written nothing, the letter begins with its amount, and the way back leads there once', async ({
  page,
  demo,
}) => {
  const { operations = [] } = await getLeo(page);
  const sansMot = { motEntreprise: undefined, encarts: undefined };
  await demo.putSaver(LEO, {
    operations: operations.map((operation) => ({
      ...operation,
      operationCollective: { ...operation.operationCollective!, ...sansMot },
    })),
  });
  await logInTo(page, '/operations', LEO);
  for (const lettre of ['Fin de blocage', 'Jours à placer']) {
    await page.getByRole('link', { name: lettre }).click();
    await page.getByRole('button', { name: 'Continuer' }).click();
    for (const titre of [lettre, 'Mes opérations']) {
      await page.getByRole('link', { name: 'Retour', exact: true }).click();
      await expect(page.getByRole('heading', { level: 1 })).toContainText(titre);
    }
  }
});

it('who keeps money that can only be locked again reads so beside the amount', async ({ page }) => {
  await logIn(page, NADIA);
  await ouvrir(page, 'amed/N-ECH-2');
  const perte = page.getByText(/disponibles aujourd'hui seront bloqués/);
  await expect(perte).toContainText('900,00');
  await page.getByLabel('Je reçois').fill('500');
  await expect(perte).toContainText('400,00');
  await page.getByLabel('Je reçois').fill('900');
  await expect(perte).toHaveCount(0);
});

it('who was to be paid money that falls due, and changes the answer, does not lock it by going on', async ({
  page,
  demo,
}) => {
  await logIn(page, NADIA);
  await ouvrir(page, 'amed/N-ECH-1');
  for (const [recu, champ, valeur] of [
    ['1000', "J'épargne", ''],
    ['400', 'Je reçois', /^400,/],
  ] as const) {
    await page.getByLabel('Je reçois').fill(recu);
    while (!page.url().endsWith('validation')) await goOn(page);
    await confirmer(page, demo);
    await expect(page).toHaveURL(/synthese$/);
    // Its price has changed since.
    await demo.jour({ jours: 7 });
    await logInTo(page, '/amed/N-ECH-1', NADIA);
    await page.getByRole('button', { name: 'Changer mon choix' }).click();
    await page.getByRole('dialog').getByRole('button', { name: 'Effacer et choisir à nouveau' }).click();
    await expect(page.getByText("Aucun choix n'est enregistré")).toBeVisible();
    await page.getByRole('button', { name: 'Continuer' }).click();
    await expect(page.getByLabel(champ)).toHaveValue(valeur);
  }
});

it('who moves or withdraws money that a letter was to pay reads that the letter pays it no more', async ({
  page,
  demo,
}) => {
  const repris = page.getByText(/^Le courrier «.*» ne vous proposera plus l'argent pris dans/);
  await logInTo(page, '/arbitrage', NADIA);
  await page.getByRole('radio', { name: /^PEE.*Ateliers du Lac/s }).check();
  await goOn(page);
  await page.getByRole('radio', { name: /Monétaire/ }).check();
  await page.getByLabel('Montant à déplacer').fill('400');
  await goOn(page);
  await page.getByLabel('Actions Monde').fill('400');
  await goOn(page);
  await expect(page).toHaveURL(/recapitulatif$/);
  await expect(repris).toBeVisible();
  await reloadAndStay(page);
  await expect(repris).toBeVisible();
  await confirmer(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect(repris).toBeVisible();
  await page.goto('/#/rachat');
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await goOn(page);
  await goOn(page);
  await expect(repris).toHaveText([/Obligations Europe/, /Monétaire/]);
  await confirmer(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect(page.getByText('Référence de votre demande')).toBeVisible();
  await expect(repris).toHaveText([/Obligations Europe/, /Monétaire/]);
});

it('letters of one name say from whom they are and about which fund; a cheque may cost something', async ({
  page,
  demo,
}) => {
  await logIn(page, NADIA);
  const suivis = page.locator('app-ligne-suivi');
  for (const lieu of ['Ateliers du Lac', 'Verrerie Blanc', 'Obligations Europe', 'Monétaire']) {
    await expect(suivis.filter({ hasText: lieu })).toHaveCount(1);
  }
  await ouvrir(page, 'prime/N-INT-2');
  await page.getByLabel('Je reçois').fill('300');
  while (!page.url().endsWith('recapitulatif')) await goOn(page);
  await expect(page.getByText("Des frais peuvent s'ajouter")).toBeVisible();
  await expect(page.getByRole('link', { name: 'Ajouter un compte' })).toBeVisible();
  await confirmer(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect(page.getByText("Ateliers du Lac · Prime d'intéressement")).toBeVisible();
  await expect(page.locator('app-effet-ordre')).toContainText('Par chèque');
  await expect(page.getByText('Frais', { exact: true })).toHaveCount(0);
  await page.goto('/#/dashboard');
  await expect(suivis.filter({ hasText: 'Intéressement' }).first()).toContainText('Ateliers du Lac');
  await page.goto('/#/operations');
  await expect(page.locator('app-ligne-evenement').first()).toContainText('Verrerie Blanc');

  // Nobody answers the other one: what was done is told, not what could have been.
  await expect.poll(() => suivis.count()).toBeGreaterThan(2);
  await demo.jour({ operation: 'N-INT-1', statut: 'CPTA' });
  await logInTo(page, '/prime/N-INT-1', NADIA);
  await expect(page.locator('app-effet-ordre')).toContainText('Placé dans « PEE (Ateliers du Lac) »');
  await expect(page.getByRole('main')).not.toContainText('PER collectif');
  await page.goto('/#/operations?filter=SOUS');
  await expect(page.locator('app-liste-jours')).toContainText(/Prime d'intéressement\s*Ateliers du Lac/);
});
