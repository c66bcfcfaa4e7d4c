import { map, type Observable } from 'rxjs';
import { type Flux, type Signe, type Texte, type Trace } from '../flux';

/** Answers what is there and fits: what it answers after the sending, and did not before, is what was sent. */
export interface Chercher {
  (): Observable<readonly Trace[]>;
  /** A state that is reached: the records of before say nothing of it, and are not asked for. */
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

/** A kind of change: `ApresChangement` knows what each makes out of date. */
export type Changement = 'operation' | 'dossier' | 'plans' | 'conseil';

export interface Envoi<Recu> {
  /**
   * Sends papers, and answers their upload bundle, or looks at the order for the last time. Nothing is asked for before
   * that, and all fails with it.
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
  /** The change that is loaded anew afterwards, also after a refusal. */
  change?: Changement;
  /** The line for savers who have left the page, where "your request is recorded" would be wrong. */
  fait?: Texte;
  /** The line where nothing could leave, for what comes after an order: "your request" would deny that one. */
  nonParti?: Texte;
  /** Where it shows, for who has left the page. Empty where that is no matter for the saver. */
  lieu?: string;
}
