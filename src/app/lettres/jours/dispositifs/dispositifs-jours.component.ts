import { Component } from '@angular/core';
import { PlansLettreComponent } from '../../plans-lettre.component';
import { JoursImposesComponent } from '../jours-imposes.component';

/** Into which plans do the days go? */
@Component({
  selector: 'app-dispositifs-jours',
  imports: [JoursImposesComponent, PlansLettreComponent],
  template: `<app-plans-lettre
    #plans
    titre="amed#ui.page.amed.saisie.vous_souhaitez"
    tag="choix_dispositifs"
    unite="jours"
  >
    <app-jours-imposes apres [plans]="plans.repartition().lignes" />
  </app-plans-lettre>`,
})
export class DispositifsJoursComponent {}
