import { type Locator, type Page } from '@playwright/test';
import { FONDS } from '../demo-backend/fonds.ts';
import { jour } from '../demo-backend/jours.ts';
import type { Saver } from '../demo-backend/savers/saver.ts';
import type { Instruction, Operation } from '../src/app/core/operation/operation.model.ts';
import { getPlace, LOSSES, SANS_NAVIGATEUR, openPlace, type Place, type Submission } from './losses.ts';
import { type Demo, expect, goOn, logIn, test, typeOnKeypad } from './support.ts';

const CAMILLE = '12345678';
const SOFIA = '71234568';
const LUCIE = '80123456';
const JEANNE = '83456712';
const LEO = '92345678';

interface Envoi extends Pick<Submission, 'path' | 'method'> {
  login: string;
  /** Up to the last page, which is there at the end. */
  open(page: Page): Promise<void>;
  /** From there to the button that sends; with a code, that of `typeCode`. */
  prepare(tab: Page, demo: Demo): Promise<Locator>;
  /** How many of them the back end holds: orders, if nothing else is said. */
  count?(saver: Saver): number;
  /** A second tab sees that it is done, and offers nothing to send. */
  isSeen?: boolean;
  /** The tab tells the truth: in the title, if nothing else is said. */
  expectTold?(tab: Page, isHeld: boolean): Promise<void>;
  /** An order of the same kind, given by phone. */
  autre?: Partial<Operation>;
}

/** Waits for the text on the page, or in the place where the saver would look, which `look` opens. */
async function expectText(tab: Page, text: RegExp, look: Locator) {
  const told = tab.getByText(text).filter({ visible: true }).first();
  await expect(async () => {
    if (!(await told.isVisible())) await look.click({ timeout: 1_000 });
    await expect(told).toBeVisible({ timeout: 5_000 });
  }).toPass();
}

const countOrders = ({ operations = [], operationsPer = [] }: Saver) => operations.length + operationsPer.length;

const expectTitle = (tab: Page, isHeld: boolean) =>
  expect(tab.getByRole('heading', { level: 1 })).toHaveText(
    isHeld ? /est enregistrée|est déjà partie/ : 'Nous ne savons pas si votre demande est arrivée',
  );

/** The code that has just been sent, up to the button that sends it back. */
async function typeCode(tab: Page, demo: Demo): Promise<Locator> {
  await tab.getByLabel('Code envoyé').waitFor();
  await tab.getByLabel('Code envoyé').fill((await demo.messages()).at(-1)!.code!);
  return tab.getByRole('dialog').getByRole('button', { name: 'Confirmer' });
}

const PAPIERS = '/#/upload?reference=J-DS-1';

const countDemandes = ({ demandes = [] }: Saver) => demandes.length;

/** Chooses one file for each document, up to the button that sends them. */
async function choosePapers(tab: Page, papers: number, name: string): Promise<Locator> {
  const champs = tab.locator('input[type=file]');
  for (let i = 0; i < papers; i++) {
    await champs.nth(i).setInputFiles({ name: `${i}.pdf`, mimeType: 'application/pdf', buffer: Buffer.alloc(10, 1) });
  }
  return tab.getByRole('button', { name });
}

/** Ticks the box, up to the button that sends. */
async function sign(tab: Page, demo: Demo): Promise<Locator> {
  await tab.getByRole('checkbox').check();
  await tab.getByRole('button', { name: 'Envoyer', exact: true }).click();
  return typeCode(tab, demo);
}

const press = (tab: Page, name: string) => tab.getByRole('button', { name, exact: true }).click();

/** A page of the profile shows what it holds, or says that nobody knows. */
const inProfile = (chemin: string, valeur: string): Required<Pick<Envoi, 'login' | 'open' | 'expectTold'>> => ({
  login: SOFIA,
  open: async (page) => void (await page.goto(`/#/profil/${chemin}`)),
  async expectTold(tab, isHeld) {
    if (!tab.url().endsWith(chemin)) await tab.goto(`/#/profil/${chemin}`);
    if (isHeld) await expect(tab.locator('main')).toContainText(valeur);
    else await expect(tab.getByRole('alert').filter({ hasText: 'pas reçu de réponse' })).toBeVisible();
    if (!isHeld) await expect(tab.getByText(valeur)).toHaveCount(0);
  },
});

/** Changes of the saver's own record: the newest holds, however often it left. */
const DOSSIER: Record<string, Envoi> = {
  address: {
    ...inProfile('coordonnees', '1 RUE NEUVE'),
    path: /individu\/adresse$/,
    method: 'PUT',
    async prepare(tab, demo) {
      await press(tab, "Changer d'adresse");
      await tab.getByLabel('Numéro et rue').fill('1 rue neuve');
      await tab.getByLabel('Code postal').fill('69003');
      await tab.getByLabel('Ville').fill('Lyon');
      await press(tab, 'Continuer');
      return typeCode(tab, demo);
    },
    count: ({ individu }) => Number(individu.adressePrincipaleDto?.voie === '1 RUE NEUVE'),
  },
  'bank account': {
    ...inProfile('coordonnees-bancaires', 'FR14 2004 1010 0505 0001 3M02 606'),
    path: /individu\/iban$/,
    method: 'PUT',
    async prepare(tab, demo) {
      await tab.getByRole('button', { name: /^Changer de compte.*recevez/ }).click();
      await tab.getByLabel('IBAN').fill('FR14 2004 1010 0505 0001 3M02 606');
      await tab.getByLabel('BIC').fill('AGRIFRPP');
      await press(tab, 'Continuer');
      await tab.getByRole('heading', { name: 'À quoi servira ce compte ?' }).waitFor();
      await press(tab, 'Continuer');
      return typeCode(tab, demo);
    },
    count: ({ individu }) => (individu.ibanDto ?? []).filter(({ iban }) => iban.startsWith('FR14')).length,
  },
  'retirement date': {
    ...inProfile('entreprises', 'Votre date de retraite est enregistrée'),
    path: /demande\/dateRetraite/,
    async prepare(tab) {
      await press(tab, 'Déclarer ma date de retraite');
      await tab.getByLabel('Date de votre départ').fill('2026-01-31');
      return tab.getByRole('button', { name: 'Continuer' });
    },
    count: ({ demandes = [] }) => demandes.length,
  },
  'e-mail address': {
    ...inProfile('coordonnees', 'neuf@exemple.fr'),
    path: /majEmail/,
    method: 'PUT',
    async prepare(tab) {
      await press(tab, "Changer d'adresse e-mail");
      await tab.getByLabel('Adresse e-mail').fill('neuf@exemple.fr');
      return tab.getByRole('button', { name: 'Continuer' });
    },
    count: ({ individu }) => Number(individu.individuProfilDto.email === 'neuf@exemple.fr'),
  },
  consent: {
    ...inProfile('consentements', ''),
    path: /individuConsentements\/update/,
    method: 'PUT',
    prepare: (tab) => Promise.resolve(tab.getByRole('checkbox', { name: 'Simulateur de placement' })),
    count: ({ consentements = [] }) =>
      consentements.filter(({ nomProduit, statut }) => statut && nomProduit === 'CONSENTEMENT-TOM').length,
    async expectTold(tab, isHeld) {
      await tab.goto('/#/profil/consentements');
      await expect(tab.getByRole('checkbox', { name: 'Simulateur de placement' })).toBeChecked({ checked: isHeld });
      await expect(tab.getByRole('alert').filter({ hasText: 'pas reçu de confirmation' })).toHaveCount(isHeld ? 0 : 1);
    },
  },
  password: {
    ...inProfile('mot-de-passe', ''),
    path: /changerMotDePasse$/,
    method: 'PUT',
    async prepare(tab, demo) {
      await typeOnKeypad(tab, demo, '049527');
      for (const champ of ['Nouveau mot de passe', 'Le même']) {
        await tab.getByLabel(champ).click();
        await typeOnKeypad(tab, demo, '730618');
      }
      return tab.getByRole('button', { name: 'Enregistrer' });
    },
    count: ({ password }) => Number(password === '730618'),
    // The copy of a tab learns it by the old one, which is no good any more.
    expectTold: (tab) =>
      expect(
        tab.getByText(/est changé|est enregistrée|Nous ne savons pas si|actuel n'est pas le bon/).first(),
      ).toBeVisible(),
  },
  'password, by a mailed link': {
    login: SOFIA,
    path: /public\/resetPassword$/,
    async open(page) {
      await page.request.post('/public/passwordPerdu', { data: { login: SOFIA } });
      const { code } = (await (await page.request.get('/demo/codes')).json()).at(-1);
      // A saver who has lost the password has no session.
      await page.goto('/offline.html');
      await page.evaluate(() => sessionStorage.clear());
      await page.goto('/#/connexion');
      await page.getByLabel('Identifiant').waitFor();
      await page.goto(`/#/connexion/pwd-reset/${code}`);
    },
    async prepare(tab, demo) {
      const champ = tab.getByLabel('Nouveau mot de passe');
      const servi = tab.getByText('Un lien sert une seule fois');
      await champ.or(servi).waitFor();
      // No address keeps the link: another tab opens it from the mail.
      if (await servi.isVisible()) {
        const verifie = tab.waitForResponse(/resetPassword\/verification$/);
        await tab.goto(`/#/connexion/pwd-reset/${(await demo.messages()).at(-1)!.code}`);
        await verifie;
        await champ.or(servi).waitFor();
      }
      if (await servi.isVisible()) return servi;
      await champ.fill('730618');
      await tab.getByLabel('Le même').fill('730618');
      return tab.getByRole('button', { name: 'Enregistrer' });
    },
    count: ({ password }) => Number(password === '730618'),
    expectTold: (tab, isHeld) =>
      expect(tab.getByText(isHeld ? /est enregistré|connectez-vous avec lui/ : /Nous ne savons pas si/)).toBeVisible(),
  },
};
/** Bills of the retirement simulator. */
const expectBills = (tab: Page, number: number) =>
  expect
    .poll(async () => (await (await tab.request.get('/demo/savers/80123456')).json()).factures?.length ?? 0)
    .toBe(number);
/** A payment by Lucie, up to its last page. */
async function pay(page: Page, rhythm: string, plan: string, means: string) {
  await page.goto('/#/versement');
  await page.getByRole('radio', { name: plan === 'PEE' ? /projet/ : /retraite/ }).check();
  await goOn(page);
  await page.getByRole('radio', { name: rhythm }).check();
  await goOn(page);
  await page.getByLabel(plan).fill('100');
  if (plan !== 'PEE') await page.getByRole('radio', { name: /^Oui/ }).check();
  await goOn(page);
  if (plan === 'PEE') {
    await page.getByLabel('Monétaire').fill('100');
    await goOn(page);
  }
  if (rhythm === 'Une fois') await page.getByRole('radio', { name: means }).check();
  await goOn(page);
}

const preparePayment = async (tab: Page, demo: Demo) => {
  await tab.getByRole('button', { name: 'Envoyer', exact: true }).click();
  return typeCode(tab, demo);
};

/** Events of a letter or an order in the journal: each time that it is recorded, or taken back, makes one. */
const countEvents =
  (code: string) =>
  ({ evenements = [] }: Saver) =>
    evenements.filter(({ codeProduit }) => codeProduit === `EVT-OPE-${code}`).length;

/** An answer to a letter of the employer: all its questions but the first are answered by what stands there. */
const lettre = (adresse: string, nom: string, repondre: (page: Page) => Promise<void>): Envoi => ({
  login: LEO,
  path: /(bulletinOptions|echeanceLegale)\/[\w-]+(\?.*)?$/,
  async open(page) {
    await page.goto(`/#/${adresse}?letterIsRead=true`);
    await page.getByRole('button', { name: 'Continuer' }).click();
    await repondre(page);
    while (!/recapitulatif|validation/.test(page.url())) await goOn(page);
  },
  async prepare(tab, demo) {
    // A tab that opens its last page after the answer tells that there is one.
    const repondue = tab.getByText('Votre choix est enregistré');
    await tab.locator('app-effet-ordre').or(repondue).first().waitFor();
    if (await repondue.isVisible()) return repondue;
    for (const box of await tab.getByRole('checkbox').all()) await box.check();
    await tab.getByRole('button', { name: 'Envoyer', exact: true }).click();
    return typeCode(tab, demo);
  },
  count: countEvents(`${nom}-DEMANDE`),
  expectTold: (tab, isHeld) =>
    expect(
      tab.getByText(isHeld ? /est enregistrée?\b|est déjà partie/ : "Nous n'avons pas trouvé votre choix"),
    ).not.toHaveCount(0),
});

/** Sells one part of a fund, and buys another where there is one. */
const vend = (...fonds: string[]) =>
  fonds.map((idFonds, i) => ({
    idDispositif: '1',
    idFonds,
    nombreDeParts: 1,
    ...(fonds.length > 1 && { indicateurArbitrage: i ? 'Cible' : 'Source' }),
  })) as Instruction[];

const ENVOIS: Record<string, Envoi> = {
  arbitrage: {
    autre: { type: 'ARB', instructions: vend('101', '102') },
    login: CAMILLE,
    path: /arbitragesEtendus$/,
    async open(page) {
      await page.goto('/#/arbitrage');
      await page.getByRole('radio', { name: /Ateliers du Lac/ }).check();
      await goOn(page);
      await page.getByRole('radio', { name: /Monétaire/ }).check();
      await page.getByLabel('Montant à déplacer').fill('100');
      await goOn(page);
      await page.getByLabel('Obligations Europe').fill('100');
      await goOn(page);
    },
    prepare: sign,
  },
  'contract switch': {
    login: '23456781',
    path: /per\/arbitrage\/7001\/A-551$/,
    async open(page) {
      await page.goto('/#/arbitrage');
      await page.getByRole('radio', { name: /Versements volontaires/ }).check();
      await goOn(page);
      await page.getByRole('radio', { name: /équilibrée/ }).check();
      await goOn(page);
    },
    prepare: sign,
  },
  advice: {
    autre: { type: 'ARB', instructions: vend('101', '102') },
    login: '46813579',
    path: /individu\/divep$/,
    async open(page) {
      await page.goto('/#/divep');
      await page.getByRole('radio', { name: /^PEE/ }).check();
      await page.getByRole('button', { name: 'Commencer' }).click();
      await page.getByRole('radio', { name: 'Acheter un logement' }).check();
      await goOn(page);
      await page.getByLabel('Dans combien de temps').selectOption('8 ans');
      for (let i = 0; i < 3; i++) await goOn(page);
    },
    async prepare(tab, demo) {
      await tab.getByLabel("J'ai lu les documents").check();
      await tab.getByRole('checkbox').last().check();
      await tab.getByRole('button', { name: 'Envoyer', exact: true }).click();
      return typeCode(tab, demo);
    },
  },
  annuity: {
    login: '23456781',
    path: /\/rente$/,
    count: countDemandes,
    async open(page) {
      await page.goto('/#/demande-rente');
      for (let i = 0; i < 3; i++) await goOn(page);
      await page.getByLabel('À quel rythme').selectOption('M');
      for (let i = 0; i < 2; i++) await goOn(page);
    },
    async prepare(tab) {
      await tab.getByRole('checkbox').check();
      return choosePapers(tab, 1, 'Demander ma rente');
    },
  },
  transfer: {
    login: CAMILLE,
    path: /individu\/transfert\/\d+/,
    count: countDemandes,
    async open(page) {
      await page.goto('/#/demande-transfert-entrant');
      await page.getByRole('radio', { name: /Dans un plan d'une autre entreprise/ }).check();
      await goOn(page);
    },
    prepare: (tab) => choosePapers(tab, 2, 'Envoyer ma demande'),
  },
  papers: {
    login: '83456712',
    path: /attacherLotUpload/,
    method: 'PUT',
    count: ({ demandes = [] }) => demandes.flatMap(({ lots = [] }) => lots).length,
    async open(page) {
      await page.goto(PAPIERS);
    },
    prepare: (tab) => choosePapers(tab, 2, 'Envoyer mes documents'),
    async expectTold(tab, isHeld) {
      if (!tab.url().endsWith(PAPIERS)) await tab.goto(PAPIERS);
      const told = isHeld ? 'Vos documents sont arrivés' : 'Nous ne savons pas si vos documents sont arrivés';
      await expect(tab.getByText(told)).toBeVisible();
    },
  },
  withdrawal: {
    autre: { type: 'RACH_AE', typeAvoirs: 'DISPO', instructions: vend('101') },
    login: CAMILLE,
    path: /individu\/rachats$/,
    async open(page) {
      await page.goto('/#/rachat');
      await page.getByRole('button', { name: 'Retirer cet argent' }).click();
      await page.getByRole('radio', { name: 'Une partie' }).check();
      await page.getByLabel('Monétaire').fill('100');
      for (let i = 0; i < 2; i++) await goOn(page);
    },
    prepare: sign,
  },
  'early release': {
    login: CAMILLE,
    path: /individu\/rachats$/,
    async open(page) {
      await page.goto('/#/rachat');
      await page.getByRole('button', { name: /me marie/ }).click();
      await page.getByLabel(/^Date d/).fill(jour(-30));
      await page.getByRole('button', { name: 'Voir ce que je peux retirer' }).click();
      await goOn(page);
      await page.getByRole('button', { name: 'Les envoyer plus tard' }).click();
      await page.getByRole('radio', { name: 'Une partie' }).check();
      await page.getByLabel('Actions Monde').fill('1000');
      for (let i = 0; i < 2; i++) await goOn(page);
    },
    prepare: sign,
  },
  'regular withdrawal': {
    login: '81234567',
    path: /rachatsProgrammes\/programmes$/,
    async open(page) {
      await page.goto('/#/rachat');
      await page.getByRole('button', { name: 'Retirer cet argent' }).click();
      await page.getByRole('radio', { name: /Régulièrement/ }).check();
      await goOn(page);
      await page.getByRole('radio', { name: "Jusqu'à une date" }).check();
      await page.getByLabel('Dernier mois').selectOption({ index: 2 });
      for (let i = 0; i < 2; i++) await goOn(page);
    },
    prepare: sign,
    count: ({ rachatsProgrammes = [] }) => rachatsProgrammes.length,
  },
  'contract release': {
    login: '23456781',
    path: /per\/7001\/A-551\/rachat$/,
    async open(page) {
      await page.goto('/#/rachat');
      await page.getByRole('button', { name: /Un événement de la vie/ }).click();
      await page.getByRole('radio', { name: /^Invalidité/ }).check();
      await page.getByLabel(/^Date d/).fill(jour(-30));
      await page.getByRole('button', { name: "Voir ce qu'il faut envoyer" }).click();
      await page.getByRole('button', { name: 'Joindre mes documents' }).click();
      await page.getByRole('button', { name: 'Envoyer sans document' }).waitFor();
    },
    prepare: async (tab) => tab.getByRole('button', { name: 'Envoyer sans document' }),
    count: countDemandes,
  },
  message: {
    login: CAMILLE,
    path: /smb\/message$/,
    async open(page) {
      await page.goto('/#/customerService/mailbox');
      await page.getByRole('button', { name: 'Écrire un message' }).click();
      await page.getByLabel("De quoi s'agit-il ?").selectOption('Un retrait');
      await page.getByLabel('Plus précisément').selectOption("Les délais d'un retrait");
      await page.getByLabel('Votre message').fill('Quand vient mon virement ?');
    },
    async prepare(tab) {
      const send = tab.getByRole('button', { name: 'Envoyer', exact: true });
      const write = tab.getByRole('button', { name: 'Écrire un message' });
      await expect(send.or(write)).toBeVisible();
      // A copy of the tab keeps the text, not the dialog.
      if (await write.isVisible()) await write.click();
      return send;
    },
    count: ({ courrier = [] }) => courrier.filter(({ dossier }) => dossier === 'sent').length,
    async expectTold(tab, isHeld) {
      const held = /message est envoyé|est enregistrée|est bien arrivée|partie d'un autre onglet/;
      const write = tab.getByRole('button', { name: 'Écrire un message' });
      await expectText(tab, isHeld ? held : /n'avons pas reçu de réponse/, write);
    },
  },
  'call-back': {
    login: CAMILLE,
    path: /modifierRdv\/123$/,
    method: 'PUT',
    async open(page) {
      await page.goto('/#/rendez-vous/123');
      await expect(page.getByRole('group').first()).toBeVisible();
    },
    async prepare(tab) {
      await tab.getByRole('group').first().getByRole('button', { name: 'Après-midi' }).click();
      await tab.getByRole('checkbox').check();
      return tab.getByRole('button', { name: /^(Confirmer ce|Déplacer mon) rendez-vous/ });
    },
    count: ({ rendezVous = {} }) => Object.values(rendezVous).filter(({ jourRdv }) => jourRdv).length,
    async expectTold(tab, isHeld) {
      const held = /Nous vous appellerons|Votre (rendez-vous|demande est enregistrée)/;
      await expect(tab.getByText(isHeld ? held : 'Nous ne savons pas').first()).toBeVisible();
    },
  },
  'call-back given up': {
    login: CAMILLE,
    path: /deleteRdv\/123/,
    method: 'DELETE',
    async open(page) {
      const reserve = { sousStatut: 'EN_ATTENTE', priorite: 'AUTRE', jourRdv: '2099-01-05', numeroCreneau: 1 };
      await page.request.put(`/demo/savers/${CAMILLE}`, { data: { rendezVous: { 123: reserve } } });
      await page.goto('/#/rendez-vous/123');
      await expect(page.getByText('5 janvier 2099')).toBeVisible();
    },
    isSeen: true,
    async prepare(tab) {
      await tab.getByRole('button', { name: 'Annuler ce rendez-vous' }).click();
      return tab.getByRole('button', { name: "Oui, l'annuler" });
    },
    count: ({ rendezVous = {} }) =>
      Object.values(rendezVous).filter(({ sousStatut }) => sousStatut === 'ANNULE').length,
    async expectTold(tab, isHeld) {
      const held = /rendez-vous est annulé|demande est enregistrée/;
      await expect(tab.getByText(isHeld ? held : 'Nous ne savons pas').first()).toBeVisible();
    },
  },
  'message deleted': {
    login: CAMILLE,
    path: /smb\/message\/7102/,
    method: 'DELETE',
    async open(page) {
      await page.goto('/#/customerService/mailbox');
      await expect(page.getByRole('button', { name: /relevé annuel/ })).toBeVisible();
    },
    isSeen: true,
    async prepare(tab) {
      await tab.getByRole('button', { name: /relevé annuel/ }).click();
      return tab.getByRole('button', { name: 'Supprimer' });
    },
    count: ({ courrier = [] }) => -courrier.length,
    async expectTold(tab, isHeld) {
      if (isHeld) await expect(tab.getByText(/relevé annuel/)).toHaveCount(0);
      else await expect(tab.getByText('Nous ne savons pas si le message est supprimé')).toBeVisible();
    },
  },
  questionnaire: {
    login: CAMILLE,
    path: /individu\/profilRisque$/,
    method: 'PUT',
    async open(page) {
      await page.goto('/#/profil/epargnant');
      await page.getByRole('button', { name: 'Répondre aux questions' }).click();
      await page.getByRole('dialog').getByRole('button', { name: "J'accepte" }).click();
      await page.getByLabel('Date de naissance').waitFor();
      await goOn(page);
      for (let question = 0; question < 11; question++) {
        await page.getByRole('radio').nth(1).check();
        await goOn(page);
      }
    },
    async prepare(tab) {
      await tab.getByRole('radio').nth(1).check();
      return tab.getByRole('button', { name: 'Découvrir mon profil' });
    },
    count: ({ individu }) => individu.nbPcoMifDateDuJour ?? 0,
    expectTold: (tab, isHeld) =>
      expect(
        tab.getByRole('heading', { name: isHeld ? /^Équilibré$|est enregistrée|est déjà partie/ : /ne savons pas/ }),
      ).toBeVisible(),
  },
  'end of an advice': {
    login: '46813579',
    path: /desabonnementDivEp$/,
    method: 'DELETE',
    open: async (page) => void (await page.goto('/#/mes-outils/choix-placement')),
    async prepare(tab) {
      await tab.getByRole('button', { name: 'Arrêter le conseil' }).click();
      return tab.getByRole('dialog').getByRole('button', { name: 'Arrêter le conseil' });
    },
    count: ({ projetsDivep = [] }) => projetsDivep.filter(({ statutProjet }) => !statutProjet).length,
    async expectTold(tab, isHeld) {
      if (!isHeld) return expect(tab.getByRole('alert')).toContainText('Nous ne savons pas');
      await tab.goto('/#/mes-outils/choix-placement');
      await expect(tab.getByText('Trois questions')).toBeVisible();
      await expect(tab.getByRole('button', { name: 'Arrêter le conseil' })).toHaveCount(0);
    },
  },
  analysis: {
    login: '80123456',
    path: /individu\/abonnement$/,
    method: 'PUT',
    async open(page) {
      await page.goto('/#/simuler-retraite/consentements?service=NIVEAU_2');
      await page.getByRole('checkbox', { name: "conditions d'utilisation" }).check();
      await page.getByRole('checkbox', { name: 'analyser ma retraite' }).check();
      await goOn(page);
    },
    async prepare(tab, demo) {
      await tab.getByRole('checkbox').check();
      await tab.getByRole('button', { name: "M'abonner et payer" }).click();
      return typeCode(tab, demo);
    },
    count: ({ abonnements = [] }) => abonnements.filter(({ statut }) => statut).length,
    async expectTold(tab, isHeld) {
      await expectTitle(tab, isHeld);
      await expectBills(tab, Number(isHeld));
    },
  },
  'card bill': {
    login: '80123456',
    path: /facturation/,
    async open(page) {
      const lien = new URLSearchParams({ service: 'V', returnUrl: 'https://sapiendo.example/', token: 'a' });
      await page.goto(`/#/simuler-retraite/upgrade?${lien}`);
      await goOn(page);
      await page.getByRole('button', { name: /^Payer 49,50/ }).waitFor();
    },
    async prepare(tab) {
      await tab.getByLabel(/conditions/).check();
      return tab.getByRole('button', { name: /^Payer 49,50/ });
    },
    count: ({ factures = [] }) => factures.length,
    // Nothing is paid before the bank's page, which opens late or not at all, and never for who went home.
    async expectTold(tab, isHeld) {
      await expectBills(tab, Number(isHeld));
      await expect(tab.getByText(/49,50|^Bonjour/).first()).toBeVisible();
      await expect(tab.getByText('est payée')).toBeHidden();
    },
  },
  ...DOSSIER,
  bonus: lettre('prime/L-INT', 'INT', (page) => page.getByLabel('Je reçois').fill('333,33')),
  days: lettre('transfert-cet/L-CET', 'VVENT', (page) => page.getByLabel('Je place').fill('2,5')),
  maturity: lettre('amed/L-ECH', 'ECHLEG', (page) => page.getByLabel('Je reçois').fill('250')),
  payment: {
    autre: {
      type: 'SOUS',
      montantBrut: 100,
      instructions: vend('101'),
      reglements: [{ type: 'CHQIN', nomBeneficiaire: '' }],
    },
    login: LUCIE,
    path: /versementVolontaireExceptionnel$/,
    open: (page) => pay(page, 'Une fois', 'PEE', 'Par prélèvement'),
    prepare: preparePayment,
  },
  'regular payment': {
    login: LUCIE,
    path: /versementVolontaireProgramme$/,
    open: (page) => pay(page, 'Régulièrement', 'PEE', 'Par prélèvement'),
    prepare: preparePayment,
    count: ({ versementsProgrammes = [] }) => versementsProgrammes.length,
  },
  'payment into a contract': {
    login: LUCIE,
    path: /per\/versement\/7002\/A-552\?/,
    open: (page) => pay(page, 'Une fois', 'Contrat de retraite', 'Par chèque'),
    async prepare(tab, demo) {
      await tab.getByLabel("J'ai compris").check();
      return preparePayment(tab, demo);
    },
  },
  'payment by card': {
    login: LUCIE,
    path: /versementVolontaireExceptionnel$/,
    open: (page) => pay(page, 'Une fois', 'PEE', 'Par carte'),
    prepare: preparePayment,
    // The payment goes on to the page of the bank, or the saver reads that the card was not debited.
    async expectTold(tab, isHeld) {
      const payer = tab.getByRole('button', { name: 'Payer' });
      const title = tab.getByRole('heading', { name: isHeld ? /est enregistrée|est déjà partie/ : /ne savons pas/ });
      await expect(payer.or(title)).toBeVisible();
    },
  },
  'change of an answer': {
    login: LEO,
    path: /remiseEnCours$/,
    method: 'PUT',
    async open(page) {
      const { operations }: Saver = await (await page.request.get(`/demo/savers/${LEO}`)).json();
      const data = { operations: operations!.map((operation) => ({ ...operation, statut: 'FIN_SAISIE' })) };
      await page.request.put(`/demo/savers/${LEO}`, { data });
      await page.goto('/#/prime/L-INT?letterIsRead=true');
      await page.getByRole('button', { name: 'Changer mon choix' }).waitFor();
    },
    async prepare(tab) {
      await tab.getByRole('button', { name: 'Changer mon choix' }).click();
      return tab.getByRole('dialog').getByRole('button', { name: 'Changer mon choix' });
    },
    count: countEvents('INT-ANNULATION'),
    async expectTold(tab, isHeld) {
      if (!isHeld) return expect(tab.getByText('Nous ne savons pas si votre choix est effacé')).toBeVisible();
      await expect(tab.getByRole('dialog')).toHaveCount(0);
      // The letter asks again, or stands among what waits for the saver.
      await expect(tab.getByText(/Votre entreprise vous écrit|À décider jusqu/)).not.toHaveCount(0);
    },
  },
  cancellation: {
    login: JEANNE,
    path: /api\/operation\/[\w-]+$/,
    method: 'DELETE',
    open: (page) => page.getByRole('button', { name: 'Voir les 4 autres demandes' }).click(),
    async prepare(tab) {
      await tab
        .getByRole('button', { name: /Voir les \d autres/ })
        .click({ timeout: 1000 })
        .catch(() => undefined);
      await tab.getByRole('button', { name: 'Changement de fonds' }).first().click();
      await tab.getByRole('dialog').getByRole('button', { name: 'Annuler cette opération' }).click();
      return tab.getByRole('dialog').getByRole('button', { name: "Oui, annuler l'opération" });
    },
    count: countEvents('ARB-ANNULATION'),
    async expectTold(tab, isHeld) {
      if (!isHeld) return expect(tab.getByText('regardez vos opérations')).toBeVisible();
      await tab.goto('/#/operations');
      await expect(tab.getByText(/^Changement de fonds.* annulé/)).toBeVisible();
      await expect(tab.getByText("n'est pas annulée")).toHaveCount(0);
    },
  },
};

/** A phone, and a laptop whose page is low. */
const SIZES = [
  { width: 390, height: 844 },
  { width: 1366, height: 650 },
];

/** What leaves from the last page of a flow. */
const FLUX = [
  'arbitrage',
  'contract switch',
  'advice',
  'annuity',
  'transfer',
  'withdrawal',
  'early release',
  'regular withdrawal',
  'contract release',
  'questionnaire',
  'analysis',
  'bonus',
  'days',
  'maturity',
  'payment',
  'regular payment',
  'payment into a contract',
  'payment by card',
];

/** After these, Back leads to what can still be changed or done, or to the page of the bank. */
const REPRIS = ['questionnaire', 'analysis', 'bonus', 'days', 'maturity', 'payment by card'];

/** The bank's page needs a browser; one whole row shows there that the others are right without. */
const EN_NAVIGATEUR = ['arbitrage', 'card bill', 'payment by card'];

for (const [kind, envoi] of Object.entries(ENVOIS)) {
  const { login, open, prepare, count = countOrders, isSeen, expectTold = expectTitle, autre, ...request } = envoi;
  test.describe(kind, () => {
    // The tests run in their order: the first walks to the last page, the others open it as it was then.
    test.describe.configure({ mode: 'default' });
    let lastPage: Place | undefined;
    /** Only who has walked can go back. */
    const openLastPage = async (page: Page, demo: Demo, isWalked = false) => {
      if (lastPage && !isWalked) {
        await demo.restore();
        return openPlace(page, lastPage);
      }
      await logIn(page, login);
      await open(page);
      await demo.keep();
      lastPage = await getPlace(page);
    };

    const sansNavigateur = EN_NAVIGATEUR.includes(kind) ? {} : { tag: '@jsdom' };
    for (const [loss, send] of Object.entries(LOSSES)) {
      if (isSeen && loss === 'two tabs') continue;
      const details = SANS_NAVIGATEUR.includes(loss) ? sansNavigateur : {};
      test(`${loss}: one or none is held, and the truth is told`, details, async ({ page, demo }) => {
        const getHeld = async () => count(await (await page.request.get(`/demo/savers/${login}`)).json());
        // A clock that is replaced under an open page reads 1970 for an instant, and the session ends.
        if (loss === '20 s late') await page.clock.install();
        await openLastPage(page, demo, loss === 'Back' || 'tag' in details);
        const before = await getHeld();
        const tab = await send({ page, demo, prepare: (tab) => prepare(tab, demo), ...request });
        const isHeld = loss !== 'cut before';
        await expectTold(tab, isHeld);
        expect(await getHeld()).toBe(before + Number(isHeld));
      });
    }

    if (FLUX.includes(kind)) {
      test('refused: the reason is in sight, on a phone and on a laptop', async ({ page, demo }) => {
        await openLastPage(page, demo);
        const path = envoi.path.source;
        await demo.fault({
          path,
          method: envoi.method ?? 'POST',
          status: 422,
          body: { message: 'Ce plan est fermé.' },
        });
        for (const size of SIZES) {
          await page.setViewportSize(size);
          await (await prepare(page, demo)).click();
          const raison = page.getByRole('alert').filter({ hasText: 'Ce plan est fermé.' });
          await expect(raison).toBeInViewport({ ratio: 1 });
          await expect(page.locator('[aria-busy]')).toHaveCount(0);
          await expect(raison).toBeInViewport({ ratio: 1 });
          await expect(raison.getByRole('link')).toBeVisible();
        }
      });
    }

    if (FLUX.includes(kind) && !REPRIS.includes(kind)) {
      test('Back and Forward after it lead home, also after a reload, and past the next one: no page begins another', async ({
        page,
        demo,
      }) => {
        await openLastPage(page, demo, true);
        await (await prepare(page, demo)).click();
        await expect(page.getByRole('heading', { level: 1 })).toHaveText(/enregistré/);
        const accueil = /#\/dashboard$/;
        const premierePage = page.url().replace(/(#\/[^/]+).*/, '$1');
        await page.goBack();
        await expect(page).toHaveURL(accueil);
        await page.goForward();
        await expect(page).toHaveURL(accueil);
        await page.reload();
        await expect(page.getByRole('heading', { level: 1 })).toContainText('Bonjour');

        const suivante = page.getByRole('heading', { level: 1 }).filter({ hasNotText: 'Bonjour' });
        // As after another site.
        await page.goto('about:blank');
        await page.goto(premierePage);
        await suivante.waitFor();
        await page.reload();
        await suivante.waitFor();
        await page.goBack();
        await page.goForward();
        await suivante.waitFor();
        // Some begin just after the login.
        for (let i = 0; i < 4; i++) {
          await page.goBack();
          await expect(page).toHaveURL(/#\/dashboard$|^about:blank$/);
        }
      });
    }

    if (autre) {
      const titre = 'lost while another one is given by phone: that one is not taken for it';
      test(titre, sansNavigateur, async ({ page, demo }) => {
        const { operations = [] }: Saver = await (await page.request.get(`/demo/savers/${login}`)).json();
        const donnee = { idOpeInd: 'AUTRE', idEnt: '501', statut: 'FIN_SAISIE', dateDeLaDemande: jour(), ...autre };
        await openLastPage(page, demo);
        const button = await prepare(page, demo);
        await demo.fault({ path: envoi.path.source, method: 'POST', cut: 'before', delay: 2_000 });
        await button.click();
        await expect.poll(async () => (await demo.sent(envoi.path)).length).toBeGreaterThan(0);
        await demo.putSaver(login, { operations: [donnee as Operation, ...operations] });
        await expectTitle(page, false);
        await expect(page.getByText('Nous ne la voyons pas')).toBeVisible();
      });
    }
  });
}

/** Each amount that a place tells, once. */
async function readAmounts(place: Locator) {
  const amounts = (await place.innerText()).match(/\d[\d \u00a0\u202f]*,\d\d(?=\s€)/g);
  return [...new Set(amounts)].sort();
}

const moins =
  (part: number) =>
  ({ plans }: Saver) => ({
    plans: plans.map((plan) => ({
      ...plan,
      avoirs: plan.avoirs.map((avoir) => ({ ...avoir, nbParts: Math.round(avoir.nbParts * part * 10_000) / 10_000 })),
    })),
  });

/** Changes between the last page and the code. */
const CHANGES: Record<string, (saver: Saver) => Partial<Saver>> = {
  nothing: () => ({}),
  'a little was sold': moins(0.97),
  'almost all was sold': moins(0.01),
  'another account': ({ individu }) => ({
    individu: { ...individu, ibanDto: individu.ibanDto?.map((c) => ({ ...c, iban: 'FR1420041010050500013M02606' })) },
  }),
  'the top-up is almost used up': () => ({ abondement: { percu: 990, restant: 10 } }),
  'a debt, and advice has another price': () => ({
    dettes: [{ nomCreancier: 'Trésor public', montant: 12.34 }],
    tarifDivep: '99',
  }),
};

for (const kind of [
  'arbitrage',
  'contract switch',
  'advice',
  'withdrawal',
  'early release',
  'payment',
  'regular payment',
  'bonus',
  'days',
  'maturity',
]) {
  test(`${kind}, whatever changes before the code is typed: nothing leaves, or just what was signed`, async ({
    page,
    demo,
  }) => {
    test.slow();
    const { login, open, prepare, count = countOrders } = ENVOIS[kind];
    const getSaver = async (): Promise<Saver> => (await page.request.get(`/demo/savers/${login}`)).json();
    await logIn(page, login);
    await open(page);
    await demo.keep();
    const lastPage = await getPlace(page);
    const effet = page.locator('app-effet-ordre > .carte').first();
    for (const [i, [change, changer]] of Object.entries(CHANGES).entries()) {
      await test.step(change, async () => {
        await page.setViewportSize(SIZES[i % 2]);
        await demo.restore();
        // Nothing has left from there yet.
        await page.goto('/offline.html');
        await page.evaluate(() => indexedDB.deleteDatabase('partage'));
        await openPlace(page, lastPage);
        const button = await prepare(page, demo);
        const signes = await readAmounts(effet);
        expect(signes).not.toEqual([]);
        const frais = await effet.getByText('Frais', { exact: true }).count();
        const avant = await getSaver();
        await demo.putSaver(login, changer(avant));
        const relue = page.waitForResponse(/\/operations?\/[\w-]+(\?|$)/).catch(() => undefined);
        await button.click();
        const rien = page.getByText(/[Rr]ien n'(est parti|a été envoyé|a été enregistré)|épargne a changé/).first();
        await expect(rien.or(page.getByRole('heading', { name: /est enregistré/ })).first()).toBeVisible();
        const isParti = !(await rien.isVisible());
        expect(count(await getSaver())).toBe(count(avant) + Number(isParti));
        if (change === 'nothing') expect(isParti).toBe(true);
        if (!isParti) return expect(rien).toBeInViewport({ ratio: 1 });
        // Most confirmations read the operation itself.
        if (!/withdrawal|release/.test(kind)) await relue;
        await expect.poll(() => readAmounts(effet)).toEqual(signes);
        await expect(effet.getByText('Frais', { exact: true })).toHaveCount(frais);
      });
    }
  });
}

/** The back end of a journey runs in its worker, and so do its prices. */
const monetaire = FONDS.get('101')!;
const { vl } = monetaire;

test.describe('a price that moves', () => {
  test.afterEach(() => void (monetaire.vl = vl));

  for (const kind of ['arbitrage', 'withdrawal']) {
    test(`${kind}: after the login, the new one is signed; before the code, both are told`, async ({ page, demo }) => {
      const { login, open, prepare } = ENVOIS[kind];
      const getOrders = async () => countOrders(await (await page.request.get(`/demo/savers/${login}`)).json());
      const before = await getOrders();
      await logIn(page, login);
      monetaire.vl = vl * 1.01;
      await open(page);
      const effet = page.locator('app-effet-ordre').first();
      await expect(effet).toContainText('100,00');

      const button = await prepare(page, demo);
      monetaire.vl = vl * 1.02;
      await button.click();
      const change = page.getByRole('alert').filter({ hasText: 'a changé depuis' });
      await expect(change).toContainText('Parts vendues de « Monétaire » : 4,0316 au lieu de 4,0715.');
      await expect(change).toBeInViewport({ ratio: 1 });
      expect(await getOrders()).toBe(before);

      await (await prepare(page, demo)).click();
      await expectTitle(page, true);
      await expect(effet).toContainText('100,00');
      expect(await getOrders()).toBe(before + 1);
    });
  }
});
