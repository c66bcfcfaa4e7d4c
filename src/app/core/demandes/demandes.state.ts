import { inject, Injectable } from '@angular/core';
import { Action, Selector, State, type StateContext } from '@ngxs/store';
import { tap } from 'rxjs';
import { type Demande } from './demandes.model';
import { DemandesService } from './demandes.service';

export class DemandesRequest {
  static readonly type = '[Demandes] Demandes Request';
}

interface DemandesStateModel {
  demandes: Demande[];
  loaded: boolean;
}

const INITIAL_STATE: DemandesStateModel = { demandes: [], loaded: false };

/** The saver's open service requests. */
@State<DemandesStateModel>({ name: 'DemandesState', defaults: INITIAL_STATE })
@Injectable()
export class DemandesState {
  private readonly demandesService = inject(DemandesService);

  @Selector() static getDemandes({ demandes }: DemandesStateModel) {
    return demandes;
  }
  @Selector() static demandesLoaded({ loaded }: DemandesStateModel) {
    return loaded;
  }

  @Action(DemandesRequest, { cancelUncompleted: true })
  request(ctx: StateContext<DemandesStateModel>) {
    return this.demandesService.getDemandes().pipe(tap((demandes) => ctx.setState({ demandes, loaded: true })));
  }
}
