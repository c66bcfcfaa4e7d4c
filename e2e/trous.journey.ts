import { type Page } from '@playwright/test';
import { SAVERS } from '../demo-backend/savers/index.ts';
import { expect, expectAccessible, goOn, it, logIn, logInTo, read, resterDansLAnnee } from './support.ts';

const BERNARD = '23456781';
const CAMILLE = '12345678';
const SOFIA = '71234568';
const JEANNE = '83456712';
const LUCIE = '80123456';
const LEO = '92345678';
const YANIS = '68024179';

for (const trous of ['null', 'absent'] as const) {
  it(`answers whose optional members are ${trous} leave every page standing, and no figure invented`, async ({
    page,
    demo,
  }) => {
    const crashes: string[] = [];
    page.on('pageerror', ({ message }) => crashes.push(message));
    const main = page.getByRole('main');
    await demo.putSaver(CAMILLE, { trous });

    await logIn(page);
    await expect(main).toContainText(/51\s446,57\s€/);
    // Due dates are missing: what is free now is known all the same.
    await expect(main).toContainText(/Maintenant\s*15\s314,95\s€/);
    await expect(main).toContainText(/Date non communiquée\s*36\s131,62\s€/);
    await expect(main).toContainText('Ajouté par votre entreprise');
    await expectAccessible(page);

    await page.goto('/#/dispositif/PEE501');
    await expect(main).toContainText('Disponible maintenant');
    await expect(main).toContainText('Risque non communiqué');
    await expect(main).not.toContainText('de gain');
    await main.getByRole('link', { name: 'Actions Monde' }).click();
    await expect(page.getByText('Nombre de parts')).toBeVisible();

    await page.goto('/#/arbitrage');
    await page.getByRole('radiogroup').getByText('Ateliers du Lac').click();
    await page.getByRole('button', { name: 'Continuer' }).click();
    await expect(main).toContainText('Actions Monde');

    await page.goto('/#/rachat');
    await page.getByRole('button', { name: 'Retirer cet argent' }).click();
    await page.getByRole('radio', { name: /^Tout/ }).check();
    await page.getByRole('button', { name: 'Continuer' }).click();
    // Neither an account nor an address is known: no money leaves for nowhere.
    await expect(page.getByRole('alert')).toContainText('Nous ne savons pas où envoyer votre argent');
    await expect(page.getByRole('button', { name: 'Continuer' })).toBeDisabled();

    // The plans don't say whether they take money.
    await page.goto('/#/versement');
    await expect(main).toContainText("Aucun de vos plans n'accepte de versement");
    await page.goto('/#/versement/abondement/PEE501');
    await expect(main).toContainText('Ce que votre entreprise ajoute');

    await page.goto('/#/profil/coordonnees-bancaires');
    await page.getByRole('button', { name: 'Ajouter un compte' }).first().click();
    await expect(page.getByLabel('IBAN')).toBeVisible();
    expect(crashes).toEqual([]);
  });
}

it('optional calls that answer nothing at all take nothing else with them', async ({ page, demo }) => {
  const optional = 'projetsDivep|alertes|operations|abondement|salaries|logo|demandes|historique|devices';
  await demo.fault({ path: `/api/.*(${optional})`, status: 200, body: '' });
  await logIn(page);
  const main = page.getByRole('main');
  await expect(main).toContainText(/51\s446,57\s€/);
  await expect(main).toContainText(/À la retraite\s*26\s756,15\s€/);
  await page.goto('/#/dispositif/PEE501');
  await expect(main).toContainText('Actions Monde');
});

/** What pages show whatever side call fails, and in how many places they then say so. */
const TIENNENT: { adresse: string; login: string; montre: RegExp[]; appels: Record<string, number> }[] = [
  {
    adresse: 'dashboard',
    login: JEANNE,
    montre: [/Retrait environ 1 165,60 € Demande acceptée Arrive le \d/],
    appels: { 'api/demandes$': 1 },
  },
  {
    adresse: 'dispositif/PEE501',
    login: CAMILLE,
    montre: [/Disponible maintenant .* Actions Monde/],
    appels: { 'api/individu/operations': 1 },
  },
  {
    adresse: 'operation-en-cours/remboursement',
    login: JEANNE,
    montre: [
      /Retrait environ 1 165,60 € Demande acceptée Arrive le \d/,
      /2 500,00 € Demande enregistrée 1 Fait : Demande enregistrée .* Les documents de cette demande ne s'affichent pas/,
    ],
    appels: { 'api/demandes$': 1 },
  },
  {
    adresse: 'operation-en-cours/remboursement',
    login: JEANNE,
    montre: [/Retrait environ 1 165,60 € Demande acceptée .* Nous n'avons pas pu trouver les jours/],
    appels: { 'api/salaries': 1, parametres: 1 },
  },
  {
    adresse: 'operations?opeIndId=J-ARB-1',
    login: JEANNE,
    montre: [/Montant du changement 500,00 € \* .* Nous n'avons pas pu trouver les jours/],
    appels: { 'api/fonds/dateVl': 1 },
  },
  {
    adresse: 'operations?opeIndId=J-VERS-CHQ',
    login: JEANNE,
    montre: [/Nous attendons votre chèque .* Les documents de cette demande ne s'affichent pas/],
    appels: { 'api/demandes$': 1 },
  },
  {
    adresse: 'operations?opeIndId=J-INT',
    login: JEANNE,
    montre: [/jusqu'à quand cet argent sera bloqué\. .* Sera placé dans « PEE » 1 000,00 €/],
    appels: { 'api/individu/dispositifs': 1 },
  },
  {
    adresse: 'operations?filtreOp=vek',
    login: JEANNE,
    montre: [/Épargne salariale, PERCO et PER collectif Contrat de retraite/],
    appels: { CRMS16: 1, 'per/typesOperations': 0 },
  },
  {
    adresse: 'profil/coordonnees-bancaires',
    login: SOFIA,
    montre: [/Compte où vous recevez votre argent FR76 .* Compte prélevé pour vos versements FR76/],
    appels: { 'api/demandes$': 2 },
  },
  {
    adresse: 'profil/coordonnees',
    login: SOFIA,
    montre: [/4 rue des Tilleuls .* Changer d'adresse e-mail .* Changer de numéro de mobile/],
    appels: { 'api/demandes$': 1, 'api/entreprise/': 0, 'public/pays': 0 },
  },
  {
    adresse: 'profil/etat-civil',
    login: SOFIA,
    montre: [/Nom Renaud Prénom Sofia/],
    appels: { 'api/demandes$': 1, parametres: 1, 'api/salaries': 1, 'public/pays': 0 },
  },
  {
    adresse: 'profil/preferences-contact',
    login: SOFIA,
    montre: [/Recevoir mes relevés en ligne Notre lettre .* Autres services/],
    appels: { parametres: 0 },
  },
  {
    adresse: 'profil/consentements',
    login: SOFIA,
    montre: [/WeSave .* Utiliser mes données pour estimer ma retraite/],
    appels: { 'api/entreprise/': 1, 'individu/abonnements': 1 },
  },
  {
    adresse: 'profil/entreprises',
    login: SOFIA,
    montre: [/Ateliers du Lac .* Fonderie Morel/],
    appels: { 'api/demandes$': 1, parametres: 1 },
  },
  {
    adresse: 'profil/operations/S-VVP?type=versement',
    login: SOFIA,
    montre: [/150,00 € dont 0,60 € de frais Rythme Chaque mois .* Arrêter/],
    appels: { 'api/(individu/entreprises|entreprise/)': 2, 'api/individu/dispositifs': 1, 'api/salaries': 1 },
  },
  {
    adresse: 'versement',
    login: LUCIE,
    montre: [/Pour un projet dans 5 ans ou plus/],
    appels: { 'api/alertes': 0, 'per/contrats$': 1 },
  },
  {
    adresse: 'versement/abondement',
    login: LUCIE,
    montre: [/Encore possible 577,92 €/],
    appels: { 'api/alertes': 0, 'per/contrats$': 0, 'api/individu/operations': 1 },
  },
  {
    adresse: 'versement/donnees-fiscales',
    login: LUCIE,
    montre: [/Vos versements déductibles/],
    appels: { 'api/alertes': 0, 'per/contrats$': 0 },
  },
];

for (const { adresse, login, montre, appels } of TIENNENT) {
  it(`${adresse} stands without ${Object.keys(appels)[0]}`, async ({ page, demo }) => {
    // What an employer still adds is told until late in December.
    if (adresse === 'versement/abondement') await resterDansLAnnee(demo);
    await logInTo(page, `/${adresse}`, login);
    const reessayer = page.getByRole('button', { name: 'Réessayer' });
    for (const [path, places] of Object.entries(appels)) {
      await demo.fault({ path, status: 500 });
      await page.reload();
      for (const texte of montre) await expect.poll(() => read(page.locator('body')), path).toMatch(texte);
      await expect(reessayer, path).toHaveCount(places);
      await demo.repair();
      for (let reste = places; reste > 0; reste--) await reessayer.first().click();
      await expect(reessayer, path).toHaveCount(0);
    }
  });
}

const ouvrir =
  (...boutons: (string | RegExp)[]) =>
  async (page: Page) => {
    for (const name of boutons) await page.getByRole('button', { name }).click();
  };

/** What a flow asks first, and a call on which that answer rests. */
const GARDENT = [
  { adresse: 'versement', login: LUCIE, choix: /projet/, appel: 'api/entreprise/501$' },
  { adresse: 'versement', login: LUCIE, choix: /retraite/, appel: 'per/contrats$' },
  { adresse: 'demande-transfert-entrant', login: CAMILLE, choix: /de votre groupe/, appel: 'api/entreprise/501$' },
];

for (const { adresse, login, choix, appel } of GARDENT) {
  it(`${adresse} keeps what was chosen where ${appel} fails`, async ({ page, demo }) => {
    const plans = SAVERS[login].plans.filter(({ codeRegroupement }) => codeRegroupement !== 'ER');
    await demo.putSaver(login, { plans, entreprises: { '501': { flagGroupeTova: true } } });
    await logInTo(page, `/${adresse}`, login);
    await page.getByRole('radio', { name: choix }).check();
    await goOn(page);
    const titre = page.getByRole('heading', { level: 1 });
    const [ici, question] = [page.url(), await read(titre)];
    await demo.fault({ path: appel, status: 500 });
    await page.reload();
    await expect(page.getByText("Cette page n'a pas pu s'afficher")).toBeVisible();
    await demo.repair();
    await page.getByRole('button', { name: 'Réessayer' }).click();
    await expect(titre).toHaveText(question);
    expect(page.url()).toBe(ici);
  });
}

/** Behind one failed call: what is shown and said, and what comes back once it answers. */
const REVIENNENT: {
  adresse: string;
  login: string;
  appel: string;
  montre: RegExp;
  revient: RegExp;
  ouvrir?: (page: Page) => Promise<void>;
}[] = [
  {
    adresse: 'profil/coordonnees-bancaires',
    login: SOFIA,
    appel: 'api/pco',
    ouvrir: ouvrir("Voir l'autorisation de prélèvement"),
    montre: /En vigueur .* pas pu vérifier si vous pouvez retirer cette autorisation/,
    revient: /Retirer mon autorisation/,
  },
  ...['api/individu/dispositifs', 'per/1002/operations'].map((appel) => ({
    adresse: 'demande-rente',
    login: BERNARD,
    appel,
    montre: /Demander une rente .* L'argent de votre contrat ne s'affiche pas/,
    revient: /19 250,80 €/,
  })),
  {
    adresse: 'upload?reference=J-DS-1',
    login: JEANNE,
    appel: 'api/individu/operations',
    montre: /Compromis de vente .* nous devons d'abord retrouver votre retrait/,
    revient: /Annuler ma demande/,
  },
  // The reasons of other requests are not needed there.
  ...['attestationSimplifiee', 'juridique/referentiels|ATTESTATION-SIMPLIFIEE'].map((appel) => ({
    adresse: 'upload?reference=Y-DS-1',
    login: YANIS,
    appel,
    montre: /Une seule attestation peut parfois remplacer ces documents .* Notification d'invalidité/,
    revient: /Envoyer une seule attestation .* Notification d'invalidité/,
  })),
  {
    adresse: 'dispositif/PERCO501/pilotee/9102',
    login: CAMILLE,
    appel: 'graphPilote',
    montre: /répartition n'a pas pu s'afficher.* Équilibré .* septembre \d+ .*Changer le risque/,
    revient: /Années avant la date visée/,
  },
  {
    adresse: 'dispositif/PERCO501/nonPilotee',
    login: SOFIA,
    appel: 'api/entreprise/501',
    montre: /n'a pas pu s'afficher.* Horizon Sérénité/,
    revient: /Gain ou perte/,
  },
  {
    adresse: 'profil/guide-tarifaire',
    login: LUCIE,
    appel: 'CONDITIONTARIFAIRE',
    montre: /Ateliers du Lac .* Ces documents ne s'affichent pas/,
    revient: /Conditions tarifaires/,
  },
  {
    adresse: 'mes-outils/calculettes',
    login: CAMILLE,
    appel: 'api/entreprise/501',
    montre: /n'a pas pu s'afficher.* Me constituer un capital/,
    revient: /Ma retraite/,
  },
  {
    adresse: 'dashboard',
    login: CAMILLE,
    appel: 'aide/config',
    montre: /Questions fréquentes .*Les vidéos et les fiches ne s'affichent pas/,
    revient: /Fiches à télécharger/,
  },
  {
    adresse: 'customerService',
    login: CAMILLE,
    appel: 'unreadCount',
    montre: /pas pu vérifier si vous avez un nouveau message/,
    revient: /Vous avez un message non lu/,
  },
];

for (const { adresse, login, appel, montre, revient, ouvrir } of REVIENNENT) {
  it(`${adresse} says what it lacks without ${appel}, and asks again`, async ({ page, demo }) => {
    await logInTo(page, `/${adresse}`, login);
    await demo.fault({ path: appel, status: 500 });
    await page.reload();
    await ouvrir?.(page);
    const lire = () => read(page.locator('body'));
    await expect.poll(lire).toMatch(montre);
    expect(await lire()).not.toMatch(revient);
    await demo.repair();
    const reessayer = page.getByRole('button', { name: 'Réessayer' });
    await reessayer.click();
    await expect(reessayer).toHaveCount(0);
    await expect.poll(lire).toMatch(revient);
  });
}

it('what opens other pages stays open while nobody knows whether it is', async ({ page, demo }) => {
  await logInTo(page, '/dispositif/PEE501', LUCIE);
  const dialog = page.getByRole('dialog');
  for (const [menu, appel, entrees] of [
    ['Autres opérations', 'per/contrats|parametres', ['Demander une rente', "Transférer une épargne d'ailleurs"]],
    ['Mes outils', 'api/entreprise/', ['Estimer ma retraite', 'Offres de nos partenaires']],
  ] as const) {
    await demo.fault({ path: appel, status: 500 });
    await page.reload();
    await ouvrir('Agir', menu)(page);
    for (const name of entrees) await expect(dialog.getByRole('link', { name })).toBeVisible();
  }
  await page.goto('/#/customerService');
  const main = page.getByRole('main');
  await expect(main.getByRole('link', { name: 'Voir comment faire' })).toBeVisible();
  await expect(main.getByRole('link', { name: 'Ouvrir ma messagerie' })).toBeVisible();
  await expect(main.getByRole('button', { name: 'Écrire un message' })).toBeVisible();
});

for (const [adresse, login, path, montre] of [
  ['versement', LUCIE, 'api/alertes', /Pour un projet dans 5 ans ou plus/],
  ['versement', LUCIE, 'per/contrats$', /Pour un projet dans 5 ans ou plus/],
  ['operation-en-cours/remboursement', JEANNE, 'api/demandes$', /Retrait environ 1 165,60 € Demande acceptée/],
  ['operation-en-cours/remboursement', JEANNE, 'api/salaries', /Retrait environ 1 165,60 € Demande acceptée/],
] as const) {
  it(`${adresse} waits some seconds for ${path}, not for a minute`, async ({ page, demo }) => {
    await logIn(page, login);
    await page.goto('about:blank');
    await demo.fault({ path, delay: 60_000 });
    await page.clock.install();
    await page.goto(`/#/${adresse}`);
    let secondes = 0;
    const lire = async () => {
      await page.clock.runFor(1_000);
      secondes++;
      return read(page.locator('body'));
    };
    await expect.poll(lire, { intervals: [200] }).toMatch(montre);
    expect(secondes).toBeLessThan(30);
    await demo.repair();
  });
}

it('who asks again for what is missing around an operation keeps the operation', async ({ page, demo }) => {
  await logIn(page, JEANNE);
  await demo.fault({ path: 'api/demandes$', status: 500 });
  await page.goto('/#/operations?opeIndId=J-VERS-CHQ');
  const details = page.getByRole('dialog');
  await expect(details).toContainText("Les documents de cette demande ne s'affichent pas");
  await demo.repair();
  await demo.fault({ path: 'J-VERS-CHQ', status: 500 });
  await details.getByRole('button', { name: 'Réessayer' }).click();
  const bordereau = details.getByRole('button', { name: 'Télécharger le bordereau' });
  await expect(bordereau).toBeVisible();
  await expect(details.getByRole('button', { name: 'Réessayer' })).toHaveCount(0);

  // Of a contract the slip is asked for by itself.
  await demo.fault({ path: 'telechargementBordereauCheque', status: 500 });
  await page.goto('/#/operations?filtreOp=per');
  await page.getByRole('button', { name: /^Voir les \d autres/ }).click();
  await page.getByRole('button', { name: /^Versement .*300,00/ }).click();
  await expect(details).toContainText('pas pu ouvrir le bordereau');
  await demo.repair();
  await details.getByRole('button', { name: 'Réessayer' }).click();
  await expect(bordereau).toBeVisible();
});

/** From now on, the first record of such an answer that has one of these members lacks it. */
async function oublier(page: Page, appel: RegExp, ...membres: string[]) {
  const oublierDans = (valeur: unknown, membre: string): boolean => {
    if (typeof valeur !== 'object' || !valeur) return false;
    if (membre in valeur) return delete (valeur as Record<string, unknown>)[membre];
    return Object.values(valeur).some((autre) => oublierDans(autre, membre));
  };
  await page.route(appel, async (route) => {
    const response = await route.fetch();
    const json = await response.json();
    for (const membre of membres) oublierDans(json, membre);
    await route.fulfill({ response, json });
  });
}
const INDIVIDU = /api\/individu$/;
const INVENTE = /undefined|NaN|null €|Invalid Date/;

for (const [adresse, login, appel, membre, montre] of [
  ['operations', JEANNE, INDIVIDU, 'id', /Récent .* Retrait payé/],
  ['rachat', CAMILLE, INDIVIDU, 'idEntreprise', /Retirer cet argent/],
  ['rachat', CAMILLE, /juridique\/deblocages/, 'codeMotifPrincWebVek', /Un autre événement .* Achat de la résidence/],
  ['rachat', CAMILLE, /juridique\/deblocages/, 'codeSousMotif', /J'achète mon logement Achat/],
  ['versement', CAMILLE, INDIVIDU, 'idEntreprise', /Pour un projet dans 5 ans ou plus/],
  ['versement/abondement', CAMILLE, INDIVIDU, 'idEntreprise', /versez, Ateliers du Lac .* Ajouté par l'entreprise/],
  ['profil/coordonnees', SOFIA, INDIVIDU, 'individuProfilDto', /4 rue des Tilleuls .* adresse e-mail/],
  ['profil/preferences-contact', SOFIA, INDIVIDU, 'individuProfilDto', /Recevoir mes relevés en ligne/],
  ['profil/documents-per', BERNARD, /per\/contrats$/, 'idEntreprise', /Fonderie Morel .* n'a pas pu s'afficher/],
  ['customerService/mailbox', CAMILLE, /smb\/messages/, 'pagesize', /Votre relevé annuel/],
  ['dispositif/PERCO501', CAMILLE, /dispositifs\/historique/, 'montant', /Évolution de votre épargne .* Vos fonds/],
] as const) {
  it(`${adresse} stands without ${membre}`, async ({ page }) => {
    await oublier(page, appel, membre);
    await logInTo(page, `/${adresse}`, login);
    await expect.poll(() => read(page.locator('body'))).toMatch(montre);
    await expect.poll(() => read(page.locator('body'))).not.toMatch(INVENTE);
  });
}

it('a fund that leads nowhere, or into one without a name, keeps no money from being moved', async ({ page }) => {
  await oublier(page, /dispositifsEligibles/, 'dispositifsCible', 'libelle');
  await logInTo(page, '/arbitrage', CAMILLE);
  await page.getByRole('radio', { name: /Ateliers du Lac/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: /Actions Monde/ }).check();
  await page.getByLabel('Montant à déplacer').fill('100');
  await goOn(page);
  await page.getByRole('button', { name: 'Tout ici' }).first().click();
  await goOn(page);
  await expect.poll(() => read(page)).toMatch(/100,00 € quittent « Actions Monde » pour « 101 »/);
  await expect.poll(() => read(page)).not.toMatch(INVENTE);
});

for (const [cas, codeFrequence, montre] of [
  ['not told', undefined, /150,00 € dont 0,60 € de frais Prochaine fois .* Ateliers du Lac/],
  ['not known', 'Bimensuelle', /150,00 € dont 0,60 € de frais Rythme Bimensuelle Prochaine fois/],
] as const) {
  it(`a regular payment whose rhythm is ${cas} can be seen and stopped`, async ({ page }) => {
    await page.route('**/versementsVolontairesProgrammes*', async (route) => {
      const response = await route.fetch();
      const json = await response.json();
      for (const programme of json.vvpOperation) programme.codeFrequence = codeFrequence;
      await route.fulfill({ response, json });
    });
    await logInTo(page, '/profil/operations/S-VVP?type=versement', SOFIA);
    await expect.poll(() => read(page.getByRole('main'))).toMatch(montre);
    await expect(page.getByRole('button', { name: /^Arrêter/ })).toBeEnabled();
  });
}

it('a payment and a letter open before it is known what is under way', async ({ page }) => {
  await page.route('**/api/individu/operations?*', () => undefined);
  await logIn(page, LEO);
  for (const [adresse, titre] of [
    ['versement', 'Pourquoi versez-vous ?'],
    ['prime/L-INT', 'Votre entreprise vous écrit'],
  ] as const) {
    await page.goto(`/#/${adresse}`);
    // Sooner than a page stops waiting for what it can do without.
    await expect(page.getByRole('heading', { level: 1, name: titre })).toBeVisible({ timeout: 8_000 });
  }
});
