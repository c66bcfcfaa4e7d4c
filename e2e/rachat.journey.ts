import { type Page } from '@playwright/test';
import { fondsOf } from '../demo-backend/argent/fonds.ts';
import { avoir, dansAnnees } from '../demo-backend/argent/portefeuille.ts';
import { jour, jourDansMois, joursOuvresApres, minuit, prochainDuMois } from '../demo-backend/commun/jours.ts';
import type { OperationContrat, Plan, Saver } from '../demo-backend/commun/saver.ts';
import { enregistrerVersement } from '../demo-backend/ordres/versements.ts';
import { SAVERS } from '../demo-backend/savers/index.ts';
import { echeance } from '../demo-backend/savers/leo.ts';
import { contratRetraite, pee, perCol, pilote } from '../demo-backend/savers/plans.ts';
import type { RachatProgramme } from '../src/app/core/rachat/rachat.model.ts';
import {
  confirmByCode,
  type Demo,
  enLettres,
  expect,
  expectAccessible,
  expectReadable,
  expectSaid,
  expectRetrouvees,
  goOn,
  it,
  logIn,
  logInAs,
  logInFor,
  logInTo,
  logOut,
  read,
  reloadAndStay,
  test,
} from './support.ts';

const CAMILLE = '12345678';
const ODILE = '81234567';
/** Regular withdrawals come back twelve times at least. */
const DOUZE_FOIS = { parametres: { 'DUREE-MIN-RACHAT-PROG': '12' } };
const LEO = '92345678';
const BERNARD = '23456781';
const LUCIE = '80123456';
const MARTHE = '65432178';
const MARC = '35791246';
const COMPTE = {
  id: '1',
  flux: 'VIR',
  iban: 'FR7630006000011234567890189',
  codeBic: 'AGRIFRPP',
  statut: 'Actif',
} as const;
/** 300 € every month, until nothing is left. */
const REGULIER: RachatProgramme = {
  id: 'R-300',
  statut: 'EN_COURS',
  idEnt: '501',
  frequence: 'Mensuelle',
  natureFiscale: 'COURT_TERME',
  montant: 300,
  montantRestant: 5000,
  nombreRachatsGeneres: 0,
  dateProchaineExecution: minuit(prochainDuMois(15)),
  dateMiseEnPlace: minuit(jour()),
  instructionsProgramme: [{ libelleDispositifMetier: 'PEE' }],
};
const PDF = { name: 'compromis.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-1.4') };

/** A document that is refused has to be replaced: nothing says to send it again. */
async function refuser(page: Page, demo: Demo) {
  const body = { errors: [['upload#ui.page.upload.fichier_protege', 'secret.pdf']] };
  await demo.fault({ path: 'telecharger', status: 412, body, once: true });
  await page.locator('input[type=file]').setInputFiles({ ...PDF, name: 'secret.pdf' });
  await page.getByRole('button', { name: 'Continuer' }).click();
  await expect(page.getByRole('alert').filter({ hasText: /\S/ })).toHaveText(/secret.pdf est protégé/);
  await page.getByRole('button', { name: /secret.pdf/ }).click();
}

const sent = async (demo: Demo, path: RegExp) => (await demo.sent(path)).map(({ body }) => body);
const saverOf = async (page: Page, login = CAMILLE) => (await page.request.get(`/demo/savers/${login}`)).json();

interface Order {
  type: string;
  instructions: { idFonds: string; avoirs: string; montant: number; nbParts: number }[];
  [field: string]: unknown;
}
const lines = (order: unknown) =>
  (order as Order).instructions.map(({ idFonds, avoirs, montant, nbParts }) => [idFonds, avoirs, montant, nbParts]);

/** A plan with one fund, all available, worth 1000 €. */
const UN_FONDS = [pee('501', [{ idFonds: '101', nbParts: 41.1218 }], { idDispositif: '9101' })];

async function start(page: Page, demo: Demo, plans: Plan[] = UN_FONDS) {
  await demo.putSaver(CAMILLE, { plans, operations: [], individu: { ibanDto: [COMPTE] } });
  await logInTo(page, '/rachat');
}

async function send(page: Page) {
  await page.getByRole('checkbox').last().check();
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  return page.getByRole('dialog');
}

/** Up to the page that sends 100 € of the first fund. */
async function openRecap(page: Page) {
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: 'Une partie' }).check();
  await page.getByRole('textbox', { name: /Monétaire/ }).fill('100');
  await goOn(page);
  await expect(page).toHaveURL(/recap$/);
  await expect(page.getByText('Vous recevez')).toBeVisible();
}

test('a part of what is available: what was typed stays, what arrives is told, and the plans are lower', async ({
  page,
  demo,
}) => {
  await start(page, demo);
  await expect.poll(() => read(page)).toContain('1 000,00 €');
  await expectReadable(page);
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await expect(page).toHaveURL(/saisie$/);
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  await page.getByRole('radio', { name: 'Une partie' }).check();
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();

  const montant = page.getByRole('textbox');
  await page.getByRole('button', { name: 'Tout prendre' }).click();
  await expect(montant).toHaveValue('1 000,00'.replace(' ', '\u202f'));
  await montant.fill('2000');
  await expect(montant).toHaveValue('1 000,00'.replace(' ', '\u202f'));
  await montant.fill('100');
  await expect.poll(() => read(page)).toContain('Il restera 900,00 €');
  await expectReadable(page);
  await goOn(page);

  await expect(page).toHaveURL(/recap$/);
  await expect(page.getByText('Sur votre compte FR76 •••• 0189', { exact: true })).toBeVisible();
  await expect
    .poll(() => read(page))
    .toMatch(/Vous recevez 99,81 €.*Vous vendez.*100,00 €.*Prélèvements sociaux Sur vos gains seulement − 0,19 €/);
  await expectReadable(page);
  await page.setViewportSize({ width: 1280, height: 600 });
  await expect(page.getByRole('checkbox'), 'stands beside the first figure').toBeInViewport({ ratio: 1 });
  await page.setViewportSize({ width: 390, height: 844 });
  const [simulee] = await sent(demo, /rachats\/simule$/);
  expect(simulee).toMatchObject({ type: 'PARTIEL', avoirs: 'DISPO' });
  expect(lines(simulee)).toEqual([['101', 'DISPO', 100, 4.1122]]);
  expect(Object.keys((simulee as Order).instructions[0])).not.toContain('libelleFonds');

  // An amount that is changed and not confirmed does not count.
  await page.getByRole('link', { name: 'Modifier le montant' }).click();
  await expect(montant).toHaveValue('100,00');
  await montant.fill('300');
  await page.goBack();
  await expect(page.getByText('4,1122 parts')).toBeVisible();

  await reloadAndStay(page);
  await expect(page.getByText('4,1122 parts')).toBeVisible();
  const dialog = await send(page);
  await page.getByLabel('Code envoyé').fill('000000');
  await dialog.getByRole('button', { name: 'Confirmer' }).click();
  await expect(dialog.getByRole('alert')).toContainText("n'est pas le bon");
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect(page.getByRole('status')).toContainText('99,81');
  await expect
    .poll(() => read(page))
    .toMatch(/Vous vendez.*100,00 €.*Prélèvements sociaux Sur vos gains seulement − 0,19 €.*99,81 €/);
  await expectReadable(page);

  const { operations } = await saverOf(page);
  expect(operations).toMatchObject([{ type: 'RACH_AE', typeAvoirs: 'DISPO', montantNetEstime: 99.81 }]);
  await page.goto('/#/rachat/saisie');
  await expect(page).toHaveURL(/#\/rachat$/);
  await page.goto('/#/operation-en-cours/remboursement');
  await expect(page.getByRole('main')).toContainText('99,81');
  await page.goto('/#/rachat');
  await expect.poll(() => read(page)).toContain('900,00 €');
  await demo.jour({ operation: operations[0].idOpeInd, statut: 'CPTA' });
  await logIn(page);
  await expect(page.getByRole('main')).toContainText(/Votre épargne\s*(89|90)\d,\d\d/);
});

/** The holdings of a piloted plan that a case frees, as no fund of the demo has them. */
const PILOTE = {
  mtBrutDispoTot: 2700,
  mtBrutIndispoTot: 1300,
  dispositifs: [
    {
      idDispositif: '9102',
      idEnt: '501',
      codeDispositifMetier: 'PER',
      libelleDispositifMetier: 'PER collectif',
      libelleDispositif: 'PER collectif',
      libelleEntreprise: 'Ateliers du Lac',
      typeDispositif: 'PERCO',
      mtBrutDispoTot: 2700,
      mtBrutIndispoTot: 1300,
      fonds: [
        {
          idFonds: '107',
          libelleFonds: 'A',
          mtBrutDispo: 1000,
          mtBrutIndispo: 1000,
          nbPartsDispo: 90,
          nbPartsIndispo: 80.1234,
        },
        {
          idFonds: '108',
          libelleFonds: 'B',
          mtBrutDispo: 1700,
          mtBrutIndispo: 300,
          nbPartsDispo: 15.4321,
          nbPartsIndispo: 2.7123,
        },
      ],
    },
  ],
};

/** When the event was. */
const JOUR = jour(-30);
const JOUR_ENVOYE = JOUR.split('-').reverse().join('/');

async function openCase(page: Page, groupe: RegExp, cas?: RegExp, date = JOUR) {
  const evenement = page.getByRole('button', { name: groupe });
  // The one that was chosen before is open.
  if ((await evenement.getAttribute('aria-expanded')) === 'false') await evenement.click();
  if (cas) await page.getByRole('radio', { name: cas }).check();
  await page.getByLabel(/^Date d/).fill(date);
  await page.getByRole('button', { name: /^Voir ce qu/ }).click();
}

test('an early release takes what was locked first, from each fund of a piloted plan', async ({ page, demo }) => {
  const plan = perCol('501', [avoir('107', 2000), avoir('108', 2000, dansAnnees(9))], {
    idDispositif: '9102',
    ...pilote('Équilibré', 'EQUILIBRE', '2050-01-01T00:00:00.000+0100'),
  });
  await start(page, demo, [plan]);
  await demo.fault({ path: 'positions/TOTAL', status: 200, body: PILOTE });
  await demo.fault({ path: 'simule', status: 200, body: { montantNet: 965.6, operationsIndividuellesDto: [] } });
  await page.getByRole('button', { name: /Un autre événement/ }).click();
  await page.getByRole('radio', { name: 'Invalidité' }).check();
  await page.getByLabel(/^Date d/).fill(jour(2));
  await expect(page.getByRole('button', { name: /Voir ce que/ })).toBeDisabled();
  await expectReadable(page);
  await page.getByLabel(/^Date d/).fill(JOUR);
  await page.getByRole('button', { name: /Voir ce que/ }).click();
  await expect(page).toHaveURL(/avoirs-eligibles$/);
  await page.getByText('Voir le détail').click();
  await expect.poll(() => read(page)).toMatch(/4 000,00 €.*2 700,00 €.*1 300,00 €/);
  await expectReadable(page);
  await goOn(page);
  await expect(page).toHaveURL(/documents-requis$/);
  await expectReadable(page);
  await page.getByRole('button', { name: 'Les envoyer plus tard' }).click();
  await page.getByRole('radio', { name: 'Tout' }).check();
  await page.getByRole('main').locator('summary').first().click();
  await expect(page.getByText('Gestion pilotée : Équilibré')).toBeVisible();
  await page.setViewportSize({ width: 390, height: 560 });
  await page.getByRole('radio', { name: 'Une partie' }).check();
  const seulement = page.getByRole('checkbox', { name: /^Retirer seulement ce que cet événement débloque/ });
  await expect(seulement, 'comes before the amounts').toBeInViewport({ ratio: 1 });
  await page.getByRole('textbox', { name: /PER collectif/ }).fill('1000');
  await goOn(page);
  await expect(page.getByText('965,60').first()).toBeVisible();
  expect(lines((await sent(demo, /simule$/)).at(-1))).toEqual([
    ['107', 'INDISPO', 500, 40.0617],
    ['108', 'DISPO', 200, 1.8155],
    ['108', 'INDISPO', 300, 2.7123],
  ]);
  // Without what is available, at most what the event frees.
  await page.goto('/#/rachat/saisie-detail?code=PER&edition=1');
  await seulement.check();
  await page.getByRole('textbox').fill('2000');
  await expect(page.getByRole('textbox')).toHaveValue('1\u202f300,00');
  await goOn(page);
  await expect.poll(async () => lines((await sent(demo, /simule$/)).at(-1)).length).toBe(2);
});

/** Locked with one employer, available with the other. */
const UN_BLOQUE = [
  pee('501', [avoir('101', 500, dansAnnees(2))], { idDispositif: '9101' }),
  pee('502', [avoir('102', 700)], { idDispositif: '9103' }),
];
const DEUX_DATES = [pee('501', [avoir('101', 500), avoir('104', 2000, dansAnnees(3))], { idDispositif: '9101' })];

it('parts of one fund that come free at two dates are sold for what they are worth together', async ({
  page,
  demo,
}) => {
  // Each half of a cent would be rounded up.
  const nbParts = Array.from({ length: 10_000 }, (_, i) => 50 + i / 10_000).find((parts) => {
    const centimes = parts * fondsOf('104').vl! * 100;
    return Math.abs((centimes % 1) - 0.6) < 0.05;
  })!;
  const avoirs = [undefined, dansAnnees(3)].map((echeance) => ({ idFonds: '104', nbParts, echeance }));
  await start(page, demo, [pee('501', avoirs, { idDispositif: '9101' })]);
  await openCase(page, /achète mon logement/, /^Achat de la résidence/);
  await goOn(page);
  await page.getByRole('button', { name: 'Les envoyer plus tard' }).click();
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await goOn(page);
  while (!page.url().endsWith('recap')) await goOn(page);
  const vendu = /Vous vendez PEE ([\d ,]+) €.*? disponibles.*? 20\d\d ([\d ]+,\d\d) €.*? débloquées ([\d ]+,\d\d) €/;
  const getEcart = (lu: string) => {
    const montants = vendu.exec(lu)?.slice(1) ?? [];
    const [total, ...ventes] = montants.map((montant) => Number(montant.replace(/\D/g, '')));
    return total - ventes.reduce((somme, vente) => somme + vente, 0);
  };
  await expect.poll(() => read(page).then(getEcart)).toBe(0);
  await expect(page.getByText('Vous avez demandé')).toHaveCount(0);
});

test.describe('in a browser that puts the month first', () => {
  test.use({ locale: 'en-US' });

  test('a day stands in words below its field, is heard with it, and is named where it is refused', async ({
    page,
  }) => {
    await logInTo(page, '/rachat');
    await page.getByRole('button', { name: /marie/ }).click();
    const champ = page.getByLabel("Date de l'événement");
    await expect(champ, 'Safari would write today there').toHaveClass(/vide/);
    await champ.pressSequentially('12');
    await champ.blur();
    await expect(champ).not.toHaveClass(/vide/);
    await champ.pressSequentially('25/12/2026');
    await expect(champ).toHaveValue('2026-02-05');
    await expect(champ).toHaveAccessibleDescription(
      /^5 février 2026 Vous avez indiqué le 5 février 2026. C'est trop tard/,
    );
    await page.evaluate(() => localStorage.setItem('vek.langue', 'en-GB'));
    await page.reload();
    await page.getByRole('button', { name: /married/ }).click();
    await page.getByLabel('Date of the event').pressSequentially('12/25/2026');
    await expect(page.getByLabel('Date of the event')).toHaveAccessibleDescription('25 December 2026');
  });
});

it('a home is bought: papers, a notary, one batch of files, and the money leaves once', async ({ page, demo }) => {
  await start(page, demo, DEUX_DATES);
  // Who comes too early comes back in time.
  await page.getByRole('button', { name: /marie/ }).click();
  await page.getByLabel(/^Date d/).fill(jour(10));
  await expect(page.getByRole('alert')).toHaveText(/Revenez après l'événement, au plus tard le \d/);
  await page.getByRole('button', { name: /achète mon logement/ }).click();
  await page.getByRole('radio', { name: /^Achat de la résidence/ }).check();
  await page.getByLabel('Date du compromis de vente').fill(jour(-300));
  await expect(page.getByRole('alert')).toContainText("C'est trop tard pour un événement d'avant le");
  await expect(page.getByRole('button', { name: /Voir ce que/ })).toBeDisabled();
  await page.getByLabel(/^Date d/).fill(JOUR);
  await page.getByRole('button', { name: /Voir ce que/ }).click();
  await expect.poll(() => read(page)).toContain('2 500,00 €');
  await expect(page.getByText('Compromis de vente')).toBeVisible();
  await goOn(page);
  await page.getByRole('button', { name: /Envoyer plutôt mes justificatifs/ }).click();
  await page.locator('input[type=file]').setInputFiles(PDF);
  await goOn(page);
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await goOn(page);
  await expect(page).toHaveURL(/coordonnees$/);
  await page.getByRole('radio', { name: 'Chez mon notaire' }).check();
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  await expectReadable(page);
  await refuser(page, demo);
  await page.locator('input[type=file]').setInputFiles({ ...PDF, name: 'notaire.pdf' });
  await goOn(page);
  await expect(page.getByText('À votre notaire').first()).toBeVisible();
  await expect(page.getByText('Votre notaire reçoit')).toBeVisible();
  await expect(page.getByRole('link', { name: "Recevoir l'argent ailleurs" })).toBeVisible();
  await expectReadable(page);
  await send(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect(page.getByText('Il manque vos justificatifs')).toHaveCount(0);

  const lots = new Set(
    (await demo.requests()).map(({ url }) => /telecharger\/([^?]+)/.exec(url)?.[1]).filter((lot) => !!lot),
  );
  expect(lots.size).toBe(1);
  const [order] = await sent(demo, /individu\/rachats$/);
  expect(order).toMatchObject({
    type: 'TOTAL',
    avoirs: 'INDISPO',
    modeReglement: 'NOTAIRE',
    dateMotif: JOUR_ENVOYE,
    idLotUpload: [...lots][0],
  });
  const { operations, demandes } = await saverOf(page);
  expect(operations.map(({ typeAvoirs }: { typeAvoirs: string }) => typeAvoirs).sort()).toEqual(['DISPO', 'INDISPO']);
  expect(demandes.every(({ flagUpload }: { flagUpload?: boolean }) => flagUpload)).toBe(true);
  for (const { idOpeInd: operation } of operations) await demo.jour({ operation, statut: 'CPTA' });
  expect((await saverOf(page)).plans[0].avoirs).toEqual([]);
});

it('a home is paid through a notary, whatever papers are added, removed and sent again on the way', async ({
  page,
  demo,
}) => {
  const joindre = async (name: string) => {
    await page.locator('input[type=file]').setInputFiles({ ...PDF, name });
    await page.getByRole('button', { name: 'Continuer', exact: true }).click();
  };
  const ouvrirListe = async () => {
    await page.getByRole('button', { name: /Envoyer plutôt mes justificatifs/ }).click();
    await expect(page.getByRole('heading', { name: 'Compromis de vente' })).toBeVisible();
  };
  const notaire = page.getByRole('radio', { name: 'Chez mon notaire' });
  const expectNotaire = () => expect(page.getByText('À votre notaire').first()).toBeVisible();
  const autre = pee('502', [avoir('101', 500)], { idDispositif: '9102' });
  await start(page, demo, [...DEUX_DATES, autre]);
  await page.getByRole('button', { name: /achète mon logement/ }).click();
  await page.getByRole('radio', { name: /^Achat de la résidence/ }).check();
  await page.getByLabel('Épargne de quelle entreprise ?').selectOption('Ateliers du Lac');
  await page.getByLabel(/^Date d/).fill(JOUR);
  await page.getByRole('button', { name: /^Voir ce que/ }).click();
  // What the other employer's plan has is no part of it.
  await expect.poll(() => read(page)).toContain('Sans lui, 500,00 € sont déjà disponibles.');
  await goOn(page);
  await page.getByRole('button', { name: 'Les envoyer plus tard' }).click();
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await goOn(page);
  await notaire.check();
  await goOn(page);
  await expectNotaire();

  // Added from the last page: the notary's own paper is asked for with them.
  await page.getByRole('link', { name: 'Joindre mes justificatifs' }).click();
  await ouvrirListe();
  await joindre('compromis.pdf');
  await expect(page).toHaveURL(/coordonnees$/);
  await expect(notaire).toBeChecked();
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  await joindre('notaire.pdf');
  await expectNotaire();

  // Removed, then the page is left for the last one.
  await page.goto('/#/rachat/documents-requis');
  await page.getByRole('button', { name: "En envoyer d'autres" }).click();
  await page.goto('/#/rachat/recap');
  await expectNotaire();
  await expect(page.getByText('Il manque vos justificatifs')).toBeVisible();
  await reloadAndStay(page);
  await expectNotaire();

  // Sent again.
  await page.getByRole('link', { name: 'Joindre mes justificatifs' }).click();
  await ouvrirListe();
  await joindre('compromis-2.pdf');
  await expect(notaire).toBeChecked();
  await joindre('notaire-2.pdf');
  await expectNotaire();
  await send(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expectNotaire();

  const lots = (await demo.requests()).flatMap(({ url }) => /telecharger\/([^?]+)/.exec(url)?.[1] ?? []);
  const [order] = await sent(demo, /individu\/rachats$/);
  expect(order).toMatchObject({ modeReglement: 'NOTAIRE', idLotUpload: lots.at(-1) });
  expect(lots.slice(-2)).toEqual([lots.at(-1), lots.at(-1)]);
  const { operations } = await saverOf(page);
  expect(operations.flatMap(({ reglements }: { reglements: object[] }) => reglements)).toMatchObject([
    { nomBeneficiaire: '' },
    { nomBeneficiaire: '' },
  ]);
});

it('the papers of a home are asked for without a certificate that nobody has, nor a notary who gets nothing', async ({
  page,
  demo,
}) => {
  await demo.putSaver(CAMILLE, { parametres: { 'ACTIVATION-PAIEMENT-NOTAIRE': 'N' } });
  await demo.fault({ path: 'attestationSimplifiee', status: 500 });
  await start(page, demo, DEUX_DATES);
  await openCase(page, /achète mon logement/, /^Achat de la résidence/);
  const inconnu = page.getByText('Une seule attestation peut parfois');
  await expect(inconnu).toBeVisible();
  await demo.repair();
  await demo.fault({ path: 'attestationSimplifiee', status: 200, body: 'null' });
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(inconnu).toHaveCount(0);
  const expectCompromis = async () => {
    await expect(page.getByText('Compromis de vente').first()).toBeVisible();
    await expect(page.getByText(/attestation|notaire/i)).toHaveCount(0);
  };
  await expectCompromis();
  await goOn(page);
  await expectCompromis();
  await page.locator('input[type=file]').setInputFiles(PDF);
  await goOn(page);
  await expect(page).toHaveURL(/saisie$/);
});

it('who buys a home is asked where the money goes, though nobody knows yet whether a notary can have it', async ({
  page,
  demo,
}) => {
  await demo.putSaver(CAMILLE, { individu: { ibanDto: [COMPTE] } });
  await start(page, demo, DEUX_DATES);
  await openCase(page, /achète mon logement/, /^Achat de la résidence/);
  await goOn(page);
  await page.getByRole('button', { name: 'Les envoyer plus tard' }).click();
  await expect(page).toHaveURL(/saisie$/);
  await demo.fault({ path: 'PAIEMENT-NOTAIRE', status: 500 });
  await page.reload();
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await goOn(page);
  await demo.repair();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(page.getByRole('radio', { name: 'Chez mon notaire' })).toBeVisible();
});

test('papers that come later: no day is promised before, and the confirmation says where they go', async ({
  page,
  demo,
}) => {
  await demo.putSaver(CAMILLE, { parametres: { SEUIL_RETENTION_RACHAT_COMMUNICATION: '400' } });
  await start(page, demo, DEUX_DATES);
  await openCase(page, /me marie/);
  await goOn(page);
  // Also where they could not be sent now.
  await demo.fault({ path: 'telecharger', status: 500 });
  await page.locator('input[type=file]').setInputFiles(PDF);
  await page.getByRole('button', { name: 'Continuer' }).click();
  await expect(page.getByText('Vos documents ne sont pas partis')).toBeVisible();
  await expectReadable(page);
  await page.getByRole('button', { name: 'Les envoyer plus tard' }).click();
  await demo.repair();
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await goOn(page);
  await expect(page.getByText('En général, une à deux semaines après vos justificatifs')).toBeVisible();
  await send(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expectReadable(page);
  await expect
    .poll(() => read(page))
    .toMatch(
      /Ce qui est disponible Référence de votre demande \w{8} Ce que l'événement débloque Référence de votre demande \w{8}/,
    );
  const jours = async () => {
    await page.goto('/#/operation-en-cours/remboursement');
    await expect(page.getByRole('article')).toHaveCount(2);
    return page
      .getByRole('article')
      .filter({ hasText: 'Justificatifs reçus' })
      .getByText(/^Prévu le/)
      .count();
  };
  // Available money waits for a check of its own.
  await expect(page.getByText('Nous vérifions les retraits à partir de 400,00')).toBeVisible();
  await expect(page.getByText('Le montant de ce retrait est élevé')).toBeVisible();
  await demo.fault({ path: '/api/demandes$', status: 500 });
  await page.reload();
  await expect(page.getByText("Nous n'avons pas pu vérifier où en sont vos demandes.")).toBeVisible();
  await demo.repair();
  await page.getByRole('button', { name: 'Réessayer' }).first().click();
  const papiers = await page.getByRole('link', { name: 'Envoyer un justificatif' }).first().getAttribute('href');
  expect(await jours()).toBe(0);
  await page.goto(`/${papiers}`);
  await page.locator('input[type=file]').setInputFiles(PDF);
  await page.getByRole('button', { name: 'Envoyer mes documents' }).click();
  await expect(page.getByText('Vos documents sont arrivés')).toBeVisible();
  await page.reload();
  expect(await jours()).toBe(0);
  // Somebody reads them first.
  const { operations } = await saverOf(page);
  const operation = operations.find(({ typeAvoirs }: { typeAvoirs: string }) => typeAvoirs === 'INDISPO').idOpeInd;
  await demo.jour({ operation, statut: 'VALIDE' });
  await logIn(page);
  expect(await jours()).toBe(2);
});

it('who has no account proves who they are, and gets a large withdrawal by cheque', async ({ page, demo }) => {
  await demo.putSaver(CAMILLE, {
    plans: UN_FONDS,
    operations: [],
    individu: { ibanDto: [] },
    parametres: { SEUIL_RETENTION_RACHAT_COMMUNICATION: '400' },
  });
  await logInTo(page, '/rachat');
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await goOn(page);
  await goOn(page);
  await send(page);
  await confirmByCode(page, demo);
  await page.getByRole('link', { name: 'Envoyer un justificatif' }).click();
  await page.locator('input[type=file]').setInputFiles({ ...PDF, name: 'passeport.pdf' });
  await page.getByRole('button', { name: 'Envoyer mes documents' }).click();
  await expect(page.getByText('Vos documents sont arrivés')).toBeVisible();
  await demo.jour({ jour: joursOuvresApres(jour(), 6) });
  const { operations, demandes } = await saverOf(page);
  expect(demandes).toEqual([]);
  expect(operations).toMatchObject([{ reglements: [{ type: 'CHQOUT', dateEmission: expect.any(String) }] }]);
});

it('who cancels the locked part of a home sends the account of the notary for the rest, or calls', async ({
  page,
  demo,
}) => {
  await start(page, demo, DEUX_DATES);
  await openCase(page, /achète mon logement/, /^Achat de la résidence/);
  await goOn(page);
  await page.getByRole('button', { name: 'Les envoyer plus tard' }).click();
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: 'Chez mon notaire' }).check();
  await goOn(page);
  // Nothing leaves before the notary's account is known, the available part neither.
  const manque = page.getByText(/le RIB de votre notaire.* les parts déjà disponibles sont vendues sans attendre/);
  await expect(manque).toBeVisible();
  await send(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect(manque).toBeVisible();
  // By then the available part is sold.
  const operationOf = async (avoirs: string) =>
    (await saverOf(page)).operations.find(({ typeAvoirs }: { typeAvoirs: string }) => typeAvoirs === avoirs);
  await demo.jour({ operation: (await operationOf('DISPO')).idOpeInd, statut: 'CPTA' });
  await logIn(page);
  const retraits = page.getByRole('article');
  const envoyer = page.getByRole('link', { name: 'Envoyer mes justificatifs' });
  await page.goto('/#/operation-en-cours/remboursement');
  await expect(retraits).toHaveCount(2);
  await expect(envoyer).toHaveCount(2);
  await expect(retraits.getByRole('link', { name: 'Nous contacter' })).toHaveCount(0);
  await envoyer.first().click();
  await page.getByRole('button', { name: 'Annuler ma demande' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Annuler ma demande' }).click();
  await page.getByRole('button', { name: 'Voir mes autres retraits' }).click();
  await expect(retraits).toHaveCount(1);
  await expect(retraits).toContainText('il nous manque le RIB de votre notaire');
  await expectReadable(page);

  // Its request may be gone with the other one.
  await demo.fault({ path: 'api/demandes$', status: 200, body: { demandes: [] } });
  await page.reload();
  await expect(retraits.getByRole('link', { name: 'Nous contacter' })).toBeVisible();
  await demo.repair();
  await page.reload();
  await envoyer.click();
  await expect(page.locator('input[type=file]')).toHaveCount(1);
  await expect(page.getByRole('heading', { name: 'Compromis de vente' })).toHaveCount(0);
  await expect(page.getByRole('button', { name: 'Annuler ma demande' })).toHaveCount(0);
  await page.locator('input[type=file]').setInputFiles({ ...PDF, name: 'notaire.pdf' });
  await page.getByRole('button', { name: 'Envoyer mes documents' }).click();
  await expect(page.getByText('Vos documents sont arrivés')).toBeVisible();
  await demo.jour({ jours: 7 });
  expect((await operationOf('DISPO')).reglements).toMatchObject([{ dateEmission: expect.any(String) }]);
  expect((await saverOf(page)).demandes).toEqual([]);
});

/** An order waits for its price until that day. */
async function expectAttente(page: Page, jour: string) {
  const fin = new Date(jour).toLocaleDateString('fr', { day: 'numeric', month: 'long', year: 'numeric' });
  const phrase = `Si ce prix n'est pas atteint d'ici au ${fin.replace(/^1 /, '1er ')}`;
  await expect(page.getByRole('dialog')).toContainText(phrase);
}

it('what was given for one event serves it once its date is corrected, and never another', async ({ page, demo }) => {
  await start(page, demo, DEUX_DATES);
  await openCase(page, /me marie/);
  await goOn(page);
  await page.getByRole('button', { name: /Envoyer plutôt mes justificatifs/ }).click();
  await refuser(page, demo);
  await page.locator('input[type=file]').setInputFiles(PDF);
  await goOn(page);
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await page.goto('/#/rachat');
  await openCase(page, /me marie/, undefined, jour(-20));
  await goOn(page);
  const prets = page.getByText('Vos documents sont prêts');
  await expect(prets).toBeVisible();
  await goOn(page);
  await expect(page.getByRole('radio', { name: /^Tout/ })).not.toBeChecked();
  // What the event releases can be withdrawn for half a year after it.
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await page.getByText(/^Voir les fonds|attendre/).click();
  await page.getByRole('button', { name: 'Attendre un prix' }).click();
  await expectAttente(page, jourDansMois(6, jour(-20)));
  await page.goto('/#/rachat');
  await openCase(page, /Un autre événement/, /^Invalidité/);
  await goOn(page);
  await expect(page.getByRole('button', { name: 'Les envoyer plus tard' })).toBeVisible();
  await expect(prets).toHaveCount(0);
  await page.goto('/#/rachat');
  const date = page.getByLabel(/^Date d/);
  await expect(date).toHaveValue(JOUR);
  await page.getByRole('radio', { name: /^Divorce/ }).check();
  await expect(date).toHaveValue('');
  await openCase(page, /me marie/);
  await goOn(page);
  await expect(prets).toBeVisible();
});

const RIEN = () => Promise.resolve();
const PARCOURS: Record<string, (page: Page) => { login: string; pages: Parameters<typeof expectRetrouvees>[1] }> = {
  'a home, paid through its notary': (page) => ({
    login: CAMILLE,
    pages: [
      [
        async () => {
          await page.getByRole('button', { name: /achète mon logement/ }).click();
          await page.getByRole('radio', { name: /^Achat de la résidence/ }).check();
          await page.getByLabel('Épargne de quelle entreprise ?').selectOption('Ateliers du Lac');
          await page.getByLabel(/^Date d/).fill(JOUR);
        },
        /^Voir ce que/,
      ],
      [RIEN],
      [
        async () => {
          await page.getByRole('button', { name: /Envoyer plutôt mes justificatifs/ }).click();
          await page.locator('input[type=file]').setInputFiles(PDF);
        },
      ],
      [
        async () => {
          await page.getByRole('radio', { name: 'Une partie' }).check();
          await page.getByRole('checkbox').check();
          await page.getByRole('textbox').fill('321,45');
        },
      ],
      [
        async () => {
          await page.getByRole('radio', { name: 'Chez mon notaire' }).check();
          await page.locator('input[type=file]').setInputFiles(PDF);
        },
      ],
      [RIEN],
    ],
  }),
  'every month': (page) => ({
    login: ODILE,
    pages: [
      [RIEN, 'Retirer cet argent'],
      [() => page.getByRole('radio', { name: /Régulièrement/ }).check()],
      [
        async () => {
          await page.getByRole('radio', { name: "Jusqu'à un total" }).check();
          await page.getByRole('textbox').fill('3000');
          await page.getByRole('textbox').blur();
        },
      ],
      [() => page.getByRole('textbox').fill('201,50')],
      [() => page.getByRole('checkbox').waitFor()],
    ],
  }),
  'out of a contract': (page) => ({
    login: BERNARD,
    pages: [
      [
        async () => {
          await page.getByRole('button', { name: /Un événement de la vie/ }).click();
          await page.getByRole('radio', { name: /^Invalidité/ }).check();
          await page.getByLabel(/^Date d/).fill(JOUR);
        },
        /^Voir ce qu/,
      ],
      [RIEN, 'Continuer'],
      [() => page.locator('input[type=file]').first().setInputFiles(PDF)],
    ],
  }),
};
for (const [nom, getParcours] of Object.entries(PARCOURS)) {
  it(`who goes back on the way, and on again, finds each page as it was left: ${nom}`, async ({ page, demo }) => {
    const { login, pages } = getParcours(page);
    const autre = pee('502', [avoir('101', 500)], { idDispositif: '9102' });
    if (login === CAMILLE)
      await demo.putSaver(login, { plans: [...DEUX_DATES, autre], individu: { ibanDto: [COMPTE] } });
    await logInTo(page, '/rachat', login);
    await expectRetrouvees(page, pages);
  });
}

it('another amount keeps the notary that was chosen, and stands on each page; another event keeps nothing', async ({
  page,
  demo,
}) => {
  const retour = () => page.getByRole('link', { name: 'Retour', exact: true }).click();
  const notaire = page.getByRole('radio', { name: 'Chez mon notaire' });
  const montant = page.getByRole('textbox');
  const papiers = page.getByText(PDF.name);
  await start(page, demo, DEUX_DATES);
  await openCase(page, /achète mon logement/, /^Achat de la résidence/);
  await goOn(page);
  await page.getByRole('button', { name: 'Les envoyer plus tard' }).click();
  await page.getByRole('radio', { name: 'Une partie' }).check();
  await montant.last().fill('100');
  await goOn(page);
  await notaire.check();
  await retour();
  await montant.last().fill('200');
  await goOn(page);
  await expect(notaire).toBeChecked();
  await goOn(page);
  await page.getByRole('link', { name: 'Modifier le montant' }).click();
  await montant.last().fill('300');
  await goOn(page);
  await retour();
  await retour();
  await expect(montant.last()).toHaveValue('300,00');
  await montant.last().fill('400');
  await retour();
  await page.getByRole('button', { name: 'Les envoyer plus tard' }).click();
  await expect(montant.last()).toHaveValue('400,00');

  await retour();
  await page.locator('input[type=file]').setInputFiles(PDF);
  await retour();
  await goOn(page);
  await expect(papiers).toBeVisible();
  await retour();
  await retour();
  await openCase(page, /me marie/);
  await goOn(page);
  await expect(page.getByRole('button', { name: 'Les envoyer plus tard' })).toBeVisible();
  await expect(papiers).toHaveCount(0);
});

it('the employer pays back what was lent to it: no account is asked for', async ({ page, demo }) => {
  const plans = [pee('501', [{ idFonds: 'CCB1', nbParts: 800 }], { idDispositif: '9101' })];
  await demo.putSaver(CAMILLE, { plans, individu: { ibanDto: [] } });
  await logIn(page);
  for (const employeur of [true, false]) {
    await page.goto('/#/rachat');
    await page.getByRole('button', { name: 'Retirer cet argent' }).click();
    await page.getByRole('radio', { name: /^Tout/ }).check();
    if (!employeur) {
      const body = { montantNet: 800, operationsIndividuellesDto: [{ reglements: [{ type: 'VIROUT' }] }] };
      await demo.fault({ path: 'simule', status: 200, body, once: true });
    }
    await goOn(page);
    await expect(page).toHaveURL(employeur ? /recap$/ : /coordonnees$/);
    if (!employeur) continue;
    await expect(page.getByText('Payé par votre entreprise')).toHaveCount(2);
    await expect(page.getByText('votre entreprise vous paiera 797,25')).toBeVisible();
    await reloadAndStay(page);
    await expect(page.getByText('Payé par votre entreprise').first()).toBeVisible();
    await expect(page.getByRole('img', { name: 'Étape 3 sur 3' })).toBeVisible();
  }
});

test('every month, until an amount is reached: counted once for all', async ({ page, demo }) => {
  await demo.putSaver(ODILE, DOUZE_FOIS);
  await logInTo(page, '/rachat', ODILE);
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await expect(page).toHaveURL(/frequence$/);
  await page.getByRole('radio', { name: /Régulièrement/ }).check();
  await expectReadable(page);
  await goOn(page);
  await page.getByRole('radio', { name: "Jusqu'à un total" }).check();
  const montant = page.getByRole('textbox');
  await expect(page.getByText('Vous choisirez ensuite le montant de chaque retrait.')).toBeVisible();
  await montant.fill('1799');
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  await expect(page.getByText('Ce total est trop petit.')).toBeVisible();
  // Left empty, it is all that there is.
  await montant.fill('');
  await montant.blur();
  await expect(montant).toHaveValue(/^5\s000,00$/);
  await montant.fill('3000');
  await expectReadable(page);
  await goOn(page);
  await expect(page.getByText('Entre 150,00 € et 250,00 €')).toBeVisible();
  // What is typed takes the place of what stands there; more than is possible stays, and is told to be too much.
  const selection = () => montant.evaluate((input: HTMLInputElement) => input.selectionEnd! - input.selectionStart!);
  await expect(montant).toHaveValue('150,00');
  await montant.click();
  await page.keyboard.type('300');
  await expect(montant).toHaveValue('300');
  await expect(page.getByText(/^300,00\s€, c'est trop pour 3\s000,00\s€ en tout/)).toBeVisible();
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  await montant.blur();
  await montant.click();
  expect(await selection()).toBe(6);
  await montant.click();
  expect(await selection()).toBe(0);
  await montant.fill('200');
  await expect(page.getByText("c'est trop")).toHaveCount(0);
  await expect.poll(() => read(page)).toMatch(/15 mois.*3 000,00 €.*2 000,00 €/);
  await expectReadable(page);
  await goOn(page);
  await expect(page).toHaveURL(/recap$/);
  await expect.poll(() => read(page)).toMatch(/200,00 € Demandé chaque mois.*15 mois.*3 000,00 €/);
  await expectReadable(page);
  await send(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect(page.getByRole('status')).toContainText('15');
  const [demande] = await sent(demo, /rachatsProgrammes\/programmes$/);
  expect(demande).toMatchObject({
    frequence: 'Mensuelle',
    montant: 200,
    nombreOccurrences: 15,
    natureFiscale: 'COURT_TERME',
  });
  // The next one comes on top, and pays first what is owed.
  await demo.putSaver(ODILE, { dettes: [{ nomCreancier: 'Trésor public', montant: 300 }] });
  await page.goto('/#/rachat');
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: /Régulièrement/ }).check();
  await expect(page.getByText('Vous avez déjà un retrait régulier')).toBeVisible();
  await goOn(page);
  await page.getByRole('radio', { name: "Jusqu'à un total" }).check();
  await page.getByRole('textbox').fill('3000');
  await goOn(page);
  await page.getByRole('textbox').fill('200');
  await expect(page.getByText('prennent dans la même épargne')).toBeVisible();
  await expect(page.getByText('Il restera')).toHaveCount(0);
  await goOn(page);
  await expect(page.getByText('Quand ce que vous devez aura été payé avec cet argent')).toBeVisible();
  await expect(page.getByText('une à deux semaines après')).toHaveCount(0);
  // With less in all, the typed amount stays, though it is too large by now.
  await page.goBack();
  await page.goBack();
  await page.getByRole('textbox').fill('1900');
  await goOn(page);
  await expect(page.getByRole('textbox')).toHaveValue('200,00');
  await page.getByRole('button', { name: 'Ce montant est trop grand.' }).click();
  await expect(page.getByRole('textbox')).toBeFocused();
  await expectReadable(page);
  await page.getByRole('button', { name: /Retirer 2\s400,00\s€ en tout/ }).click();
  await expect(page.getByText('Entre 150,00 € et 200,00 €')).toBeVisible();
  await expect(page.getByRole('textbox')).toHaveValue('200,00');
  // An end that is too far says which one is not.
  await page.goBack();
  await page.getByRole('radio', { name: "Jusqu'à une date" }).check();
  const tropTard = page.getByRole('option', { name: '(2 ans et 9 mois)' });
  await page.getByRole('combobox').selectOption({ label: await tropTard.innerText() });
  await goOn(page);
  await page.getByRole('textbox').fill('300');
  await page.getByRole('button', { name: /^Finir en \p{L}+ \d{4}$/u }).click();
  await expect(page.getByText('Il y aura 16 retraits')).toBeVisible();
  await goOn(page);
  await expect(page).toHaveURL(/recap$/);
});

/** Some of it falls due in half a year. */
const peeAvecBloque =
  (bloque: number): typeof pee =>
  (idEnt, avoirs, plan) =>
    pee(idEnt, [...avoirs, avoir('109', bloque, jourDansMois(6))], plan);

const peeAvecFerme: typeof pee = (idEnt, avoirs, plan) =>
  pee(idEnt, [...avoirs, avoir('101', 1000)], { ...plan, fondsSansRetrait: ['101'] });

for (const [nom, make, attendu] of [
  [
    'come too late, and one fund is closed',
    peeAvecFerme,
    /Une partie de cette épargne est fermée aux retraits\s: ces retraits la prendront aussi, si elle s'ouvre/,
  ],
  [
    'come too late, and locked cents in time',
    peeAvecBloque(0.02),
    /Pendant 17 mois .* Il restera, aux prix d'aujourd'hui 0,00 €/,
  ],
  [
    'can be taken out at once',
    perCol,
    /Vous versez régulièrement dans la même épargne\s: ces retraits prendront aussi/,
  ],
  [
    'come too late, and locked savings in time',
    peeAvecBloque(1000),
    /Une autre partie de votre épargne sera disponible plus tard\s: ces retraits la prendront aussi/,
  ],
] as const)
  it(`until nothing is left, where regular payments ${nom}: an end is told only where it is known`, async ({
    page,
    demo,
  }) => {
    await demo.putSaver(ODILE, {
      plans: [make('501', [avoir('109', 5000)], { idDispositif: '8801' })],
      versementsProgrammes: [
        {
          idOperation: 'V',
          idDispositif: '8801',
          idEntreprise: '501',
          montantNet: 100,
          codeFrequence: 'Mensuelle',
          dateProchainInvestissement: minuit(joursOuvresApres(jour(), 8)),
        },
      ],
    });
    await logInTo(page, '/rachat', ODILE);
    await page.getByRole('button', { name: 'Retirer cet argent' }).click();
    await page.getByRole('radio', { name: /Régulièrement/ }).check();
    await goOn(page);
    await page.getByRole('radio', { name: "Jusqu'à un total" }).check();
    await page.getByRole('button', { name: 'Continuer' }).click();
    await page.getByRole('dialog').getByRole('button', { name: 'Continuer' }).click();
    await page.getByRole('textbox').fill('300');
    await expect.poll(() => read(page)).toMatch(attendu);
    await goOn(page);
    await expect.poll(() => read(page)).toMatch(attendu);
    await expect(page.getByText("continueront jusqu'à ce qu'il ne reste rien").first()).toBeVisible();
    await demo.fault({ path: 'versementsVolontairesProgrammes', status: 500 });
    await page.reload();
    await expect.poll(() => read(page)).toContain('pas pu vérifier combien de temps ces retraits continueront');
    await expect(page.getByText(/Pendant|Au plus/)).toHaveCount(0);
  });

it('a second regular withdrawal says what both make, and until when, and leads to stopping the first', async ({
  page,
  demo,
}) => {
  const deux = { ...REGULIER, nombreOccurrencesDemande: 3, nombreRachatsGeneres: 1, montantRestant: 600 };
  await demo.putSaver(ODILE, { rachatsProgrammes: [deux] });
  await logInTo(page, '/rachat', ODILE);
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: /Régulièrement/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: "Jusqu'à un total" }).check();
  await page.getByRole('textbox').fill('4800');
  await goOn(page);
  await page.getByRole('textbox').fill('400');
  await goOn(page);
  // Of savings that may have to do for both, nothing is said to be left.
  await demo.fault({ path: 'rachatsProgrammes/programmes', status: 500 });
  await page.reload();
  await expect.poll(() => read(page)).toMatch(/pas pu vérifier si vous avez déjà des retraits.* Pendant, au plus /);
  await expect.poll(() => read(page)).not.toContain('Il restera');
  await demo.repair();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(page.getByText('Vous avez déjà un retrait régulier')).toBeVisible();
  await send(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect(page.getByRole('status')).toContainText(
    /400,00\s€ chaque mois, en plus des 300,00\s€ que vous retirez déjà\s: 700,00\s€ en tout jusqu'en \S+ \d{4}\./,
  );
  await page.getByRole('link', { name: "Arrêter l'ancien retrait" }).click();
  await expect.poll(() => read(page)).toMatch(/Retrait de votre PEE 300,00 €.*Arrêtez celui que vous ne voulez plus/);
});

for (const [autres, dit] of [
  [[], "Votre retrait régulier actuel s'arrêtera"],
  [['PER collectif'], "Certains de vos retraits réguliers actuels s'arrêteront"],
] as const)
  it(`a regular withdrawal of all that is left says that the one before it stops, beside ${autres.length} that go on`, async ({
    page,
    demo,
  }) => {
    const annuel: RachatProgramme = { ...REGULIER, frequence: 'Annuelle', dateProchaineExecution: minuit(jour(300)) };
    const restants = autres.map((libelleDispositifMetier) => ({
      ...{ ...annuel, id: 'R-PER', natureFiscale: 'RETRAITE_HVVDF' },
      instructionsProgramme: [{ libelleDispositifMetier }],
    }));
    const { plans } = await saverOf(page, ODILE);
    await demo.putSaver(ODILE, {
      plans: [...plans, perCol('501', [avoir('109', 6000)], { idDispositif: '8802', naturePoche: 'VVNDF' })],
      rachatsProgrammes: [annuel, ...restants],
    });
    await logInTo(page, '/rachat', ODILE);
    await page.getByRole('button', { name: 'Retirer cet argent' }).click();
    await page.getByRole('radio', { name: /Régulièrement/ }).check();
    await page.getByRole('radio', { name: 'Épargne salariale' }).check();
    await goOn(page);
    await page.getByRole('radio', { name: "Jusqu'à un total" }).check();
    await page.getByRole('textbox').fill('5000');
    await page.getByRole('button', { name: 'Continuer' }).click();
    await page.getByRole('dialog').getByRole('button', { name: 'Continuer' }).click();
    await page.getByRole('textbox').fill('2500');
    await goOn(page);
    const lesDeux = page.getByText('sinon, les deux sont payés');
    await expect(page.getByText(dit)).toBeVisible();
    await expect(lesDeux).toHaveCount(autres.length);
    await send(page);
    await confirmByCode(page, demo);
    await expect(page).toHaveURL(/synthese$/);
    await expect(page.getByText(dit)).toBeVisible();
    await expect(lesDeux).toHaveCount(autres.length);
    await expect(page.getByText('que vous retirez déjà')).toHaveCount(autres.length);
    await demo.jour({ jour: jour(310) });
    const { rachatsProgrammes } = await saverOf(page, ODILE);
    expect(rachatsProgrammes.map(({ id }: RachatProgramme) => id)).toEqual(restants.map(({ id }) => id));
  });

it('who has begun another regular withdrawal, of other savings too, is not told to begin one before stopping the first', async ({
  page,
  demo,
}) => {
  const nouveau: RachatProgramme = {
    ...REGULIER,
    id: 'R-400',
    natureFiscale: 'RETRAITE_HVVDF',
    montant: 400,
    instructionsProgramme: [{ libelleDispositifMetier: 'PER collectif' }],
  };
  const { plans } = await saverOf(page, ODILE);
  await demo.putSaver(ODILE, {
    plans: [...plans, perCol('501', [avoir('109', 6000)], { idDispositif: '8802', naturePoche: 'VVNDF' })],
    rachatsProgrammes: [REGULIER, nouveau],
  });
  await logInTo(page, '/profil/operations/R-300?type=retrait', ODILE);
  await expect(page.getByText('Arrêtez celui que vous ne voulez plus')).toBeVisible();
  await expect(page.getByText("commencez d'abord")).toHaveCount(0);
});

test('who cancels one regular withdrawal is led to where all of them stop', async ({ page, demo }) => {
  await demo.putSaver(ODILE, { rachatsProgrammes: [REGULIER] });
  await demo.jour({ jour: REGULIER.dateProchaineExecution.slice(0, 10) });
  await logIn(page, ODILE);
  const retrait = page.getByRole('button', { name: /^Retrait régulier/ });
  const dialog = page.getByRole('dialog');
  await page.goto('/#/profil/operations?type=retrait');
  await expect.poll(() => read(page)).toMatch(/Reste à retirer 4 \d{3},/);
  await retrait.click();
  await dialog.getByRole('button', { name: 'Annuler cette opération' }).click();
  await expect(dialog).toContainText('Vos prochains retraits réguliers seront payés quand même.');
  await expect(dialog).not.toContainText('Transmise par');
  await expectAccessible(page);
  // Who left now would still be paid this one.
  await expect(dialog.getByRole('link')).toHaveCount(0);
  await dialog.getByRole('button', { name: "Oui, annuler l'opération" }).click();
  await expect.poll(() => read(page)).toMatch(/Reste à retirer 5 \d{3},/);
  await page.getByRole('button', { name: 'Arrêter mes retraits réguliers' }).click();
  await expect(page.getByRole('button', { name: 'Arrêter ces retraits' })).toBeVisible();
  // With nothing on its way, they are found all the same.
  await page.goto('/#/rachat');
  await expect(retrait).toHaveCount(0);
  await page.getByRole('link', { name: 'Changer ou arrêter mes retraits réguliers' }).click();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Vos retraits réguliers');
});

test.describe('with a finger', () => {
  test.use({ hasTouch: true });

  test('an amount is replaced at the first tap, corrected at the second, and its limit stays in sight', async ({
    page,
    demo,
  }) => {
    await start(page, demo);
    await page.getByRole('button', { name: 'Retirer cet argent' }).click();
    await page.getByRole('radio', { name: 'Une partie' }).check();
    const montant = page.getByRole('textbox');
    await montant.fill('150');
    await montant.blur();
    await montant.tap();
    await page.keyboard.type('180');
    await expect(montant).toHaveValue('180');
    await montant.blur();
    // Two taps at once on one place would be a double one.
    const { width } = (await montant.boundingBox())!;
    for (const x of [width / 2, width - 5]) await montant.tap({ position: { x, y: 20 } });
    await page.keyboard.press('Backspace');
    await expect(montant).toHaveValue('180,0');
    // Somebody types slowly: the amount is cut before the last figure.
    await montant.fill('2000');
    await expect(montant).toHaveValue('1 000,00'.replace(' ', '\u202f'));
    await page.keyboard.type('0');
    await expect(page.getByText(/^Au plus 1\s000,00\s€$/)).toBeVisible();
    await montant.fill('200');
    await expect(page.getByText('Au plus')).toHaveCount(0);
  });
});

it('who takes out all that is available ends the regular withdrawals, and is told so', async ({ page, demo }) => {
  const { rachatsProgrammes } = await saverOf(page, LEO);
  const changement = { id: 'V', statut: 'ATT_PJ' as const, activites: [{ ibanVirement: {} }] };
  await demo.putSaver(ODILE, { rachatsProgrammes, demandes: [changement] });
  await logInTo(page, '/rachat', ODILE);
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: /Une fois/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: /^Une partie/ }).check();
  await page.getByRole('textbox').first().fill('4800');
  await goOn(page);
  await expect(page.getByText(/^Vos retraits réguliers finiront plus tôt, vers \S+ \d{4}\.$/)).toBeVisible();
  const arret = page.getByText("Vos retraits réguliers s'arrêteront");
  await expect(arret).toHaveCount(0);
  await page.getByRole('link', { name: 'Modifier le montant' }).click();
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await goOn(page);
  await expect(arret).toBeVisible();
  await expectReadable(page);
  await send(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect(arret).toBeVisible();
  await page.goto('/#/profil/operations?type=retrait');
  await expect.poll(() => read(page)).toMatch(/Reste à retirer 0,00 € Ces retraits vont s'arrêter/);
  await expect(page.getByText('Prochaine fois')).toHaveCount(0);
  await expect(page.getByText("Ce compte n'est pas encore vérifié")).toBeVisible();
  await demo.jour({ jours: 40 });
  expect((await saverOf(page, ODILE)).rachatsProgrammes).toEqual([]);
});

it('a regular withdrawal counts what is left of its number, and waits while its fund is closed', async ({
  page,
  demo,
}) => {
  const compte = { montant: 100, montantRestant: 1200, nombreOccurrencesDemande: 12, nombreRachatsGeneres: 11 };
  const [plan] = UN_FONDS;
  await demo.putSaver(ODILE, { plans: UN_FONDS, rachatsProgrammes: [{ ...REGULIER, ...compte }] });
  await logInTo(page, '/profil/operations?type=retrait', ODILE);
  await expect.poll(() => read(page)).toMatch(/Reste à retirer 100,00 €/);
  const autre = perCol('501', [avoir('101', 6000)], { idDispositif: '9102', naturePoche: 'VVNDF' });
  await demo.putSaver(ODILE, {
    plans: [{ ...plan, fondsSansRetrait: ['101'] }, autre],
    rachatsProgrammes: [{ ...REGULIER, ...compte, montantRestant: 0 }],
  });
  await demo.jour({ jours: 40 });
  await logInTo(page, '/profil/operations?type=retrait', ODILE);
  await expect
    .poll(() => read(page))
    .toMatch(/Prochaine fois Quand cet argent ne sera plus fermé aux retraits .*Reste à retirer 100,00 €/);
  await expect(page.getByText("vont s'arrêter")).toHaveCount(0);
  // It will be paid beside a new one.
  await page.goto('/#/rachat');
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: /Régulièrement/ }).check();
  await expect(page.getByText('Vous avez déjà un retrait régulier')).toBeVisible();
  await demo.putSaver(ODILE, { plans: UN_FONDS });
  await demo.jour({ jours: 40 });
  const { rachatsProgrammes, operations } = await saverOf(page, ODILE);
  const retraits = operations.filter(({ type }: { type: string }) => type.startsWith('RACH'));
  expect([rachatsProgrammes, retraits.length]).toEqual([[], 1]);
});

it('what is left to a regular withdrawal is not told as nothing while the plans are not known', async ({
  page,
  demo,
}) => {
  await demo.putSaver(ODILE, { rachatsProgrammes: [{ ...REGULIER, montantRestant: 0 }] });
  await demo.fault({ path: '/dispositifs', status: 500 });
  await logInTo(page, '/profil/operations?type=retrait', ODILE);
  await expect(page.getByText('pas pu vérifier combien de temps')).toBeVisible();
  await expect(page.getByText('Reste à retirer')).toHaveCount(0);
  await demo.repair();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(page.getByText('Reste à retirer')).toBeVisible();
});

it('regular withdrawals tell no end while a letter may pay out what they draw on', async ({ page, demo }) => {
  const [plan] = SAVERS[ODILE].plans;
  const lettre = echeance('O-ECH', plan.avoirs[0], { plan }, 'REMB');
  await demo.putSaver(ODILE, { ...DOUZE_FOIS, operations: [lettre] });
  await logInTo(page, '/rachat', ODILE);
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: /Régulièrement/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: "Jusqu'à un total" }).check();
  await page.getByRole('textbox').fill('4800');
  await goOn(page);
  await page.getByRole('textbox').fill('200');
  await goOn(page);
  await expect.poll(() => read(page)).toMatch(/Pendant, au plus.*Au plus, avant prélèvements 4 800,00 €/);
  const peutFinir = page.getByText('Vos retraits réguliers peuvent être plus petits, ou finir plus tôt.');
  await expect(peutFinir).toBeVisible();
  await demo.fault({ path: 'operation', status: 500 });
  await page.reload();
  await expect(page.getByText("Nous n'avons pas pu vérifier combien de temps")).toBeVisible();
  await demo.repair();
  await page.reload();
  await expect(peutFinir).toBeVisible();
  await send(page);
  await confirmByCode(page, demo);
  await page.goto('/#/profil/operations?type=retrait');
  await expect(peutFinir).toBeVisible();
  await expect(page.getByText('Fin prévue')).toHaveCount(0);
});

it('regular withdrawals for which there is enough tell their end, whatever is paid in meanwhile', async ({
  page,
  demo,
}) => {
  const [versement] = (await saverOf(page, LEO)).versementsProgrammes;
  await demo.putSaver(ODILE, {
    plans: [perCol('501', [avoir('109', 1500)], { idDispositif: '8802', naturePoche: 'VVNDF' })],
    versementsProgrammes: [{ ...versement, idDispositif: '8802', vvpInstruction: undefined }],
  });
  await logInTo(page, '/rachat?regulier=true', ODILE);
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await goOn(page);
  await page.getByRole('radio', { name: "Jusqu'à un total" }).check();
  await page.getByRole('textbox').fill('900');
  await goOn(page);
  await page.getByRole('textbox').fill('300');
  await goOn(page);
  await send(page);
  await confirmByCode(page, demo);
  await expect.poll(() => read(page)).toMatch(/Pendant 3 mois .* Il restera/);
  await page.goto('/#/profil/operations?type=retrait');
  await expect.poll(() => read(page)).toMatch(/Durée totale 3 mois Fin prévue/);
  const type = 'GED_TRSF_VEK_INTRA_TC';
  await demo.putSaver(ODILE, { demandes: [{ id: 'T', type, statut: 'ATT_PJ', activites: [] }] });
  await page.reload();
  await expect.poll(() => read(page)).toMatch(/Durée totale 3 mois Fin prévue/);
  await expect(page.getByText('ces retraits prendront aussi cet argent')).toHaveCount(0);
});

for (const [quand, dans, dit, restants] of [
  ['keeps them going', 2, 'Vos retraits réguliers peuvent être plus petits, ou finir plus tôt.', 1],
  ['comes too late', 12, "Vos retraits réguliers s'arrêteront : il ne restera rien à retirer.", 0],
] as const) {
  it(`who takes out all that regular withdrawals draw on reads whether a regular payment ${quand}`, async ({
    page,
    demo,
  }) => {
    const [versement] = (await saverOf(page, LEO)).versementsProgrammes;
    const regulier: RachatProgramme = {
      ...REGULIER,
      natureFiscale: 'RETRAITE_HVVDF',
      montantRestant: 3600,
      nombreOccurrencesDemande: 12,
      dateProchaineExecution: minuit(joursOuvresApres(jour(), 8)),
      instructionsProgramme: [{ libelleDispositifMetier: 'PER collectif' }],
    };
    const prochain = minuit(joursOuvresApres(jour(), dans));
    await demo.putSaver(ODILE, {
      plans: [perCol('501', [avoir('109', 400)], { idDispositif: '8802', naturePoche: 'VVNDF' })],
      rachatsProgrammes: [regulier],
      versementsProgrammes: [
        { ...versement, idDispositif: '8802', vvpInstruction: undefined, dateProchainInvestissement: prochain },
      ],
    });
    await logInTo(page, '/profil/operations?type=retrait', ODILE);
    // What comes in may pay all that was asked for.
    await expect.poll(() => read(page)).toMatch(/Reste à retirer 3 600,00 € Durée totale 12 mois/);
    await page.goto('/#/rachat');
    await page.getByRole('button', { name: 'Retirer cet argent' }).click();
    await page.getByRole('radio', { name: /Une fois/ }).check();
    await goOn(page);
    await page.getByRole('radio', { name: /^Tout/ }).check();
    await goOn(page);
    await expect(page.getByText(dit)).toBeVisible();
    await send(page);
    await confirmByCode(page, demo);
    await expect(page).toHaveURL(/synthese$/);
    await page.goto('/#/profil/operations?type=retrait');
    await expect(
      page.getByText(restants ? 'ces retraits prendront aussi cet argent' : 'Ces retraits vont'),
    ).toBeVisible();
    await expect(page.getByText('Reste à retirer')).toHaveCount(restants ? 0 : 1);
    await demo.jour({ jours: 14 });
    expect((await saverOf(page, ODILE)).rachatsProgrammes).toHaveLength(restants);
  });
}

it('a confirmation repeats what nobody could check before the money was asked for', async ({ page, demo }) => {
  await logIn(page, ODILE);
  await demo.fault({ path: 'rachatsProgrammes/programmes', status: 500 });
  await page.goto('/#/rachat');
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: /Une fois/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await goOn(page);
  await send(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect(page.getByText('pas pu vérifier si vous aviez déjà des retraits réguliers')).toBeVisible();
});

it('money can be taken out once while nobody knows whether it can come back regularly', async ({ page, demo }) => {
  await logIn(page, ODILE);
  await demo.fault({ path: 'positionEligibles', status: 500 });
  await page.goto('/#/rachat');
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await expect(page.getByRole('radio', { name: /^Tout/ })).toBeVisible();
  await expectReadable(page);
  await page.getByRole('radio', { name: /^Une partie/ }).check();
  const montant = page.getByRole('textbox').first();
  await montant.fill('500');
  const regulierement = page.getByRole('radio', { name: /Régulièrement/ });
  const reessayer = async () => {
    await demo.repair();
    await page.getByRole('button', { name: 'Réessayer' }).click();
    await expect(regulierement).toBeVisible();
  };
  await reessayer();
  // So it is for who opens that question anew.
  await demo.fault({ path: 'positionEligibles', status: 500 });
  await page.reload();
  await expect(regulierement).toHaveCount(0);
  await reessayer();
  await regulierement.check();
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeEnabled();
  await page.getByRole('radio', { name: /^Une fois/ }).check();
  // Who takes money out once finds the amount again.
  await goOn(page);
  await expect(montant).toHaveValue('500,00');
  // Back closes what is only read, and nothing that was typed is lost.
  await page
    .getByRole('button', { name: /^Voir ce fonds/ })
    .first()
    .click();
  await expect(page.getByRole('dialog')).toBeVisible();
  await page.goBack();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(montant).toHaveValue('500,00');
});

it('regular withdrawals are set anew within what is left by now', async ({ page, demo }) => {
  const retour = () => page.getByRole('link', { name: 'Retour', exact: true }).click();
  const garder = (nbParts: number) =>
    demo.putSaver(ODILE, { plans: [pee('501', [{ idFonds: '109', nbParts }], { idDispositif: '8801' })] });
  const revenir = async () => {
    await retour();
    await retour();
    await page.getByRole('button', { name: 'Retirer cet argent' }).click();
    await goOn(page);
  };
  await garder(5000);
  await logInTo(page, '/rachat', ODILE);
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: /Régulièrement/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: "Jusqu'à un total" }).check();
  await garder(4000);
  await revenir();
  await expect(page.getByRole('textbox')).toHaveValue('4 000,00'.replace(' ', '\u202f'));
  await page.getByRole('radio', { name: "Jusqu'à une date" }).check();
  await page.getByLabel('Dernier mois').selectOption({ index: 15 });
  await garder(2000);
  await revenir();
  await expect(page.getByLabel('Dernier mois')).toHaveValue('');
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
});

it('every year, where that is possible, from a month that the saver chooses', async ({ page, demo }) => {
  const plans = [pee('501', [{ idFonds: '109', nbParts: 9000 }], { idDispositif: '8801' })];
  const [ailleurs] = (await saverOf(page, LEO)).rachatsProgrammes;
  // It goes on for a year.
  const mensuel = {
    ...ailleurs,
    idEnt: '501',
    montantRestant: 1200,
    nombreOccurrencesDemande: 15,
    dateProchaineExecution: minuit(prochainDuMois(15)),
  };
  await demo.putSaver(ODILE, { plans, rachatsProgrammes: [mensuel] });
  await logInTo(page, '/rachat', ODILE);
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: /Régulièrement/ }).check();
  await page.getByRole('radio', { name: 'Chaque année' }).check();
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  const debut = page.getByLabel('Premier mois');
  // Nobody works on the 15th of that month.
  await debut.selectOption(await debut.locator('option').filter({ hasText: 'août' }).innerText());
  const premier = await debut.inputValue();
  // Until then the old one alone is paid: it is not to be stopped earlier.
  const mois = new Date(premier).toLocaleDateString('fr', { month: 'long', year: 'numeric' });
  await expect(page.getByText(new RegExp(`arrêtez l'ancien avant le \\d+ ${mois}`))).toBeVisible();
  await goOn(page);
  // It has stopped by now: the new one has these savings for itself.
  await demo.putSaver(ODILE, { rachatsProgrammes: [] });
  await page.reload();
  await page.getByRole('radio', { name: "Jusqu'à une date" }).check();
  await page.getByLabel('Dernier mois').selectOption({ index: 2 });
  await goOn(page);
  await page.getByRole('textbox').fill('2000');
  await expect.poll(() => read(page)).toMatch(/3 ans.*6 000,00 €.*3 000,00 €/);
  await goOn(page);
  await reloadAndStay(page);
  await expect.poll(() => read(page)).toMatch(/2 000,00 € Demandé chaque année.*3 ans.*6 000,00 €/);
  await expect(page.getByText(`chaque année, à partir du ${enLettres(joursOuvresApres(premier, 1))}`)).toBeVisible();
  await expect(page.getByText('arrive en général une à deux semaines après')).toBeVisible();
  // Less is held by now: it is said before anything can be signed.
  await demo.putSaver(ODILE, { plans: [pee('501', [{ idFonds: '109', nbParts: 2000 }], { idDispositif: '8801' })] });
  await page.reload();
  await expect(page.getByText("Ce que vous aviez choisi n'est plus disponible")).toBeVisible();
  await expect(page.getByRole('button', { name: 'Envoyer', exact: true })).toBeDisabled();
  await demo.putSaver(ODILE, { plans });
  await page.reload();
  await send(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  const [demande] = await sent(demo, /rachatsProgrammes\/programmes$/);
  const moisExecution = Number(premier.slice(5, 7));
  expect(demande).toMatchObject({ frequence: 'Annuelle', montant: 2000, nombreOccurrences: 3, moisExecution });
  const { rachatsProgrammes } = await saverOf(page, ODILE);
  expect(Number(rachatsProgrammes.at(-1).dateProchaineExecution.slice(5, 7))).toBe(moisExecution);
});

it('a regular withdrawal of which one amount is possible names that one, and what would allow more; it begins on the day that was recorded', async ({
  page,
  demo,
}) => {
  await demo.putSaver(ODILE, DOUZE_FOIS);
  await logInTo(page, '/rachat', ODILE);
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: /Régulièrement/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: "Jusqu'à un total" }).check();
  await page.getByRole('textbox').fill('1800');
  await goOn(page);
  await expect(page.getByText('Seul montant possible : 150,00 €')).toBeVisible();
  await expect(page.getByLabel('Choisir avec le curseur')).toHaveCount(0);
  await page.getByRole('textbox').fill('300');
  await page.getByRole('button', { name: 'Retirer 3 600,00 € en tout' }).click();
  await expect(page.getByText('Entre 150,00 € et 300,00 €')).toBeVisible();
  await expect(page.getByLabel('Choisir avec le curseur')).toBeVisible();

  await goOn(page);
  await send(page);
  // The signed day has passed meanwhile.
  const programme = { id: 'RP-1', idEnt: '501', dateProchaineExecution: '2031-02-17T00:00:00Z' };
  await demo.fault({ path: 'rachatsProgrammes/programmes$', method: 'POST', status: 200, body: programme });
  await confirmByCode(page, demo);
  await expect(page.getByText('Le premier retrait est demandé le 17 février 2031')).toBeVisible();
});

it('all of it, month by month, goes on until nothing is left', async ({ page, demo }) => {
  await logInTo(page, '/rachat', ODILE);
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: /Régulièrement/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: "Jusqu'à un total" }).check();
  await page.getByRole('button', { name: 'Continuer' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Continuer' }).click();
  await expect(page).toHaveURL(/montant-percu$/);
  const chacun = page.getByRole('textbox');
  await chacun.fill('');
  await expect(page.getByText('Indiquez un montant.')).toBeVisible();
  await chacun.fill('150');
  await goOn(page);
  // More is held by now: all is still all.
  const plans = [pee('501', [{ idFonds: '109', nbParts: 9000 }], { idDispositif: '8801' })];
  // The address to which the confirmation goes waits for its code.
  const enAttente = { statutEmail: 'A_INTEG' as const, idPcoEmail: 'P-1' };
  await demo.putSaver(ODILE, { plans, individu: { individuProfilDto: enAttente } });
  await page.reload();
  await expect
    .poll(() => read(page))
    .toMatch(
      /Pris dans PEE.*Il restera, aux prix d'aujourd'hui 0,00 €.*jusqu'à ce qu'il ne reste rien\. Le dernier prend ce qui reste\./,
    );
  await expect(page.getByText("saisissez d'abord le code")).toBeVisible();
  await expect(page.getByText('La confirmation sera envoyée')).toHaveCount(0);
  await page.getByRole('button', { name: 'Saisir le code' }).click();
  await expect(page.getByRole('dialog').getByRole('heading')).toHaveText('Confirmez votre adresse');
  await page.getByRole('dialog').getByRole('button', { name: 'Fermer' }).click();
  await send(page);
  await demo.putSaver(ODILE, { plans: [pee('501', [{ idFonds: '109', nbParts: 8000 }], { idDispositif: '8801' })] });
  await confirmByCode(page, demo);
  await expect(page.getByRole('alert')).toContainText(/a changé depuis.*8\s000,00\s€ au lieu de 9\s000,00\s€/);
  await send(page);
  await demo.fault({ path: 'rachatsProgrammes/programmes$', method: 'POST', cut: 'after' });
  await confirmByCode(page, demo);
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Votre demande est enregistrée');
  const { rachatsProgrammes } = await saverOf(page, ODILE);
  expect(rachatsProgrammes).toHaveLength(1);
  expect(rachatsProgrammes[0].nombreOccurrencesDemande).toBeUndefined();
  // No e-mail is promised to an address that nobody has confirmed.
  const promesse = page.getByText('Une confirmation arrive par e-mail');
  await expect(promesse).toHaveCount(0);
  await demo.putSaver(ODILE, { individu: { individuProfilDto: { statutEmail: 'INTEG', idPcoEmail: undefined } } });
  await page.reload();
  await expect(promesse).toBeVisible();
  await page.getByRole('link', { name: 'Suivre ma demande' }).click();
  await expect(page).toHaveURL(/profil\/operations/);
  // Never back into an order that is over.
  await page.getByRole('button', { name: 'Retour' }).click();
  await expect(page).toHaveURL(/dashboard$/);
});

for (const [aujourdhui, fin] of [
  ['2024-01-10', 'décembre 2024 (12 mois)'],
  ['2024-01-20', 'janvier 2025 (12 mois)'],
]) {
  test(`on ${aujourdhui}, a year of months ends at the earliest in ${fin}`, async ({ page, demo }) => {
    await demo.putSaver(ODILE, DOUZE_FOIS);
    await page.clock.setFixedTime(new Date(`${aujourdhui}T10:00:00`));
    // The back end lives on another day, and says nothing of its next date.
    await page.route(/positionEligibles$/, async (route) => {
      const response = await route.fetch();
      const positions: object[] = await response.json();
      await route.fulfill({ response, json: positions.map((un) => ({ ...un, dateProchainRachat: undefined })) });
    });
    await logInTo(page, '/rachat', ODILE);
    await page.getByRole('button', { name: 'Retirer cet argent' }).click();
    await page.getByRole('radio', { name: /Régulièrement/ }).check();
    await goOn(page);
    await page.getByRole('radio', { name: "Jusqu'à une date" }).check();
    await expect(page.getByLabel('Dernier mois').getByRole('option').nth(1)).toHaveText(fin);
  });
}

test('the account is changed on the way, with its own proof; held money says what it waits for', async ({
  page,
  demo,
}) => {
  await demo.putSaver(CAMILLE, {
    plans: UN_FONDS,
    individu: { ibanDto: [], estSoumisOfac: true },
    emplois: [{ idEntreprise: '501', libelleEntreprise: 'Ateliers du Lac', statut: 'SORTI' }],
  });
  await logInTo(page, '/rachat');
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await goOn(page);
  await expect(page).toHaveURL(/coordonnees$/);
  await expectReadable(page);
  await page.getByRole('button', { name: 'Ajouter un compte' }).click();
  await page.getByLabel('IBAN').fill('FR7630006000011234567890189');
  await page.getByLabel('BIC').fill('AGRIFRPP');
  await page.getByRole('dialog').getByRole('button', { name: 'Continuer' }).click();
  await page.getByRole('radio', { name: 'Seulement à recevoir mon argent' }).check();
  await page.getByRole('dialog').getByRole('button', { name: 'Continuer' }).click();
  await confirmByCode(page, demo);
  await expect(page.getByText('7890 189')).toBeVisible();
  await expect(page.getByText('Ce compte est enregistré')).toBeVisible();
  // Its documents can wait: who left for them would lose the order.
  const papiers = page.getByRole('button', { name: 'Envoyer un justificatif' });
  await expect(page.getByText("Continuez d'abord : vous les enverrez à la fin.")).toBeVisible();
  await expect(papiers).toHaveCount(0);
  await goOn(page);
  await expect(page.getByText('Sur votre compte FR76 •••• 0189', { exact: true })).toBeVisible();
  const attente = page.getByText("Quand nous aurons reçu et vérifié votre pièce d'identité");
  await expect(attente).toBeVisible();
  await send(page);
  await confirmByCode(page, demo);
  await expect(attente).toBeVisible();
  await expect(page).toHaveURL(/synthese$/);
  // There was none before: no former one is named.
  await expect(page.getByText("Nous devons d'abord vérifier ce compte")).toBeVisible();
  await expect(page.getByText('compte enregistré ici avant')).toHaveCount(0);
  await expect(papiers).toBeVisible();
  await expectReadable(page);
  // Once it was read as it is recorded.
  await page.waitForLoadState('networkidle');
  await expect(page.getByText('Nous ne pouvons pas encore lire')).toHaveCount(0);
  await page.getByRole('link', { name: "Envoyer ma pièce d'identité" }).click();
  await expect(page.getByRole('heading', { name: 'Votre naissance' })).toBeVisible();
});

test('money for a first account that is not checked waits for that, and no day is told', async ({ page, demo }) => {
  const avant = { ibanDto: [] };
  await demo.putSaver(CAMILLE, {
    plans: UN_FONDS,
    individu: { ibanDto: [COMPTE] },
    demandes: [{ id: 'C', statut: 'ATT_PJ', activites: [{ ibanVirement: {} }], avant }],
  });
  await logInTo(page, '/rachat');
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await goOn(page);
  // Nobody knows yet whether there was one before.
  await expect(page.getByText('Date connue quand votre compte sera vérifié')).toBeVisible();
  await send(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  const arrivee = page.getByRole('listitem').filter({ hasText: 'Date connue quand votre compte sera vérifié' });
  await expect(arrivee).toContainText('998,11');
  await expectReadable(page);

  await demo.jour({ jours: 20 });
  await logIn(page);
  await page.getByRole('button', { name: /^Retrait .*Il manque les justificatifs de votre nouveau compte/ }).click();
  const details = page.getByRole('dialog');
  await expect(details.getByText('Il manque les justificatifs de votre nouveau compte')).toBeVisible();
  await expect(details.getByText('Paiement envoyé')).toHaveCount(0);
  await expectReadable(page);
  await details.getByRole('link', { name: 'Envoyer mes justificatifs' }).click();
  await expect(page).toHaveURL(/coordonnees-bancaires$/);
});

it('an advisor, who can give no account, is led to none', async ({ page, demo }) => {
  await demo.putSaver(CAMILLE, { plans: UN_FONDS, operations: [], individu: { ibanDto: [COMPTE] } });
  await logInFor(page, CAMILLE);
  await page.goto('/#/rachat');
  await openRecap(page);
  await expect(page.getByRole('link', { name: 'Modifier le montant' })).toBeVisible();
  await expect(page.getByRole('link', { name: 'Changer de compte' })).toHaveCount(0);
});

it('an account is not offered to be changed while it is checked, but once it was refused', async ({ page, demo }) => {
  const demander = (statut: 'A_TRAITER' | 'ATT_PJ') =>
    demo.putSaver(CAMILLE, { demandes: [{ id: 'C', statut, activites: [{ ibanVirement: {} }] }] });
  await demo.putSaver(CAMILLE, { plans: UN_FONDS, operations: [], individu: { ibanDto: [COMPTE] } });
  await demander('A_TRAITER');
  await logInTo(page, '/rachat');
  await openRecap(page);
  const changer = page.getByRole('link', { name: 'Changer de compte' });
  await expect(page.getByText("Ce compte n'est pas encore vérifié")).toBeVisible();
  await expect(changer).toHaveCount(0);
  await demander('ATT_PJ');
  await page.reload();
  await expect(changer).toBeVisible();
});

it('who buys a home can still be paid at the notary while the account is checked', async ({ page, demo }) => {
  await start(page, demo, DEUX_DATES);
  await demo.putSaver(CAMILLE, { demandes: [{ id: 'C', statut: 'A_TRAITER', activites: [{ ibanVirement: {} }] }] });
  await page.reload();
  await openCase(page, /achète mon logement/, /^Achat de la résidence/);
  await goOn(page);
  await page.getByRole('button', { name: 'Les envoyer plus tard' }).click();
  await page.getByRole('radio', { name: /^Tout/ }).check();
  while (!page.url().endsWith('recap')) await goOn(page);
  await page.getByRole('link', { name: "Recevoir l'argent ailleurs" }).click();
  await expect(page.getByRole('radio', { name: /notaire/ })).toBeVisible();
});

it('funds that are closed to withdrawals: told beneath what is available, and no event is offered', async ({
  page,
  demo,
}) => {
  const avoirs = [avoir('101', 500), avoir('104', 700), avoir('104', 2000, dansAnnees(3))];
  const plan = pee('501', avoirs, { idDispositif: '9101', fondsSansRetrait: ['104'] });
  await start(page, demo, [plan]);
  await expect(page.getByText('aucun événement ne peut le débloquer')).toBeVisible();
  await expect(page.getByRole('button', { name: /achète mon logement/ })).toHaveCount(0);
  const ferme = 'dont 700,00 € fermés aux retraits';
  for (const [adresse, lignes] of [
    ['dashboard', 2],
    ['dashboard/echeances', 1],
    [`dispositif/${plan.codeDispositifMetier}`, 1],
  ] as const) {
    await page.goto(`/#/${adresse}`);
    await expect.poll(async () => (await read(page)).split(ferme).length - 1, adresse).toBe(lignes);
  }
  await page.goto('/#/dashboard/echeances');
  await page.getByRole('button', { name: /^Maintenant/ }).click();
  await expect.poll(() => read(page.getByRole('dialog'))).toContain(ferme);
});

it('a contract that no event frees online says so, and whom to call', async ({ page, demo }) => {
  const [plan] = SAVERS[BERNARD].plans;
  const art82 = { idDispositif: 'ART82', idContratPER: 'ART82', numeroContratPER: 'A-82', typeDispositif: 'ART 82' };
  await demo.putSaver(BERNARD, { plans: [plan, { ...plan, ...art82 } as Plan] });
  await logInTo(page, '/rachat', BERNARD);
  await expect(page.getByRole('button', { name: /Un événement de la vie/ })).toHaveCount(1);
  // By ear, its button is not that of another contract.
  await expect(page.getByRole('button', { name: /la vie\s: Votre contrat Fonderie Morel \(CR-7001\)/ })).toBeVisible();
  await expect
    .poll(() => read(page))
    .toMatch(/\(A-82\) sont bloqués\. Aucun événement ne débloque ce contrat en ligne/);
});

it('an advisor reads first that only the saver asks to release a retirement contract', async ({ page }) => {
  await logInFor(page, BERNARD);
  await page.goto('/#/rachat');
  const reserve = page.getByText("seul l'épargnant peut l'envoyer");
  await expect(page.getByRole('button', { name: /Un événement de la vie/ })).toBeVisible();
  await expect(reserve).toHaveCount(0);
  await openCase(page, /Un événement de la vie/, /^Invalidité/);
  await expect(reserve).toBeVisible();
});

test('a retirement contract is released by a request with papers, sent once', async ({ page, demo }) => {
  await logInTo(page, '/rachat', BERNARD);
  await openCase(page, /Un événement de la vie/, /^Invalidité/);
  await expect(page).toHaveURL(/article83\/documents-requis$/);
  await expectReadable(page);
  await page.getByRole('button', { name: 'Continuer' }).click();
  for (const papier of await page.locator('input[type=file]').all()) await papier.setInputFiles(PDF);
  await expectReadable(page);
  await page.getByRole('button', { name: 'Envoyer ma demande' }).dblclick();
  await expect(page).toHaveURL(/demande-enregistree$/);
  await expectReadable(page);
  const demandes = await sent(demo, /per\/7001\/A-551\/rachat$/);
  expect(demandes).toMatchObject([{ canal: 'INTERNET', dateMotif: JOUR_ENVOYE, idLotUpload: expect.any(String) }]);

  // There is no other contract to turn into an annuity.
  await page.goto('/#/demande-rente');
  await expect(page.getByText('Vous avez déjà demandé un retrait anticipé pour ce contrat')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  await expectReadable(page);
});

for (const [argent, login, suite, evenement, cas] of [
  ['savings', CAMILLE, 'Ajouter un document', /me marie/],
  ['a retirement contract', BERNARD, 'Continuer', /Un événement de la vie/, /^Invalidité/],
] as const) {
  it(`who leaves the papers for ${argent} to sign them, and logs in again, reads that nothing was asked for`, async ({
    page,
    demo,
  }) => {
    const avis = page.getByText("Votre demande n'est pas partie");
    await logInTo(page, '/rachat', login);
    await openCase(page, evenement, cas);
    if (!cas) await goOn(page);
    await expect(page.getByText('Finissez votre demande')).toBeVisible();
    await reloadAndStay(page);
    await expect(avis).toHaveCount(0);
    await demo.fault({ path: '/api/individu$', status: 401, once: true });
    await page.reload();
    await page.getByText('Connexion fermée pour protéger votre compte').waitFor();
    await logInAs(page, demo, login);
    await expect(avis).toBeVisible();
    await expect(page).toHaveURL(/#\/rachat$/);
    await reloadAndStay(page);
    await expect(avis).toHaveCount(0);
  });

  it(`the form that releases ${argent} is the strong button, until it was opened`, async ({ page }) => {
    const fort = page.locator('.bouton--fort');
    await logInTo(page, '/rachat', login);
    await openCase(page, evenement, cas);
    if (!cas) await goOn(page);
    await expect(fort).toHaveText('Télécharger le document à signer');
    await fort.click();
    await expect(fort).toHaveText(suite);
    await reloadAndStay(page);
    await expect(fort).toHaveText(suite);
  });
}

it('of the papers of a retirement contract some come with the request, and the others later', async ({ page }) => {
  await logInTo(page, '/rachat', BERNARD);
  await openCase(page, /Un événement de la vie/, /^Surendettement/);
  await page.getByRole('button', { name: 'Continuer' }).click();
  const papiers = page.locator('input[type=file]');
  await expect(papiers).toHaveCount(3);
  await papiers.first().setInputFiles(PDF);
  await page.getByRole('button', { name: 'Envoyer ma demande' }).click();
  await expect(page).toHaveURL(/demande-enregistree$/);
  await expect(page.getByText('Il nous manque des documents')).toBeVisible();
  await page.getByRole('link', { name: 'Envoyer mes documents' }).click();
  await expect(papiers).toHaveCount(2);
});

it('papers that have no text yet are supporting documents on each page that names them', async ({ page, demo }) => {
  await page.route(/\/api\/(juridique|demande)/, async (route) => {
    const response = await route.fetch();
    const body = JSON.stringify(await response.json());
    await route.fulfill({ response, json: JSON.parse(body.replaceAll('"NOTIFICATION_INVALIDITE"', '"NEUF"')) });
  });
  const expectNomme = async () => {
    await expect(page.getByRole('main')).toContainText('Un justificatif');
    await expect(page.getByRole('main')).not.toContainText('NEUF');
  };
  await start(page, demo, [perCol('501', [avoir('101', 500, dansAnnees(9))], { idDispositif: '9102' })]);
  await openCase(page, /Un autre événement/, /^Invalidité/);
  await expect(page).toHaveURL(/avoirs-eligibles$/);
  await expectNomme();
  await goOn(page);
  await page.getByRole('button', { name: 'Envoyer plutôt mes justificatifs' }).click();
  await expectNomme();

  await logOut(page);
  await logInTo(page, '/rachat', BERNARD);
  await openCase(page, /Un événement de la vie/, /^Invalidité/);
  await expect(page).toHaveURL(/article83\/documents-requis$/);
  await expectNomme();
  await page.getByRole('button', { name: 'Continuer' }).click();
  await page.getByRole('button', { name: 'Envoyer sans document' }).click();
  await expect(page).toHaveURL(/demande-enregistree$/);
  await expectNomme();
});

it('a request about a contract whose answer is lost is looked for, and told before the next one', async ({
  page,
  demo,
}) => {
  await logInTo(page, '/rachat', BERNARD);
  const openPapiers = async (cas: RegExp) => {
    await openCase(page, /Un événement de la vie/, cas);
    await page.getByRole('button', { name: 'Continuer' }).click();
  };
  await openPapiers(/^Surendettement/);
  await page.getByRole('button', { name: 'Envoyer sans document' }).click();
  await expect(page).toHaveURL(/demande-enregistree$/);
  await expect(page.getByText('DS-1000')).toBeVisible();
  await expect(page.getByRole('link', { name: 'Suivre ma demande' })).toHaveAttribute('href', /#\/operations$/);
  await expectReadable(page);
  await page.getByRole('link', { name: 'Envoyer mes documents' }).click();
  await expect(page.locator('input[type=file]')).toHaveCount(3);
  const formulaire = page.getByRole('link', { name: 'Ouvrir le formulaire' });
  await expect(formulaire).toHaveAttribute('href', /deblocage_anticipe_pdf/);

  await page.goto('/#/rachat');
  await openPapiers(/^Invalidité/);
  await demo.fault({ path: '/rachat$', method: 'POST', cut: 'before' });
  await page.getByRole('button', { name: 'Envoyer sans document' }).click();
  await expect(page.getByText('Nous ne la voyons pas')).toBeVisible();
  await demo.repair();
  // Only the saver gives it up.
  await page.goto('/#/rachat');
  await page.getByRole('button', { name: 'Faire une autre demande' }).click();
  await openPapiers(/^Invalidité/);
  await demo.fault({ path: '/rachat$', method: 'POST', cut: 'after' });
  await page.getByRole('button', { name: 'Envoyer sans document' }).click();
  await expect(page.getByText('DS-1001')).toBeVisible();
  await reloadAndStay(page);
  await expect(page.getByText('DS-1001')).toBeVisible();
  await expect(page.getByRole('listitem').filter({ hasText: 'Contrat' })).toContainText(/Fonderie Morel, CR-\d/);
  expect((await saverOf(page, BERNARD)).demandes).toHaveLength(2);

  await page.goto('/#/rachat');
  // For whatever event: what it leaves in the contract may be asked for all the same.
  await openCase(page, /Un événement de la vie/, /^Décès/);
  await expect(page.getByText('Vous avez déjà demandé un retrait anticipé pour ce contrat')).toBeVisible();
  await expect(page.getByText(/Votre contrat Fonderie Morel \(CR-/)).toBeVisible();
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeEnabled();
  await expectReadable(page);

  // A request does not tell its contract. The page before has told of the annuity.
  const { plans, demandes = [] } = (await saverOf(page, BERNARD)) as Saver;
  const autre = { ...plans[0], idDispositif: 'B', idContratPER: '7999', codeDispositifMetier: 'B' };
  const rente = { id: 'R', type: 'GED_PER_RENTE', statut: 'EN_COURS' as const, activites: [{}] };
  await demo.putSaver(BERNARD, { plans: [...plans, autre], demandes: [...demandes, rente] });
  await page.reload();
  await expect(page.locator('app-sortie-demandee')).toContainText(
    'un retrait anticipé pour un contrat. Ne continuez que pour un autre contrat',
  );
});

it('an event that frees nothing says so at once', async ({ page, demo }) => {
  // Fewer events free money that is kept for retirement; what is available needs none.
  const avoirs = [avoir('101', 500, dansAnnees(9)), avoir('102', 100)];
  const contrat = contratRetraite('502', [avoir('101', 500)], { idDispositif: '9103' });
  await start(page, demo, [perCol('501', avoirs, { idDispositif: '9102' }), contrat]);
  await demo.fault({ path: 'positions/TOTAL', status: 500, once: true });
  await openCase(page, /me marie/);
  // A contract has events of its own.
  await expect(page.getByLabel('Épargne de quelle entreprise ?')).toHaveCount(0);
  await expect(page.getByText("Rien n'a été retiré")).toBeVisible();
  await page.getByRole('button', { name: /^Voir ce qu/ }).click();
  await expect(page.getByRole('alert')).toContainText('ne débloque rien');
  await expect(page.getByText("Rien n'a été retiré")).toHaveCount(0);
  await expect(page).toHaveURL(/#\/rachat$/);
  // That is said of this event alone.
  await page.getByRole('button', { name: /Un autre événement/ }).click();
  await expect(page.getByRole('alert')).toHaveCount(0);
  await expectReadable(page);
});

it('an event that frees nothing with one employer says so of that one, until something else is chosen', async ({
  page,
  demo,
}) => {
  await start(page, demo, UN_BLOQUE);
  await page.getByRole('button', { name: /me marie/ }).click();
  const entreprise = page.getByLabel('Épargne de quelle entreprise');
  const vide = page.getByText('ne débloque rien de plus dans cette entreprise');
  for (const changer of [() => page.getByLabel(/^Date d/).fill(jour(-29)), () => entreprise.selectOption('Toutes')]) {
    await entreprise.selectOption('Fonderie Morel');
    await page.getByLabel(/^Date d/).fill(JOUR);
    await page.getByRole('button', { name: /^Voir ce qu/ }).click();
    await expect(vide).toBeVisible();
    await changer();
    await expect(vide).toHaveCount(0);
  }
  await goOn(page, /^Voir ce qu/);
});

it('who leaves an employer where nothing is locked reads that this money is available already', async ({
  page,
  demo,
}) => {
  await start(page, demo, UN_BLOQUE);
  const forts = page.locator('main .bouton--fort');
  await expect(forts).toHaveText('Retirer cet argent');
  await page.getByRole('button', { name: /contrat de travail est terminé/ }).click();
  await expect(forts).toHaveText('Voir ce que je peux retirer');
  await expectSaid(page, "Choisissez l'entreprise que vous avez quittée.");
  await page.getByLabel('Épargne de quelle entreprise').selectOption('Fonderie Morel');
  await page.getByLabel("Date de l'événement").fill(jour());
  await page.getByRole('button', { name: /^Voir ce qu/ }).click();
  await expect(page.getByRole('alert')).toHaveText(/rien de plus\s: 700,00\s€ sont déjà disponibles sans lui/);
  await expect(forts).toHaveText(['Retirer cet argent', 'Voir ce que je peux retirer']);
});

it('who leaves an employer names it also where nobody knows whose savings change funds', async ({ page, demo }) => {
  await start(page, demo, [
    pee('501', [avoir('101', 500, dansAnnees(2))], { idDispositif: '9101' }),
    pee('502', [], { idDispositif: '9103' }),
  ]);
  const quitter = () => page.getByRole('button', { name: /contrat de travail est terminé/ }).click();
  const entreprise = page.getByLabel('Épargne de quelle entreprise');
  await quitter();
  await expect(entreprise).toHaveCount(0);
  await demo.fault({ path: '/individu/operations\\?', status: 500 });
  await page.reload();
  await quitter();
  await expect(entreprise.locator('option')).toHaveText(['', 'Ateliers du Lac', 'Fonderie Morel']);
});

it('all is asked for without its papers, and the answer is lost: they are still missing, and the orders are named', async ({
  page,
  demo,
}) => {
  await start(page, demo, DEUX_DATES);
  await openCase(page, /me marie/);
  await goOn(page);
  await page.getByRole('button', { name: 'Les envoyer plus tard' }).click();
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await goOn(page);
  await send(page);
  await demo.fault({ path: 'individu/rachats$', cut: 'after' });
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  // What is recorded is told also where nothing else could be asked for.
  await demo.fault({ path: 'api/(juridique|individu/(rachats/positions|dispositifs))', status: 500 });
  await reloadAndStay(page);
  await expect(page.getByText('Il manque vos justificatifs')).toBeVisible();
  await expect(page.getByText(/débloqués par cet événement\s: Mariage/)).toBeVisible();
  await expectReadable(page);
  await demo.repair();
  const alerte = { code: 'INFO', codeMaquetteAlerte: 'LIBRE', categorie: 'RACHAT_ACCUEIL_ALERTE' };
  await demo.putSaver(CAMILLE, { alertes: [{ ...alerte, title: 'Retards', body: '<div></div>' }] });
  await page.goto('/#/rachat');
  await expect.poll(() => read(page)).toMatch(/Retards.*Vous avez déjà demandé toute votre épargne.*En cours/);
  await expect(page.getByRole('listitem')).toHaveCount(2);
  await expect(page.getByRole('listitem').filter({ hasText: 'Attend vos justificatifs' })).toHaveCount(1);
  await expect(page.getByText("Vous n'avez pas d'épargne à retirer")).toHaveCount(0);
  await expectReadable(page);
  // A switch finds nothing to move, and names the same orders.
  await page.goto('/#/arbitrage');
  await expect.poll(() => read(page)).toMatch(/Rien ne peut être déplacé aujourd'hui.*En cours.*Retrait.*Retrait/);
  await expectReadable(page);

  // What is taken back there can be taken out again.
  await page.goto('/#/rachat');
  await page.getByRole('button', { name: 'Retrait' }).filter({ hasNotText: 'justificatifs' }).click();
  await page.getByRole('button', { name: 'Annuler cette opération' }).click();
  await expect(page.getByRole('dialog')).toContainText('Vos autres retraits continuent.');
  await page.getByRole('button', { name: "Oui, annuler l'opération" }).click();
  await expect(page.getByRole('button', { name: 'Retirer cet argent' })).toBeVisible();
  await expect(page.getByRole('listitem').filter({ hasText: 'Attend vos justificatifs' })).toHaveCount(1);
});

it('all is taken back, and what is available does not answer: nothing is said of it until it does', async ({
  page,
  demo,
}) => {
  await start(page, demo);
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await goOn(page);
  await send(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await page.goto('/#/rachat');
  await page.getByRole('listitem').getByRole('button', { name: 'Retrait' }).click();
  await page.getByRole('button', { name: 'Annuler cette opération' }).click();
  await demo.fault({ path: 'positions/DISPO', status: 500 });
  await page.getByRole('button', { name: "Oui, annuler l'opération" }).click();
  await expect(page.getByText("C'est annulé")).toBeVisible();
  await expect(page.getByText("Cette page n'a pas pu s'afficher.")).toBeVisible();
  await demo.repair();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect.poll(() => read(page)).toContain('1 000,00 €');
});

it('an event counts once: who cancels a part of what it frees reads that it stays locked', async ({ page, demo }) => {
  const avoirs = [avoir('103', 500, dansAnnees(3)), avoir('104', 2000, dansAnnees(3))];
  await start(page, demo, [pee('501', avoirs, { idDispositif: '9101' })]);
  await openCase(page, /me marie/);
  await goOn(page);
  await page.getByRole('button', { name: 'Les envoyer plus tard' }).click();
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await page.getByText('Voir les fonds, ou attendre un prix').click();
  await page.getByRole('button', { name: /^Attendre un prix\s: Actions Monde$/ }).click();
  await page.getByRole('dialog').getByRole('textbox').fill('999');
  await page.getByRole('dialog').getByRole('button', { name: 'Enregistrer' }).click();
  await goOn(page);
  await expect(page.getByText("Vous ne pourrez retirer qu'une fois pour cet événement")).toBeVisible();
  await expectReadable(page);
  await send(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect(page.getByText('En général, une à deux semaines après vos justificatifs')).toBeVisible();

  const utilise = "Cet événement ne sert qu'une fois, et votre autre retrait l'utilise\u00a0: cet argent reste bloqué.";
  const { operations, demandes } = await saverOf(page);
  await page.goto(`/#/upload?reference=${demandes[0].id}`);
  await page.getByRole('button', { name: 'Annuler ma demande' }).click();
  await expect(page.getByRole('dialog')).toContainText(utilise);
  await page.getByRole('dialog').getByRole('button', { name: 'Retour' }).click();
  await page.goto(`/#/operations?opeIndId=${operations[0].idOpeInd}`);
  await page.getByRole('button', { name: 'Annuler cette opération' }).click();
  await expect(page.getByRole('dialog')).toContainText(utilise);
  await page.getByRole('button', { name: "Oui, annuler l'opération" }).click();
  await expect(page.getByText(/C'est annulé.*cet argent reste bloqué/)).toBeVisible();
  await page.goto('/#/rachat');
  await openCase(page, /me marie/);
  await expect(page.getByRole('alert')).toContainText('ne débloque rien');
});

it('an event serves once: who is paying in reads to call before it is used, and only then', async ({ page, demo }) => {
  const saver = { ...SAVERS[CAMILLE], plans: structuredClone(DEUX_DATES), operations: [] };
  for (const [montant, typeReglement] of [
    [200, 'PRELEV'],
    [300, 'CHQIN'],
  ] as const) {
    const instructions = [{ idDispositif: '9101', idFonds: '104', valeur: montant }];
    enregistrerVersement(saver, { montant, idEnt: '501', typeReglement, instructions }, false);
  }
  await demo.putSaver(CAMILLE, { ...saver, individu: { ibanDto: [COMPTE] } });
  await logInTo(page, '/rachat');
  await openCase(page, /marie/);
  const enMouvement = page.locator('app-en-mouvement');
  const appel = enMouvement.getByText('Attendre permet peut-être de retirer aussi cet argent');
  await expect(appel).toHaveCount(1);
  await expect
    .poll(() => read(enMouvement))
    .toMatch(
      /^[\d,]+ € seront placés une fois votre paiement reçu\. ?[\d,]+ € sont en cours de placement jusqu'au [^.]+\. ?Cet .* appelez-nous .* au plus tard le \d/,
    );
  await expect(enMouvement.getByRole('link')).toHaveAttribute('href', /^tel:/);
  await expectReadable(page);
  await goOn(page);
  await page.getByRole('button', { name: 'Les envoyer plus tard' }).click();
  for (const [bloque, lignes] of [
    ['0', 0],
    ['100', 1],
  ] as const) {
    await page.goto('/#/rachat/saisie');
    await page.getByRole('radio', { name: 'Une partie' }).check();
    await page.getByRole('textbox', { name: /Monétaire/ }).fill('500');
    await page.getByRole('textbox').last().fill(bloque);
    await goOn(page);
    await expect(page.getByText('Vous recevez')).toBeVisible();
    await expect(appel).toHaveCount(lignes);
  }
});

it('an event is not spent for money that is available anyway, and the way to that money is there', async ({
  page,
  demo,
}) => {
  const avoirs = [
    avoir('101', 1500),
    avoir('103', 900, dansAnnees(3)),
    avoir('104', 100),
    avoir('104', 2000, dansAnnees(3)),
  ];
  await start(page, demo, [pee('501', avoirs, { idDispositif: '9101' })]);
  await openCase(page, /me marie/);
  await expect.poll(() => read(page)).toContain('Sans lui, 1 600,00 € sont déjà disponibles.');
  await goOn(page);
  await page.getByRole('button', { name: 'Les envoyer plus tard' }).click();
  await page.getByRole('radio', { name: 'Une partie' }).check();
  const sansBesoin = (montant: string) => `ne sert qu'une fois, et vous n'en avez pas besoin pour ${montant} €.`;

  // All three ways: a fund that holds both kinds, one that is locked, and only what the event frees.
  const [mixte, bloque] = [/Actions Monde/, /Solidaire/].map((name) => page.getByRole('textbox', { name }));
  await mixte.fill('1200');
  await expect.poll(() => read(page)).toContain(sansBesoin('1 200,00'));
  await mixte.fill('');
  await bloque.fill('900');
  await expect.poll(() => read(page)).toContain(sansBesoin('900,00'));
  await expectReadable(page);
  const seulement = page.getByRole('checkbox', { name: /^Retirer seulement ce que cet événement débloque/ });
  // It fills in all of that, until it is unticked.
  await bloque.fill('');
  await seulement.check();
  await expect(mixte).toHaveValue(/^2\s000,00$/);
  await expect(bloque).toHaveValue('900,00');
  await seulement.uncheck();
  await expect(mixte).toHaveValue('');
  await expect(bloque).toHaveValue('');
  // So it does for who had typed available money alone, which then comes back.
  const disponible = page.getByRole('textbox', { name: /Monétaire/ });
  await disponible.fill('50');
  await seulement.check();
  await expect(mixte).toHaveValue(/^2\s000,00$/);
  // Also for who has looked at the page before.
  await page.getByRole('link', { name: 'Retour', exact: true }).click();
  await page.getByRole('button', { name: 'Les envoyer plus tard' }).click();
  await seulement.uncheck();
  await expect(mixte).toHaveValue('');
  await expect(disponible).toHaveValue('50,00');
  await bloque.fill('900');
  // What it takes off comes back with it, but for what was typed meanwhile.
  await disponible.fill('50');
  await mixte.fill('2100');
  await seulement.check();
  await expect(disponible).toHaveCount(0);
  await expect(mixte).toHaveValue(/^2\s000,00$/);
  await bloque.fill('800');
  await seulement.uncheck();
  await expect(disponible).toHaveValue('50,00');
  await expect(mixte).toHaveValue(/^2\s100,00$/);
  await expect(bloque).toHaveValue('800,00');
  await disponible.fill('');
  await bloque.fill('900');
  await seulement.check();
  await mixte.fill('700');
  await expect.poll(() => read(page)).toContain(sansBesoin('1 600,00'));
  await mixte.fill('701');
  await expect.poll(() => read(page)).not.toContain("n'en avez pas besoin");
  await expect.poll(() => read(page)).toContain("Vous ne pourrez retirer qu'une fois pour cet événement");
  await mixte.fill('300');
  await page.getByRole('button', { name: /^Attendre un prix\s: Actions Monde$/ }).click();
  await page.getByRole('dialog').getByRole('textbox').fill('999');
  await page.getByRole('dialog').getByRole('button', { name: 'Enregistrer' }).click();
  await goOn(page);
  await expect(page).toHaveURL(/recap$/);
  await expect.poll(() => read(page)).toContain(sansBesoin('1 200,00'));
  await expect
    .poll(() => read(page))
    .toContain('900,00 € sont débloqués par cet événement : Mariage ou Pacs. Date donnée : ');
  await expectReadable(page);

  // What its funds can't give without the event comes from the others. The same is offered beside the amounts.
  await expect(page.getByRole('button', { name: 'Retirer sans cet événement' })).toBeVisible();
  await page.getByRole('link', { name: 'Modifier le montant' }).click();
  await page.getByRole('button', { name: 'Retirer sans cet événement' }).click();
  await expect(mixte).toHaveValue('100,00');
  await expect(page.getByRole('textbox', { name: /Monétaire/ })).toHaveValue(/^1\s100,00$/);
  await expect(page.getByRole('button', { name: /au-dessus de 999,00.*Actions Monde$/ })).toBeVisible();
  await reloadAndStay(page);
  await goOn(page);
  await expect(page.getByText('Vous recevez')).toBeVisible();
  await send(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  const { operations, deblocages } = await saverOf(page);
  expect(operations).toMatchObject([{ typeAvoirs: 'DISPO' }, { typeAvoirs: 'DISPO' }]);
  expect(deblocages ?? []).toEqual([]);
});

it('what there is to know of the funds of a piloted plan is read once, in one dialog', async ({ page, demo }) => {
  const notice = { code: 'INFO', codeMaquetteAlerte: 'LIBRE', categorie: 'RACHAT_FONDS_POPIN', title: 'À savoir' };
  const body = '<p>Leurs prix viennent plus tard.</p>';
  await demo.putSaver(CAMILLE, { alertes: [{ ...notice, body, listeFonds: ['107', '108'] }] });
  const gestion = pilote('Prudent', 'PRUDENT', '2050-01-01T00:00:00.000+0100');
  await start(page, demo, [pee('501', [avoir('107', 100), avoir('108', 100)], { idDispositif: '9101', ...gestion })]);
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: 'Une partie' }).check();
  await page.getByRole('textbox').fill('100');
  const suivant = page.getByRole('button', { name: 'Continuer' });
  const dialog = page.getByRole('dialog', { name: 'À savoir sur ces fonds' });
  await suivant.click();
  await dialog.getByRole('button', { name: 'Retour' }).click();
  await expect(page.getByRole('textbox')).toHaveValue('');
  await page.getByRole('textbox').fill('100');
  await suivant.click();
  await dialog.getByRole('button', { name: "J'ai lu" }).click();
  await expect(page).toHaveURL(/recap$/);
});

it('what there is to know of a fund is read before anything goes on', async ({ page, demo }) => {
  const alerte = { code: 'INFO', codeMaquetteAlerte: 'LIBRE', title: 'Fonds en baisse', body: 'Il a perdu 2 %.' };
  await demo.putSaver(CAMILLE, { alertes: [{ ...alerte, categorie: 'RACHAT_FONDS_POPIN', listeFonds: ['101'] }] });
  await start(page, demo);
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: 'Une partie' }).check();
  await page.getByRole('textbox').fill('100');
  const suivant = page.getByRole('button', { name: 'Continuer' });
  await demo.fault({ path: 'RACHAT_FONDS_POPIN', status: 500, once: true });
  await suivant.click();
  await expect(page.getByText("Nous n'avons pas pu vérifier ce qu'il faut savoir de ce fonds")).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  const dialog = page.getByRole('dialog');
  await suivant.click();
  await expect(dialog).toContainText('Il a perdu 2 %');
  // There is no other one.
  await dialog.getByRole('button', { name: 'Retour' }).click();
  await expect(page).toHaveURL(/saisie$/);
  await expect(page.getByRole('textbox')).toHaveValue('');
  const tout = page.getByRole('radio', { name: /^Tout/ });
  await tout.check();
  await suivant.click();
  await dialog.getByRole('button', { name: 'Retour' }).click();
  await expect(tout).not.toBeChecked();
  await page.getByRole('radio', { name: 'Une partie' }).check();
  await page.getByRole('textbox').fill('100');
  await suivant.click();
  await dialog.getByRole('button', { name: "J'ai lu" }).click();
  await expect(page).toHaveURL(/recap$/);
});

test('two employers make two requests for the same event: each has its papers, and its own day', async ({
  page,
  demo,
}) => {
  const plan = (idEnt: string, idDispositif: string) =>
    pee(idEnt, [avoir('101', 500), avoir('104', 2000, dansAnnees(3))], { idDispositif });
  await start(page, demo, [plan('501', '9101'), plan('502', '9102')]);
  await openCase(page, /me marie/);
  await goOn(page);
  await page.getByRole('button', { name: 'Les envoyer plus tard' }).click();
  await page.getByRole('radio', { name: /^Tout.*PEE \(Ateliers du Lac\).*PEE \(Fonderie Morel\)/ }).check();
  await goOn(page);
  // Each employer's savings make two payments: of what was available, which does not wait for the documents of the event, and
  // of what it unlocks.
  const paiements = (quand: string, montant: string) =>
    ['Ateliers du Lac', 'Fonderie Morel'].map((employeur) => `${quand} ${employeur} ${montant},\\d\\d € `).join('.*');
  const arrivees = new RegExp(
    paiements('au plus tard', '49\\d') +
      paiements('En général, une à deux semaines après vos justificatifs', '1 9\\d\\d'),
  );
  await expect.poll(() => read(page)).toMatch(arrivees);
  await expect(page.locator('app-effet-ordre li').filter({ hasText: /Sur votre compte/ })).toHaveCount(4);
  await expectReadable(page);
  await send(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect.poll(() => read(page)).toMatch(arrivees);
  await expectReadable(page);
  const papiers = page.getByRole('link', { name: /Envoyer un justificatif/ });
  await expect(papiers).toHaveText([/Ateliers du Lac/, /Fonderie Morel/]);
  const adresses = await papiers.evaluateAll((liens) => liens.map((lien) => lien.getAttribute('href')));
  expect(new Set(adresses).size).toBe(2);
  // Once all has left, the back end may know neither plan any more.
  await demo.putSaver(CAMILLE, { plans: [] });
  await logIn(page);
  for (const employeur of [/Ateliers du Lac/, /Fonderie Morel/]) {
    await expect(page.getByRole('button', { name: employeur }).filter({ hasText: 'Retrait' }).first()).toBeVisible();
  }
});

it('an employer pays a part itself: the account gets the rest, as the order then says', async ({ page, demo }) => {
  await start(page, demo, [
    pee(
      '501',
      [
        { idFonds: 'CCB1', nbParts: 800 },
        { idFonds: '101', nbParts: 41.1218 },
      ],
      { idDispositif: '9101' },
    ),
  ]);
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await goOn(page);
  await expect
    .poll(() => read(page))
    .toMatch(
      /Vous recevez 1 795,36 €.*•••• 0189 995,36 €.*Payé par votre entreprise Ateliers du Lac Demandez-lui sur quel compte. 800,00 €/,
    );
  await send(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  const { operations } = await saverOf(page);
  expect(operations[0].reglements.map(({ montant }: { montant: number }) => montant)).toEqual([800, 995.36]);
  // The confirmation reads what is recorded.
  await demo.putSaver(CAMILLE, { operations: [{ ...operations[0], statut: 'ANNULE' }] });
  await page.reload();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Cette demande est annulée');
});

it('of a home paid to a notary, an employer pays its part to the saver, on a day of its own', async ({
  page,
  demo,
}) => {
  const dans3Ans = dansAnnees(3);
  await start(page, demo, [
    pee('501', [avoir('CCB1', 450, dans3Ans), avoir('101', 1000, dans3Ans)], { idDispositif: '9101' }),
  ]);
  await openCase(page, /achète mon logement/, /^Achat de la résidence/);
  await goOn(page);
  await page.getByRole('button', { name: 'Les envoyer plus tard' }).click();
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: 'Chez mon notaire' }).check();
  await goOn(page);
  const arrivees = /semaines après vos justificatifs 996,56 € Après vos justificatifs\s: la date dépend .* 450,00 €/;
  await expect.poll(() => read(page)).toMatch(arrivees);
  await send(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect.poll(() => read(page)).toMatch(arrivees);
  await expect(page.getByText('Votre notaire reçoit')).toHaveCount(0);
});

it('money lent to an employer promises no weeks after the papers, whoever pays it', async ({ page, demo }) => {
  await start(page, demo, [
    pee('502', [avoir('CCB1', 50), avoir('CCB1', 450, dansAnnees(3))], { idDispositif: '9101' }),
  ]);
  await expect(page.getByText('vous verrez ce que vous recevez, et quand')).toBeVisible();
  await expect(page.getByText(/une à deux semaines/)).toHaveCount(0);
  await openCase(page, /^Je me marie/);
  await goOn(page);
  await expect(page.getByText('Attestation simplifiée', { exact: true })).toBeVisible();
  await expect(page.getByText(/une à deux semaines/)).toHaveCount(0);
  await page.getByRole('button', { name: 'Les envoyer plus tard' }).click();
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await goOn(page);
  await expect.poll(() => read(page)).toMatch(/Sur votre compte .* Après vos justificatifs\s: la date dépend/);
  await send(page);
  await confirmByCode(page, demo);
  await page.getByRole('link', { name: 'Envoyer un justificatif' }).click();
  await page.locator('input[type=file]').first().setInputFiles(PDF);
  await page.getByRole('button', { name: 'Envoyer mes documents' }).click();
  await expect(page.getByText('Vos documents sont arrivés')).toBeVisible();
  await expect(page.getByRole('heading', { name: 'En cours' })).toBeVisible();
  await expect(page.getByText(/une à deux semaines/)).toHaveCount(0);
});

it('where creditors get all of it no cheque is sent, nor charged', async ({ page, demo }) => {
  await demo.putSaver(CAMILLE, {
    plans: UN_FONDS,
    dettes: [{ nomCreancier: 'Trésor public', montant: 500 }],
    individu: { ibanDto: [] },
  });
  await logInTo(page, '/rachat');
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: 'Une partie' }).check();
  await page.getByRole('textbox', { name: /Monétaire/ }).fill('100');
  await goOn(page);
  await goOn(page);
  await expect.poll(() => read(page)).toMatch(/Il ne vous reste rien.*Frais Aucun Ce que vous devez, payé d'abord/);
  await expect(page.getByText(/nous envoyons un chèque|Ajouter un compte/)).toHaveCount(0);
});

it('where creditors get all of it, a notary is told to get nothing', async ({ page, demo }) => {
  await demo.putSaver(CAMILLE, { dettes: [{ nomCreancier: 'Trésor public', montant: 3000 }] });
  await start(page, demo, [pee('501', [avoir('101', 1000, dansAnnees(3))], { idDispositif: '9101' })]);
  await openCase(page, /achète mon logement/, /^Achat de la résidence/);
  await goOn(page);
  await page.getByRole('button', { name: 'Les envoyer plus tard' }).click();
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: 'Chez mon notaire' }).check();
  await goOn(page);
  await expect.poll(() => read(page)).toMatch(/Vous recevez 0,00 € Il ne vous reste rien/);
  await expect(page.getByText(/Votre notaire reçoit|Changer de compte/)).toHaveCount(0);
});

it('creditors get all but what the employer pays itself, on its own day: no cheque is announced', async ({
  page,
  demo,
}) => {
  await demo.putSaver(CAMILLE, {
    plans: [pee('501', [avoir('CCB1', 450), avoir('101', 1000)], { idDispositif: '9101' })],
    dettes: [{ nomCreancier: 'Trésor public', montant: 3000 }],
    individu: { ibanDto: [] },
  });
  await logInTo(page, '/rachat');
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await goOn(page);
  await goOn(page);
  await expect
    .poll(() => read(page))
    .toMatch(/Vous recevez 450,00 € Payé par votre entreprise Paiement .* prévu le 25/);
  await expect(page.getByText(/nous envoyons un chèque|au plus tard|Ajouter un compte/)).toHaveCount(0);
  await send(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  const paye = prochainDuMois(25, joursOuvresApres(jour(), 3));
  await expect(page.getByText(`Paiement par votre entreprise prévu le ${enLettres(paye)}`)).toBeVisible();
  await demo.jour({ jour: paye });
  await logIn(page);
  const ligne = page.getByRole('button', { name: /^Retrait/ });
  await expect(ligne).toContainText(`Payé par votre entreprise le ${enLettres(paye)}`);
  await ligne.click();
  await expect(page.getByRole('dialog')).toContainText('Vous recevez');
});

it('of a fund that is sold by hundredths of a part, what these are worth is signed, and leaves', async ({
  page,
  demo,
}) => {
  await start(page, demo, [pee('501', [avoir('207', 1000)], { idDispositif: '9101' })]);
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: 'Une partie' }).check();
  await page.getByRole('textbox', { name: /Prudence/ }).fill('100');
  await goOn(page);
  await expect(page.getByText('Vous avez demandé 100,00 € : ce sera 100,62 €')).toBeVisible();
  await send(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  expect((await saverOf(page)).operations[0]).toMatchObject({ montantBrut: 100.62 });
});

it('money that goes to another country promises no day on which it arrives', async ({ page, demo }) => {
  await start(page, demo);
  await demo.putSaver(CAMILLE, { individu: { ibanDto: [{ ...COMPTE, iban: 'BE68539007547034' }] } });
  await openRecap(page);
  const phrase = /Paiement prévu le .* hors de France/;
  await expect(page.getByText(phrase)).toBeVisible();
  await send(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect(page.getByText(phrase)).toBeVisible();
  await expect(page.getByText('au plus tard')).toHaveCount(0);
  await page.goto('/#/dashboard');
  await expect(page.getByRole('button', { name: /^Retrait/ })).toContainText(phrase);
});

it('whom the saver owes is paid first: what is told to arrive is what arrives', async ({ page, demo }) => {
  await demo.putSaver(CAMILLE, { dettes: [{ nomCreancier: 'Trésor public', montant: 40.5 }] });
  await start(page, demo);
  await openRecap(page);
  await page.getByText('Ce qui va se passer').click();
  await expect(page.getByText("Paiement retenu : ce que vous devez est payé d'abord")).toBeVisible();
  await expect(page.getByText('Quand ce que vous devez aura été payé avec cet argent')).toBeVisible();
  // The lines of the recap add up.
  await expect
    .poll(() => read(page))
    .toMatch(/Vous recevez 59,31 €.*100,00 €.*− 0,19 €.*payé d'abord − 40,50 €.*Sur votre compte.*59,31 €/);
  await expect(await send(page)).toContainText('59,31');
  await demo.putSaver(CAMILLE, { dettes: [{ nomCreancier: 'Trésor public', montant: 50.5 }] });
  await confirmByCode(page, demo);
  await expect(page.getByRole('alert')).toContainText(/payé d'abord\s: 50,50\s€ au lieu de 40,50\s€/);
  await send(page);
  await confirmByCode(page, demo);
  await expect(page.getByRole('status')).toContainText('49,31');
  await expect.poll(() => read(page)).toMatch(/payé d'abord − 50,50 €.*49,31 €/);
  const { operations, dettes } = await saverOf(page);
  expect(operations[0].reglements).toMatchObject([
    { type: 'CREANCE', montant: 50.5 },
    { type: 'VIROUT', montant: 49.31 },
  ]);
  expect(dettes).toEqual([]);
  await page.goto('/#/operation-en-cours/remboursement');
  await expect(page.getByRole('article')).toContainText('49,31');
});

it('an answer is lost after the booking: one withdrawal, and the truth told', async ({ page, demo }) => {
  await start(page, demo);
  await openRecap(page);
  // A day that the last page could not tell is no change of the order once it is known.
  await demo.fault({ path: 'api/salaries', status: 500 });
  await page.reload();
  await expect(page.getByText('Date pas encore connue')).toBeVisible();
  await demo.repair();
  await send(page);
  await demo.fault({ path: 'individu/rachats$', cut: 'after' });
  await confirmByCode(page, demo);
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Votre demande est enregistrée');
  await expect(page.getByRole('status')).toContainText(/99,81\s€/);
  await page.reload();
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Votre demande est enregistrée');
  await page.goBack();
  await expect(page.getByRole('button', { name: 'Envoyer', exact: true })).toHaveCount(0);
  const { operations } = await saverOf(page);
  expect(operations).toHaveLength(1);
  await demo.jour({ operation: operations[0].idOpeInd, statut: 'CPTA' });
  expect((await saverOf(page)).plans[0].avoirs[0].nbParts).toBe(37.0096);
});

it('an amount that is an estimate until the parts are sold is told as the one that arrives', async ({ page, demo }) => {
  await page.route(/rachats\/simule$/, async (route) => {
    const response = await route.fetch();
    const { operationsIndividuellesDto: operations, ...simulation } = await response.json();
    const estimees = operations.map(({ montantNet, ...operation }: { montantNet: number }) => ({
      ...operation,
      montantNetEstime: montantNet,
    }));
    await route.fulfill({ response, json: { ...simulation, operationsIndividuellesDto: estimees } });
  });
  await start(page, demo, DEUX_DATES);
  await openCase(page, /me marie/);
  await goOn(page);
  await page.getByRole('button', { name: 'Les envoyer plus tard' }).click();
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await goOn(page);
  await expect.poll(() => read(page)).toMatch(/au plus tard 499,05 € En général.* 1 963,54 € Modifier/);
});

it('a refused withdrawal says why and can be sent again; an ended session opens the login', async ({ page, demo }) => {
  await start(page, demo);
  await openRecap(page);
  await send(page);
  await demo.fault({ path: 'individu/rachats$', status: 422, body: { message: 'Ce plan est fermé.' }, once: true });
  await confirmByCode(page, demo);
  await expect(page.getByRole('alert')).toContainText('Ce plan est fermé.');
  await send(page);
  await page.getByLabel('Code envoyé').waitFor();
  await page.request.post('/demo/sessions/end');
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/connexion/);
  expect((await saverOf(page)).operations ?? []).toHaveLength(0);
});

it('money that moves meanwhile: nothing leaves, and the order goes on with what is left', async ({ page, demo }) => {
  await start(page, demo);
  await openRecap(page);
  await demo.putSaver(CAMILLE, { plans: [pee('501', [{ idFonds: '101', nbParts: 2 }], { idDispositif: '9101' })] });
  await send(page);
  await confirmByCode(page, demo);
  await expect(page.getByRole('alert')).toContainText("Rien n'est parti");
  await expect(page.getByRole('alert')).toContainText(/48,64\s€ au lieu de 100,00\s€/);
  await expect.poll(() => read(page)).toMatch(/Vous vendez.*48,64 €/);
  await expect(page.getByRole('button', { name: 'Envoyer', exact: true })).toBeDisabled();
  await expectReadable(page);
  await send(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  expect(lines((await sent(demo, /individu\/rachats$/)).at(-1))).toEqual([['101', 'DISPO', 48.64, 2]]);
});

it('the account is another one by now: it is named before anything leaves; a blocked one asks nothing more', async ({
  page,
  demo,
}) => {
  await start(page, demo);
  await openRecap(page);
  const iban = 'FR1420041010050500013M02606';
  await demo.putSaver(CAMILLE, { individu: { ibanDto: [{ ...COMPTE, iban }] } });
  await send(page);
  await confirmByCode(page, demo);
  await expect(page.getByRole('alert')).toContainText('Sur votre compte : FR14 •••• 2606 au lieu de');
  await send(page);
  await confirmByCode(page, demo);
  await expect(page.getByRole('heading', { level: 1 })).toContainText('est enregistrée');
  await expect(page.getByRole('status')).toContainText('FR14 •••• 2606');
  await page.goto('/#/rachat');
  await openRecap(page);
  await demo.putSaver(CAMILLE, { individu: { ibanDto: [] } });
  await send(page);
  await confirmByCode(page, demo);
  await expect(page.getByText('vous recevrez un chèque')).toBeVisible();
  for (const texte of ["Envoi d'un chèque", 'à cette adresse']) await expect.poll(() => read(page)).toContain(texte);
  const autreAdresse = page.getByRole('link', { name: "Changer d'abord d'adresse" });
  await autreAdresse.click();
  await expect(page).toHaveURL(/profil\/coordonnees$/);
  // The order goes on for who comes back.
  await page.getByRole('button', { name: 'Retour', exact: true }).click();
  await expect(page.getByText('vous recevrez un chèque')).toBeVisible();
  await send(page);
  await demo.putSaver(CAMILLE, { individu: { oppositionIndividu: 'Saisie' } });
  await confirmByCode(page, demo);
  await expect(page.getByRole('alert')).toContainText('Votre compte est bloqué');
  await page.reload();
  await expect(page.getByRole('alert').filter({ hasText: 'bloquer votre compte' })).toBeVisible();
});

it('two cheques of one withdrawal are told apart by their employers', async ({ page, demo }) => {
  const autre = pee('503', [avoir('101', 300)], { idDispositif: '9103' });
  await demo.putSaver(CAMILLE, { plans: [...UN_FONDS, autre], operations: [], individu: { ibanDto: [] } });
  await logInTo(page, '/rachat', CAMILLE);
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await goOn(page);
  await goOn(page);
  await expect
    .poll(() => read(page))
    .toMatch(/(Envoi du chèque prévu le \d\S+ \S+ \d{4} (Ateliers du Lac|Verrerie Blanc) [\d,]+ € ){2}/);
  await send(page);
  await confirmByCode(page, demo);
  await expect
    .poll(() => read(page))
    .toMatch(/Ateliers du Lac Référence de votre demande \w{8} Verrerie Blanc Référence de votre demande \w{8}/);
});

it('no account any more, and an employer that sends no cheques: nothing leaves', async ({ page, demo }) => {
  await demo.fault({ path: 'optionsPaiement', status: 200, body: { cheque: false } });
  await start(page, demo);
  await openRecap(page);
  await demo.putSaver(CAMILLE, { individu: { ibanDto: [] } });
  await send(page);
  await confirmByCode(page, demo);
  await expect(page.getByText('Ajoutez un compte')).toBeVisible();
  await expect(page.getByRole('button', { name: /^Ajoutez un compte/ }), 'leads to no box').toHaveCount(0);
  await expect(page.getByText('à cette adresse')).toHaveCount(0);
  await expect(page.getByRole('button', { name: 'Envoyer', exact: true })).toBeDisabled();
  expect(await sent(demo, /individu\/rachats$/)).toEqual([]);
});

test('with large letters, what is confirmed is read before the code is typed', async ({ page, demo }) => {
  await start(page, demo);
  await openRecap(page);
  await page.addStyleTag({ content: 'html { font-size: 200% }' });
  await page.setViewportSize({ width: 390, height: 667 });
  const dialog = await send(page);
  await expect(page.getByLabel('Code envoyé')).toBeFocused();
  await expect(dialog.getByText('Vous retirez')).toBeInViewport({ ratio: 1 });
  // Where it is typed begins on the same screen.
  await expect(page.getByLabel('Code envoyé')).toBeInViewport();
});

test('with large letters on a small phone, who takes a part reads first how to choose a fund', async ({ page }) => {
  await page.setViewportSize({ width: 360, height: 640 });
  await logInTo(page, '/rachat');
  await page.addStyleTag({ content: 'html { font-size: 130% }' });
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: 'Une partie' }).check();
  await expect(page.getByText('Choisissez de quel fonds')).toBeInViewport({ ratio: 1 });
});

it('all that was chosen is gone: the amounts are asked for again', async ({ page, demo }) => {
  const plans = [
    pee(
      '501',
      [
        { idFonds: '101', nbParts: 20 },
        { idFonds: '103', nbParts: 20 },
      ],
      { idDispositif: '9101' },
    ),
  ];
  await start(page, demo, plans);
  // Before the page is opened again, then before the code is typed.
  for (const perdre of [() => page.reload(), () => confirmByCode(page, demo)]) {
    await demo.putSaver(CAMILLE, { plans });
    await page.goto('/#/dashboard');
    await page.goto('/#/rachat');
    await openRecap(page);
    await send(page);
    await page.getByLabel('Code envoyé').waitFor();
    await demo.putSaver(CAMILLE, { plans: [pee('501', [{ idFonds: '103', nbParts: 20 }], { idDispositif: '9101' })] });
    await perdre();
    await expect(page.getByText('Choisissez à nouveau')).toBeVisible();
    await expect(page).toHaveURL(/saisie$/);
    await expect(page.getByRole('dialog')).toHaveCount(0);
    await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  }
  expect((await saverOf(page)).operations ?? []).toEqual([]);
});

it('a part that waits for its price is told until the end as still to come, with the fee of its own cheque', async ({
  page,
  demo,
}) => {
  const avoirs = [
    { idFonds: '101', nbParts: 4 },
    { idFonds: '104', nbParts: 10 },
  ];
  await demo.putSaver(CAMILLE, { plans: [pee('501', avoirs, { idDispositif: '9101' })], individu: { ibanDto: [] } });
  await logInTo(page, '/rachat');
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: 'Une partie' }).check();
  await page.getByRole('button', { name: 'Tout prendre : PEE' }).click();
  const attendre = page.getByRole('button', { name: /^Attendre un prix\s: Actions Monde$/ });
  await attendre.click();
  await expect(page.getByRole('dialog')).toContainText('Dernier prix de la part');
  await expectAttente(page, jourDansMois(6));
  const ecrire = async (prix: string) => {
    await page.getByRole('dialog').getByRole('textbox').fill(prix);
    await expect(page.getByText('Ce prix est déjà atteint')).toHaveCount(prix === '1' ? 1 : 0);
    await page.getByRole('dialog').getByRole('button', { name: 'Enregistrer' }).click();
  };
  await ecrire('1');
  // A price that is reached is not kept, nor the one that it takes the place of.
  await attendre.click();
  await ecrire('999');
  await page.getByRole('button', { name: /999,00/ }).click();
  await ecrire('1');
  await attendre.click();
  await ecrire('999');
  await goOn(page);
  await goOn(page);
  await expect(page.getByText('Sans ce qui attend encore son prix')).toBeVisible();
  await expect(page.getByText("par un chèque à part : ses frais d'envoi s'ajouteront")).toBeVisible();
  await expect(page.getByText('est au-dessus de 999,00')).toBeVisible();
  await expectReadable(page);
  await expect(await send(page)).toContainText(/de\s«.* parts\) seront vendus quand/);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expect(page.getByText(/de\s«.* parts\) seront vendus quand/)).toBeVisible();
  await expect.poll(() => read(page)).toMatch(/demande \w{8} Actions Monde Référence de votre demande \w{8}/);
});

test('nothing held is said first, then what the employer allows, then an opposition', async ({ page, demo }) => {
  await demo.putSaver(CAMILLE, { plans: UN_FONDS, individu: { oppositionIndividu: 'Saisie' } });
  await page.route(/\/api\/(entreprise\/\d+|individu\/entreprises)$/, async (route) => {
    const response = await route.fetch();
    const body = (await response.text()).replaceAll('"flagInternetRachat":true', '"flagInternetRachat":false');
    await route.fulfill({ response, body });
  });
  await logInTo(page, '/rachat');
  await expect(page.getByRole('alert')).toContainText('entreprise');
  await demo.putSaver(CAMILLE, { plans: [] });
  await page.reload();
  await expect(page.getByRole('alert')).toContainText("Vous n'avez pas d'épargne à retirer");
});

/** A contract has sold some of its funds, and not bought the others yet. */
const changerFonds = (contrat: Plan): OperationContrat => ({
  idContrat: contrat.idContratPER!,
  numAffilie: contrat.numeroAffilieRetraite!,
  demandeLe: jour(),
  infoContrat: { raisonSociale: '', libelleProduit: '', numeroContrat: contrat.numeroContratPER! },
  arbitrage: {
    gestionFinanciere: { codeTypeArbitrage: 'GES', libelleTypeArbitrage: 'Tout', libelleCompartiment: 'Primes' },
    typeReferenceOperation: 'AR',
    referenceOperation: 'AR-1',
    codeCanalOperation: 'INTERNET',
    codeStatutDemande: 'VALIDE',
    listeSupportDesinvestissement: { supports: [] },
    listeSupportInvestissement: { supports: [] },
  },
});

it('a contract that has sold all to change its funds is not taken for one that holds nothing', async ({
  page,
  demo,
}) => {
  const [contrat] = ((await saverOf(page, BERNARD)) as Saver).plans;
  await demo.putSaver(BERNARD, {
    plans: [{ ...contrat, avoirs: [] }],
    operations: [],
    operationsPer: [changerFonds(contrat)],
  });
  await logIn(page, BERNARD);
  await demo.fault({ path: 'operations', status: 500 });
  await page.goto('/#/rachat');
  const reessayer = page.getByRole('button', { name: 'Réessayer' });
  await expect(reessayer, 'nobody knows that there is nothing').toBeVisible();
  await demo.repair();
  await reessayer.click();
  await expect(page.getByText('en cours de placement. Revenez quand il sera placé.')).toBeVisible();
  await expectReadable(page);
});

for (const [ou, login] of [
  ['alone', BERNARD],
  ['beside savings', LUCIE],
] as const) {
  it(`a contract ${ou}: what of it changes funds is missing in no page without a word`, async ({ page, demo }) => {
    const { plans } = (await saverOf(page, login)) as Saver;
    const autres = plans.filter(({ codeRegroupement }) => codeRegroupement !== 'RC');
    const contrat = plans.find((plan) => !autres.includes(plan))!;
    const manque = page.getByText('Votre contrat change de fonds : pendant quelques jours');
    const inconnu = page.locator('app-inconnus').filter({ hasText: "Une partie de cette page n'a pas pu s'afficher" });
    const ouvrir = async (lieu: string, reste: number) => {
      await demo.putSaver(login, {
        plans: [...autres, { ...contrat, avoirs: reste ? [avoir('109', reste)] : [] }],
        operationsPer: [changerFonds(contrat)],
      });
      await demo.fault({ path: '/per/\\d+/operations', status: 500 });
      await page.goto(`/#/${lieu}`);
      await page.reload();
      await expect(inconnu).toBeVisible();
      await expect(manque).toHaveCount(0);
      await expect(page.getByText("Rien n'est placé")).toHaveCount(0);
      await demo.repair();
      await inconnu.getByRole('button').click();
      await expect(inconnu).toHaveCount(0);
    };
    await logIn(page, login);
    await ouvrir('dashboard/echeances', 900);
    await expect(manque).toBeVisible();
    await expect(page.getByRole('main')).toContainText('900,00');
    await expectReadable(page);
    await ouvrir('rachat', 900);
    await expect(page.getByRole('heading', { name: /900,00\s€ de votre contrat .* sont bloqués/ })).toBeVisible();
    await expect(manque).toBeVisible();
    await expectReadable(page);
    await ouvrir('dashboard/echeances', 0);
    await expect(manque).toBeVisible();
    await page.goto(`/#/dispositif/${contrat.codeDispositifMetier}/detail-origine`);
    await expect(manque).toBeVisible();
    if (!autres.length) return;
    await ouvrir('rachat', 0);
    await expect(page.getByRole('heading', { name: /Votre contrat .* change de fonds/ })).toBeVisible();
  });
}

it('who buys a home with the money of a contract reads how it is taxed, by what the pockets hold', async ({
  page,
  demo,
}) => {
  const [contrat] = ((await saverOf(page, LUCIE)) as Saver).plans.filter(
    ({ codeRegroupement }) => codeRegroupement === 'RC',
  );
  const impot = page.locator('main .message').filter({ hasText: /impos|impôt/i });
  for (const [tenues, cas, attendu] of [
    [['CO', 'VVNDF', 'VVDF'], /^Achat/, /^Vos versements déduits .* imposés avec vos revenus, et vos gains à part\.$/],
    [['CO', 'VVNDF'], /^Achat/, /^Impôt sur vos gains seulement$/],
    [['CO'], /^Achat/, undefined],
    [['VVDF'], /^Invalidité/, undefined],
  ] as const) {
    const poches = ['CO', 'VVNDF', 'VVDF'].map((naturePoche) => ({
      ...contrat,
      idDispositif: naturePoche,
      naturePoche,
      avoirs: tenues.some((une) => une === naturePoche) ? [avoir('109', 900)] : [],
    }));
    await demo.putSaver(LUCIE, { plans: poches });
    await logInTo(page, '/rachat', LUCIE);
    await openCase(page, /Un événement de la vie/, cas);
    await expect(page.getByText('Imprimez ce formulaire')).toBeVisible();
    await expect(impot).toHaveCount(attendu ? 1 : 0);
    if (attendu) await expect(impot).toHaveText(attendu);
  }
  await expectReadable(page);
});

it('where no event frees locked money online, the page says why, and whom to call', async ({ page, demo }) => {
  await logInTo(page, '/rachat', MARC);
  const epargne = page.locator('section').filter({ hasText: '6 600,00 € sont bloqués' });
  await expect(epargne).toContainText('votre entreprise doit tamponner votre demande');
  await expect(epargne.getByRole('link')).toHaveAttribute('href', /^tel:/);
  await expect(epargne.getByRole('button')).toHaveCount(0);
  await expectReadable(page);
  await demo.putSaver(MARC, { rachatAnticipe: { flagPossible: false, flagTamponRequis: false } });
  await page.reload();
  await expect(epargne).toContainText('Vous ne pouvez pas demander de retrait anticipé en ligne');
});

it('who buys a home reads what is taxed, and that the contract is not counted where it can be unlocked too', async ({
  page,
  demo,
}) => {
  const contrat = page.getByText("Votre contrat de retraite n'est pas compté ici");
  const impot = page.getByText(/^Au plus 1.000,00.€ sont imposés avec vos revenus, et vos gains à part\.$/);
  const rente = { id: 'R', type: 'GED_PER_RENTE', statut: 'EN_COURS' as const, activites: [{}] };
  for (const [cas, impots, lignes, demandes] of [
    [/^Achat de la résidence/, 1, 1, []],
    [/^Agrandissement/, 0, 0, []],
    [/^Achat de la résidence/, 1, 0, [rente]],
  ] as const) {
    await demo.putSaver(LUCIE, { demandes: [...demandes] });
    await logInTo(page, '/rachat', LUCIE);
    await openCase(page, /achète mon logement/, cas);
    await expect(page.getByText('Vous pouvez retirer', { exact: true })).toBeVisible();
    await expect(contrat).toHaveCount(lignes);
    await expect(impot).toHaveCount(impots);
  }
});

it('who can’t take money out reads why, and a failed simulation can be tried again', async ({ page, demo }) => {
  await demo.putSaver(CAMILLE, { individu: { oppositionIndividu: 'Saisie' } });
  await logInTo(page, '/rachat');
  await expect(page.getByRole('alert')).toContainText('bloquer votre compte');
  await expectReadable(page);
  await demo.putSaver(CAMILLE, {
    individu: { oppositionRachatAutorise: true, ibanDto: [COMPTE] },
    dettes: [
      { nomCreancier: 'Trésor public', montant: 100.1, dateEcheance: '2027-02-01T00:00:00.000+0100' },
      { nomCreancier: 'Banque', montant: 50.2 },
    ],
  });
  await page.reload();
  await expect(page.getByText('Vous devez encore 150,30')).toBeVisible();
  await page.getByRole('button', { name: 'Voir à qui' }).click();
  await expect(page.getByRole('dialog').getByRole('listitem').last()).toContainText('-');
  await expectReadable(page);
  await page.getByRole('button', { name: 'Fermer' }).click();
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await demo.fault({ path: 'simule', status: 500 });
  await goOn(page);
  await expect(page.getByRole('alert')).toContainText("Votre épargne n'est pas concernée");
  await expect(page.getByRole('button', { name: 'Envoyer', exact: true })).toBeDisabled();
  await demo.repair();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await expect(page.getByText('Sur votre compte FR76 •••• 0189', { exact: true })).toBeVisible();
});

it('available money goes to a notary without papers of the event, but with those of the notary', async ({
  page,
  demo,
}) => {
  await start(page, demo, DEUX_DATES);
  await demo.putSaver(CAMILLE, { individu: { ibanDto: [] } });
  await page.reload();
  await openCase(page, /achète mon logement/, /^Achat de la résidence/);
  await goOn(page);
  await page.getByRole('button', { name: 'Les envoyer plus tard' }).click();
  await page.getByRole('radio', { name: 'Une partie' }).check();
  await page.getByRole('textbox', { name: /Monétaire/ }).fill('500');
  await page.getByRole('textbox').last().fill('5OO');
  await expect(page.getByText('Un nombre est illisible')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  await page.getByRole('textbox').last().fill('');
  const expectResteBloque = () =>
    expect
      .poll(() => read(page))
      .toMatch(
        /Ces 500,00 € étaient déjà disponibles. L'argent bloqué, 2 000,00 €, reste bloqué. Cet événement pourra encore le débloquer, jusqu'au \d/,
      );
  await expectResteBloque();
  await goOn(page);
  await expect(page.getByRole('radio', { name: 'Par chèque, à mon adresse' })).toBeChecked();
  await page.getByRole('radio', { name: 'Chez mon notaire' }).check();
  await page.locator('input[type=file]').setInputFiles({ ...PDF, name: 'notaire.pdf' });
  await goOn(page);
  await expect(page.getByText('À votre notaire').first()).toBeVisible();
  // The event serves once only for what it frees.
  await expect(page.getByText("qu'une fois pour cet événement")).toHaveCount(0);
  await expectResteBloque();
  await send(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/synthese$/);
  await expectResteBloque();
  const [order] = await sent(demo, /individu\/rachats$/);
  expect(order).toMatchObject({ modeReglement: 'NOTAIRE', idLotUpload: expect.any(String) });
  await page.goto('/#/rachat');
  await expect(page.getByText(/2.000,00.€ sont bloqués/)).toBeVisible();
  await expect(page.getByText('Retraits anticipés en cours')).toHaveCount(0);
});

it('available money in a closed fund is said to be closed to withdrawals, not locked', async ({ page, demo }) => {
  const plan = pee('501', [avoir('101', 1000)], { idDispositif: '9101', fondsSansRetrait: ['101'] });
  await demo.putSaver(ODILE, { plans: [plan] });
  await logInTo(page, '/rachat', ODILE);
  await page.getByRole('button', { name: /Pourquoi ne puis-je pas retirer 1.000,00/ }).click();
  await expect(page.getByRole('dialog')).toContainText(
    /Monétaire.*Fermé aux retraits.*Appelez-nous pour savoir pourquoi/,
  );
});

it('each pocket of a plan stands for itself, and what is held back says until when', async ({ page, demo }) => {
  await logInTo(page, '/rachat', MARTHE);
  const expectBloque = async (pourquoi: RegExp) => {
    await expect(page.getByRole('dialog')).toContainText(pourquoi);
    await page.getByRole('button', { name: 'Fermer' }).click();
  };
  await expect
    .poll(() => read(page))
    .toMatch(/4 700,00 € sont bloqués\..*4 200,00 € de votre contrat Fonderie Morel \(CR-7005\) sont bloqués/);
  await page.getByRole('button', { name: /Pourquoi ne puis-je pas retirer 900,00/ }).click();
  await expectBloque(
    /Disponible depuis le 1er juin \d{4}, mais fermé aux retraits.*900,00.*Appelez-nous pour savoir pourquoi/,
  );
  const expectRetenu = async (pourquoi: RegExp) => {
    await page.getByRole('listitem').filter({ hasText: 'PER collectif' }).getByText('Voir le détail').click();
    await page.getByRole('button', { name: 'Ne peut pas être retiré' }).click();
    await expectBloque(pourquoi);
  };
  // The event does not free one of the pockets; another one frees all, but not a fund that is closed.
  await openCase(page, /achète mon logement/, /^Achat de la résidence/);
  await expectRetenu(/cotisations obligatoires.*Bloqué jusqu'à la retraite/);
  await page.goto('/#/rachat');
  await page
    .getByRole('button', { name: /Un autre événement/ })
    .first()
    .click();
  await page.getByRole('radio', { name: 'Invalidité' }).check();
  await page.getByLabel(/^Date d/).fill(JOUR);
  await page.getByRole('button', { name: 'Voir ce que je peux retirer' }).click();
  await expectRetenu(/Fermé aux retraits.*Appelez-nous pour savoir pourquoi/);
  await goOn(page);
  await page.getByRole('button', { name: 'Les envoyer plus tard' }).click();

  const poches = new RegExp(
    [
      // An accident of life frees them of the tax that they would have.
      'PER collectif, versements déduits 900,00 €( possibles)? Sans impôt sur le revenu Questions fréquentes : .* Obligations Europe',
      'PER collectif, versements non déduits 200,00 €( possibles)? Sans impôt sur le revenu Questions fréquentes : .* Obligations Europe',
      'PER collectif, cotisations obligatoires 600,00 €( possibles)? Questions fréquentes : .* Obligations Europe',
    ].join('.*'),
  );
  await page.getByRole('radio', { name: /^Tout/ }).first().check();
  await page.getByText(/^Voir les fonds/).click();
  await expect.poll(() => read(page)).toMatch(poches);
  await expect(page.getByRole('radio', { name: /^Tout, sauf/ })).toHaveCount(0);
  await expect(page.getByText(/avec vos revenus|Impôt sur vos gains/)).toHaveCount(0);
  await page.getByRole('radio', { name: 'Une partie' }).check();
  await expect.poll(() => read(page)).toMatch(poches);
  await page.getByRole('button', { name: /^Tout prendre : PER collectif, versements déduits$/ }).click();
  await expect.poll(() => read(page)).toMatch(/Total 900,00 €.*versements déduits 900,00 € sur 900,00 € possibles/);
  await expectReadable(page);
  await goOn(page);
  await expect
    .poll(async () => lines((await sent(demo, /simule$/)).at(-1)).map(([fonds]) => fonds))
    .toEqual(['102', '105']);
});

it('deducted payments that were available before an accident of life are taxed, those that it releases are not', async ({
  page,
  demo,
}) => {
  const poche = (naturePoche: string, avoirs: Plan['avoirs']) =>
    perCol('501', avoirs, { idDispositif: naturePoche, naturePoche });
  const deduits = poche('VVDF', [avoir('102', 300), avoir('105', 900, dansAnnees(9))]);
  await start(page, demo, [deduits, poche('ES', [avoir('102', 400, dansAnnees(9))])]);
  await openCase(page, /Un autre événement/, /^Invalidité/);
  // The income tax is not taken off.
  await expect(page.getByText(/pour vous, après prélèvements sociaux et frais$/)).toBeVisible();
  await goOn(page);
  await page.getByRole('button', { name: 'Les envoyer plus tard' }).click();
  await page.getByRole('radio', { name: /^Tout/ }).check();
  await expect.poll(() => read(page)).toContain('Au plus 300,00 € sont imposés avec vos revenus');
  await page.getByText(/^Voir les fonds/).click();
  await expect.poll(() => read(page)).toContain('déduits des impôts 1 200,00 € Imposé en partie avec vos revenus');
  await page.getByRole('radio', { name: 'Une partie' }).check();
  await page.getByRole('checkbox', { name: /^Retirer seulement ce que cet événement débloque/ }).check();
  await expect.poll(() => read(page)).toContain('déduits des impôts 900,00 € sur 900,00 € possibles Sans impôt');
});

it('a certificate that does not replace all papers says so, above those that come with it', async ({ page }) => {
  await logInTo(page, '/rachat');
  await openCase(page, /Un autre événement/, /^Invalidité/);
  const texte = page.getByText("Joignez-y une pièce d'identité");
  await expect(texte).toBeVisible();
  await goOn(page);
  await expect(texte).toBeVisible();
  await expect(page.getByRole('heading', { name: /^Carte d'identité/ })).toBeVisible();
});

it('too little for a regular withdrawal: that is said where it is chosen, with the least that it takes', async ({
  page,
  demo,
}) => {
  await demo.putSaver(ODILE, { plans: [pee('501', [{ idFonds: '109', nbParts: 80 }], { idDispositif: '8801' })] });
  await logInTo(page, '/rachat', ODILE);
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: /Régulièrement/ }).check();
  await expect(page.getByRole('status').filter({ hasText: /au moins/ })).toBeVisible();
  await page.getByRole('radio', { name: /Une fois/ }).check();
  await goOn(page);
  await expect(page).toHaveURL(/saisie|avoirs-eligibles/);
});

it('a contract says that buying a home does not unlock it, where that is so', async ({ page, demo }) => {
  const { plans = [] } = SAVERS['80123456'];
  for (const flagDeployePacte of [true, false]) {
    await demo.putSaver(CAMILLE, {
      plans: plans.map((plan) => (plan.idContratPER ? { ...plan, flagDeployePacte } : plan)),
    });
    await logInTo(page, '/rachat');
    await expect(page.getByRole('heading', { name: /de votre contrat .* sont bloqués/ })).toBeVisible();
    await page.getByRole('button', { name: 'Un événement de la vie' }).click();
    await expect(page.getByText('Achat de la résidence principale', { exact: true })).toHaveCount(
      flagDeployePacte ? 1 : 0,
    );
    await expect(page.getByText("L'achat d'un logement ne débloque pas ce contrat.")).toHaveCount(
      flagDeployePacte ? 0 : 1,
    );
  }
});

it('who has retired only has to ask for what a contract pays: nobody calls it locked', async ({ page, demo }) => {
  const LUCIE = '80123456';
  await demo.putSaver(LUCIE, { individu: { flagRetraiteJustifiee: true } });
  await logIn(page, LUCIE);
  await expect(
    page.getByRole('link', { name: /Contrat de retraite.* sur demande, en rente ou en une fois/ }),
  ).toBeVisible();
  await page.goto('/#/rachat');
  await expect(page.getByRole('heading', { name: /de votre contrat .* vous sont versés sur demande/ })).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Disponible plus tard ou sur demande' })).toBeVisible();
  await expect(page.getByRole('button', { name: /^Sur demande, en rente ou en une fois/ })).toBeVisible();
  await expectReadable(page);
});

it('who retires finds beside the locked money how it comes free: by telling us, or as an annuity', async ({
  page,
  demo,
}) => {
  const declarer = page.getByRole('link', { name: /^Vous êtes à la retraite/ });
  const rente = page.getByRole('link', { name: 'Demander une rente' });
  // Nothing but a contract, which names a day: that frees nothing.
  await logInTo(page, '/rachat', BERNARD);
  await expect(rente).toBeVisible();
  await expect(declarer).toHaveCount(0);

  // Nor does it once it has come.
  await logOut(page);
  const [contrat] = (await saverOf(page, BERNARD)).plans;
  const autre = { ...contrat, idDispositif: 'B', idContratPER: '7999', codeDispositifMetier: 'B' };
  await demo.putSaver(BERNARD, { plans: [{ ...contrat, avoirs: [avoir('109', 2600)] }, autre] });
  await logIn(page, BERNARD);
  await expect(page.getByRole('button', { name: /^Maintenant/ })).toHaveCount(0);
  await page.getByRole('button', { name: /^En rente, dès la retraite/ }).click();
  await expect(page.getByRole('dialog').getByRole('heading')).toBeFocused();
  await expect(page.getByRole('dialog')).toContainText('Versé en rente, dès la retraite');
  await expect(page.getByRole('dialog').getByRole('link', { name: 'Demander une rente' })).toBeVisible();
  await page.getByRole('button', { name: 'Fermer' }).click();
  await page.goto('/#/rachat');
  await expect(page.getByRole('heading', { name: 'Vous pouvez retirer' })).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Disponible plus tard' })).toBeVisible();
  await expect(rente).toHaveCount(1);
  await expect(declarer).toHaveCount(0);
  // Where others declare their retirement, the way to the annuity stands.
  await page.goto('/#/profil/entreprises');
  await expect(rente).toBeVisible();
  await expect(page.getByRole('button', { name: 'Déclarer ma date de retraite' })).toHaveCount(0);

  await logOut(page);
  await logIn(page);
  await page.getByRole('button', { name: /^À la retraite/ }).click();
  await declarer.click();
  await expect(page.getByRole('button', { name: 'Déclarer ma date de retraite' })).toBeVisible();
  await page.goto('/#/rachat');
  await expect(declarer).toBeVisible();
  await expect(rente).toHaveCount(0);

  // One contract is paid as one annuity.
  await logOut(page);
  const demande = { id: 'R', type: 'GED_PER_RENTE', statut: 'EN_COURS' as const, activites: [{}] };
  await demo.putSaver(BERNARD, { plans: [contrat], demandes: [demande] });
  await logInTo(page, '/rachat', BERNARD);
  await page.getByRole('link', { name: 'Voir votre demande de rente' }).click();
  await expect(page).toHaveURL(/upload\?reference=R$/);
});
