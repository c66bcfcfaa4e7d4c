import { Component, inject } from '@angular/core';
import { PlansLettreComponent } from '../../plans-lettre.component';
import { JoursImposesComponent } from '../jours-imposes.component';
import { JoursProvider } from '../jours.provider';

/** Into which plans do the days go? */
@Component({
  selector: 'app-dispositifs-jours',
  imports: [JoursImposesComponent, PlansLettreComponent],
  template: `<app-plans-lettre
    #plans
    titre="amed#ui.page.amed.saisie.vous_souhaitez"
    tag="choix_dispositifs"
    unite="jours"
    [proposition]="proposition"
  >
    <app-jours-imposes apres [plans]="plans.repartition().lignes" />
  </app-plans-lettre>`,
})
export class DispositifsJoursComponent {
  private readonly reponse = inject(JoursProvider).reponse;
  /** In half days, or in quarters where there are some. */
  protected readonly proposition = this.reponse.getPlansAvant(this.reponse.aPlacer() % 0.5 ? 0.25 : 0.5);
}
