import { HttpErrorResponse } from '@angular/common/http';

/**
 * The meaning of a failure for what was sent: the code or password was wrong, it was refused, this proof has served
 * before, or nobody knows. Only the first two are known to have recorded nothing.
 */
export type Echec = 'preuve' | 'refus' | 'servi' | 'inconnu';

const ECHECS: Record<number, Echec | undefined> = {
  401: 'preuve',
  403: 'preuve',
  409: 'servi',
  412: 'refus',
  422: 'refus',
};

/** `refus`: the statuses with which this call refuses, where it has others. */
export function getEchec(failure: unknown, refus: readonly number[] = []): Echec {
  if (!(failure instanceof HttpErrorResponse)) return 'inconnu';
  return refus.includes(failure.status) ? 'refus' : (ECHECS[failure.status] ?? 'inconnu');
}

/** The reason that the back end gives, written for the saver. */
export const getRaison = ({ error }: HttpErrorResponse): string =>
  typeof error?.message === 'string' ? error.message : '';
