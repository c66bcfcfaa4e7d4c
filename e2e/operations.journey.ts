import { type Page } from '@playwright/test';
import { jour, joursOuvresApres } from '../demo-backend/commun/jours.ts';
import type { Saver } from '../demo-backend/commun/saver.ts';
import type { Instruction, Operation } from '../src/app/core/operation/operation.model.ts';
import { type Demo, enLettres, expect, expectAccessible, it, logIn, logInTo, read, retenir, test } from './support.ts';

const JEANNE = '83456712';

const asked = async (demo: Demo, path: RegExp) =>
  (await demo.requests(path)).map(({ url }) => new URL(url, 'http://x').searchParams);

const fonds = (idDispositif: string, montantNet: number, changes: Partial<Instruction> = {}): Instruction => ({
  idInstruction: `${idDispositif}-${montantNet}`,
  idOpeInd: 'V1',
  type: 'SOUS',
  statut: 'CPTA',
  idDispositif,
  nomDispositif: `Plan ${idDispositif}`,
  libelleDispositifMetier: `Plan ${idDispositif}`,
  typeDispositif: 'PEE',
  modeDeGestion: 'Libre',
  idFonds: '101',
  nomFonds: 'Monétaire',
  montantNet,
  nombreDeParts: 2,
  vlReel: 10,
  dateVlReel: '2024-01-01T00:00:00.000+0100',
  ...changes,
});
const abonde = { origineAvoirs: 'ABD' };

const versement: Operation = {
  idOpeInd: 'V1',
  idEnt: '501',
  type: 'SOUS',
  statut: 'CPTA',
  codeLibelleComm: 'VV',
  dateDeLaDemande: '2023-12-28',
  dateComptabilisation: '2024-01-01T00:00:00.000+0100',
  montantBrut: 112,
  montantNet: 100,
  montantBrutAbondement: 53.46,
  montantNetAbondement: 50,
  frais: [
    { nomProduit: 'FRAIS_ENTREE', type: 'FRAIS', montantTTC: 12 },
    { nomProduit: 'CSG', type: 'TAXES', montantTTC: 3.46 },
  ],
  listPAS: [{ assiettePas: 500 }],
  reglements: [{ type: 'PRELEV', nomBeneficiaire: 'Camille Martin', montant: 112 }],
  instructions: [fonds('12', 40), fonds('12', 20, abonde), fonds('7', 60), fonds('7', 30, abonde)],
};
const retrait: Operation = {
  idOpeInd: 'R1',
  idEnt: '501',
  type: 'RACH_AE',
  statut: 'VALIDE',
  casDeGestion: 'PARTIEL',
  typeAvoirs: 'DISPO',
  codeLibelleComm: 'RACH',
  dateDeLaDemande: '2026-03-24',
  datePrevReglementFCP: '2093-03-27T00:00:00.000+0100',
  montantNet: 0,
  montantNetEstime: 1200,
  reglements: [{ type: 'VIROUT', particularite: 'INDIV', nomBeneficiaire: 'Camille Martin' }],
  instructions: [fonds('7', 1200, { statut: 'VALIDE', vlReel: undefined, dateVlReel: undefined })],
};

for (const timezoneId of ['Europe/Paris', 'America/Martinique', 'Pacific/Noumea']) {
  test.describe(timezoneId, () => {
    test.use({ timezoneId });

    test('a payment: amounts, fees, years and plans are the same everywhere', async ({ page, demo }) => {
      await demo.putSaver('12345678', { operations: [versement] });
      await logInTo(page, '/operations?filter=SOUS');
      await expect(page.getByRole('heading', { name: 'Jeudi 28 décembre 2023' })).toBeVisible();
      await page.getByRole('button', { name: /Versement/ }).dblclick();
      const dialog = page.getByRole('dialog');
      await expect(dialog.getByText('Placé dans « Plan 7 »')).toBeVisible();
      await expect(dialog).toHaveCount(1);
      await expect.poll(() => read(page.getByRole('dialog'))).toContain('Votre versement 112,00 €');
      await expect
        .poll(() => read(page.getByRole('dialog')))
        .toContain('Placement dans votre épargne Le 1er janvier 2024');
      await expect.poll(() => read(page.getByRole('dialog'))).toContain('à déclarer en 2025, pour 2024');
      await expect
        .poll(() => read(page.getByRole('dialog')))
        .toMatch(
          /Prélevé sur votre compte Camille.* 112,00 €.*53,46 € moins 3,46 €.*\+ 50,00 €.*− 12,00 €.*« Plan 12 » 60,00 €.*« Plan 7 » 90,00 €/,
        );
      if (timezoneId === 'Europe/Paris') await expectAccessible(page);
    });
  });
}

test.describe('a withdrawal', () => {
  const open = async (page: Page, demo: Demo, changes: object) => {
    await demo.putSaver('12345678', { operations: [retrait], ...changes });
    await logInTo(page, '/operations?opeIndId=R1');
    await expect(page.getByText('Argent sur votre compte')).toBeVisible();
    return read(page.getByRole('dialog'));
  };
  const compte = {
    ibanDto: [
      { id: '1', flux: 'VIR' as const, iban: 'FR7630006000011234567890189', codeBic: 'AGRIFRPP', statut: 'Actif' },
    ],
  };

  it('tells when the money arrives', async ({ page, demo }) => {
    const text = await open(page, demo, { individu: compte });
    expect(text).toContain('Vous recevez 1 200,00 €');
    expect(text).toContain('Paiement envoyé Prévu le 27 mars 2093');
    expect(text).toContain('Argent sur votre compte Prévu le 31 mars 2093');
    expect((await asked(demo, /\/parametres/)).map((params) => params.get('nom'))).toContainEqual(
      expect.stringContaining('SEUIL_RETENTION_RACHAT_COMMUNICATION'),
    );
  });

  it('stays among the orders on their way once it is booked, until it is paid', async ({ page, demo }) => {
    const texte = await open(page, demo, { individu: compte, operations: [{ ...retrait, statut: 'CPTA' }] });
    expect(texte).toContain('Demande acceptée');
    await page.goto('/#/dashboard');
    await expect(page.locator('app-en-cours')).toContainText(/1\s200,00\s€\s*Demande acceptée/);
  });

  const emplois = [{ idEntreprise: '501', libelleEntreprise: 'Ateliers du Lac', statut: 'SORTI' }];
  for (const { pourquoi, changes, isMuet, dit } of [
    {
      pourquoi: 'it is held',
      changes: { individu: { ...compte, estSoumisOfac: true }, emplois },
      dit: "Paiement retenu : envoyez d'abord votre pièce d'identité",
    },
    { pourquoi: 'nobody knows', changes: { individu: compte, emplois }, isMuet: true, dit: 'Paiement envoyé' },
    { pourquoi: 'no account is known', changes: { individu: { ibanDto: [] } }, dit: 'ajoutez votre compte bancaire' },
  ]) {
    it(`promises no day while ${pourquoi}`, async ({ page, demo }) => {
      if (isMuet) await demo.fault({ path: '/parametres', status: 500 });
      const text = await open(page, demo, changes);
      expect(text).toContain(dit);
      expect(text).not.toContain('Prévu');
    });
  }
});

/** What the details of each kind of record say, in this order: who pays, who receives, how much, the costs, the day. */
const DITS: Record<string, string> = {
  'J-RACH-CHEQUE': `Montant 800,00 € … Chèque envoyé Le 15 novembre 2024 … Vous vendez PEE 820,00 €
    … Prélèvements sociaux Sur vos gains seulement − 14,00 € Frais Envoi d'un chèque − 6,00 € Par chèque, à votre adresse Jeanne Caron 800,00 € … Transmise par Courrier`,
  'J-RACH-TIERS': `Retrait anticipé Montant 980,00 € … Argent sur le compte indiqué Le 15 octobre 2024
    … Obligations Europe Versements déduits des impôts 19,1424 parts … 600,00 €
    Obligations Europe Versements non déduits 12,7616 parts … 400,00 €
    … À votre notaire Agence des Tilleuls, FR76 •••• 0143 980,00 € Impôts Vos versements déduits de vos impôts sont imposés avec vos revenus, et vos gains à part.
    … Motif Achat de la résidence principale`,
  'J-RACH-DETTE': `Vous avez reçu 700,00 € … Ce que vous devez, payé d'abord Trésor public − 300,00 € Sur votre compte`,
  'J-RACH-PRETE':
    'Paiement par votre entreprise Le 25 juin 2024 … Payé par Ateliers du Lac Demandez-lui sur quel compte. 440,00 €',
  'J-RACH-CARTE': 'Vous avez reçu 120,00 € … Sur votre carte bancaire Jeanne Caron 120,00 € … Payée le 17 mai 2024',
  'J-RACH-SEUIL': `Prix atteint … Vente demandée quand L'action Ateliers du Lac est en dessous de 41,50 €
    … Transmise par Téléphone`,
  'J-RACH-PERIME': `Montant 197,00 € Prix non atteint … La part du fonds est au-dessus de 95,00 €
    … Au 28 juin 2024, votre prix n'avait pas été atteint. … Fonds Actions Monde`,
  'J-VERS-CARTE': `Votre versement 150,00 € … Placement dans votre épargne Le 14 mars 2024 … Vous versez Jeanne Caron Par carte bancaire 150,00 €
    Frais Frais de versement − 1,50 € Placé dans « PER collectif » Gestion pilotée Versements déduits des impôts
    Bloqué jusqu'à votre retraite 148,50 €
    … Montant à déclarer en 2025, pour 2024 150,00 €`,
  'J-VERS-VIREMENT': `Vous versez Jeanne Caron, FR76 •••• 0189 Par virement 500,00 € … Versements non déduits
    Bloqué jusqu'à votre retraite 500,00 €`,
  'J-ABD': `Premier versement de votre entreprise Montant 180,60 € … Ce que fait l'opération Votre entreprise ajoute
    200,00 € moins 19,40 € de prélèvements sociaux + 180,60 € … Monétaire 7,509 parts à 24,051 €, le 17 janvier 2024 180,60 €`,
  'J-CONGES': `Vous utilisez Jours placés 720,00 € moins 69,84 € de prélèvements sociaux 650,16 €
    … Jours que vous placez 3,0 … Jours ajoutés par votre entreprise 1,0`,
  'J-INT-PAYE': `Montant 1 000,00 € … Vous utilisez Prime d'intéressement 1 107,42 € moins 107,42 € de prélèvements sociaux 1 000,00 €
    Frais Aucun Payé par Ateliers du Lac Demandez-lui sur quel compte. 400,00 € Placé dans « PEE »
    … Impôts Ce que vous recevez est imposé avec vos revenus.`,
  'J-RSP': `Prime de participation … 664,45 € moins 64,45 € … Sur votre compte Jeanne Caron, FR76 •••• 0189 250,00 €
    Placé dans « PER collectif » Partie « épargne salariale » de ce plan`,
  'J-ARB-ABD': `Montant du changement 120,50 € … Parts vendues le 8 novembre 2023, à 24,051 € la part
    … Vous vendez PEE 120,50 € Monétaire 5,0102 parts à 24,051 €, … dont 0,8524 de votre entreprise 120,50 €
    Placé dans « PEE » 120,50 €`,
  'J-ARB-CONSEIL': `Vous vendez PER collectif 1 500,00 € Obligations Europe Gestion pilotée
    Partie « épargne salariale » de ce plan 31,904 parts … 1 000,00 € Obligations Europe
    Partie « épargne salariale » de ce plan 15,952 parts … 500,00 €`,
  'J-ARB-SECURIS': `Sécurisation de votre épargne … Vous vendez PER collectif Gestion pilotée
    Partie « épargne salariale » de ce plan 260,00 €`,
  'J-DIVIDENDE': 'Dividende Montant 42,00 € … Placé dans « PEE » 42,00 € … Dividende par part 0,35 € … le 15 juin 2023',
  'J-DIVIDENDE-PAYE': `Avant frais et prélèvements 42,00 € Prélèvements sociaux − 7,22 € … Sur votre compte … 34,78 €
    … Payée le 9 juin 2023`,
  'J-REAJUS': `Nouveau nombre de parts … En détail … Prix d'une part avant 408,49 € Prix d'une part après 40,849 €`,
  'J-TRSF-RECU': `Montant 1 500,00 € … D'un autre organisme Épargne du Parc Par virement 1 500,00 €
    Placé dans « PER collectif » Cotisations de retraite 1 100,00 € … Terminée le 16 février 2023`,
  'J-TRSF-PARTS': 'Placé dans « PEE » Actions Europe Durables 12,5 parts à 59,078 €',
  'J-TRSF-ENVOYE': `Vous vendez PER collectif Partie « épargne salariale » de ce plan 2 000,00 € … Frais Frais de transfert − 20,00 €
    À un autre organisme Retraite du Port, FR76 •••• 0143 1 980,00 € … Payée le 9 décembre 2022`,
  'J-ECH-PAYE': `Vous utilisez PEE · Obligations Europe 1 000,00 € Prélèvements sociaux − 35,00 € Frais Aucun
    Sur votre compte Jeanne Caron, FR76 •••• 0189 965,00 € En détail`,
  'J-ECH-AUTRE-FONDS': `Bloqué … 500,00 € Monétaire 20,7892 parts à 24,051 €, le 12 octobre 2022 500,00 €
    Reste dans « PEE » 500,00 €`,
  'J-ECH-GARDE': 'Sans réponse de votre part … Reste dans « PEE » 800,00 €',
};
/** The same of a retirement contract, by the name of the line and its amount. */
const DITS_PER: Record<string, string> = {
  'Cotisation obligatoire 412,50 €': `Cotisation obligatoire Montant 412,50 € … Ce que fait l'opération
    Versement 412,50 € … Période du 1er janvier 2024 Au 31 mars 2024 Moyen de paiement Virement`,
  'Versement régulier 50,00 €': `Prélevé sur votre compte FR76 •••• 0189 50,00 € … Rythme Chaque mois … Transmise par Internet`,
  'Autre opération 250,00 €': 'Prime versée par l’entreprise Montant 250,00 € … Versement 250,00 €',
  'Changement de gestion':
    'Changement de gestion Montant du changement 900,00 € … Changement terminé Le 9 janvier 2024',
};
/** These words in this order, with others where three dots stand. */
const dans = (phrase: string) =>
  new RegExp(
    phrase
      .split(/\s*…\s*/)
      .map((partie) => partie.replace(/\s+/g, ' ').replace(/[+.()|]/g, '\\$&'))
      .join('.*'),
  );

it('the details of each kind of record say who pays, who receives, how much and when', async ({ page }) => {
  test.slow();
  await logIn(page, JEANNE);
  const dialog = page.getByRole('dialog');
  const lire = async (nom: string, phrase: string) => {
    await expect.poll(() => read(dialog), nom).toMatch(dans(phrase));
    await dialog.getByRole('button', { name: 'Fermer' }).click();
    await expect(dialog).toBeHidden();
  };
  for (const [id, phrase] of Object.entries(DITS)) {
    await page.goto(`/#/operations?opeIndId=${id}`);
    await lire(id, phrase);
  }
  await page.goto('/#/operations?filtreOp=per');
  for (const [ligne, phrase] of Object.entries(DITS_PER)) {
    await page.locator('app-liste-jours').getByRole('button', { name: ligne }).click();
    await lire(ligne, phrase);
  }
});

it('a switch that is opened without the home names the pocket of the plan as the order did', async ({ page, demo }) => {
  const poche = { type: 'ARB', naturePoche: 'ES', libelleDispositifMetier: 'PER collectif' } as const;
  const instructions = (['Source', 'Cible'] as const).map((indicateurArbitrage) =>
    fonds('9502', 60, { ...poche, indicateurArbitrage }),
  );
  const { idOpeInd, idEnt, dateDeLaDemande, statut } = versement;
  const arbitrage = { idOpeInd, idEnt, dateDeLaDemande, statut, type: 'ARB', codeLibelleComm: 'ARB' } as const;
  await demo.putSaver('65432178', { operations: [{ ...arbitrage, instructions }] });
  await logInTo(page, `/operations?opeIndId=${idOpeInd}`, '65432178');
  const dialog = page.getByRole('dialog');
  await expect(dialog.getByText('Placé dans « PER collectif, versements de votre entreprise »')).toBeVisible();
});

it('an address may ask for a kind of operation that the saver has none of: the list says which', async ({ page }) => {
  await logInTo(page, '/operations?filter=RACHAT_PROG');
  const genre = page.getByLabel("Type d'opération");
  await expect(genre).toHaveValue('RACHAT_PROG');
  await expect(genre.locator('option[value=RACHAT_PROG]')).toHaveText('Retrait régulier');
  await genre.selectOption('');
  await expect(genre.locator('option[value=RACHAT_PROG]')).toHaveCount(0);
});

it('what is under way stands once among the operations, and their list says where', async ({ page, demo }) => {
  const enRoute = { ...versement, idOpeInd: 'V2', statut: 'VALIDE' as const, dateComptabilisation: undefined };
  await demo.putSaver('12345678', { operations: [enRoute, versement] });
  await logInTo(page, '/operations?filter=SOUS');
  const lignes = page.getByRole('button', { name: /^Versement/ });
  await expect(page.getByText('Ce qui est encore en cours est plus haut.')).toBeVisible();
  await expect(lignes).toHaveCount(2);
  await expect(page.locator('app-en-cours')).toContainText('Demandé le');
});

it('who has operations and no news of them is led to them', async ({ page, demo }) => {
  await demo.putSaver('12345678', { operations: [versement], evenements: [] });
  await logInTo(page, '/operations');
  await expect(page.getByRole('status').getByText('Rien de récent')).toBeVisible();
  await page.getByRole('button', { name: 'Opérations', exact: true }).click();
  await expect(page.getByRole('button', { name: /Versement/ })).toBeVisible();
});

it('an operation that nobody has asked for stands under the day on which it was booked', async ({ page, demo }) => {
  const autres = ['2023-12-28', '2024-01-05'].map((jour) => ({ ...versement, idOpeInd: jour, dateDeLaDemande: jour }));
  await demo.putSaver('12345678', { operations: [...autres, { ...versement, dateDeLaDemande: undefined }] });
  await logInTo(page, '/operations?filtreOp=vek');
  await expect(page.getByRole('heading', { level: 2 })).toHaveText([/5 janvier/, /1er janvier 2024/, /28 décembre/]);
});

it('what is under way comes very late: nothing leaves the journal while it is read', async ({ page, demo }) => {
  await logIn(page, JEANNE);
  await demo.fault({ path: '/api/demandes', delay: 60_000 });
  await page.goto('/#/operations');
  const lignes = page.locator('app-liste-jours').getByRole('listitem');
  await expect(lignes.first()).toBeVisible();
  const nombre = await lignes.count();
  await demo.repair();
  await expect(page.locator('app-en-cours').getByRole('listitem').first()).toBeVisible();
  await expect(lignes).toHaveCount(nombre);
});

it('what is not known is not shown as nothing, and what is over can not be taken back', async ({ page, demo }) => {
  const { idEnt, dateDeLaDemande } = versement;
  const arbitrage = { type: 'ARB', codeLibelleComm: 'ARB', statut: 'VALIDE' } as const;
  await demo.putSaver('12345678', {
    operations: [
      { ...arbitrage, idOpeInd: 'A1', idEnt, dateDeLaDemande },
      { ...versement, operationAnnulable: true },
    ],
  });
  await logIn(page);
  await expect(page.getByRole('listitem').filter({ hasText: 'Changement de fonds' })).not.toContainText('€');
  await page.goto('/#/operation-en-cours/modification-de-placement');
  await expect(page.getByText('Vente de vos parts')).toBeVisible();
  await expect(page.getByRole('main')).not.toContainText(/0,0|€/);
  await page.goto('/#/operations?opeIndId=V1');
  await expect(page.getByRole('dialog').getByText('Opération terminée')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Annuler cette opération' })).toHaveCount(0);
});

it('a long detail without anything to press scrolls by keyboard', async ({ page }) => {
  await page.setViewportSize({ width: 320, height: 500 });
  await logInTo(page, '/operations?opeIndId=J-ECH', JEANNE);
  await expect(page.getByRole('dialog').getByText('dont bloquées à nouveau')).toBeVisible();
  await expectAccessible(page);
});

test('on paper, an operation is whole, and alone', async ({ page }) => {
  await logInTo(page, '/operations', JEANNE);
  await page.getByRole('button', { name: /Achat de la résidence principale/ }).click();
  const fin = page.getByText('Transmise par');
  await fin.waitFor();
  await page.emulateMedia({ media: 'print' });
  await expect(page.locator('main')).toBeHidden();
  // Nothing around it ends before it does.
  const coupe = await fin.evaluate((texte) => {
    const { bottom } = texte.getBoundingClientRect();
    for (let autour = texte.parentElement; autour; autour = autour.parentElement)
      if (getComputedStyle(autour).overflowY !== 'visible' && autour.getBoundingClientRect().bottom < bottom)
        return autour.outerHTML.slice(0, 100);
    return '';
  });
  expect(coupe).toBe('');
});

test('on paper, what follows a table stands below it, on whichever sheet it ends', async ({ page }) => {
  await page.setViewportSize({ width: 1000, height: 800 });
  await page.goto('/#/info-utiles/deblocages');
  const suite = page.getByRole('heading', { name: 'Comment faire' });
  await suite.waitFor();
  await page.emulateMedia({ media: 'print' });
  // Columns are broken as sheets are.
  for (let hauteur = 500; hauteur < 1200; hauteur += 50) {
    await page.addStyleTag({
      content: `body { display: block; columns: 1000px; column-gap: 0; column-fill: auto; height: ${hauteur}px }`,
    });
    const dessous = await suite.evaluate((titre) => {
      const { left, top } = titre.getBoundingClientRect();
      const getFeuille = (x: number) => Math.floor(x / 1000);
      return [...document.querySelectorAll('main td')]
        .flatMap((cellule) => [...cellule.getClientRects()])
        .filter((un) => getFeuille(un.left) === getFeuille(left) && un.bottom > top + 1).length;
    });
    expect(dessous, `on ${hauteur} px`).toBe(0);
  }
});

test('with large letters an order tells its details without a word or a figure cut', async ({ page }) => {
  await page.setViewportSize({ width: 320, height: 640 });
  await logInTo(page, '/operations?opeIndId=J-RACH-TIERS', JEANNE);
  const dialog = page.getByRole('dialog');
  await expect(dialog.getByText('Achat de la résidence principale')).toBeVisible();
  await page.addStyleTag({ content: 'html { font-size: 200% } dd { overflow-wrap: normal !important }' });
  const coupes = await dialog
    .locator('dl, .pastille')
    .evaluateAll((lieux) =>
      lieux
        .filter((un) => un.scrollWidth > un.clientWidth || un.scrollHeight > un.clientHeight)
        .map((un) => un.innerHTML),
    );
  expect(coupes).toEqual([]);
});

it('a switch is taken back: only once that is confirmed, and every list agrees', async ({ page, demo }) => {
  await logIn(page, JEANNE);
  await page.getByRole('button', { name: 'Voir les 4 autres demandes' }).click();
  const ligne = page.getByRole('button', { name: 'Changement de fonds' });
  await expect(ligne).toHaveCount(2);
  await ligne.first().click();
  const dialog = page.getByRole('dialog');
  await dialog.getByRole('button', { name: 'Annuler cette opération' }).click();
  await expectAccessible(page);
  await dialog.getByRole('button', { name: 'Retour' }).click();
  expect(await demo.sent(/\/api\/operation\//)).toHaveLength(0);

  const cancel = async () => {
    await dialog.getByRole('button', { name: 'Annuler cette opération' }).click();
    await dialog.getByRole('button', { name: "Oui, annuler l'opération" }).click();
  };
  const raison = { message: 'Annulez d’abord le dernier ordre.' };
  await demo.fault({ path: '/api/operation/', method: 'DELETE', status: 409, body: raison, once: true });
  await cancel();
  await expect(page.getByText("n'est pas annulée. Annulez d’abord le dernier ordre.")).toBeVisible();
  await expect(dialog).toBeHidden();
  await demo.fault({ path: '/api/operation/', method: 'DELETE', status: 500, once: true });
  await ligne.first().click();
  await cancel();
  await expect(page.getByText('regardez vos opérations')).toBeVisible();
  await expect(ligne).toHaveCount(2);

  // On its way it shows, also to who closes the dialog and opens it again; its answer is lost in the end.
  await demo.fault({ path: '/api/operation/', method: 'DELETE', status: 502, done: true, delay: 60_000 });
  await ligne.first().click();
  await cancel();
  await expect(dialog.getByText('Annulation en cours')).toBeVisible();
  await dialog.getByRole('button', { name: 'Fermer' }).click();
  await ligne.first().click();
  await expect(dialog.getByText('Annulation en cours')).toBeVisible();
  await expect(dialog.getByRole('button', { name: /nnuler/ })).toHaveCount(0);
  await dialog.getByRole('button', { name: 'Fermer' }).click();
  await demo.repair();
  await expect(page.getByText("C'est annulé : Changement de fonds, 500,00 €.")).toBeVisible();
  await expect(ligne).toHaveCount(1);
  await page.goto('/#/operation-en-cours/modification-de-placement');
  await expect(page.getByRole('article')).toHaveCount(1);
  await page.goto('/#/operations');
  await expect(page.getByText('Changement de fonds annulé : 500,00 €')).toBeVisible();
});

test('the journal grows page by page; a page that fails can be asked again', async ({ page, demo }) => {
  await logInTo(page, '/operations', JEANNE);
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Mes opérations');
  await expect(page.getByText('Versement terminé : 594,00 € placés')).toBeVisible();
  await expectAccessible(page);
  const offsets = async () => (await asked(demo, /\/evenements/)).map((params) => params.get('offset'));
  expect(await offsets()).toEqual(['0']);

  await demo.fault({ path: '/evenements', status: 500, once: true });
  const bottom = () => page.evaluate(() => scrollTo(0, document.documentElement.scrollHeight));
  await bottom();
  await expect(page.getByText("La suite ne s'affiche pas")).toBeVisible();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect.poll(offsets).toEqual(['0', '1', '1']);
  await expect(async () => {
    await bottom();
    await expect(page.getByText('Il manque une opération')).toBeVisible({ timeout: 300 });
  }).toPass();
  // The list ends with an empty page.
  expect(await offsets()).toEqual(['0', '1', '1', '2', '3']);
  await expect(page.getByText('Votre adresse a été mise à jour')).toHaveCount(31);
});

it('each document has a button of its own name; that one did not come is over once it is there', async ({
  page,
  demo,
}) => {
  await logInTo(page, '/operations', '71234568');
  await page.getByText('Documents', { exact: true }).click();
  await expect(page.getByText('Votre relevé du prélèvement à la source est disponible')).toBeVisible();
  await expect(page.getByRole('button', { name: /^Télécharger/ })).toHaveText([
    "Télécharger l'imprimé fiscal unique",
    'Télécharger le relevé du prélèvement à la source',
  ]);
  await demo.fault({ path: '/api/individu/document/', status: 500 });
  const echec = page.getByText("Ce document n'a pas pu s'ouvrir");
  const document = page.getByRole('button', { name: /imprimé fiscal/ });
  await document.click();
  await expect(echec).toBeVisible();
  await demo.repair();
  await document.click();
  await expect(echec).toHaveCount(0);
});

it('a journal of which nothing came speaks of no rest', async ({ page, demo }) => {
  await demo.fault({ path: '/evenements', status: 500, once: true });
  await logInTo(page, '/operations', JEANNE);
  await expect(page.getByRole('alert')).toContainText("Cette partie de la page n'a pas pu s'afficher");
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(page.getByText('Versement terminé : 594,00 € placés')).toBeVisible();
});

test('what is under way comes late, and moves neither the filter nor the list', async ({ page, demo }) => {
  await logIn(page, JEANNE);
  await demo.fault({ path: '/api/demandes', delay: 1_500 });
  await page.goto('/#/operations');
  const filtre = page.getByText('Opérations', { exact: true });
  await expect(filtre).toBeVisible();
  const avant = await filtre.boundingBox();
  await expect(page.locator('app-en-cours').getByRole('listitem').first()).toBeVisible();
  expect(await filtre.boundingBox()).toEqual(avant);
});

/** The journal with a filter, read some way down, and the details of a line open. */
async function ouvrirDetails(page: Page, liste: 'app-en-cours' | 'app-liste-jours', n: number) {
  await logIn(page, JEANNE);
  await page.goto('/#/operations');
  const choix = page.getByRole('button', { name: 'Opérations', exact: true });
  await choix.click();
  const ligne = page.locator(liste).getByRole('button').nth(n);
  await ligne.click();
  await expect(page.getByRole('dialog')).toBeVisible();
  return { choix, ligne };
}

test('Back closes the details, then leaves the journal, which is found again as it was', async ({ page }) => {
  const { choix, ligne } = await ouvrirDetails(page, 'app-liste-jours', 12);
  const ajouts = await page.evaluateHandle(() => {
    const lus: unknown[] = [];
    const ajouter = history.pushState.bind(history);
    history.pushState = (...entree) => {
      lus.push(entree);
      ajouter(...entree);
    };
    return lus;
  });
  await page.goBack();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(ligne).toBeFocused();
  // Otherwise a browser may take the next Back for the way out of the application.
  expect(await ajouts.jsonValue()).toEqual([]);
  // Closed by its own button, it leaves nothing for Back to do.
  await ligne.click();
  await page.getByRole('button', { name: 'Fermer' }).click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await page.evaluate(() => void (location.hash = '#/profil'));
  await expect(page).toHaveURL(/profil$/);
  await page.goBack();
  await expect(choix).toHaveAttribute('aria-pressed', 'true');
  await expect(ligne).toBeInViewport();
  await page.goBack();
  await expect(page).toHaveURL(/dashboard$/);
});

test('who leaves the details by a link finds the journal as it was, whichever way leads back', async ({ page }) => {
  const { choix, ligne } = await ouvrirDetails(page, 'app-en-cours', 0);
  const retour = page.getByRole('button', { name: 'Retour' });
  for (const revenir of [() => page.goBack(), () => retour.click()]) {
    await page.getByRole('dialog').getByRole('link', { name: 'Envoyer mes justificatifs' }).click();
    await expect(page).toHaveURL(/upload/);
    await revenir();
    await expect(choix).toHaveAttribute('aria-pressed', 'true');
    await expect(ligne).toBeInViewport();
    await ligne.click();
    await expect(page.getByRole('dialog')).toBeVisible();
  }
  // A reload closes them, and leaves Back nothing to close.
  await page.reload();
  await expect(ligne).toBeVisible();
  await page.goBack();
  await expect(page).toHaveURL(/upload/);
});

it('a regular payment leads to its page while it exists', async ({ page, demo }) => {
  await logInTo(page, '/operations', JEANNE);
  const ligne = page.getByRole('listitem').filter({ hasText: 'Versement régulier' });
  await ligne.getByRole('button', { name: 'Voir le détail' }).click();
  await expect(page).toHaveURL(/profil\/operations\/J-VVP\?type=versement/);
  await page.goBack();
  await demo.putSaver(JEANNE, { versementsProgrammes: [] });
  await ligne.getByRole('button', { name: 'Voir le détail' }).click();
  await expect(page.getByText('Cette opération régulière est terminée')).toBeVisible();
});

it('who cancels a switch that took money elsewhere for days reads what became of regular withdrawals', async ({
  page,
  demo,
}) => {
  const [vente, achat] = (['Source', 'Cible'] as const).map((indicateurArbitrage, i) =>
    fonds(`${i}`, 1000, { type: 'ARB', statut: 'FIN_SAISIE', dateVlReel: undefined, indicateurArbitrage }),
  );
  const arbitrage: Operation = {
    idOpeInd: 'A1',
    idEnt: '501',
    type: 'ARB',
    statut: 'FIN_SAISIE',
    codeLibelleComm: 'ARB',
    dateDeLaDemande: jour(-30),
    operationAnnulable: true,
    montantBrut: 1000,
    instructions: [vente, achat],
  };
  await demo.putSaver('12345678', { individu: { flagRetraiteJustifiee: true }, operations: [arbitrage] });
  await logIn(page);
  await page.getByRole('button', { name: 'Changement de fonds' }).click();
  await page.getByRole('button', { name: 'Annuler cette opération' }).click();
  await expect(page.getByText('Si vos retraits réguliers se sont arrêtés')).toBeVisible();
});

it('who cancels a payment that had used up the top-up reads that what was placed since may now earn some', async ({
  page,
  demo,
}) => {
  const enregistre = { statut: 'FIN_SAISIE', dateComptabilisation: undefined, operationAnnulable: true } as const;
  const premier = { ...versement, ...enregistre, dateDeLaDemande: jour(-1) };
  const autre: Operation = {
    ...versement,
    ...enregistre,
    idOpeInd: 'V2',
    dateDeLaDemande: jour(),
    montantBrutAbondement: 0,
    montantNetAbondement: 0,
    instructions: [fonds('9101', 112)],
  };
  const operationCollective = { idEntreprise: '501', nomEntreprise: 'Ateliers du Lac', dateLimiteRetourBO: jour(20) };
  const prime: Operation = { ...autre, casDeGestion: 'INT', codeLibelleComm: 'INT', operationCollective };
  const regulier = { idOperation: 'V2', idDispositif: '9101', montantNet: 112, dateProchainInvestissement: jour(30) };
  const dits = page.getByText(/Vous avez (aussi choisi de placer une prime|fait un autre versement)/);
  for (const [suivant, versementsProgrammes, dit] of [
    [prime, [], ['prime']],
    [autre, [], ['un autre versement']],
    // The employer adds nothing to regular payments.
    [autre, [regulier], []],
  ] as const) {
    await demo.putSaver('12345678', {
      operations: [premier, suivant],
      versementsProgrammes: [...versementsProgrammes],
    });
    await logIn(page);
    await page.getByRole('button', { name: /de votre entreprise/ }).click();
    await page.getByRole('button', { name: 'Annuler cette opération' }).click();
    await expect(page.getByText('Voulez-vous vraiment annuler')).toBeVisible();
    await expect(dits).toHaveText(dit.map((un) => new RegExp(un)));
  }
});

it('a payment is cancelled once its cheque has come: how and when that comes back is told from then on', async ({
  page,
  demo,
}) => {
  const venu: Operation = {
    ...versement,
    statut: 'VALIDE',
    dateComptabilisation: undefined,
    montantNetAbondement: undefined,
    montantBrutAbondement: undefined,
    operationAnnulable: true,
    reglements: [
      { type: 'CHQIN', nomBeneficiaire: 'Camille Martin', montant: 100 },
      { type: 'PRELEV', nomBeneficiaire: 'Camille Martin', montant: 12 },
    ],
  };
  await demo.putSaver('12345678', { operations: [venu], individu: { estNPAIIndividu: 'Y' } });
  await logIn(page);
  const ligne = page.locator('app-en-cours app-ligne-suivi');
  await ligne.getByRole('button').first().click();
  await page.getByRole('button', { name: 'Annuler cette opération' }).click();
  await expect(page.getByText('Les 12,00 € ne seront pas prélevés.')).toBeVisible();
  const revenu = 'Du courrier nous est revenu de cette adresse. Vérifiez-la dans votre profil.';
  await expect(page.locator('app-cancel-operation')).toContainText(revenu);
  // It is not offered again until the day has come on which the money leaves.
  await demo.fault({ path: `/api/operation/${venu.idOpeInd}$`, method: 'GET', delay: 60_000 });
  await page.getByRole('button', { name: "Oui, annuler l'opération" }).click();
  await expect(ligne).toContainText('Annulée');
  await expect(page.getByRole('button', { name: 'Annuler cette opération' })).toHaveCount(0);
  await demo.repair();
  const jours = ["Envoi d'un chèque de 100,00 €", enLettres(joursOuvresApres(jour(), 2))];
  const rendu = page.getByText("C'est annulé : Versement");
  for (const dit of ['Les 100,00 € déjà payés vous sont rendus par chèque', revenu, ...jours])
    await expect(rendu).toContainText(dit);
  await expect(ligne).toContainText('Annulée, remboursement en cours');
  await ligne.getByRole('button').first().click();
  const detail = page.locator('app-detail-operation');
  for (const dit of ['Chèque envoyé', '100,00', `Prévu le ${jours[1]}`]) {
    await expect(detail.locator('app-chronologie-operation')).toContainText(dit);
  }
  await expect(detail).not.toContainText('Vous ne pouvez plus annuler');
});

it('who cancels a payment whose money has come reads before it why that would be held', async ({ page, demo }) => {
  const SOFIA = '71234568';
  const reglements: Operation['reglements'] = [{ type: 'CBQIN', nomBeneficiaire: 'Sofia Renaud', montant: 100 }];
  const venu = { ...versement, statut: 'VALIDE', dateComptabilisation: undefined, operationAnnulable: true } as const;
  const sansAjout = { montantBrutAbondement: 0, montantNetAbondement: 0 };
  await demo.putSaver(SOFIA, { operations: [{ ...venu, ...sansAjout, reglements }] });
  await logIn(page, SOFIA);
  await page.locator('app-en-cours app-ligne-suivi').getByRole('button').first().click();
  await page.getByRole('button', { name: 'Annuler cette opération' }).click();
  const rendu =
    "Les 100,00 € déjà payés reviennent sur votre carte. Paiement retenu : envoyez d'abord votre pièce d'identité.";
  await expect.poll(() => read(page.locator('app-cancel-operation'))).toContain(`${rendu} `);
  await page.getByRole('button', { name: "Oui, annuler l'opération" }).click();
  const fait = page.getByText("C'est annulé : Versement");
  await expect.poll(() => read(fait)).toMatch(new RegExp(`100,00 €\\. ${rendu}$`));
});

it('who cancels a payment by cheque reads what to do with the cheque', async ({ page, demo }) => {
  const attendu = { ...versement, statut: 'FIN_SAISIE', dateComptabilisation: undefined } as const;
  const reglements: Operation['reglements'] = [{ type: 'CHQIN', nomBeneficiaire: 'Camille Martin', montant: 100 }];
  await demo.putSaver('12345678', { operations: [{ ...attendu, operationAnnulable: true, reglements }] });
  await logIn(page);
  await page.getByRole('button', { name: /de votre entreprise/ }).click();
  await page.getByRole('button', { name: 'Annuler cette opération' }).click();
  await expect(page.locator('app-cancel-operation')).toContainText("N'envoyez pas votre chèque. S'il est déjà parti");
});

it('where a payment stands is read before it is known what its cancellation leaves', async ({ page, demo }) => {
  const enregistre = { ...versement, statut: 'FIN_SAISIE', dateComptabilisation: undefined } as const;
  await demo.putSaver('12345678', { operations: [{ ...enregistre, operationAnnulable: true }] });
  await logIn(page);
  const { passer } = await retenir(page, /versementsVolontairesProgrammes/);
  await page.getByRole('button', { name: /de votre entreprise/ }).click();
  await expect(page.locator('app-chronologie-operation')).toContainText('Demande enregistrée');
  const annuler = page.getByRole('button', { name: 'Annuler cette opération' });
  await expect(annuler).toHaveCount(0);
  passer();
  await expect(annuler).toBeVisible();
});

it('the way back from a regular payment leads to where it was opened, and home for who came from another site', async ({
  page,
}) => {
  await logInTo(page, '/operations', JEANNE);
  const titre = page.getByRole('heading', { level: 1 });
  const revenir = async (...pages: string[]) => {
    for (const lue of pages) {
      await page.getByRole('button', { name: 'Retour' }).click();
      await expect(titre).toContainText(lue);
    }
  };
  const ligne = page.getByRole('listitem').filter({ hasText: 'Versement régulier' });
  await ligne.getByRole('button', { name: 'Voir le détail' }).click();
  await expect(page).toHaveURL(/J-VVP/);
  await revenir('Mes opérations', 'Bonjour');
  await page.goto('about:blank');
  await page.goto('/#/profil/operations/J-VVP?type=versement');
  await revenir('Bonjour');
});

it('who has followed an order to the journal goes back to the home', async ({ page }) => {
  await logInTo(page, '/operations', JEANNE);
  await page.getByRole('button', { name: 'Retour' }).click();
  await expect(page).toHaveURL(/dashboard$/);
});

test('documents of one kind and year open; one that is gone says so', async ({ page, demo }) => {
  await logInTo(page, '/operations', JEANNE);
  await page.getByText('Documents', { exact: true }).click();
  await page.getByLabel('Type de document').selectOption('Documents fiscaux');
  const year = jour(-250).slice(0, 4);
  await page.getByLabel('Année').selectOption(year);
  await expect
    .poll(async () => Object.fromEntries((await asked(demo, /\/evenements/)).at(-1)!))
    .toMatchObject({
      categoriePortail: 'DOC_FISC',
      dtDebut: `01/01/${year}`,
      dtFin: `31/12/${year}`,
    });
  const telecharger = page.getByRole('button', { name: "Télécharger l'imprimé fiscal" });
  await telecharger.click();
  await expect.poll(async () => (await asked(demo, /\/telechargement\//)).length).toBe(1);
  await demo.fault({ path: '/api/individu/document/', status: 404 });
  await telecharger.click();
  await expect(page.getByText('Ce document est introuvable')).toBeVisible();
});

it("today's certificate is found among the documents, by who holds something", async ({ page, demo }) => {
  const lien = page.getByRole('link', { name: "Votre attestation d'épargne d'aujourd'hui" });
  await logInTo(page, '/operations', JEANNE);
  await expect(lien).toHaveCount(0);
  await page.getByRole('button', { name: 'Documents' }).click();
  await lien.click();
  await expect(page.getByRole('button', { name: "Télécharger mon attestation d'épargne" })).toBeVisible();
  await demo.putSaver(JEANNE, { plans: [] });
  await logInTo(page, '/operations', JEANNE);
  await page.getByRole('button', { name: 'Documents' }).click();
  await expect(page.getByLabel('Type de document')).toBeVisible();
  await expect(lien).toHaveCount(0);
});

test('an address opens one kind of operation, with one request', async ({ page, demo }) => {
  await logIn(page, JEANNE);
  const listes = async () =>
    (await asked(demo, /\/individu\/operations/)).filter((params) => !params.has('statut')).map(Object.fromEntries);
  await page.goto('/#/operations?filter=ARB&filtreOp=vek');
  const lignes = page.locator('app-liste-jours app-ligne-suivi');
  await expect(lignes).toHaveCount(4);
  expect(await listes()).toEqual([{ typeOI: 'ARB', offset: '0', limit: '20' }]);
  expect(await asked(demo, /\/evenements/)).toHaveLength(0);

  await page.getByLabel('Épargne').selectOption('Contrat de retraite');
  await page.getByRole('button', { name: /^Voir les \d autres/ }).click();
  await page.getByRole('button', { name: /^Versement .*300,00/ }).click();
  const dialog = page.getByRole('dialog');
  await expect(dialog).toContainText('Fonds en euros');
  await expect(dialog.getByRole('button', { name: 'Télécharger le bordereau' })).toBeVisible();
  await expectAccessible(page);
  await dialog.getByRole('button', { name: 'Fermer' }).click();
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('link', { name: 'Mes opérations' }).click();
  await expect(page.locator('app-ligne-evenement').first()).toBeVisible();
});

test('operations that name each other lead there and back', async ({ page, demo }) => {
  const liee = (idOpeInd: string, idOpeIndInstLiee: string): Operation => ({
    ...versement,
    idOpeInd,
    instructions: [fonds('7', 60, { idOpeIndInstLiee })],
  });
  await demo.putSaver('12345678', { operations: [liee('V1', 'V2'), liee('V2', 'V1')] });
  await logInTo(page, '/operations?opeIndId=V1');
  const dialog = page.getByRole('dialog');
  const montre = (id: string) => expect(dialog.getByText(`Référence ${id}`).filter({ visible: true })).toHaveCount(1);
  await dialog.getByText('Opérations liées').click();
  // One that can't be read leaves the first one open.
  await demo.fault({ path: '/operation', status: 500 });
  await dialog.getByRole('button', { name: 'V2' }).click();
  await expect(dialog.getByRole('alert')).toContainText("ne s'affiche pas");
  await montre('V1');
  await demo.repair();
  await dialog.getByRole('button', { name: 'V2' }).click();
  await montre('V2');
  await dialog.getByText('Opérations liées').last().click();
  await dialog.getByRole('button', { name: 'V1' }).click();
  await montre('V1');
  await expectAccessible(page);
  await dialog.getByRole('button', { name: 'Retour' }).click();
  await montre('V2');
  await dialog.getByRole('button', { name: 'Retour' }).click();
  await montre('V1');
  await expect(dialog.getByRole('button', { name: 'Retour' })).toHaveCount(0);
  await dialog.getByRole('button', { name: 'Fermer' }).click();
  await expect(dialog).toHaveCount(0);
});

test('no amount covers the status beside it', async ({ page }) => {
  await logInTo(page, '/operations?filter=SOUS&filtreOp=vek', JEANNE);
  await page.getByRole('button', { name: /^Voir les \d autres/ }).click();
  const prime = page.getByRole('button', { name: /Prime d'intéressement.*de votre entreprise/ });
  const statut = (await prime.locator('trad').first().boundingBox())!;
  const montants = (await prime.locator('.montant').boundingBox())!;
  expect(statut.x + statut.width).toBeLessThanOrEqual(montants.x);
});

test('what is under way: when the money comes, and why one waits', async ({ page, demo }) => {
  await logInTo(page, '/operations', JEANNE);
  const suivre = page.getByRole('link', { name: 'Mes retraits' });
  await expect(suivre).toBeVisible();
  await demo.fault({ path: '/api/individu/operations', status: 500, once: true });
  await suivre.click();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  const retraits = page.getByRole('article');
  await expect(retraits).toHaveCount(3);
  await expect(retraits.nth(0)).toContainText(/Arrive le .* au plus tard/);
  await expect(retraits.nth(1)).toContainText('Il manque des justificatifs');
  // This one is over.
  await expect(retraits.nth(2)).toContainText(/Paiement envoyé\s*Le/);
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Mes retraits en cours et récents');
  await expectAccessible(page);
  await retraits.nth(2).getByRole('button', { name: 'Retrait' }).click();
  await expect(page.getByRole('dialog')).toContainText('V-77120');
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toBeVisible();
  await page.getByRole('button', { name: 'Fermer' }).click();
  await expect(page.getByRole('dialog')).toBeHidden();
  await page.reload();
  await expect(retraits).toHaveCount(3);
});

it('withdrawals from two employers say whose savings they are, in their list and in full', async ({ page, demo }) => {
  const operations = ['501', '502'].map((idEnt) => ({ ...retrait, idOpeInd: `R-${idEnt}`, idEnt }));
  await demo.putSaver('12345678', { operations });
  await logInTo(page, '/operation-en-cours/remboursement');
  await expect(page.getByRole('article').filter({ hasText: 'Ateliers du Lac' })).toHaveCount(1);
  await page.getByRole('button', { name: /Fonderie Morel/ }).click();
  await expect.poll(() => read(page.getByRole('dialog'))).toContain('Entreprise Fonderie Morel');
  // The journal asks for the names itself.
  await page.goto('/#/operations');
  await page.reload();
  await expect(page.getByRole('button', { name: /Fonderie Morel/ })).toBeVisible();
  // Nothing is held under it any more.
  const { plans } = (await (await page.request.get('/demo/savers/12345678')).json()) as Saver;
  await demo.putSaver('12345678', { plans: plans.filter(({ idEntreprise }) => idEntreprise === '501') });
  await logInTo(page, '/operations?opeIndId=R-502');
  await expect.poll(() => read(page.getByRole('dialog'))).toContain('Entreprise Fonderie Morel');
});

it('a payment into one of two contracts of an employer says into which one', async ({ page, demo }) => {
  const { plans } = (await (await page.request.get(`/demo/savers/${JEANNE}`)).json()) as Saver;
  const autre = {
    idDispositif: '8109',
    codeDispositifMetier: 'CR2',
    idContratPER: '7009',
    numeroContratPER: 'CR-7009',
  };
  await demo.putSaver(JEANNE, { plans: [...plans, { ...plans.at(-1)!, ...autre }] });
  await logInTo(page, '/operations?filtreOp=per', JEANNE);
  await page.getByRole('button', { name: /^Voir les \d autres/ }).click();
  await page.getByRole('button', { name: /^Versement .*300/ }).click();
  await expect
    .poll(() => read(page.getByRole('dialog')))
    .toMatch(
      dans(`Versement libre Votre versement 300,00 € … Vous versez 300,00 €
        … Sera placé dans « Contrat de retraite (CR-7002) » … Moyen de paiement Chèque`),
    );
});
