import { afterEach, expect, test } from 'vitest';
import { avoir, montantOf, somme, valeurOf } from '../argent/portefeuille.ts';
import { jour, setAvance } from '../commun/jours.ts';
import type { Saver } from '../commun/saver.ts';
import { rouvrir } from '../lettres/bulletins.ts';
import { repondreEcheance } from '../lettres/reponses-bulletins.ts';
import { DEBLOCAGES } from '../reglages/referentiel.ts';
import { SAVERS } from '../savers/index.ts';
import { echeance } from '../savers/leo.ts';
import { pee, perCol, pilote } from '../savers/plans.ts';
import { attendre, passer, passerJusqua } from '../vie.testing.ts';
import { conseil } from './divep.ts';
import { annuler, Ordre, planOf } from './ordres.ts';
import { racheter } from './rachats.ts';
import { piloter, reequilibrer } from './reequilibrer.ts';
import { enregistrerVersement } from './versements.ts';

afterEach(() => setAvance(0));

const RETRAITE = '2100-01-01';
const tenir = (): Saver => ({
  ...structuredClone(SAVERS['12345678']),
  operations: [],
  plans: [
    perCol('501', [avoir('107', 5000, RETRAITE), avoir('108', 5000, RETRAITE)], {
      idDispositif: 'P',
      ...pilote('Équilibré', 'EQUILIBRE', '2060-09-01T00:00:00.000+0100'),
    }),
  ],
});
const choisir = (saver: Saver, profilDeRisque: string, date = '2060-09-01') =>
  piloter(saver, planOf(saver, 'P'), { profilDeRisque, dateHorizonPlacement: `${date}T00:00:00.000+0100` });
/** In percent, in the riskier of its funds. */
function partRisquee(saver: Saver) {
  const { avoirs } = planOf(saver, 'P');
  return Math.round((valeurOf(avoirs.filter(({ idFonds }) => idFonds === '108')) * 100) / valeurOf(avoirs));
}

test('the funds of a piloted plan follow another risk and another date', () => {
  const saver = tenir();
  choisir(saver, 'Dynamique');
  const [premier] = saver.operations!;
  expect([premier.type, premier.instructions!.map(({ idFonds }) => idFonds)]).toEqual(['ARB', ['107', '108']]);
  attendre(saver, premier, 'CPTA');
  expect(partRisquee(saver)).toBe(85);
  // The same choice again moves nothing.
  choisir(saver, 'Dynamique');
  expect(saver.operations).toHaveLength(1);
  choisir(saver, 'Dynamique', '2027-01-01');
  attendre(saver, saver.operations![0], 'CPTA');
  expect(partRisquee(saver)).toBe(0);
  expect(planOf(saver, 'P').avoirs.every(({ echeance }) => echeance === RETRAITE)).toBe(true);
});

test('the last choice counts, whenever it is made; to cancel its switch is to go back', () => {
  const saver = tenir();
  choisir(saver, 'Dynamique');
  choisir(saver, 'Prudent');
  const [dernier, premier] = saver.operations!;
  expect([dernier.statut, premier.statut]).toEqual(['FIN_SAISIE', 'ANNULE']);
  annuler(saver, dernier);
  expect(planOf(saver, 'P').profilePilotageDto!.profilDeRisque).toBe('Équilibré');

  choisir(saver, 'Dynamique');
  const [parti] = saver.operations!;
  passerJusqua(saver, () => !parti.operationAnnulable);
  choisir(saver, 'Prudent');
  expect(saver.operations![0]).toBe(parti);
  attendre(saver, parti, 'CPTA');
  expect(planOf(saver, 'P').profilePilotageDto!.profilDeRisque).toBe('Prudent');
  attendre(saver, saver.operations![0], 'CPTA');
  expect(partRisquee(saver)).toBe(30);
});

/** A switch that brings some of another plan. */
function apporter(saver: Saver) {
  saver.plans.push(pee('501', [avoir('101', 1000)], { idDispositif: 'E' }));
  const ordre = new Ordre(saver);
  ordre.replacer('P', ordre.vendre({ idDispositif: 'E', idFonds: '101', nbParts: 10 }), { '108': 1 });
  return ordre.enregistrer({ type: 'ARB', codeLibelleComm: 'ARB' });
}

test('what is on its way when another risk is chosen follows it too', () => {
  const saver = tenir();
  planOf(saver, 'P').avoirs = [];
  const apport = apporter(saver);
  choisir(saver, 'Prudent');
  attendre(saver, apport, 'CPTA');
  expect(partRisquee(saver)).toBe(60);
  attendre(saver, saver.operations![0], 'CPTA');
  expect(partRisquee(saver)).toBe(30);
});

function envoyerCheque(saver: Saver) {
  const instructions = [{ idDispositif: 'P', idFonds: '107', valeur: 10_000 }];
  return enregistrerVersement(saver, { montant: 10_000, instructions, idEnt: '501', typeReglement: 'CHQIN' }, true);
}

test('a cheque that comes after another risk was chosen follows it too', () => {
  const saver = tenir();
  const cheque = envoyerCheque(saver);
  choisir(saver, 'Dynamique');
  attendre(saver, cheque, 'CPTA');
  expect(partRisquee(saver)).toBeLessThan(80);
  // It brings that money alone: nobody gives up the choice by it.
  expect(saver.operations![0].operationAnnulable).toBe(false);
  attendre(saver, saver.operations![0], 'CPTA');
  expect(partRisquee(saver)).toBe(85);
});

test.each([false, true])(
  'a cheque sent for another risk follows the last one, once that holds again',
  (isEnMouvement) => {
    const saver = tenir();
    // Ordered under the last one.
    if (isEnMouvement) apporter(saver);
    choisir(saver, 'Dynamique');
    const [choix] = saver.operations!;
    const cheque = envoyerCheque(saver);
    annuler(saver, choix);
    attendre(saver, cheque, 'CPTA');
    expect(partRisquee(saver)).toBeGreaterThan(65);
    attendre(saver, saver.operations![0], 'CPTA');
    expect(partRisquee(saver)).toBe(60);
  },
);

test.each([1, 0.5])('what a withdrawal holds follows another risk once that is given up (%d of the plan)', (part) => {
  const saver = tenir();
  const instructions = planOf(saver, 'P').avoirs.map(({ idFonds, nbParts }) => ({
    idDispositif: 'P',
    idEnt: '501',
    idFonds,
    nbParts: nbParts * part,
    montant: montantOf({ idFonds, nbParts: nbParts * part }),
    avoirs: 'INDISPO' as const,
  }));
  const { idSousMotif } = DEBLOCAGES.find(({ codeSousMotif }) => codeSousMotif === 'HA_RESIDENCE_PRINCIPALE')!;
  const dateMotif = jour().split('-').reverse().join('/');
  const demande = { type: 'PARTIEL', avoirs: 'INDISPO', modeReglement: 'NOTAIRE', idSousMotif, dateMotif } as const;
  const [achat] = racheter(saver, { ...demande, instructions });
  const getSwitchs = () => saver.operations!.filter(({ type }) => type === 'ARB');
  choisir(saver, 'Dynamique');
  // What is free does not wait for the rest.
  expect(getSwitchs()).toHaveLength(part < 1 ? 1 : 0);
  passer(saver, 10);
  annuler(saver, achat);
  passer(saver, 20);
  expect(getSwitchs().map(({ statut }) => statut)).toEqual(part < 1 ? ['CPTA', 'CPTA'] : ['CPTA']);
  expect(partRisquee(saver)).toBe(85);
});

test('what the answer to a letter held follows another risk once that answer is taken back', () => {
  const saver = tenir();
  const plan = planOf(saver, 'P');
  saver.operations = [echeance('ECH', plan.avoirs[0], { plan }, 'MAINT_DISPO')];
  const [lettre] = saver.operations;
  const { idInstruction } = lettre.instructions!.find(({ type }) => type === 'RACH_TIT')!;
  plan.avoirs[0].echeance = undefined;
  repondreEcheance(saver, 'ECH', { instructions: [{ idInstruction, pourcentage: 100 }], pourcentageDefaut: 0 });
  choisir(saver, 'Dynamique');
  rouvrir(saver, lettre);
  passer(saver, 20);
  expect(partRisquee(saver)).toBe(85);
});

test('the price of an advice is taken from what it sells, whatever that brings; who has little to move pays nothing', () => {
  const saver = structuredClone(SAVERS['46813579']);
  const prix = 12.5;
  const ordre = reequilibrer(saver, '4601', conseil('DIVEP-EQUILIBRE', 8), prix);
  const frais = [{ nomProduit: 'OI-RACH-ECRET-DIVEP', type: 'FRAIS', montantTTC: prix } as const];
  const operation = ordre.enregistrer({ type: 'ARB', codeLibelleComm: 'ARB', casDeGestion: 'DIVEP', frais });
  const sommeOf = (sens: string) =>
    somme(operation.instructions!.map((une) => (une.indicateurArbitrage === sens ? (une.montantNet ?? 0) : 0)));
  expect(somme([sommeOf('Source'), -sommeOf('Cible')])).toBe(prix);
  attendre(saver, operation, 'CPTA');
  expect(somme([sommeOf('Source'), -sommeOf('Cible')])).toBe(prix);
  expect(operation.montantNet).toBe(sommeOf('Cible'));
  expect(reequilibrer(saver, '4601', conseil('DIVEP-EQUILIBRE', 8), 100).mouvements).toEqual([]);
});
