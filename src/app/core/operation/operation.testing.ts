import { type Instruction, type Operation } from './operation.model';

/** An operation with only what a test is about. */
export const uneOperation = (changes: Partial<Operation> = {}): Operation => ({
  idOpeInd: '1',
  idEnt: '501',
  type: 'SOUS',
  statut: 'VALIDE',
  codeLibelleComm: 'VV',
  dateDeLaDemande: '2026-03-20',
  ...changes,
});

export const uneInstruction = (changes: Partial<Instruction> = {}): Instruction => ({
  idInstruction: '11',
  idOpeInd: '1',
  type: 'ARB',
  statut: 'VALIDE',
  idDispositif: '7',
  nomDispositif: 'PEE',
  libelleDispositifMetier: 'PEE',
  typeDispositif: 'PEE',
  modeDeGestion: 'Libre',
  idFonds: '101',
  nomFonds: 'Monétaire',
  ...changes,
});
