import { type SalarieDto } from '@app/core/entreprise/salaries.state';
import { expect, test } from 'vitest';
import { getDashboardMontants } from './montants';

const salarie = (contributionsEntrepriseModel?: SalarieDto['contributionsEntrepriseModel']) =>
  ({ contributionsEntrepriseModel }) as SalarieDto;

test('adds the contributions of all employers to the cent', () => {
  const salaries = [
    salarie({ montantNetInvesti: 100.1, montantNetPercu: 0, montantPrimesPer: 0 }),
    salarie(),
    salarie({ montantNetInvesti: 200.2, montantNetPercu: 5, montantCotisationsObligatoires: 12.34 }),
  ];
  expect(getDashboardMontants({}, salaries, undefined, 0)).toMatchObject({
    montantEpargne: 300.3,
    montantPercu: 5,
    cotisationVerse: 12.34,
    displayContributions: true,
    displayCotisationVersee: true,
  });
  expect(getDashboardMontants({}, [salarie()], undefined, 0).displayContributions).toBe(false);
});

test.each([
  { simulateur: true, percu: 10, restant: 640, texte: 'rest' },
  { simulateur: true, percu: 0, restant: 0, texte: 'voir_detail' },
  { simulateur: true, percu: 0, restant: undefined, texte: 'rest' },
  { simulateur: true, percu: 10, restant: undefined, texte: '' },
  { simulateur: false, percu: 0, restant: 640, texte: 'ensavoirplus' },
  { simulateur: false, percu: 10, restant: undefined, texte: 'voir_detail' },
])('the way to the top-up: $texte', ({ simulateur, percu, restant, texte }) => {
  expect(getDashboardMontants({ flagSimulateurAbd: simulateur }, [], undefined, percu, restant).texte).toBe(texte);
});

test('no way to the top-up where the main employer takes no voluntary payments', () => {
  const ferme = { etablissementDto: { flagVvNonAutorise: true } } as SalarieDto;
  expect(getDashboardMontants({}, [ferme], ferme, 10, 640)).toMatchObject({ texte: '', abdRestant: undefined });
  expect(getDashboardMontants({}, [ferme], undefined, 10).texte).toBe('voir_detail');
});
