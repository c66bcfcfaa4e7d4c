import { type AbstractControl, type ValidationErrors } from '@angular/forms';
import { getAujourdhui } from '@app/core/utils/dates';

type DateControl = Pick<AbstractControl<Date | string | null>, 'value'>;

/** An identity document is accepted up to five years after its validity date. */
export function dateValiditePiece({ value }: DateControl): ValidationErrors | null {
  const limit = getAujourdhui();
  limit.setUTCFullYear(limit.getUTCFullYear() - 5);
  return !value || new Date(value) < limit ? { dateValidite: true } : null;
}

const isInFuture = (value: Date | string | null) => !!value && new Date(value) > getAujourdhui();

export const ValidateDateNaissance = ({ value }: DateControl): ValidationErrors | null =>
  isInFuture(value) ? { dateNaissanceInFutur: true } : null;

export const ValidateDateRetraite = ({ value }: DateControl): ValidationErrors | null =>
  isInFuture(value) ? { retraiteDateValid: true } : null;
