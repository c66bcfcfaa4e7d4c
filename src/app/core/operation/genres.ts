import { type CasDeGestion, type Operation, type OperationPer, type TypeOperation } from './operation.model';

/** The savings, the saver, the employer, or another account keeper. */
type Partie = 'epargne' | 'epargnant' | 'entreprise' | 'ailleurs';

/** An order that the saver gives, and could give twice. */
export type GenreOrdre = 'versement' | 'retrait' | 'arbitrage';

/** What sets one kind of operation apart, on every screen. Its name is a text of `suivi.genre`. */
export interface Genre {
  /** Who pays, and who receives. */
  de: Partie;
  vers: Partie;
  /**
   * The amount by which the saver knows it: what reaches the saver, the employer's top-up alone, or all that moves, of which
   * the record tells apart the share that once came from the employer.
   */
  montant: 'brut' | 'net' | 'recu' | 'abondement' | 'total';
  /** What the details say above that amount. */
  titre?: 'verse' | 'recu' | 'mtbrut_arb';
  /** The stages that are told of it. */
  etapes?: GenreOrdre | 'lettre';
  ordre?: GenreOrdre;
  /** Somebody has asked for it: the details tell on which day. */
  isDemande?: true;
  /** The letter of the employer that it answers. */
  lettre?: 'prime' | 'jours' | 'echeance';
  /** Money that comes in or goes out is sent by another account keeper, or to one. */
  isTransfert?: true;
  /** An event of a fund sells only the parts that it names; some are only counted anew, which moves no money. */
  parts?: 'nommees' | 'recomptees';
  /** It moves nothing where savings follow it already. */
  isConseil?: true;
}

const MOUVEMENT: Genre = { de: 'epargne', vers: 'epargne', montant: 'brut' };
const RETRAIT: Genre = {
  de: 'epargne',
  vers: 'epargnant',
  montant: 'recu',
  titre: 'recu',
  ordre: 'retrait',
  isDemande: true,
};

const ECHEANCE = { etapes: 'lettre', lettre: 'echeance', isDemande: true } as const;

/** One row for each type of operation. */
const TYPES: Record<TypeOperation, Genre> = {
  SOUS: {
    de: 'epargnant',
    vers: 'epargne',
    montant: 'brut',
    titre: 'verse',
    etapes: 'versement',
    ordre: 'versement',
    isDemande: true,
  },
  RACH_AE: RETRAIT,
  RACH_HE: RETRAIT,
  ARB: {
    ...MOUVEMENT,
    montant: 'total',
    titre: 'mtbrut_arb',
    etapes: 'arbitrage',
    ordre: 'arbitrage',
    isDemande: true,
  },
  OST: { ...MOUVEMENT, montant: 'net', parts: 'nommees' },
  ECHLEG: { ...MOUVEMENT, ...ECHEANCE },
  TRSF: { ...MOUVEMENT, etapes: 'arbitrage', isTransfert: true },
  autre: MOUVEMENT,
};

const SUIVI: Partial<Genre> = { etapes: 'retrait' };
const PRIME: Partial<Genre> = {
  de: 'entreprise',
  montant: 'net',
  etapes: 'lettre',
  ordre: undefined,
  lettre: 'prime',
};

/** One row for each case that a type has: where it differs from the others. */
const CAS: Record<CasDeGestion, Partial<Genre>> = {
  VVIND: {},
  INT: PRIME,
  RSP: PRIME,
  VVENT: { ...PRIME, lettre: 'jours' },
  ABD: { de: 'entreprise', montant: 'abondement', etapes: undefined, ordre: undefined, isDemande: undefined },
  PARTIEL: SUIVI,
  TOTAL: SUIVI,
  TOTAL_INDISPO: SUIVI,
  CREANCES: SUIVI,
  TR_ECHUE: SUIVI,
  DIVEP: { isConseil: true },
  ECHLEG: ECHEANCE,
  GAG_CASH: { de: 'ailleurs', montant: 'net', etapes: undefined },
  GAG_TITR: { etapes: undefined },
  PER_CASH: { vers: 'ailleurs', etapes: undefined },
  SECURIS: {},
  REAJUS: { parts: 'recomptees' },
};

/** The back end may know types and cases that the application does not. */
export const getGenre = ({ type, casDeGestion }: Pick<Operation, 'type' | 'casDeGestion'>): Genre => ({
  ...(TYPES[type] ?? TYPES.autre),
  ...(casDeGestion && CAS[casDeGestion]),
});

/** It sells what plans hold, to pay it out or to place it elsewhere. */
export function isVente(operation: Pick<Operation, 'type' | 'casDeGestion'>): boolean {
  const { de, ordre, isTransfert } = getGenre(operation);
  return de === 'epargne' && !!(ordre || isTransfert);
}

/** Advice that savings follow already: it moves nothing. */
export const isDejaSuivi = (operation: Operation) =>
  !!getGenre(operation).isConseil && operation.montantBrut === 0 && !operation.instructions?.length;

/** The type, as the texts name it. */
export const getNomType = (type: string) => (type in TYPES ? type : 'autre');

/** What the saver asks for inside a retirement contract. All else comes from the employer, or from elsewhere. */
const ORDRES_PER: Record<string, GenreOrdre | undefined> = {
  VVL: 'versement',
  VVP: 'versement',
  ARB: 'arbitrage',
  GES: 'arbitrage',
  PAR: 'arbitrage',
};
export const getOrdrePer = (code = '') => ORDRES_PER[code];
/** A payment that nobody asked for, since it comes from the employer. */
export const isRecuPer = ({ versement }: Pick<OperationPer, 'versement'>) =>
  !!versement && !getOrdrePer(versement.codeTypeVersement);

/** The types of an order, as a query names them. */
export const getTypes = (ordre: GenreOrdre) =>
  Object.entries(TYPES)
    .filter(([, genre]) => genre.ordre === ordre)
    .map(([type]) => type)
    .join();
