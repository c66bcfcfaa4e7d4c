import { expect, expectSaid, goOn, logInTo, read, test } from './support.ts';

test.use({ isTraduit: true });

test('in a translated page, a withdrawal counts what is typed', async ({ page }) => {
  await logInTo(page, '/rachat');
  await page.getByRole('button', { name: 'Retirer cet argent' }).click();
  await page.getByRole('radio', { name: 'Une partie' }).check();
  for (const [montant, reste] of [
    ['250', '15 064,95'],
    ['100', '15 214,95'],
  ]) {
    await page.getByLabel('Monétaire').fill(montant);
    await expect.poll(() => read(page)).toContain(`Total ${montant},00 € Il restera ${reste} €`);
  }
});

test('in a translated page, each question about risk stands above its own answers', async ({ page }) => {
  await logInTo(page, '/profil/epargnant');
  await page.getByRole('button', { name: 'Répondre aux questions' }).click();
  await page.getByRole('dialog').getByRole('button', { name: "J'accepte" }).click();
  await goOn(page);
  for (const [question, reponse] of [
    ['Que savez-vous des placements', /^Beaucoup/],
    ['un placement très peu risqué', 'Jamais'],
    ['un placement qui prête votre argent', 'Jamais'],
    ['dans des entreprises, en actions', 'Jamais'],
  ] as const) {
    await expect(page.getByRole('heading', { level: 1 })).toContainText(question);
    await page.getByRole('radio', { name: reponse }).check();
    await page.getByRole('button', { name: 'Continuer' }).click();
  }
});

test('in a translated page, a bonus is what the slider says', async ({ page }) => {
  await logInTo(page, '/prime/L-INT?letterIsRead=true', '92345678');
  await goOn(page);
  for (const garde of ['400', '200']) {
    await page.getByRole('slider').fill(garde);
    await expect.poll(() => read(page)).toContain(`Sans impôt sur le revenu ${garde},00 €`);
  }
  await expectSaid(page, /^Vous recevez 800,00\s€, et gardez 200,00\s€ dans votre épargne\.$/);
});
