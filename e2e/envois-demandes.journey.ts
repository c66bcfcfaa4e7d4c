import type { Locator, Page } from '@playwright/test';
import { jour } from '../demo-backend/commun/jours.ts';
import {
  CAMILLE,
  choosePapers,
  countDemandes,
  envoyerPourEpargnant,
  type Envois,
  expectTitle,
  perdreReponses,
  typeCode,
} from './envois.ts';
import { expect, goOn } from './support.ts';

/** Waits for the text on the page, or in the place where the saver would look, which `look` opens. */
async function expectText(tab: Page, text: RegExp, look: Locator) {
  const told = tab.getByText(text).filter({ visible: true }).first();
  await expect(async () => {
    if (!(await told.isVisible())) await look.click({ timeout: 1_000 });
    await expect(told).toBeVisible({ timeout: 5_000 });
  }).toPass();
}

const PAPIERS = '/#/upload?reference=J-DS-1';

/** Bills of the retirement simulator. */
const expectBills = (tab: Page, number: number) =>
  expect
    .poll(async () => (await (await tab.request.get('/demo/savers/80123456')).json()).factures?.length ?? 0)
    .toBe(number);

const ENVOIS: Envois = {
  annuity: {
    after: 'home',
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
    after: 'home',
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
  'contract release': {
    after: 'home',
    login: '23456781',
    path: /per\/7001\/A-551\/rachat$/,
    droit: 'personne',
    async open(page) {
      await page.goto('/#/rachat');
      await page.getByRole('button', { name: /Un événement de la vie/ }).click();
      await page.getByRole('radio', { name: /^Invalidité/ }).check();
      await page.getByLabel(/^Date d/).fill(jour(-30));
      await page.getByRole('button', { name: "Voir ce qu'il faut envoyer" }).click();
      await page.getByRole('button', { name: 'Continuer' }).click();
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
    after: 'change',
    suivi: '',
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
    after: 'change',
    suivi: 'simuler-retraite',
    login: '80123456',
    path: /individu\/abonnement$/,
    droit: 'indSimulRetraite.creer',
    isEnvoyeEnChemin: true,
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
    isInBrowser: true,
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
};

perdreReponses(ENVOIS);
envoyerPourEpargnant(ENVOIS);
