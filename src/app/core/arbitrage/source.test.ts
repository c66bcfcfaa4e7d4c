import { expect, test } from 'vitest';
import {
  type FondsSource,
  getDispoSource,
  getEcheancesFiltrees,
  getFondSource,
  getListEcheances,
  getSourceAmount,
} from './source';

test.each<[string, FondsSource, (string | number | undefined)[]]>([
  ['a fund', { '1': { fond: '', F1: { montant: 50 } }, '2': { fond: 'F2', F2: { montant: 100 } } }, ['2', 'F2', 100]],
  ['a piloted plan', { '7': { fond: 'pilote-7', 'pilote-7': { montant: 0.29 } } }, ['7', 'pilote-7', 0.29]],
  ['a line without an amount', { '1': { fond: 'F1' } }, ['1', 'F1', undefined]],
  ['nothing', { '1': { fond: '' } }, [undefined, undefined, undefined]],
])('the source is %s', (_name, form, source) => {
  expect([getDispoSource(form), getFondSource(form), getSourceAmount(form)]).toEqual(source);
});

test('due dates are those chosen or, without a choice, each day of the funds once', () => {
  const due = (day: string) => ({
    dateEcheance: `${day}T00:00:00.000Z`,
    nbPartsArbitrable: 1,
    mntArbitrable: 10,
  });
  const fonds = [{ echeances: [due('2028-06-01'), due('2027-06-01')] }, { echeances: [due('2028-06-01')] }];
  expect(getListEcheances(fonds, [])).toEqual(['2027-06-01', '2028-06-01']);
  const jours = getListEcheances(fonds, ['2028-06-01T00:00:00.000Z']);
  expect(jours).toEqual(['2028-06-01']);
  expect(getEcheancesFiltrees(fonds[0], jours)).toEqual([fonds[0].echeances[0]]);
});
