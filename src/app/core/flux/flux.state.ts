import { Injectable } from '@angular/core';
import { Action, Selector, State, type StateContext } from '@ngxs/store';
import { type Operation } from '../operation';
import { SessionEnded } from '../security/auth.actions';

/** What something that was sent leaves behind it. */
export type Trace = Pick<Operation, 'idOpeInd'> &
  Partial<Pick<Operation, 'type' | 'montantBrut' | 'montantNet' | 'reglements'>>;

/** A flow as the tab keeps it. */
export interface EtatFlux {
  /** Random, and the same in a copy of the tab. */
  id: string;
  reponses: object;
  /** Funds whose notice the saver has accepted. */
  avertis?: string[];
  /** The order has left, from here or from a copy of this tab: nobody knows yet what became of it, or it was recorded. */
  sort?: 'parti' | 'ailleurs' | 'accepte';
  /** The references that were there before it left. */
  connues?: readonly string[];
  traces?: readonly Trace[];
  resultat?: unknown;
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
