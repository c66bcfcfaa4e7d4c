import { randomUUID } from 'node:crypto';
import type { Activite, DemandeServiceEnum } from '../../src/app/core/demandes/demandes.model.ts';
import { jour } from '../commun/jours.ts';
import { modifier } from '../commun/modifier.ts';
import { Refus } from '../commun/refus.ts';
import type { DemandeTenue, PapierRecu, Saver } from '../commun/saver.ts';
import { parametresOf } from '../reglages/parametres.ts';
import { piecesAttendues } from '../reglages/referentiel.ts';

const BASES: Partial<Record<`${DemandeServiceEnum}`, string>> = {
  adresseIndividu: 'MAD_GED_MAJREF_ADR',
  etatCivil: 'MEC_GED_MAJREF_EC',
  fiscalIndividu: 'MFI-PCO-FISC-OFAC',
  ibanVirement: 'MIV_GED_MAJREF_IBAN',
  ibanPrelevement: 'MIV_GED_MAJREF_IBAN',
  dateRetraite: 'RET_GED_MAJ_DATE_RETRAITE',
};

/** A change of name may have to be proved by two documents. */
const baseOf = (saver: Saver, kind: `${DemandeServiceEnum}`) =>
  kind === 'etatCivil' && parametresOf(saver)['ACTIVATON-MAJ-NOM-PRENOM-2-PIECES-JUSTIF'] === 'Y'
    ? 'MEC_GED_MAJREF_EC_2'
    : BASES[kind];

/** The document of a request that waits for a cheque. */
export const BORDEREAU = 'bordereau-cheque.pdf';

/** The legal bases of a transfer. */
export const TRANSFERT = /^GED_TR/;

export const demandesOf = (saver: Saver): DemandeTenue[] => (saver.demandes ??= []);

const getNumero = ({ referenceDS = '' }: Pick<DemandeTenue, 'referenceDS'>) =>
  Number(/^DS-(\d+)$/.exec(referenceDS)?.[1] ?? 0);

/** Opens a request with its subject, its legal basis and its documents; `idLotUpload` names those that came with it. */
export function openDemande(
  saver: Saver,
  activite: Activite,
  { idLotUpload, ...rest }: Partial<DemandeTenue> & { idLotUpload?: string | null } = {},
): DemandeTenue {
  const [kind] = Object.keys(activite) as `${DemandeServiceEnum}`[];
  const codeSousMotif = activite.codeSousMotif ?? baseOf(saver, kind);
  const piecesJustif =
    activite.piecesJustif ?? (codeSousMotif === undefined ? undefined : piecesAttendues(codeSousMotif));
  // An operation keeps the number of its request, also once that is closed.
  const numeros = [...demandesOf(saver), ...(saver.operations ?? [])].map(getNumero);
  const demande: DemandeTenue = {
    id: randomUUID(),
    referenceDS: `DS-${Math.max(999, ...numeros) + 1}`,
    statut: 'INIT',
    affichageBordereau: true,
    activites: [{ ...activite, codeSousMotif, piecesJustif }],
    ...rest,
  };
  if (idLotUpload) receivePapers(saver, demande, idLotUpload);
  demandesOf(saver).push(demande);
  return demande;
}

/** A contract that is to be paid as an annuity is neither released early nor filled. */
export function refuserSiRente(saver: Saver, contrat: string) {
  if (demandesOf(saver).some(({ rente, idContrat }) => rente && idContrat === contrat))
    throw new Refus(
      412,
      'Vous avez déjà demandé une rente pour ce contrat.',
      'You have already asked for an annuity from this contract.',
    );
}

/**
 * A change that the record shows at once. Whichever call comes first, the one whose proof was opened last holds: it closes
 * the request of an older one, and brings back what was there before both when it is cancelled.
 */
export function openChangement(
  saver: Saver,
  rang: number,
  activite: Activite,
  details: Partial<DemandeTenue> & { idLotUpload?: string | null },
) {
  const [kind] = Object.keys(activite) as (keyof Activite)[];
  const changements = (saver.changements ??= {});
  if (rang < (changements[kind] ?? 0)) {
    throw new Refus(
      412,
      "Vous avez fait un changement plus récent : c'est lui qui compte.",
      'You have made a more recent change: that one counts.',
    );
  }
  changements[kind] = rang;
  const ancienne = demandesOf(saver).find(({ activites }) => activites.some((autre) => autre[kind]));
  openDemande(saver, activite, { ...details, avant: ancienne?.avant ?? details.avant });
  saver.demandes = demandesOf(saver).filter((demande) => demande !== ancienne);
}

/** The documents of a bundle. An empty bundle proves nothing. */
export function papiersOf({ lots }: Saver, idLotUpload: string, statut = 422): PapierRecu[] {
  const papiers = lots?.[idLotUpload] ?? [];
  if (!papiers.length)
    throw new Refus(statut, 'Vos documents ne sont pas arrivés.', 'Your documents have not arrived.');
  return papiers;
}

/** What arrives proves the request, and that about the other use of the same account. */
export function receivePapers(saver: Saver, demande: DemandeTenue, idLotUpload: string, statut?: number) {
  const packs = papiersOf(saver, idLotUpload, statut).map(({ packId }) => packId);
  for (const une of [demande, ...jumellesOf(saver, demande)]) recevoir(une, idLotUpload, packs);
}

const isDeCompte = ({ activites }: DemandeTenue) =>
  activites.some(({ ibanVirement, ibanPrelevement }) => ibanVirement ?? ibanPrelevement);

function jumellesOf(saver: Saver, demande: DemandeTenue): DemandeTenue[] {
  const comptes = new Set(saver.individu.ibanDto?.map(({ iban }) => iban));
  if (!isDeCompte(demande) || comptes.size !== 1) return [];
  return demandesOf(saver).filter((autre) => autre !== demande && isDeCompte(autre) && !autre.completeLe);
}

/** Each paper answers its pack. A request is looked at once it misses none. */
function recevoir(demande: DemandeTenue, idLotUpload: string, packs: readonly string[]) {
  const pieces = demande.activites.flatMap(({ piecesJustif }) => piecesJustif ?? []);
  demande.lots = [...new Set([...(demande.lots ?? []), idLotUpload])];
  // A certificate is none of the pieces, and stands for all but the notary's account.
  const isCertificat = packs.some((id) => !pieces.some(({ packId }) => packId === id));
  // Some go by post.
  const dues = pieces.filter(({ statut, flagNoNeedWeb }) => !flagNoNeedWeb && !/^Recu|^Non N/.test(statut));
  const recues = dues.filter(
    ({ packId, codePiece }) => packs.includes(packId) || (isCertificat && codePiece !== 'RIB_NOTAIRE'),
  );
  for (const piece of recues) piece.statut = 'Recu';
  if (recues.length < dues.length) return;
  demande.flagUpload = true;
  demande.completeLe = jour();
  if (demande.statut === 'ATT_PJ') demande.statut = 'A_TRAITER';
}

/** Without it no account can be debited: there was none before, or it had no mandate. */
export const isDernierMandat = ({ avant, activites }: DemandeTenue) =>
  activites.some(({ ibanPrelevement }) => ibanPrelevement) &&
  !!avant?.ibanDto &&
  !avant.ibanDto.some(({ mandatDto }) => mandatDto);

/** The record says again what it said before the request. */
export function undo({ individu }: Saver, { avant, activites }: DemandeTenue) {
  if (!avant) return;
  const { ibanDto, ...others } = avant;
  modifier(individu, others);
  const flux = activites.some(({ ibanPrelevement }) => ibanPrelevement) ? 'PREL' : 'VIR';
  if (ibanDto) {
    individu.ibanDto = [...(individu.ibanDto ?? []).filter((account) => account.flux !== flux), ...ibanDto];
  }
}
