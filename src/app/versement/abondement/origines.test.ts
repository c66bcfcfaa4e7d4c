import { expect, test, vi } from 'vitest';
import { type Entreprise } from '@app/core/entreprise';
import { dateIsInBetween, setDispositifsAbondablesResult } from './origines';

const plan = {
  idDispositif: '7',
  codeDispositifMetier: '20',
  typeDispositif: 'PERCO',
  modeDeGestion: 'LIBRE',
  flagVV: true,
  flagTransfertCetVersPerco: true,
  flagExceptionnelleRSP: true,
  flagTransfertPeeVersPerco: true,
};

test.each([
  ['PERCO', ['verse', 'tcetperco', 'partexcep', 'tpeeperco']],
  ['PER COL', ['verse', 'tceptpercol', 'partexcep', 'tpeepercol']],
  ['PEE', ['verse', 'partexcep']],
])('a plan "%s" is topped up for %j', (libelleDispositifMetier, labels) => {
  const [{ oavDispo }] = setDispositifsAbondablesResult([{ ...plan, libelleDispositifMetier }]);
  expect(oavDispo.map(({ label }) => label.split('.').pop())).toEqual(labels);
  expect(oavDispo[0]).toEqual({
    trigger: 'VV',
    label: 'abondement#ui.page.abondement.verse',
    origine: 'VV',
    idDispositif: '7',
  });
});

test.each([
  ['2026-01-01', '2026-12-31', true],
  ['2026-12-31', '2027-12-31', true],
  ['2026-01-01', '2026-12-30', false],
  ['2027-01-01', '2027-12-31', false],
  ['2027-01-01', undefined, true],
])('from %s to %s the top-up period runs on the afternoon of 31 December: %s', (debut, fin, runs) => {
  vi.useFakeTimers({ now: new Date('2026-12-31T16:00:00Z') });
  const jour = (date?: string) => date && `${date}T00:00:00.000+0000`;
  const parametreAbondement = { dateDebutPeriodeAbd: jour(debut), dateFinPeriodeAbd: jour(fin) };
  expect(dateIsInBetween({ parametreAbondement } as Entreprise)).toBe(runs);
  vi.useRealTimers();
});
