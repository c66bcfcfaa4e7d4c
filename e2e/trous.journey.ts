import { expect, expectAccessible, logIn, test } from './support.ts';

const CAMILLE = '12345678';

for (const trous of ['null', 'absent'] as const) {
  test(`answers whose optional members are ${trous} leave every page standing, and no figure invented`, async ({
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

test('optional calls that answer nothing at all take nothing else with them', async ({ page, demo }) => {
  const optional = 'projetsDivep|alertes|operations|abondement|salaries|logo|demandes|historique|devices';
  await demo.fault({ path: `/api/.*(${optional})`, status: 200, body: '' });
  await logIn(page);
  const main = page.getByRole('main');
  await expect(main).toContainText(/51\s446,57\s€/);
  await expect(main).toContainText(/À la retraite\s*26\s756,15\s€/);
  await page.goto('/#/dispositif/PEE501');
  await expect(main).toContainText('Actions Monde');
});
