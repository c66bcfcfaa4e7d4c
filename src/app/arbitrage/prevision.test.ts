import { expect, test } from 'vitest';
import { type Plan } from '@app/core/dispositifs';
import { expectJuste, type Tirer, tirages } from '@app/core/flux/prevision.testing';
import { getSomme } from '@app/core/utils/money';
import { type DispositifCible, type DispositifEligible, type ReponsesArbitrage } from './arbitrage.model';
import { chercherCibles, type Cible, sansPilotesNouveaux } from './cibles';
import { type Depart, getMontantArbitrable, type LigneSource } from './depart';
import { getBlocageArbitrage, getPrevisionArbitrage } from './prevision';

const depart = {
  libelle: 'PEE',
  entreprise: 'E',
  dispositifs: [{ codeDispositifMetier: 'PEE', typeDeDispositif: 'PEE' }],
} as Depart;

/** A plan with a few funds, each with parts of several days. */
function tenir(tirer: Tirer, isPilote: boolean): LigneSource {
  const fonds = Array.from({ length: isPilote ? 1 + tirer(3) : 1 }, (_, f) => {
    const vl = 1 + tirer(20_000) / 100;
    const precisionParts = 2 + tirer(4);
    const echeances = Array.from({ length: 1 + tirer(3) }, (_vide, e) => {
      const nbPartsArbitrable = tirer(300 * 10 ** precisionParts) / 10 ** precisionParts;
      return {
        dateEcheance: `202${e * 3}-01-01`,
        nbPartsArbitrable,
        mntArbitrable: getSomme([nbPartsArbitrable * vl]),
      };
    });
    return { idFonds: `F${f}`, libelleFonds: `F${f}`, precisionParts, echeances, SRRI: tirer(8) || undefined, vl };
  });
  return {
    idDispositif: '1',
    idFonds: isPilote ? undefined : 'F0',
    libelle: 'F0',
    fonds: fonds as unknown as LigneSource['fonds'],
  } as LigneSource;
}

/** Plans with up to three funds each; the second one is for retirement. */
function offrir(tirer: Tirer): Cible[] {
  const dispositifs = ['PEE', 'PER'].map((type, d): DispositifCible => ({
    idDispositif: `${d + 1}`,
    codeDispositifMetier: type,
    typeDeDispositif: type,
    libelleDispositifMetier: type,
    libelleEntreprise: 'E',
    fonds: Array.from({ length: 1 + tirer(3) }, (_, f) => ({ id: `T${d}${f}`, libelle: `T${d}${f}`, SRRI: 1 + f })),
  }));
  const source = { id: 'F0', dispositifsCible: { dispositifs } };
  return chercherCibles([{ idDispositif: '1', fonds: [source] } as DispositifEligible], [])({ idDispositif: '1' });
}

/** Answers that share the whole amount out. */
function choisir(tirer: Tirer, ligne: LigneSource, cibles: Cible[]): ReponsesArbitrage {
  const tenu = Math.round(getMontantArbitrable(ligne, []) * 100);
  const montant = tirer(3) ? 1 + tirer(tenu) : tenu;
  const couper = (total: number) => {
    const coupe = tirer(3) ? tirer(total + 1) : total;
    return [coupe / 100, (total - coupe) / 100];
  };
  const parPlan = couper(montant);
  const dispositifs = Object.fromEntries(cibles.map(({ code }, i) => [code, parPlan[i]]));
  const repartitions = cibles.map(({ code, fonds }) => {
    const [a, b] = couper(Math.round(dispositifs[code] * 100));
    const [premier, autre] = fonds.map(({ idDispositif, idFonds }) => `${idDispositif}-${idFonds}`);
    const lignes = autre ? { [premier]: a, [autre]: b } : { [premier]: dispositifs[code] };
    return [code, { unite: 'euros' as const, lignes }];
  });
  const { idDispositif, idFonds } = ligne;
  return {
    source: { idDispositif, idFonds, montant: montant / 100, isTout: montant === tenu, echeances: [] },
    dispositifs,
    cibles: Object.fromEntries(repartitions),
  };
}

test('whatever has changed since the choice: what is shown is what is sent, and never more than is held', () => {
  tirages(3000, (tirer) => {
    const isPilote = !tirer(3);
    const [avant, cibles] = [tenir(tirer, isPilote), offrir(tirer)];
    if (!getMontantArbitrable(avant, [])) return;
    const reponses = choisir(tirer, avant, cibles);
    const voulu = reponses.source!.montant;
    const change = tirer(4);
    const apres = [avant, tenir(tirer, isPilote), undefined, avant][change];
    const offertes = change === 3 ? offrir(tirer) : cibles;

    const prevision = getPrevisionArbitrage(reponses, depart, apres, offertes);
    const { montant, sansArrondi, effet, ordre, raison } = prevision;
    const tenu = apres ? getMontantArbitrable(apres, []) : 0;
    expect(sansArrondi).toBe(reponses.source!.isTout ? tenu : Math.min(voulu, tenu));
    if (!change && montant) expect(raison).toBe('');
    if (raison) return;
    expectJuste(prevision);
    const lignes = ordre.dispositifs.flatMap(({ fonds }) => fonds);
    const valeurs = apres!.fonds.map(({ idFonds, vl = 0 }) => {
      const vendues = lignes.filter(({ idSource }) => idSource === idFonds).map(({ nbParts }) => nbParts);
      return getSomme([getSomme(vendues, 10) * vl]);
    });
    expect(montant).toBe(getSomme(valeurs));
    if (!isPilote)
      expect(effet.depart!.parts).toBe(
        getSomme(
          lignes.map(({ nbParts }) => nbParts),
          10,
        ),
      );
    for (const { idFonds, echeances } of apres!.fonds) {
      const vendues = lignes.filter(({ idSource }) => idSource === idFonds).map(({ nbParts }) => nbParts);
      const tenues = echeances.map(({ nbPartsArbitrable }) => nbPartsArbitrable);
      expect(getSomme(vendues, 10)).toBeLessThanOrEqual(getSomme(tenues, 10));
    }
    const retraite = effet.arrivees!.filter(({ blocage }) => blocage).map(({ libelle }) => libelle);
    expect(retraite).toEqual(reponses.dispositifs!['PER'] ? ['PER'] : []);
    for (const { libelle, notes } of effet.arrivees!) expect(!!notes).toBe(libelle === 'PEE');
  });
});

test('a plan is offered with the funds of which the amount buys a part', () => {
  const fonds = ['A', 'B'].map((id) => ({ id, libelle: id }));
  const plan = (code: string, n: number) =>
    ({
      idDispositif: code,
      codeDispositifMetier: code,
      typeDeDispositif: 'PEE',
      fonds: fonds.slice(0, n),
    }) as DispositifCible;
  const dispositifs = [plan('PEE', 2), plan('PEI', 1), plan('PEG', 0)];
  const eligibles = [{ idDispositif: '1', fonds: [{ id: 'F', dispositifsCible: { dispositifs } }] }];
  const connus = [{ idFonds: 'A', libelleFonds: 'A', vl: 200, precisionParts: 2 }];
  const getCibles = chercherCibles(eligibles as DispositifEligible[], [], connus);
  const offrir = (montant: number) =>
    getCibles({ idDispositif: '1' }, montant).map(({ code, fonds }) => [code, fonds.map(({ idFonds }) => idFonds)]);
  expect(offrir(1.99)).toEqual([['PEE', ['B']]]);
  expect(offrir(2)).toEqual([
    ['PEE', ['A', 'B']],
    ['PEI', ['A']],
  ]);
});

test('a piloted plan takes money where the saver has one, be it another pocket', () => {
  const cible = (id: string, code: string) => ({ idDispositif: id, codeDispositifMetier: code, pilote: true });
  const dispositifs = [cible('1', 'P'), cible('2', 'P'), cible('3', 'Q')] as DispositifCible[];
  const eligibles = [{ fonds: [{ dispositifsCible: { dispositifs } }] }] as DispositifEligible[];
  const tenu = { idDispositif: '1', codeDispositifMetier: 'P', gestion: 'pilote' } as Plan;
  const [{ fonds }] = sansPilotesNouveaux(eligibles, [tenu]);
  expect(fonds[0].dispositifsCible.dispositifs.map(({ idDispositif }) => idDispositif)).toEqual(['1', '2']);
});

test('however many lines ask, the holdings are looked through once, and each line has its own plans', () => {
  let lectures = 0;
  const position = {
    idFonds: 'A',
    get vl() {
      lectures++;
      return 200;
    },
  };
  const cible = (code: string) => ({ idDispositif: code, codeDispositifMetier: code, fonds: [{ id: 'A' }] });
  const fonds = ['P', 'Q'].map((code) => ({ id: `vers ${code}`, dispositifsCible: { dispositifs: [cible(code)] } }));
  const plans = [{ idDispositif: '1', positionsSalarieFondsDto: [position] }];
  const getCibles = chercherCibles([{ idDispositif: '1', fonds }] as DispositifEligible[], plans as unknown as Plan[]);
  const lues = lectures;
  const codes = ['P', 'Q', 'P'].map((code) => getCibles({ idDispositif: '1', idFonds: `vers ${code}` })[0].code);
  expect([codes, lectures]).toEqual([['P', 'Q', 'P'], lues]);
});

test('what a plan offers is worked out once, whatever fund is sold for it', () => {
  const dispositifsCible = { dispositifs: [{ idDispositif: '2', codeDispositifMetier: 'P', fonds: [{ id: 'A' }] }] };
  const fonds = ['X', 'Y'].map((id) => ({ id, dispositifsCible: structuredClone(dispositifsCible) }));
  const getCibles = chercherCibles([{ idDispositif: '1', fonds }] as DispositifEligible[], []);
  const [x, y] = ['X', 'Y'].map((idFonds) => getCibles({ idDispositif: '1', idFonds })[0].fonds[0]);
  expect(x.idFonds).toBe('A');
  expect(x).toBe(y);
});

test.each([
  ['retraite', {}],
  ['rente', { flagRetraiteJustifiee: true }],
])('available savings that go into a contract are locked until "%s" for %j', (jusque, epargnant) => {
  const contrat = { code: 'C', typeDispositif: 'ART 83', isContrat: true } as unknown as Cible;
  expect(getBlocageArbitrage({ C: 100 }, [contrat], epargnant, depart)?.jusque).toBe(jusque);
});

test.each([
  ['another savings plan', 'PEI', {}, true],
  ['a retirement plan', 'PER', {}, false],
  ['a retirement plan, where the saver has retired', 'PER', { flagRetraiteJustifiee: true }, false],
])('money that goes into %s: its dates are told to stay only where they do', (_, type, epargnant, isGarde) => {
  const fonds = [{ id: 'T', libelle: 'T' }];
  const cible = { idDispositif: '2', codeDispositifMetier: type, typeDeDispositif: type, fonds } as DispositifCible;
  const source = { id: 'F0', dispositifsCible: { dispositifs: [cible] } };
  const cibles = chercherCibles(
    [{ idDispositif: '1', fonds: [source] } as DispositifEligible],
    [],
  )({
    idDispositif: '1',
  });
  const lot = { nbPartsArbitrable: 10, mntArbitrable: 100 };
  const ligne = { idDispositif: '1', idFonds: 'F0', fonds: [{ idFonds: 'F0', echeances: [lot] }] };
  const reponses: ReponsesArbitrage = {
    source: { idDispositif: '1', idFonds: 'F0', montant: 100, isTout: true, echeances: [] },
    dispositifs: { [type]: 100 },
    cibles: { [type]: { unite: 'euros', lignes: { '2-T': 100 } } },
  };
  const { effet } = getPrevisionArbitrage(reponses, depart, ligne as unknown as LigneSource, cibles, epargnant);
  expect(effet.arrivees).toEqual([expect.objectContaining({ montant: 100 })]);
  expect(!!effet.arrivees![0].notes).toBe(isGarde);
});
