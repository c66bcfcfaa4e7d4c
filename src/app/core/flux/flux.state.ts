import { Injectable } from '@angular/core';
import { Action, Selector, State, type StateContext } from '@ngxs/store';
import { SessionEnded } from '../security/auth.actions';

/** The references of a submission, from its answer or found in the back end. */
export interface Trace {
  idOpeInd: string;
  idEnt?: string;
  /** The request that goes with it. */
  idDS?: string;
  referenceDS?: string;
  /** Of an operation of a retirement contract, which is read by them. */
  idContrat?: string;
  numAffilie?: string;
  typeReferenceOperation?: string;
  /** The next day of a regular payment. */
  prochain?: string;
  /** The order that it carries out: see `COMMANDES`. */
  commande?: readonly string[];
}

/** A signed order, with the references that it got since. */
export interface Signe {
  /** One text for each operation that the order can make: see `COMMANDES`. */
  commande?: readonly string[];
  traces?: readonly Trace[];
  /** What it left without, as the end of a text's key: see `<app-envoi>`. */
  inconnus?: readonly string[];
  /** The confirmation still has something to tell, or to change: Back leads there. */
  isOuvert?: boolean;
}

/** A flow as the tab keeps it. */
export interface EtatFlux {
  /** Random, and the same in a copy of the tab. Empty after an order that is over, until the next one begins. */
  id: string;
  reponses: object;
  /** The build in which it began: another one may keep answers in another form. */
  version?: string;
  /** Funds whose notice the saver has accepted. */
  avertis?: string[];
  /**
   * The order has left, from here or from a copy of this tab: nobody knows yet what became of it, or it was recorded. One
   * that is known to be lost can leave again.
   */
  sort?: 'parti' | 'ailleurs' | 'accepte' | 'perdu';
  /** The number of its first page: those before it in the browser's history are of orders that are over. */
  debut?: number;
  /** The saver looks at another page. Who comes back goes on; a link to a step begins another order. */
  isLaisse?: true;
  /** The references that were there before it left. */
  connues?: readonly string[];
  resultat?: Signe;
}

export class FluxChange {
  static readonly type = '[Flux] Change';
  /** Without a state the flow is forgotten. */
  constructor(
    readonly nom: string,
    readonly etat?: EtatFlux,
  ) {}
}

/** All flows by name, kept for the tab. */
@State<Record<string, EtatFlux | undefined>>({ name: 'FluxState', defaults: {} })
@Injectable()
export class FluxState {
  @Selector() static tous(flux: Record<string, EtatFlux | undefined>) {
    return flux;
  }

  @Action(FluxChange)
  change({ patchState }: StateContext<Record<string, EtatFlux | undefined>>, { nom, etat }: FluxChange) {
    patchState({ [nom]: etat });
  }

  @Action(SessionEnded)
  endSession({ setState }: StateContext<Record<string, EtatFlux | undefined>>) {
    setState({});
  }
}
