import { type Carte, type Plan } from '@app/core/dispositifs';
import { expect, test } from 'vitest';
import { getNature } from './nature';

const carte = (typeDispositif: string, durees: (number | undefined)[], changes: Partial<Carte> = {}) =>
  ({
    typeDispositif,
    listeDispositifsDto: durees.map((dureeBlocage) => ({ typeDispositif, dureeBlocage }) as Plan),
    ...changes,
  }) as Carte;

test.each([
  [carte('PEE', [5, 5]), '_ans'],
  [carte('PERCO', [undefined]), '_retraite'],
  // Pockets that differ, rules of their own, or no lock that is known: nothing is promised.
  [carte('PEE', [5, undefined]), undefined],
  [carte('CET', [5]), undefined],
  [carte('CTO', [5]), undefined],
  [carte('PEE', [undefined]), undefined],
  [carte('PER', [undefined], { isEnRente: true }), undefined],
  [carte('PERCO', [undefined], { mtBrutDispo: 640.59 }), undefined],
] as const)('a plan says what it is where one rule holds for all of it: %#', (plan, texte) => {
  expect(getNature(plan)?.key.replace(/.*nature/, '')).toBe(texte);
});

test.each(['PERCO', 'ART 83'])('who has retired reads no more that the money is locked until then: %s', (type) => {
  expect(getNature(carte(type, [undefined]), { flagRetraiteJustifiee: true })).toBeUndefined();
});
