import { type EffetOrdre, type Texte } from '@app/core/flux';
import { type Rythme } from '@app/core/versement/versement.model';
import { type ModeReglement, type VersementCree } from '@app/core/versement/versement.service';
import { needed } from '@vek/calls';
import { type VersementPerCree } from '@app/core/versement/per.service';

/** What the back end recorded, with what the confirmation shows of it. */
export interface VersementRecu {
  reference: string;
  idEnt: string;
  mode: ModeReglement;
  montant: number;
  rythme: Rythme;
  /** What the saver has signed. */
  effet: EffetOrdre;
  /** The employer may add something: it could not be worked out. */
  isAjoutInconnu?: boolean;
  /** The next debit of a payment that comes back. */
  prochain?: string;
  /** The request that holds the slip of a cheque. */
  idDS?: string;
  /** A payment into a contract has an operation of its own kind. */
  contrat?: VersementPerCree;
  /** The card's page or form has opened: only the operation tells whether it is paid. */
  isParti?: boolean;
  /** A new account's proof follows the payment. */
  justificatif?: 'attendu' | 'envoye';
}

export type Commun = Pick<VersementRecu, 'mode' | 'montant' | 'rythme' | 'effet' | 'isAjoutInconnu'>;

/** Without its reference a payment can't be paid by card, nor found: nobody knows what became of it. */
export const toRecu = (cree: VersementCree, commun: Commun): VersementRecu => ({
  ...commun,
  reference: needed(cree.idOpeInd),
  idEnt: cree.idEnt,
  idDS: cree.idDS,
  prochain: cree.dateProchainInvestissement,
});

export const toRecuPer = (contrat: VersementPerCree, commun: Commun, avecJustificatif: boolean): VersementRecu => ({
  ...commun,
  reference: needed(contrat.referenceOperation),
  idEnt: contrat.idEntreprise,
  prochain: contrat.dateProchainInvestissement,
  contrat,
  justificatif: avecJustificatif ? 'attendu' : undefined,
});

/** What happens to the money, in one sentence. */
export function getPhrase({ mode, rythme, effet }: VersementRecu, format: (montant: number) => string): Texte {
  const ajout = effet.ajout?.net ?? effet.ajout?.montant;
  return {
    key: `versement#ui.page.versement.synthese.phrase.${rythme.periodicite ?? mode}${ajout ? '_ajout' : ''}`,
    interpolation: { montant: format(effet.depart!.montant), ajout: format(ajout ?? 0) },
  };
}
