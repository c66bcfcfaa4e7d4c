import { expect, test } from 'vitest';
import { getOrigines } from './origines';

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
  const origines = getOrigines({ ...plan, libelleDispositifMetier });
  expect(origines.map(({ label }) => label.split('.').pop())).toEqual(labels);
  expect(origines[0]).toEqual({
    trigger: 'VV',
    label: 'abondement#ui.page.abondement.verse',
    origine: 'VV',
    idDispositif: '7',
  });
});
