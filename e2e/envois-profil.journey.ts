import { type Envoi, type Envois, perdreReponses, press, SOFIA, typeCode } from './envois.ts';
import { expect, typeOnKeypad } from './support.ts';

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
const DOSSIER: Envois = {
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
        tab.getByText(/est changé|est enregistrée|Nous ne savons pas si|actuel\s: ce n'est pas le bon/).first(),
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
        await ((await verifie).ok() ? champ : servi).waitFor();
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

perdreReponses(DOSSIER);
