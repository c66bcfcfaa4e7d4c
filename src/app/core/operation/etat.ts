import { type Demande, hasPapiers } from '../demandes/demandes.model';
import { type StatutOperation } from './operation.model';

interface LigneEtat {
  /** The colour in which it is told. */
  ton?: 'attention' | 'succes' | 'erreur';
  /** Nothing follows. */
  isFini?: true;
  /** No money moves, none yet, or nobody knows. */
  isSansEffet?: true;
}

/** One row for each state of something that the saver asked for. Its words are the texts `ui.etat.*`, on every screen. */
const ETATS = {
  choix: { ton: 'attention', isSansEffet: true },
  passee: { isSansEffet: true },
  /** A letter that offers nothing. */
  rien: { isFini: true, isSansEffet: true },
  defaut: {},
  papiers: { ton: 'attention' },
  etude: {},
  enregistree: {},
  acceptee: {},
  /** Under way, though the saver has asked for nothing. */
  encours: {},
  terminee: { ton: 'succes', isFini: true },
  annulee: { ton: 'erreur', isFini: true, isSansEffet: true },
  /** Cancelled, and the money that had come is on its way back. */
  remboursement: { isSansEffet: true },
  perimee: { ton: 'attention', isFini: true, isSansEffet: true },
  inconnu: { isFini: true, isSansEffet: true },
} satisfies Record<string, LigneEtat>;
export type Etat = keyof typeof ETATS;

export const getLigneEtat = (etat: Etat): LigneEtat => ETATS[etat];

/** What the back end calls them. Contracts have one more word for what is done. */
const STATUTS: Record<StatutOperation | 'TRT', Etat> = {
  EN_COURS: 'choix',
  FIN_SAISIE: 'enregistree',
  VALIDE: 'acceptee',
  CPTA: 'terminee',
  OK: 'terminee',
  TRT: 'terminee',
  ANNULE: 'annulee',
};

/** Those of some states, as a query names them. */
export const getStatuts = (...etats: Etat[]) =>
  Object.entries(STATUTS)
    .filter(([, etat]) => etats.includes(etat))
    .map(([statut]) => statut)
    .join();

/** Those of what is under way. `start.js` asks with the same. */
export const STATUTS_EN_COURS = getStatuts(
  ...(Object.keys(ETATS) as Etat[]).filter((etat) => !getLigneEtat(etat).isFini),
);

interface AvecStatut {
  statut?: string;
}

/** A letter waits for the saver's answer. */
export const attendReponse = ({ statut }: AvecStatut) => getEtat(statut) === 'choix';

/** An order that had left was taken back: it was cancelled, or the letter waits for another answer. */
export const isRepris = ({ statut }: AvecStatut) => ['annulee', 'choix'].includes(getEtat(statut));

/** Of a payment: its money has come. */
export const isAcceptee = ({ statut }: AvecStatut) => ['acceptee', 'terminee'].includes(getEtat(statut));
export const isComptabilisee = ({ statut }: AvecStatut) => getEtat(statut) === 'terminee';

/** The state of an operation, also of a contract's. `demande` is the request that goes with it. */
export function getEtat(statut: string | undefined, demande?: Demande): Etat {
  const etat = STATUTS[statut as StatutOperation] ?? 'inconnu';
  return (['enregistree', 'acceptee'].includes(etat) && demande && getEtatDemande(demande)) || etat;
}

/** What others have started is no request. */
export const sansDemande = (etat: Etat): Etat => (['enregistree', 'acceptee'].includes(etat) ? 'encours' : etat);

/** The state of a service request; nothing for one that is about no papers, like that of a cheque. */
export function getEtatDemande(demande: Demande): Etat | undefined {
  if (!demande.activites.some(({ piecesJustif }) => piecesJustif?.length)) return undefined;
  return hasPapiers(demande) ? 'etude' : 'papiers';
}
