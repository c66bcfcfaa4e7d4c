import { expect, test } from 'vitest';
import { getDifference } from './difference';
import { type Blocage, type EffetOrdre, type Prevision } from './effet';

const instrument = { id: '1', type: 'VPP' };
const effet: EffetOrdre = {
  phrase: { key: 'phrase', interpolation: { montant: '100,00' } },
  depart: {
    type: 'prelevement',
    montant: 100,
    libelle: 'FR76',
    parts: 4.1122,
    ventes: [{ libelle: 'Monétaire', montant: 100, parts: 4.1122, jour: '2026-12-24' }],
  },
  ajout: { montant: 20, net: 18.06 },
  frais: 0,
  arrivees: [
    {
      type: 'place',
      montant: 118.06,
      libelle: 'PEE',
      blocage: '2031-06-01',
      fonds: [{ idFonds: '1', libelleFonds: 'Monétaire', montant: 118.06, SRRI: 1 }],
    },
    { type: 'compte', montant: 10, libelle: 'FR76' },
  ],
  risque: { avant: 1, apres: 2 },
  blocage: { jusque: 'retraite', disponible: 40 },
  attendus: [{ libelle: 'Actions', montant: 10, parts: 1, seuil: { instrument, seuil: 12 } }],
  impots: 'impots',
  impotsValeurs: { montant: '12,00' },
  dates: { achat: '2026-12-28' },
};
const signee: Prevision = { montant: 100, effet };

test.each<[string, Partial<EffetOrdre>, object | undefined]>([
  ['nothing', {}, undefined],
  ['a fee that there was not', { frais: 99 }, { key: 'ui.component.effet.frais', signe: 0, actuel: 99 }],
  ['no top-up any more', { ajout: undefined }, { key: 'ui.component.effet.ajout', signe: 18.06 }],
  ['a debt', { dettes: 12 }, { key: 'ui.component.effet.dettes', actuel: 12 }],
  ['days that could not be found out', { dates: {} }, undefined],
  ['another day', { dates: { achat: '2026-12-29' } }, { key: 'ui.component.effet.date_achat', actuel: '2026-12-29' }],
  ['no lock any more', { blocage: undefined }, { signe: { key: 'ui.component.effet.fin_retraite' } }],
])('signed, and since then: %s', (_, change, difference) => {
  const found = getDifference(signee, { montant: 100, effet: { ...effet, ...change } });
  if (difference) expect(found).toMatchObject(difference);
  else expect(found).toBeUndefined();
});

/** 100 € of the saver's, and what the employer adds to them, there and in another plan. */
const placer = (ajout: number, blocage: Blocage): EffetOrdre['arrivees'] => {
  const arriver = (libelle: string, montant: number, siens: number) => ({
    type: 'place' as const,
    libelle,
    montant,
    blocage,
    fonds: [{ idFonds: '1', libelleFonds: 'Monétaire', montant, ajout: siens }],
  });
  return [arriver('PEE', 100 + ajout, ajout), ...(ajout ? [arriver('PERCO', 8, 8)] : [])];
};
const dates = { achat: '2026-12-28', arrivee: '2027-01-04' };
const connue: Prevision = { montant: 100, effet: { ...effet, dates, arrivees: placer(10, '2031-06-01') } };
const sansJours: Prevision = {
  montant: 100,
  effet: { ...effet, arrivees: placer(10, 5), dates: {}, impots: 'impots_inconnu' },
  inconnus: { jours: true },
};
const sansAjout: Prevision = {
  montant: 100,
  effet: { ...effet, dates, arrivees: placer(0, '2031-06-01'), ajout: undefined, phrase: undefined, risque: undefined },
  inconnus: { ajout: true },
};
const sansReguliers: Prevision = {
  montant: 100,
  effet: { ...connue.effet, reguliers: [{ key: 'arretes' }], phrase: { key: 'sans_reguliers' } },
  inconnus: { reguliers: true },
};
const sansArrivee: Prevision = {
  montant: 100,
  effet: { ...connue.effet, dates: { achat: dates.achat }, phrase: { key: 'sans_jour' } },
  inconnus: { arrivee: true },
};
const sansPrix: Prevision = {
  montant: 100,
  effet: { ...connue.effet, frais: undefined, phrase: { key: 'sans_prix' } },
  inconnus: { prix: true },
};
/** Of a contract's fund only its name in the contract is known. */
const sansFonds: Prevision = {
  montant: 100,
  effet: {
    ...connue.effet,
    arrivees: connue.effet.arrivees?.map(({ fonds, ...arrivee }) => ({
      ...arrivee,
      fonds: fonds?.map((fond) => ({ ...fond, idFonds: `S${fond.idFonds}` })),
    })),
  },
  inconnus: { fonds: true },
};

test.each<[string, Prevision, Partial<EffetOrdre>]>([
  ['the days, with the locks that follow from them', sansJours, { arrivees: placer(10, 'retraite') }],
  ['the days, not the top-up', sansJours, { arrivees: placer(11, 5) }],
  ['the top-up, with the amounts that follow from it', sansAjout, { arrivees: placer(0, '2032-06-01') }],
  ['the top-up, not the fees', sansAjout, { frais: 12 }],
  ['what ends with it, not the fees', sansReguliers, { frais: 12 }],
  ['that it is free, not what it costs', sansPrix, { frais: 12 }],
  ['which sheet a fund has, not how much it gets', sansFonds, { arrivees: placer(11, '2031-06-01') }],
  ['the arrival, not the price', sansArrivee, { dates: { ...dates, achat: '2026-12-29' } }],
])('what one of both does not know is no difference: %s', (_, inconnue, change) => {
  for (const autre of [connue, inconnue]) {
    expect([getDifference(autre, inconnue), getDifference(inconnue, autre)]).toEqual([undefined, undefined]);
  }
  const changee = { ...connue, effet: { ...connue.effet, ...change } };
  expect([getDifference(changee, inconnue), getDifference(inconnue, changee)]).toEqual([
    expect.anything(),
    expect.anything(),
  ]);
});

test('money that was available is locked now, or the other way round', () => {
  const [libre, bloquee] = (['disponible', 'retraite'] as const).map((blocage) => ({
    montant: 100,
    effet: { ...effet, arrivees: placer(0, blocage) },
  }));
  const retraite = { key: 'ui.component.effet.fin_retraite' };
  expect(getDifference(libre, bloquee)).toMatchObject({ signe: undefined, actuel: retraite });
  expect(getDifference(bloquee, libre)).toMatchObject({ signe: retraite, actuel: undefined });
});

/** Every order in which one value is another one. What only calls and the page itself read is left out. */
function changer(valeur: unknown, nom = ''): unknown[] {
  if (['idFonds', 'instrument', 'type', 'key'].includes(nom)) return [];
  if (typeof valeur === 'number') return [valeur + 1];
  if (typeof valeur === 'string') return [/^\d/.test(valeur) ? '2040-01-01' : `${valeur} 2`];
  return Object.entries(Object(valeur)).flatMap(([cle, membre]) =>
    changer(membre, cle).map((autre) =>
      Array.isArray(valeur) ? Object.assign([...valeur], { [cle]: autre }) : { ...(valeur as object), [cle]: autre },
    ),
  );
}

test('whatever differs has a name and a value', () => {
  const changees = changer(signee) as Prevision[];
  expect(changees.length).toBeGreaterThan(25);
  for (const changee of changees) {
    const { key, signe, actuel } = getDifference(signee, changee)!;
    expect([!!key, signe ?? actuel], JSON.stringify(changee)).toEqual([true, expect.anything()]);
  }
});

test('where one of both does not know how the saver is paid, only how much is a difference', () => {
  const payer = (type: 'recu' | 'compte' | 'employeur', montant: number): Prevision => ({
    montant: 100,
    effet: { ...effet, arrivees: [{ type, montant, libelle: type === 'recu' ? '' : 'Morel' }] },
    inconnus: { paiement: type === 'recu' },
  });
  expect(getDifference(payer('recu', 50), payer('employeur', 50))).toBeUndefined();
  expect(getDifference(payer('employeur', 50), payer('recu', 60))).toBeDefined();
  expect(getDifference(payer('compte', 50), payer('employeur', 50))).toBeDefined();
});
