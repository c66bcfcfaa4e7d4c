import { type Page } from '@playwright/test';
import { jour, joursOuvresApres } from '../demo-backend/jours.ts';
import { avoir } from '../demo-backend/portefeuille.ts';
import { pee } from '../demo-backend/savers/plans.ts';
import { type Saver } from '../demo-backend/savers/saver.ts';
import { type Individu } from '../src/app/core/individu/individu.model.ts';
import { type Demo, expect, expectReadable, logIn, test } from './support.ts';

const CAMILLE = '12345678';
const PLAN = { idDispositif: '9101', idEnt: '501' };

/** Gives an order as the application does, without its pages. */
async function commander(page: Page, demo: Demo, url: string, data: object) {
  const session = await page.request.post('/public/login/virtualKeyboard', {
    data: { username: CAMILLE, password: '049527' },
  });
  const headers = { 'x-quor-authorization': (await session.json()).token };
  const { idEvenement } = await (
    await page.request.post('/api/individu/confirmOperation', { headers, data: {} })
  ).json();
  const { code } = (await demo.messages()).at(-1)!;
  const preuve = { numeroOperation: 1, securityType: 'sms', code, codeVerify: idEvenement };
  const answer = await page.request.post(url, { headers, data: { ...data, ...preuve } });
  expect(answer.ok(), await answer.text()).toBe(true);
}

const retirer = (idFonds: string, nbParts: number, montant: number, reste = {}) => ({
  url: '/api/individu/rachats',
  data: {
    type: 'PARTIEL',
    avoirs: 'DISPO',
    instructions: [{ ...PLAN, idFonds, nbParts, montant, avoirs: 'DISPO' }],
    ...reste,
  },
});
const verser = (typeReglement: string, montant: number) => ({
  url: '/api/individu/versements/versementVolontaireExceptionnel',
  data: {
    idEnt: '501',
    valType: 'montant',
    typeReglement,
    montant,
    instructions: [{ ...PLAN, idFonds: '101', valeur: montant }],
  },
});
const changer = (nbParts: number, reste = {}) => ({
  url: '/api/individu/arbitragesEtendus',
  data: {
    dispositifs: [{ idSource: '9101', idCible: '9101', fonds: [{ idSource: '104', idCible: '103', nbParts }] }],
    ...reste,
  },
});
const ATTENTE = { seuil: { seuil: 900, sensPlancher: true, idInstrumentDeclenchement: 'VPP-104', type: 'VPP' } };

/**
 * What the home and the journal say of each kind of order, from the open day on that is named, counted from the request:
 * `{2}` is the second open day after it. Nothing once it is over.
 */
const VIES: { url: string; data: object; lignes: Record<number, string> }[] = [
  {
    ...retirer('101', 10, 243.18),
    lignes: {
      0: 'Retrait environ 242,72 € Demande enregistrée Arrive le {5} au plus tard',
      1: 'Retrait environ 242,72 € Demande acceptée Arrive le {5} au plus tard',
      2: 'Retrait 24?,?? € Demande acceptée Arrive le {5} au plus tard',
      3: 'Retrait 24?,?? € Demande acceptée Payé le {3}, arrive le {5} au plus tard',
      6: '',
    },
  },
  {
    ...verser('PRELEV', 100),
    lignes: {
      0: 'Versement 100,00 € Demande enregistrée Prélèvement et placement prévus le {2}',
      1: 'Versement 100,00 € Demande acceptée Prélèvement et placement prévus le {2}',
      2: '',
    },
  },
  {
    ...verser('CHQIN', 50),
    lignes: {
      0: 'Versement 50,00 € Demande enregistrée Nous attendons votre chèque',
      5: 'Versement 50,00 € Demande acceptée Placement prévu le {7}',
      7: '',
    },
  },
  { ...verser('CBQIN', 40), lignes: { 0: 'Versement 40,00 € Demande enregistrée Paiement par carte à confirmer' } },
  {
    ...changer(5),
    lignes: {
      0: 'Changement de fonds 439,60 € Demande enregistrée Vente de vos parts au prix du {1}',
      1: 'Changement de fonds 439,60 € Demande acceptée Vente de vos parts au prix du {1}',
      2: 'Changement de fonds 4??,?? € Demande acceptée Achat des nouveaux fonds prévu le {4}',
      5: '',
    },
  },
  {
    ...changer(1, ATTENTE),
    lignes: { 0: "Changement de fonds 87,92 € Demande enregistrée Attend le prix que vous avez choisi, jusqu'au .+" },
  },
];

const DATE = new Intl.DateTimeFormat('fr-FR', { dateStyle: 'long', timeZone: 'UTC' });
const enLettres = (date: string) => DATE.format(new Date(date)).replace(/^1 /, '1er ');

/** The lines under way, on the home or in the journal. */
async function lire(page: Page): Promise<string[]> {
  const autres = page.getByRole('button', { name: /^Voir (l'autre|les \d+ autres) demande/ });
  if (await autres.isVisible()) await autres.click();
  const lignes = await page.locator('app-en-cours li').allInnerTexts();
  return lignes.map((texte) => texte.replace(/\s+/g, ' ').replace(/ \+ .*entreprise$/, '')).sort();
}

/** Members that a record may lack. */
const TROUS =
  /^(datePrev|dateVlExecution|dateDenouement|dateNumerisation|montantNetEstime|derniereVl|frais|canalValidation|nomDispositif|casDeGestion)/;
async function trouer(page: Page) {
  await page.route(/individu\/operations\?/, async (route) => {
    const response = await route.fetch();
    const json = JSON.parse(await response.text(), (nom, valeur) => (TROUS.test(nom) ? undefined : valeur));
    await route.fulfill({ response, json });
  });
}

for (const isTroue of [false, true]) {
  test(`each order is told as it is on each of its days${isTroue ? ', as far as its record tells' : ''}`, async ({
    page,
    demo,
  }) => {
    const compte = { iban: 'FR7630006000011234567890189', codeBic: 'AGRIFRPP', statut: 'Actif' };
    const mandatDto = { rum: '1', libelleStatutMandat: 'Actif', codeStatutMandat: 'ACT' };
    const ibanDto = [
      { id: '1', flux: 'VIR' as const, ...compte },
      { id: '2', flux: 'PREL' as const, ...compte, mandatDto },
    ];
    await demo.putSaver(CAMILLE, {
      plans: [pee('501', [avoir('101', 3000), avoir('104', 2000)], PLAN)],
      individu: { ibanDto: ibanDto as Individu['ibanDto'] },
    });
    const { individu }: Saver = await (await page.request.get(`/demo/savers/${CAMILLE}`)).json();
    for (const { url, data } of VIES) {
      await commander(page, demo, url, { idInd: individu.id, idUser: individu.id, ...data });
    }
    if (isTroue) await trouer(page);

    const debut = jour();
    for (let n = 0; n <= 7; n++) {
      if (n) await demo.jour({ jour: joursOuvresApres(debut, n) });
      await logIn(page);
      const attendues = VIES.map(
        ({ lignes }) =>
          lignes[
            Math.max(
              ...Object.keys(lignes)
                .map(Number)
                .filter((jour) => jour <= n),
            )
          ],
      )
        .filter(Boolean)
        .map((ligne) => ligne.replace(/\{(\d)\}/g, (_, jours) => enLettres(joursOuvresApres(debut, Number(jours)))))
        .sort();
      const lignes = attendues.map((ligne) => expect.stringMatching(new RegExp(`^${ligne.replaceAll('?', '.')}$`)));
      for (const lieu of ['accueil', 'journal']) {
        if (lieu === 'journal') await page.goto('/#/operations');
        const dites = expect.poll(() => lire(page), `${lieu}, on open day ${n}`);
        if (isTroue) await dites.toHaveLength(attendues.length);
        else await dites.toEqual(lignes);
      }
      for (const passe of Array.from({ length: n }, (_, jours) => enLettres(joursOuvresApres(debut, jours)))) {
        if (isTroue) expect((await lire(page)).join()).not.toContain(`prévu le ${passe}`);
      }
    }
    await expectReadable(page);
  });
}
