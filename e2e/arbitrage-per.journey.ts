import { type Page } from '@playwright/test';
import { jour, joursOuvresApres } from '../demo-backend/commun/jours.ts';
import type { Saver } from '../demo-backend/commun/saver.ts';
import type { VersementPer } from '../src/app/core/operation/operation.model.ts';
import {
  confirmByCode,
  type Demo,
  expect,
  expectAccessible,
  expectKept,
  expectReadable,
  goOn,
  it,
  logInTo,
  logOut,
  read,
  reloadAndStay,
  test,
} from './support.ts';

const BERNARD = '23456781';
const ORDRE = '/per/arbitrage/7001/A-551';
const orders = async (demo: Demo) =>
  (await demo.sent<Record<string, unknown>>(new RegExp(`${ORDRE}$`))).map(({ body }) => body);
const saverOf = async (page: Page): Promise<Saver> => (await page.request.get(`/demo/savers/${BERNARD}`)).json();
const held = async (page: Page) => {
  const { plans } = await saverOf(page);
  const { avoirs } = plans.find(({ idDispositif }) => idDispositif === '9202')!;
  return Object.fromEntries(avoirs.map(({ idFonds, nbParts }) => [idFonds, nbParts]));
};

/** To the management of the voluntary payments: 3650 € in euros, 1100 € without risk, 250 € in shares. */
async function openContract(page: Page, compartiment = /Versements volontaires/) {
  await logInTo(page, '/arbitrage', BERNARD);
  await page.getByRole('radio', { name: compartiment }).check();
  await goOn(page);
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Comment gérer');
}

const choose = async (page: Page, ...names: RegExp[]) => {
  for (const name of names) await page.getByRole('radio', { name }).check();
};

async function confirm(page: Page) {
  await page.getByLabel("J'ai lu les documents").check();
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await expect(page.getByLabel('Code envoyé')).toBeVisible();
}

/** 40 % of the money in euros goes to one fund; up to the last page. */
async function prepare(page: Page) {
  await openContract(page);
  await choose(page, /libre/, /Une partie/);
  await goOn(page);
  await choose(page, /Fonds en euros/);
  await page.getByLabel('Combien vendre').fill('40');
  await goOn(page);
  await page.getByLabel('Monétaire').fill('100');
  await goOn(page);
}

test('part of one support goes to two others, and the journal shows it', async ({ page, demo }) => {
  await openContract(page);
  await expectReadable(page);
  await choose(page, /libre/);
  await expect(page.getByText('Vous quittez')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  await choose(page, /Une partie/);
  const quitte = "Toute l'épargne « Versements volontaires » quitte « Gestion pilotée », même celle que vous ne";
  await expect.poll(() => read(page)).toContain(quitte);
  await page.getByRole('button', { name: 'Continuer' }).dblclick();
  await expect(page).toHaveURL(/pel-choix-source$/);

  await choose(page, /Actions Europe/);
  await expect(page.getByLabel('Combien vendre')).toHaveValue('100,00');
  await choose(page, /Fonds en euros/);
  await page.getByLabel('Combien vendre').fill('150');
  await expect(page.getByLabel('Combien vendre')).toHaveValue('100,00');
  await expect(page.getByText(/^Au plus 100,00\s%$/)).toBeVisible();
  await page.getByLabel('Combien vendre').fill('40');
  await expect(page.getByText(/1\s460,00\s€/)).toBeVisible();
  await expectReadable(page);
  await goOn(page);

  await reloadAndStay(page);
  await page.getByRole('button', { name: 'Voir ce fonds : Monétaire' }).click();
  const fiche = page.getByRole('dialog');
  await fiche.getByText('Quand cet argent sera disponible').click();
  await expect(fiche.getByText('En rente, dès la retraite')).toBeVisible();
  await fiche.getByRole('button', { name: 'Fermer' }).click();
  await page.getByLabel('Monétaire').fill('60');
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  await page.getByRole('button', { name: / ici/ }).last().click();
  await expect(page.getByLabel('Actions Europe')).toHaveValue('40,00');
  await expectReadable(page);
  await goOn(page);

  await reloadAndStay(page);
  const main = page.getByRole('main');
  for (const montant of [/876,00\s€/, /584,00\s€/]) await expect(main).toContainText(montant);
  await expect(page.getByRole('button', { name: 'Envoyer', exact: true })).toBeDisabled();
  await expectReadable(page);
  await confirm(page);
  const phrase = /Contrat de retraite, Versements volontaires\s: 1\s460,00\s€ quittent/;
  await expect(page.getByRole('dialog')).toContainText(phrase);
  await page.getByLabel('Code envoyé').fill('000000');
  await page.getByRole('dialog').getByRole('button', { name: 'Confirmer' }).click();
  await expect(page.getByRole('dialog').getByRole('alert')).toContainText("n'est pas le bon");
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/pel-synthese$/);
  await expect.poll(() => read(page)).toContain(quitte);
  for (const montant of [/876,00\s€/, /584,00\s€/]) await expect(main).toContainText(montant);
  await expectReadable(page);

  const body = (await orders(demo)).at(-1)!;
  expect(body).toMatchObject({
    numeroOperation: 1,
    codeCompartiment: 'C1',
    codeInvestissement: 'LS',
    codeTypeArbitrage: 'ARB',
    listeSupportDesinvestissement: {
      supports: [{ codeSupport: 'S109', partMontantSupport: '', pourcentageSupport: 40 }],
    },
    listeSupportInvestissement: {
      supports: [
        { codeSupport: 'S101', partMontantSupport: '', pourcentageSupport: 60 },
        { codeSupport: 'S105', partMontantSupport: '', pourcentageSupport: 40 },
      ],
    },
  });
  expect(Object.keys(body).at(-1)).toBe('email');

  await page.getByRole('link', { name: 'Suivre ma demande' }).click();
  await page
    .getByRole('button', { name: /Changement de fonds/ })
    .first()
    .click();
  await expect(page.getByRole('dialog')).toContainText(/1\s460,00\s€/);
  await expect(page.getByRole('dialog')).toContainText(/876,00\s€/);
  await expectAccessible(page);

  await page.goto('/#/arbitrage');
  await expect(page.getByRole('radio', { name: /Versements volontaires/ })).toBeDisabled();
  await expect(page.getByText('Un changement est déjà en cours')).toBeVisible();
  await expect(page.getByRole('radio', { name: /obligatoires/ })).toBeEnabled();
});

const LIBRE = { codeInvestissement: 'LS', listeSupportDesinvestissement: { supports: [] } };
const VERS_105 = {
  listeSupportInvestissement: {
    supports: [{ codeSupport: 'S105', partMontantSupport: '', pourcentageSupport: 100 }],
  },
};
const GRILLE = { listeSupportDesinvestissement: { supports: [] }, listeSupportInvestissement: { supports: [] } };
const MODES = [
  {
    nom: 'the whole compartment',
    choix: [/libre/, /^Tout/],
    ordre: { ...LIBRE, ...VERS_105, codeTypeArbitrage: 'GES' },
    apres: { 105: expect.any(Number) },
  },
  {
    nom: 'only later payments',
    choix: [/libre/, /^Mes versements/],
    ordre: { ...LIBRE, ...VERS_105, codeTypeArbitrage: 'PAR' },
    dit: "L'épargne déjà placée ne bouge pas. Elle garde ses fonds, mais quitte « Gestion pilotée ».",
    // In January with the interest of a year.
    apres: {
      109: expect.closeTo(3695, -2),
      101: expect.closeTo(1100 / 24.318, 3),
      105: expect.closeTo(250 / 63.05, 3),
    },
  },
  {
    nom: 'a managed contract',
    choix: [/pilotée/, /Prudent/],
    ordre: { ...GRILLE, codeInvestissement: 'DR', codeProfilInvestissement: 'P' },
    choisie: /Gestion choisie\s*Gestion pilotée\s: Prudent/,
    apres: { 109: expect.any(Number), 101: expect.any(Number), 105: expect.any(Number) },
  },
  {
    nom: 'a fixed split',
    choix: [/fixe/],
    ordre: { ...GRILLE, codeInvestissement: 'GE', codeProfilInvestissement: 'E' },
    choisie: /Gestion choisie\s*Répartition fixe/,
    apres: { 109: expect.any(Number), 101: expect.any(Number), 105: expect.any(Number) },
  },
];
for (const { nom, choix, ordre, dit = '', choisie, apres } of MODES) {
  test(`${nom}: what leaves is what was shown, and what is held follows`, async ({ page, demo }) => {
    await openContract(page);
    await choose(page, ...choix);
    if (ordre.codeInvestissement === 'GE') await expect(page.getByRole('main')).toContainText(/Monétaire\s*35,00\s%/);
    await expectReadable(page);
    await goOn(page);
    if (ordre.codeInvestissement === 'LS') {
      await page.getByLabel('Actions Europe').fill('100');
      await expectReadable(page);
      await goOn(page);
    }
    await expect(page).toHaveURL(/pel-recap$/);
    await expect.poll(() => read(page)).toContain(dit);
    await expectReadable(page);
    await confirm(page);
    await confirmByCode(page, demo);
    await expect(page).toHaveURL(/pel-synthese$/);
    expect((await orders(demo)).at(-1)).toMatchObject(ordre);
    await page.getByRole('link', { name: 'Suivre ma demande' }).click();
    await expect(page.getByText('Demande enregistrée').first()).toBeVisible();
    await expectReadable(page);
    if (choisie) {
      await page
        .getByRole('button', { name: /Changement de gestion/ })
        .first()
        .click();
      await expect(page.getByRole('dialog')).toContainText(choisie);
    }

    const [{ arbitrage }] = (await saverOf(page)).operationsPer!;
    await demo.jour({ operation: arbitrage!.referenceOperation, statut: 'CPTA' });
    expect(await held(page)).toEqual(apres);
    await logInTo(page, '/operations', BERNARD);
    await expect(page.getByRole('main')).toContainText('dans votre contrat de retraite');
  });
}

test('what a switch costs stands in the notice of the contract, which opens beside the order', async ({
  page,
  demo,
}) => {
  await prepare(page);
  await page.getByLabel("J'ai lu les documents").check();
  const notice = page.waitForEvent('popup');
  await page.getByRole('button', { name: "Notice d'information" }).click();
  await notice;
  await expect.poll(() => demo.requests(/documentAttache\/7001-NOTICE\/jeton/)).toHaveLength(1);
  await expect(page.getByText('le prix est dans ce document')).toBeVisible();
  await page.getByRole('button', { name: 'Envoyer', exact: true }).click();
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/pel-synthese$/);
});

test('a refused order says why, and can be sent again', async ({ page, demo }) => {
  await prepare(page);
  await confirm(page);
  await demo.fault({ path: `${ORDRE}$`, status: 422, body: { message: 'Ce support est fermé.' }, once: true });
  await confirmByCode(page, demo);
  await expect(page.getByRole('alert')).toContainText('Ce support est fermé.');
  await confirm(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/pel-synthese$/);
});

for (const cut of ['before', 'after'] as const) {
  test(`the answer is lost ${cut} the order is booked: the truth is told, and no second order leaves`, async ({
    page,
    demo,
  }) => {
    await prepare(page);
    await confirm(page);
    await demo.fault({ path: `${ORDRE}$`, cut });
    await confirmByCode(page, demo);
    const title = page.getByRole('heading', { level: 1 });
    const titre = cut === 'after' ? 'Votre demande est enregistrée' : 'Nous ne savons pas';
    await expect(title).toContainText(titre);
    // An order that is found ends as one that was answered.
    await expect(page.getByText(cut === 'after' ? 'quittent' : 'Nous ne la voyons pas')).toBeVisible();
    await expectReadable(page);
    await page.reload();
    await expect(title).toContainText(titre);
    await expect(page.getByRole('button', { name: 'Envoyer', exact: true })).toHaveCount(0);
    await page.goBack();
    await expect(title).toContainText(cut === 'after' ? 'Bonjour' : titre);
    expect(new Set((await orders(demo)).map(({ codeVerify }) => codeVerify)).size).toBe(1);
  });
}

it('who goes back in a contract, and on again, finds what was filled in, until an earlier answer changes', async ({
  page,
  demo,
}) => {
  await openContract(page);
  await choose(page, /libre/, /Une partie/);
  await expectKept(page);
  await goOn(page);
  await choose(page, /Fonds en euros/);
  await page.getByLabel('Combien vendre').fill('40');
  await expectKept(page);
  await goOn(page);
  await page.getByLabel('Monétaire').fill('60');
  await expectKept(page);

  await page.getByRole('link', { name: 'Retour' }).click();
  await page.getByLabel('Combien vendre').fill('50');
  await goOn(page);
  await expect(page.getByLabel('Monétaire')).toHaveValue('');
  // Another part of the contract begins anew.
  for (const adresse of [/pel-choix-source$/, /pel-mode-gestion$/, /arbitrage$/]) {
    await page.getByRole('link', { name: 'Retour' }).click();
    await expect(page).toHaveURL(adresse);
  }
  await choose(page, /Versements obligatoires/);
  await goOn(page);
  await expect(page.getByText('Choisissez une gestion')).toBeVisible();
  // So does who has left.
  await page.getByRole('link', { name: 'Retour' }).click();
  await expect(page.getByRole('radio', { name: /Versements obligatoires/ })).toBeChecked();
  await page.getByRole('link', { name: 'Retour' }).click();
  await expect(page).toHaveURL(/dashboard$/);
  await page.goto('/#/arbitrage');
  await expect(page.getByRole('radio', { name: /Versements obligatoires/ })).not.toBeChecked();
  // Also before the choice of plans was there again.
  await choose(page, /Versements obligatoires/);
  await goOn(page);
  await demo.fault({ path: 'dispositifsEligibles', status: 500 });
  await page.getByRole('link', { name: 'Retour' }).click();
  await page.getByRole('link', { name: "Retour à l'accueil" }).click();
  await expect(page).toHaveURL(/dashboard$/);
  await demo.repair();
  await page.goto('/#/arbitrage');
  await expect(page.getByRole('radio', { name: /Versements obligatoires/ })).not.toBeChecked();

  // A part that has begun to change elsewhere is closed, and chosen no more.
  await choose(page, /Versements obligatoires/);
  await goOn(page);
  const [plan] = (await saverOf(page)).plans;
  const arbitrage = {
    typeReferenceOperation: 'AR',
    referenceOperation: 'AR-1',
    codeCanalOperation: 'INTERNET',
    codeStatutDemande: 'VALIDE',
    gestionFinanciere: {
      codeTypeArbitrage: 'GES',
      libelleTypeArbitrage: 'Tout',
      libelleCompartiment: 'Versements obligatoires',
    },
  };
  const enCours = { idContrat: plan.idContratPER!, numAffilie: plan.numeroAffilieRetraite!, arbitrage };
  await demo.putSaver(BERNARD, { operationsPer: [enCours] });
  await page.getByRole('link', { name: 'Retour' }).click();
  await expect(page.getByRole('radio', { name: /Versements obligatoires/ })).toBeDisabled();
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
});

test('another management drops what was chosen under the last; no step is skipped', async ({ page }) => {
  await prepare(page);
  await page.goto('/#/arbitrage/pel-mode-gestion');
  await expect(page.getByRole('radio', { name: /Une partie/ })).toBeChecked();
  await choose(page, /^Tout/);
  await page.goto('/#/arbitrage/pel-recap');
  await expect(page).toHaveURL(/#\/arbitrage$/);
  await page.goto('/#/arbitrage/pel-choix-source');
  await expect(page).toHaveURL(/#\/arbitrage$/);
  await expect(page.getByRole('radio', { name: /Versements volontaires/ })).toBeChecked();
});

test('without an e-mail address the saver gives one first', async ({ page, demo }) => {
  await demo.putSaver(BERNARD, { individu: { individuProfilDto: { email: '' } } });
  await prepare(page);
  await page.getByLabel("J'ai lu les documents").check();
  await expect(page.getByText("Indiquez l'adresse e-mail")).toBeVisible();
  await expect(page.getByRole('button', { name: 'Envoyer', exact: true })).toBeDisabled();
  await page.getByRole('button', { name: /adresse/ }).click();
  await page.getByRole('dialog').getByRole('textbox').fill('bernard@exemple.fr');
  await page.getByRole('dialog').getByRole('button', { name: 'Continuer' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Fermer' }).click();
  await expect(page.getByRole('button', { name: 'Envoyer', exact: true })).toBeEnabled();
});

for (const fault of [{ status: 500 }, { delay: 60_000 }])
  test(`a contract that does not load is said to be missing, and can be asked again: ${JSON.stringify(fault)}`, async ({
    page,
    demo,
  }) => {
    await page.clock.install();
    await demo.fault({ path: '/compartiments', ...fault });
    await logInTo(page, '/arbitrage', BERNARD);
    await expect.poll(async () => (await demo.requests(/compartiments/)).length).toBeGreaterThan(0);
    await page.clock.runFor(10_000);
    await expect(page.getByRole('alert')).toContainText("n'ont pas pu s'afficher");
    await expectReadable(page);
    await demo.repair();
    await page.getByRole('button', { name: 'Réessayer' }).click();
    await expect(page.getByRole('radio')).toHaveCount(2);
    await expect(page.getByRole('alert')).toHaveCount(0);
  });

test('answers with holes invent no amount', async ({ page, demo }) => {
  await demo.putSaver(BERNARD, { trous: 'absent' });
  // `estIndividuPER` is one of the holes.
  await page.route('**/api/individu', async (route) => {
    const response = await route.fetch();
    await route.fulfill({ response, json: { ...(await response.json()), estIndividuPER: true } });
  });
  await openContract(page);
  await choose(page, /libre/, /Une partie/);
  await goOn(page);
  await choose(page, /Fonds en euros/);
  await expectReadable(page);
  await goOn(page);
  await page.getByLabel('Monétaire').fill('100');
  await goOn(page);
  await expect(page.getByRole('main')).not.toContainText('€');
  await confirm(page);
  // What nobody can tell in euros is signed as a share.
  await expect(page.getByRole('dialog')).toContainText(/100,00\s% de «\sFonds en euros\s»/);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/pel-synthese$/);
});

test('what a step needs and does not get can be asked again', async ({ page, demo }) => {
  await openContract(page);
  await demo.fault({ path: '/grillePilotee', status: 500 });
  await choose(page, /fixe/);
  await expect(page.getByRole('alert')).toBeVisible();
  await goOn(page);
  await expect(page.getByRole('alert')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Envoyer', exact: true })).toBeDisabled();
  await demo.repair();
  await page.getByRole('button', { name: 'Réessayer' }).click();
  await confirm(page);
});

test('the management of today is no change, but for who holds other funds than it wants', async ({ page }) => {
  await openContract(page);
  const actuel = page.getByText("C'est votre choix actuel.");
  await choose(page, /pilotée/, /Équilibré/);
  await expect(actuel).toBeVisible();
  await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();
  await choose(page, /Prudent/);
  await expect(actuel).toHaveCount(0);

  await logOut(page);
  await logInTo(page, '/arbitrage', '80123456');
  await page.getByRole('radio', { name: /Contrat de retraite/ }).check();
  await goOn(page);
  await expect(page.getByText("Aujourd'hui : Gestion pilotée, Équilibré", { exact: true })).toBeVisible();
  await choose(page, /pilotée/, /Équilibré/);
  await goOn(page);
  await expect(page.getByRole('heading', { name: 'Vérifiez' })).toBeVisible();
});

test('under free management no profile is told', async ({ page }) => {
  await logInTo(page, '/arbitrage', '65432178');
  await page.getByRole('radio', { name: /CR-7005/ }).check();
  await goOn(page);
  await expect(page.getByText("Aujourd'hui : Gestion libre", { exact: true })).toBeVisible();
  await choose(page, /pilotée/, /Prudent/);
  await goOn(page);
  await page.getByText("Où est cette épargne aujourd'hui").click();
  await expect(page.getByText('Gestion libre', { exact: true })).toBeVisible();
});

test('funds that could not be loaded are not told to be none', async ({ page, demo }) => {
  await openContract(page);
  await choose(page, /libre/, /Une partie/);
  await goOn(page);
  await choose(page, /Fonds en euros/);
  await goOn(page);
  for (const path of ['supportsEligibles', 'stocks']) {
    await demo.fault({ path, status: 500 });
    await page.reload();
    await expect(page.getByRole('alert')).toContainText("n'ont pas pu s'afficher");
    await expect(page.locator('body')).not.toContainText(/Aucun fonds|«\s*»/);
    await demo.repair();
    await page.getByRole('button', { name: 'Réessayer' }).click();
    await expect(page.getByText('depuis « Fonds en euros »')).toBeVisible();
    await expect(page.getByLabel('Monétaire')).toBeVisible();
  }
});

test('an annuity that is asked for takes what changes funds, and says so before', async ({ page, demo }) => {
  const { plans } = await saverOf(page);
  const rente = { periodicite: 'A', isReversible: false };
  const demande = { statut: 'INIT' as const, type: 'GED_PER_RENTE', activites: [{ codeSousMotif: 'RENT' }] };
  await demo.putSaver(BERNARD, {
    demandes: [{ ...demande, id: 'R', idContrat: '7001', rente, completeLe: plans[0].ouvertLe }],
  });
  await prepare(page);
  await expect(page.getByText("Si c'est pour ce contrat, cet argent en fera partie")).toBeVisible();
  await expectReadable(page);
  await confirm(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/pel-synthese$/);

  await demo.jour({ jour: joursOuvresApres(jour(), 2) });
  await logInTo(page, '/demande-rente', BERNARD);
  await expect(page.getByText('Ce contrat change de fonds, pendant quelques jours')).toBeVisible();
  // What is left in it meanwhile is not all that becomes an annuity.
  await expect.poll(() => read(page)).not.toContain('€');
  await expectReadable(page);

  await demo.jour({ jours: 14 });
  const [lettre] = (await saverOf(page)).evenements!.filter(({ codeProduit }) => /RENTE/.test(codeProduit));
  expect(JSON.parse(lettre.data!).MT_RENTE / 0.04).toBeGreaterThan(19_000);
  await logInTo(page, '/operations', BERNARD);
  await expect(page.getByText('Changement de fonds terminé dans votre contrat de retraite')).toBeVisible();
  await expectReadable(page);
});

it('who changes where later payments go reads that one under way may go there too', async ({ page, demo }) => {
  const aussi = page.getByText('Un versement déjà demandé peut aller dans ces fonds aussi.');
  const choisir = async (quoi: RegExp, compartiment?: RegExp) => {
    await openContract(page, compartiment);
    await choose(page, /libre/, quoi);
    await goOn(page);
    await page.getByLabel('Actions Europe').fill('100');
    await goOn(page);
    await expect(page.getByLabel("J'ai lu les documents")).toBeVisible();
  };
  await choisir(/^Mes versements/);
  await expect(aussi).toHaveCount(0);
  const verser = (codeStatutDemande: string) => {
    const versement = { codeTypeVersement: 'VVL', codeStatutDemande, referenceOperation: 'V-1' } as VersementPer;
    return demo.putSaver(BERNARD, { operationsPer: [{ idContrat: '7001', numAffilie: 'A-551', versement }] });
  };
  // One that is accepted stays as it was signed.
  await verser('VALIDE');
  await choisir(/^Mes versements/);
  await expect(aussi).toHaveCount(0);
  await verser('FIN_SAISIE');
  // The employer alone pays in there.
  await choisir(/^Tout/, /Versements obligatoires/);
  await expect(aussi).toHaveCount(0);
  for (const quoi of [/^Tout/, /^Mes versements/]) {
    await choisir(quoi);
    await expect(aussi).toHaveCount(1);
  }
  await confirm(page);
  await confirmByCode(page, demo);
  await expect(page).toHaveURL(/pel-synthese$/);
  await expect(aussi).toHaveCount(1);
});
