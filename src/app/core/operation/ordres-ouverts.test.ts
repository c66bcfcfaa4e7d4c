import { expect, test } from 'vitest';
import { type Entreprise } from '../entreprise/entreprise.model';
import { type Individu } from '../individu/individu.model';
import { getEmpechementRetrait, isArbitrageOuvert } from './ordres-ouverts';

const employeur = (flagInternetARB: boolean, flagArbitrageEpargneRetraiteWeb = false) => ({
  idEntreprise: 'E',
  habilitationEntreprise: { flagInternetARB, flagArbitrageEpargneRetraiteWeb },
});
const plan = (mtBrut: number, isContrat = false) => ({ mtBrut, idEntreprise: 'E', isContrat });

test.each([
  ['something to move', true, [plan(0), plan(5)], [employeur(true)]],
  ['nothing to move', false, [plan(0)], [employeur(true)]],
  ['an employer who does not let it', false, [plan(5)], [employeur(false)]],
  ['an employer who is not known yet', true, [plan(5)], []],
  ['a contract, where an employer lets those', true, [plan(5, true)], [employeur(false, true)]],
  [
    'a contract, where one of two employers lets those',
    true,
    [plan(5, true)],
    [employeur(false), { ...employeur(false, true), idEntreprise: 'F' }],
  ],
  ['a contract, where the account keeper has closed it', false, [plan(5, true)], [employeur(true, true)], 'E', 'N'],
  ['savings, where only contracts are closed', true, [plan(5)], [employeur(true, true)], 'E', 'N'],
  ['a contract, where none does', false, [plan(5, true)], [employeur(true)]],
  ['a contract, where the main employer is not known', true, [plan(5, true)], [employeur(true)], 'F'],
])('%s: can funds be changed? %s', (_, expected, plans, entreprises, principale = 'E', valeur = 'Y') => {
  const activation = { nom: 'ACTIVATION-ARBITRAGE-PER', valeur };
  expect(isArbitrageOuvert(plans, entreprises, principale, activation)).toBe(expected);
});

test.each([
  ['', 1000, true, undefined],
  ['opposition', 1000, true, 'Y'],
  ['flag_rachat_non_autorisee', 1000, false, 'Y'],
  ['rien', 0, false, 'Y'],
])('why nothing can be taken out: "%s"', (raison, mtBrut, flagInternetRachat, oppositionIndividu) => {
  const principale = { habilitationEntreprise: { flagInternetRachat } } as Entreprise;
  const individu = { oppositionIndividu } as Individu;
  expect(getEmpechementRetrait([{ mtBrut }], principale, individu)).toBe(raison);
});
