import { type EffetOrdre } from '@app/core/flux/effet';
import { getEffet } from '@app/core/operation/effet';
import { type Operation } from '@app/core/operation/operation.model';
import { masquerIban } from '@app/core/utils/iban';
import { getReste, getSomme } from '@app/core/utils/money';
import { expect, test } from 'vitest';
import { type CarteRachat, type PlanRachat } from './avoirs';
import { getOrdre } from './ordre';
import { getArrivees, getPrevisionRachat, getTexteManque, type PrevisionRachat, type SuiviRachat } from './prevision';
import { type Retrait } from './reponses';

const JOUR = '2026-12-24T00:00:00.000Z';

/** Random numbers that are the same at each run. */
function suite(graine: number) {
  let n = graine;
  return (max: number) => {
    n = (n * 48271) % 2147483647;
    return n % (max + 1);
  };
}

/** Sells as the back end would: an operation for each kind of holding, levies on gains, fees, debts first. */
function simuler(retrait: Retrait, vendues: ReturnType<typeof getOrdre>, au: (max: number) => number) {
  let dette = au(3) ? 0 : au(50_000) / 100;
  const lignes = vendues.blocs
    .flatMap((bloc) => bloc.lignes)
    .filter(({ idFonds }) => !(`P/${idFonds}` in retrait.seuils));
  return (['DISPO', 'INDISPO'] as const).flatMap((avoirs): Operation[] => {
    const siennes = lignes.filter((ligne) => ligne.avoirs === avoirs);
    if (!siennes.length) return [];
    const montantBrut = getSomme(siennes.map(({ montant }) => montant));
    const taxes = getSomme([(montantBrut * au(17)) / 100]);
    // Nothing is charged that would leave nothing.
    const cout = getReste(montantBrut, [taxes]) > 3.5 ? au(350) / 100 : 0;
    const montantNet = getReste(montantBrut, [taxes, cout]);
    const paye = Math.min(dette, montantNet);
    dette = getReste(dette, [paye]);
    const instructions = siennes.map(({ idDispositif, idFonds }) => ({
      idDispositif,
      idFonds,
      dateVlExecution: au(3) ? JOUR : '2026-12-31T00:00:00.000Z',
    }));
    return [
      {
        type: avoirs === 'DISPO' ? 'RACH_AE' : 'RACH_HE',
        typeAvoirs: avoirs,
        montantBrut,
        montantNet,
        frais: [
          { nomProduit: 'PS', type: 'TAXES', montantTTC: taxes },
          { nomProduit: 'CHEQUE', type: 'FRAIS', montantTTC: cout },
        ],
        reglements: [
          { type: 'CREANCE', nomBeneficiaire: 'Banque', montant: paye },
          { type: 'VIROUT', nomBeneficiaire: 'Camille', montant: getReste(montantNet, [paye]) },
        ],
        instructions,
      } as Operation,
    ];
  });
}

test('whatever is held, chosen and waited for: the page, the order and the confirmation tell the same money', () => {
  const au = suite(20261224);
  for (let essai = 0; essai < 2000; essai++) {
    const fonds = Array.from({ length: au(3) + 1 }, (_, i) => ({
      idFonds: `F${i}`,
      libelleFonds: `F${i}`,
      mtBrutDispo: au(100_000) / 100,
      mtBrutIndispo: au(1) ? au(100_000) / 100 : 0,
      nbPartsDispo: au(1000) + 1,
      nbPartsIndispo: au(1000) + 1,
      instrumentsDeclenchement: [{ id: 'I', type: 'VPP' }],
    }));
    const plan = { idDispositif: 'P', idEnt: '1', isPilote: false, fonds } as unknown as PlanRachat;
    const seuil = { seuil: 12, sensPlancher: true, idInstrumentDeclenchement: 'I', type: 'VPP' };
    const retrait: Retrait = {
      avoirs: au(1) ? 'DISPO' : 'INDISPO',
      choix: au(1) ? 'TOTAL' : 'PARTIEL',
      montants: Object.fromEntries(fonds.map(({ idFonds }) => [`P/${idFonds}`, au(120_000) / 100])),
      seuils: au(3) ? {} : { 'P/F0': seuil },
    };
    const ordre = getOrdre({
      reponses: {},
      cartes: [{ plans: [plan], nom: 'PEE' } as CarteRachat],
      retrait,
      mode: 'PRELEV',
      compte: 'FR76',
      disponible: 0,
    });
    const operations = simuler(retrait, ordre, au);
    if (!operations.length) continue;
    const montantNet = getSomme(operations.map((operation) => operation.montantNet));
    const suivis = operations.map((operation): SuiviRachat => {
      const isAProuver = operation.typeAvoirs === 'INDISPO';
      return { operation, etapes: [], arrivee: isAProuver ? { sansDate: 'naissance' } : { jour: JOUR } };
    });
    const { effet, recu, arrivees, montant, demande, seuils, attente } = getPrevisionRachat(
      ordre,
      { montantNet, operationsIndividuellesDto: operations },
      suivis,
    );
    const { depart, prelevements = 0, frais = 0, dettes = 0 } = effet;
    expect(getSomme(depart!.ventes!.map((vente) => vente.montant))).toBe(depart!.montant);
    expect(getReste(depart!.montant, [prelevements, frais, dettes])).toBe(recu);
    expect(getSomme(effet.arrivees!.map((arrivee) => arrivee.montant))).toBe(recu);
    expect(getSomme(arrivees.map((arrivee) => arrivee.montant))).toBe(recu);
    expect(getSomme(demande.instructions.map((ligne) => ligne.montant))).toBe(montant);
    const enAttente = demande.instructions.filter((ligne) => ligne.seuil).map((ligne) => ligne.montant);
    expect(getReste(montant, enAttente)).toBe(depart!.montant);
    expect(getSomme((effet.attendus ?? []).map((attendu) => attendu.montant))).toBe(getSomme(enAttente));
    expect([seuils.length, attente]).toEqual(enAttente.length ? [1, 'partie'] : [0, undefined]);
    // Their details tell it too.
    const details = operations.map((operation) => getEffet(operation));
    const sommeOf = (lire: (un: EffetOrdre) => number | undefined) => getSomme(details.map(lire));
    expect([
      sommeOf((un) => un.depart?.montant),
      sommeOf((un) => un.prelevements),
      sommeOf((un) => un.frais),
      sommeOf((un) => un.dettes),
      sommeOf((un) => getSomme(un.arrivees!.map((arrivee) => arrivee.montant))),
    ]).toEqual([depart!.montant, prelevements, frais, dettes, recu]);
    // All funds share a day, or each has its own.
    const jours = new Set(depart!.ventes!.map((vente) => vente.jour));
    expect(effet.dates!.vente ? [...jours] : []).toEqual(effet.dates!.vente ? [undefined] : []);
    // Whatever else holds the money, its price waits for the papers.
    const aProuver = depart!.ventes!.filter(({ note }) => note?.endsWith('INDISPO'));
    expect(aProuver.filter(({ jour }) => jour ?? effet.dates!.vente)).toEqual([]);
  }
});

test('what has a day comes first, and what has none says why', () => {
  const suivi = (montantNet: number, arrivee: SuiviRachat['arrivee']): SuiviRachat => ({
    operation: { montantNet } as Operation,
    etapes: [],
    arrivee,
  });
  expect(
    getArrivees([
      suivi(10, { sansDate: 'dette' }),
      suivi(20, { jour: '2026-12-30' }),
      suivi(30, { sansDate: 'papiers' }),
      suivi(40, { jour: '2026-12-31' }),
      suivi(50, { sansDate: 'papiers' }),
    ]),
  ).toEqual([
    { jour: '2026-12-30', montant: 20 },
    { jour: '2026-12-31', montant: 40 },
    { sansDate: 'dette', montant: 10 },
    { sansDate: 'papiers', montant: 30 },
    { sansDate: 'papiers', montant: 50 },
  ]);
});

const uneVente = (changes: Partial<Operation>): SuiviRachat => {
  const instructions = [{ idDispositif: 'P', idFonds: 'F', nombreDeParts: 0.1667, derniereVl: 600 }];
  const operation = { typeAvoirs: 'DISPO', montantBrut: 100.02, frais: [], instructions, ...changes } as Operation;
  return { operation, etapes: [], arrivee: { jour: JOUR } };
};
const vers = (reglement: object) => [{ type: 'VIROUT', nomBeneficiaire: '', montant: 100.02, ...reglement }] as const;

test.each([
  ['compte', 'DISPO', undefined, 'warning_pieces'],
  ['notaire', 'INDISPO', undefined, 'warning_pieces_notaire'],
  ['notaire', 'DISPO', undefined, 'warning_pieces_notaire_dispo'],
  ['notaire', 'DISPO', 12, 'warning_pieces_notaire'],
])('without papers, to %s, of %s, at the price %s: %s', (destination, avoirs, seuil, texte) => {
  const demande = { instructions: [{ avoirs, seuil }] };
  expect(getTexteManque({ destination, demande } as PrevisionRachat)).toBe(texte);
});

test('what the employer pays back comes on its own day', () => {
  const operation = { montantNet: 100 } as Operation;
  const reste = { jour: '2027-01-18', montant: 40 };
  expect(getArrivees([{ operation, etapes: [], arrivee: { jour: '2026-12-30' }, reste }])).toEqual([
    { jour: '2026-12-30', montant: 60 },
    reste,
  ]);
});

test.each<[string, Partial<Operation>, object]>([
  [
    'to an account that has changed since',
    { montantNet: 100.02, reglements: [...vers({ iso: 'FR14', bban: '2004101005M02606' })] },
    { compte: 100.02, libelle: masquerIban('FR142004101005M02606'), jour: JOUR, frais: 0 },
  ],
  ['without saying where', { montantNet: 100.02 }, { compte: 100.02, libelle: 'FR76', jour: JOUR, frais: 0 }],
  [
    'to a creditor alone',
    { montantNet: 100.02, reglements: [...vers({ type: 'CREANCE' })] },
    { compte: undefined, libelle: undefined, jour: undefined, frais: 0 },
  ],
  [
    'in part by the employer',
    { montantNet: 100.02, reglements: [...vers({ montant: 60.02 }), ...vers({ type: 'ENTPAY', montant: 40 })] },
    { compte: 60.02, libelle: 'FR76', jour: JOUR, frais: 0 },
  ],
  [
    'for fees that are not told',
    { montantNet: 96.5, frais: undefined },
    { compte: 96.5, libelle: 'FR76', jour: JOUR, frais: undefined },
  ],
  [
    'without telling what is sold',
    { montantNet: 96.5, montantBrut: undefined },
    { compte: 96.5, libelle: 'FR76', jour: JOUR, frais: 0 },
  ],
])('what is paid %s', (_, changes, attendu) => {
  const fonds = { idFonds: 'F', libelleFonds: 'F', mtBrutDispo: 1000, mtBrutIndispo: 0, nbPartsDispo: 1.6667 };
  const plan = { idDispositif: 'P', idEnt: '1', fonds: [{ ...fonds, nbPartsIndispo: 0 }] } as unknown as PlanRachat;
  const ordre = getOrdre({
    reponses: {},
    cartes: [{ plans: [plan], nom: 'PEE' } as CarteRachat],
    retrait: { avoirs: 'DISPO', choix: 'PARTIEL', montants: { 'P/F': 100 }, seuils: {} },
    mode: 'PRELEV',
    compte: 'FR76',
    disponible: 0,
  });
  const suivi = uneVente(changes);
  const { operation } = suivi;
  const simulation = { montantNet: operation.montantNet!, operationsIndividuellesDto: [operation] };
  const { effet, arrivees } = getPrevisionRachat(ordre, simulation, [suivi]);
  const arrivee = effet.arrivees?.at(0);
  // A part is not cut: what it is worth is sold.
  expect(effet.depart).toMatchObject({ montant: 100.02, ventes: [{ montant: 100.02, parts: 0.1667 }] });
  expect({
    compte: arrivee?.montant,
    libelle: arrivee?.libelle,
    jour: arrivees.at(0)?.jour,
    frais: effet.frais,
  }).toEqual(attendu);
});

/** All of one fund, in each of these plans. */
function vendreTout(...plans: string[]) {
  const fonds = { idFonds: 'F', libelleFonds: 'F', mtBrutDispo: 100, mtBrutIndispo: 0, nbPartsDispo: 1 };
  const tenus = plans.map((nomExact) => ({
    idDispositif: nomExact,
    nomExact,
    fonds: [{ ...fonds, nbPartsIndispo: 0 }],
  }));
  return getOrdre({
    reponses: {},
    cartes: [{ plans: tenus as unknown as PlanRachat[], nom: 'PER' } as CarteRachat],
    retrait: { avoirs: 'DISPO', choix: 'TOTAL', montants: {}, seuils: {} },
    mode: 'PRELEV',
    compte: 'FR76',
    disponible: 0,
  });
}

test('parts of two dates are sold apart: what each comes to makes the total, to the cent', () => {
  const [instruction] = uneVente({}).operation.instructions!;
  const part = { ...instruction, nombreDeParts: 1, derniereVl: 5.004 };
  const vente = uneVente({ montantBrut: 10, montantNet: 10, instructions: [part, part] });
  const simulation = { montantNet: 10, operationsIndividuellesDto: [vente.operation] };
  const { montant, effet } = getPrevisionRachat(vendreTout('P'), simulation, [vente]);
  expect([montant, effet.depart?.montant, effet.depart?.ventes?.[0].montant]).toEqual([10, 10, 10]);
});

test.each([
  [['PER, déduits', 'PER, employeur'], 'PER, déduits, PER, employeur', ['PER, déduits', 'PER, employeur']],
  [['PER, déduits'], 'PER, déduits', [undefined]],
])('the pocket that is sold is named once: of %j', (poches, libelle, plans) => {
  const simulation = { montantNet: 200, operationsIndividuellesDto: [] };
  const { depart } = getPrevisionRachat(vendreTout(...poches), simulation, []).effet;
  expect([depart?.libelle, depart?.ventes?.map(({ plan }) => plan)]).toEqual([libelle, plans]);
});

test('a fund without a price each day says so, and no other does', () => {
  const [instruction] = uneVente({}).operation.instructions!;
  const vente = uneVente({
    instructions: [
      { ...instruction, idDispositif: 'P', periodVLFonds: 'QUOTIDIEN' },
      { ...instruction, idDispositif: 'Q', periodVLFonds: 'Hebdomadaire' },
    ],
  });
  const simulation = { montantNet: 200, operationsIndividuellesDto: [vente.operation] };
  const { effet } = getPrevisionRachat(vendreTout('P', 'Q'), simulation, [vente]);
  const notes = effet.depart!.ventes!.map((une) => une.notes);
  expect(notes).toEqual([undefined, ['ui.component.choix_fonds.pas_quotidien']]);
});

test('while another plan waits for its price, the only one that sells is named once', () => {
  const [ordre, autre] = [vendreTout('P'), vendreTout('Q')];
  const attendus = autre.blocs.map(({ carte, lignes }) => ({
    carte: { ...carte, nom: 'PEE' },
    lignes: lignes.map((ligne) => ({ ...ligne, seuil: 12 })),
  }));
  const simulation = { montantNet: 100, operationsIndividuellesDto: [] };
  const { effet } = getPrevisionRachat({ ...ordre, blocs: [...ordre.blocs, ...attendus] }, simulation, []);
  expect(effet.depart).toMatchObject({ libelle: 'P', ventes: [{ libelle: 'F' }] });
  expect(effet.depart!.ventes![0].plan).toBeUndefined();
});
