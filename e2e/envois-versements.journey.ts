import type { Page } from '@playwright/test';
import type { Saver } from '../demo-backend/commun/saver.ts';
import {
  changerEntreTemps,
  countEvents,
  type Envoi,
  envoyerPourEpargnant,
  type Envois,
  LEO,
  LUCIE,
  perdreReponses,
  typeCode,
  vend,
} from './envois.ts';
import { type Demo, expect, goOn } from './support.ts';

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

/** An answer to a letter of the employer: all its questions but the first are answered by what stands there. */
const lettre = (adresse: string, nom: string, repondre: (page: Page) => Promise<void>): Envoi => ({
  login: LEO,
  after: 'change',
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

const ENVOIS: Envois = {
  payment: {
    after: 'home',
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
    after: 'home',
    login: LUCIE,
    path: /versementVolontaireProgramme$/,
    open: (page) => pay(page, 'Régulièrement', 'PEE', 'Par prélèvement'),
    prepare: preparePayment,
    count: ({ versementsProgrammes = [] }) => versementsProgrammes.length,
  },
  'payment into a contract': {
    after: 'home',
    login: LUCIE,
    path: /per\/versement\/7002\/A-552\?/,
    open: (page) => pay(page, 'Une fois', 'Contrat de retraite', 'Par chèque'),
    async prepare(tab, demo) {
      await tab.getByLabel("J'ai compris").check();
      return preparePayment(tab, demo);
    },
  },
  'payment by card': {
    after: 'change',
    suivi: '',
    isInBrowser: true,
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
  bonus: lettre('prime/L-INT', 'INT', (page) => page.getByLabel('Je reçois').fill('333,33')),
  days: lettre('transfert-cet/L-CET', 'VVENT', (page) => page.getByLabel('Je place').fill('2,5')),
  maturity: lettre('amed/L-ECH', 'ECHLEG', (page) => page.getByLabel('Je reçois').fill('250')),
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
      return tab.getByRole('dialog').getByRole('button', { name: 'Effacer et choisir à nouveau' });
    },
    count: countEvents('INT-ANNULATION'),
    async expectTold(tab, isHeld) {
      if (!isHeld) return expect(tab.getByText('Nous ne savons pas si votre choix est effacé')).toBeVisible();
      await expect(tab.getByRole('dialog')).toHaveCount(0);
      // The letter asks again, or stands among what waits for the saver.
      await expect(tab.getByText(/Votre entreprise vous écrit|À décider jusqu/)).not.toHaveCount(0);
    },
  },
};

perdreReponses(ENVOIS);
envoyerPourEpargnant(ENVOIS);
changerEntreTemps(ENVOIS, ['payment', 'regular payment', 'bonus', 'days', 'maturity']);
