import { type Page } from '@playwright/test';
import { CAMILLE, LUCIE, press, SOFIA, typeCode } from './envois.ts';
import { confirmByCode, expect, goOn, it, logIn, logInAs, retenir, test, typeOnKeypad } from './support.ts';

const IBAN = 'FR1420041010050500013M02606';
const CONFIRMATION = /confirmOperation/;

interface Formulaire {
  login: string;
  /** Up to the page of the form. */
  open(page: Page): Promise<unknown>;
  /** Up to the button after which the code is asked for. */
  saisir(page: Page): Promise<void>;
  /** What the dialog shows beside the code. */
  montre: string;
  /** What leaves, and where to. */
  path: RegExp;
  envoye: Record<string, unknown>;
}

const profil = (chemin: string) => (page: Page) => page.goto(`/#/profil/${chemin}`);

/** A debited account is signed for. */
const compte = (isPreleve = false) => ({
  async saisir(page: Page) {
    const dialog = page.getByRole('dialog');
    const usage = isPreleve ? /compte.*prélev/ : /^(Changer de|Ajouter un) compte(?!.*prélev)/;
    await page.getByRole('button', { name: usage }).click();
    await page.getByLabel('IBAN').fill(IBAN);
    await page.getByLabel('BIC').fill('AGRIFRPP');
    await dialog.getByRole('button', { name: 'Continuer' }).click();
    const signer = dialog.getByRole('button', { name: 'Signer' });
    const seul = page.getByRole('heading', { name: 'À quoi servira ce compte ?' });
    await seul.or(signer).first().waitFor();
    if (await seul.isVisible()) await dialog.getByRole('button', { name: 'Continuer' }).click();
    if (!isPreleve) return;
    await dialog.getByRole('checkbox').check();
    await signer.click();
  },
  montre: 'FR14 2004 1010 0505 0001 3M02 606',
  path: /individu\/iban$/,
  envoye: { iban: IBAN },
});

async function verser(page: Page) {
  await page.goto('/#/versement');
  await page.getByRole('radio', { name: /projet/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: 'Une fois' }).check();
  await goOn(page);
  await page.getByLabel('PEE').fill('100');
  await goOn(page);
  await page.getByLabel('Monétaire').fill('100');
  await goOn(page);
  await page.getByRole('radio', { name: 'Par prélèvement' }).check();
}

const FORMULAIRES: Record<string, Formulaire> = {
  'an address': {
    login: SOFIA,
    open: profil('coordonnees'),
    async saisir(page) {
      await press(page, "Changer d'adresse");
      await page.getByLabel('Numéro et rue').fill('1 rue neuve');
      await page.getByLabel('Code postal').fill('69003');
      await page.getByLabel('Ville').fill('Lyon');
      await press(page, 'Continuer');
    },
    montre: '1 RUE NEUVE',
    path: /individu\/adresse$/,
    envoye: { voie: '1 RUE NEUVE' },
  },
  'a name': {
    login: SOFIA,
    open: profil('etat-civil'),
    async saisir(page) {
      await press(page, 'Changer de nom');
      await page.getByLabel('Civilité').selectOption('Madame');
      await page.getByLabel('Nom', { exact: true }).fill('garnier');
      await page.getByLabel('Prénom').fill('sofia');
      const papier = { name: 'papier.pdf', mimeType: 'application/pdf', buffer: Buffer.alloc(10, 1) };
      for (const champ of await page.locator('input[type=file]').all()) await champ.setInputFiles(papier);
      await press(page, 'Continuer');
    },
    montre: 'GARNIER',
    path: /etatCivil$/,
    envoye: { nom: 'GARNIER' },
  },
  'birth data': {
    login: SOFIA,
    open: profil('etat-civil'),
    async saisir(page) {
      await press(page, "Envoyer ma pièce d'identité");
      await page.getByLabel('Date de naissance').fill('1980-02-29');
      await page.getByLabel('Ville de naissance').fill('gap');
      await page.getByLabel('Pays de naissance').selectOption({ label: 'Belgique' });
      await page.getByLabel('Nationalité').selectOption({ label: 'Belgique' });
      await press(page, 'Continuer');
    },
    montre: 'GAP',
    path: /donneesFiscales$/,
    envoye: { villeNaissance: 'GAP' },
  },
  'the account that money goes to': {
    login: SOFIA,
    open: profil('coordonnees-bancaires'),
    ...compte(),
  },
  'the account that is debited': {
    login: SOFIA,
    open: profil('coordonnees-bancaires'),
    ...compte(true),
  },
  'the account of a payment': { login: LUCIE, open: verser, ...compte(true) },
  'the account of a withdrawal': {
    login: CAMILLE,
    async open(page) {
      await page.goto('/#/rachat');
      await press(page, 'Retirer cet argent');
      await page.getByRole('radio', { name: /^Tout/ }).check();
      await goOn(page);
    },
    ...compte(),
  },
  'a payment': {
    login: LUCIE,
    async open(page) {
      await verser(page);
      await goOn(page);
    },
    saisir: (page) => press(page, 'Envoyer'),
    montre: 'Vous versez 100,00',
    path: /versementVolontaireExceptionnel$/,
    envoye: { montant: 100 },
  },
};

for (const [quoi, { login, open, saisir, montre, path, envoye }] of Object.entries(FORMULAIRES)) {
  it(`${quoi}: while its code is on the way nothing else begins, and what is shown is what is sent`, async ({
    page,
    demo,
  }) => {
    await logIn(page, login);
    await open(page);
    await expect(page.locator('[aria-busy]')).toHaveCount(0);
    await demo.fault({ path: CONFIRMATION.source, delay: 600_000 });
    await saisir(page);
    await expect.poll(async () => (await demo.sent(CONFIRMATION)).length).toBe(1);
    const adresse = page.url();

    // All but what gives it up.
    await page
      .locator(':is(main, .pied) button:not(app-subnav *)')
      .filter({ hasNotText: 'Abandonner' })
      .evaluateAll((boutons) => boutons.forEach((bouton) => (bouton as HTMLElement).click()));
    await expect(page.locator('main, .pied').locator(':is(input, select, textarea):enabled')).toHaveCount(0);
    await expect(page.getByRole('dialog')).toHaveCount(0);
    await expect(page).toHaveURL(adresse);

    await demo.repair();
    await expect(page.getByRole('dialog')).toContainText(montre);
    await confirmByCode(page, demo);
    await expect(page.getByRole('dialog')).toHaveCount(0);
    expect((await demo.sent(path)).map(({ body }) => body)).toEqual([expect.objectContaining(envoye)]);
  });
}

it('who leaves while the code is on its way reads that nothing has left', async ({ page, demo }) => {
  await logIn(page, LUCIE);
  await verser(page);
  const { saisir, path } = FORMULAIRES['the account of a payment'];
  const abandonner = async () => {
    await press(page, 'Abandonner');
    await page.getByRole('dialog').getByRole('button', { name: 'Abandonner' }).click();
  };
  for (const quitter of [() => page.getByRole('link', { name: 'Retour' }).click(), abandonner]) {
    await demo.fault({ path: CONFIRMATION.source, delay: 600_000 });
    await saisir(page);
    await quitter();
    await expect(page.getByText("Votre demande n'est pas partie")).toBeVisible();
    await demo.repair();
    await press(page, 'Fermer');
    await expect(page.getByRole('dialog')).toHaveCount(0);
    if (quitter !== abandonner) await goOn(page);
  }
  expect(await demo.sent(path)).toEqual([]);
});

test('who goes back while the dialog of the code is still coming finds a page that answers', async ({ page }) => {
  await logIn(page, LUCIE);
  await FORMULAIRES['a payment'].open(page);
  const { demande, passer } = await retenir(page, /\.js$/);
  await press(page, 'Envoyer');
  await demande;
  await page.getByRole('link', { name: 'Retour' }).click();
  await goOn(page);
  await expect(page.getByRole('button', { name: 'Envoyer' })).toBeEnabled();
  passer();
  await expect(page.getByText("Votre demande n'est pas partie")).toBeVisible();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  // Whoever closes the message goes on in the page.
  await page.getByRole('button', { name: 'Fermer' }).press('Enter');
  await expect(page.getByRole('heading', { level: 1 })).toBeFocused();
});

test('the dialog of the code stands as long as its page does, and gives the keyboard its place back', async ({
  page,
  demo,
}) => {
  await logIn(page, LUCIE);
  const { open, path } = FORMULAIRES['a payment'];
  await open(page);
  const dialog = page.getByRole('dialog');
  const envoyer = page.getByRole('button', { name: 'Envoyer' });
  const suivre = (lien: string) => page.evaluate((lien) => void (location.hash = lien), lien);

  await expect(envoyer).toBeEnabled();
  await envoyer.press('Enter');
  await dialog.getByRole('button', { name: 'Retour' }).press('Enter');
  await expect(envoyer).toBeFocused();

  // The order looks at what is held for the last time: the link waits for it.
  await envoyer.press('Enter');
  const confirmer = await typeCode(page, demo);
  await demo.fault({ path: '/api/individu', method: 'GET', delay: 600_000 });
  await confirmer.click();
  await suivre('/operations');
  await expect(page).toHaveURL(/versement-recap$/);
  await expect(dialog).toBeVisible();
  await demo.repair();
  await expect(page.getByRole('heading', { name: /est enregistrée/ })).toBeVisible();
  expect(await demo.sent(path)).toHaveLength(1);

  // The code comes while the next page does.
  await open(page);
  await demo.fault({ path: CONFIRMATION.source, delay: 600_000 });
  await envoyer.click();
  const { demande, passer } = await retenir(page, /divep\.routes/);
  await suivre('/divep');
  await demande;
  await demo.repair();
  await expect(dialog).toBeVisible();
  passer();
  await expect(page.getByText("Votre demande n'est pas partie")).toBeVisible();
  await expect(dialog).toHaveCount(0);
  expect(await demo.sent(path)).toHaveLength(1);
  await press(page, 'Recommencer');
  await expect(page).toHaveURL(/#\/versement/);
});

it('an account whose check is on its way is given up aloud, until it is sent all the same', async ({ page, demo }) => {
  await logIn(page, SOFIA);
  await page.goto('/#/profil/coordonnees-bancaires');
  await page.getByRole('button', { name: /^Changer de compte(?!.*prélev)/ }).click();
  await page.getByLabel('IBAN').fill(IBAN);
  await page.getByLabel('BIC').fill('AGRIFRPP');
  await demo.fault({ path: 'verification', delay: 600_000 });
  await page.getByRole('dialog').getByRole('button', { name: 'Continuer' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Retour' }).click();
  const avis = page.getByText("Votre demande n'est pas partie");
  await expect(avis).toBeVisible();
  await demo.repair();
  await compte().saisir(page);
  await confirmByCode(page, demo);
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(avis).toHaveCount(0);
});

it('a payment is signed with the code that was read while the phone loaded the page anew', async ({ page, demo }) => {
  await logIn(page, LUCIE);
  const { open, path } = FORMULAIRES['a payment'];
  await open(page);
  await press(page, 'Envoyer');
  await page.getByLabel('Code envoyé').waitFor();
  const { code } = (await demo.messages()).at(-1)!;
  await page.reload();
  await press(page, 'Envoyer');
  await page.getByLabel('Code envoyé').fill(code);
  expect((await demo.messages()).at(-1)!.code).not.toBe(code);
  await press(page, 'Confirmer');
  await expect(page.getByRole('heading', { name: /est enregistrée/ })).toBeVisible();
  expect(await demo.sent(path)).toHaveLength(1);
});

it('a number that is no longer right is changed beside the code of an order', async ({ page, demo }) => {
  await logIn(page, LUCIE);
  const { open, path } = FORMULAIRES['a payment'];
  await open(page);
  const dialog = page.getByRole('dialog');
  await press(page, 'Envoyer');
  await page.getByLabel('Code envoyé').fill('12');
  await press(page, "Ce n'est plus mon numéro");
  await page.getByRole('textbox', { name: 'Votre numéro de mobile' }).fill('07 82 34 56 78');
  await dialog.last().getByRole('button', { name: 'Continuer' }).click();
  const code = page.getByRole('textbox', { name: 'Code reçu', exact: true });
  await code.waitFor();
  await code.fill((await demo.messages()).at(-1)!.code);
  await dialog.last().getByRole('button', { name: 'Confirmer' }).click();
  await expect(page.getByLabel('Code envoyé au 07 82 34 56 78')).toHaveValue('');
  await confirmByCode(page, demo);
  await expect(page.getByRole('heading', { name: /est enregistrée/ })).toBeVisible();
  expect(await demo.sent(path)).toHaveLength(1);
});

it('who guesses the password of an order is logged out at the third try, and kept out', async ({ page, demo }) => {
  await demo.putSaver(LUCIE, { securisation: 'motDePasse' });
  await logIn(page, LUCIE);
  await FORMULAIRES['a payment'].open(page);
  await press(page, 'Envoyer');
  const dialog = page.getByRole('dialog');
  for (const essai of [1, 2, 3]) {
    await typeOnKeypad(page, demo, '111111');
    await press(page, 'Confirmer');
    if (essai < 3) await expect(dialog.getByRole('alert')).toContainText('Après trois essais, votre accès est bloqué');
  }
  await expect(page.getByText('Connexion fermée pour protéger votre compte')).toBeVisible();
  await logInAs(page, demo, LUCIE);
  await expect(dialog).toContainText('votre accès est bloqué');
});
