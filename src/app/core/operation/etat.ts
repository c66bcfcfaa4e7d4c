import { type Demande, toDemandeObj } from '../demandes/demandes.model';

/** Where something that the saver asked for stands. Its words are the texts `ui.etat.*`, on every screen. */
export type Etat =
  | 'choix'
  | 'passee'
  | 'defaut'
  | 'papiers'
  | 'etude'
  | 'enregistree'
  | 'acceptee'
  | 'terminee'
  | 'annulee'
  | 'perimee'
  | 'inconnu';

const ETATS = new Map<string | undefined, Etat>([
  ['EN_COURS', 'choix'],
  ['FIN_SAISIE', 'enregistree'],
  ['VALIDE', 'acceptee'],
  ['CPTA', 'terminee'],
  ['OK', 'terminee'],
  ['TRT', 'terminee'],
  ['ANNULE', 'annulee'],
]);

/** The state of an operation, also of a contract's. `demande` is the request that goes with it. */
export function getEtat(statut: string | undefined, demande?: Demande): Etat {
  const etat = ETATS.get(statut) ?? 'inconnu';
  return (['enregistree', 'acceptee'].includes(etat) && demande && getEtatDemande(demande)) || etat;
}

/** The state of a service request; nothing for one that is about no papers, like that of a cheque. */
export function getEtatDemande(demande: Demande): Etat | undefined {
  if (!demande.activites.some(({ piecesJustif }) => piecesJustif?.length)) return undefined;
  return toDemandeObj(demande).state === 2 ? 'etude' : 'papiers';
}
