import { Component, computed, inject, input } from '@angular/core';
import { getDuree, getEcheance, type Programme } from '@app/core/rachat';
import { labelTradMoisAnnee } from '@app/core/utils/dates';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { RachatProvider } from '../rachat.provider';
import { type PlansTires } from '../sources';

/** The total of regular withdrawals: how long they last, what they make in all, what they leave. */
@Component({
  selector: 'app-bilan-programme',
  imports: [FormatPipe, TradComponent, TranslatePipe],
  template: `@if (bilan(); as bilan) {
    <ul class="lignes">
      @if (tires(); as tires) {
        <li>
          <trad key="rachat#ui.page.rachat.bilan.epargne" />
          <strong>
            {{ tires.noms.join(', ') }}
            @if (tires.partie; as partie) {
              <br /><span class="doux petit"><trad [key]="partie" /></span>
            }
          </strong>
        </li>
        @if (tires.impots; as impots) {
          <li>
            <trad key="ui.component.effet.impots" />
            <strong><trad [key]="impots" /></strong>
          </li>
        }
      }
      @if (bilan.apport !== 'aucun') {
        <li><trad [key]="'rachat#ui.page.rachat.bilan.' + (bilan.apport ?? 'fin_inconnue')" /></li>
      } @else {
        <li>
          @let duree = bilan.label | translate: { annee: bilan.duree.annee, mois: bilan.duree.mois };
          <trad
            [key]="'rachat#ui.page.rachat.bilan.' + (bilan.fin ? 'fin' : 'duree') + (bilan.isAuPlus ? '_partage' : '')"
          />
          <strong>{{ bilan.fin ? (bilan.fin | format: 'date' : 'MMMM yyyy') + ' (' + duree + ')' : duree }}</strong>
        </li>
        <li>
          <trad [key]="'rachat#ui.page.rachat.bilan.total' + (bilan.isAuPlus ? '_partage' : '')" />
          <span class="montant">{{ bilan.total | format: 'amount' }}&nbsp;€</span>
        </li>
        @if (!bilan.isAuPlus) {
          <li>
            <trad key="rachat#ui.page.rachat.bilan.reste" />
            <span class="montant">{{ bilan.reste | format: 'amount' }}&nbsp;€</span>
          </li>
        }
      }
    </ul>
    @if (bilan.isSelonCourrier) {
      <p><trad key="ui.component.effet.reguliers.plus_tot_selon_versement" /></p>
    } @else if (bilan.isPartage) {
      <p><trad key="ui.component.effet.reguliers.partage" /></p>
    }
    @if (tires() && bilan.isEpuisement) {
      <p><trad key="rachat#ui.page.rachat.montant-periode.epuisement" /></p>
    }
  }`,
})
export class BilanProgrammeComponent {
  protected readonly programme = inject(RachatProvider).programme;

  readonly compte = input.required<Programme | undefined>();
  /** What it draws on, and how that is taxed: no more to be asked for once it is set up. */
  readonly tires = input<PlansTires>();

  protected readonly bilan = computed(() => {
    const [frequence, compte] = [this.programme.frequence(), this.compte()];
    // More than is held by now.
    if (!frequence || !compte || compte.reste < 0) return undefined;
    const { premiere, periodicite } = frequence;
    const duree = getDuree(compte.echeances, periodicite);
    const cadre = this.programme.cadre();
    // The saver has chosen its last month.
    const fin = cadre && 'echeances' in cadre ? getEcheance(premiere, periodicite, compte.echeances) : undefined;
    const isAuPlus = compte.isPartage !== false || compte.isSelonCourrier;
    return { ...compte, isAuPlus, duree, label: labelTradMoisAnnee(duree), fin };
  });
}
