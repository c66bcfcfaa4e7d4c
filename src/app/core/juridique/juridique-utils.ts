import { type Plan } from '../dispositifs/dispositifs.model';
import { getFamille } from '../dispositifs/types';
import { type BaseJuridique, type Pack, type PieceFournie } from './juridique.model';

const NOTAIRE = 'RIB_NOTAIRE';
const REGLEES = ['Recu et Valide', 'Non Necessaire', 'Recu'];

const hasAttestation = ({ listePiecesJointes }: Pack) =>
  listePiecesJointes.some(({ code }) => code.toLowerCase().includes('simplifiee'));

/** The documents asked for, or the simplified attestation that the saver chose in their place, its own pack first. */
export function filterPackWithAttestOrNot(packs: Pack[], choixAttestationSimplifiee: boolean, isActivated: boolean) {
  if (!choixAttestationSimplifiee || !isActivated) {
    return packs.filter(({ flagAttestationSimplifiee }) => !flagAttestationSimplifiee);
  }
  return packs
    .filter(({ flagAttestationSimplifiee }) => flagAttestationSimplifiee)
    .sort((a, b) => Number(hasAttestation(b)) - Number(hasAttestation(a)));
}

/** The documents that are asked for here; others go by post. */
export const getPacksEnLigne = (packs: readonly Pack[] = []) => packs.filter(({ flagNoNeedWeb }) => !flagNoNeedWeb);

/** Where a certificate alone is filed; without one, none can be sent from here. */
export const getPackAttestation = (packs: Pack[]) =>
  filterPackWithAttestOrNot(getPacksEnLigne(packs), true, true).at(0);

/** Leaves out the notary's bank details as well, which are asked for elsewhere. */
export const filterPackWithAttestOrNotWithNotaire = (packs: Pack[], choix: boolean, isActivated: boolean) =>
  filterPackWithAttestOrNot(packs, choix, isActivated).filter(({ listePiecesJointes }) =>
    listePiecesJointes.some(({ code }) => code !== NOTAIRE),
  );

export const filterIbanNotairePack = (packs: Pack[]) =>
  packs.filter(
    ({ listePiecesJointes, flagAttestationSimplifiee }) =>
      !flagAttestationSimplifiee && listePiecesJointes.some(({ code }) => code === NOTAIRE),
  );

export const isRibNotaire = ({ codePiece }: PieceFournie) => codePiece === NOTAIRE;

export const isPieceReglee = ({ statut }: PieceFournie) => REGLEES.includes(statut);

/** The document is still due. */
export const filtrePieceRejete = (piece: PieceFournie) => !isPieceReglee(piece) && !piece.flagNoNeedWeb;

/** The document came, and was sent back. */
export const isPieceRenvoyee = ({ statut, motifRejet, commentaireRejet }: PieceFournie) =>
  statut !== 'Attendu' || !!motifRejet || !!commentaireRejet;

/** The codes of the documents that a request still waits for. */
export const getPiecesDues = ({ activites = [] }: { activites?: readonly { piecesJustif?: PieceFournie[] }[] } = {}) =>
  activites
    .flatMap(({ piecesJustif }) => piecesJustif ?? [])
    .filter(filtrePieceRejete)
    .map(({ codePiece }) => codePiece);

/** The saver buys a home, with savings or with a retirement contract. */
export const isAchatLogement = (codeSousMotif = '') =>
  ['HA_RESIDENCE_PRINCIPALE', 'PER_RESIDENCE_PRINCIPALE'].includes(codeSousMotif);

/** The withdrawal may be paid to a notary. */
export const isEligibleNotaire = (codeSousMotif?: string) => codeSousMotif === 'HA_RESIDENCE_PRINCIPALE';

/** The event frees money of this plan. Fewer do so for retirement, and fewest for what an employer has to pay in. */
export function isPlanLibere(
  plan: Pick<Plan, 'codeRegroupement' | 'typeDispositif' | 'naturePoche' | 'flagDeployePacte'>,
  base: BaseJuridique,
) {
  if (getFamille(plan) === 'es') return !!base.motifPEE;
  if (plan.naturePoche === 'CO') return !!base.motifPERColCO;
  return !!(plan.flagDeployePacte ? base.motifPERCol : base.motifPERCO);
}
