import { afterEach, beforeEach, expect, test } from 'vitest';
import { valeurOf } from '../argent/portefeuille.ts';
import { jour, minuit, setAvance } from '../commun/jours.ts';
import type { DemandeTenue, Saver } from '../commun/saver.ts';
import { repondreBulletin } from '../lettres/reponses-bulletins.ts';
import { SAVERS } from '../savers/index.ts';
import { passer, passerJusqua } from '../vie.testing.ts';
import { arbitrerPer } from './arbitrages-per.ts';
import { pochesOf } from './sorties-per.ts';
import { enregistrerVersementPer } from './versements-per.ts';
import { enregistrerVersement } from './versements.ts';

const CONTRAT = { id: '7005', affilie: 'A-905' };
let saver: Saver;
beforeEach(() => {
  saver = structuredClone(SAVERS['35791246']);
  saver.demandes = [];
});
afterEach(() => setAvance(0));

const tenu = () => valeurOf(pochesOf(saver, CONTRAT.id).flatMap(({ avoirs }) => avoirs));
const dits = () => saver.evenements!.map(({ codeProduit }) => codeProduit);
/** What a letter told. */
const lire = (codeProduit: string) =>
  JSON.parse(saver.evenements!.find((evenement) => evenement.codeProduit === codeProduit)!.data!);

const SORTIES: Record<string, Partial<DemandeTenue>> = {
  rente: { activites: [{ codeSousMotif: 'RENT' }], rente: { periodicite: 'A', isReversible: false } },
  retrait: {
    activites: [{ rachat: { idOi: '', idSsMotif: '1', codeSsMotif: 'PER_INVALIDITE', dateDemande: minuit(jour()) } }],
  },
};
const demander = (sortie: string, completeLe: string) => {
  saver.demandes = [{ id: 'R', statut: 'INIT', activites: [], idContrat: CONTRAT.id, completeLe, ...SORTIES[sortie] }];
};

test.each([
  ['rente', 'before the sale', 0],
  ['rente', 'between sale and purchase', 3],
  ['retrait', 'before the sale', 0],
  ['retrait', 'between sale and purchase', 3],
])('a contract that changes funds is paid out whole: %s, ready %s', (sortie, _, jours) => {
  const avant = tenu();
  const supports = (codeSupport: string) => ({
    supports: [{ codeSupport, partMontantSupport: '' as const, pourcentageSupport: 100 }],
  });
  arbitrerPer(saver, CONTRAT, {
    codeCompartiment: 'C3',
    codeInvestissement: 'LS',
    codeTypeArbitrage: 'ARB',
    listeSupportDesinvestissement: supports('S109'),
    listeSupportInvestissement: supports('S105'),
  });
  passer(saver, jours);
  demander(sortie, jour(-30));
  passer(saver, 20);
  const paye =
    sortie === 'rente' ? lire('EVT-PER-RENTE-ANNUELLE').MT_RENTE / 0.04 : lire('EVT-PER-RACHAT-ACCEPTE').MT_NET;
  expect(paye / avant).toBeGreaterThan(0.96);
  expect([tenu(), saver.demandes]).toEqual([0, []]);
  expect(dits()).toContain('EVT-PER-ARB-COMPTA');
});

test('an annuity takes a payment that is debited these days; what is still awaited is told as cancelled', () => {
  const [, plan] = pochesOf(saver, CONTRAT.id);
  const avant = tenu();
  const echeancier = { codePeriodicite: 'Mensuelle', jourPrelevement: Number(jour(20).slice(8)) } as const;
  const verser = (typeReglement: 'PRELEV' | 'CHQIN', changes = {}) =>
    enregistrerVersementPer(saver, plan, {
      montantVersement: 1000,
      codeTypeVersement: 'VVL',
      typeReglement,
      ...changes,
    });
  verser('PRELEV', { codeTypeVersement: 'VVP', echeancier });
  verser('CHQIN');
  verser('PRELEV');
  demander('rente', jour(-30));
  passer(saver, 10);
  expect(saver.operationsPer!.map(({ versement }) => versement!.codeStatutDemande)).toEqual([
    'CPTA',
    'ANNULE',
    'ANNULE',
  ]);
  expect(dits()).toEqual(expect.arrayContaining(['EVT-PER-VVL-ANNULATION', 'EVT-PER-VVP-ARRET']));
  expect(lire('EVT-PER-RENTE-ANNUELLE').MT_RENTE / 0.04 - avant).toBeGreaterThan(900);
  expect(saver.ordres).toEqual({});
});

test.each([
  [
    'days that the saver has placed there',
    (idDispositif: string) =>
      repondreBulletin(saver, 'L-CET', {
        valType: 'pourcentage',
        nombreJours: 10,
        nombreJoursAbd: 0,
        instructions: [{ idDispositif, idFonds: '107', valeur: 100 }],
      }),
  ],
  [
    'a cheque',
    (idDispositif: string) =>
      enregistrerVersement(
        saver,
        {
          montant: 1500,
          idEnt: '501',
          typeReglement: 'CHQIN',
          instructions: [{ idDispositif, idFonds: '107', valeur: 1500 }],
        },
        false,
      ),
  ],
])('an annuity from an insured PER takes along %s, and nothing comes later', (_, placer) => {
  saver = structuredClone(SAVERS['92345678']);
  const plan = saver.plans.find(({ idDispositif }) => idDispositif === '8202')!;
  plan.idContratPER = CONTRAT.id;
  const avant = tenu();
  placer(plan.idDispositif);
  demander('rente', jour(-30));
  passerJusqua(saver, () => !!plan.dateRente);
  expect(lire('EVT-PER-RENTE-ANNUELLE').MT_BRUT - avant).toBeGreaterThan(1000);
  passer(saver, 40);
  expect(tenu()).toBe(0);
});
