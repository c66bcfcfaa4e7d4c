import { type Page } from '@playwright/test';
import { jour, jourDansMois } from '../demo-backend/commun/jours.ts';
import type { DemandeTenue, Plan, Saver } from '../demo-backend/commun/saver.ts';
import { enregistrerVersementPer } from '../demo-backend/ordres/versements-per.ts';
import { DEBLOCAGES, piecesAttendues } from '../demo-backend/reglages/referentiel.ts';
import { SAVERS } from '../demo-backend/savers/index.ts';
import { echeance } from '../demo-backend/savers/leo.ts';
import { pee, perCol } from '../demo-backend/savers/plans.ts';
import type { BaseJuridique, Pack } from '../src/app/core/juridique/juridique.model.ts';
import type { Operation } from '../src/app/core/operation/operation.model.ts';
import { copyTab } from './losses.ts';
import {
  type Demo,
  enLettres,
  expect,
  expectReadable,
  expectRetrouvees,
  goOn,
  it,
  logIn,
  logInFor,
  logInTo,
  read,
  reloadAndStay,
  retenir,
  test,
} from './support.ts';

const CAMILLE = '12345678';
/** Holds a retirement contract. */
const BERNARD = '23456781';
/** Holds plans and a contract. */
const LUCIE = '80123456';
/** Each of his requests waits for something else. */
const YANIS = '68024179';
/** Her withdrawal waits for papers. */
const JEANNE = '83456712';
const pdf = (name: string, size = 10) => ({ name, mimeType: 'application/pdf', buffer: Buffer.alloc(size, 1) });
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });
const title = (page: Page) => page.getByRole('heading', { level: 1 });
const names = async (demo: Demo) =>
  (await demo.sent(/\/api\/(individu|demande)/)).map(
    ({ method, url }) => `${method} ${/lotUpload$|telecharger|attacher|[^/]+$/.exec(url)![0]}`,
  );

// A day is the same day there.
test.use({ timezoneId: 'America/Martinique' });

test.describe('the papers of a pending request', () => {
  const piece = { pieceId: '1', packId: '1', codePiece: 'PASSEPORT', statut: 'Attendu' };
  const nom = { id: 'DS-1', statut: 'INIT', referenceDS: 'DS-1001', affichageBordereau: true } as const;
  const open = async (page: Page, demo: Demo, demande: object) => {
    await demo.putSaver(CAMILLE, { demandes: [{ ...nom, activites: [], ...demande }] });
    await logInTo(page, '/upload?reference=DS-1');
  };
  const etatCivil = { activites: [{ etatCivil: {}, piecesJustif: [piece] }] };

  it('of two transfers from banks: the reference leads from the home to the one that is given up', async ({
    page,
    demo,
  }) => {
    const type = 'GED_TRSF_VEK_PER_PERCOL';
    const activites = [{ codeSousMotif: type, piecesJustif: piecesAttendues(type) }];
    const demandes = ['DS-1001', 'DS-1002'].map((referenceDS) => ({
      ...nom,
      id: referenceDS,
      referenceDS,
      type,
      activites,
    }));
    await demo.putSaver(CAMILLE, { demandes } as object);
    await logIn(page, CAMILLE);
    await page.getByRole('link', { name: /PER individuel.*DS-1002/s }).click();
    await expect(page.getByRole('main')).toContainText('DS-1002');
    await button(page, 'Annuler ma demande').click();
    const dialog = page.getByRole('dialog');
    await expect(dialog).toContainText('DS-1002');
    await dialog.getByRole('button', { name: 'Annuler ma demande' }).click();
    await expect(page.getByText('Votre demande est annulée')).toBeVisible();
    const { demandes: restent }: Saver = await (await page.request.get(`/demo/savers/${CAMILLE}`)).json();
    expect(restent?.map(({ id }) => id)).toEqual(['DS-1001']);
  });

  it('of a transfer leave from an advisor too, others do not', async ({ page, demo }) => {
    const transfert = { codeSousMotif: 'GED_TRSF_VEK_ES', piecesJustif: piecesAttendues('GED_TRSF_VEK_ES') };
    await demo.putSaver(CAMILLE, {
      demandes: [
        { ...nom, ...etatCivil },
        { ...nom, id: 'DS-2', type: 'GED_TRSF_VEK_ES', activites: [transfert] },
      ],
    });
    await logInFor(page, CAMILLE);
    await page.goto('/#/upload?reference=DS-1');
    await expect(page.getByText("Seul l'épargnant peut joindre des documents.").first()).toBeVisible();
    await page.goto('/#/upload?reference=DS-2');
    await expect(page.getByRole('heading', { name: 'Votre transfert' })).toBeVisible();
    await expect(page.getByText("Seul l'épargnant")).toHaveCount(0);
    for (const i of [0, 1])
      await page
        .locator('input[type=file]')
        .nth(i)
        .setInputFiles(pdf(`${i}.pdf`));
    await button(page, 'Envoyer mes documents').click();
    await expect(page.getByText('Vos documents sont arrivés')).toBeVisible();
  });

  test('leave one after the other in one bundle; a failed one keeps all that was chosen', async ({ page, demo }) => {
    await open(page, demo, etatCivil);
    const champs = page.locator('input[type=file]');
    await expect(champs).toHaveCount(2);
    await expectReadable(page);
    await champs.nth(0).setInputFiles(pdf('lourd.pdf', 5_000_001));
    await expect(page.getByText(/^lourd.pdf dépasse 5\sMo.*photos de ses pages/)).toBeVisible();
    await button(page, 'Retirer lourd.pdf').click();
    await champs.nth(0).setInputFiles(pdf('recto.pdf', 1_000_000));
    await champs.nth(1).setInputFiles(pdf('naissance.pdf', 3_000_000));
    await demo.fault({ path: 'telecharger', status: 502, once: true });
    await button(page, 'Envoyer mes documents').click();
    await expect(page.getByText('Vos documents ne sont pas arrivés')).toBeVisible();
    expect(await names(demo)).toEqual(['POST lotUpload', 'POST telecharger']);
    await button(page, 'Envoyer mes documents').dblclick();
    await expect(page.getByText('Vos documents sont arrivés')).toBeVisible();
    expect((await names(demo)).slice(2)).toEqual([
      'POST lotUpload',
      'POST telecharger',
      'POST telecharger',
      'PUT attacher',
    ]);
    await reloadAndStay(page);
    await expect(page.getByText('Vos documents sont arrivés')).toBeVisible();
    await expectReadable(page);
  });

  for (const [comptes, isMeme, isRepondu] of [
    ['the same account', true, true],
    ['another account', false, true],
    ['accounts that do not answer', true, false],
  ] as const)
    it(`the papers of a new account arrive, also for the other use: ${comptes}`, async ({ page, demo }) => {
      const [iban, autre] = ['FR7630006000011234567890189', 'FR7630004000031234567890143'];
      const compte = { codeBic: 'AGRIFRPP', statut: 'Actif' };
      const ibanDto = [
        { ...compte, id: '1', flux: 'VIR' as const, iban },
        { ...compte, id: '2', flux: 'PREL' as const, iban: isMeme ? iban : autre },
      ];
      const piecesJustif = piecesAttendues('MIV_GED_MAJREF_IBAN');
      await demo.putSaver(CAMILLE, {
        individu: { ibanDto },
        demandes: [
          { ...nom, activites: [{ ibanVirement: {}, piecesJustif }] },
          { ...nom, id: 'DS-2', referenceDS: 'DS-1002', activites: [{ ibanPrelevement: {}, piecesJustif }] },
        ],
      });
      await logInTo(page, '/upload?reference=DS-1');
      const champs = page.locator('input[type=file]');
      await expect(champs).toHaveCount(2);
      for (const i of [0, 1]) await champs.nth(i).setInputFiles(pdf(`${i}.pdf`));
      if (!isRepondu) await demo.fault({ path: 'api/individu$', status: 500 });
      await button(page, 'Envoyer mes documents').click();
      await expect(page.getByText('Vos documents sont arrivés')).toBeVisible();
      await page.goto('/#/upload?reference=DS-2');
      if (isMeme) await expect(page.getByText('Vos documents sont arrivés')).toBeVisible();
      else await expect(champs).toHaveCount(2);
    });

  it('tell when the money comes, unless something else may hold it back, or an employer pays', async ({
    page,
    demo,
  }) => {
    const compte = {
      id: '1',
      flux: 'VIR' as const,
      iban: 'FR7630006000011234567890189',
      codeBic: 'AGRIFRPP',
      statut: 'Actif',
    };
    const { operations = [] }: Saver = await (await page.request.get(`/demo/savers/${YANIS}`)).json();
    const reglements: Operation['reglements'] = [
      { type: 'ENTPAY', nomBeneficiaire: 'Fonderie Morel', montant: 100 },
      { type: 'VIROUT', nomBeneficiaire: 'Yanis Ferrand', montant: 200 },
    ];
    const semaines = "l'argent arrive dans une à deux semaines";
    for (const { attend, ibanDto = [compte], fault, ...changes } of [
      { attend: semaines },
      { attend: 'Ajouter mon compte', ibanDto: [] },
      // Some of it comes weeks later.
      { attend: '', reglements },
      { attend: '', instructions: [{ ...operations[0].instructions![0], nomFonds: 'Compte bloqué CCB' }] },
      // Nobody knows whether birth data are missing.
      { attend: '', fault: { path: 'api/salaries', status: 500 } },
    ]) {
      const [retrait, ...autres] = operations;
      await demo.putSaver(YANIS, { individu: { ibanDto }, operations: [{ ...retrait, ...changes }, ...autres] });
      if (fault) await demo.fault(fault);
      await logInTo(page, '/upload?reference=Y-DS-1', YANIS);
      // They stay there.
      if (attend === semaines) {
        await page.locator('input[type=file]').first().setInputFiles(pdf('a.pdf'));
        await button(page, 'Envoyer mes documents').click();
      }
      await expect(page.getByText('Vos documents sont arrivés')).toBeVisible();
      // Another one waits for papers of its own: nobody takes these for all of them.
      await expect(page.getByRole('button', { name: /^Retrait .*En cours d'étude/s })).toHaveCount(1);
      await expect(page.getByRole('button', { name: /Surendettement.*Attend vos justificatifs/s })).toBeVisible();
      for (const texte of [semaines, 'Ajouter mon compte'])
        await expect(page.getByText(texte)).toHaveCount(texte === attend ? 1 : 0);
    }
    // Once that is taken back, nothing is checked any more.
    await demo.repair();
    await page.getByRole('button', { name: /^Retrait .*En cours d'étude/s }).click();
    await button(page, 'Annuler cette opération').click();
    await button(page, "Oui, annuler l'opération").click();
    await expect(page.getByText("Cette demande n'est plus ouverte")).toBeVisible();
    await expect(page.getByText('Vos documents sont arrivés')).toHaveCount(0);
  });

  it('a lost answer is looked up: nothing has to be sent again', async ({ page, demo }) => {
    await open(page, demo, etatCivil);
    for (const i of [0, 1])
      await page
        .locator('input[type=file]')
        .nth(i)
        .setInputFiles(pdf(`${i}.pdf`));
    await demo.fault({ path: 'attacherLotUpload', status: 504, done: true });
    await button(page, 'Envoyer mes documents').click();
    await expect(page.getByText('Vos documents sont arrivés')).toBeVisible();
    expect(await demo.sent(/attacher/)).toHaveLength(1);
  });

  for (const [listes, activites, envoyer] of [
    ['one list', etatCivil.activites, 'Envoyer mes documents'],
    [
      'two lists',
      [...etatCivil.activites, { adresseIndividu: {}, piecesJustif: [piece] }],
      'Envoyer tous mes documents',
    ],
  ] as const)
    test(`of ${listes}: what comes next is in sight once a document is chosen`, async ({ page, demo }) => {
      await open(page, demo, { activites });
      const suite = button(page, /^Ajouter un document/)
        .or(button(page, envoyer))
        .first();
      await suite.waitFor();
      for (const champ of await page.locator('input[type=file]').all()) {
        await champ.setInputFiles(pdf('papier.pdf'));
        await expect(suite).toBeInViewport({ ratio: 1 });
      }
      await expect(suite).toHaveText(envoyer);
    });

  test('a file that is refused is named, and asked for alone', async ({ page, demo }) => {
    await open(page, demo, etatCivil);
    const champs = page.locator('input[type=file]');
    const vide = 'Screenshot_20261230_181520_com.exemple.banque.pdf';
    await champs.nth(0).setInputFiles(pdf(vide, 0));
    await expect(page.getByText(`${vide} est vide`)).toBeVisible();
    await expectReadable(page);
    await button(page, `Retirer ${vide}`).click();
    for (const i of [0, 1]) await champs.nth(i).setInputFiles(pdf(`${i}.pdf`));
    await button(page, 'Retirer 0.pdf').click();
    await champs.nth(0).setInputFiles('e2e/documents/protege.pdf');
    await button(page, 'Envoyer mes documents').click();
    await expect(page.getByText('protege.pdf est protégé par un mot de passe')).toBeInViewport();
    await expect(button(page, 'Envoyer mes documents')).toBeDisabled();
    await button(page, 'Retirer protege.pdf').click();
    await champs.nth(0).setInputFiles(pdf('autre.pdf'));
    await button(page, 'Envoyer mes documents').click();
    await expect(page.getByText('Vos documents sont arrivés')).toBeVisible();
  });

  test('a heavy photo leaves smaller and upright, also at once; one that can not be read is refused', async ({
    page,
    demo,
  }) => {
    await open(page, demo, etatCivil);
    const jpeg = await page.evaluate(() => {
      const { append } = FormData.prototype;
      const partis: Promise<object>[] = [];
      Reflect.set(window, 'partis', partis);
      FormData.prototype.append = function (nom: string, valeur: string | Blob, ...reste: string[]) {
        if (valeur instanceof File && valeur.type === 'image/jpeg')
          partis.push(createImageBitmap(valeur).then(({ width, height }) => [valeur.name, width, height]));
        Reflect.apply(append, this, [nom, valeur, ...reste]);
      };
      const feuille = Object.assign(document.createElement('canvas'), { width: 4000, height: 2000 });
      return feuille.toDataURL('image/jpeg').split(',')[1];
    });
    const image = Buffer.from(jpeg, 'base64');
    // "Turn me to the right", as a phone writes it, and what makes it heavy.
    const couchee = Buffer.from('ffe1002245786966000049492a00080000000100120103000100000006000000000000000000', 'hex');
    const lourde = Buffer.concat([image.subarray(0, 2), couchee, image.subarray(2), Buffer.alloc(5_000_000)]);
    const photo = { name: 'IMG.1234.JPG', mimeType: 'image/jpeg', buffer: lourde };
    const champs = page.locator('input[type=file]');
    await champs.nth(0).setInputFiles({ ...photo, name: 'heic.jpg', buffer: Buffer.alloc(5_000_001) });
    await expect(page.getByText(/^heic.jpg dépasse 5\sMo.*capture d'écran/)).toBeVisible();
    await button(page, 'Retirer heic.jpg').click();
    await champs.nth(1).setInputFiles(pdf('acte.pdf'));
    await champs.nth(0).setInputFiles([photo, pdf('verso.pdf')]);
    await button(page, 'Envoyer mes documents').click();
    await expect(page.getByText('Vos documents sont arrivés')).toBeVisible();
    expect(await page.evaluate(() => Promise.all(Reflect.get(window, 'partis')))).toEqual([
      ['IMG.1234.jpg', 1582, 3163],
    ]);
    const { lots } = await (await page.request.get(`/demo/savers/${CAMILLE}`)).json();
    expect(Object.values<{ name: string }[]>(lots)[0].map(({ name }) => name)).toEqual([
      'IMG.1234.jpg',
      'verso.pdf',
      'acte.pdf',
    ]);
  });

  test('who comes back after the phone has closed the page for its camera reads what to do', async ({ page, demo }) => {
    await open(page, demo, etatCivil);
    const perdue = page.getByText('Votre téléphone a fermé cette page');
    const choisir = async () => {
      const choix = page.waitForEvent('filechooser');
      await button(page, /^Ajouter un document.*Acte de naissance/).click();
      return choix;
    };
    await choisir();
    await expect(perdue).toHaveCount(0);
    await reloadAndStay(page);
    await expect(perdue).toHaveCount(1);
    await expectReadable(page);
    const revenir = async () => {
      await reloadAndStay(page);
      await expect(button(page, /^Ajouter un document/)).toHaveCount(2);
      await expect(perdue).toHaveCount(0);
    };
    await revenir();
    await (await choisir()).setFiles(pdf('acte.pdf'));
    await revenir();
    // Given up, in a browser that does not say so.
    await choisir();
    await title(page).click();
    await revenir();
  });

  it('while nobody knows whether they have arrived, no second bundle leaves', async ({ page, demo }) => {
    await open(page, demo, etatCivil);
    for (const i of [0, 1]) {
      await page
        .locator('input[type=file]')
        .nth(i)
        .setInputFiles(pdf(`${i}.pdf`));
    }
    // Who leaves the page, and comes back, finds the same: before the answer, and after it.
    await demo.fault({ path: 'attacherLotUpload', status: 504 });
    const { demande, passer } = await retenir(page, /attacherLotUpload/);
    await button(page, 'Envoyer mes documents').click();
    await demande;
    await page.goto('/#/profil');
    passer();
    await expect(page.getByText('Nous ne savons pas si votre demande est arrivée')).toBeVisible();
    for (const ailleurs of ['profil', 'operations']) {
      await page.goto('/#/upload?reference=DS-1');
      await expect(page.getByText('Nous ne savons pas si vos documents sont arrivés')).toBeVisible();
      await expect(button(page, 'Envoyer mes documents')).toHaveCount(0);
      await expectReadable(page);
      await page.goto(`/#/${ailleurs}`);
      await expect(page.getByText('Vos documents ne sont pas encore partis')).toHaveCount(0);
    }
    await page.goto('/#/upload?reference=DS-1');
    await demo.fault({ path: 'api/demandes$', status: 500 });
    await button(page, 'Vérifier encore').click();
    await expect(page.getByText('Nous ne savons pas si vos documents sont arrivés')).toBeVisible();
    await demo.repair();
    await button(page, 'Vérifier encore').click();
    await expect(page.getByText('Vos documents sont arrivés')).toBeVisible();
    const { demandes } = await (await page.request.get(`/demo/savers/${CAMILLE}`)).json();
    expect(demandes[0].lots).toHaveLength(1);
  });

  it('who leaves just as they arrive reads nothing else', async ({ page, demo }) => {
    await open(page, demo, etatCivil);
    for (const champ of await page.locator('input[type=file]').all()) await champ.setInputFiles(pdf('a.pdf'));
    const { demande, passer } = await retenir(page, /attacherLotUpload/);
    await button(page, 'Envoyer mes documents').click();
    await demande;
    await retenir(page, /api\/demandes/);
    await page.goto('/#/profil');
    passer();
    await expect(page.getByText('Votre demande est enregistrée')).toBeVisible();
  });

  test('sent from two tabs at once, one bundle leaves, and both tabs say so', async ({ page, demo }) => {
    await open(page, demo, etatCivil);
    await expect(page.locator('input[type=file]')).toHaveCount(2);
    const tabs = [page, await copyTab(page)];
    for (const tab of tabs) {
      for (const i of [0, 1]) {
        await tab
          .locator('input[type=file]')
          .nth(i)
          .setInputFiles(pdf(`${i}.pdf`));
      }
    }
    await demo.fault({ path: 'telecharger', delay: 500 });
    await Promise.all(tabs.map((tab) => button(tab, 'Envoyer mes documents').click()));
    for (const tab of tabs) await expect(tab.getByText('Vos documents sont arrivés')).toBeVisible();
    expect(await names(demo)).toEqual(['POST lotUpload', 'POST telecharger', 'POST telecharger', 'PUT attacher']);
  });

  for (const { fin, fault, retrouve = 'Documents à envoyer' } of [
    {
      fin: 'Votre demande est enregistrée.',
      fault: { path: 'telecharger', delay: 1000 },
      retrouve: 'Vos documents sont arrivés',
    },
    { fin: 'Vos documents ne sont pas partis', fault: { path: 'telecharger', delay: 1000, status: 500 } },
    { fin: "Votre demande n'a pas été acceptée.", fault: { path: 'attacher', delay: 1000, status: 422 } },
  ]) {
    test(`who leaves while they are sent is told: "${fin}"`, async ({ page, demo }) => {
      await open(page, demo, etatCivil);
      for (const i of [0, 1]) {
        await page
          .locator('input[type=file]')
          .nth(i)
          .setInputFiles(pdf(`${i}.pdf`));
      }
      await demo.fault(fault);
      await button(page, 'Envoyer mes documents').click();
      await expect.poll(async () => (await demo.sent(new RegExp(fault.path))).length).toBe(1);
      await page.goto('/#/profil');
      await expect(page.getByText(fin)).toBeVisible();
      await expect(page).toHaveURL(/profil$/);
      await button(page, 'Voir').click();
      await expect(page).toHaveURL(/upload\?reference=DS-1$/);
      await expect(page.getByText(retrouve)).toBeVisible();
    });
  }

  test('can go by post, and the request can be given up', async ({ page, demo }) => {
    await open(page, demo, etatCivil);
    await page.getByLabel('Comment les envoyer').selectOption({ label: 'Par courrier' });
    await expect(page.locator('input[type=file]')).toHaveCount(0);
    await expectReadable(page);
    await button(page, 'Ouvrir le bordereau').click();
    await page.getByRole('link', { name: "Retour à l'accueil" }).click();
    await expect(page.getByText("Partis par courrier ? Attendez qu'ils arrivent")).toBeVisible();
    await page.goBack();
    await button(page, 'Annuler ce changement').click();
    // Keeping it is no second "Annuler".
    await page.getByRole('dialog').getByRole('button', { name: 'Retour' }).click();
    await button(page, 'Annuler ce changement').click();
    await page.getByRole('dialog').getByRole('button', { name: 'Annuler ce changement' }).click();
    await expect(page.getByText('Ce changement est annulé')).toBeVisible();
    await expect(page).toHaveURL(/dashboard$/);
    await page.goto('/#/upload?reference=DS-1');
    await expect(page.getByText("Cette demande n'est plus ouverte")).toBeVisible();
  });
});

it('a withdrawal is given up with its request, though the browser repeats it', async ({ page, demo }) => {
  await logInTo(page, '/upload?reference=J-DS-1', JEANNE);
  await demo.fault({ path: '/api/operation/J-RACH-JUSTIF$', method: 'DELETE', cut: 'after', once: true });
  await button(page, 'Annuler ma demande').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Annuler ma demande' }).click();
  await expect(page.getByText('Votre demande est annulée')).toBeVisible();
  const { demandes } = await (await page.request.get(`/demo/savers/${JEANNE}`)).json();
  expect(demandes.map(({ id }: { id: string }) => id)).toEqual(['J-DS-2']);
});

it('who cancels a withdrawal for an event reads which events are too old to free that money again', async ({
  page,
  demo,
}) => {
  const ancien = `l'événement doit dater du ${enLettres(jourDansMois(-6))} ou d'après.`;
  await logInTo(page, '/upload?reference=J-DS-1', JEANNE);
  await button(page, 'Annuler ma demande').click();
  await expect(page.getByRole('dialog')).toContainText(ancien);
  const ouvrir = async () => {
    await page.goto('/#/operation-en-cours/remboursement');
    await page.reload();
    await page.getByRole('button', { name: /^Retrait.*2.500,00/ }).click();
    await button(page, 'Annuler cette opération').click();
  };
  await ouvrir();
  await expect(page.locator('app-cancel-operation')).toContainText(ancien);
  await demo.fault({ path: 'juridique/deblocages', status: 500 });
  await ouvrir();
  await expect(page.locator('app-cancel-operation')).toContainText("Si l'événement est ancien");
});

it('a large withdrawal is taken back where its papers are asked for, as long as nothing is sold', async ({
  page,
  demo,
}) => {
  const lire = async (): Promise<Saver> => (await page.request.get(`/demo/savers/${JEANNE}`)).json();
  const { operations = [] } = await lire();
  const verifier = (changes: Partial<Operation>) =>
    demo.putSaver(JEANNE, {
      operations: operations.map((une) =>
        une.idOpeInd === 'J-RACH-JUSTIF' ? { ...une, typeAvoirs: 'DISPO', ...changes } : une,
      ),
      demandes: [
        {
          id: 'J-DS-1',
          type: 'RETENTION_DISPO',
          statut: 'INIT',
          referenceDS: 'DS-2041',
          activites: [{ piecesJustif: piecesAttendues('GED_RETENTION_DISPO') }],
        },
      ],
    });
  await verifier({ operationAnnulable: false });
  await logInTo(page, '/upload?reference=J-DS-1', JEANNE);
  await expect(page.getByText('Documents à envoyer')).toBeVisible();
  await expect(button(page, 'Annuler ma demande')).toHaveCount(0);
  await verifier({ operationAnnulable: true });
  // Nobody knows whether it can be.
  await demo.fault({ path: 'individu/operations', status: 500 });
  await page.reload();
  await expect(page.getByText('Documents à envoyer')).toBeVisible();
  await expect(button(page, 'Annuler ma demande')).toHaveCount(0);
  await demo.repair();
  await page.reload();
  await button(page, 'Annuler ma demande').click();
  await expect(page.getByRole('dialog')).toContainText(/environ 2.500,00.€, Ateliers du Lac\. Vos autres retraits/);
  await page.getByRole('dialog').getByRole('button', { name: 'Annuler ma demande' }).click();
  await button(page, 'Voir mes autres retraits').click();
  await expect(page).toHaveURL(/operation-en-cours\/remboursement$/);
  const apres = await lire();
  expect(apres.demandes).toEqual([]);
  expect(apres.operations?.find(({ idOpeInd }) => idOpeInd === 'J-RACH-JUSTIF')?.statut).toBe('ANNULE');
});

/** The packs and pieces that a legal basis asks for, as the back end names them. */
async function packs(page: Page, demo: Demo, code: string, cas: 'referentiels' | 'deblocages' = 'referentiels') {
  const { headers } = (await demo.requests(/^\/api\//))[0];
  const authorization = { 'X-quor-authorization': String(headers['x-quor-authorization']) };
  const answer = await page.request.get(`/api/juridique/${cas}?limit=-1&offset=-1`, { headers: authorization });
  const { listBaseJuridique } = (await answer.json()) as { listBaseJuridique: BaseJuridique[] };
  return listBaseJuridique.find(({ codeSousMotif }) => codeSousMotif === code)!;
}
const toPiece = ({ id, listePiecesJointes: [first] }: Pack, statut: string, rejet = {}) => ({
  pieceId: first.id,
  packId: id,
  codePiece: first.code,
  statut,
  ...rejet,
});

test('several changes leave in one bundle; only what came back is asked for again, by each request for itself', async ({
  page,
  demo,
}) => {
  await logIn(page);
  const [adresse] = (await packs(page, demo, 'MAD_GED_MAJREF_ADR')).listePacks;
  const [rib, identite] = (await packs(page, demo, 'MIV_GED_MAJREF_IBAN')).listePacks;
  const rejet = { motifRejet: 'ILLISIBLE', commentaireRejet: 'Le bas est coupé.' };
  const ibanAccepte = [toPiece(rib, 'Recu et Valide'), toPiece(identite, 'Recu et Valide')];
  await demo.putSaver(CAMILLE, {
    demandes: [
      {
        id: 'DS-2',
        statut: 'ATT_PJ',
        globalComment: 'Une photo nette suffit.',
        activites: [
          // There is no text yet for this paper.
          { adresseIndividu: {}, piecesJustif: [{ ...toPiece(adresse, 'Rejete', rejet), codePiece: 'NEUF' }] },
          { ibanVirement: {}, piecesJustif: ibanAccepte },
        ],
      },
      {
        id: 'DS-3',
        statut: 'ATT_PJ',
        activites: [
          { adresseIndividu: {}, piecesJustif: [toPiece(adresse, 'Attendu')] },
          {
            ibanVirement: {},
            piecesJustif: [
              toPiece(rib, 'Attendu', { commentaireRejet: 'Il manque le nom de la banque.' }),
              toPiece(identite, 'Attendu', { motifRejet: 'NEUF' }),
            ],
          },
        ],
      },
    ],
  });
  const champs = page.locator('input[type=file]');
  await page.goto('/#/upload?reference=DS-2');
  await expect(page.getByText('Un justificatif')).toBeVisible();
  await expect(page.getByText("il n'est pas lisible")).toBeVisible();
  await expect(page.getByText('Le bas est coupé.')).toBeVisible();
  await expect(page.getByText('Une photo nette suffit.')).toBeVisible();
  await expect(page.getByText("Il n'en manque aucun ici")).toBeVisible();
  await expect(champs).toHaveCount(1);
  await expectReadable(page);
  await champs.setInputFiles(pdf('facture.pdf'));
  await button(page, 'Envoyer tous mes documents').dblclick();
  await expect(page.getByText('Nous les vérifions')).toHaveCount(2);

  // By another link in the same tab.
  await page.goto('/#/upload?reference=DS-3');
  await expect(champs).toHaveCount(3);
  await expect(page.getByText('Il manque le nom de la banque.')).toBeVisible();
  await expect(page.getByText("il manque, ou nous n'avons pas pu l'accepter")).toHaveCount(2);
  await expect(button(page, 'Envoyer tous mes documents')).toBeDisabled();
  for (const i of [0, 1, 2]) await champs.nth(i).setInputFiles(pdf(`${i}.pdf`));
  await button(page, 'Envoyer tous mes documents').click();
  await expect(page.getByText('Nous les vérifions')).toHaveCount(2);
  expect((await names(demo)).slice(-5)).toEqual([
    'POST lotUpload',
    'POST telecharger',
    'POST telecharger',
    'POST telecharger',
    'PUT attacher',
  ]);
});

it('who leaves a request with documents that are chosen reads that they have not left, and finds all of it again', async ({
  page,
  demo,
}) => {
  await logIn(page);
  const { listePacks } = await packs(page, demo, 'MFI-PCO-FISC-OFAC', 'referentiels');
  const activites = [{ fiscalIndividu: { idPco: 'PCO-5' }, piecesJustif: [toPiece(listePacks[0], 'Attendu')] }];
  await demo.putSaver(CAMILLE, {
    demandes: [{ id: 'DS-5', statut: 'INIT', codeProduit: 'DSI-DEMANDE-WEB-OFAC', activites }],
  });
  const nonPartis = page.getByText('Vos documents ne sont pas encore partis');
  const date = page.getByLabel('Date de fin de validité');
  const home = page.getByRole('link', { name: 'Accueil' }).first();
  await page.goto('/#/upload?reference=DS-5');
  await date.fill('2035-06-30');
  await home.click();
  await expect(page).toHaveURL(/dashboard$/);
  await page.goBack();
  await expect(date).toHaveValue('2035-06-30');
  await page.locator('input[type=file]').setInputFiles(pdf('identite.pdf'));
  await home.click();
  await expect(nonPartis).toBeVisible();
  // By its link, or not.
  await page.goBack();
  await expect(page.getByText('identite.pdf')).toBeVisible();
  await expect(nonPartis).toHaveCount(0);
  await home.click();
  await button(page, 'Voir').click();
  await expect(page.getByText('identite.pdf')).toBeVisible();
  await button(page, 'Envoyer mes documents').click();
  await expect(page.getByText('Vos documents sont arrivés')).toBeVisible();
  await expect(nonPartis).toHaveCount(0);
  await home.click();
  await expect(page).toHaveURL(/dashboard$/);
  await expect(nonPartis).toHaveCount(0);
});

for (const isActivee of [true, false]) {
  const cas = isActivee ? 'replaces what was sent before' : 'is sent by itself';
  it(`one signed certificate stands for the papers of a withdrawal, and ${cas}`, async ({ page, demo }) => {
    if (!isActivee) await demo.fault({ path: 'ATTESTATION-SIMPLIFIEE', status: 200, body: { parametres: [] } });
    await logIn(page);
    const { idSousMotif, listePacks } = await packs(page, demo, 'MARIAGE', 'deblocages');
    const rachat = { idOi: 'R-1', idSsMotif: idSousMotif, codeSsMotif: 'MARIAGE', dateDemande: '2026-12-20' };
    const activites = [{ rachat, piecesJustif: [toPiece(listePacks[0], 'Attendu')] }];
    await demo.putSaver(CAMILLE, { demandes: [{ id: 'DS-4', statut: 'INIT', activites }] });
    await page.goto('/#/upload?reference=DS-4');
    await expect(page.getByRole('link', { name: "Télécharger l'attestation" })).toBeVisible();
    await expect(page.getByText('R-1', { exact: true })).toBeVisible();
    await expectReadable(page);
    await button(page, 'Envoyer plutôt chaque justificatif').click();
    await expect(page.getByText('Acte de mariage')).toBeVisible();
    await page.locator('input[type=file]').first().setInputFiles(pdf('acte.pdf'));
    await page.getByRole('link', { name: 'Accueil' }).first().click();
    await button(page, 'Voir').click();
    await expect(page.getByText('acte.pdf')).toBeVisible();
    await button(page, 'Envoyer une seule attestation').click();
    await expect(page.getByText('Acte de mariage')).toBeHidden();
    await page.locator('input[type=file]').setInputFiles(pdf('attestation.pdf'));
    await button(page, 'Envoyer mes documents').click();
    await expect(page.getByText('Vos documents sont arrivés')).toBeVisible();
    expect(await names(demo)).toEqual([
      'POST lotUpload',
      'POST telecharger',
      ...(isActivee ? ['DELETE deletePj?flagAttestationSimplifiee=false'] : []),
      'PUT attacher',
    ]);
  });
}

it('a home paid to a notary asks for that account beside the certificate, wherever that is sent by itself', async ({
  page,
  demo,
}) => {
  await demo.fault({ path: 'ATTESTATION-SIMPLIFIEE', status: 200, body: { parametres: [] } });
  await logIn(page);
  const code = 'HA_RESIDENCE_PRINCIPALE';
  const { idSousMotif, listePacks } = await packs(page, demo, code, 'deblocages');
  const rachat = { idOi: 'R-1', idSsMotif: idSousMotif, codeSsMotif: code, dateDemande: '2026-12-20' };
  const piecesJustif = listePacks.slice(0, 2).map((pack) => toPiece(pack, 'Attendu'));
  await demo.putSaver(CAMILLE, { demandes: [{ id: 'DS-4', statut: 'INIT', activites: [{ rachat, piecesJustif }] }] });
  await page.goto('/#/upload?reference=DS-4');
  const champs = page.locator('input[type=file]');
  await expect(champs).toHaveCount(2);
  await expectReadable(page);
  for (const i of [0, 1]) await champs.nth(i).setInputFiles(pdf(`${i}.pdf`));
  await button(page, 'Envoyer mes documents').click();
  await expect(page.getByText('Vos documents sont arrivés')).toBeVisible();
  await page.reload();
  await expect(page.getByText('Vos documents sont arrivés')).toBeVisible();
});

test('an annuity: the answers stay, the papers follow from them, a lost answer is never sent again', async ({
  page,
  demo,
}) => {
  // A withdrawal of savings takes nothing out of the contract.
  const rachat = { idOi: 'R-1', idSsMotif: '1', codeSsMotif: 'MARIAGE', dateDemande: '2026-12-20' };
  await demo.putSaver(BERNARD, { demandes: [{ id: 'DS-9', statut: 'INIT', activites: [{ rachat }] }] });
  await logInTo(page, '/demande-rente', BERNARD);
  await expect(title(page)).toHaveText('Demander une rente');
  await expectReadable(page);
  await goOn(page);
  await reloadAndStay(page);
  await expectReadable(page);
  await goOn(page);
  const oui = page.getByRole('radio', { name: 'Oui' });
  await oui.first().check();
  await oui.last().check();
  await expectReadable(page);
  await goOn(page);
  await page.goBack();
  await expect(oui.first()).toBeChecked();
  await expect(oui.last()).toBeChecked();
  await goOn(page);
  await page.getByRole('radio', { name: 'Non' }).check();
  await expect(page.getByLabel('À quel rythme').locator('option')).toHaveText([
    'Choisir',
    'Chaque mois',
    'Chaque trimestre',
    'Chaque semestre',
    'Chaque année',
  ]);
  await page.getByLabel('À quel rythme').selectOption('T');
  await page.getByLabel('Autre chose').fill('Merci de me rappeler.');
  await reloadAndStay(page);
  await expect(page.getByLabel('Autre chose')).toHaveValue('Merci de me rappeler.');
  await expectReadable(page);
  await goOn(page);
  await expect(page.getByText('Une question ?')).toBeVisible();
  await expectReadable(page);
  // Nothing leads away from what was filled in, unless the saver gives it up.
  await expect(page.getByRole('main').locator('a[href^="#"]')).toHaveCount(0);
  await button(page, 'Nous contacter').click();
  await button(page, 'Continuer ma saisie').click();
  await goOn(page);
  await reloadAndStay(page);
  await expect(page.getByText('Merci de me rappeler.')).toBeVisible();
  for (const reponse of [/^Impôts payés hors de France\s*Oui$/, /CFE\)\s*Oui$/])
    await expect(page.getByRole('listitem').filter({ hasText: reponse })).toBeVisible();
  await page.locator('input[type=file]').first().setInputFiles(pdf('retraite.pdf'));
  await expectReadable(page);
  await demo.fault({ path: 'rente$', status: 504, done: true });
  await expect(page.getByText("Si vous versez régulièrement dans ce contrat, ces versements s'arrêtent")).toBeVisible();
  // What is given up for good has a box of its own.
  await expect(button(page, 'Demander ma rente')).toBeDisabled();
  await page.getByLabel(/J'ai compris.* 19\s250,80\s€ contre une rente/).check();
  await button(page, 'Demander ma rente').dblclick();
  await expect(title(page)).toContainText('Votre demande est enregistrée');
  await reloadAndStay(page);
  const [demande, ...autres] = await demo.sent(/\/rente$/);
  expect(autres).toEqual([]);
  expect(demande.body).toEqual({
    flagReversion: false,
    commentaire: 'Merci de me rappeler.',
    periodicite: 'T',
    flagResFisc: true,
    flagAdherentCfe: true,
    canal: 'INTERNET',
    idLotUpload: expect.any(String),
  });
  const question = (await demo.requests(/soustyperente/))[0];
  expect(question.url).toMatch(/flagAdherentCfe=true&flagResFisc=true&flagReversion=false$/);

  // There is no other contract.
  await page.goto('/#/demande-rente');
  const deja = page.getByText('Vous avez déjà demandé une rente pour ce contrat');
  await expect(deja).toBeVisible();
  await expect(button(page, 'Continuer')).toBeDisabled();
  // Nor is it released early.
  await page.goto('/#/rachat');
  await expect(deja).toBeVisible();
  await expect(page.getByText('Un événement de la vie')).toHaveCount(0);
  await expectReadable(page);
});

/** To the papers of an annuity, whose employer asks these questions. */
async function versPapiersRente(
  page: Page,
  codeFormulaireRente = '',
  entrer: (page: Page, username: string) => Promise<void> = logIn,
) {
  await page.route(/\/api\/entreprise\/[^/]+(\?.*)?$/, async (route) => {
    const response = await route.fetch();
    await route.fulfill({ response, json: { ...(await response.json()), codeFormulaireRente } });
  });
  await entrer(page, BERNARD);
  await page.goto('/#/demande-rente');
  for (let i = 0; i < 3; i++) await goOn(page);
}

for (const { formulaire, texte, questions, qui, entrer } of [
  { formulaire: 'TOVA', texte: 'prévoit une rente à vie', questions: 2, qui: 'a saver', entrer: logIn },
  { formulaire: 'MERU', texte: "Vous n'avez rien à choisir", questions: 0, qui: 'an advisor', entrer: logInFor },
]) {
  test(`${qui} sends an annuity by the form ${formulaire} once, though the browser repeats it`, async ({
    page,
    demo,
  }) => {
    await versPapiersRente(page, formulaire, entrer);
    await expect(page.getByText(texte)).toBeVisible();
    await expect(page.getByRole('radio')).toHaveCount(questions);
    await expectReadable(page);
    await goOn(page);
    await goOn(page);
    await expect(
      page.getByText(/19\s250,80\s€ de votre contrat seront versés en rente.* Vous ne pourrez plus les retirer/),
    ).toBeVisible();
    await demo.fault({ path: 'rente$', cut: 'after', once: true });
    await page.getByRole('checkbox').check();
    await button(page, 'Demander ma rente').dblclick();
    await expect(title(page)).toHaveText('Votre demande est enregistrée');
    await expect(page.getByText(/Les 19\s250,80\s€ de votre contrat seront versés en rente/)).toBeVisible();
    expect((await demo.sent(/\/rente$/))[0].body).toMatchObject({
      canal: 'INTERNET',
      periodicite: '',
      commentaire: '',
    });
    const { demandes } = await (await page.request.get(`/demo/savers/${BERNARD}`)).json();
    expect(demandes).toHaveLength(1);

    // A saver who comes back is told of the last request.
    await demo.putSaver(BERNARD, { demandes: [{ ...demandes[0], id: 'PREMIERE' }, demandes[0]] });
    await page
      .getByRole('link', { name: /accueil/i })
      .first()
      .click();
    await expect(page).toHaveURL(/dashboard$/);
    await page.goto('/#/demande-rente');
    await expect(page.getByText('Vous avez déjà demandé une rente')).toBeVisible();
    await expect(page.locator(`main a[href$="reference=${demandes[0].id}"]`)).toBeVisible();
    await expectReadable(page);
  });
}

for (const { flagDeployePacte, texte } of [
  { flagDeployePacte: false, texte: 'Ce contrat est versé en rente, pas en une fois.' },
  { flagDeployePacte: true, texte: '5 000,00 € de votre contrat peuvent aussi être versés en une fois.' },
]) {
  it(`before an annuity, at its beginning and its end: ${texte}`, async ({ page, demo }) => {
    const { plans }: Saver = await (await page.request.get(`/demo/savers/${BERNARD}`)).json();
    await demo.putSaver(BERNARD, { plans: plans.map((plan) => ({ ...plan, flagDeployePacte })) });
    await logInTo(page, '/demande-rente', BERNARD);
    await expect.poll(() => read(page)).toContain(texte);
    for (let i = 0; i < 3; i++) await goOn(page);
    await page.getByLabel('À quel rythme').selectOption('M');
    for (let i = 0; i < 2; i++) await goOn(page);
    await expect.poll(() => read(page)).toContain(texte);
    await expect(page.getByText("Nous pouvons l'attendre avant de calculer votre rente")).toBeVisible();
    // Savings that were to come are refused once the annuity is asked for.
    const type = 'GED_TRANSFERT_ART83';
    await demo.putSaver(BERNARD, {
      demandes: [{ id: 'T', statut: 'INIT', type, activites: [{ codeSousMotif: type }] }],
    });
    await page.reload();
    await expect(page.getByText("S'il est pour ce contrat, votre transfert en cours ne se fera pas")).toBeVisible();
    await expect(page.getByText("Nous pouvons l'attendre")).toHaveCount(0);
  });
}

for (const [nom, getPages] of Object.entries<(page: Page) => Parameters<typeof expectRetrouvees>[1]>({
  'demande-rente': (page) => [
    [() => Promise.resolve()],
    [() => Promise.resolve()],
    [() => page.getByRole('radio', { name: 'Oui' }).first().check()],
    [
      async () => {
        await page.getByRole('radio', { name: 'Oui' }).check();
        await page.getByLabel('À quel rythme').selectOption('T');
        await page.getByLabel('Autre chose').fill('Merci de me rappeler.');
      },
    ],
    [() => Promise.resolve()],
    [() => page.locator('input[type=file]').last().setInputFiles(pdf('livret.pdf'))],
  ],
  'demande-transfert-entrant': (page) => [
    [
      async () => {
        await page.getByRole('radio', { name: /Dans vos plans/ }).check();
        await page.getByRole('radio', { name: /Dans un plan d'une autre entreprise/ }).check();
      },
    ],
    [() => page.locator('input[type=file]').first().setInputFiles(pdf('formulaire.pdf'))],
  ],
})) {
  it(`who goes back on the way, and on again, finds each page as it was left: ${nom}`, async ({ page }) => {
    await logInTo(page, `/${nom}`, nom === 'demande-rente' ? BERNARD : LUCIE);
    await expectRetrouvees(page, getPages(page));
  });
}

it('of two contracts none is chosen on the way back, and nothing is told of the former one', async ({ page, demo }) => {
  const { plans }: Saver = await (await page.request.get(`/demo/savers/${BERNARD}`)).json();
  const second = { idContratPER: '7099', numeroContratPER: 'CR-7099', flagDeployePacte: true };
  await demo.putSaver(BERNARD, {
    plans: [...plans, ...plans.map((plan) => ({ ...plan, ...second, idDispositif: `${plan.idDispositif}-2` }))],
  });
  await logInTo(page, '/demande-rente', BERNARD);
  const contrat = page.getByRole('radio', { name: /CR-7099/ });
  const enUneFois = page.getByText('peuvent aussi être versés en une fois');
  const definitif = page.getByText('Une fois la rente commencée, ce choix est définitif');
  await expect(definitif).toBeVisible();
  await expect(enUneFois).toHaveCount(0);
  await contrat.check();
  await expect(enUneFois).toBeVisible();
  await goOn(page);
  await page.getByRole('link', { name: 'Retour' }).click();
  await expect(contrat).not.toBeChecked();
  await expect(definitif).toBeVisible();
  await expect(enUneFois).toHaveCount(0);
});

it('a second annuity that is refused does not hide the first, which has arrived', async ({ page, demo }) => {
  await versPapiersRente(page, 'MERU');
  await goOn(page);
  await goOn(page);
  await demo.fault({ path: 'rente$', status: 412, done: true });
  await page.getByRole('checkbox').check();
  await button(page, 'Demander ma rente').click();
  await expect(title(page)).toContainText('Votre demande est enregistrée');
  expect(await demo.sent(/\/rente$/)).toHaveLength(1);
});

test('a contract that pays an annuity says so, keeps its papers and takes no order; other empty plans invite', async ({
  page,
  demo,
}) => {
  const { plans }: Saver = await (await page.request.get(`/demo/savers/${LUCIE}`)).json();
  const contrat = plans.find(({ idContratPER }) => idContratPER)!;
  const rente = { id: 'R-1', statut: 'INIT', idContrat: contrat.idContratPER, completeLe: jour() } as const;
  await demo.putSaver(LUCIE, {
    demandes: [{ ...rente, activites: [{ codeSousMotif: 'RENT' }] }],
    plans: plans.map((plan) => (plan.codeRegroupement === 'ES' ? { ...plan, avoirs: [] } : plan)),
  });
  await demo.jour({ jours: 60 });
  await logIn(page, LUCIE);
  const carte = page.getByRole('link', { name: /Ce contrat vous verse une rente depuis le 1er/ });
  await expect(carte).toHaveCount(1);
  await expect(page.getByText("Ce plan vous permet d'épargner")).toBeVisible();
  await expectReadable(page);
  await carte.click();
  await expect(title(page)).toHaveText('Contrat de retraite');
  await reloadAndStay(page);
  await expect(page.getByText('Ce contrat vous verse une rente depuis')).toBeVisible();
  await page.goto('/#/operations');
  await expect(page.getByText(/Votre rente\s: [\d,]+\s€ par mois, à partir du 1er/)).toBeVisible();
  await page.goto('/#/profil/documents-per');
  await expect(page.getByRole('heading', { name: /CR-7002/ })).toBeVisible();
  await expect(button(page, 'Avenant au contrat').first()).toBeVisible();
  await page.goto('/#/demande-rente');
  await expect(page.getByText("Vous n'avez pas de contrat de retraite qui peut être versé en rente")).toBeVisible();
  await page.goto('/#/rachat');
  await expect(page.getByRole('heading', { name: 'sont bloqués' })).toBeVisible();
  await expect(page.getByText('Contrat de retraite')).toHaveCount(0);
  // Where nobody tells of the contracts, the other savings stand there all the same.
  await demo.fault({ path: 'per/contrats', status: 500 });
  await page.goto('/#/dashboard');
  await page.reload();
  await expect(page.getByRole('link', { name: /PER collectif/ })).toBeVisible();
  await expect(carte).toHaveCount(0);
});

it('what a contract holds is given up for an annuity once its amount is there to read', async ({ page, demo }) => {
  await versPapiersRente(page, 'MERU');
  await goOn(page);
  await goOn(page);
  await expect(page.getByLabel(/J'ai compris/)).toBeVisible();
  await demo.fault({ path: 'per/.*operations', status: 500 });
  await page.reload();
  const accord = page.getByLabel(/J'ai compris/);
  await accord.check();
  await expect(page.getByText(/19\s250,80/)).toHaveCount(0);
  await demo.repair();
  await button(page, 'Réessayer').first().click();
  await expect(page.getByLabel(/J'ai compris.* 19\s250,80\s€/)).not.toBeChecked();
  await expect(button(page, 'Demander ma rente')).toBeDisabled();
});

it('who asks for an annuity reads which regular payment stops before it has begun', async ({ page, demo }) => {
  const saver = structuredClone(SAVERS[BERNARD]);
  const plan = saver.plans.find(({ idContratPER }) => idContratPER)!;
  await logInTo(page, '/demande-rente', BERNARD);
  for (let i = 0; i < 3; i++) await goOn(page);
  await page.getByLabel('À quel rythme').selectOption('M');
  for (let i = 0; i < 2; i++) await goOn(page);
  const general = page.getByText('Si vous versez régulièrement dans ce contrat');
  await expect(general).toBeVisible();
  const { dateProchainInvestissement: debit = '' } = enregistrerVersementPer(saver, plan, {
    ...{ montantVersement: 120, codeTypeVersement: 'VVP', typeReglement: 'PRELEV' },
    echeancier: { codePeriodicite: 'Mensuelle', jourPrelevement: 5 },
  });
  await demo.putSaver(BERNARD, saver);
  await page.reload();
  await expect
    .poll(() => read(page))
    .toContain(`régulier de 120,00 €, prévu le ${enLettres(debit.slice(0, 10))}, s'arrêtera une fois la rente`);
  await expect(general).toHaveCount(0);
});

test('no annuity is asked for while the contract holds nothing', async ({ page, demo }) => {
  const { plans }: Saver = await (await page.request.get(`/demo/savers/${BERNARD}`)).json();
  await demo.putSaver(BERNARD, { plans: plans.map((plan) => ({ ...plan, avoirs: [] })) });
  await logInTo(page, '/demande-rente', BERNARD);
  await expect(page.getByText("Ce contrat ne contient pas d'argent en ce moment.")).toBeVisible();
  await expect(button(page, 'Continuer')).toBeDisabled();
});

test('an advisor sends savings into the contract that was chosen, once', async ({ page, demo }) => {
  const { plans } = await (await page.request.get(`/demo/savers/${LUCIE}`)).json();
  const contrat = plans.find(({ idContratPER }: { idContratPER?: string }) => idContratPER);
  const autre = { ...contrat, idContratPER: '7999', numeroAffilieRetraite: 'A-999', nomEntreprise: 'Deuxième SA' };
  await demo.putSaver(LUCIE, { plans: [...plans, autre] });
  await logInFor(page, LUCIE);
  await page.goto('/#/demande-transfert-entrant');
  await page.getByRole('radio', { name: /Dans votre contrat de retraite/ }).check();
  await expect(button(page, 'Continuer')).toBeDisabled();
  await page.getByRole('radio', { name: /Deuxième SA/ }).check();
  await expectReadable(page);
  await button(page, 'Continuer').click();
  await expect(page.getByText(/ira sur votre contrat Deuxième SA \(/)).toBeVisible();
  await expect(page.getByRole('link', { name: 'Ouvrir le formulaire' })).toHaveAttribute('href', /entrant_pdf/);
  await page.locator('input[type=file]').first().setInputFiles(pdf('formulaire.pdf'));
  await demo.fault({ path: '/transfert$', method: 'POST', cut: 'after', once: true });
  await button(page, 'Envoyer ma demande').click();
  await expect(title(page)).toHaveText('Votre demande est enregistrée');
  const [{ url, body }] = await demo.sent(/\/transfert$/);
  expect(url).toContain('/per/7999/A-999/');
  expect(body).toEqual({ idCasDeblocage: null, canal: 'INTERNET', idLotUpload: expect.any(String) });
  const { demandes } = await (await page.request.get(`/demo/savers/${LUCIE}`)).json();
  expect(demandes).toHaveLength(1);
});

it('no savings go to a contract that becomes an annuity; one that is released early takes them', async ({
  page,
  demo,
}) => {
  const { plans }: Saver = await (await page.request.get(`/demo/savers/${LUCIE}`)).json();
  const contrat = plans.find(({ idContratPER }) => idContratPER)!;
  const idContrat = contrat.idContratPER;
  const rente: DemandeTenue = {
    id: 'R-1',
    statut: 'INIT',
    type: 'GED_PER_RENTE',
    idContrat,
    rente: { periodicite: 'M', isReversible: false },
    activites: [{}],
  };
  const rachat = { idOi: '', idSsMotif: '1', codeSsMotif: 'PER_INVALIDITE', dateDemande: '2026-01-05T00:00:00Z' };
  const versContrat = async (saver: Partial<Saver>) => {
    await demo.putSaver(LUCIE, saver);
    await logInTo(page, '/demande-transfert-entrant', LUCIE);
    await page.getByRole('radio', { name: /Dans votre contrat de retraite/ }).check();
  };
  await versContrat({ demandes: [{ id: 'R-2', statut: 'INIT', idContrat, activites: [{ rachat }] }] });
  await expect(
    page.getByText(`ira sur votre contrat ${contrat.nomEntreprise} (${contrat.numeroContratPER})`),
  ).toBeVisible();
  await expect(button(page, 'Continuer')).toBeEnabled();

  await versContrat({ demandes: [rente] });
  await expect(page.getByText('Vous avez déjà demandé une rente pour ce contrat')).toBeVisible();
  await expect(page.getByText('ira sur votre contrat')).toHaveCount(0);
  await expect(page.getByText("il ne reçoit plus d'épargne")).toBeVisible();
  await expect(button(page, 'Continuer')).toBeDisabled();
  await page.getByRole('radio', { name: /Dans vos plans/ }).check();
  await page.getByRole('radio', { name: /Dans un plan d'une autre entreprise/ }).check();
  await expect(button(page, 'Continuer')).toBeEnabled();

  // Among several, a request does not tell which one.
  const autre = { ...contrat, idContratPER: '7999', numeroAffilieRetraite: 'A-999', nomEntreprise: 'Deuxième SA' };
  for (const [nom, fin] of [
    [contrat.nomEntreprise, 'Vous avez déjà demandé une rente pour ce contrat'],
    [autre.nomEntreprise, 'Votre demande est enregistrée'],
  ]) {
    await versContrat({ demandes: [rente], plans: [...plans, autre] });
    await expect(page.getByText('Ne continuez que pour un autre contrat')).toBeVisible();
    await page.getByRole('radio', { name: nom }).check();
    await goOn(page);
    await button(page, 'Envoyer sans document').click();
    await expect(page.getByText(fin)).toBeVisible();
  }
});

it('a transfer says that it ends the regular withdrawals from what it takes along', async ({ page, demo }) => {
  const leo: Saver = await (await page.request.get('/demo/savers/92345678')).json();
  const suite = page.getByText(/retraits réguliers s'arrêteront/);
  for (const [programmes, texte] of [
    [['502'], 'Vos retraits réguliers'],
    [['501', '502'], 'Certains de vos retraits'],
    [['501'], ''],
  ] as const) {
    await demo.putSaver(CAMILLE, {
      demandes: [],
      rachatsProgrammes: programmes.map((idEnt) => ({ ...leo.rachatsProgrammes![0], idEnt })),
    });
    await logInTo(page, '/demande-transfert-entrant', CAMILLE);
    await page.getByRole('radio', { name: /ancien employeur/ }).check();
    await goOn(page);
    if (texte) await expect(suite).toContainText(texte);
    else await expect(suite).toHaveCount(0);
    // Also once it is sent.
    await button(page, 'Envoyer sans document').click();
    await expect(page.getByRole('heading', { name: 'Votre demande est enregistrée' })).toBeVisible();
    await expect(page.getByText('Ce que vous transférez')).toBeVisible();
    if (texte) await expect(suite).toContainText(texte);
    else await expect(suite).toHaveCount(0);
    await expect(page.getByText('Si votre transfert en attente arrive avant')).toHaveCount(0);
  }
});

it('a transfer names what else it takes: money of a letter that would pay it, and money that changes funds', async ({
  page,
  demo,
}) => {
  const { plans }: Saver = await (await page.request.get(`/demo/savers/${CAMILLE}`)).json();
  const plan = plans.find(({ idDispositif }) => idDispositif === '9103')!;
  const lettre = echeance('L-ECH', plan.avoirs[0], { plan }, 'REMB');
  const vers = (idDispositif: string) =>
    ({
      ...{ idOpeInd: 'A-1', idEnt: '502', type: 'ARB', statut: 'VALIDE' },
      instructions: [{ type: 'ARB', statut: 'VALIDE', indicateurArbitrage: 'Cible', idDispositif, idFonds: '101' }],
    }) as Operation;
  const aussi = page.getByText(/peut aussi prendre l'argent en cours de placement|répondez d'abord à ce courrier/);
  const inconnu = page.getByText("Nous n'avons pas pu vérifier vos demandes et vos courriers en cours.");
  const ouvrir = async () => {
    await logInTo(page, '/demande-transfert-entrant', CAMILLE);
    await page.getByRole('radio', { name: /ancien employeur/ }).check();
    await goOn(page);
  };
  await demo.putSaver(CAMILLE, { operations: [lettre, vers('9103')] });
  await ouvrir();
  await expect(aussi).toHaveText([/en cours de placement/, /Obligations Europe/]);
  // Its answer keeps the money there.
  const gardees = lettre.instructions!.map((une) => ({
    ...une,
    statut: une.type === 'REINV' ? 'FIN_SAISIE' : 'ANNULE',
  }));
  await demo.putSaver(CAMILLE, { operations: [{ ...lettre, statut: 'FIN_SAISIE', instructions: gardees }] } as object);
  await ouvrir();
  await expect(aussi).toHaveText([/en cours de placement/]);
  await demo.putSaver(CAMILLE, {
    operations: [echeance('L-ECH', plan.avoirs[0], { plan }, 'MAINT_DISPO'), vers('9101')],
  });
  await demo.fault({ path: 'operations.statut', status: 500 });
  await ouvrir();
  await expect(inconnu).toBeVisible();
  await demo.repair();
  await button(page, 'Réessayer').click();
  await expect(inconnu).toHaveCount(0);
  await expect(aussi).toHaveCount(0);
});

it('a transfer that is asked for may take what a letter would pay, a regular withdrawal, and a switch: each says so', async ({
  page,
  demo,
}) => {
  const plan = pee('502', [{ idFonds: '109', nbParts: 3000 }], { idDispositif: '8802' });
  const type = 'GED_TRSF_VEK_INTRA_TC';
  const operations = [echeance('L-ECH', plan.avoirs[0], { plan }, 'REMB')];
  const selonTransfert = page.getByText('Votre transfert en attente peut le prendre avant.');
  await demo.putSaver('92345678', {
    plans: [plan, pee('501', [], { idDispositif: '8801' })],
    operations,
    demandes: [{ id: 'T', type, statut: 'INIT', activites: [{ codeSousMotif: type }] }],
  });
  await logInTo(page, '/amed/L-ECH?letterIsRead=true', '92345678');
  await expect(selonTransfert).toBeVisible();
  await expectReadable(page);
  await demo.putSaver('92345678', { operations: [] });
  await logInTo(page, '/rachat', '92345678');
  await button(page, 'Retirer cet argent').click();
  await page.getByRole('radio', { name: /Régulièrement/ }).check();
  await goOn(page);
  await page.getByRole('radio').first().check();
  await page.getByRole('textbox').fill('2400');
  await goOn(page);
  await page.getByRole('textbox').fill('200');
  await expect(page.getByText('Vos retraits réguliers peuvent être plus petits, ou finir plus tôt.')).toBeVisible();
  await page.goto('/#/arbitrage');
  await page.getByRole('radio', { name: /^Fonds en euros/ }).check();
  await page.getByLabel('Montant à déplacer').fill('400');
  await goOn(page);
  await page.getByLabel('Actions Monde').fill('400');
  await goOn(page);
  await expect(page.getByText('Votre transfert en attente peut ensuite prendre cet argent')).toBeVisible();
  // Who works for both employers leaves nothing behind.
  const { emplois }: Saver = await (await page.request.get('/demo/savers/92345678')).json();
  await demo.putSaver('92345678', { operations, emplois: emplois.map((un) => ({ ...un, statut: 'PRESENT' })) });
  await logInTo(page, '/amed/L-ECH?letterIsRead=true', '92345678');
  await expect(page.getByText('Cet argent vous est payé.')).toBeVisible();
  await expect(selonTransfert).toHaveCount(0);
});

test('savings from elsewhere: a reason first, and no bundle of an earlier transfer', async ({ page, demo }) => {
  await logInTo(page, '/demande-transfert-entrant');
  await expect(button(page, 'Continuer')).toBeDisabled();
  await expectReadable(page);
  await page.getByRole('radio', { name: /Dans un plan d'une autre entreprise/ }).check();
  await goOn(page);
  await page.getByRole('link', { name: 'Retour' }).click();
  await expect(title(page)).toContainText('Où est votre épargne');
  await goOn(page);
  await reloadAndStay(page);
  await expect(button(page, 'Ouvrir le formulaire')).toBeVisible();
  await expectReadable(page);
  await page.goBack();
  await expect(page.getByRole('radio', { name: /Dans un plan d'une autre entreprise/ })).toBeChecked();
  await goOn(page);
  const champ = page.locator('input[type=file]').first();
  await champ.setInputFiles(pdf('formulaire.pdf'));
  await demo.fault({ path: 'telecharger', delay: 60_000 });
  await button(page, 'Envoyer ma demande').dblclick();
  await expect(champ).toBeDisabled();
  await demo.repair();
  await expect(title(page)).toHaveText('Votre demande est enregistrée');
  await expect(page.getByRole('main').getByRole('listitem')).toHaveText(['Relevé de situation', /DS-1000/]);
  await expectReadable(page);

  await page.getByRole('link', { name: "Retour à l'accueil" }).click();
  await expect(page).toHaveURL(/dashboard$/);
  await page.goto('/#/demande-transfert-entrant');
  await expect(page.getByText('Vous avez déjà demandé un transfert')).toBeVisible();
  await page.getByRole('radio', { name: /Dans un plan d'une autre entreprise/ }).check();
  await goOn(page);
  await button(page, 'Envoyer sans document').click();
  await expect(title(page)).toHaveText('Votre demande est enregistrée');
  const envois = await demo.sent(/individu\/transfert/);
  expect(envois.map(({ url, body }) => [/\?idLotUpload=./.test(url), body])).toEqual([
    [true, {}],
    [false, {}],
  ]);
  await page.getByRole('link', { name: 'Envoyer mes documents' }).click();
  await button(page, 'Ouvrir le formulaire').click();
  await expect.poll(() => demo.requests(/courrier\/documentAttache/)).toHaveLength(1);
});

it('a document that is refused as a request is sent: why nobody can go on leads there', async ({ page, demo }) => {
  await logInTo(page, '/demande-transfert-entrant');
  await page.getByRole('radio', { name: /Dans un plan d'une autre entreprise/ }).check();
  await goOn(page);
  await page.locator('input[type=file]').first().setInputFiles(pdf('formulaire.pdf'));
  await page.locator('input[type=file]').last().setInputFiles(pdf('releve.pdf'));
  await demo.fault({ path: 'telecharger', status: 412, once: true });
  await button(page, 'Envoyer ma demande').click();
  await button(page, 'Retirez les documents refusés.').click();
  await expect(button(page, 'Retirer formulaire.pdf')).toBeFocused();
});

it('savings of a former employer can be brought where some can move: the page names what, and what stays, and says when it is not known', async ({
  page,
  demo,
}) => {
  const { plans, emplois }: Saver = await (await page.request.get(`/demo/savers/${CAMILLE}`)).json();
  const actuels = plans.filter(({ idEntreprise }) => idEntreprise === '501');
  const ancien = pee('502', [{ idFonds: '104', nbParts: 10 }], { idDispositif: '8802' });
  const actions = pee('502', [{ idFonds: '106', nbParts: 10 }], { idDispositif: '8803' });
  const ici = page.getByRole('radio', { name: /avec un ancien employeur/ });
  const cas: [offerts: number, changes: Partial<Saver>][] = [
    [0, { plans: [...actuels, actions] }],
    [0, { plans: [ancien] }],
    [0, { plans: [...actuels, ancien], emplois: emplois.map((emploi) => ({ ...emploi, statut: 'PRESENT' })) }],
    [1, { plans: [...actuels, ancien, actions], emplois }],
  ];
  for (const [offerts, changes] of cas) {
    await demo.putSaver(CAMILLE, changes);
    await logInTo(page, '/demande-transfert-entrant', CAMILLE);
    await expect(page.getByText("Dans un plan d'une autre entreprise")).toBeVisible();
    await expect(ici).toHaveCount(offerts);
  }
  await demo.fault({ path: '/api/salaries', status: 500 });
  await logInTo(page, '/demande-transfert-entrant', CAMILLE);
  await expect(page.getByText("si l'épargne d'un ancien employeur peut être transférée")).toBeVisible();
  await expect(ici).toHaveCount(0);
  await demo.repair();
  await button(page, 'Réessayer').click();
  await ici.check();
  await goOn(page);
  const lire = () => read(page.locator('app-plans-quittes'));
  const dits =
    /transférez PEE Fonderie Morel environ 879,\d\d € Ce qui ne peut pas.* PEE Fonderie Morel environ 98,\d\d €$/;
  await expect.poll(lire).toMatch(dits);
  const frais = page.locator('.message').filter({ hasText: "Demandez-nous s'il y a des frais." });
  await expect(frais.getByRole('link')).toHaveAttribute('href', /^tel:/);
  await button(page, 'Envoyer sans document').click();
  await expect(title(page)).toHaveText('Votre demande est enregistrée');
  await expect.poll(lire).toMatch(dits);
});

it('savings of a former employer that are on their way are not asked for twice', async ({ page, demo }) => {
  const choisir = async () => {
    await logInTo(page, '/demande-transfert-entrant', CAMILLE);
    await page.getByRole('radio', { name: /avec un ancien employeur/ }).check();
  };
  await choisir();
  await goOn(page);
  await button(page, 'Envoyer sans document').click();
  await expect(title(page)).toHaveText('Votre demande est enregistrée');

  await choisir();
  await expect(page.getByText('Ce transfert est déjà demandé')).toBeVisible();
  await expect(button(page, 'Continuer')).toBeDisabled();
  await expectReadable(page);
  await page.getByRole('radio', { name: /Dans un plan d'une autre entreprise/ }).check();
  await expect(button(page, 'Continuer')).toBeEnabled();

  await demo.fault({ path: '/api/demandes', status: 500 });
  await choisir();
  await expect(page.getByText("Vos transferts déjà demandés ne s'affichent pas")).toBeVisible();
  await goOn(page);
  await page.locator('input[type=file]').first().setInputFiles(pdf('formulaire.pdf'));
  await button(page, 'Envoyer ma demande').click();
  await expect(page.getByText('Vous avez déjà demandé ce transfert.')).toBeVisible();

  await demo.repair();
  await demo.putSaver(CAMILLE, { demandes: [] });
  await choisir();
  await expect(button(page, 'Continuer')).toBeEnabled();
});

/** From its first page to its papers. */
const AVEC_PAPIERS: Record<string, (page: Page) => Promise<void>> = {
  transfert: async (page) => {
    await logInTo(page, '/demande-transfert-entrant');
    await page.getByRole('radio', { name: /Dans un plan d'une autre entreprise/ }).check();
    await goOn(page);
  },
  rente: async (page) => {
    await versPapiersRente(page, 'MERU');
    await goOn(page);
    await goOn(page);
    await page.getByRole('checkbox').check();
  },
  'retrait anticipé': async (page) => {
    await logInTo(page, '/rachat', BERNARD);
    await button(page, /Un événement de la vie/).click();
    await page.getByRole('radio', { name: /^Invalidité/ }).check();
    await page.getByLabel("Date de l'événement").fill(jour());
    await button(page, "Voir ce qu'il faut envoyer").click();
    await button(page, 'Continuer').click();
  },
};
for (const [nom, ouvrir] of Object.entries(AVEC_PAPIERS)) {
  it(`who follows a request that has all its papers reads where it stands: ${nom}`, async ({ page }) => {
    await ouvrir(page);
    await button(page, 'Ajouter un document').first().waitFor();
    for (const papier of await page.locator('input[type=file]').all()) await papier.setInputFiles(pdf('papier.pdf'));
    await button(page, /^(Envoyer ma demande|Demander ma rente)$/).click();
    await expect(title(page)).toHaveText('Votre demande est enregistrée');
    await page.getByRole('link', { name: 'Suivre ma demande' }).click();
    await expect(page).toHaveURL(/upload\?reference=/);
    await expect(page.getByText('Vos documents sont arrivés. Nous les vérifions.')).toBeVisible();
    await expectReadable(page);
  });
}

test('savings go into the plans or into the contract: each page says where, and the papers that came are told', async ({
  page,
}) => {
  await logInTo(page, '/demande-transfert-entrant', YANIS);
  await page.getByText('Vous avez déjà demandé un transfert').click();
  await expect(page.getByRole('listitem').filter({ hasText: "Depuis un plan d'une autre" })).toContainText(
    /Référence DS-3045.*En cours/s,
  );
  await page.getByRole('radio', { name: /Dans votre contrat de retraite/ }).check();
  await expect(page.getByText('ira sur votre contrat Fonderie Morel (CR-7006)')).toBeVisible();
  await page.getByRole('radio', { name: /Dans vos plans/ }).check();
  await expect(button(page, 'Continuer')).toBeDisabled();
  await page.getByRole('radio', { name: /PER individuel/ }).check();
  await expectReadable(page);
  await goOn(page);
  await expect(page.getByText('ira dans votre PER collectif chez Fonderie Morel')).toBeVisible();
  await button(page, 'Envoyer sans document').click();
  await expect(title(page)).toHaveText('Votre demande est enregistrée');
  await expect(page.getByText('ira dans votre PER collectif chez Fonderie Morel')).toBeVisible();
});

it('savings from elsewhere: the main employer is named where it has a plan for them', async ({ page, demo }) => {
  const ouvrir = async (...plans: Plan[]) => {
    await demo.putSaver(CAMILLE, { plans });
    await logInTo(page, '/demande-transfert-entrant', CAMILLE);
  };
  const choisir = async (motif: string, fin: string) => {
    await page.getByRole('radio', { name: motif }).check();
    await expect(page.getByText(/^Votre épargne ira/)).toHaveText(new RegExp(`${fin}\\.$`));
  };
  const [actuel, ancien] = ['501', '502'].map((id) => perCol(id, [], { idDispositif: id }));
  await ouvrir(ancien, actuel);
  await choisir('Dans un PER individuel', 'PER collectif chez Ateliers du Lac');
  await ouvrir(ancien);
  await choisir("Dans un plan d'une autre entreprise", 'du même type');
  await ouvrir(ancien, pee('501', [], { idDispositif: '503' }));
  await choisir("Dans un plan d'une autre entreprise", 'du même type chez Ateliers du Lac');
  await choisir('Dans un PER obligatoire', 'dans votre PER collectif');
  await goOn(page);
  await button(page, 'Envoyer sans document').click();
  await expect(title(page)).toHaveText('Votre demande est enregistrée');
  await expect(page.getByText('Votre épargne ira dans votre PER collectif.')).toBeVisible();
});

it('a form that has to be signed is opened first; of one that could not be read only a photo is asked for', async ({
  page,
  demo,
}) => {
  const demandes = structuredClone(SAVERS[YANIS].demandes!);
  const [certificat] = demandes.find(({ id }) => id === 'Y-DS-3')!.activites[0].piecesJustif!;
  const fort = page.getByRole('main').locator('.bouton--fort').first();
  for (const [demande, motifRejet, formulaire] of [
    ['Y-DS-4', 'ILLISIBLE', 'Ouvrir le formulaire'],
    ['Y-DS-3', 'ILLISIBLE', ''],
    ['Y-DS-3', 'NON_CONFORME', "Télécharger l'attestation"],
  ]) {
    certificat.motifRejet = motifRejet;
    await demo.putSaver(YANIS, { demandes });
    await logInTo(page, `/upload?reference=${demande}`, YANIS);
    if (formulaire) {
      await expect(fort).toHaveText(formulaire);
      await fort.click();
    }
    await expect(fort).toHaveText('Ajouter un document');
  }
});

test('a certificate is filed as what it is, asked for where it can be sent, and again with its model', async ({
  page,
  demo,
}) => {
  await logIn(page, YANIS);
  const ouvrir = (demande: string) => page.goto(`/#/upload?reference=Y-DS-${demande}`);
  // By post only.
  await ouvrir('2');
  await expect(page.getByText('Décision de la commission')).toBeVisible();
  await expect(page.getByText('attestation')).toHaveCount(0);
  // It came back.
  await ouvrir('3');
  await expect(page.getByRole('link', { name: "Télécharger l'attestation" })).toHaveAttribute('href', /simplifiee_pdf/);
  await expectReadable(page);
  // Of four papers of a contract, one goes by post.
  await ouvrir('4');
  await expect(page.locator('input[type=file]')).toHaveCount(3);

  await ouvrir('1');
  await page.locator('input[type=file]').setInputFiles(pdf('attestation.pdf'));
  await button(page, 'Envoyer mes documents').click();
  await expect(page.getByText('Vos documents sont arrivés')).toBeVisible();
  const { lots } = await (await page.request.get(`/demo/savers/${YANIS}`)).json();
  const { listePacks } = DEBLOCAGES.find(({ codeSousMotif }) => codeSousMotif === 'INVALIDITE')!;
  const [[{ packId }]] = Object.values<{ packId: string }[]>(lots);
  const [{ code }] = listePacks.find(({ id }) => id === packId)!.listePiecesJointes;
  expect(code).toBe('ATTESTATION_SIMPLIFIEE');

  // All papers have come: until somebody looks at them, it can be given up.
  await button(page, 'Annuler ma demande').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Annuler ma demande' }).click();
  await expect(page.getByText('Votre demande est annulée')).toBeVisible();
  expect(await demo.sent(/demande\/Y-DS-1$/)).toHaveLength(1);
});

it('who has no account either is led to both from what waits for papers; requests of one name say their day', async ({
  page,
  demo,
}) => {
  await demo.putSaver(YANIS, { individu: { ibanDto: [] } });
  await logIn(page, YANIS);
  const enCours = page.locator('app-en-cours');
  const contrat = /contrat de retraite.*Demandé le \d/s;
  await expect(enCours.getByRole('link', { name: contrat })).toHaveCount(2);
  await enCours.getByRole('button', { name: /Invalidité/ }).click();
  const dialog = page.getByRole('dialog');
  await expect(dialog.getByRole('link', { name: 'Envoyer mes justificatifs' })).toHaveCount(1);
  await dialog.getByRole('link', { name: 'Ajouter mon compte bancaire' }).click();
  await expect(page).toHaveURL(/coordonnees-bancaires$/);
});

test('a case of early release that has no text yet: its papers name it as the back end does, its details leave it out', async ({
  page,
}) => {
  await page.route(/\/api\//, async (route) => {
    const response = await route.fetch();
    const body = (await response.text()).replaceAll('"INVALIDITE"', '"NEUF"').replaceAll('"Invalidité"', '"Cas neuf"');
    await route.fulfill({ response, body });
  });
  await logInTo(page, '/upload?reference=Y-DS-1', YANIS);
  await expect(page.getByRole('listitem').filter({ hasText: 'Motif' })).toHaveText(/Cas neuf/);
  await page.goto('/#/operations');
  await button(page, /^Retrait/)
    .first()
    .click();
  await expect(page.getByRole('dialog')).toContainText('Y-RACH-JUSTIF-1');
  await expect(page.getByRole('dialog')).not.toContainText('Motif');
});

test('one paper of four: the others are named, and sent later', async ({ page }) => {
  await versPapiersRente(page);
  await page.getByLabel('À quel rythme').selectOption('M');
  await goOn(page);
  await goOn(page);
  await page.locator('input[type=file]').nth(1).setInputFiles(pdf('passeport.pdf'));
  await page.getByRole('checkbox').check();
  await button(page, 'Demander ma rente').click();
  await expect(page.getByRole('main').getByRole('listitem')).toHaveText([
    'Notification de retraite',
    "Relevé d'identité bancaire",
    'Livret de famille',
    /DS-1000/,
    /^Contrat.*, CR-\d+$/,
  ]);
  await expectReadable(page);
  await page.getByRole('link', { name: 'Envoyer mes documents' }).click();
  const champs = page.locator('input[type=file]');
  await expect(champs).toHaveCount(3);
  await expect(page.getByText('Passeport')).toHaveCount(0);
  for (const i of [0, 1, 2]) await champs.nth(i).setInputFiles(pdf(`${i}.pdf`));
  await button(page, 'Envoyer mes documents').click();
  await expect(page.getByText('Vos documents sont arrivés')).toBeVisible();
});

for (const { nom, login, ouvrir } of [
  {
    nom: 'an annuity',
    login: BERNARD,
    async ouvrir(page: Page) {
      await versPapiersRente(page, 'MERU');
      await goOn(page);
      await goOn(page);
      await page.getByRole('checkbox').check();
    },
  },
  {
    nom: 'a transfer',
    login: CAMILLE,
    async ouvrir(page: Page) {
      await logInTo(page, '/demande-transfert-entrant');
      await page.getByRole('radio', { name: /Dans un plan d'une autre entreprise/ }).check();
      await goOn(page);
    },
  },
]) {
  test(`${nom} whose papers nobody names says so, and asks again`, async ({ page, demo }) => {
    await demo.fault({ path: 'juridique/referentiels', status: 200, body: { listBaseJuridique: [] } });
    await ouvrir(page);
    await expect(page.getByText('Nous ne savons pas encore quels documents il faut')).toBeVisible();
    const envoyer = button(page, /^(Envoyer|Demander)/);
    await expect(envoyer).toBeDisabled();
    await expectReadable(page);
    await demo.repair();
    await button(page, 'Réessayer').click();
    await envoyer.click();
    await expect(title(page)).toHaveText('Votre demande est enregistrée');
    const { demandes } = await (await page.request.get(`/demo/savers/${login}`)).json();
    expect(demandes).toHaveLength(1);
  });
}
