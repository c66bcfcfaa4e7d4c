import { type Locator, type Page } from '@playwright/test';
import { tirerSaver } from '../../demo-backend/savers/hasard.ts';
import { Tirage } from '../../demo-backend/savers/tirage.ts';
import { confirmByCode, type Demo, expect, expectAccessible, logIn, read, test } from '../support.ts';

const GRAINE = Number(process.env.GRAINE ?? 1);
const NOMBRE = Number(process.env.NOMBRE ?? 5);
const LOGIN = '12345678';
/** What no saver should read. */
const FAUTE = /.{0,40}(\bundefined\b|\bnull\b|\bNaN\b|\[object|\{\{|« ?»|[^.]\.\.(?!\.)).{0,40}/;
const PAGES_AU_PLUS = 60;
const PAS_AU_PLUS = 80;

/** Once the page stands still. */
async function voir(page: Page) {
  let avant = '';
  const isCalme = async () => {
    const maintenant = (await page.getByRole('progressbar').count()) ? '' : await read(page.locator('main').first());
    const isMeme = !!maintenant && maintenant === avant && !/calculons/.test(maintenant);
    avant = maintenant;
    return isMeme;
  };
  await expect.poll(isCalme, { intervals: [150] }).toBe(true);
  expect.soft(FAUTE.exec(avant)?.[0], page.url()).toBeUndefined();
}

/** Each page that a link leads to, and the next ones from there. */
async function ouvrirTout(page: Page): Promise<string[]> {
  const vues = new Set<string>();
  const suivantes = ['#/dashboard'];
  for (let adresse = suivantes.shift(); adresse && vues.size < PAGES_AU_PLUS; adresse = suivantes.shift()) {
    if (vues.has(adresse) || /logout|connexion/.test(adresse)) continue;
    vues.add(adresse);
    await page.goto(`/${adresse}`);
    await voir(page);
    await expectAccessible(page);
    const liens = await page.locator('a[href^="#/"]').evaluateAll((as) => as.map((a) => a.getAttribute('href')!));
    suivantes.push(...liens);
  }
  return [...vues];
}

const cocher = async (champs: Locator, r: Tirage) => {
  const ouverts = await champs.and(champs.page().locator(':enabled')).all();
  if (ouverts.length) await r.un(ouverts).check();
};

/** Answers what a page asks by chance: first choices, then amounts, until it leads on. */
async function repondre(page: Page, r: Tirage) {
  const main = page.getByRole('main');
  const groupes = await main.getByRole('radio').evaluateAll((tous) => tous.map((un) => (un as HTMLInputElement).name));
  for (const nom of new Set(groupes)) {
    const groupe = main.locator(`input[type=radio][name="${nom}"]`);
    if (!(await groupe.and(page.locator(':checked')).count()) || r.parfois(20)) await cocher(groupe, r);
  }
  for (const case_ of await main.locator('input[type=checkbox]:enabled:not(:checked)').all()) {
    if (await case_.isVisible()) await case_.check();
  }
  for (const liste of await main.locator('select:enabled').all()) {
    const valeurs = await liste
      .locator('option:enabled')
      .evaluateAll((tous) => tous.map((un) => (un as HTMLOptionElement).value).filter(Boolean));
    if (!valeurs.includes(await liste.inputValue())) await liste.selectOption(r.un(valeurs));
  }
  const montants = await main.locator('input[inputmode=decimal]:enabled').all();
  if (!montants.length) return;
  // A button beside the field gives it all that is left, or makes room for what is too much.
  const tout = await main.getByRole('button', { name: /ici|[Tt]out|reste|Finir en/ }).all();
  if (tout.length && r.parfois(70)) await r.un(tout).click();
  // Some pages take one amount alone.
  else await r.un(montants).fill(r.parfois(30) ? '' : String(r.euros(1, 2000)).replace('.', ','));
}

/** To the end of an order. Answers where it ends, and what is said there. */
async function donner(page: Page, demo: Demo, r: Tirage): Promise<string> {
  let lue = '';
  for (let pas = 0; pas < PAS_AU_PLUS; pas++) {
    await voir(page);
    const dialog = page.getByRole('dialog').last();
    const envoyer = page.getByRole('main').getByRole('button', { name: 'Envoyer', exact: true });
    const continuer = page.locator('.pied :is(.boutons > button, button.bouton--fort)');
    if (await page.getByLabel('Code envoyé').count()) {
      await confirmByCode(page, demo);
      await expect(page.getByRole('dialog')).toHaveCount(0);
      await voir(page);
      return `sent: ${await page.getByRole('heading', { level: 1 }).innerText()}`;
    }
    if (await dialog.count()) await dialog.getByRole('button').last().click();
    else if (await envoyer.count()) {
      await repondre(page, r);
      if (await envoyer.isDisabled()) return `held back: ${await read(page.getByRole('main'))}`;
      await envoyer.click();
    } else if (await continuer.count()) {
      const raison = (await page.locator('#raison').allInnerTexts()).join('');
      // Another page settles that, but no box to tick.
      const ailleurs = page.getByText(/Ajouter un compte|Autoriser les prélèvements|rien à vendre ici/);
      if (raison && !/^Cochez/.test(raison) && (await ailleurs.count())) return `held back: ${raison}`;
      const isLue = lue === page.url() && !raison;
      if (!isLue) await repondre(page, r);
      else if (await continuer.isEnabled()) await continuer.click();
      // What does not lead on is answered anew.
      lue = isLue ? '' : page.url();
    } else {
      const bouton = page.getByRole('main').getByRole('button', { name: /Retirer cet argent/ });
      if (!(await bouton.count())) return `closed: ${(await read(page.getByRole('main'))).slice(0, 200)}`;
      await bouton.first().click();
    }
  }
  throw new Error(`${page.url()} does not lead on: ${await read(page.getByRole('main'))}`);
}

for (let graine = GRAINE; graine < GRAINE + NOMBRE; graine++) {
  test(`GRAINE=${graine}`, async ({ page, demo }) => {
    const r = new Tirage(graine);
    const { individu, ...saver } = tirerSaver(r);
    await demo.putSaver(LOGIN, { ...saver, individu: { ...individu, login: LOGIN, codeLangue: 'FRA' } });
    await logIn(page, LOGIN);
    console.info(graine, (await ouvrirTout(page)).length, 'pages');
    const lettres = (saver.operations ?? []).map(({ idOpeInd, casDeGestion }) =>
      casDeGestion === 'ECHLEG'
        ? `amed/${idOpeInd}`
        : `${casDeGestion === 'VVENT' ? 'transfert-cet' : 'prime'}/${idOpeInd}`,
    );
    for (const ordre of ['versement', 'rachat', 'arbitrage', ...lettres]) {
      await page.goto(`/#/${ordre}`);
      console.info(graine, ordre, await donner(page, demo, r));
    }
  });
}
