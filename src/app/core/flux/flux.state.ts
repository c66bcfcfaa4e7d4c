import { Injectable } from '@angular/core';
import { Action, Selector, State, type StateContext } from '@ngxs/store';
import { type FinSession, SessionEnded } from '../security/auth.actions';
import { getMarque } from '../security/marque';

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
  /** Its open page, or the one at which it was left. */
  page?: string;
  /**
   * Of the order at whose page the last session has ended: the mark of its saver, and its id where it had not left. Its page,
   * where it was left for a look at another one.
   */
  avant?: { marque: string; nonParti?: string; page?: string };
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
  /** What ends later than its session is kept for nobody. */
  private isFinie = false;

  @Selector() static tous(flux: Record<string, EtatFlux | undefined>) {
    return flux;
  }
  /** Where orders wait that were left for a look at another page. */
  @Selector() static pagesLaissees(flux: Record<string, EtatFlux | undefined>): string[] {
    return Object.values(flux).flatMap((etat) => (etat?.id && etat.isLaisse && etat.page) || []);
  }

  /** An order that was left in the last session. */
  @Selector() static laisseAvant(flux: Record<string, EtatFlux | undefined>) {
    return Object.values(flux).find((etat) => etat?.avant?.page)?.avant;
  }

  @Action(FluxChange)
  change({ patchState }: StateContext<Record<string, EtatFlux | undefined>>, { nom, etat }: FluxChange) {
    if (!this.isFinie) patchState({ [nom]: etat });
  }

  /** The same saver's next login learns whether the order had left that was open, or just left: all else is forgotten. */
  @Action(SessionEnded)
  endSession({ getState, setState }: StateContext<Record<string, EtatFlux | undefined>>, { fin }: SessionEnded) {
    const commences = Object.entries(getState()).filter(([, flux]) => fin && flux?.id && flux.page);
    const ouvert =
      commences.find(([, flux]) => flux!.page === fin!.page) ?? commences.find(([, flux]) => flux!.isLaisse);
    setState(ouvert ? { [ouvert[0]]: getReste(ouvert[1]!, fin!) } : {});
    this.isFinie = true;
  }
}

function getReste({ id, sort, page }: EtatFlux, fin: FinSession): EtatFlux {
  const isParti = !!sort && sort !== 'perdu';
  // Copies of the tab know by its id that a refused order has left.
  const nonParti = fin.isRefuse ? crypto.randomUUID() : isParti ? undefined : id;
  const avant = { marque: getMarque(fin.login), nonParti, ...(page !== fin.page && { page }) };
  return { id: '', reponses: {}, avant };
}
