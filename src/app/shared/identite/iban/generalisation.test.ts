import { type DemandeObj } from '@app/core/demandes';
import { type IbanDto } from '@app/core/individu';
import { expect, test } from 'vitest';
import { isEnregistre, isGeneralizationAllowed } from './generalisation';

const compte = (flux: 'VIR' | 'PREL', iban = 'FR76') => ({ flux, iban }) as IbanDto;
const enCours = { state: 2 } as DemandeObj;

test.each([
  ['no account', [], {}, true],
  ['no account, one on its way', [], { ibanVirement: enCours }, true],
  ['one account', [compte('VIR')], {}, false],
  ['an account without a number', [compte('VIR'), compte('PREL', '')], {}, false],
  ['both', [compte('VIR'), compte('PREL')], {}, true],
  ['both, one being changed', [compte('VIR'), compte('PREL')], { ibanPrelevement: enCours }, false],
])('%s: a new account for both uses? %s', (_, comptes, demandes, allowed) => {
  expect(isGeneralizationAllowed(comptes, demandes)).toBe(allowed);
});

test.each([
  ['as it stands', 'VIR', 'FR76', {}, true],
  ['another one', 'VIR', 'FR14', {}, false],
  ['for the other use', 'PREL', 'FR76', {}, false],
  ['while it is checked', 'VIR', 'FR76', { ibanVirement: enCours }, true],
  ['while its documents are awaited', 'VIR', 'FR76', { ibanVirement: { state: 3 } as DemandeObj }, false],
] as const)('an account is typed %s: on record already?', (_, flux, iban, demandes, connu) => {
  const comptes = [{ ...compte('VIR'), codeBic: 'AGRIFRPP' }];
  expect(isEnregistre({ iban, bic: 'AGRIFRPP' }, flux, comptes, demandes)).toBe(connu);
  expect(isEnregistre({ iban, bic: 'AGRIFRPPXXX' }, flux, comptes, demandes)).toBe(connu);
  expect(isEnregistre({ iban, bic: 'BRSQFRPP' }, flux, comptes, demandes)).toBe(false);
});
