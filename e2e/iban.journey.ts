import { type Page } from '@playwright/test';
import type { Saver } from '../demo-backend/commun/saver.ts';
import {
  confirmByCode,
  expect,
  expectAccessible,
  goOn,
  it,
  logInFor,
  logInTo,
  read,
  retenir,
  test,
  typeOnKeypad,
} from './support.ts';

const CAMILLE = '12345678';
const JEANNE = '83456712';
const IBAN = 'FR7630006000011234567890189';
const AUTRE = 'FR1420041010050500013M02606';
const compte = (flux: 'VIR' | 'PREL', iban = IBAN) => ({ id: flux, flux, iban, codeBic: 'AGRIFRPP', statut: 'Actif' });
const pdf = (name: string, size: number) => ({ name, mimeType: 'application/pdf', buffer: Buffer.alloc(size, 1) });

const open = async (page: Page) => {
  await logInTo(page, '/profil/coordonnees-bancaires');
};
const section = (page: Page, title: RegExp) => page.locator('section').filter({ hasText: title });
const received = (page: Page) => section(page, /Compte où vous recevez/);
const debited = (page: Page) => section(page, /Compte prélevé pour/);

async function enter(page: Page, iban: string) {
  await page.getByLabel('IBAN').fill(iban);
  await page.getByLabel('BIC').fill('agrifrpp');
  await page.getByRole('button', { name: 'Continuer' }).click();
}

test('a first account for both uses, with its documents, a refused number and a wrong password', async ({
  page,
  demo,
}) => {
  await demo.putSaver(CAMILLE, { securisation: 'motDePasse' });
  await open(page);
  await expectAccessible(page);
  await received(page).getByRole('button', { name: 'Ajouter un compte' }).click();
  const dialog = page.getByRole('dialog');
  const next = dialog.getByRole('button', { name: 'Continuer' });

  const [rib, identite] = [0, 1].map((i) => dialog.locator('input[type=file]').nth(i));
  await rib.setInputFiles(pdf('rib.pdf', 5_000_001));
  await expect(dialog.getByText('rib.pdf dépasse 5')).toBeInViewport({ ratio: 1 });
  await identite.setInputFiles(pdf('passeport.pdf', 10));
  await dialog.getByLabel('IBAN').fill(IBAN.toLowerCase());
  await dialog.getByLabel('BIC').fill('agrifrpp');
  await expect(dialog.getByLabel('IBAN')).toHaveValue('FR76 3000 6000 0112 3456 7890 189');
  await expect(next).toBeDisabled();
  await expectAccessible(page);
  await dialog.getByRole('button', { name: 'Retirer rib.pdf' }).click();
  await expect(dialog.getByText('Il manque un justificatif')).toBeVisible();
  await rib.setInputFiles(pdf('rib.pdf', 5_000_000));
  await expect(dialog.getByText('Il manque un justificatif')).toBeHidden();

  await dialog.getByLabel('IBAN').fill('FR76 3000 6000 0112 3456 7890 180');
  await dialog.getByLabel('BIC').click();
  await expect(dialog.getByText('Il manque un chiffre')).toBeVisible();
  await expect(dialog.getByText('Indiquez un IBAN complet')).toBeVisible();
  // A tap beside the dialog loses nothing that was typed, nor does Back, as often as it is pressed.
  const question = page.getByRole('dialog', { name: 'Fermer sans enregistrer' });
  for (const quitter of [() => page.keyboard.press('Escape'), () => page.goBack(), () => page.goBack()]) {
    await quitter();
    await question.getByRole('button', { name: 'Continuer ma saisie' }).click();
    await expect(question).toBeHidden();
  }
  // Without a touch in between as well: browsers leave an application that adds to their history then.
  const longueur = () => page.evaluate(() => history.length);
  const avant = await longueur();
  await page.goBack();
  await expect(question).toBeVisible();
  await page.goBack();
  await expect(question).toBeHidden();
  await expect(dialog.getByLabel('BIC')).toBeVisible();
  expect(await longueur()).toBe(avant);
  await demo.fault({ path: '/verification', status: 406, once: true });
  await enter(page, 'FR76 3000 6000 0112 3456 7890 189');
  await expect(dialog.getByText("Ce compte n'est pas reconnu")).toBeVisible();
  await expect(dialog.getByLabel('BIC')).toHaveAccessibleDescription(/pas reconnu/);
  await enter(page, 'FR76 3000 6000 0112 3456 7890 189');
  await dialog.getByLabel('À recevoir mon argent et aux prélèvements').check();
  await expectAccessible(page);
  await next.click();
  const signer = dialog.getByRole('button', { name: 'Signer' });
  await expect(signer).toHaveAccessibleDescription('Cochez pour donner votre accord.');
  await dialog.getByLabel("J'autorise").check();
  await expectAccessible(page);
  await signer.click();

  await typeOnKeypad(page, demo, '111111');
  await dialog.getByRole('button', { name: 'Confirmer' }).click();
  await expect(dialog.getByRole('alert')).toContainText("n'est pas le bon");
  const touche = page.getByRole('button', { name: /^Touche/ }).first();
  await touche.waitFor();
  const place = await touche.boundingBox();
  await typeOnKeypad(page, demo, '049527');
  expect(await touche.boundingBox(), 'no key moves while it is typed').toEqual(place);
  await dialog.getByRole('button', { name: 'Confirmer' }).click();
  await expect(dialog).toBeHidden();
  for (const account of [received(page), debited(page)]) {
    await expect(account).toContainText('FR76 3000 6000 0112 3456 7890 189');
    await expect(account).toContainText('Nous vérifions ce compte');
  }
  await expectAccessible(page);

  const sent = await demo.sent(/lotUpload|telecharger|verification|confirmOperation|individu\/iban/);
  const batch = ['lotUpload', 'telecharger', 'telecharger', 'verification'];
  expect(sent.map(({ url }) => /lotUpload|telecharger|verification|confirmOperation|iban$/.exec(url)![0])).toEqual([
    ...batch,
    ...batch,
    'confirmOperation',
    'iban',
    'iban',
  ]);
  const lots = sent.flatMap(({ url }) => /telecharger\/(.+)/.exec(url)?.[1] ?? []);
  expect(lots[0]).not.toBe(lots[2]);
  expect(sent.at(-1)!.body).toMatchObject({ iban: IBAN, bic: 'AGRIFRPP', type: 'TOUS', idLotUpload: lots[2] });
});

test('a document that is refused once it was sent has to be replaced, not sent again', async ({ page }) => {
  await open(page);
  await received(page).getByRole('button', { name: 'Ajouter un compte' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.locator('input[type=file]').first().setInputFiles('e2e/documents/protege.pdf');
  await enter(page, IBAN);
  await expect(dialog.getByText('protege.pdf est protégé par un mot de passe')).toBeInViewport({ ratio: 1 });
  await expect(dialog.getByText('Retirez le document refusé.')).toBeVisible();
  await expect(dialog.getByText('Réessayez')).toHaveCount(0);
});

it('who gives an account reads that birth data want a document of their own, where payments wait for it', async ({
  page,
  demo,
}) => {
  const SOFIA = '71234568';
  const { emplois }: Saver = await (await page.request.get(`/demo/savers/${SOFIA}`)).json();
  const naissance = page.getByText(/envoyez-la aussi depuis «\sVotre état civil/);
  for (const statut of ['SORTI', 'PRESENT'] as const) {
    await demo.putSaver(SOFIA, { emplois: emplois.map((emploi) => ({ ...emploi, statut })) });
    await logInTo(page, '/profil/coordonnees-bancaires', SOFIA);
    await received(page)
      .getByRole('button', { name: /compte/ })
      .click();
    await expect(page.getByRole('dialog').getByText(/^Nous payons sur ce compte/)).toBeVisible();
    await page.waitForTimeout(500);
    await expect(naissance).toHaveCount(statut === 'SORTI' ? 1 : 0);
  }
});

const SANS_COMPTE: Record<string, [login: string, ouvrir: (page: Page) => Promise<void>]> = {
  withdrawal: [
    CAMILLE,
    async (page) => {
      await logInTo(page, '/rachat');
      await page.getByRole('button', { name: 'Retirer cet argent' }).click();
      await page.getByRole('radio', { name: /^Tout/ }).check();
      await goOn(page);
    },
  ],
  payment: [
    '80123456',
    async (page) => {
      await logInTo(page, '/versement', '80123456');
      await page.getByRole('radio', { name: /projet/ }).check();
      await goOn(page);
      await page.getByRole('radio', { name: /^Une fois/ }).check();
      await goOn(page);
      await page.getByLabel('PEE').fill('100');
      await goOn(page);
      await page.getByLabel('Monétaire').fill('100');
      await goOn(page);
      await page.getByRole('radio', { name: 'Par prélèvement' }).check();
    },
  ],
  letter: [
    '92345678',
    async (page) => {
      await logInTo(page, '/amed/L-ECH?letterIsRead=true', '92345678');
      await goOn(page);
      await page.getByLabel('Je reçois').fill('250');
      await goOn(page);
    },
  ],
};

for (const [ordre, [login, ouvrir]] of Object.entries(SANS_COMPTE)) {
  it(`a ${ordre} asks for a missing account first, and does not look sent once that is there`, async ({
    page,
    demo,
  }) => {
    await demo.putSaver(login, { individu: { ibanDto: [] } });
    await ouvrir(page);
    const fort = page.locator('main, footer').locator('.bouton--fort:enabled');
    await expect(fort).toHaveText(/^Ajouter un compte/);
    await fort.click();
    await enter(page, IBAN);
    const dialog = page.getByRole('dialog');
    await dialog.getByRole('radio').first().check();
    await dialog.getByRole('button', { name: 'Continuer' }).click();
    if (ordre === 'payment') {
      await dialog.getByLabel("J'autorise").check();
      await dialog.getByRole('button', { name: 'Signer' }).click();
    }
    await confirmByCode(page, demo);
    await expect(page.getByText("Votre demande n'est pas encore envoyée.")).toBeVisible();
    await expect(fort).toHaveText('Continuer');
  });
}

it('an account for which no paper is asked', async ({ page, demo }) => {
  await demo.fault({ path: 'juridique/referentiels', status: 200, body: { listBaseJuridique: [] } });
  await open(page);
  await received(page).getByRole('button', { name: 'Ajouter un compte' }).click();
  const dialog = page.getByRole('dialog');
  await expect(dialog.getByLabel('BIC')).toBeVisible();
  await expect(dialog.getByText('Vos justificatifs')).toHaveCount(0);
  await expect(dialog.locator('.attente')).toHaveCount(0);
  await enter(page, IBAN);
  await expect(dialog.getByLabel('À recevoir mon argent et aux prélèvements')).toBeVisible();
});

it('an account that is on record already is given again only for its other use', async ({ page, demo }) => {
  const dialog = page.getByRole('dialog');
  const connu = dialog.getByText("C'est le compte déjà enregistré");
  const next = dialog.getByRole('button', { name: 'Continuer' });
  const taper = async (...comptes: ReturnType<typeof compte>[]) => {
    await demo.putSaver(CAMILLE, { individu: { ibanDto: comptes } });
    await open(page);
    await received(page).getByRole('button', { name: 'Changer de compte' }).click();
    await dialog.getByLabel('IBAN').fill(IBAN);
    await dialog.getByLabel('BIC').fill('AGRIFRPP');
  };
  await taper(compte('VIR'));
  await expect(connu).toBeVisible();
  await expect(next).toBeDisabled();

  await taper(compte('VIR'), compte('PREL', AUTRE));
  await next.click();
  await expect(connu).toBeVisible();
  await expect(next).toBeDisabled();
  await dialog.getByLabel('À recevoir mon argent et aux prélèvements').check();
  await expect(connu).toHaveCount(0);
  await expect(next).toBeEnabled();
});

it('an account whose answer is lost after the code is found', async ({ page, demo }) => {
  await demo.putSaver(CAMILLE, { individu: { ibanDto: [compte('VIR')] } });
  await open(page);
  await received(page).getByRole('button', { name: 'Changer de compte' }).click();
  await enter(page, AUTRE);
  await page.getByLabel('Code envoyé').fill('000000');
  await page.getByRole('button', { name: 'Confirmer' }).click();
  await expect(page.getByRole('dialog').getByRole('alert')).toContainText("n'est pas le bon");
  await demo.fault({ path: '/api/individu/iban', cut: 'after' });
  await confirmByCode(page, demo);
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(received(page)).toContainText('FR14 2004 1010 0505 0001 3M02 606');
  await expect(page.getByRole('alert')).toHaveCount(0);
  await expect(page).toHaveURL(/coordonnees-bancaires$/);
  // The account for payments stays as it is.
  const changes = await demo.sent<{ type: string }>(/individu\/iban$/);
  expect([...new Set(changes.map(({ body }) => body.type))]).toEqual(['VIR']);
});

for (const operationAnnulable of [true, false]) {
  const suite = operationAnnulable ? ', and can still be stopped' : '';
  it(`money that is on its way still arrives on the former account${suite}`, async ({ page, demo }) => {
    const { operations = [] }: Saver = await (await page.request.get(`/demo/savers/${JEANNE}`)).json();
    const retrait = operations.find(({ idOpeInd }) => idOpeInd === 'J-RACH-1')!;
    await demo.putSaver(JEANNE, {
      individu: { ibanDto: [compte('VIR')] },
      operations: [{ ...retrait, operationAnnulable }],
    });
    await logInTo(page, '/profil/coordonnees-bancaires', JEANNE);
    await received(page).getByRole('button', { name: 'Changer de compte' }).click();
    await enter(page, AUTRE);
    await expect(page.getByRole('dialog').getByText(/FR76\s••••\s0189\s: gardez-le ouvert/)).toBeVisible();
    await confirmByCode(page, demo);
    await expect
      .poll(() => read(received(page)))
      .toMatch(
        /C'est enregistré.*Environ 1 165,60 € sont déjà en route vers le compte FR76 •••• 0189 : gardez-le ouvert/,
      );
    await expect(received(page).getByText(/jusqu'à quand vous pouvez annuler/)).toHaveCount(operationAnnulable ? 1 : 0);
    await expectAccessible(page);
  });
}

it('a payment that is asked for is still debited from the former account', async ({ page, demo }) => {
  const { operations = [] }: Saver = await (await page.request.get(`/demo/savers/${JEANNE}`)).json();
  const versement = operations.find(({ idOpeInd }) => idOpeInd === 'J-VERS-1')!;
  await demo.putSaver(JEANNE, {
    individu: { ibanDto: [compte('VIR'), compte('PREL')] },
    operations: [{ ...versement, statut: 'VALIDE', dateComptabilisation: undefined }],
  });
  await logInTo(page, '/profil/coordonnees-bancaires', JEANNE);
  await debited(page).getByRole('button', { name: 'Changer de compte' }).click();
  await enter(page, AUTRE);
  const dialog = page.getByRole('dialog');
  await dialog.getByLabel('Seulement aux prélèvements').check();
  await dialog.getByRole('button', { name: 'Continuer' }).click();
  await dialog.getByLabel("J'autorise").check();
  await dialog.getByRole('button', { name: 'Signer' }).click();
  await confirmByCode(page, demo);
  await expect
    .poll(() => read(debited(page)))
    .toContain('Un versement déjà demandé sera encore prélevé sur le compte FR76 •••• 0189 : gardez-le ouvert.');
  await expect(page.getByText('en route vers le compte')).toHaveCount(0);
});

for (const { lieu, confirmer } of [
  { lieu: '/profil/coordonnees-bancaires', confirmer: 'Confirmer' },
  { lieu: '/upload?reference=P', confirmer: 'Annuler ce changement' },
]) {
  it(`an account is given up once no regular payment needs it, and is still debited by one that is asked for: ${lieu}`, async ({
    page,
    demo,
  }) => {
    const { operations = [], plans }: Saver = await (await page.request.get(`/demo/savers/${JEANNE}`)).json();
    const versement = operations.find(({ idOpeInd }) => idOpeInd === 'J-VERS-1')!;
    const [{ idDispositif }] = plans;
    const regulier = { idOperation: 'R', idDispositif, montantNet: 50, codeFrequence: 'M' };
    const piece = { packId: '1', pieceId: '1', codePiece: 'RIB', statut: 'Attendu' };
    const activites = [{ ibanPrelevement: {}, piecesJustif: [piece] }];
    await demo.putSaver(JEANNE, {
      individu: { ibanDto: [compte('PREL')] },
      operations: [{ ...versement, statut: 'VALIDE', dateComptabilisation: undefined }],
      versementsProgrammes: [{ ...regulier, dateProchainInvestissement: '2099-01-05' }],
      demandes: [{ id: 'P', statut: 'INIT', activites, avant: { ibanDto: [] } }],
    });
    await logInTo(page, lieu, JEANNE);
    const encore = /encore prélevé sur le compte FR76\s••••\s0189\s: gardez-le ouvert/;
    const annuler = async () => {
      await page.getByRole('button', { name: 'Annuler ce changement' }).click();
      await expect(page.getByRole('dialog').getByText(encore)).toBeVisible();
      await page.getByRole('dialog').getByRole('button', { name: confirmer }).click();
    };
    await annuler();
    await expect(page.getByText(/n'est pas annulé.*Arrêtez-les d'abord/)).toBeVisible();
    await demo.putSaver(JEANNE, { versementsProgrammes: [] });
    await annuler();
    await expect(page.getByText(/Ce changement est annulé/)).toBeVisible();
    await expect(page.getByText(encore)).toBeVisible();
    await page.goto('/#/profil/coordonnees-bancaires');
    await expect(debited(page)).toContainText('Aucun compte');
  });
}

it('who gives an account up beside its papers, and leaves at once, is told that it is done', async ({ page, demo }) => {
  const piece = { packId: '1', pieceId: '1', codePiece: 'RIB', statut: 'Attendu' };
  const activites = [{ ibanPrelevement: {}, piecesJustif: [piece] }];
  await demo.putSaver(JEANNE, {
    individu: { ibanDto: [compte('PREL')] },
    versementsProgrammes: [],
    demandes: [{ id: 'P', statut: 'INIT', activites, avant: { ibanDto: [] } }],
  });
  await logInTo(page, '/upload?reference=P', JEANNE);
  const annuler = page.getByRole('button', { name: 'Annuler ce changement' });
  await annuler.click();
  const { demande, passer } = await retenir(page, /api\/demande\/P/);
  await page.getByRole('dialog').getByRole('button', { name: 'Annuler ce changement' }).click();
  await demande;
  await expect(annuler).toBeDisabled();
  await page.goto('/#/profil');
  passer();
  await expect(page.getByText('Votre demande est annulée')).toBeVisible();
});

it('the way back loses nothing of a new account, and its documents leave once, unless they were refused', async ({
  page,
  demo,
}) => {
  await demo.putSaver(CAMILLE, { individu: { ibanDto: [compte('VIR'), compte('PREL')] } });
  await open(page);
  await received(page).getByRole('button', { name: 'Changer de compte' }).click();
  const dialog = page.getByRole('dialog');
  const back = dialog.getByRole('button', { name: 'Retour' });
  const next = dialog.getByRole('button', { name: 'Continuer' });
  const isKept = async () => {
    await expect(dialog.getByLabel('IBAN')).toHaveValue('FR14 2004 1010 0505 0001 3M02 606');
    await expect(dialog.getByText('rib.pdf')).toBeVisible();
  };
  const toCode = async () => {
    await next.click();
    await dialog.getByLabel('À recevoir mon argent et aux prélèvements').check();
    await next.click();
    await dialog.getByLabel("J'autorise").check();
    await dialog.getByRole('button', { name: 'Signer' }).click();
    await expect(page.getByLabel('Code envoyé')).toBeVisible();
    await expect(dialog).toContainText('FR14 2004 1010 0505 0001 3M02 606');
  };
  await dialog.locator('input[type=file]').first().setInputFiles(pdf('rib.pdf', 10));
  await enter(page, AUTRE);
  await expect(dialog.getByLabel('À recevoir mon argent et aux prélèvements')).toBeVisible();
  await back.click();
  await isKept();
  await toCode();
  await back.click();
  await isKept();
  await toCode();
  await demo.fault({ path: '/api/individu/iban', status: 422, once: true });
  await confirmByCode(page, demo);
  await isKept();
  await expect(dialog.getByRole('alert').filter({ hasText: "n'a pas été accepté" })).toBeVisible();
  expect(await demo.sent(/telecharger/)).toHaveLength(1);
  await toCode();
  await confirmByCode(page, demo);
  await expect(debited(page)).toContainText('FR14 2004 1010 0505 0001 3M02 606');
  await expect(page.getByRole('alert')).toHaveCount(0);
  expect(await demo.sent(/telecharger/)).toHaveLength(2);
});

it('the account that receives money is used for payments too, and its mandate is withdrawn', async ({ page, demo }) => {
  // Its own paper is still due.
  const piece = { packId: '1', pieceId: '1', codePiece: 'RIB', statut: 'Attendu' };
  const demande = { id: 'V', statut: 'INIT' as const, activites: [{ ibanVirement: {}, piecesJustif: [piece] }] };
  await demo.putSaver(CAMILLE, { individu: { ibanDto: [compte('VIR')] }, demandes: [demande] });
  await open(page);
  await debited(page).getByRole('button', { name: 'Utiliser ce compte' }).click();
  await expect(page.getByRole('dialog')).toContainText(/FR\d\d\s••••\s\d{4}/);
  await page.getByRole('button', { name: 'Confirmer' }).click();
  await page.getByLabel("J'autorise").check();
  await demo.fault({ path: 'confirmOperation', status: 500, once: true });
  await page.getByRole('button', { name: 'Signer' }).click();
  await expect(page.getByRole('dialog').getByRole('alert')).toContainText("Rien n'a été envoyé");
  await page.getByRole('button', { name: 'Confirmer' }).click();
  await page.getByLabel("J'autorise").check();
  await page.getByRole('button', { name: 'Signer' }).click();
  await confirmByCode(page, demo);
  await expect(debited(page)).toContainText('Il manque votre justificatif');

  const planned = {
    idOperation: '1',
    idDispositif: '1',
    montantNet: 50,
    codeFrequence: 'M',
    dateProchainInvestissement: '2099-01-05',
  };
  await demo.putSaver(CAMILLE, { versementsProgrammes: [planned] });
  await debited(page).getByRole('button', { name: "Voir l'autorisation" }).click();
  const dialog = page.getByRole('dialog');
  const revoke = dialog.getByRole('button', { name: 'Retirer mon autorisation' });
  const dejaDemande = dialog.getByText('Un versement déjà demandé sera encore prélevé.');
  await expect(dejaDemande).toBeVisible();
  await revoke.click();
  await expect(dialog.getByRole('alert')).toContainText('Arrêtez-les');
  await expect(dejaDemande).toHaveCount(0);
  await expect(revoke).toBeDisabled();
  await expectAccessible(page);

  // Those that the employer makes debit no account of the saver.
  await demo.putSaver(CAMILLE, {
    versementsProgrammes: [{ ...planned, idEntreprise: '501' }],
    entreprises: { '501': { parametrageVvp: { payeurVvp: 'Entreprise' } } },
  });
  await page.reload();
  await debited(page).getByRole('button', { name: "Voir l'autorisation" }).click();
  await revoke.click();
  await expect(dialog).toBeHidden();
  await debited(page).getByRole('button', { name: 'Autoriser les prélèvements' }).click();
  await page.getByLabel("J'autorise").check();
  const echec = page.getByText('nous ne savons pas si');
  await demo.fault({ path: '/mandat$', status: 500, once: true });
  await page.getByRole('button', { name: 'Signer' }).click();
  await expect(echec).toBeVisible();
  await demo.fault({ path: '/mandat$', cut: 'after' });
  await page.getByRole('button', { name: 'Signer' }).click();
  await expect(dialog).toBeHidden();
  await expect(echec).toHaveCount(0);
  await expect(debited(page).getByRole('button', { name: "Voir l'autorisation" })).toBeVisible();

  // A change that was given up although the answer was lost is no failure.
  await demo.fault({ path: '/api/demande/', method: 'DELETE', cut: 'after' });
  await debited(page).getByRole('button', { name: 'Annuler ce changement' }).click();
  await expect(dialog).toContainText("Ce compte redeviendra comme avant. L'autre compte garde son changement.");
  await page.getByRole('button', { name: 'Confirmer' }).click();
  // There was no account before the request.
  await expect(debited(page).getByRole('button', { name: 'Utiliser ce compte' })).toBeVisible();
  await expect(debited(page)).toContainText('Aucun compte');
  await received(page).getByRole('button', { name: 'Annuler ce changement' }).click();
  await expect(dialog).toContainText('Ce compte redeviendra comme avant.');
  await expect(dialog).not.toContainText("L'autre compte");
});

it('what happens once the mandate is withdrawn is told to who may withdraw it', async ({ page, demo }) => {
  const analyse = { nomProduit: 'ABONNEMENT-BRI-ANALYSE', statut: true, libelleStatut: 'ABONNE' } as const;
  await demo.putSaver(JEANNE, { abonnements: [analyse] });
  for (const droit of ['individuOperation.valider', 'mandat.annuler'] as const) {
    await demo.putSaver('GDURAND', { conseiller: [droit] });
    await logInFor(page, JEANNE);
    await page.goto('/#/profil/coordonnees-bancaires');
    await page.getByRole('button', { name: "Voir l'autorisation" }).click();
    await expect(page.getByRole('button', { name: 'Retirer mon autorisation' })).toBeVisible();
    const suite = page.getByText(/Un versement déjà demandé sera encore prélevé|Votre abonnement .* continue/);
    await expect(suite).toHaveCount(droit === 'mandat.annuler' ? 2 : 0);
  }
});

it('an annuity goes to the account that came with its request', async ({ page, demo }) => {
  const rente = page.getByText('Votre rente arrive sur le compte donné avec votre demande.');
  for (const estIndividuRentier of [false, true]) {
    await demo.putSaver(CAMILLE, { individu: { ibanDto: [], estIndividuRentier } });
    await open(page);
    await expect(received(page)).toContainText('Aucun compte');
    await expect(rente).toHaveCount(Number(estIndividuRentier));
  }
});
