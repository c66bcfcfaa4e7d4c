import { Component, computed, inject, input } from '@angular/core';
import { type InitVersementPer } from '@app/core/versement/per.service';
import { PerfPasseesComponent } from '@app/shared/fonds/perf-passees.component';
import { RiskBulletComponent } from '@app/shared/fonds/risk-bullet.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { type PlanChoisi } from './prevision';
import { VersementProvider } from './versement.provider';

/** A contract or an insured plan that is paid into, with its answer. */
export type PlanAssure = Pick<PlanChoisi, 'plan' | 'deductible'> & { init: InitVersementPer };

/** How the insurer shares a payment out, with what its funds have done so far. */
@Component({
  selector: 'app-repartition-contrat',
  imports: [FormatPipe, PerfPasseesComponent, RiskBulletComponent, TradComponent],
  template: `<p><trad key="versement#ui.page.versement.supports.repartition_per_intro" /></p>
    @for (plan of plans(); track plan.code) {
      @if (plans().length > 1) {
        <h3>{{ plan.nom }}</h3>
      }
      <ul class="lignes">
        @for (support of plan.supports; track support.idFonds) {
          <li>
            <span>
              {{ support.nomSupport }}
              @if (support.fonds; as fonds) {
                <br /><app-risk-bullet class="doux petit" [srri]="fonds.SRRI" [sansEchelle]="true" />
              }
            </span>
            <span class="montant">{{ support.pourcentageSupport | format: 'taux' }}</span>
            <app-perf-passees
              class="petit"
              [performances]="support.fonds?.performanceDtoList"
              [sansAvertissement]="true"
            />
          </li>
        }
      </ul>
    }
    <p class="doux petit"><trad key="versement#ui.page.versement.supports.amf-art83" /></p>`,
  styles: `
    li > :first-child {
      flex: 1 1 7em;
    }
    app-perf-passees {
      flex: 1 1 100%;
    }
  `,
  host: { style: 'display: block' },
})
export class RepartitionContratComponent {
  private readonly provider = inject(VersementProvider);

  readonly assures = input.required<readonly PlanAssure[]>();
  protected readonly plans = computed(() => {
    // A fund that the saver holds elsewhere tells as much about it.
    const tenus = this.provider.offre.dispositifs().flatMap((plan) => plan.positionsSalarieFondsDto);
    const fonds = [...this.assures().flatMap((plan) => this.provider.getSupports(plan).fonds), ...tenus];
    return this.assures().map(({ plan, init }) => ({
      code: plan.codeDispositifMetier,
      nom: plan.nom,
      supports: (init.listeSupport?.supports ?? []).map((support) => ({
        ...support,
        fonds: fonds.find(({ idFonds }) => idFonds === support.idFonds),
      })),
    }));
  });
}
