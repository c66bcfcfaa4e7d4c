import { expect, test } from 'vitest';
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
  [-1, 1, true],
  [-2, -1, false],
  [1, 2, false],
  [1, undefined, true],
])('from day %s to day %s the top-up period runs: %s', (start, end, runs) => {
  const day = (offset?: number) =>
    offset === undefined ? undefined : new Date(Date.now() + offset * 86_400_000).toISOString();
  const parametreAbondement = { dateDebutPeriodeAbd: day(start), dateFinPeriodeAbd: day(end) };
  expect(dateIsInBetween({ parametreAbondement } as Entreprise)).toBe(runs);
});
