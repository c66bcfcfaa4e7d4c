import { Injectable } from '@angular/core';
import { type EffetOrdre, Flux } from '../flux';
import { type ReponsesArbitragePer, type SyntheseArbitragePer } from './arbitrage-per.model';

/** The recorded order, with the effect that the saver had agreed to. */
type Enregistre = SyntheseArbitragePer & { effet: EffetOrdre };

/** The switch inside a retirement contract. It begins on the page where all switches do. */
@Injectable({ providedIn: 'root' })
export class FluxArbitragePer extends Flux<ReponsesArbitragePer, Enregistre> {
  constructor() {
    super('arbitrage-per', ['depart', 'gestion', 'source', 'cibles']);
  }

  commencer(depart: ReponsesArbitragePer['depart']) {
    this.recommencer();
    this.repondre({ depart });
  }
}
