import { expect, test } from 'vitest';
import { getActions, getManques, getTropLongues, toAdresse } from './adresse';

test.each([
  ['nothing typed', { pays: 'FRANCE' }, ['voie', 'ville', 'codePostal']],
  ['half a code', { pays: 'LA REUNION', voie: '1 RUE A', ville: 'SAINT-DENIS', codePostal: '974' }, ['codePostal']],
  ['abroad', { pays: 'ITALIE', voie: 'VIA ROMA 1', ville: 'TURIN' }, []],
  ['complete', { pays: 'FRANCE', lieuDit: 'LE BOURG', ville: 'LYON', codePostal: '69 003' }, []],
])('%s', (_, adresse, manques) => {
  const trouves = Object.entries(getManques(adresse)).flatMap(([champ, manque]) => (manque ? champ : []));
  expect(trouves).toEqual(manques);
});

test('a copied postal code leaves as its digits, one from abroad with the town', () => {
  const adresse = { voie: ' 12 RUE DES LILAS ', ville: 'LYON', codePostal: '69 003', pays: 'FRANCE' };
  expect(toAdresse(adresse)).toEqual({ ...adresse, voie: '12 RUE DES LILAS', codePostal: '69003' });
  const ailleurs = { voie: 'VIA ROMA 1', pays: 'ITALIE' };
  for (const [codePostal, ville] of [
    ['10121 ', 'TURIN'],
    ['', '10121 TURIN'],
  ])
    expect(toAdresse({ ...ailleurs, codePostal, ville })).toEqual({ ...ailleurs, ville: '10121 TURIN' });
});

test('a town from abroad has room for its code', () => {
  const adresse = { ville: 'A'.repeat(35), codePostal: '10121' };
  expect(getTropLongues({ ...adresse, pays: 'FRANCE' })).toEqual([]);
  expect(getTropLongues({ ...adresse, pays: 'ITALIE' })).toEqual(['ville']);
});

test.each([
  [{ codePostal: '75001', estNPAI: 'Y' }, false, ['modifier', 'confirmer']],
  [{ paysIso3: 'ITA', estNPAI: 'Y' }, false, ['confirmer']],
  [{ paysIso3: 'ITA' }, true, ['modifier']],
  [{ paysIso3: 'FRA', estNPAI: 'Y' }, true, ['ajouter']],
  [undefined, true, ['ajouter']],
] as const)('with %j and the right %s abroad, the saver can %j', (adresse, peutModifier, offertes) => {
  const actions = Object.entries(getActions(adresse, peutModifier)).flatMap(([nom, offerte]) => (offerte ? nom : []));
  expect(actions).toEqual(offertes);
});
