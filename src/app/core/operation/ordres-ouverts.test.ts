import { expect, test } from 'vitest';
import { isArbitrageOuvert } from './ordres-ouverts';

const employeur = (flagInternetARB: boolean) => ({ idEntreprise: 'E', habilitationEntreprise: { flagInternetARB } });
const plan = (mtBrut: number, isContrat = false) => ({ mtBrut, idEntreprise: 'E', isContrat });

test.each([
  ['something to move', true, [plan(0), plan(5)], [employeur(true)]],
  ['nothing to move', false, [plan(0)], [employeur(true)]],
  ['an employer who does not let it', false, [plan(5)], [employeur(false)]],
  ['an employer who is not known yet', true, [plan(5)], []],
  ['a contract, where no employer has a say', true, [plan(5, true)], [employeur(false)]],
])('%s: can funds be changed? %s', (_, expected, plans, entreprises) => {
  expect(isArbitrageOuvert(plans, entreprises)).toBe(expected);
});
