import { Injectable } from '@angular/core';
import { Flux } from '../flux';
import { type ReponsesArbitragePer, type SyntheseArbitragePer } from './arbitrage-per.model';

/** The switch inside a retirement contract. It begins on the page where all switches do. */
@Injectable({ providedIn: 'root' })
export class FluxArbitragePer extends Flux<ReponsesArbitragePer, SyntheseArbitragePer> {
  constructor() {
    super('arbitrage-per', ['depart', 'gestion', 'source', 'cibles']);
  }

  commencer(depart: ReponsesArbitragePer['depart']) {
    this.recommencer();
    this.repondre({ depart });
  }
}
