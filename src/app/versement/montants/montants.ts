import { type InitVersementPer, type TypeVersementPer } from '@app/core/versement/per.service';
import { type Periodicite } from '@vek/common';
import { type DispositifMetier } from '@app/core/dispositifs';
import { getSomme } from '@app/core/utils/money';
import { getCodeVersement, type Rythme } from '@app/core/versement/versement.model';

/** The fields of a plan. */
export interface SaisiePlan {
  plan: DispositifMetier;
  montant: number;
  deductible?: boolean;
  /** The possible answers to "deducted from the income?". */
  choix: readonly boolean[];
  /** The least that it takes, in euros. */
  minimum: number;
}

export const getSaisies = (saisies: readonly SaisiePlan[]) => saisies.filter(({ montant }) => montant > 0);
export const getTotalSaisi = (saisies: readonly SaisiePlan[]) => getSomme(saisies.map(({ montant }) => montant));

/** The reason why the amounts can't go on. A ceiling of 0 is none; a retirement contract is paid into alone. */
export function getDefautMontants(
  saisies: readonly SaisiePlan[],
  plafond: number,
): '' | 'vide' | 'seul' | 'plafond' | 'minimum' | 'deductible' {
  const remplies = getSaisies(saisies);
  if (!remplies.length) return 'vide';
  if (remplies.length > 1 && remplies.some(({ plan }) => plan.isContrat)) return 'seul';
  if (plafond && getTotalSaisi(remplies) > plafond) return 'plafond';
  if (remplies.some(isSousMinimum)) return 'minimum';
  return remplies.some(({ choix, deductible }) => choix.length > 1 && deductible === undefined) ? 'deductible' : '';
}

export const isSousMinimum = ({ minimum, montant }: Pick<SaisiePlan, 'minimum' | 'montant'>) =>
  montant > 0 && montant < minimum;

/** Why a retirement contract refuses a payment: its reason, the rhythms that it takes, or the bounds that the amount leaves. */
export type RefusContrat =
  { motif: string } | { rythmes: readonly Periodicite[] } | { montantMin: number; montantMax: number };

/** The rules of the contract for this payment: once, or each time. */
export function getTypeVersement(init: InitVersementPer, { frequence }: Rythme): TypeVersementPer | undefined {
  const code = getCodeVersement(frequence);
  return init.listeTypeVersement?.typeVersements?.find(({ codeTypeVersement }) => codeTypeVersement === code);
}

export function getRefusContrat(init: InitVersementPer, rythme: Rythme, montant: number): RefusContrat | undefined {
  const type = getTypeVersement(init, rythme);
  if (!type || type.autorisationTypeVersement === 'N') return { motif: type?.codeMotifRejet ?? '' };
  const { montantVersementMin: min, montantVersementMax: max } = type;
  const periodes = rythme.periodicite ? (type.listePeriodicite?.periodicites ?? []) : [];
  const periode = periodes.find(({ libellePeriodicite }) => libellePeriodicite === rythme.periodicite);
  if (periodes.length && !periode) return { rythmes: periodes.map(({ libellePeriodicite }) => libellePeriodicite) };
  if (montant < min || (rythme.frequence === 'unique' && montant > max)) return { montantMin: min, montantMax: max };
  const horsPeriode = periode && (montant < periode.montantMin || montant > periode.montantMax);
  return horsPeriode ? { montantMin: periode.montantMin, montantMax: periode.montantMax } : undefined;
}
