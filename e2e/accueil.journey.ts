import { type Page } from '@playwright/test';
import { jour } from '../demo-backend/commun/jours.ts';
import type { Operation } from '../src/app/core/operation/operation.model.ts';
import {
  type Demo,
  expect,
  expectReadable,
  it,
  logInAs,
  logInTo,
  logOut,
  reloadAndStay,
  test,
  typeOnKeypad,
} from './support.ts';

const INES = '34567812';
const NOUVEAU = '730164';

const titre = (page: Page) => page.getByRole('heading', { level: 1 });
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).click();

/** The first use holds the saver: neither a reload nor a step back leads out, and the saver can go on. */
async function expectHeld(page: Page, question: RegExp) {
  await expect(titre(page)).toContainText(question);
  await expectReadable(page);
  await reloadAndStay(page);
  await page.goBack();
  await expect(titre(page)).toContainText(question);
  await page.goto('/#/dashboard');
  await expect(titre(page)).toContainText(question);
}

async function acceptTerms(page: Page) {
  await page.getByRole('checkbox', { name: /accepte/ }).check();
  await press(page, 'Continuer');
}

async function choosePassword(page: Page, demo: Demo, old = '049527') {
  await page.getByLabel('Mot de passe provisoire').focus();
  await typeOnKeypad(page, demo, old);
  await page.getByLabel('Nouveau mot de passe').focus();
  await typeOnKeypad(page, demo, NOUVEAU);
  await page.getByLabel('Le même, une seconde fois').focus();
  await typeOnKeypad(page, demo, NOUVEAU);
  await press(page, 'Enregistrer');
}

/** The page asks for the code once it was sent. */
async function typeCode(page: Page, demo: Demo, canal: string) {
  await page.getByLabel('Code reçu').waitFor();
  await page.getByLabel('Code reçu').fill((await demo.messages()).filter((m) => m.canal === canal).at(-1)!.code!);
  await press(page, 'Confirmer');
}

test('a new saver gets through, step by step, to the page asked for', async ({ page, demo }) => {
  test.slow();
  await page.goto('/#/operations?type=versement&mois=3');
  await expect(page).toHaveURL(/#\/connexion$/);
  await page.getByLabel('Identifiant').fill(INES);
  await press(page, 'Continuer');
  await typeOnKeypad(page, demo, '049527');
  await press(page, 'Me connecter');

  await expect(page).toHaveURL(/#\/accueil\/cgu$/);
  await expectHeld(page, /conditions d'utilisation/);
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  await acceptTerms(page);

  await expect(page).toHaveURL(/#\/accueil\/password\?contexte=MDP_PROVISOIRE$/);
  await expectHeld(page, /mot de passe/);
  await choosePassword(page, demo, '111111');
  await expect(page.getByRole('alert')).toContainText(/provisoire\s: ce n'est pas le bon/);
  // It has one name.
  await expect(page.locator('main')).not.toContainText(/actuel|aujourd'hui/);
  await choosePassword(page, demo);

  await expect(page).toHaveURL(/#\/accueil\/email$/);
  await expectHeld(page, /Votre adresse e-mail/);
  await page.getByLabel('Votre adresse e-mail').fill('Ines@exempel.fr ');
  await press(page, /^Continuer$/);

  await expect(page).toHaveURL(/#\/accueil\/email-validate$/);
  await expectHeld(page, /Confirmez votre adresse/);
  await expect(page.getByText('ines@exempel.fr')).toBeVisible();
  await press(page, "changer l'adresse");
  await expect(page.getByLabel('Votre adresse e-mail')).toHaveValue('ines@exempel.fr');
  await page.getByLabel('Votre adresse e-mail').fill('ines@exemple.fr');
  await press(page, /^Continuer$/);
  await expect(page.getByText('ines@exemple.fr')).toBeVisible();
  await page.getByLabel('Code reçu').fill('000000');
  await press(page, 'Confirmer');
  await expect(page.getByRole('alert')).not.toBeEmpty();
  await typeCode(page, demo, 'mail');

  await expect(page).toHaveURL(/#\/accueil\/mobile$/);
  await expectHeld(page, /numéro de mobile/);
  await page.getByLabel('Votre numéro de mobile').fill('06 11 11 11 11');
  await press(page, /^Continuer$/);
  await expect(page).toHaveURL(/#\/accueil\/mobile-validate$/);
  await expectHeld(page, /Confirmez votre numéro/);
  await press(page, 'changer le numéro');
  await expect(page.getByLabel('Votre numéro de mobile')).toHaveValue('06 11 11 11 11');
  await page.getByLabel('Votre numéro de mobile').fill('06 22 22 22 22');
  await press(page, /^Continuer$/);
  await expect(page).toHaveURL(/#\/accueil\/mobile-validate$/);
  await typeCode(page, demo, 'SMS');

  await expect(page).toHaveURL(/#\/accueil\/devices$/);
  await expectHeld(page, /confiance à cet appareil/);
  await page.getByLabel("Nom de l'appareil").fill('Mon ordinateur');
  await press(page, "c'est mon appareil");

  await expect(page).toHaveURL(/#\/operations\?type=versement&mois=3$/);
  const answer = (await demo.sent(/individu\/devices\//)).find(({ body }) => 'isConfiance' in (body as object));
  expect(answer).toMatchObject({ method: 'PUT', body: { nomTerminal: 'Mon ordinateur', isConfiance: true } });
  expect(Object.keys(answer!.body as object).sort()).toEqual(['id', 'isConfiance', 'nomTerminal']);
  // Steps that are done are not asked again.
  await page.goBack();
  await expect(page).toHaveURL(/#\/dashboard$/);
  await page.goto('/#/accueil/cgu');
  await expect(page).toHaveURL(/#\/dashboard$/);
  await logOut(page);
  await logInAs(page, demo, INES, NOUVEAU);
  await expect(page).toHaveURL(/#\/dashboard$/);
});

/** Terms and password are done; what is asked besides stands in the profile. */
const saver = (individuProfilDto: object) => ({
  individu: {
    individuUserDto: { dateAcceptationCGU: '2026-01-01T00:00:00.000+0100', estMotPassePersonnaliseUtilisateur: true },
    individuProfilDto: { flagAdresseMailObligatoire: false, flagTelPortableObligatoire: false, ...individuProfilDto },
  },
});
const CONFIRME = { origineEmail: 'SALARIE', flagConfirmEmail: false };

it('who has lost the password, too, is asked for the temporary one that came by post', async ({ page, demo }) => {
  const individuUserDto = { estMotPassePersonnaliseUtilisateur: false };
  await demo.putSaver('12345678', { individu: { individuUserDto }, connexion: { motDePasseASecuriser: true } });
  await logInAs(page, demo);
  await expect(page.getByLabel('Mot de passe provisoire')).toBeVisible();
});

it('what is not mandatory can wait, for the whole login', async ({ page, demo }) => {
  await demo.putSaver(
    INES,
    saver({
      telPortable: '+33611111111',
      indicatifTelPortable: '33',
      statutTelPortable: 'INTEG',
      flagConfimTelPortable: true,
    }),
  );
  await logInAs(page, demo, INES);
  const adresse = page.getByLabel('Votre adresse e-mail');
  const tenue = await adresse.inputValue();
  await adresse.fill('');
  await press(page, /^Continuer$/);
  // What is on record is still used, whoever leaves the field empty.
  await expect(page.getByRole('alert')).toContainText("gardez l'ancienne");
  await expect(adresse).toHaveValue(tenue);
  await press(page, /^Continuer$/);
  await press(page, 'Continuer sans code');
  await expect(titre(page)).toContainText('Est-ce toujours');
  await expect(page.getByLabel('Votre numéro de mobile')).toHaveValue('06 11 11 11 11');
  await press(page, /^Continuer$/);
  await press(page, 'changer le numéro');
  const pays = page.getByLabel('Pays du numéro');
  await pays.selectOption('+32');
  await page.getByLabel('Votre numéro de mobile').fill('');
  await press(page, /^Continuer$/);
  await expect(page.getByRole('alert')).toContainText("gardez l'ancien.");
  await expect(pays).toHaveValue('+33');
  await expect(page.getByLabel('Votre numéro de mobile')).toHaveValue('06 11 11 11 11');
  await press(page, /^Continuer$/);
  // An SMS that never comes keeps nobody out.
  await press(page, 'Continuer sans code');
  await press(page, 'Me le demander plus tard');
  await expect(titre(page)).toContainText('Inès');
  const put = (await demo.sent(/individu\/devices\//)).find(({ body }) => 'nomTerminal' in (body as object));
  expect(put!.body).not.toHaveProperty('isConfiance');
  await reloadAndStay(page);
  await page.goto('/#/operations');
  await expect(page).toHaveURL(/#\/operations$/);

  // The device is put off for the tab, the rest for the login.
  await logOut(page);
  await logInAs(page, demo, INES);
  await expect(page).toHaveURL(/#\/accueil\/email-validate$/);
  // The codes were sent at the last login.
  const { length } = await demo.messages();
  await press(page, 'Envoyer un nouveau code');
  await expect(page.getByText('Un nouveau code est parti')).toBeVisible();
  expect(await demo.messages()).toHaveLength(length + 1);
  await press(page, 'Continuer sans code');
  await expect(page).toHaveURL(/#\/accueil\/mobile-validate$/);
  await press(page, 'Continuer sans code');
  await expect(page).toHaveURL(/#\/dashboard$/);

  // What happens while the first use is read is on the home, though nothing was sent.
  await logOut(page);
  await logInAs(page, demo, INES);
  await press(page, 'Continuer sans code');
  await expect(page).toHaveURL(/#\/accueil\/mobile-validate$/);
  const ordre = { idOpeInd: 'MEANWHILE', idEnt: '501', type: 'VVEXC', statut: 'FIN_SAISIE', montantBrut: 123.45 };
  await demo.putSaver(INES, { operations: [{ ...ordre, dateDeLaDemande: jour() } as Operation] });
  await press(page, 'Continuer sans code');
  await expect(page.getByText('123,45')).toBeVisible();
});

test('the address that the employer gave is confirmed as it is, and a number from abroad as it is written', async ({
  page,
  demo,
}) => {
  const email = "sean.o'connor@exemple.fr";
  await demo.putSaver(INES, saver({ email, flagAdresseMailObligatoire: true, flagTelPortableObligatoire: true }));
  await logInAs(page, demo, INES);
  const adresse = page.getByLabel('Votre adresse e-mail');
  await expect(adresse).toHaveValue(email);
  await adresse.fill('sean@exemple');
  await press(page, /^Continuer$/);
  await expect(page.getByRole('alert')).toContainText("n'est pas correcte");
  await adresse.fill('sean.o’connor@exemple.fr');
  await press(page, /^Continuer$/);
  await expect(page.getByText(email)).toBeVisible();
  await typeCode(page, demo, 'mail');

  const numero = page.getByRole('textbox', { name: 'Votre numéro de mobile' });
  const pays = page.getByLabel('Pays du numéro');
  await expect(page.locator('app-telephone')).toContainText(/Pas de mobile\s\?\s*01\s99/);
  await press(page, /^Continuer$/);
  await expect(page.getByRole('alert')).toContainText("Ce n'est pas un numéro de mobile français");
  await numero.fill('+41 79 123 45');
  await press(page, /^Continuer$/);
  await expect(page.getByRole('alert')).toContainText('Vérifiez le numéro et le pays');
  await numero.fill('+41 79 123 45 67');
  await expect(pays).toHaveValue('+41');
  await expect(numero).toHaveValue('791234567');
  await numero.fill('079 123 45 67');
  await press(page, /^Continuer$/);
  await expect(page.getByText('+41791234567')).toBeVisible();

  // Typed as in France, the back end moves it overseas.
  await press(page, 'changer le numéro');
  await pays.selectOption({ label: 'France (+33)' });
  await numero.fill('0692 12 34 56');
  await press(page, /^Continuer$/);
  await expect(page.getByText("l'indicatif +262")).toBeVisible();
  const numeros = (await demo.sent(/majTelPortable/)).map(({ url }) => /%2B\d+/.exec(url)![0]);
  expect(numeros).toEqual(['%2B41791234567', '%2B33692123456']);
});

it("a number is nobody else's while the countries are missing, in the profile and at the first visit", async ({
  page,
  demo,
}) => {
  const numero = page.getByRole('textbox', { name: 'Votre numéro de mobile' });
  const sansPays = page.getByText("La liste des pays n'a pas pu s'afficher");
  const suite = page.getByText('Saisissez le dernier code envoyé par SMS');
  await demo.fault({ path: '/public/pays', status: 500 });
  await logInTo(page, '/profil/coordonnees');
  await press(page, 'Changer de numéro de mobile');
  await expect(sansPays).toBeVisible();
  // Who knows the prefix needs no list.
  await numero.fill('+33 7 82 34 56 78');
  await press(page, /^Continuer$/);
  await expect(suite).toContainText('07 82 34 56 78');
  await press(page, 'Fermer');
  await logOut(page);

  await logInTo(page, '/dashboard', '29384756');
  await expect(sansPays).toBeVisible();
  await numero.fill('612 34 56 79');
  await press(page, /^Continuer$/);
  await expect(page.getByRole('alert').last()).toContainText('comme +33 6 12 34 56 78');
  await demo.repair();
  await press(page, 'Réessayer');
  await expect(page.getByRole('alert')).toHaveCount(0);
  await page.getByLabel('Pays du numéro').selectOption('+34');
  await press(page, /^Continuer$/);
  await expect(suite).toContainText('+34612345679');
  expect(await demo.sent(/majTelPortable/)).toHaveLength(2);
});

it('answers that are lost or late keep nobody in, and nobody out', async ({ page, demo }) => {
  await demo.fault({ path: '/public/external/cgu', status: 500 });
  await logInAs(page, demo, INES);
  await expect(page.getByRole('alert')).toContainText("n'ont pas pu se charger");
  await expect(page.getByRole('checkbox')).toHaveCount(0);
  await demo.repair();
  await press(page, 'Réessayer');
  await demo.fault({ path: '/api/individu/cgu', status: 500 });
  await acceptTerms(page);
  await expect(page.getByRole('alert')).toContainText('nous ne savons pas si');
  await demo.repair();

  // Accepted, but the record that names the next step does not come.
  await demo.fault({ path: '/api/individu$', method: 'GET', status: 503 });
  await press(page, 'Continuer');
  await expect(page.getByRole('alert')).toContainText("C'est enregistré");
  await demo.repair();
  await press(page, 'Réessayer');
  await expect(titre(page)).toContainText('mot de passe');

  await demo.putSaver(INES, saver(CONFIRME));
  await page.reload();
  await expect(titre(page)).toContainText('confiance');
  await demo.fault({ path: '/api/individu/devices/', status: 500 });
  await press(page, 'Non');
  await expect(page.getByText('une autre fois')).toBeVisible();
  await expect(page).toHaveURL(/#\/dashboard$/);
});

it('what was done before the answer was lost is not asked again', async ({ page, demo }) => {
  await demo.putSaver(INES, { individu: { individuUserDto: { dateAcceptationCGU: '2026-01-01T00:00:00.000+0100' } } });
  await logInAs(page, demo, INES);
  await demo.fault({ path: '/api/changerMotDePasse', cut: 'after' });
  await choosePassword(page, demo);
  await expect(page).toHaveURL(/#\/accueil\/email$/);
  await demo.fault({ path: '/api/individu/majEmail', cut: 'after' });
  await press(page, /^Continuer$/);
  await demo.fault({ path: '/api/individu/validateOperation', cut: 'after' });
  await page.getByLabel('Code reçu').waitFor();
  await typeCode(page, demo, 'mail');
  await expect(page).toHaveURL(/#\/accueil\/mobile$/);
  await demo.fault({ path: '/api/individu/majTelPortable', cut: 'after' });
  await page.getByLabel('Votre numéro de mobile').fill('06 11 11 11 11');
  await press(page, /^Continuer$/);
  await expect(page).toHaveURL(/#\/accueil\/mobile-validate$/);
});

it('what another device has done meanwhile is not asked again', async ({ page, demo }) => {
  await demo.putSaver(INES, { individu: { individuUserDto: { dateAcceptationCGU: '2026-01-01T00:00:00.000+0100' } } });
  await logInAs(page, demo, INES);
  await expect(page).toHaveURL(/#\/accueil\/password/);
  await demo.putSaver(INES, {
    password: NOUVEAU,
    individu: { individuUserDto: { estMotPassePersonnaliseUtilisateur: true } },
  });
  await choosePassword(page, demo);
  await expect(page).toHaveURL(/#\/accueil\/email$/);
  const email = 'ines@exemple.fr';
  await demo.putSaver(INES, saver({ ...CONFIRME, email, statutEmail: 'INTEG' }));
  await page.getByLabel('Votre adresse e-mail').fill(email);
  await press(page, 'Continuer');
  await expect(page).toHaveURL(/#\/accueil\/devices$/);
  expect(await demo.sent(/majEmail/)).toEqual([]);
});

it('a change made later in the profile is no first use', async ({ page, demo }) => {
  await demo.putSaver(INES, {
    ...saver({ ...CONFIRME, telPortable: null }),
    connexion: { appareilInconnu: false },
  });
  await logInTo(page, '/dashboard', INES);
  await page.goto('/#/accueil/mobile?forceRedirect=true');
  await expect(page.getByText('Laissez le champ vide')).toBeVisible();
  await press(page, /^Continuer$/);
  await press(page, 'Continuer sans numéro');
  await expect(page).toHaveURL(/#\/dashboard$/);
  await page.goto('/#/profil/coordonnees');
  await press(page, "Changer d'adresse e-mail");
  await page.getByRole('textbox', { name: 'Votre adresse e-mail' }).fill('ines@exemple.fr');
  await press(page, /^Continuer$/);
  await press(page, 'Fermer');
  await press(page, 'Ajouter un numéro de mobile');
  await page.getByRole('textbox', { name: 'Votre numéro de mobile' }).fill('06 11 11 11 11');
  await press(page, /^Continuer$/);
  await expect(page.getByLabel('Code reçu')).toBeVisible();
  await press(page, 'Fermer');
  await logOut(page);
  await logInAs(page, demo, INES);
  await expect(page).toHaveURL(/#\/dashboard$/);
  await page.goto('/#/profil/coordonnees');
  await expect(page.getByRole('button', { name: 'Saisir le code' })).toHaveCount(2);
});

it('a first use that was left goes on at its step, days later', async ({ page, demo }) => {
  test.slow();
  const comeBack = async (etape: string, password = NOUVEAU) => {
    await expect(page).toHaveURL(new RegExp(`#/accueil/${etape}`));
    await logOut(page);
    await page.evaluate(() => sessionStorage.clear());
    await logInAs(page, demo, INES, password);
    await expect(page).toHaveURL(new RegExp(`#/accueil/${etape}`));
  };
  await logInAs(page, demo, INES);
  await comeBack('cgu', '049527');
  await acceptTerms(page);
  await comeBack('password', '049527');
  await choosePassword(page, demo);
  await comeBack('email$');
  await press(page, /^Continuer$/);
  await comeBack('email-validate');
  await typeCode(page, demo, 'mail');
  await comeBack('mobile$');
  await page.getByLabel('Votre numéro de mobile').fill('06 11 11 11 11');
  await press(page, /^Continuer$/);
  await comeBack('mobile-validate');
  await typeCode(page, demo, 'SMS');
  await comeBack('devices');
  await press(page, "c'est mon appareil");
  await expect(page).toHaveURL(/#\/dashboard$/);
});

test('on a phone too, also with the finger that was just registered', async ({ page, demo, phone }) => {
  test.slow();
  const login = async (password = NOUVEAU) => {
    await logOut(page);
    await page.evaluate(() => sessionStorage.clear());
    await logInAs(page, demo, INES, password);
  };
  await logInAs(page, demo, INES);
  await acceptTerms(page);
  await expect(page).toHaveURL(/#\/accueil\/password/);
  await login('049527');
  await choosePassword(page, demo);
  await expect(page).toHaveURL(/#\/accueil\/email$/);
  await login();
  await press(page, /^Continuer$/);
  await expect(page).toHaveURL(/#\/accueil\/email-validate$/);
  await login();
  await typeCode(page, demo, 'mail');
  await page.getByLabel('Votre numéro de mobile').fill('06 11 11 11 11');
  await press(page, /^Continuer$/);
  await expect(page).toHaveURL(/#\/accueil\/mobile-validate$/);
  await login();
  await typeCode(page, demo, 'SMS');
  await expect(page).toHaveURL(/#\/accueil\/touchid$/);
  await login();
  await press(page, 'Utiliser mon empreinte');
  await expect(page).toHaveURL(/#\/accueil\/devices$/);
  await logOut(page);
  await press(page, 'sans mot de passe');
  await expect(page).toHaveURL(/#\/accueil\/devices$/);
  expect(phone.prompts).toBe(1);
  await press(page, "c'est mon appareil");
  await expect(page).toHaveURL(/#\/dashboard$/);
});

it('an advisor who acts for a new saver is not held', async ({ page, demo }) => {
  await logInAs(page, demo, 'GDURAND', '271828');
  const dialog = page.getByRole('dialog');
  await dialog.getByLabel("Identifiant de l'épargnant").fill(INES);
  await dialog.getByRole('button', { name: 'Me connecter' }).click();
  await expect(titre(page)).toContainText('Inès');
  await page.goto('/#/accueil/cgu');
  await expect(page).toHaveURL(/#\/dashboard$/);
  await reloadAndStay(page);
});

it('an advisor confirms the address together with the saver, or leaves it', async ({ page, demo }) => {
  await demo.putSaver('GDURAND', { conseiller: ['individuEmail.modifier'] });
  const act = async () => {
    await logInAs(page, demo, 'GDURAND', '271828');
    await page.getByLabel("Identifiant de l'épargnant").fill(INES);
    await page.getByRole('dialog').getByRole('button', { name: 'Me connecter' }).click();
    await expect(page).toHaveURL(/#\/accueil\/email$/);
  };
  await page.goto('/#/operations');
  await act();
  const message = page.getByRole('dialog', { name: 'coordonnées à confirmer' });
  await expect(message).toBeVisible();
  await expectReadable(page);
  await message.getByRole('button', { name: 'Ouvrir son compte' }).click();
  await expect(page).toHaveURL(/#\/operations$/);
  await reloadAndStay(page);
  await logOut(page);

  await act();
  await message.getByRole('button', { name: 'Rester ici' }).click();
  await press(page, /^Continuer$/);
  await expect(page.getByText('Demandez-lui le code reçu.')).toBeVisible();
  await typeCode(page, demo, 'mail');
  await expect(page).toHaveURL(/#\/accueil\/mobile$/);
  await expect(message).toBeHidden();
});

it('a session that ends on the way is taken up at its step', async ({ page, demo }) => {
  await logInAs(page, demo, INES);
  await acceptTerms(page);
  await expect(titre(page)).toContainText('mot de passe');
  await press(page, 'Quitter');
  await page.getByRole('dialog').getByRole('button', { name: 'Quitter' }).click();
  await page.getByLabel('Identifiant').waitFor();

  await page.goto('/#/operations?type=retrait');
  await logInAs(page, demo, INES);
  await expect(titre(page)).toContainText('Choisissez votre mot de passe');
  await page.request.post('/demo/sessions/end');
  await choosePassword(page, demo);
  await page.getByLabel('Identifiant').waitFor();
  await expect(page).toHaveURL(/#\/connexion$/);
  await demo.putSaver(INES, saver({ ...CONFIRME, flagAdresseMailObligatoire: true }));
  await logInAs(page, demo, INES);
  await press(page, 'Non');
  await expect(page).toHaveURL(/#\/operations\?type=retrait$/);
});

for (const { answer, keeps } of [
  { answer: 'Utiliser mon empreinte', keeps: true },
  { answer: 'Garder mon mot de passe', keeps: false },
]) {
  test(`on a phone: ${answer}`, async ({ page, demo, phone }) => {
    await demo.putSaver(INES, saver(CONFIRME));
    await logInAs(page, demo, INES);
    await expect(page).toHaveURL(/#\/accueil\/touchid$/);
    await expectHeld(page, /empreinte/);
    await demo.fault({ path: '/api/bio/token', status: 500 });
    await demo.fault({ path: '/api/individu/devices/', status: 500, once: true });
    await press(page, answer);
    if (keeps) {
      await expect(page.getByRole('alert')).toContainText("n'a pas pu être activée");
      await demo.repair();
      await press(page, answer);
    }
    await expect(page).toHaveURL(/#\/accueil\/devices$/);
    await expectHeld(page, /confiance/);
    await press(page, "c'est mon appareil");
    await expect(titre(page)).toContainText('Inès');
    await reloadAndStay(page);

    await logOut(page);
    const unlock = page.getByRole('button', { name: 'sans mot de passe' });
    if (keeps) {
      await unlock.click();
      await expect(page).toHaveURL(/#\/dashboard$/);
      expect(phone.prompts).toBe(1);
    } else {
      await expect(page.getByLabel('Identifiant')).toHaveValue(INES);
      await expect(unlock).toHaveCount(0);
    }
  });
}
