import { Injectable } from '@angular/core';
import { Flux, type OrdreSigne } from '../flux';
import { type ReponsesArbitragePer } from './arbitrage-per.model';

/** The switch inside a retirement contract. It begins on the page where all switches do. */
@Injectable({ providedIn: 'root' })
export class FluxArbitragePer extends Flux<ReponsesArbitragePer, OrdreSigne> {
  constructor() {
    super('arbitrage-per', { depart: true, gestion: true, source: true, cibles: true });
  }

  /** Another operation is begun. One of which nobody knows whether it arrived is kept. */
  abandonner() {
    if (!this.isEnDoute()) this.recommencer();
  }
}
