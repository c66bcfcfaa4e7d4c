import { type Locator, type Page } from '@playwright/test';
import { confirmByCode, type Demo, expect, goOn, lireClavier, logIn, logInTo, retenir, test } from './support.ts';

test.use({ hasTouch: true, isMobile: true, viewport: { width: 360, height: 640 } });

/** Taps the words of an answer, as people do, and not its small circle. */
async function choisir(page: Page, texte: string) {
  const reponse = page.locator('label').filter({ hasText: texte });
  await reponse.getByText(texte).first().tap();
  await expect(reponse.getByRole('radio')).toBeChecked();
}

/** From its first page up to the button that sends it. */
async function preparerVersement(page: Page) {
  await choisir(page, 'Pour un projet');
  await goOn(page);
  await choisir(page, 'Une fois');
  await goOn(page);
  await page.getByLabel(/^PEE/).fill('200');
  await goOn(page);
  await page.getByLabel('Monétaire').fill('200');
  await goOn(page);
  await choisir(page, 'Par chèque');
  await goOn(page);
  return page.getByRole('button', { name: 'Envoyer' });
}

test('a payment, and back home', async ({ page, demo }) => {
  await logIn(page, '80123456');
  const menu = page.getByRole('button', { name: 'Menu' });
  await page.getByRole('link', { name: 'Verser' }).first().tap();
  const envoyer = await preparerVersement(page);
  await expect(envoyer).toBeEnabled();
  // Who goes back from the code finds the page where it was.
  const fin = await page.evaluate(() => {
    scrollTo(0, document.body.scrollHeight);
    return scrollY;
  });
  await envoyer.click();
  await page.getByRole('dialog').getByRole('button', { name: 'Retour' }).tap();
  await expect.poll(() => page.evaluate(() => scrollY)).toBe(fin);
  await envoyer.click();
  await confirmByCode(page, demo);
  await page.getByRole('link', { name: "Retour à l'accueil" }).tap();
  await expect(menu).toBeVisible();
  await page.goBack();
  await expect(menu).toBeVisible();
  await page.goForward();
  await expect(menu).toBeVisible();
  // The home stays where the next page is slow to come, and is given up.
  const { demande } = await retenir(page, /contact\.component/);
  await page.getByRole('link', { name: 'Contact' }).tap();
  await demande;
  await page.goto('/#/accueil');
  await expect(page).toHaveURL(/dashboard$/);
  await expect(menu).toBeVisible();
});

test('what is open over the page closes with a tap beside it, also where taps move no focus, and with Back', async ({
  page,
}) => {
  // As on an iPhone.
  await page.addInitScript(() => addEventListener('mousedown', (event) => event.preventDefault()));
  await logInTo(page, '/operations');
  await page.goto('/#/dashboard');
  const titre = page.getByRole('heading', { level: 1 });
  await expect(titre).toContainText('Camille');
  for (const [nom, haut] of [
    ['Menu', 0],
    ['Agir', 500],
  ] as const) {
    await page.evaluate((y) => scrollTo(0, y), haut);
    const bouton = page.getByRole('button', { name: nom });
    for (const fermer of [() => page.touchscreen.tap(5, 480), () => page.goBack()]) {
      await bouton.tap();
      await expect(bouton).toHaveAttribute('aria-expanded', 'true');
      await expect(page.locator('#menu > :last-child')).toHaveText('Me déconnecter');
      await fermer();
      await expect(bouton).toHaveAttribute('aria-expanded', 'false');
      await expect(page).toHaveURL(/dashboard$/);
      expect(await page.evaluate(() => scrollY)).toBe(haut);
    }
  }
  await page.goBack();
  await expect(titre).toHaveText('Mes opérations');
});

test('the words of an agreement, at the end of the screen, stay there when they are tapped', async ({ page, demo }) => {
  // What comes last stands above them.
  await demo.fault({ path: '/api/entreprise/', delay: 1_500 });
  await logInTo(page, '/profil/consentements');
  const mots = page.getByText('Utiliser mes données pour estimer');
  const getPlace = async () => (await mots.boundingBox())!;
  await mots.waitFor();
  await page.evaluate((ecart) => scrollBy(0, ecart), (await getPlace()).y - 590);
  const { x, y } = await getPlace();
  // `tap` would scroll there first.
  await page.touchscreen.tap(x + 9, y + 9);
  await expect(page.getByLabel('Utiliser mes données pour estimer')).toBeFocused();
  await page.getByText('Des offres choisies').waitFor();
  await expect.poll(async () => (await getPlace()).y).toBe(y);
});

interface Doigt {
  x: number;
  y: number;
  id?: number;
}

/** Fingers that come down, move, and lift, all at once. */
async function avecLesDoigts(page: Page) {
  const doigts = await page.context().newCDPSession(page);
  return (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: Doigt[]) =>
    doigts.send('Input.dispatchTouchEvent', { type, touchPoints });
}

/** Two fingers come down there, and enlarge the page. */
async function agrandir(page: Page, un: Doigt, autre: Doigt) {
  const toucher = await avecLesDoigts(page);
  await toucher('touchStart', un);
  await toucher('touchStart', autre);
  for (let pas = 5; pas <= 50; pas += 5)
    await toucher('touchMove', { ...un, y: un.y - pas }, { ...autre, y: autre.y + pas });
  await toucher('touchEnd');
  await expect.poll(() => page.evaluate(() => visualViewport!.scale)).toBeGreaterThan(1.2);
}

test('who has enlarged the page sees the next one from its beginning', async ({ page }) => {
  await logInTo(page, '/versement');
  await choisir(page, 'Pour un projet');
  await agrandir(page, { x: 100, y: 250, id: 0 }, { x: 100, y: 320, id: 1 });
  const continuer = page.getByRole('button', { name: 'Continuer' });
  // `tap` does not find its way on an enlarged page.
  await continuer.evaluate((bouton: HTMLElement) => {
    bouton.scrollIntoView({ block: 'end', inline: 'end' });
    bouton.click();
  });
  await expect(page).toHaveURL(/frequence-versement$/);
  await expect.poll(() => page.evaluate(() => [visualViewport!.pageLeft, visualViewport!.pageTop])).toEqual([0, 0]);
});

test('who waits for a document in its new window can read that it is on its way', async ({ page, demo }) => {
  await logInTo(page, '/operations', '68024179');
  const releve = page.getByRole('button', { name: 'Télécharger le relevé annuel' });
  await releve.waitFor();
  await demo.fault({ path: 'api/', delay: 30_000 });
  const ouverte = page.waitForEvent('popup');
  await releve.tap();
  const fenetre = await ouverte;
  await expect(fenetre.getByText("Un instant, la page s'ouvre")).toBeVisible();
  expect(await fenetre.evaluate(() => innerWidth)).toBe(360);
});

test('a dialog that is pulled down further than its top moves nothing behind the page', async ({ page }) => {
  await logInTo(page, '/profil/coordonnees');
  // A phone would load the page anew. Only that which holds the page tells whether the pull goes on.
  await page.route('**/cadre', (route) =>
    route.fulfill({
      contentType: 'text/html',
      body: `<meta name="viewport" content="width=device-width">
        <body style="margin: 0; padding-top: 500px"><iframe src="/#/profil/coordonnees" style="width: 100%; height: 640px">`,
    }),
  );
  await page.goto('/cadre');
  const application = page.frameLocator('iframe');
  await application.getByRole('button', { name: "Changer d'adresse", exact: true }).click();
  const titre = application.getByRole('heading', { name: 'Où habitez-vous' });
  // Before its fields have come it is too short to scroll, and a frame hands the pull on: no page of its own does.
  await application.getByLabel('Numéro et rue').waitFor();
  const getHaut = () => page.evaluate(() => scrollY);
  await page.evaluate(() => scrollTo(0, 500));
  const avant = await getHaut();
  const toucher = await avecLesDoigts(page);
  for (const pas of [20, -20]) {
    const debut = { x: 180, y: 300 };
    await toucher('touchStart', debut);
    for (let i = 1; i <= 10; i++) await toucher('touchMove', { ...debut, y: debut.y + pas * i });
    await toucher('touchEnd');
  }
  // The second time it was pushed up.
  await expect.poll(() => titre.evaluate((un) => un.getBoundingClientRect().top)).toBeLessThan(0);
  expect(await getHaut()).toBe(avant);
});

/** A finger comes down there, and scrolls the page. */
async function defiler(page: Page, sur: Locator) {
  await sur.evaluate((element) => element.scrollIntoView({ block: 'center' }));
  const { x, y, width, height } = (await sur.boundingBox())!;
  const toucher = await avecLesDoigts(page);
  const debut = { x: x + width / 4, y: y + height / 2 };
  await toucher('touchStart', debut);
  for (let pas = 1; pas <= 10; pas++) await toucher('touchMove', { ...debut, y: debut.y + 15 * pas });
  await toucher('touchEnd');
  await expect.poll(async () => (await sur.boundingBox())!.y).toBeGreaterThan(y);
}

const getMilieux = (elements: Locator[]) =>
  Promise.all(
    elements.map(async (element, id) => {
      const { x, y, width, height } = (await element.boundingBox())!;
      return { x: x + width / 2, y: y + height / 2, id };
    }),
  );

/** Up to the button that opens the keypad. */
async function ouvrirConnexion(page: Page) {
  await page.goto('/#/connexion');
  await page.getByLabel('Identifiant').fill('80123456');
  return page.getByRole('button', { name: 'Continuer' });
}

async function ouvrirVersement(page: Page, demo: Demo) {
  await demo.putSaver('80123456', { securisation: 'motDePasse' });
  await logInTo(page, '/versement', '80123456');
  return preparerVersement(page);
}

const COUCHE = { width: 640, height: 360 };

for (const { lieu, ouvrir, suite, titre } of [
  { lieu: 'the login', ouvrir: ouvrirConnexion, suite: 'Me connecter', titre: /Lucie/ },
  { lieu: 'an order', ouvrir: ouvrirVersement, suite: 'Confirmer', titre: /est enregistré/ },
])
  test(`the keypad of ${lieu}, on a phone that lies on its side: each hand types its digits once, and a flick scrolls`, async ({
    page,
    demo,
  }) => {
    await (await ouvrir(page, demo)).click();
    const getTouche = await lireClavier(page, demo);
    await page.setViewportSize(COUCHE);
    await defiler(page, getTouche('1'));
    // The page may still be scrolling.
    await getTouche('1').hover({ trial: true });
    const [zero, quatre, neuf, cinq] = await getMilieux([...'0495'].map(getTouche));
    const toucher = await avecLesDoigts(page);
    await toucher('touchStart', zero);
    await page.waitForTimeout(700);
    await toucher('touchEnd');
    await toucher('touchStart', quatre);
    await toucher('touchStart', quatre, neuf);
    await toucher('touchEnd');
    await toucher('touchStart', cinq);
    await toucher('touchMove', { ...cinq, y: cinq.y - 20 });
    await toucher('touchEnd');
    await getTouche('2').click();
    await expect(page.getByText('Chiffres saisis : 5')).toBeAttached();
    const bouton = page.getByRole('button', { name: suite, exact: true });
    await expect(bouton).toHaveClass(/bouton--clair/);
    await getTouche('7').press('Enter');
    await expect(bouton).toHaveClass(/bouton--fort/);
    // `tap` would scroll it to where a key was tapped just before: that is the second tap of a double one.
    await bouton.press('Enter');
    await expect(page.getByRole('heading', { level: 1 })).toHaveText(titre);
  });

test('the second of two quick taps on "Continuer" types no digit on the keypad that has come there', async ({
  page,
}) => {
  // However busy the machine is, it comes at once.
  await page.addInitScript(() => Object.defineProperty(Event.prototype, 'timeStamp', { value: 0 }));
  await page.setViewportSize(COUCHE);
  const continuer = await ouvrirConnexion(page);
  const [{ x, y }] = await getMilieux([continuer]);
  // `tap` would scroll there first, and the second one would be elsewhere.
  await page.touchscreen.tap(x, y);
  const touches = page.locator('.touches button');
  await touches.nth(2).evaluate((touche, milieu) => scrollBy(0, touche.getBoundingClientRect().top + 20 - milieu), y);
  await page.touchscreen.tap(x, y);
  await touches.nth(9).tap();
  await expect(page.getByText('Chiffres saisis : 1')).toBeAttached();
});

test('two thumbs that take turns type each digit, though one of them is always on the keypad', async ({ page }) => {
  await (await ouvrirConnexion(page)).click();
  const touches = page.locator('.touches button');
  const toucher = await avecLesDoigts(page);
  const milieux = await getMilieux([0, 9, 1, 3, 5, 4].map((position) => touches.nth(position)));
  // A phone gives the number of the finger that has lifted to the next one.
  const pouces = milieux.map((milieu, i) => ({ ...milieu, id: i % 2 }));
  await toucher('touchStart', pouces[0]);
  for (const [i, suivant] of pouces.slice(1).entries()) {
    await toucher('touchStart', pouces[i], suivant);
    await toucher('touchEnd', pouces[i]);
  }
  await toucher('touchEnd');
  await expect(page.getByText('Chiffres saisis : 6')).toBeAttached();
});

test('two fingers on the keypad enlarge the page, and type no digit', async ({ page }) => {
  await (await ouvrirConnexion(page)).click();
  const touches = page.locator('.touches button');
  const [un, autre] = await getMilieux([touches.nth(1), touches.nth(7)]);
  await agrandir(page, un, autre);
  await expect(page.getByText('Chiffres saisis : 0')).toBeAttached();
});

test('a bonus: a finger that scrolls the page over a slider changes no amount, and a second one on it loses none', async ({
  page,
}) => {
  await logIn(page, '92345678');
  await page.goto('/#/prime/L-INT?letterIsRead=true');
  await goOn(page);
  await page.getByLabel('Je reçois').fill('400,50');
  const garde = page.getByRole('textbox', { name: "J'épargne" });
  await expect(garde).toHaveValue('599,50');
  const slider = page.getByRole('slider');
  await defiler(page, slider);
  await expect(garde).toHaveValue('599,50');

  // The page may still be scrolling.
  await slider.hover({ trial: true });
  const { x, y, width, height } = (await slider.boundingBox())!;
  const [un, autre] = [0.25, 0.75].map((part, id) => ({ x: x + width * part, y: y + height / 2, id }));
  const toucher = await avecLesDoigts(page);
  await toucher('touchStart', un);
  await toucher('touchStart', un, autre);
  await toucher('touchEnd');
  await expect(garde).not.toHaveValue('599,50');
  await expect(garde).toHaveValue(`${await slider.inputValue()},00`);
});

test('two quick taps select an amount, wherever the saver was: what is typed takes its place', async ({ page }) => {
  await logInTo(page, '/prime/L-INT?letterIsRead=true', '92345678');
  await goOn(page);
  const garde = page.getByRole('textbox', { name: "J'épargne" });
  const taperDeuxFois = () => Promise.all([garde.tap(), garde.tap()]);
  for (const montant of ['300', '200']) {
    await taperDeuxFois();
    await page.keyboard.type(montant);
    await expect(garde).toHaveValue(montant);
  }
});

test('a tap on a button that is off chooses nothing that has come under the finger', async ({ page }) => {
  await logInTo(page, '/dispositif/PEE501/101');
  await page.getByText('Recevoir des alertes sur ce fonds').tap();
  await page.getByLabel('Me prévenir quand une part passe').tap();
  await page.keyboard.type('1 5');
  const rapport = page.getByRole('checkbox', { name: 'Me prévenir quand un rapport' });
  await page.getByRole('button', { name: 'Enregistrer' }).tap({ force: true, position: { x: 60, y: 4 } });
  await expect(page.getByText('Ce nombre est illisible')).toBeVisible();
  await expect(rapport).not.toBeChecked();
});

test.describe('what a finger is on, or on its way to', () => {
  const getHaut = async (element: Locator) => Math.round((await element.boundingBox())!.y);

  /** Taps it, and expects it where it was once `suite` has come. */
  async function ouvrir(element: Locator, suite: () => Promise<unknown>) {
    await element.evaluate((une) => une.scrollIntoView({ block: 'center' }));
    const avant = await getHaut(element);
    await element.tap();
    await suite();
    expect(await getHaut(element)).toBe(avant);
  }

  test('stays there when something closes above', async ({ page }) => {
    await logInTo(page, '/rachat');
    // Two taps at once on one place would be a double one.
    await page.getByRole('button', { name: "J'achète mon logement" }).press('Enter');
    await page.getByLabel("Date de l'événement").waitFor();
    const mariage = page.getByRole('button', { name: 'Je me marie' });
    await ouvrir(mariage, () => expect(mariage).toHaveAttribute('aria-expanded', 'true'));

    await page.getByText("Besoin d'aide ?").tap();
    await page.getByRole('button', { name: 'Questions fréquentes' }).tap();
    await page.getByText('Quand puis-je retirer').tap();
    await page.getByText('environ 5 ans').waitFor();
    await ouvrir(page.getByText('Quels justificatifs'), () => page.getByText('un acte de mariage').waitFor());

    await page.goto('/#/profil/mot-de-passe');
    const touches = page.locator('app-virtual-keyboard').first().getByRole('button');
    await touches.first().waitFor();
    await ouvrir(page.getByText('Nouveau mot de passe'), () => expect(touches).toHaveCount(0));
    await expect(page.getByLabel('Nouveau mot de passe')).toBeFocused();
  });

  const defilerVers = (element: Locator, haut: number) =>
    element.evaluate((une, y) => scrollBy(0, une.getBoundingClientRect().top - y), haut);

  /** `tap` would scroll first. */
  async function taperIci(page: Page, element: Locator) {
    const { x, y } = (await element.boundingBox())!;
    await page.touchscreen.tap(x + 9, y + 9);
  }

  test('stays there when what opened over it is closed', async ({ page }) => {
    // An iPhone gives no focus to what is tapped: there it was typed last.
    await page.addInitScript(() =>
      addEventListener('mousedown', (event) => (event.target as Element).closest('button') && event.preventDefault()),
    );
    await logInTo(page, '/rachat');
    await goOn(page, 'Retirer cet argent');
    await choisir(page, 'Une partie');
    await page.getByLabel('Monétaire').tap();
    await page.keyboard.type('100');
    const fiche = page.getByRole('button', { name: 'Voir ce fonds : Monétaire' });
    for (const haut of [500, 60]) {
      await defilerVers(fiche, haut);
      await taperIci(page, fiche);
      await page.getByRole('dialog').getByRole('button', { name: 'Fermer' }).last().tap();
      await expect(fiche).toBeFocused();
      expect(await getHaut(fiche)).toBe(haut);
    }
  });

  test('stays there when more comes below', async ({ page }) => {
    await logIn(page, '83456712');
    const lignes = page.locator('app-en-cours').getByRole('listitem');
    const suite = page.getByRole('button', { name: 'Voir les 4 autres demandes' });
    await defilerVers(suite, 500);
    const avant = await getHaut(lignes.first());
    await taperIci(page, suite);
    await expect(lignes.nth(3).getByRole('button')).toBeFocused();
    expect(await getHaut(lignes.first())).toBe(avant);
  });

  test('stays there when an agreement above is stored', async ({ page, demo }) => {
    await logInTo(page, '/profil/consentements');
    const [premiere, suivante] = ['Des offres choisies', 'estimer ma retraite'].map((nom) =>
      page.getByRole('checkbox', { name: nom }),
    );
    const avant = await getHaut(suivante);
    await demo.fault({ path: 'profilage', delay: 500 });
    await premiere.tap();
    for (const suite of [page.getByRole('progressbar'), page.getByText("C'est enregistré.")]) {
      await suite.waitFor();
      expect(await getHaut(suivante)).toBe(avant);
    }
  });

  test('is chosen up to its edge, and found from what the step asks for', async ({ page }) => {
    await logInTo(page, '/rachat', '81234567');
    await goOn(page, 'Retirer cet argent');
    await choisir(page, 'Régulièrement');
    await goOn(page);
    await page.getByRole('button', { name: 'Choisissez un total, ou une date.' }).tap();
    await expect(page.getByRole('radio').first()).toBeFocused();
    const carte = page.locator('.carte').filter({ hasText: "Jusqu'à une date" });
    const { width, height } = (await carte.boundingBox())!;
    await carte.tap({ position: { x: width / 2, y: height - 4 } });
    await expect(carte.getByRole('radio')).toBeChecked();
    await page.getByRole('button', { name: 'Choisissez le dernier mois.' }).tap();
    await expect(carte.getByRole('combobox')).toBeFocused();
  });

  test('is found again by who comes back to a long list', async ({ page }) => {
    // An iPhone gives no focus to what is tapped.
    await page.addInitScript(() => addEventListener('mousedown', (event) => event.preventDefault()));
    await logInTo(page, '/dispositif/GRAND0', '78123456');
    const getFonds = (numero: number) => page.getByRole('link', { name: `Fonds n° ${numero}`, exact: true });
    // It is drawn last.
    await getFonds(1).waitFor({ state: 'attached' });
    const fonds = getFonds(300);
    await fonds.evaluate((lien) => lien.scrollIntoView());
    await fonds.tap();
    await expect(page.getByRole('heading', { level: 1 })).toHaveText('Fonds n° 300');
    await page.goBack();
    await expect(fonds).toBeInViewport();
  });
});

test('the last field counts as it is typed, also while the keyboard still proposes a word: the first tap goes on', async ({
  page,
}) => {
  const clavier = await page.context().newCDPSession(page);
  /** As Android types: the word is not settled before the field is left. */
  const proposer = async (champ: Locator, text: string) => {
    await champ.tap();
    await clavier.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
    await page.getByRole('button', { name: 'Continuer' }).tap();
  };
  await logInTo(page, '/profil/coordonnees');
  await page.getByRole('button', { name: "Changer d'adresse", exact: true }).click();
  await page.getByLabel('Numéro et rue').fill('1 rue du Lac');
  await page.getByLabel('Code postal').fill('74000');
  await proposer(page.getByLabel('Ville'), 'Annecy');
  await expect(page.getByRole('dialog')).toContainText('74000 ANNECY');

  await page.goto('/#/profil/coordonnees-bancaires');
  await page.getByRole('button', { name: 'Ajouter un compte' }).first().click();
  const papiers = page.locator('input[type=file]');
  for (const i of [0, 1])
    await papiers.nth(i).setInputFiles({ name: 'a.pdf', mimeType: 'application/pdf', buffer: Buffer.alloc(10, 1) });
  await page.getByLabel('IBAN').fill('FR1420041010050500013M02606');
  await proposer(page.getByLabel('BIC'), 'AGRIFRPP');
  await expect(page.getByLabel('BIC')).toBeHidden();
});
