import { randomUUID } from 'node:crypto';
import type { Activite, DemandeServiceEnum } from '../src/app/core/demandes/demandes.model.ts';
import { piecesAttendues } from './referentiel.ts';
import type { DemandeTenue, Saver } from './savers/saver.ts';

const BASES: Partial<Record<`${DemandeServiceEnum}`, string>> = {
  adresseIndividu: 'MAD_GED_MAJREF_ADR',
  etatCivil: 'MEC_GED_MAJREF_EC_2',
  fiscalIndividu: 'MFI-PCO-FISC-OFAC',
  ibanVirement: 'MIV_GED_MAJREF_IBAN',
  ibanPrelevement: 'MIV_GED_MAJREF_IBAN',
  dateRetraite: 'RET_GED_MAJ_DATE_RETRAITE',
};

/** The document of a request that waits for a cheque. */
export const BORDEREAU = 'bordereau-cheque.pdf';

export const demandesOf = (saver: Saver): DemandeTenue[] => (saver.demandes ??= []);

/** What is asked for, its legal basis and its papers; `idLotUpload` names the papers that came with it. */
export function openDemande(
  saver: Saver,
  activite: Activite,
  { idLotUpload, ...rest }: Partial<DemandeTenue> & { idLotUpload?: string | null } = {},
): DemandeTenue {
  const [kind] = Object.keys(activite) as `${DemandeServiceEnum}`[];
  const codeSousMotif = activite.codeSousMotif ?? BASES[kind];
  const piecesJustif = codeSousMotif === undefined ? undefined : piecesAttendues(codeSousMotif);
  const demande: DemandeTenue = {
    id: randomUUID(),
    referenceDS: `DS-${1000 + demandesOf(saver).length}`,
    statut: 'INIT',
    affichageBordereau: true,
    activites: [{ ...activite, codeSousMotif, piecesJustif }],
    ...rest,
  };
  if (idLotUpload) receivePapers(demande);
  demandesOf(saver).push(demande);
  return demande;
}

/** Papers have come: a request that waited for them is looked at again. */
export function receivePapers(demande: DemandeTenue) {
  demande.flagUpload = true;
  if (demande.statut === 'ATT_PJ') demande.statut = 'A_TRAITER';
  for (const piece of demande.activites.flatMap(({ piecesJustif }) => piecesJustif ?? [])) {
    if (piece.statut !== 'Recu et Valide') piece.statut = 'Recu';
  }
}

/** The record says again what it said before the request. */
export function undo({ individu }: Saver, { avant, activites }: DemandeTenue) {
  if (!avant) return;
  const { ibanDto, ...others } = avant;
  Object.assign(individu, others);
  const flux = activites.some(({ ibanPrelevement }) => ibanPrelevement) ? 'PREL' : 'VIR';
  if (ibanDto) {
    individu.ibanDto = [...(individu.ibanDto ?? []).filter((account) => account.flux !== flux), ...ibanDto];
  }
}
