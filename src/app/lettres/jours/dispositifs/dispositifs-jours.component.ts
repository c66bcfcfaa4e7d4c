import { Component, computed, inject, viewChild } from '@angular/core';
import { PlansBulletinComponent } from '../../plans-bulletin.component';
import { TradComponent } from '@app/shared/texte';
import { JoursProvider } from '../jours.provider';

/** Into which plans do the days go? */
@Component({
  selector: 'app-dispositifs-jours',
  imports: [PlansBulletinComponent, TradComponent],
  template: `<app-plans-bulletin titre="transfert-cet#transfert-cet.plans.titre" tag="choix_dispositifs" unite="jours">
    <div apres class="colonne colonne--serree">
      @for (texte of imposes(); track $index) {
        <p [class]="'message message--' + (texte.key.includes('erreur') ? 'erreur' : 'info')" aria-live="polite">
          <trad [key]="texte.key" [interpolation]="texte.interpolation" />
        </p>
      }
    </div>
  </app-plans-bulletin>`,
})
export class DispositifsJoursComponent {
  private readonly provider = inject(JoursProvider);
  private readonly plans = viewChild.required(PlansBulletinComponent);
  protected readonly imposes = computed(() => this.provider.direJoursImposes(this.plans().repartition().lignes));
}
