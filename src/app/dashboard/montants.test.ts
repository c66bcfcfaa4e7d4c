import { type SalarieDto } from '@app/core/entreprise/salaries.state';
import { expect, test } from 'vitest';
import { getDashboardMontants } from './montants';

const salarie = (contributionsEntrepriseModel?: SalarieDto['contributionsEntrepriseModel']) =>
  ({ contributionsEntrepriseModel }) as SalarieDto;

const EMPLOYEUR = { habilitationEntreprise: {} };

test('adds the contributions of all employers to the cent', () => {
  const salaries = [
    salarie({ montantNetInvesti: 100.1, montantNetPercu: 0, montantPrimesPer: 0 }),
    salarie(),
    salarie({ montantNetInvesti: 200.2, montantNetPercu: 5, montantCotisationsObligatoires: 12.34 }),
  ];
  expect(getDashboardMontants(EMPLOYEUR, salaries, undefined, 0)).toMatchObject({
    montantEpargne: 300.3,
    montantPercu: 5,
    cotisationVerse: 12.34,
    displayContributions: true,
    displayCotisationVersee: true,
  });
  expect(getDashboardMontants(EMPLOYEUR, [salarie()], undefined, 0).displayContributions).toBe(false);
});

test.each([
  { simulateur: true, percu: 10, restant: 640, texte: 'rest' },
  { simulateur: true, percu: 0, restant: 0, texte: 'voir_detail' },
  { simulateur: true, percu: 0, restant: undefined, texte: 'rest' },
  { simulateur: true, percu: 0, restant: null, texte: 'voir_detail' },
  { simulateur: true, percu: 10, restant: undefined, texte: '' },
  { simulateur: false, percu: 0, restant: 640, texte: 'ensavoirplus' },
  { simulateur: false, percu: 10, restant: undefined, texte: 'voir_detail' },
  { simulateur: true, communique: false, percu: 0, restant: undefined, texte: 'ensavoirplus' },
])('the way to the top-up: $texte', ({ simulateur, communique = true, percu, restant, texte }) => {
  const employeur = { habilitationEntreprise: { flagSimulateurAbd: simulateur, flagCommunicationAbd: communique } };
  expect(getDashboardMontants(employeur, [], undefined, percu, restant).texte).toBe(texte);
});

test.each([
  ['the job has ended', {}, 'SORTI', 0],
  ['its period has ended', { dateDebutPeriodeAbd: '2020-01-01', dateFinPeriodeAbd: '2020-12-31' }, 'PRESENT', 0],
  ['neither has', {}, 'PRESENT', 640],
])('nothing of the top-up can still be had once %s', (_, parametreAbondement, statut, abdRestant) => {
  const employeur = { habilitationEntreprise: { flagSimulateurAbd: true }, parametreAbondement };
  expect(getDashboardMontants(employeur, [], { statut } as SalarieDto, 10, 640)).toMatchObject({ abdRestant });
});

test('no way to the top-up where the main employer takes no voluntary payments', () => {
  const ferme = { etablissementDto: { flagVvNonAutorise: true } } as SalarieDto;
  expect(getDashboardMontants(EMPLOYEUR, [ferme], ferme, 10, 640)).toMatchObject({ texte: '', abdRestant: undefined });
  expect(getDashboardMontants(EMPLOYEUR, [ferme], undefined, 10).texte).toBe('voir_detail');
});

test('a retirement contract alone has no top-up, but what the employer pays into it', () => {
  const employeur = { habilitationEntreprise: { flagSimulateurAbd: true, flagCommunicationAbd: true } };
  const cotise = salarie({ montantNetInvesti: 0, montantNetPercu: 0, montantCotisationsObligatoires: 50 });
  const get = (salaries: SalarieDto[], isSeul: boolean) =>
    getDashboardMontants(employeur, salaries, undefined, 0, 640, isSeul);
  expect(get([], false)).toMatchObject({ displayContributions: true, displayAbondement: true, abdRestant: 640 });
  expect(get([], true)).toMatchObject({ displayContributions: false, abdRestant: undefined });
  expect(get([cotise], true)).toMatchObject({ displayContributions: true, displayAbondement: false });
});
