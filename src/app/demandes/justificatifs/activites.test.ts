import { type Activite, type Demande } from '@app/core/demandes';
import { type BaseJuridique } from '@app/core/juridique';
import { expect, test } from 'vitest';
import { getPacksOfferts, getPapiers } from './activites';

const base = (codeSousMotif: string, ...packs: string[]): BaseJuridique => ({
  idSousMotif: '12',
  codeSousMotif,
  nomSousMotif: '',
  listePacks: packs.map((id) => ({
    id,
    listePiecesJointes: [
      { id: `${id}a`, code: id },
      { id: `${id}b`, code: id },
    ],
  })),
});
const piece = (pieceId: string, statut: string) => ({ pieceId, packId: 'x', codePiece: 'RIB', statut });
const compte = base('MIV_GED_MAJREF_IBAN', '1', '2', 'courrier');
// What goes by post alone is never asked for.
compte.listePacks[2].flagNoNeedWeb = true;
const bases = {
  referentiels: [compte, base('RET_GED_MAJ_DATE_RETRAITE', '3', '4')],
  casDeblocages: [base('MARIAGE', '5'), { ...base('HA_RESIDENCE_PRINCIPALE', '6', 'RIB_NOTAIRE'), idSousMotif: '13' }],
  isNomDeuxPieces: false,
};
const rachat = { idOi: '', idSsMotif: '12', codeSsMotif: 'MARIAGE', dateDemande: '' };
const attendues = [piece('x', 'Attendu')];

test.each<[string, Demande['statut'], Activite, string[]]>([
  ['a bank account takes all its packs', 'INIT', { ibanVirement: {}, piecesJustif: attendues }, ['1', '2']],
  [
    'what has come is not asked for again',
    'INIT',
    { ibanVirement: {}, piecesJustif: [{ ...piece('1a', 'Recu'), packId: '1' }, piece('2b', 'Attendu')] },
    ['2'],
  ],
  [
    'what goes by post is not asked for here',
    'INIT',
    {
      ibanVirement: {},
      piecesJustif: [{ ...piece('1a', 'Attendu'), packId: '1', flagNoNeedWeb: true }, piece('2b', 'Attendu')],
    },
    ['2'],
  ],
  ['a retirement date never its first', 'INIT', { dateRetraite: {}, piecesJustif: attendues }, ['4']],
  [
    'one that came back only those of the pieces still due',
    'ATT_PJ',
    { ibanVirement: {}, piecesJustif: [piece('1a', 'Recu et Valide'), piece('2b', 'Rejete')] },
    ['2'],
  ],
  ['a withdrawal those of its case', 'INIT', { rachat, piecesJustif: attendues }, ['5']],
  [
    'a home paid to the saver, nothing of a notary',
    'INIT',
    { rachat: { ...rachat, idSsMotif: '13' }, piecesJustif: [piece('6a', 'Attendu')] },
    ['6'],
  ],
  [
    'a home paid to a notary, the account too',
    'INIT',
    { rachat: { ...rachat, idSsMotif: '13' }, piecesJustif: [piece('RIB_NOTAIREa', 'Attendu')] },
    ['6', 'RIB_NOTAIRE'],
  ],
  [
    'that of a contract, whose case is not among them, what it says itself',
    'INIT',
    { rachat: { ...rachat, idSsMotif: '99' }, piecesJustif: attendues },
    ['x'],
  ],
])('%s', (_, statut, activite, packs) => {
  const [papiers] = getPapiers({ id: '1', statut, activites: [activite] }, bases);
  expect(papiers.packs.map(({ id }) => id)).toEqual(packs);
});

test.each<[string, boolean, boolean, string[]]>([
  ['its papers, and that account', false, true, ['compromis', 'RIB_NOTAIRE']],
  ['its certificates, and that account', true, true, ['attestation', 'identite', 'RIB_NOTAIRE']],
  ['one certificate alone, and that account', true, false, ['attestation', 'RIB_NOTAIRE']],
])('a home paid to a notary asks for %s', (_, isAttestation, isActivation, attendus) => {
  const { listePacks: packs } = base('HA_RESIDENCE_PRINCIPALE', 'compromis', 'RIB_NOTAIRE', 'identite', 'attestation');
  for (const certificat of packs.slice(2)) certificat.flagAttestationSimplifiee = true;
  packs[3].listePiecesJointes[0].code = 'ATTESTATION_SIMPLIFIEE';
  const papiers = { activite: {}, genre: 'rachat', packs, dues: [], isReglee: false };
  const offerts = getPacksOfferts(papiers, 'INIT', { isAttestation, isActivation });
  expect(offerts.map(({ id }) => id)).toEqual(attendus);
});
