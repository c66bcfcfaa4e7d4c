import { inject, Injectable } from '@angular/core';
import { Action, Selector, State, type StateContext } from '@ngxs/store';
import { DerniereReponse } from '../utils/derniere-reponse';
import { type Demande } from './demandes.model';
import { DemandesService } from './demandes.service';

export class DemandesRequest {
  static readonly type = '[Demandes] Demandes Request';
}

interface DemandesStateModel {
  /** Absent until they are known. */
  demandes?: Demande[];
}

/** The saver's open service requests. */
@State<DemandesStateModel>({ name: 'DemandesState', defaults: {} })
@Injectable()
export class DemandesState {
  private readonly demandesService = inject(DemandesService);
  private readonly derniere = new DerniereReponse();

  @Selector() static getDemandes({ demandes }: DemandesStateModel) {
    return demandes;
  }

  @Action(DemandesRequest)
  request(ctx: StateContext<DemandesStateModel>) {
    return this.demandesService.getDemandes().pipe(this.derniere.garder((demandes) => ctx.setState({ demandes })));
  }
}
