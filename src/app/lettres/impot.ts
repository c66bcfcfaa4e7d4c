import { type Operation } from '@app/core/operation/operation.model';
import { getArrondis } from '@app/core/utils/money';

const TAUX_IMPOT = 0.11;
const TAUX_CSG = 0.029;

/** The income tax on what is paid out of a bonus, or on the value of days, for the lowest rate that is paid. */
export const getImpotEstime = (
  impose: number,
  { montantBrut, montantNet }: Pick<Operation, 'montantBrut' | 'montantNet'> = {},
) =>
  getArrondis(
    TAUX_IMPOT * (impose + (montantNet ? (TAUX_CSG * impose * (montantBrut ?? montantNet)) / montantNet : 0)),
    2,
  );
