import { type Rythme } from '@app/core/versement/versement.model';
import { type ModeReglement, type VersementCree } from '@app/core/versement/versement.service';
import { needed } from '@vek/services';
import { type VersementPerCree } from '@app/core/versement/per.service';

/** What the back end recorded, with what the confirmation shows of it. */
export interface VersementRecu {
  reference: string;
  idEnt: string;
  mode: ModeReglement;
  montant: number;
  rythme: Rythme;
  /** The next debit of a payment that comes back. */
  prochain?: string;
  /** When the last of the money is invested. */
  investiLe?: string;
  /** The request that holds the slip of a cheque. */
  idDS?: string;
  /** A payment into a contract has an operation of its own kind. */
  contrat?: VersementPerCree;
  /** The card's page or form has opened: only the operation tells whether it is paid. */
  isParti?: boolean;
  /** A new account's proof follows the payment. */
  justificatif?: 'attendu' | 'envoye';
}

type Commun = Pick<VersementRecu, 'mode' | 'montant' | 'rythme'>;

/** Without its reference a payment can't be paid by card, nor found: nobody knows what became of it. */
export function toRecu(cree: VersementCree, commun: Commun): VersementRecu {
  const jours = (cree.instructions ?? []).flatMap(({ dateVlExecution }) => dateVlExecution ?? []).sort();
  return {
    ...commun,
    reference: needed(cree.idOpeInd),
    idEnt: cree.idEnt,
    idDS: cree.idDS,
    prochain: cree.dateProchainInvestissement,
    investiLe: commun.rythme.frequence === 'unique' ? jours.at(-1) : undefined,
  };
}

export const toRecuPer = (contrat: VersementPerCree, commun: Commun, avecJustificatif: boolean): VersementRecu => ({
  ...commun,
  reference: needed(contrat.referenceOperation),
  idEnt: contrat.idEntreprise,
  prochain: contrat.dateProchainInvestissement,
  contrat,
  justificatif: avecJustificatif ? 'attendu' : undefined,
});
