import { map, type Observable } from 'rxjs';
import { type Trace } from '../flux';

/** Answers what is there and fits: what it answers after the sending, and did not before, is what was sent. */
export interface Chercher {
  (): Observable<readonly Trace[]>;
  /** What was there before says nothing: it is not asked for. */
  isEtat?: true;
}

/**
 * For what leaves a state behind and nothing new, as a cancellation: whether it holds now, whoever brought it about.
 * `chercher: siFait(() => this.isAnnule(id))`
 */
export const siFait = (isFait: () => Observable<boolean>): Chercher =>
  Object.assign(() => isFait().pipe(map((fait) => (fait ? [{ idOpeInd: crypto.randomUUID() }] : []))), {
    isEtat: true as const,
  });
