import { type Activite, type Demande, DemandeServiceEnum } from '@app/core/demandes';
import { attendPapiers } from '@app/core/demandes/demandes.model';
import {
  type BaseJuridique,
  filterIbanNotairePack,
  filterPackWithAttestOrNot,
  filtrePieceRejete,
  isPieceReglee,
  type Pack,
  type PieceFournie,
} from '@app/core/juridique';
import { groupBy } from '@app/core/utils/lists';
import { SANS_SOUS_TYPE } from '../rente/reponses';

/** Savings brought from elsewhere, for whatever reason. */
export const TRANSFERT = 'transfert';

/** An activity of a request, with the documents that prove it. */
export interface PapiersActivite {
  activite: Activite;
  /** A `DemandeServiceEnum`, or the request's own type. */
  genre: string;
  base?: BaseJuridique;
  packs: Pack[];
  /** Documents that were refused, or never came. */
  dues: PieceFournie[];
  /** The documents of this activity have come, while others of the same request have not. */
  isReglee: boolean;
}

export interface Bases {
  referentiels: BaseJuridique[];
  casDeblocages: BaseJuridique[];
  /** A new name is proved by two documents. */
  isNomDeuxPieces: boolean;
}

const getCode = (genre: string, isNomDeuxPieces: boolean): string | undefined =>
  ({
    adresseIndividu: 'MAD_GED_MAJREF_ADR',
    etatCivil: isNomDeuxPieces ? 'MEC_GED_MAJREF_EC_2' : 'MEC_GED_MAJREF_EC',
    fiscalIndividu: 'MFI-PCO-FISC-OFAC',
    ibanVirement: 'MIV_GED_MAJREF_IBAN',
    ibanPrelevement: 'MIV_GED_MAJREF_IBAN',
    dateRetraite: 'RET_GED_MAJ_DATE_RETRAITE',
    GED_PER_RENTE: SANS_SOUS_TYPE,
  })[genre];

/** The activities that take papers. */
export function getPapiers({ activites, type = '', statut }: Demande, bases: Bases): PapiersActivite[] {
  const isRefuse = attendPapiers({ statut });
  return activites.flatMap((activite) => {
    const { piecesJustif: pieces } = activite;
    if (!pieces) return [];
    const genre =
      Object.values(DemandeServiceEnum).find((kind) => activite[kind]) ?? (/^GED_TR/.test(type) ? TRANSFERT : type);
    const base = getBase(activite, genre, bases);
    const dues = isRefuse ? pieces.filter(filtrePieceRejete) : [];
    const isDue = ({ id: idPack, listePiecesJointes }: Pack) =>
      isRefuse
        ? listePiecesJointes.some(({ id }) => dues.some(({ pieceId }) => isSame(pieceId, id)))
        : !pieces.some((piece) => !filtrePieceRejete(piece) && isSame(piece.packId, idPack));
    // Documents of a notary are asked for only where one is paid.
    const notaire = filterIbanNotairePack(base?.listePacks ?? []);
    const isNotaire = pieces.some(({ pieceId }) =>
      notaire.some(({ listePiecesJointes }) => listePiecesJointes.some(({ id }) => isSame(pieceId, id))),
    );
    const packs = (base?.listePacks ?? [])
      .filter((pack) => isNotaire || !notaire.includes(pack))
      // The first one of a retirement date is never asked for.
      .slice(genre === 'dateRetraite' ? 1 : 0)
      .filter((pack) => !pack.flagNoNeedWeb && isDue(pack));
    const isReglee = pieces.length > 0 && pieces.every(isPieceReglee);
    return { activite, genre, base, packs, dues, isReglee };
  });
}

function getBase(activite: Activite, genre: string, bases: Bases): BaseJuridique | undefined {
  const { rachat, codeSousMotif = getCode(genre, bases.isNomDeuxPieces) } = activite;
  if (!rachat) return bases.referentiels.find((base) => base.codeSousMotif === codeSousMotif);
  return (
    bases.casDeblocages.find(({ idSousMotif }) => isSame(idSousMotif, rachat.idSsMotif)) ?? {
      // A retirement contract has cases of its own: the request says itself what it takes.
      idSousMotif: rachat.idSsMotif,
      codeSousMotif: rachat.codeSsMotif,
      nomSousMotif: '',
      listePacks: Object.entries(groupBy(activite.piecesJustif ?? [], 'packId')).map(([id, pieces]) => ({
        id,
        listePiecesJointes: pieces.map(({ pieceId, codePiece }) => ({ id: pieceId, code: codePiece })),
      })),
    }
  );
}

/** An id comes as text or as a number. */
const isSame = (a: unknown, b: unknown) => String(a) === String(b);

/** The packs that the saver is offered to send: refused documents, one certificate, or each document. */
export function getPacksOfferts(
  { packs }: PapiersActivite,
  statut: Demande['statut'],
  { isAttestation, isActivation }: { isAttestation: boolean; isActivation: boolean },
): Pack[] {
  if (attendPapiers({ statut })) return packs;
  const certificats = filterPackWithAttestOrNot(packs, isAttestation, true);
  if (!isAttestation) return certificats;
  // No certificate stands for a notary's bank details.
  return [...(isActivation ? certificats : certificats.slice(0, 1)), ...filterIbanNotairePack(packs)];
}
