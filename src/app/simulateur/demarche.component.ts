import { Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CadreFluxComponent } from '@app/shared/flux/cadre-flux.component';
import { DROIT, SimulateurProvider } from './simulateur.provider';

/** Stands around what is agreed to, ordered and paid on the way to the partner. */
@Component({
  selector: 'app-demarche-simulateur',
  imports: [CadreFluxComponent],
  template: `<app-cadre-flux
    ns="simulateur"
    [flux]="simulateur.flux"
    [load]="load"
    [droit]="droit"
    [avecPreuve]="false"
  />`,
})
export class DemarcheComponent {
  protected readonly simulateur = inject(SimulateurProvider);
  protected readonly load = this.simulateur[inject(ActivatedRoute).snapshot.data['carte'] ? 'loadPaiement' : 'load'];
  protected readonly droit = DROIT;
}
