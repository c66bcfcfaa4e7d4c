import { type PieceFournie } from '../juridique/juridique.model';

/** What a service request is about: the key of its activity. */
export enum DemandeServiceEnum {
  ADRESSE_INDIVIDU = 'adresseIndividu',
  ETAT_CIVIL = 'etatCivil',
  IBAN_VIREMENT = 'ibanVirement',
  IBAN_PRELEVEMENT = 'ibanPrelevement',
  FISCAL_INDIVIDU = 'fiscalIndividu',
  DATE_RETRAITE = 'dateRetraite',
  RACHAT = 'rachat',
}

export enum DemandesStatutEnum {
  INIT = 'INIT',
  ATT_CAPS = 'ATT_CAPS',
  A_TRAITER = 'A_TRAITER',
  ATT_PJ = 'ATT_PJ',
  EN_COURS = 'EN_COURS',
}

type Activite = Partial<Record<`${DemandeServiceEnum}`, Record<string, unknown>>> & { piecesJustif?: PieceFournie[] };

/** A file that the back office opens for a change that needs a check or documents. */
export interface Demande {
  id: string;
  type?: string;
  codeProduit?: string;
  statut: `${DemandesStatutEnum}`;
  /** The supporting documents have been sent. */
  flagUpload?: boolean;
  referenceDS?: string;
  activites: Activite[];
}

/** A request with where it stands: 1 waits for documents, 2 is being processed, 3 wants documents again. */
export interface DemandeObj {
  element: Demande;
  state?: 1 | 2 | 3;
}

export function toDemandeObj(element: Demande): DemandeObj {
  const { statut, flagUpload } = element;
  if (statut === 'ATT_PJ') return { element, state: 3 };
  if (statut === 'A_TRAITER' || statut === 'EN_COURS') return { element, state: 2 };
  if (statut === 'INIT' || statut === 'ATT_CAPS') return { element, state: flagUpload ? 2 : 1 };
  return { element };
}

/** The saver's requests by what they are about; the last of a kind counts. */
export function getDemandesParActivite(demandes: Demande[]): Partial<Record<DemandeServiceEnum, DemandeObj>> {
  const kinds = Object.values(DemandeServiceEnum);
  return Object.fromEntries(
    demandes.flatMap((demande) =>
      demande.activites.flatMap((activite) =>
        kinds.filter((kind) => activite[kind]).map((kind) => [kind, toDemandeObj(demande)]),
      ),
    ),
  );
}
