import { type Locator, type Page } from '@playwright/test';
import { digitSound } from '../demo-backend/acces/sounds.ts';
import { pee, pilote } from '../demo-backend/savers/plans.ts';
import { type Demo, expect, expectHeard, expectSaid, goOn, logIn, logInTo, retenir, tabTo, test } from './support.ts';

const LUCIE = '80123456';
const LEO = '92345678';
const JEANNE = '83456712';
const SOFIA = '71234568';
const MARGOT = '75319864';
const SONS = Array.from({ length: 10 }, (_, chiffre) => digitSound(chiffre));

const button = (page: Page | Locator, name: string | RegExp) => page.getByRole('button', { name, exact: true });

async function press(page: Page, target: Locator, key = 'Enter') {
  await tabTo(page, target);
  await page.keyboard.press(key);
}

/** Runs in the page: what can really be heard, on an iPhone too, where only what a press has loaded can speak later. */
function listen() {
  const { load, play } = HTMLMediaElement.prototype;
  const heard: string[] = [];
  const pressed = new WeakSet<HTMLMediaElement>();
  Object.assign(window, { heard });
  HTMLMediaElement.prototype.load = function () {
    if (window.event?.isTrusted) pressed.add(this);
    load.call(this);
  };
  HTMLMediaElement.prototype.play = async function () {
    if (!pressed.has(this)) throw new DOMException('Not in a press', 'NotAllowedError');
    await play.call(this);
    heard.push(this.src);
  };
}

/** The keys by their digits, as they are heard. */
async function listenToKeys(page: Page): Promise<Locator[]> {
  const keys = page.getByRole('button', { name: /^Touche/ });
  await press(page, page.getByLabel('Entendre les chiffres'), 'Space');
  const known: Locator[] = [];
  for (let position = 9; position >= 0; position--) {
    await tabTo(page, keys.nth(position));
    const hear = () => page.evaluate(() => (window as unknown as { heard: string[] }).heard);
    await expect.poll(async () => (await hear()).length).toBe(10 - position);
    known[SONS.indexOf((await hear()).at(-1)!)] = keys.nth(position);
  }
  return known;
}

/** Of several choices the first is reached with Tab, the others with the arrows. */
async function choose(page: Page, question: RegExp, name: RegExp) {
  const choices = page.getByRole('radiogroup', { name: question }).getByRole('radio');
  await press(page, choices.first(), 'Space');
  const chosen = choices.and(page.getByRole('radio', { name, checked: true }));
  for (let i = 0; i < 5 && !(await chosen.count()); i++) await page.keyboard.press('ArrowDown');
  await expect(chosen).toBeFocused();
}

async function write(page: Page, label: string, text: string) {
  await press(page, page.getByLabel(label), 'ControlOrMeta+a');
  await page.keyboard.type(text);
}

async function signer(page: Page, demo: Demo) {
  await expect(page.getByLabel('Code envoyé')).toBeFocused();
  await page.keyboard.type((await demo.messages()).at(-1)!.code!);
  await page.keyboard.press('Enter');
}

test('who can not see logs in and pays, with the keyboard alone', async ({ page, demo }) => {
  await page.addInitScript(listen);
  await page.goto('/#/connexion');
  await press(page, page.getByLabel('Identifiant'), 'ControlOrMeta+a');
  await page.keyboard.type(LUCIE);
  await page.keyboard.press('Enter');
  await expectHeard(page, /mot de passe/i);
  const keys = await listenToKeys(page);
  for (const password of ['111111', '049527']) {
    for (const digit of password) await press(page, keys[Number(digit)]);
    await press(page, button(page, 'Me connecter'));
    if (password === '049527') break;
    // A wrong password is typed again, from the first key on. The dialog says the reason, and the page behind it nothing.
    await expect(button(page, 'Réessayer')).toBeFocused();
    await expect(page.getByRole('dialog')).toHaveAccessibleDescription(/n'est pas le bon/);
    await page.keyboard.press('Enter');
    await expect(page.getByRole('button', { name: /^Touche/ }).first()).toBeFocused();
  }
  await expectHeard(page, /Lucie/, /Accueil/);

  await press(page, page.getByRole('link', { name: 'Verser', exact: true }).first());
  await expectHeard(page, /Pourquoi versez-vous/);
  await choose(page, /Pourquoi versez-vous/, /projet/);
  await press(page, button(page, 'Continuer'));
  await expectHeard(page, /Une fois ou/);
  await choose(page, /Une fois ou/, /^Une fois/);
  await demo.fault({ path: 'optimisationVersement', delay: 600_000 });
  await press(page, button(page, 'Continuer'));
  await expectHeard(page, /Combien versez/);
  await expect(page.locator('h1')).toHaveAccessibleDescription('Étape 3 sur 6');
  const question = page.getByRole('dialog', { name: 'Abandonner' });
  await press(page, button(page, 'Abandonner'));
  await expect(question).toHaveAccessibleDescription('Cette opération ne sera pas enregistrée.');
  await page.keyboard.press('Escape');
  await expect(button(page, 'Abandonner')).toBeFocused();
  // What comes late moves what stands below it, but not out of sight.
  await demo.repair();
  await expect(page.getByRole('group', { name: /Combien versez/ }).getByLabel(/^PEE/)).toBeVisible();
  await tabTo(page, button(page, 'Abandonner'));
  await press(page, page.getByLabel(/^PEE/), 'ControlOrMeta+a');
  await page.keyboard.type('100');
  await press(page, button(page, 'Continuer'));
  await expectHeard(page, /fonds/);
  const voir = button(page, 'Voir ce fonds : Monétaire');
  await tabTo(page, voir);
  // The wheel has moved the page on: who closes the dialog sees all the same where he is.
  await page.evaluate(() => scrollTo(0, document.body.scrollHeight));
  await expect(voir).not.toBeInViewport();
  await page.keyboard.press('Enter');
  const fiche = page.getByRole('dialog', { name: 'Monétaire' });
  // On the way stands a field that is folded.
  await press(page, button(page, 'Fermer'), 'Tab');
  await expect(fiche.locator('summary').first()).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(voir).toBeFocused();
  await expect(voir).toBeInViewport();
  await press(page, page.getByLabel('Monétaire'), 'ControlOrMeta+a');
  await page.keyboard.type('100');
  await press(page, button(page, 'Continuer'));
  await expectHeard(page, /Comment/);
  await choose(page, /Comment/, /chèque/);
  await press(page, button(page, 'Continuer'));
  await expectHeard(page, /Vérifiez/);
  await press(page, button(page, 'Envoyer'));
  await signer(page, demo);
  await expectHeard(page, /Votre demande est enregistrée/);
});

test('a letter is answered with the keyboard alone, each page heard as its question', async ({ page, demo }) => {
  await logIn(page, LEO);
  await press(page, page.getByRole('link', { name: 'Intéressement' }));
  await expectHeard(page, /Votre entreprise vous écrit/, /Votre prime/);
  await press(page, page.getByRole('link', { name: 'Continuer' }));
  await expectHeard(page, /Prime d'intéressement/, /Votre prime/);
  await press(page, button(page, 'Continuer'));
  await expectHeard(page, /épargner/);
  await press(page, page.getByLabel('Je reçois'), 'ControlOrMeta+a');
  await page.keyboard.type('600');
  await press(page, button(page, 'Continuer'));
  await expectHeard(page, /plans/);
  await press(page, button(page, 'Continuer'));
  await expectHeard(page, /Où placer/);
  await write(page, 'Monétaire', '300');
  // The other funds make room for it.
  await expectSaid(page, /^Obligations Europe\s: [\d,]+\s€\. Actions Monde\s: [\d,]+\s€\.$/);
  await press(page, button(page, 'Continuer'));
  await expectHeard(page, /Vérifiez/);
  await press(page, button(page, 'Envoyer'));
  await page.evaluate(() => {
    const titres: string[] = [];
    Object.assign(window, { titres });
    addEventListener('focusin', ({ target }) => {
      if (target instanceof HTMLHeadingElement) titres.push(target.innerText);
    });
  });
  await signer(page, demo);
  await expectHeard(page, /enregistr/);
  const titres = await page.evaluate(() => (window as unknown as { titres: string[] }).titres);
  expect(titres.filter((titre) => titre.includes('enregistr'))).toEqual(['Votre choix est enregistré']);

  // What is gone is told, and until when another choice can be made.
  await press(page, button(page, 'Changer mon choix'));
  await press(page, button(page.getByRole('dialog'), 'Effacer et choisir à nouveau'));
  await expectHeard(page, /Votre entreprise vous écrit/, /Votre prime/);
  await expect(page.locator('mat-snack-bar-container')).toContainText(/Votre choix est effacé.* jusqu/);
});

test('on the home, each way on says by itself what it is about', async ({ page }) => {
  await page.setViewportSize({ width: 1280, height: 900 });
  await logIn(page, JEANNE);
  await expect(page.getByRole('link', { name: 'Envoyer mes justificatifs' })).toHaveAccessibleName(
    /Achat de la résidence principale\s*, Demandé le/,
  );
  await press(page, button(page, 'Agir'));
  for (const name of ['Agir', 'Menu']) await expect(page.getByRole('navigation', { name, exact: true })).toBeVisible();
});

test('a question of the same step opens without a word about its answer, which its explanation belongs to', async ({
  page,
}) => {
  await logInTo(page, '/profil/epargnant');
  await press(page, button(page, 'Répondre aux questions'));
  await press(page, button(page, "J'accepte"));
  await expectHeard(page, /naissance/);
  await press(page, button(page, 'Continuer'));
  await expectHeard(page, /savez/);
  await choose(page, /savez/, /./);
  await press(page, button(page, 'Continuer'));
  await expectHeard(page, /très peu risqué/);
  await choose(page, /très peu risqué/, /./);
  await press(page, button(page, 'Continuer'));
  await expectHeard(page, /prête votre argent/);
  await expect(page.getByRole('radiogroup')).toHaveAccessibleDescription(/./);
  await expect(page.locator('#raison')).not.toBeEmpty();
  await expect(page.locator('#raison[role=status]')).toHaveCount(0);
});

const suivant = (page: Page) => page.evaluate(() => document.activeElement?.textContent.trim());

test('an address that was changed is said, and the keyboard goes on at its place', async ({ page, demo }) => {
  await logInTo(page, '/profil/coordonnees', SOFIA);
  await press(page, button(page, "Changer d'adresse e-mail"));
  await write(page, 'Adresse e-mail', 'sofia@nouveau.fr');
  await page.keyboard.press('Enter');
  // The next question has taken the place of the first one.
  await expect(page.getByRole('dialog')).toHaveAccessibleDescription(
    'Saisissez le dernier code envoyé à sofia@nouveau.fr.',
  );
  await press(page, page.getByLabel('Code reçu'));
  await page.keyboard.type('000000');
  await page.keyboard.press('Enter');
  await expect(page.getByLabel('Code reçu')).toHaveAccessibleDescription(/n'est pas le bon/);
  await page.keyboard.type((await demo.messages()).at(-1)!.code!);
  await page.keyboard.press('Enter');
  await expectSaid(page, "C'est enregistré");
  await expect.poll(() => suivant(page)).toBe("Changer d'adresse e-mail");

  await press(page, button(page, "Changer d'adresse"));
  await page.getByLabel('Pays').waitFor();
  await write(page, 'Numéro et rue', '12 rue des lilas');
  await write(page, 'Code postal', '69003');
  await write(page, 'Ville', 'Lyon');
  await press(page, button(page, 'Continuer'));
  await signer(page, demo);
  // The button that opened the dialog is gone.
  await expect.poll(() => suivant(page)).toMatch(/^Envoyer un justificatif\s*: Adresse postale$/);
});

test('a new account is said with its documents, and the keyboard goes on at its place', async ({ page, demo }) => {
  await logInTo(page, '/profil/coordonnees-bancaires');
  await press(page, page.getByRole('button', { name: /^Ajouter un compte : Compte où/ }));
  await write(page, 'IBAN', 'FR7630006000011234567890189');
  await write(page, 'BIC', 'agrifrpp');
  for (const [i, name] of ['rib.pdf', 'passeport.pdf'].entries()) {
    const piece = page.getByRole('dialog').locator('input[type=file]').nth(i);
    await piece.setInputFiles({ name, mimeType: 'application/pdf', buffer: Buffer.alloc(10, 1) });
    await expectSaid(page, name);
  }
  await press(page, button(page, 'Continuer'));
  await expect(page.getByLabel('Seulement à recevoir')).toBeVisible();
  await press(page, button(page, 'Continuer'));
  await signer(page, demo);
  await expectSaid(page, "C'est enregistré");
  await expectSaid(page, 'Nous vérifions ce compte');
  await expect.poll(() => suivant(page)).toBe('Compte où vous recevez votre argent');
});

test('within an order, an account that was added leads on to itself, not to the button that undoes it', async ({
  page,
  demo,
}) => {
  await logInTo(page, '/rachat');
  await press(page, button(page, 'Retirer cet argent'));
  await choose(page, /Combien/, /Une partie/);
  // What is missing is reached from the reason why the saver can't go on.
  await press(page, page.locator('#raison').getByRole('button'));
  await expect(page.getByLabel(/^Monétaire/)).toBeFocused();
  await page.keyboard.type('100');
  await press(page, button(page, 'Continuer'));
  await press(page, page.getByRole('button', { name: /^Ajouter un compte/ }));
  const dialog = page.getByRole('dialog');
  await expect(dialog).toHaveAccessibleDescription(
    /^Il vous faudra\s: relevé d'identité bancaire et carte d'identité, passeport ou titre de séjour\. .*compte à votre nom/,
  );
  await write(page, 'IBAN', 'FR7630006000011234567890180');
  await expect(dialog.locator('#iban-erreur')).toBeEmpty();
  await write(page, 'BIC', 'agrifrpp');
  await expect(dialog.locator('#iban-erreur')).toContainText('Il manque un chiffre');
  await write(page, 'IBAN', 'FR7630006000011234567890189');
  const rib = { name: 'rib.pdf', mimeType: 'application/pdf', buffer: Buffer.alloc(10, 1) };
  await dialog.locator('input[type=file]').first().setInputFiles(rib);
  await press(page, button(page, 'Continuer'));
  await expect(page.getByLabel('Seulement à recevoir')).toBeVisible();
  await press(page, button(page, 'Continuer'));
  await signer(page, demo);
  await expectSaid(page, 'Il manque votre justificatif');
  await expect(button(page, /^Annuler ce changement/)).toBeVisible();
  await expect.poll(() => suivant(page)).toBe('Compte où vous recevez votre argent');
});

test('an answer that is long in coming is heard, and so is what came late in a dialog', async ({ page, demo }) => {
  await logIn(page);
  const retirer = page.getByRole('link', { name: 'Retirer', exact: true }).first();
  await retirer.waitFor();
  await demo.fault({ path: '^/api/', delay: 60_000 });
  await press(page, retirer);
  await expectSaid(page, 'Un instant…');
  await demo.repair();
  await expectHeard(page, /Retirer de l'argent/);

  await demo.fault({ path: 'egain', delay: 60_000 });
  await page.goto('/#/customerService/mailbox');
  await expectHeard(page, /Messagerie/);
  await expectSaid(page, 'Un instant…');
  await demo.repair();
  const message = page.getByRole('button', { name: /retrait anticipé/ });
  await message.waitFor();
  await demo.fault({ path: 'egain', delay: 60_000 });
  await press(page, message);
  await expect(button(page, 'Fermer')).toBeFocused();
  await demo.repair();
  const lu = page.getByRole('dialog', { name: 'Votre question sur le retrait anticipé' });
  await expect(lu.getByRole('heading').first()).toBeFocused();
  await press(page, button(page, 'Répondre'));
  await expect(page.getByRole('dialog', { name: /^Répondre à «/ })).toBeVisible();
});

test('who asks again for what could not be loaded goes on with it, not with what stands below', async ({
  page,
  demo,
}) => {
  await demo.fault({ path: 'dispositif', status: 500 });
  await logIn(page);
  const reessayer = button(page, 'Réessayer').first();
  await reessayer.waitFor();
  // What stands below is drawn last.
  await page.getByText("Besoin d'aide ?").waitFor();
  await demo.repair();
  await demo.late({ from: 300, to: 400 });
  await press(page, reessayer);
  await expect(page.getByRole('heading', { name: 'Votre épargne', exact: true })).toBeFocused();
});

test('the keyboard goes on where a password is typed anew', async ({ page, demo }) => {
  await logInTo(page, '/profil/mot-de-passe', SOFIA);
  const touche = page.getByRole('button', { name: /^Touche/ }).first();
  const saisir = async (champ: string) => {
    await tabTo(page, page.getByLabel(champ));
    await press(page, touche);
    await expectSaid(page, 'Chiffres saisis : 1');
  };
  await saisir('Mot de passe actuel');
  await press(page, button(page, 'Effacer'));
  await expect(touche).toBeFocused();
  await page.keyboard.press('Enter');
  await saisir('Nouveau mot de passe');
  await saisir('Le même');
  await demo.fault({ path: '/api/changerMotDePasse', status: 403 });
  await press(page, button(page, 'Enregistrer'));
  await expect(page.getByRole('alert')).not.toBeEmpty();
  await expect(page.getByLabel('Mot de passe actuel')).toBeFocused();
});

test('Tab leads from one field to the next, not to the cross that empties the first', async ({ page, demo }) => {
  await page.request.post('/public/passwordPerdu', { data: { login: SOFIA } });
  await page.goto(`/#/connexion/pwd-reset/${(await demo.messages()).at(-1)!.code}`);
  await tabTo(page, page.getByLabel('Nouveau mot de passe'));
  await page.keyboard.type('730618');
  await page.keyboard.press('Tab');
  await page.keyboard.type('730618');
  await page.keyboard.press('Enter');
  await expect(page.getByText('Votre nouveau mot de passe est enregistré')).toBeVisible();
});

test('a dialog that was opened with a tap gives the focus to no field, also where taps move no focus', async ({
  page,
}) => {
  // As Safari does.
  await page.addInitScript(() =>
    addEventListener('mousedown', (event) => {
      if (!(event.target as Element).closest('button')) return;
      event.preventDefault();
      (document.activeElement as HTMLElement).blur();
    }),
  );
  await logInTo(page, '/rachat');
  await button(page, 'Retirer cet argent').click();
  await page.getByRole('radio', { name: 'Une partie' }).check();
  await page.getByLabel('Monétaire').fill('100');
  const fiche = page.getByRole('button', { name: 'Voir ce fonds : Monétaire' });
  await fiche.click();
  await page.getByRole('dialog').getByRole('button', { name: 'Fermer' }).first().click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(fiche).toBeFocused();
});

test('each page of the help is heard by its own name', async ({ page }) => {
  await logInTo(page, '/customerService');
  await expectHeard(page, /Aide et contact/);
  await page.evaluate(() => {
    const titres: string[] = [];
    Object.assign(window, { titres });
    addEventListener('focusin', ({ target }) => {
      if (target instanceof HTMLHeadingElement) titres.push(target.innerText);
    });
  });
  await press(page, page.getByRole('link', { name: 'Voir tous les thèmes' }));
  await expectHeard(page, /Toutes les réponses/);
  const titres = await page.evaluate(() => (window as unknown as { titres: string[] }).titres);
  expect(titres).toEqual(['Toutes les réponses, par thème']);
});

test('a search in the help says what it has found', async ({ page }) => {
  await logInTo(page, '/customerService');
  for (const [mot, dit] of [
    ['retirer', /^\d+ réponses trouvées$/],
    ['zzz', 'Aucune réponse'],
  ] as const) {
    await write(page, 'Quelle est votre question', mot);
    await page.keyboard.press('Enter');
    await expectSaid(page, dit);
  }
});

test('what is still debited is heard by itself, also where it is known later', async ({ page, demo }) => {
  await demo.jour({ jours: 11 });
  await logInTo(page, '/profil/operations/S-VVP?type=versement', SOFIA);
  await press(page, button(page, 'Arrêter ces versements'));
  await demo.fault({ path: '/api/operation', method: 'GET', delay: 60_000 });
  await press(page, button(page.getByRole('dialog'), 'Arrêter ces versements'));
  await expectSaid(page, 'Vos versements sont arrêtés.');
  await demo.repair();
  await expectSaid(page, /^Un versement de 150,00\s€ déjà demandé sera encore prélevé. Si vous n'en voulez plus/);
});

test('parts of one plan that are both managed for the saver are told apart by ear', async ({ page, demo }) => {
  const poche = (idDispositif: string, libelleDispositif: string) =>
    pee('501', [{ idFonds: '107', nbParts: 10 }], {
      idDispositif,
      libelleDispositif,
      ...pilote('Prudent', 'PRUDENT', '2050-09-01T00:00:00.000+0100'),
    });
  await demo.putSaver(MARGOT, { plans: [poche('7502', 'PEE de base'), poche('7503', 'PEE en plus')] });
  await logInTo(page, '/prime/M-INT?letterIsRead=true', MARGOT);
  await press(page, button(page, 'Continuer'));
  await expectHeard(page, /épargner/);
  await goOn(page);
  for (const nom of ['PEE de base', 'PEE en plus']) {
    await press(page, page.getByLabel(`Gestion pilotée : Prudent, ${nom}`, { exact: true }), 'End');
    await expect(button(page, `Effacer : Gestion pilotée : Prudent, ${nom}`)).toBeVisible();
    await tabTo(page, button(page, `Changer le risque ou la date : ${nom}`));
  }
});

test('the menu is in sight for who goes back to it, also on a small screen', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 450 });
  await logIn(page, LUCIE);
  await tabTo(page, page.getByRole('link', { name: /^Épargne salariale/ }));
  await tabTo(page, page.getByRole('button', { name: /^Menu/ }));
});

test('who reads on with a screen reader is not taken back to the button that has the focus', async ({ page }) => {
  await logIn(page, LUCIE);
  await tabTo(page, page.getByRole('link', { name: 'Verser' }).first());
  // The page hears of no gesture.
  await page.evaluate(() => scrollTo(0, 900));
  // It comes there, and makes the page longer.
  await page.getByRole('button', { name: 'Agir' }).waitFor();
  expect(await page.evaluate(() => scrollY)).toBe(900);
});

test('a long message is read from its beginning, and scrolled, by keyboard', async ({ page, demo }) => {
  const body = `<div>${'<p>Les ordres de cette semaine partiront plus tard.</p>'.repeat(60)}<a href="#/profil">Profil</a></div>`;
  const message = { code: 'INFO', codeMaquetteAlerte: 'LIBRE', title: 'Horaires', body };
  await demo.putSaver(LUCIE, { alertes: [{ ...message, categorie: 'RACHAT_ACCUEIL_POPIN' }] });
  await logInTo(page, '/rachat', LUCIE);
  const dialog = page.getByRole('dialog', { name: 'Horaires' });
  await expect(dialog.getByRole('heading')).toBeFocused();
  await page.keyboard.press('Tab');
  await page.keyboard.press('End');
  await expect(dialog.getByRole('link')).toBeInViewport();
  await press(page, button(dialog, 'Fermer'));
  await expect(dialog).toBeHidden();
});

test("the employer's rules are read from their beginning, though their words come late, and Escape leaves them open", async ({
  page,
}) => {
  await page.setViewportSize({ width: 390, height: 420 });
  const { demande, passer } = await retenir(page, /translations.*abondement/);
  await logInTo(page, '/prime/M-INT?letterIsRead=true', MARGOT);
  await goOn(page);
  await goOn(page);
  await page.locator('#montant-PEE501').fill('1500');
  await goOn(page);
  const ouvreur = page.getByRole('button', { name: /^Voir ce que/ }).first();
  await press(page, ouvreur);
  await demande;
  passer();
  const regles = page.getByRole('dialog', { name: 'Ce que votre entreprise ajoute' });
  await expect(regles.getByText('PEE', { exact: true })).toBeInViewport();
  await expect(regles).toBeFocused();
  await page.keyboard.press('Escape');
  await press(page, button(regles, 'Fermer'));
  await expect(ouvreur).toBeFocused();
});

test('who comes back to a long list goes on at the line that was opened', async ({ page }) => {
  await logInTo(page, '/dispositif/GRAND0', '78123456');
  const fonds = page.getByRole('link', { name: 'Fonds n° 560', exact: true });
  await press(page, fonds);
  await expectHeard(page, /560$/, /./);
  await page.goBack();
  await expect(fonds).toBeFocused();
});
