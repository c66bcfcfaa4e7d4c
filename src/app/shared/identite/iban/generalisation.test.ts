import { type DemandeObj } from '@app/core/demandes';
import { type IbanDto } from '@app/core/individu';
import { expect, test } from 'vitest';
import { isGeneralizationAllowed } from './generalisation';

const compte = (flux: 'VIR' | 'PREL', iban = 'FR76') => ({ flux, iban }) as IbanDto;
const enCours = { state: 2 } as DemandeObj;
const close = {} as DemandeObj;

test.each([
  ['no account', [], {}, true],
  ['no account, one on its way', [], { ibanVirement: enCours }, true],
  ['one account', [compte('VIR')], {}, false],
  ['an account without a number', [compte('VIR'), compte('PREL', '')], {}, false],
  ['both', [compte('VIR'), compte('PREL')], { ibanVirement: close }, true],
  ['both, one being changed', [compte('VIR'), compte('PREL')], { ibanPrelevement: enCours }, false],
])('%s: a new account for both uses? %s', (_, comptes, demandes, allowed) => {
  expect(isGeneralizationAllowed(comptes, demandes)).toBe(allowed);
});
