import { expect, test } from 'vitest';
import type { InstructionRachat } from '../../src/app/core/rachat/rachat.model.ts';
import { avoir, dansAnnees, montantOf } from '../argent/portefeuille.ts';
import { jour, jourDansMois, setAvance, veille } from '../commun/jours.ts';
import { DEBLOCAGES } from '../reglages/referentiel.ts';
import { SAVERS } from '../savers/index.ts';
import { pee } from '../savers/plans.ts';
import { annuler } from './ordres.ts';
import { casOf, racheter } from './rachats.ts';

test.each([
  ['PRELEV', 'COMPROMIS_VENTE', true],
  ['NOTAIRE', 'COMPROMIS_VENTE', false],
  ['PRELEV', 'ATTESTATION_SIMPLIFIEE', true],
  ['NOTAIRE', 'ATTESTATION_SIMPLIFIEE', false],
] as const)("to buy a home, paid out by %s: %s is all without the notary's account: %s", (mode, papier, isComplet) => {
  const { idSousMotif, listePacks } = DEBLOCAGES.find((cas) => cas.codeSousMotif === 'HA_RESIDENCE_PRINCIPALE')!;
  const saver = structuredClone(SAVERS['12345678']);
  saver.plans = [pee('501', [avoir('101', 500, dansAnnees(3))], { idDispositif: '9101' })];
  const { id: packId } = listePacks.find(({ listePiecesJointes: [{ code }] }) => code === papier)!;
  saver.lots = { papiers: [{ name: 'papier.pdf', size: 1, packId }] };
  const { idFonds, nbParts } = saver.plans[0].avoirs[0];
  const montant = montantOf({ idFonds, nbParts });
  racheter(saver, {
    type: 'PARTIEL',
    avoirs: 'INDISPO',
    typePaiement: 'CHQOUT',
    instructions: [{ idDispositif: '9101', idEnt: '501', idFonds, nbParts, montant, avoirs: 'INDISPO' }],
    idSousMotif,
    dateMotif: jour().split('-').reverse().join('/'),
    idLotUpload: 'papiers',
    modeReglement: mode,
  });
  expect(!!saver.demandes?.at(-1)?.flagUpload).toBe(isComplet);
});

test('an event frees the savings of an employer once, unless that was cancelled', () => {
  const saver = structuredClone(SAVERS['12345678']);
  const { idSousMotif } = DEBLOCAGES.find((cas) => cas.codeSousMotif === 'MARIAGE')!;
  saver.plans = [pee('501', [avoir('109', 500, dansAnnees(3))], { idDispositif: '9101' })];
  const ligne = { idDispositif: '9101', idEnt: '501', idFonds: '109', nbParts: 100, montant: 100, avoirs: 'INDISPO' };
  const liberer = (jours: number) =>
    racheter(saver, {
      type: 'PARTIEL',
      avoirs: 'INDISPO',
      typePaiement: 'CHQOUT',
      instructions: [ligne as InstructionRachat],
      idSousMotif,
      dateMotif: jour(jours).split('-').reverse().join('/'),
    });
  const [premiere] = liberer(-9);
  expect(() => liberer(-9)).toThrow('déjà');
  liberer(-8);
  annuler(saver, premiere);
  liberer(-9);
});

test.each([
  [['DISPO'], ['COMPROMIS_VENTE', 'RIB_NOTAIRE']],
  [['INDISPO'], ['RIB_NOTAIRE']],
  [['INDISPO', 'DISPO'], undefined],
  [['DISPO', 'INDISPO'], undefined],
])('a home paid to a notary is two withdrawals: once %j is cancelled, %j is asked for', (annules, attendues) => {
  const { idSousMotif } = DEBLOCAGES.find((cas) => cas.codeSousMotif === 'HA_RESIDENCE_PRINCIPALE')!;
  const saver = structuredClone(SAVERS['12345678']);
  saver.plans = [pee('501', [avoir('109', 500), avoir('109', 500, dansAnnees(3))], { idDispositif: '9101' })];
  const ligne = { idDispositif: '9101', idEnt: '501', idFonds: '109', nbParts: 100, montant: 100 };
  const operations = racheter(saver, {
    type: 'PARTIEL',
    avoirs: 'INDISPO',
    modeReglement: 'NOTAIRE',
    instructions: (['DISPO', 'INDISPO'] as const).map((avoirs) => ({ ...ligne, avoirs })),
    idSousMotif,
    dateMotif: jour().split('-').reverse().join('/'),
  });
  for (const avoirs of annules)
    annuler(
      saver,
      operations.find(({ typeAvoirs }) => typeAvoirs === avoirs)!,
    );
  const demande = saver.demandes?.find(({ activites }) => activites.some(({ rachat }) => rachat));
  expect(demande?.activites[0].piecesJustif?.map(({ codePiece }) => codePiece)).toEqual(attendues);
  const restante = operations.find(({ statut }) => statut !== 'ANNULE');
  expect(demande?.activites[0].rachat?.idOi).toBe(restante?.idOpeInd);
});

test('an event frees money for half a year, also once the days of the demo have moved', () => {
  setAvance(100);
  const { idSousMotif } = DEBLOCAGES.find((cas) => cas.codeSousMotif === 'MARIAGE')!;
  const lire = (date: string) => casOf({ idSousMotif, dateMotif: date.split('-').reverse().join('/') }).date;
  const premier = jourDansMois(-6);
  expect(lire(premier)).toBe(premier);
  expect(() => lire(veille(premier))).toThrow('trop tard');
  setAvance(0);
});

test('of a fund that is sold in hundredths of a part, a withdrawal is told as what they are worth', () => {
  const saver = structuredClone(SAVERS['12345678']);
  const avoirs = 'DISPO';
  saver.plans = [pee('501', [avoir('207', 500)], { idDispositif: '9101' })];
  const ligne = { idDispositif: '9101', idEnt: '501', idFonds: '207', nbParts: 0.01, avoirs } as const;
  const instructions = [{ ...ligne, montant: 1.88 }];
  const [{ montantBrut }] = racheter(saver, { type: 'PARTIEL', avoirs, typePaiement: 'CHQOUT', instructions });
  expect(montantBrut).toBe(montantOf(ligne));
});
