import { Component, DestroyRef, inject } from '@angular/core';
import { CadreFluxComponent } from '@app/shared/flux/cadre-flux.component';
import { QuestionnaireProvider } from '@app/shared/questionnaire/questionnaire.provider';
import { DivepProvider } from './divep.provider';

/** Stands around the steps of an advice. */
@Component({
  selector: 'app-divep',
  imports: [CadreFluxComponent],
  template: `<app-cadre-flux
    ns="divep,profil-epargnant"
    accueil="/divep"
    [flux]="provider.flux"
    [load]="load"
    [isOffert]="isOffert"
  />`,
})
export class DivepComponent {
  protected readonly provider = inject(DivepProvider);
  protected readonly load = () => this.provider.load();
  protected readonly isOffert = () => this.provider.isOuvert();

  constructor() {
    const { flux } = inject(QuestionnaireProvider);
    inject(DestroyRef).onDestroy(() => flux.recommencer());
  }
}
