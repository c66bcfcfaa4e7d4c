import { Component, computed, input } from '@angular/core';
import { QuestionsFrequentesComponent } from '@app/shared/messages/questions-frequentes/questions-frequentes.component';
import { TradComponent } from '@app/shared/texte';
import { type PlanRachat } from '../avoirs';

/** Under the name of a pocket: how it is taxed, and the questions that savers ask about it. */
@Component({
  selector: 'app-poche',
  imports: [QuestionsFrequentesComponent, TradComponent],
  template: `
    @if (nature(); as nature) {
      @if (nature !== 'CO') {
        <p class="doux petit"><trad [key]="'rachat#ui.page.rachat.saisie_detail.impot.' + impot()" /></p>
      }
      <app-questions-frequentes class="petit" [type]="'ZARV_REMB_PACTE_VEK_' + nature">
        <span class="sr">&nbsp;: {{ nom() }}</span>
      </app-questions-frequentes>
    }
  `,
})
export class PocheComponent {
  readonly plan = input.required<PlanRachat>();
  readonly impot = input.required<string>();
  /** As its heading says it. */
  readonly nom = input.required<string>();
  /** Only plans under the law of 2019 have pockets. */
  protected readonly nature = computed(() => (this.plan().flagDeployePacte ? this.plan().naturePoche : undefined));
}
