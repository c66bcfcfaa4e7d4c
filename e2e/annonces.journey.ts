import { pee } from '../demo-backend/savers/plans.ts';
import { type Demo, expect, it, logInTo, read, reloadAndStay, resterDansLAnnee, retenir } from './support.ts';

const CAMILLE = '12345678';
/** Her employer adds to what she pays in. */
const LUCIE = '80123456';
/** His employer writes to him. */
const LEO = '92345678';

interface Depart {
  flux: 'ARBITRAGE' | 'PRIME' | 'RACHAT' | 'VERSEMENT';
  route: string;
  /** The first page that stays. */
  premiere: RegExp;
  login?: string;
  saver?: Parameters<Demo['putSaver']>[1];
  /** The press that begins the flow. */
  commencer?: string;
}

const getSeul = (plan = {}) => ({
  abondement: { percu: 0, restant: 0 },
  plans: [pee('501', [{ idFonds: '101', nbParts: 40 }], { idDispositif: '8801', ...plan })],
});
const [seul, uneFois] = [getSeul(), getSeul({ flagVVP: false })];
const ferme = { entreprises: { '501': { habilitationEntreprise: { flagInternetRachat: false } } } };

const DEPARTS: Record<string, Depart> = {
  'a switch': { flux: 'ARBITRAGE', route: '/arbitrage', premiere: /arbitrage$/ },
  'a switch from the only plan': { flux: 'ARBITRAGE', route: '/arbitrage', saver: seul, premiere: /choix-source$/ },
  'a payment': { flux: 'VERSEMENT', route: '/versement', premiere: /versement$/ },
  'a payment of one kind': { flux: 'VERSEMENT', route: '/versement', saver: seul, premiere: /frequence-versement$/ },
  'a payment made once': { flux: 'VERSEMENT', route: '/versement', saver: uneFois, premiere: /versement-dispositif$/ },
  'a payment for the top-up': {
    flux: 'VERSEMENT',
    route: '/versement/abondement',
    login: LUCIE,
    commencer: 'Verser pour le recevoir',
    premiere: /versement-dispositif$/,
  },
  'a withdrawal': { flux: 'RACHAT', route: '/rachat', premiere: /rachat$/ },
  'a withdrawal that is not possible online': { flux: 'RACHAT', route: '/rachat', saver: ferme, premiere: /rachat$/ },
  "a bonus, after the employer's letter": { flux: 'PRIME', route: '/prime/L-INT', login: LEO, premiere: /lettre$/ },
};

for (const [nom, { flux, route, premiere, login = CAMILLE, saver, commencer }] of Object.entries(DEPARTS)) {
  it(`${nom}: what the account keeper tells stands on the first page that stays`, async ({ page, demo }) => {
    await resterDansLAnnee(demo);
    const message = {
      code: 'INFO',
      codeMaquetteAlerte: 'LIBRE',
      body: '<div></div>',
    };
    await demo.putSaver(login, {
      ...saver,
      alertes: [
        { ...message, categorie: `${flux}_ACCUEIL_POPIN`, title: 'Horaires' },
        { ...message, categorie: `${flux}_ACCUEIL_ALERTE`, title: 'Fermeture' },
        { ...message, categorie: `${flux}_ACCUEIL_SLIDER_TOP`, title: 'Nouveau' },
      ],
    });
    const dialog = page.getByRole('dialog', { name: 'Horaires' });
    const commencerIci = async () => {
      if (commencer) await page.getByRole('button', { name: commencer }).click();
      await expect(dialog).toBeVisible();
      await expect(page).toHaveURL(premiere);
    };
    await logInTo(page, route, login);
    await commencerIci();
    // What its page closes is not read.
    await page.goto('/#/profil');
    await expect(dialog).toBeHidden();
    await page.goto(`/#${route}`);
    await commencerIci();
    expect(await demo.sent(/alertes.eteindre/)).toHaveLength(0);
    await dialog.getByRole('button', { name: 'Fermer' }).click();
    await expect.poll(() => demo.sent(/alertes.eteindre/)).toHaveLength(1);

    if (flux === 'PRIME') await page.locator('.pied .bouton--fort').click();
    await expect.poll(() => read(page)).toMatch(/Fermeture.*Nouveau/);
    await reloadAndStay(page);
    await expect.poll(() => read(page)).toMatch(/Fermeture.*Nouveau/);
    await expect(dialog).toBeHidden();
  });
}

it('where nothing can be done, the reason stands below whatever the account keeper tells', async ({ page, demo }) => {
  const message = { code: 'INFO', codeMaquetteAlerte: 'LIBRE', title: 'Horaires', body: '<p>Fermé lundi</p>' };
  const categories = ['ARBITRAGE_ACCUEIL_ALERTE', 'RACHAT_ACCUEIL_ALERTE', 'VERSEMENT_ACCUEIL_ALERTE'];
  await demo.putSaver(CAMILLE, {
    plans: [],
    operations: [],
    alertes: categories.map((categorie) => ({ ...message, categorie })),
  });
  for (const [route, raison] of [
    ['/arbitrage', /Aucun de vos plans ne permet/],
    ['/rachat', /Vous n'avez pas d'épargne/],
    ['/versement', /Aucun de vos plans n'accepte/],
  ] as const) {
    await logInTo(page, route);
    await expect(page.getByRole('alert')).toHaveText(raison);
    await expect(page.getByText('Fermé lundi')).toBeVisible();
  }
});

it('who follows the link of a message has read it', async ({ page, demo }) => {
  const body = '<div><a href="#/profil">Vos comptes</a></div>';
  const message = { code: 'INFO', codeMaquetteAlerte: 'LIBRE', title: 'Horaires', body };
  await demo.putSaver(CAMILLE, { alertes: [{ ...message, categorie: 'RACHAT_ACCUEIL_POPIN' }] });
  await logInTo(page, '/rachat');
  await page.getByRole('dialog').getByRole('link').click();
  await expect(page).toHaveURL(/profil/);
  await page.goBack();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText("Retirer de l'argent");
  await expect(page.getByRole('dialog')).toBeHidden();
  expect(await demo.sent(/alertes.eteindre/)).toHaveLength(1);
});

it('what comes too late for the first page to wait stands there all the same, and is not closed by what is typed', async ({
  page,
  demo,
}) => {
  const message = { code: 'INFO', codeMaquetteAlerte: 'LIBRE', body: '<div></div>' };
  await demo.putSaver(CAMILLE, {
    alertes: [
      { ...message, categorie: 'RACHAT_ACCUEIL_POPIN', title: 'Horaires' },
      { ...message, categorie: 'RACHAT_ACCUEIL_ALERTE', title: 'Fermeture' },
    ],
  });
  const { passer } = await retenir(page, /alertes\?.*RACHAT/);
  await logInTo(page, '/rachat');
  await expect(page.getByRole('heading', { level: 1 })).toHaveText("Retirer de l'argent");
  passer();
  await expect(page.getByRole('dialog', { name: 'Horaires' })).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Horaires' })).toBeFocused();
  await page.getByRole('button', { name: 'Fermer' }).click();
  await expect.poll(() => read(page)).toContain('Fermeture');
});

it('messages side by side are called messages by ear', async ({ page, demo }) => {
  const message = { code: 'INFO', codeMaquetteAlerte: 'LIBRE', body: '<div></div>', categorie: 'DASHBOARD_SLIDER_TOP' };
  await demo.putSaver(CAMILLE, { alertes: ['Horaires', 'Fermeture'].map((title) => ({ ...message, title })) });
  await logInTo(page, '/dashboard');
  await expect(page.getByRole('button', { name: 'Message 2' })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Message suivant' })).toBeVisible();
});
