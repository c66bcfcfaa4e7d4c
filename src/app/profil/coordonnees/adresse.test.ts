import { expect, test } from 'vitest';
import { getActions, getManques, placerCode, toAdresse } from './adresse';

test.each([
  ['nothing typed', { pays: 'FRANCE' }, ['voie', 'ville', 'codePostal']],
  ['half a code', { pays: 'LA REUNION', voie: '1 RUE A', ville: 'SAINT-DENIS', codePostal: '974' }, ['codePostal']],
  ['abroad', { pays: 'ITALIE', voie: 'VIA ROMA 1', ville: 'TURIN' }, []],
  ['complete', { pays: 'FRANCE', lieuDit: 'LE BOURG', ville: 'LYON', codePostal: '69 003' }, []],
])('%s', (_, adresse, manques) => {
  const trouves = Object.entries(getManques(adresse)).flatMap(([champ, manque]) => (manque ? champ : []));
  expect(trouves).toEqual(manques);
});

test.each([
  ['69003', 'LYON', '69003 LYON'],
  ['69003', '', '69003'],
  ['', 'LYON', 'LYON'],
  ['', '', ''],
])('a foreign country by mistake leaves code "%s" and town "%s" as they were', (codePostal, ville, ailleurs) => {
  const etranger = placerCode({ codePostal, ville, pays: 'ITALIE' });
  expect(etranger).toEqual({ codePostal: '', ville: ailleurs });
  const autre = placerCode({ ...etranger, pays: 'BELGIQUE' });
  expect(autre).toEqual(etranger);
  expect(placerCode({ ...autre, pays: 'FRANCE' })).toEqual({ codePostal, ville });
});

test('a copied postal code leaves as its digits, an address abroad without any', () => {
  const adresse = { voie: ' 12 RUE DES LILAS ', ville: 'LYON', codePostal: '69 003', pays: 'FRANCE' };
  expect(toAdresse(adresse)).toEqual({ ...adresse, voie: '12 RUE DES LILAS', codePostal: '69003' });
  expect(toAdresse({ ...adresse, pays: 'ITALIE' })).not.toHaveProperty('codePostal');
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
