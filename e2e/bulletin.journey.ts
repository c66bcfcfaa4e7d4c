import { expect, expectAccessible, it, logIn } from './support.ts';

it('what it means to change a choice that was made, opened from a message, or to erase it', async ({ page, demo }) => {
  const operationCollective = {
    idEntreprise: '501',
    nomEntreprise: 'Ateliers du Lac',
    dateLimiteRetourBO: '2099-01-31T00:00:00.000+0100',
  };
  const operation = {
    dateDeLaDemande: '2026-12-01',
    montantNet: 800,
    instructions: [],
    idEnt: '501',
    operationCollective,
  };
  await demo.putSaver('12345678', {
    alertes: [
      {
        code: 'INFO',
        codeMaquetteAlerte: 'PRIME',
        categorie: 'DASHBOARD_SLIDER_TOP',
        title: 'Votre intéressement',
        body: '<p>Votre choix est noté. <a href="/" data-operation="7001">Le changer</a></p>',
      },
    ],
    operations: [
      {
        ...operation,
        idOpeInd: '7001',
        type: 'SOUS',
        statut: 'FIN_SAISIE',
        operationAnnulable: true,
        casDeGestion: 'INT',
        codeLibelleComm: 'INT',
      },
      { ...operation, idOpeInd: '7002', type: 'SOUS', statut: 'EN_COURS', casDeGestion: 'RSP', codeLibelleComm: 'RSP' },
    ],
  });
  await logIn(page);
  await page.getByText('Le changer').click();
  const dialog = page.getByRole('dialog');
  await expect(dialog).toContainText('Prime de participation');
  const expectSansChoix = async () => {
    await expect(dialog).toContainText("Vous pouvez choisir jusqu'au 31 janvier 2099. Si vous ne faites rien");
    await expect(dialog).toContainText('sur le fonds Monétaire. Bloqué environ 5 ans.');
    await expectAccessible(page);
  };
  await expectSansChoix();
  // The deadline is told before the other letter is named.
  await expect(dialog).toContainText(/jusqu'au 31 janvier 2099.*Prime de participation/s);
  await dialog.getByRole('button', { name: 'Retour' }).click();

  await page.getByRole('button', { name: /^Prime d'intéressement/ }).click();
  await dialog.getByRole('button', { name: 'Effacer mon choix' }).click();
  await expectSansChoix();
  await dialog.getByRole('button', { name: 'Oui' }).click();
  await expect(dialog).toHaveCount(0);

  // There is no choice left to change.
  await page.getByText('Le changer').click();
  await expectSansChoix();
  await expect(dialog).not.toContainText('effacé');
  await dialog.getByRole('button', { name: 'Choisir' }).click();
  await expect(page).toHaveURL(/prime\/7001/);
});
