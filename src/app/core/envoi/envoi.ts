import { map, type Observable } from 'rxjs';
import { type Flux, type Signe, type Texte, type Trace } from '../flux';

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

/** What a change can make out of date: see `ApresChangement`. */
export type Changement = 'operation' | 'dossier' | 'plans' | 'conseil';

export interface Envoi<Recu> {
  /**
   * What comes first: papers, which answer their upload bundle, or a last look at what was signed. Nothing is asked for
   * before it is there, and all fails with it.
   */
  avant?: () => Observable<string | void>;
  /** Fails, with `needed`, when the answer does not hold what it must. */
  envoyer: (idLotUpload?: string) => Observable<Recu>;
  chercher?: Chercher;
  /** The statuses with which this call refuses, beside 412 and 422. */
  refus?: readonly number[];
  /** Remembers for the tab that it has left: it never leaves again, whatever Back, a reload or a copy of the tab do. */
  flux?: Flux;
  /** The signed order: the flow keeps it, and an operation must fit it to be taken for its trace. */
  signe?: Signe & Record<string, unknown>;
  /** The call carries a proof, which serves once: a refusal is then never that of a repeated call. */
  isProuve?: boolean;
  /** What it makes out of date, also when it was refused. */
  change?: Changement;
  /** The line for savers who have left the page, where "your request is recorded" would be wrong. */
  fait?: Texte;
  /** Where it shows, for who has left the page. Empty where that is no matter for the saver. */
  lieu?: string;
}
