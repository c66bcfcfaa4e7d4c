import { Component, computed, inject, viewChild } from '@angular/core';
import { PlansLettreComponent } from '../../plans-lettre.component';
import { TradComponent } from '@app/shared/texte';
import { JoursProvider } from '../jours.provider';

/** Into which plans do the days go? */
@Component({
  selector: 'app-dispositifs-jours',
  imports: [PlansLettreComponent, TradComponent],
  template: `<app-plans-lettre titre="transfert-cet#transfert-cet.plans.titre" tag="choix_dispositifs" unite="jours">
    <div apres class="colonne colonne--serree">
      @for (texte of imposes(); track $index) {
        <p [class]="'message message--' + (texte.key.includes('erreur') ? 'erreur' : 'info')" role="status">
          <trad [key]="texte.key" [interpolation]="texte.interpolation" />
        </p>
      }
    </div>
  </app-plans-lettre>`,
})
export class DispositifsJoursComponent {
  private readonly provider = inject(JoursProvider);
  private readonly plans = viewChild.required(PlansLettreComponent);
  protected readonly imposes = computed(() => this.provider.direJoursImposes(this.plans().repartition().lignes));
}
