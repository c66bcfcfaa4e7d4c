import { expect, test } from 'vitest';
import { getRaisonAccords } from './accord.component';

test.each([
  [[false], ''],
  [[false, false], ''],
  [[true, false], '_autre'],
  [[false, true, false], '_autres'],
])('who has ticked %j hears which boxes are left', (donnes, fin) => {
  expect(getRaisonAccords(...donnes)).toBe(`ui.component.accord.raison${fin}`);
  expect(getRaisonAccords(...donnes.map(() => true))).toBe('');
});
