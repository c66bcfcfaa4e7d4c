import { expect, test } from 'vitest';
import { getDifference } from './difference';
import { type EffetOrdre } from './effet';

const effet: EffetOrdre = {
  depart: { type: 'prelevement', montant: 100, libelle: 'FR76' },
  ajout: { montant: 20, net: 18.06 },
  frais: 0,
  arrivees: [{ type: 'place', montant: 118.06, libelle: 'PEE' }],
  dates: { achat: '2026-12-28' },
};

test.each<[string, Partial<EffetOrdre>, object | undefined]>([
  ['nothing', {}, undefined],
  ['a fee that there was not', { frais: 99 }, { key: 'ui.component.effet.frais', signe: 0, actuel: 99 }],
  ['no top-up any more', { ajout: undefined }, { key: 'ui.component.effet.ajout', signe: 18.06, actuel: 0 }],
  [
    'another account',
    { depart: { type: 'prelevement', montant: 100, libelle: 'FR14' } },
    { key: 'ui.component.effet.prelevement', signe: 'FR76', actuel: 'FR14' },
  ],
  ['a day that could not be found out', { dates: {} }, undefined],
  ['another day', { dates: { achat: '2026-12-29' } }, { key: 'ui.component.effet.date_achat', actuel: '2026-12-29' }],
  ['a lock', { blocage: { jusque: 'retraite' } }, {}],
])('signed, and since then: %s', (_, change, difference) => {
  const actuelle = { montant: 100, effet: { ...effet, ...change } };
  const found = getDifference({ montant: 100, effet }, actuelle);
  if (difference) expect(found).toMatchObject(difference);
  else expect(found).toBeUndefined();
});
