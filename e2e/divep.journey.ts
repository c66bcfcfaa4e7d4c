import { type Page } from '@playwright/test';
import { avoir } from '../demo-backend/argent/portefeuille.ts';
import { getAnnee, jour, jourDansMois, joursOuvresApres, minuit } from '../demo-backend/commun/jours.ts';
import type { Saver } from '../demo-backend/commun/saver.ts';
import { pee, perCol } from '../demo-backend/savers/plans.ts';
import type { Survey } from '../src/app/shared/questionnaire/questionnaire.model.ts';
import type { OrdreDivep } from '../src/app/core/divep/divep.model.ts';
import {
  confirmByCode,
  type Demo,
  expect,
  expectReadable,
  goOn,
  it,
  logIn,
  logInTo,
  read,
  reloadAndStay,
  test,
} from './support.ts';

const CAMILLE = '12345678';
/** A plan to be advised on, and another that is. */
const ADELE = '46813579';
/** Advice that is held back. */
const INES = '47913586';
const PHONE = { width: 390, height: 844 };

// Five hours behind the back end: a day or a month must not slip.
test.use({ timezoneId: 'America/Martinique' });

/** Two taps: the answer, and on. */
async function repondre(page: Page, reponse: string | RegExp, suite = 'Continuer') {
  const question = await page.getByRole('heading', { level: 1 }).innerText();
  await page.getByRole('radio', { name: reponse, exact: true }).click();
  await page.getByRole('button', { name: suite }).click();
  await expect(page.getByRole('heading', { level: 1 })).not.toHaveText(question);
}

/** From the first question after the birth date to the one before the last. */
async function repondrePrudemment(page: Page) {
  const reponses = [/^Presque rien/, 'Jamais', 'Jamais', 'Jamais', 'Parfois', 'Plus ou moins', "Pas d'accord"];
  for (const reponse of [...reponses, '10 %', '10 %', /980/, 'Une part importante']) await repondre(page, reponse);
}

async function commencer(page: Page, bouton: string) {
  await page.getByRole('button', { name: bouton }).click();
  await page.getByRole('dialog').getByRole('button', { name: "J'accepte" }).click();
  await expect(page).toHaveURL(/date-naissance$/);
}

const envoyes = async <Body>(demo: Demo, path: RegExp) => (await demo.sent<Body>(path)).map(({ body }) => body);

test('a saver finds out how much risk suits them: one question a screen, two taps each', async ({ page, demo }) => {
  test.slow();
  await page.setViewportSize(PHONE);
  await logInTo(page, '/profil');
  await page.getByRole('link', { name: "Votre profil d'épargnant" }).click();
  await expect(page.getByText("Vous n'avez pas encore de profil")).toBeVisible();
  await expectReadable(page);
  for (const isPerdu of [true, false]) {
    if (isPerdu) await demo.fault({ path: 'individuConsentements', status: 500, once: true });
    await page.getByRole('button', { name: 'Répondre aux questions' }).click();
    await page.getByRole('dialog').getByRole('button', { name: 'Je refuse' }).click();
    await expect(page.getByRole('dialog')).toBeHidden();
    if (isPerdu) await expect(page.getByText("Votre refus n'a pas pu être enregistré")).toBeVisible();
  }
  await commencer(page, 'Répondre aux questions');

  await expect(page.getByLabel('Date de naissance')).toHaveValue('1984-05-17');
  await page.getByLabel('Date de naissance').fill('1980-05-04');
  await expectReadable(page);
  await page.getByRole('button', { name: 'Continuer' }).click();
  await repondre(page, /^Beaucoup/);
  for (let i = 0; i < 3; i++) {
    await reloadAndStay(page);
    await repondre(page, 'Jamais');
  }
  await expectReadable(page);

  // The check is lost on its way: the answer stays, and is sent again.
  await demo.fault({ path: 'affichageQuestionComplementaire', status: 504, once: true });
  await page.getByRole('radio', { name: 'Jamais' }).click();
  await page.getByRole('button', { name: 'Continuer' }).click();
  await expect(page.getByRole('alert')).toContainText("n'est pas arrivée");
  await repondre(page, 'Jamais');
  await expect(page).toHaveURL(/questions-complementaires\/question1$/);
  await repondre(page, 'Moins risqué');
  await repondre(page, 'Oui, cela arrive');
  for (let i = 0; i < 3; i++) await repondre(page, 'Vrai');

  await repondre(page, "D'accord");
  await repondre(page, "D'accord");
  await repondre(page, '15 %');
  await reloadAndStay(page);
  await repondre(page, '20 %');
  await expectReadable(page);
  await repondre(page, /900/);
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Deux de vos réponses ne vont pas ensemble');
  await expectReadable(page);
  await page.getByRole('link', { name: 'Revoir ces deux réponses' }).click();
  await repondre(page, "Pas d'accord");
  await repondre(page, "D'accord");
  await repondre(page, '15 %');
  await repondre(page, '20 %');
  await repondre(page, /900/);
  await expect(page).toHaveURL(/situation$/);
  await repondre(page, 'Une part importante');
  await reloadAndStay(page);

  // Stored, but the answer is lost: it counts once.
  await demo.fault({ path: 'profilRisque', done: true, status: 504, once: true });
  await page.getByRole('radio', { name: 'Beaucoup' }).click();
  await page.getByRole('button', { name: 'Découvrir mon profil' }).dblclick();
  await expect(page).toHaveURL(/profil\/epargnant$/);
  await expect(page.getByRole('heading', { name: 'Équilibré' })).toBeVisible();
  await expectReadable(page);
  expect(await envoyes(demo, /profilRisque$/)).toEqual([
    { noteQuestionnaire: 15, codeQuestionnaire: 'DIVEP-EQUILIBRE', versionQuestionnaire: 'v0' },
  ]);

  const [rempli] = await envoyes<Survey>(demo, /calculNiveauRisque$/);
  const { blocs } = rempli;
  expect(rempli, 'what has no value comes back without one').toMatchObject({ version: 'DIVEP-3', fin: null });
  expect(blocs[3].sousBlocs[1].questionPrincipale[0].questions[0].reponses[0]).toBeNull();
  const reponses = blocs.map(({ sousBlocs }) => sousBlocs.map((sousBloc) => sousBloc.reponses!));
  expect(reponses.flat(2)).toHaveLength(14);
  expect(reponses[0][0][0]).toMatchObject({ codeReponse: [], valeur: '1980-05-04T00:00:00.000Z' });
  expect(reponses[1][1][0]).toMatchObject({ codeReponse: ['jamais', 'jamais1', 'jamais2', 'jamais3'], valeur: 0 });
  expect(reponses[2][1].map(({ codeReponse }) => codeReponse[0])).toEqual(['regul1', 'poucentage2']);
  expect(reponses[2][2].map(({ codeReponse }) => codeReponse[0])).toEqual(['pourcentage2', 'medium']);

  // The attempt is over, and nothing of it opens again.
  await page.goBack();
  await expect(page).toHaveURL(/dashboard$/);
});

it('Back onto the page that compares two answers leads to the question after it', async ({ page }) => {
  await logInTo(page, '/profil/epargnant');
  await commencer(page, 'Répondre aux questions');
  await goOn(page);
  await repondre(page, /^Beaucoup/);
  for (let i = 0; i < 4; i++) await repondre(page, 'Jamais');
  // Questions that some are not asked make the way no longer.
  await expect(page.getByRole('img', { name: 'Étape 7 sur 19' })).toBeVisible();
  await repondre(page, 'Moins risqué');
  await repondre(page, 'Oui, cela arrive');
  for (let i = 0; i < 3; i++) await repondre(page, 'Vrai');
  for (const reponse of ["D'accord", "D'accord", '15 %', '20 %', /900/]) await repondre(page, reponse);
  const garder = page.getByRole('button', { name: 'Garder mes réponses' });
  await garder.click();
  await expect(page).toHaveURL(/situation$/);
  await page.goBack();
  await garder.click();
  await expect(page).toHaveURL(/situation$/);
  await repondre(page, 'Une part importante');
  await page.getByRole('radio', { name: 'Beaucoup' }).click();
  await page.getByRole('button', { name: 'Découvrir mon profil' }).click();
  await expect(page).toHaveURL(/profil\/epargnant$/);
});

it('the way back from questions that were loaded anew leads out of them', async ({ page }) => {
  await logInTo(page, '/mes-outils/choix-placement');
  await page.goto('/#/profil/epargnant');
  await commencer(page, 'Répondre aux questions');
  await reloadAndStay(page);
  await page.getByRole('link', { name: 'Retour' }).click();
  await expect(page).toHaveURL(/profil\/epargnant$/);
  await page.getByRole('button', { name: 'Retour' }).click();
  await expect(page).toHaveURL(/choix-placement$/);
});

it('a day takes five questionnaires, and no question opens without consent', async ({ page, demo }) => {
  await demo.putSaver(CAMILLE, { individu: { nbPcoMifDateDuJour: 5 } });
  await logInTo(page, '/profil/epargnant/risque/gains');
  await expect(page).toHaveURL(/profil\/epargnant$/);
  await expect(page.getByText('déjà répondu cinq fois')).toBeVisible();
  await expect(page.getByRole('button', { name: /^Répondre/ })).toHaveCount(0);
});

/** Up to the risk that the saver accepts. */
async function versProfil(page: Page) {
  await page.goto('/#/divep');
  await page.getByRole('radio', { name: /^PEE/ }).check();
  await page.getByRole('button', { name: 'Commencer' }).click();
  await page.getByRole('radio', { name: 'Acheter un logement' }).check();
  await goOn(page);
  await page.getByLabel('Dans combien de temps').selectOption('8 ans');
  // At once: nothing that was chosen comes late.
  await goOn(page);
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Quel risque');
  await page.getByText('Pourquoi cette question').click();
  await expect(page.getByText("jusqu'où aller")).toBeVisible();
}

const expectEtape = (page: Page, etape: string) =>
  expect(page.getByRole('img', { name: `Étape ${etape}` })).toBeVisible();

it('who keeps the profile passes the questions about risk, also when they were begun', async ({ page }) => {
  await logIn(page, ADELE);
  await versProfil(page);
  await expectEtape(page, '3 sur 5');
  await commencer(page, 'Répondre à nouveau');
  await expectEtape(page, '4 sur 25');
  await page.getByRole('link', { name: 'Retour' }).click();
  await expectEtape(page, '3 sur 5');
  await goOn(page);
  await expectEtape(page, '4 sur 5');
  await page.getByRole('link', { name: 'Retour' }).click();
  await expect(page).toHaveURL(/divep\/profil$/);
});

it('the questions about risk are steps of the advice, which only goes on', async ({ page, demo }) => {
  await demo.putSaver(ADELE, { individu: { statutPcoMif: '' } });
  await logIn(page, ADELE);
  await versProfil(page);
  await expectEtape(page, '3 sur 25');
  await commencer(page, 'Répondre aux questions');
  await expectEtape(page, '4 sur 25');
  await goOn(page);
  await repondre(page, /^Beaucoup/);
  for (let i = 0; i < 3; i++) await repondre(page, 'Parfois');
  await repondre(page, 'Jamais');
  // Those that are not asked are passed.
  await expectEtape(page, '15 sur 25');
  for (const reponse of ["D'accord", "D'accord", '15 %', '20 %', /900/]) await repondre(page, reponse);
  await expectEtape(page, '20 sur 25');
  await goOn(page, 'Garder mes réponses');
  await expectEtape(page, '21 sur 25');
  await page.goBack();
  await expectEtape(page, '21 sur 25');
  await goOn(page, 'Garder mes réponses');
  await reloadAndStay(page);
  await repondre(page, 'Une part importante');
  await expectEtape(page, '22 sur 25');
  await repondre(page, 'Un peu', 'Découvrir mon profil');
  await page.getByRole('link', { name: 'Revenir à mon projet' }).click();
  await expectEtape(page, '23 sur 25');
  await reloadAndStay(page);
  await expectEtape(page, '23 sur 25');
  await page.getByRole('link', { name: 'Retour' }).click();
  await expectEtape(page, '2 sur 25');
  await goOn(page);
  await page
    .getByRole('radio', { name: /^Prudent/ })
    .first()
    .check();
  await goOn(page);
  await expectEtape(page, '24 sur 25');
});

it('the profile has its name also where its date is not known', async ({ page, demo }) => {
  await demo.putSaver(ADELE, { individu: { individuProfilDto: { dateQuestionnaire: '' } } });
  await logIn(page, ADELE);
  await versProfil(page);
  await expect.poll(() => read(page)).toContain("Votre profil d'épargnant : Équilibré. Gardez");
});

async function versValidation(page: Page) {
  await versProfil(page);
  await goOn(page);
  await expect(page.getByRole('heading', { name: 'Fonds par fonds' })).toBeVisible();
  await goOn(page);
  await expect(page.getByText('Vous vendez')).toBeVisible();
  for (const box of await page.getByRole('checkbox').all()) await box.check();
}

const euros = (text: string) =>
  [...text.matchAll(/([\d\s]+,\d\d)\s€/g)].map(([, montant]) => Number(montant.replace(/\s/g, '').replace(',', '.')));
const envois = (demo: Demo) => envoyes<OrdreDivep>(demo, /individu\/divep$/);

test('savings are advised: what it could bring, what it costs, what is sold and bought', async ({ page, demo }) => {
  test.slow();
  await logIn(page, ADELE);
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('link', { name: 'Voir mes conseils de placement' }).click();
  await page.getByRole('radio', { name: /^PEE/ }).check();
  await expect(page.getByText(/Sur les 12\s500,00\s€ de ce plan, notre conseil porte sur 10\s000,00\s€/)).toBeVisible();
  await expect(page.getByRole('listitem').filter({ hasText: 'Prix du conseil' })).toContainText('12,50');
  await expectReadable(page);

  await demo.fault({ path: 'admissionDivEp', status: 503, once: true });
  await page.getByRole('button', { name: 'Commencer' }).click();
  await expect(page.getByRole('alert')).toContainText('Rien n');
  await page.getByRole('button', { name: 'Commencer' }).click();
  await expect(page.getByRole('img', { name: 'Étape 1 sur 5' })).toBeVisible();
  await page.getByRole('radio', { name: 'Acheter un logement' }).check();
  await reloadAndStay(page);
  await expectReadable(page);
  await goOn(page);

  await expect(page.getByRole('img', { name: 'Étape 2 sur 5' })).toBeVisible();
  await page.getByLabel('Dans combien de temps').selectOption('8 ans');
  const annee = getAnnee() + 8;
  await expect(page.getByLabel('Année')).toHaveValue(String(annee));
  await page.getByLabel('Année').selectOption(String(annee - 3));
  await expect(page.getByLabel('Dans combien de temps')).toHaveValue('5');
  await page.getByLabel('Dans combien de temps').selectOption('8 ans');
  await reloadAndStay(page);
  await expectReadable(page);
  await goOn(page);

  await expect(page.getByRole('img', { name: 'Étape 3 sur 5' })).toBeVisible();
  await expect(page.getByRole('radio', { name: 'Équilibré' })).toBeChecked();
  await expect(page.getByRole('radio', { disabled: true })).toHaveCount(2);
  await reloadAndStay(page);
  await expectReadable(page);

  await demo.fault({ path: 'repartitionCible', status: 503, once: true });
  await goOn(page);
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(page.getByText("C'est un calcul, pas une promesse")).toBeVisible();
  const annees = page.getByRole('table', { name: 'Ce que votre argent pourrait devenir' }).getByRole('row');
  await expect(annees).toHaveCount(12);
  await page.getByRole('button', { name: 'Régions du monde' }).click();
  await expect(page.getByRole('row', { name: /Europe/ }).first()).toBeVisible();
  // A projection is shown whole, or not at all.
  const trouee = { serie: [{ data: [0] }, {}, {}, {}, {}] };
  await demo.fault({ path: 'rendementDivep', status: 200, body: trouee, once: true });
  await reloadAndStay(page);
  await expect(page.getByText('pourrait devenir n')).toBeVisible();
  await reloadAndStay(page);
  await expect(page.getByText("C'est un calcul, pas une promesse")).toBeVisible();
  await expectReadable(page);
  await goOn(page);

  await reloadAndStay(page);
  const mois = `${jour().slice(5, 7)}/${annee}`;
  await expect(page.getByRole('listitem').filter({ hasText: 'Date visée' })).toContainText(
    `${new Date(jour()).toLocaleDateString('fr', { month: 'long' })} ${annee}`,
  );
  const ligne = (titre: string) => page.getByRole('listitem').filter({ hasText: titre });
  await expect(ligne('Vous vendez')).toContainText(/5\s504,38\s€/);
  await expect(ligne('Frais').first()).toContainText('12,50');
  await expect(ligne('Placé dans')).toContainText(/5\s491,88\s€/);
  const somme = (montants: number[]) => Math.round(montants.reduce((a, b) => a + b, 0) * 100);
  const frais = euros(await page.locator('app-frais-conseil').innerText());
  expect(somme(frais.slice(1, 3))).toBe(somme(frais.slice(3)));
  await expectReadable(page);

  await expect(page.getByRole('button', { name: 'Envoyer', exact: true })).toBeDisabled();
  for (const box of await page.getByRole('checkbox').all()) await box.check();
  // The price was read: it is signed though it can't be read again.
  await demo.fault({ path: 'tarifDivep', status: 503 });
  await expect(page.getByText('Ce conseil coûte 12,50 €.')).toBeVisible();
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await expect(page.getByRole('dialog')).toContainText('Ce conseil coûte 12,50 €.');
  await page.getByLabel('Code envoyé').fill('000000');
  await page.getByRole('dialog').getByRole('button', { name: 'Confirmer' }).click();
  await expect(page.getByRole('dialog').getByRole('alert')).toContainText("n'est pas le bon");
  await expect(page.getByLabel('Code envoyé')).toBeFocused();
  await confirmByCode(page, demo);
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Votre demande est enregistrée');
  await expectReadable(page);
  expect((await envois(demo)).at(-1)).toMatchObject({
    codeProjet: 'ES_RES_PRC',
    idDispositif: '4601',
    profil: 'DIVEP-EQUILIBRE',
    dateEcheance: `01/${mois}`,
    context: 'INIT',
    securityType: 'sms',
  });

  // The project has left; the plan now has it.
  await reloadAndStay(page);
  await page.goBack();
  await expect(page).not.toHaveURL(/validation|proposition/);
  await page.goto('/#/divep');
  await page.getByRole('radio', { name: /^PEE.*en cours de mise en place/ }).check();
  await page.getByRole('button', { name: 'Voir mon projet' }).click();
  await expect(page.getByText('Vous pourrez modifier votre projet quand elle sera terminée')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Modifier mon projet' })).toBeDisabled();
  await page.goto('/#/dispositif/PEE501');
  await expect(page.getByText('Sera placé selon notre conseil')).toBeVisible();
  const [{ idOpeInd: operation }] = (await (await page.request.get(`/demo/savers/${ADELE}`)).json()).operations;
  await demo.jour({ operation, statut: 'CPTA' });
  await logInTo(page, '/divep', ADELE);
  await page.getByRole('radio', { name: /^PEE/ }).check();
  await page.getByRole('button', { name: 'Voir mon projet' }).click();
  await expect(page.getByRole('row', { name: /^Monétaire.*(19|20),\d\d\s%.*20,00\s%/ })).toBeVisible();
  await expectReadable(page);
});

it('a price that comes late is told on the way; advice whose answer was lost can be stopped', async ({
  page,
  demo,
}) => {
  await demo.fault({ path: 'tarifDivep', delay: 60_000 });
  await demo.fault({ path: 'individu/projetsDivep', status: 500 });
  await logInTo(page, '/mes-outils/choix-placement', ADELE);
  const arrets = page.getByRole('button', { name: 'Arrêter' });
  await expect(page.getByText('sur quels plans nous vous conseillons')).toBeVisible();
  await expect(arrets).toHaveCount(0);
  await demo.repair();
  await demo.fault({ path: 'tarifDivep', delay: 60_000 });
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(arrets).toHaveCount(1);
  await versProfil(page);
  await demo.repair();
  await goOn(page);
  await expect(page.getByRole('listitem').filter({ hasText: 'Prix du conseil' })).toContainText('12,50');
  await goOn(page);
  await expect(page.getByText('Vous vendez')).toBeVisible();
  for (const box of await page.getByRole('checkbox').all()) await box.check();
  await demo.fault({ path: 'individu/divep$', done: true, status: 504 });
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await page.goto('/#/mes-outils/choix-placement');
  await expect(arrets).toHaveCount(2);

  // Money that is sold, and placed some days later, is still there.
  await demo.jour({ jour: joursOuvresApres(jour(), 2) });
  await logInTo(page, '/divep', ADELE);
  await page.getByRole('radio', { name: /^PEE.*en cours de mise en place.*12\s\d{3},\d\d/ }).check();
  const enRoute = page.getByText(/^Dont .* en cours de placement/);
  await expect(enRoute).toBeVisible();
  await page.getByRole('button', { name: 'Voir mon projet' }).click();
  await expect(enRoute).toBeVisible();
  await expect(page.getByText(/^À la date visée, vos 10\s\d{3},\d\d/)).toBeVisible();
  await expectReadable(page);
});

it('a price that nobody could tell before is told by the confirmation', async ({ page, demo }) => {
  await demo.fault({ path: 'tarifDivep', status: 500 });
  await logIn(page, ADELE);
  await versValidation(page);
  await expect(page.getByText("Le prix de ce conseil n'est pas connu")).toBeVisible();
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect(page.getByText(/^5\s504,38\s€ changent de fonds.* Ce conseil coûte 12,50\s€\.$/)).toBeVisible();
});

it('the last page tells a plan apart from one of the same name', async ({ page, demo }) => {
  const { plans }: Saver = await (await page.request.get(`/demo/savers/${ADELE}`)).json();
  await demo.putSaver(ADELE, { plans: [...plans, pee('502', [], { idDispositif: '9902' })] });
  await logIn(page, ADELE);
  await versValidation(page);
  await expect(page.getByText(/changent de fonds dans votre PEE \(Ateliers du Lac\)/)).toBeVisible();
  await expect(page.getByText('PEE', { exact: true })).toHaveCount(0);
});

it('advice that is stopped stays so, and its order goes on until it is cancelled', async ({ page, demo }) => {
  const regulier = {
    ...{ id: 'R', statut: 'VALIDE', idEnt: '501', frequence: 'Mensuelle' as const, natureFiscale: 'COURT_TERME' },
    ...{ montant: 6000, montantRestant: 10_700, nombreRachatsGeneres: 0 },
    ...{ dateProchaineExecution: minuit(joursOuvresApres(jour(), 3)), dateMiseEnPlace: minuit(jour(-9)) },
    instructionsProgramme: [{ libelleDispositifMetier: 'PEE' }],
  };
  await demo.putSaver(ADELE, { rachatsProgrammes: [regulier] });
  await logInTo(page, '/divep', ADELE);
  await versValidation(page);
  // What it sells is not there on that day.
  await expect(page.getByText(/retrait régulier du .* sera d'environ .* au lieu de 6\s000/)).toBeVisible();
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  const getSaver = async (): Promise<Saver> => (await page.request.get(`/demo/savers/${ADELE}`)).json();
  const dialog = page.getByRole('dialog');
  const arreter = async () => {
    await page.goto('/#/mes-outils/choix-placement');
    await expect(page.getByRole('button', { name: /Changement de fonds/ })).toBeVisible();
    await page.getByRole('listitem').filter({ hasText: 'PEE' }).getByRole('button', { name: 'Arrêter' }).click();
    await expect(dialog).toContainText('continue');
  };
  // Its price is there: it can't be taken back any more.
  const { operations = [] } = await getSaver();
  const [ordre, ...autres] = operations;
  await demo.putSaver(ADELE, { operations: [{ ...ordre, statut: 'VALIDE', operationAnnulable: false }, ...autres] });
  await arreter();
  await expect(dialog).not.toContainText('annule');
  await dialog.getByRole('button', { name: 'Retour' }).click();
  await demo.putSaver(ADELE, { operations });
  await page.reload();
  await arreter();
  await expect(dialog).toContainText('annulez-la');
  await expect(dialog).not.toContainText("rien n'est vendu");
  await dialog.getByRole('button', { name: 'Arrêter le conseil' }).click();
  await expect(page.getByText(/est arrêté. L'opération en cours sur ce plan continue/)).toBeVisible();
  await expectReadable(page);
  await page.getByRole('button', { name: /Changement de fonds/ }).click();
  await dialog.getByRole('button', { name: /^Annuler/ }).click();
  await dialog.getByRole('button', { name: 'Oui, annuler' }).click();
  await expect.poll(async () => (await getSaver()).operations![0].statut).toBe('ANNULE');
  expect((await getSaver()).projetsDivep![0].statutProjet).toBeUndefined();
  await expect(page.getByText('est arrêté. Votre épargne reste placée comme avant.')).toBeVisible();
});

test('an order whose answer is lost leaves once, and moves what was signed in a plan that is closed', async ({
  page,
  demo,
}) => {
  const { plans }: Saver = await (await page.request.get(`/demo/savers/${ADELE}`)).json();
  const [pee, ...autres] = plans;
  const ferme = { ...pee, flagDispositifActif: false };
  // A pocket of the same plan is open, and offers less.
  await demo.putSaver(ADELE, {
    plans: [ferme, { ...pee, idDispositif: '4603', avoirs: [], offre: ['104'] }, ...autres],
  });
  await logInTo(page, '/divep', ADELE);
  await versValidation(page);

  // Another window has sent one for this plan meanwhile.
  const { projetsDivep = [] }: Saver = await (await page.request.get(`/demo/savers/${ADELE}`)).json();
  const [libre, suivi] = projetsDivep;
  await demo.putSaver(ADELE, { projetsDivep: [{ ...suivi, ...libre, statutProjet: 'INIT' }, suivi] });
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await confirmByCode(page, demo);
  await expect(page.getByText('Ce conseil est déjà parti')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Envoyer', exact: true })).toBeDisabled();
  expect(await envois(demo)).toHaveLength(0);
  await demo.putSaver(ADELE, { projetsDivep });
  await page.reload();
  await expect(page.getByText('Vous vendez')).toBeVisible();
  for (const box of await page.getByRole('checkbox').all()) await box.check();

  await demo.fault({ path: 'individu/divep$', done: true, status: 504 });
  await page.getByRole('button', { name: 'Envoyer', exact: true }).dblclick();
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect(page.getByText(/5\s504,38\s€/).first()).toBeVisible();
  await demo.repair();
  await page.reload();
  await expect(page.getByText(/5\s504,38\s€/).first()).toBeVisible();
  await expect(page.getByRole('button', { name: 'Envoyer', exact: true })).toHaveCount(0);
  expect(await envois(demo)).toHaveLength(1);
  const { operations = [] }: Saver = await (await page.request.get(`/demo/savers/${ADELE}`)).json();
  expect(Number(operations[0].montantBrut)).toBeCloseTo(5504.38, 0);
});

test('a more cautious profile takes back the riskier choice', async ({ page, demo }) => {
  await demo.putSaver(ADELE, { individu: { individuProfilDto: { codeQuestionnaire: 'DIVEP-DYNAMIQUE-1' } } });
  await logInTo(page, '/divep', ADELE);
  await versProfil(page);
  await expect(page.getByRole('radio', { name: /^Dynamique/ })).toBeChecked();
  await commencer(page, 'Répondre à nouveau');
  await expect(page).toHaveURL(/divep\/profil\/risque/);
  // Given up, and begun anew.
  await page.getByRole('button', { name: 'Continuer' }).click();
  for (const etape of [/date-naissance$/, /profil$/]) {
    await page.getByRole('link', { name: 'Retour' }).click();
    await expect(page).toHaveURL(etape);
  }
  await commencer(page, 'Répondre à nouveau');
  await page.getByLabel('Date de naissance').fill('1970-05-04');
  // An earlier profile is no result of these answers.
  await page.goto('/#/divep/profil/risque/synthese');
  await expect(page).toHaveURL(/divep\/profil$/);
  await page.goBack();
  await expect(page.getByLabel('Date de naissance')).toHaveValue('1970-05-04');
  await page.getByRole('button', { name: 'Continuer' }).click();
  await repondrePrudemment(page);
  await repondre(page, 'Un peu', 'Découvrir mon profil');
  await expect(page.getByRole('heading', { name: 'Prudent' })).toBeVisible();
  await expectReadable(page);
  await page.getByRole('link', { name: 'Revenir à mon projet' }).click();
  await expect(page.getByRole('radio', { disabled: true })).toHaveCount(3);
  await expect(page.getByRole('radio', { checked: true })).toHaveCount(0);
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  // The questions are over: Back passes over them.
  for (const etape of [/risque\/synthese$/, /profil$/, /echeance$/]) {
    await page.goBack();
    await expect(page).toHaveURL(etape);
  }
  await page.goto('/#/divep/validation');
  await expect(page).toHaveURL(/divep$/);
});

it('a link opens a project, and leads those it is not for to the start', async ({ page, demo }) => {
  const echeance = `${jourDansMois(30).slice(0, 7)}-15`;
  const { projetsDivep } = await (await page.request.get(`/demo/savers/${ADELE}`)).json();
  projetsDivep[1].dtEcheanceProjet = minuit(echeance);
  await demo.putSaver(ADELE, { projetsDivep });
  await logInTo(page, '/divep/consultation?code=PERCO501', ADELE);
  await expect(page.getByText(/Du 1er mars \d{4} au .*\s:\s\+\s\d/)).toBeVisible();
  await expectReadable(page);
  expect(await envoyes(demo, /repartitionCible$/)).toEqual([
    { horizon: 3, profil: 'DIVEP-PRUDENT-2', idDispositif: '4602', codeProjet: 'ER_RET' },
  ]);
  expect(await demo.requests(/&nbMois=54$/)).not.toEqual([]);
  await demo.fault({ path: 'rendementDivep', status: 500, once: true });
  await page.reload();
  await expect(page.getByRole('alert')).toContainText('pourrait devenir n');
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(page.getByText("C'est un calcul, pas une promesse")).toBeVisible();

  await page.getByRole('button', { name: 'Modifier mon projet' }).click();
  await expect(page.getByRole('radio', { name: 'Préparer ma retraite' })).toBeChecked();
  await page.getByRole('link', { name: 'Retour' }).click();
  await expect(page).toHaveURL(/consultation/);

  await page.goto('/#/divep/consultation?code=INCONNU');
  await expect(page).toHaveURL(/divep$/);
  // The plan that a link names counts, not the one looked at before.
  await page.goto('/#/divep?code=PEE501');
  await expect(page.getByRole('radio', { name: /^PEE/ })).toBeChecked();
  await page.getByRole('radio', { name: /^PER/ }).check();
  await page.reload();
  await expect(page.getByRole('radio', { name: /^PER/ })).toBeChecked();
  await demo.putSaver(ADELE, {
    individu: { idEntreprise: '502', adressePrincipaleDto: { pays: 'ETATS-UNIS' } },
  });
  await page.goto('/#/divep/consultation?code=PERCO501');
  await page.reload();
  await expect(page).toHaveURL(/divep$/);
  await expect(page.getByRole('alert')).toBeVisible();
  await expect(page.getByRole('radio')).toHaveCount(0);
  await expectReadable(page);
});

it('who lives in the States keeps what was chosen while the employer does not answer', async ({ page, demo }) => {
  await demo.putSaver(ADELE, { individu: { adressePrincipaleDto: { pays: 'ETATS-UNIS' } } });
  await logInTo(page, '/divep', ADELE);
  await page.getByRole('radio', { name: /^PER/ }).check();
  await demo.fault({ path: 'api/entreprise/501$', status: 500, once: true });
  await page.reload();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(page.getByRole('radio', { name: /^PER/ })).toBeChecked();
});

it('a saver without a confirmed address is told so, also on the way', async ({ page, demo }) => {
  await logInTo(page, '/divep', ADELE);
  await versProfil(page);
  await demo.putSaver(ADELE, { individu: { individuProfilDto: { statutEmail: 'A_INTEG' } } });
  await page.reload();
  await expect(page).toHaveURL(/divep$/);
  await page.getByRole('radio', { name: /^PEE/ }).check();
  await expect(page.getByText('Confirmez d')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Commencer' })).toBeDisabled();
  await page.getByRole('radio', { name: /^PER/ }).check();
  await page.getByRole('button', { name: 'Voir mon projet' }).click();
  await expect(page.getByRole('button', { name: 'Modifier mon projet' })).toBeDisabled();
});

it('a profile that is no longer valid is worked out anew first', async ({ page, demo }) => {
  const expire = { questionnaires: [{ id: '1', statut: 'A_REVALIDER' }] };
  await demo.putSaver(ADELE, expire);
  await logInTo(page, '/divep', ADELE);
  await versProfil(page);
  await expect(page.getByText('répondez à nouveau aux questions')).toBeVisible();
  await expect(page.getByRole('radio')).toHaveCount(0);
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();

  // The answers get lost: the former profile is no result of theirs.
  await commencer(page, 'Répondre à nouveau');
  await goOn(page);
  await repondrePrudemment(page);
  await demo.fault({ path: 'profilRisque', status: 504 });
  await page.getByRole('radio', { name: 'Un peu' }).click();
  await page.getByRole('button', { name: 'Découvrir mon profil' }).click();
  await page.getByRole('button', { name: 'Faire une autre demande' }).click();
  await expect(page).toHaveURL(/divep\/profil$/);
  await expect(page.getByRole('button', { name: 'Répondre à nouveau' })).toBeEnabled();
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  await demo.repair();

  await demo.putSaver(ADELE, { ...expire, individu: { nbPcoMifDateDuJour: 5 } });
  await page.reload();
  await expect(page.getByText('déjà répondu cinq fois')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Répondre à nouveau' })).toHaveCount(0);
  await expect(page.getByRole('radio')).toHaveCount(0);
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
});

const PROFILS_CHANGES: [cas: string, change: Parameters<Demo['putSaver']>[1], raison: string][] = [
  ['has expired', { questionnaires: [{ id: '1', statut: 'A_REVALIDER' }] }, "n'est plus valable"],
  ['is more cautious', { individu: { individuProfilDto: { codeQuestionnaire: 'DIVEP-PRUDENT-1' } } }, 'trop élevé'],
];

for (const [cas, change, raison] of PROFILS_CHANGES) {
  test(`the last page says that the profile ${cas} meanwhile, and leads to it`, async ({ page, demo }) => {
    await logInTo(page, '/divep', ADELE);
    await versProfil(page);
    await goOn(page);
    await expect(page.getByRole('heading', { name: 'Fonds par fonds' })).toBeVisible();
    await demo.putSaver(ADELE, change);
    await goOn(page);
    await expect(page.getByText(raison)).toBeVisible();
    await expect(page.getByRole('button', { name: 'Envoyer', exact: true })).toBeDisabled();
    await expectReadable(page);
    await page.getByRole('link', { name: 'Revoir le risque accepté' }).click();
    await expect(page.getByRole('heading', { level: 1 })).toContainText('Quel risque');
    await expect(page.getByRole('radio', { checked: true })).toHaveCount(0);
  });
}

it('of a plan with several pockets, advice tells which one it moves', async ({ page, demo }) => {
  const poche = (idDispositif: string, naturePoche: string, montant: number) =>
    perCol('501', [avoir('101', montant, '2060-01-01')], { idDispositif, naturePoche });
  await demo.putSaver(ADELE, {
    plans: [poche('4602', 'ES', 5400), poche('4603', 'VVNDF', 1000)],
    projetsDivep: [{ idDispositif: '4602', statutDivep: 'OUVERT' }],
  });
  await logInTo(page, '/divep', ADELE);
  await expect(page.getByRole('radio'), 'the only plan').toBeChecked();
  await expect(page.getByText(/Sur les 6\s400,00\s€ de ce plan, notre conseil porte sur 5\s400,00\s€/)).toBeVisible();
  await page.getByText('Quel argent est concerné').click();
  await expect(page.getByText(/partie «\sépargne salariale\s»/)).toBeVisible();
});

it('savings that have moved away from their advice say so, or that nobody could tell', async ({ page, demo }) => {
  const derive = page.getByText('Vos placements se sont éloignés de notre conseil');
  const inconnue = page.getByText("Nous n'avons pas pu vérifier si vos placements suivent toujours notre conseil");
  await demo.fault({ path: 'categories=DIVEP-CENTRE', status: 500 });
  await logInTo(page, '/divep', INES);
  await expect(inconnue).toBeVisible();
  await page.getByRole('radio', { name: /^PER collectif/ }).check();
  await page.getByRole('button', { name: 'Voir mon projet' }).click();
  await expect(page).toHaveURL(/consultation$/);
  await expect(inconnue).toBeVisible();
  await demo.repair();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(derive).toBeVisible();
  await expect(inconnue).toHaveCount(0);
  await page.goto('/#/divep');
  await expect(derive).toBeVisible();
});

test('what holds advice back is told as it is, and a date that has passed is worked out over one year', async ({
  page,
}) => {
  await logInTo(page, '/divep', INES);
  await page.getByRole('radio', { name: /^PEE/ }).check();
  await expect(page.getByText('ne peut pas changer de fonds en ce moment')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Commencer' })).toBeDisabled();
  await page.getByRole('radio', { name: /^PER collectif/ }).check();
  await expect(page.getByText(/^Notre conseil porte sur tout ce plan, 7\s000,00\s€/)).toBeVisible();
  await page.getByRole('button', { name: 'Voir mon projet' }).click();
  await expect(page.getByText(/^Dans un an, vos 7.000,00.€/)).toBeVisible();
  await expectReadable(page);
  await page.getByRole('button', { name: 'Modifier mon projet' }).click();
  await goOn(page);
  await page.getByLabel('Dans combien de temps').selectOption({ index: 3 });
  await goOn(page);
  await expect(page.getByRole('radio', { name: /^Prudent/ })).toBeChecked();
  await expect(page.getByText('établi le')).toHaveCount(0);
});

it('of advice that savings follow already, nobody tells a sale', async ({ page, demo }) => {
  const avoirs = ['101', '102', '103'].map((id, i) => avoir(id, [700, 250, 50][i]));
  await demo.putSaver(ADELE, {
    individu: { individuProfilDto: { codeQuestionnaire: 'DIVEP-PRUDENT-1' } },
    plans: [pee('501', avoirs, { idDispositif: '4601' })],
  });
  await logIn(page, ADELE);
  await versProfil(page);
  await goOn(page);
  await expect(page.getByRole('heading', { name: 'Fonds par fonds' })).toBeVisible();
  await goOn(page);
  await expect(page.getByText('rien ne sera vendu')).toBeVisible();
  await expect(page.getByText('la vente de vos parts')).toHaveCount(0);
  await page.getByRole('checkbox').check();
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect(page.getByText('la vente de vos parts')).toHaveCount(0);
  await page.goto('/#/dashboard');
  await page.getByRole('button', { name: /^Conseil/ }).click();
  await expect(page.getByRole('dialog')).toContainText('Conseil mis en place');
  await expect(page.getByRole('dialog')).not.toContainText('Vente');
});

it('who can be advised on none of the plans has a number to call', async ({ page }) => {
  await logInTo(page, '/divep', CAMILLE);
  await expect(page.getByText('aucun de vos plans')).toBeVisible();
  await expect(page.locator('main a[href^="tel:"]')).toBeVisible();
});

it('a project without money misses no projection', async ({ page, demo }) => {
  const { plans } = await (await page.request.get(`/demo/savers/${ADELE}`)).json();
  plans[1].avoirs = [];
  await demo.putSaver(ADELE, { plans });
  await demo.fault({ path: 'rendementDivep', status: 500 });
  await logInTo(page, '/divep/consultation?code=PERCO501', ADELE);
  await expect(page.getByText("Nous ne pouvons pas déplacer l'argent")).toBeVisible();
  await expect(page.getByText('Les performances passées')).toBeVisible();
  await expect(page.getByRole('alert')).toHaveCount(0);
});

test('no advice is sold for money that it can not move', async ({ page, demo }) => {
  const { plans } = await (await page.request.get(`/demo/savers/${ADELE}`)).json();
  // The company's own shares stay where they are.
  plans[0].avoirs = plans[0].avoirs.filter(({ idFonds }: { idFonds: string }) => idFonds === '106');
  await demo.putSaver(ADELE, { plans });
  await logInTo(page, '/divep', ADELE);
  await page.getByRole('radio', { name: /^PEE/ }).check();
  await expect(page.getByText('Pas de conseil possible ici')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Commencer' })).toBeDisabled();
  // Who could not read it there reads it before anything is bought.
  await demo.fault({ path: 'api/entreprise/.*/dispositifs', status: 500 });
  await page.reload();
  await versProfil(page);
  await demo.repair();
  await goOn(page);
  await expect(page.getByText("Nous ne pouvons pas déplacer l'argent")).toBeVisible();
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
});
