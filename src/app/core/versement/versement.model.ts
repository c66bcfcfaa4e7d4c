import { type Periodicite } from '@vek/common';
import { type ModeReglement } from './versement.service';
import { type CompteBancaire } from '../individu/iban.service';
import { type Repartition } from '../utils/repartition';

/** The purpose of the payment: employee savings, retirement, or the employer's top-up. */
export type TypeVersement = 'abondement' | 'versement-er' | 'versement-es';
export type Frequence = 'unique' | 'programme';

/** How contracts name it. */
export const getCodeVersement = (frequence?: Frequence) =>
  frequence === 'programme' ? ('VVP' as const) : ('VVL' as const);

export interface Rythme {
  idEntreprise: string;
  frequence: Frequence;
  /** Of a payment that comes back. */
  periodicite?: Periodicite;
}

/** The payment into a plan, fees included. */
export interface MontantPlan {
  code: string;
  montant: number;
  frais: number;
  /** Deducted from the income; absent where the plan never lowers taxes. */
  deductible?: boolean;
}

export interface ReglementVersement {
  mode: ModeReglement;
  /** Day of the month on which a contract debits. */
  jour?: number;
}

/** An account entered for this payment, whose mandate the saver has just signed, and the contract that it is for. */
export interface CompteSigne extends CompteBancaire {
  idContrat: string;
}

/** The saver's answers, in their order. */
export interface ReponsesVersement {
  /** The saver has come for payments that are made regularly. */
  isRegulier?: boolean;
  type?: TypeVersement;
  rythme?: Rythme;
  montants?: MontantPlan[];
  /** The funds of each plan that leaves a choice. */
  supports?: Record<string, Repartition>;
  reglement?: ReglementVersement;
  compte?: CompteSigne;
}
