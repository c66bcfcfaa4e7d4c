import { type Page } from '@playwright/test';
import type { Survey } from '../src/app/core/questionnaire/questionnaire.model.ts';
import { type Demo, expect, expectReadable, logIn, reloadAndStay, test } from './support.ts';

const CAMILLE = '12345678';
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

async function commencer(page: Page, bouton: string) {
  await page.getByRole('button', { name: bouton }).click();
  await page.getByRole('dialog').getByRole('button', { name: "J'accepte" }).click();
  await expect(page).toHaveURL(/date-naissance$/);
}

const envoyes = async (demo: Demo, fin: string) =>
  (await demo.requests()).filter(({ url, method }) => url.endsWith(fin) && method !== 'GET').map(({ body }) => body);

test('a saver finds out how much risk suits them: one question a screen, two taps each', async ({ page, demo }) => {
  await page.setViewportSize(PHONE);
  await logIn(page);
  await page.goto('/#/profil');
  await page.getByRole('link', { name: "Votre profil d'épargnant" }).click();
  await expect(page.getByText("Vous n'avez pas encore de profil")).toBeVisible();
  await expectReadable(page);
  await page.getByRole('button', { name: 'Répondre aux questions' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Je refuse' }).click();
  await expect(page.getByRole('dialog')).toBeHidden();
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
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Deux de vos réponses se contredisent');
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
  expect(await envoyes(demo, 'profilRisque')).toEqual([
    { noteQuestionnaire: 15, codeQuestionnaire: 'DIVEP-EQUILIBRE', versionQuestionnaire: 'v0' },
  ]);

  const [{ blocs }] = (await envoyes(demo, 'calculNiveauRisque')) as Survey[];
  const reponses = blocs.map(({ sousBlocs }) => sousBlocs.map((sousBloc) => sousBloc.reponses!));
  expect(reponses.flat(2)).toHaveLength(14);
  expect(reponses[0][0][0]).toMatchObject({ codeReponse: [], valeur: '1980-05-04T00:00:00.000Z' });
  expect(reponses[1][1][0]).toMatchObject({ codeReponse: ['jamais', 'jamais1', 'jamais2', 'jamais3'], valeur: 0 });
  expect(reponses[2][1].map(({ codeReponse }) => codeReponse[0])).toEqual(['regul1', 'poucentage2']);
  expect(reponses[2][2].map(({ codeReponse }) => codeReponse[0])).toEqual(['pourcentage2', 'medium']);

  // The attempt is over, and nothing of it opens again.
  await page.goBack();
  await expect(page).not.toHaveURL(/risque/);
});

test('a day takes five questionnaires, and no question opens without consent', async ({ page, demo }) => {
  await demo.putSaver(CAMILLE, { individu: { nbPcoMifDateDuJour: 5 } });
  await logIn(page);
  await page.goto('/#/profil/epargnant/risque/gains');
  await expect(page).toHaveURL(/profil\/epargnant$/);
  await expect(page.getByText('cinq fois par jour au plus')).toBeVisible();
  await expect(page.getByRole('button', { name: /^Répondre/ })).toHaveCount(0);
});
