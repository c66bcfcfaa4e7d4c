import { Component, computed, inject, input } from '@angular/core';
import { getDuree, getEcheance, getFinProgramme, type Programme } from '@app/core/rachat';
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
      @if (bilan.sansFin; as raison) {
        <li><trad [key]="'rachat#ui.page.rachat.bilan.' + raison" /></li>
      } @else {
        @let auPlus = bilan.fin === 'au_plus' ? '_partage' : '';
        <li>
          @let duree = bilan.label | translate: { annee: bilan.duree.annee, mois: bilan.duree.mois };
          <trad [key]="'rachat#ui.page.rachat.bilan.' + (bilan.dernier ? 'fin' : 'duree') + auPlus" />
          <strong>{{
            bilan.dernier ? (bilan.dernier | format: 'date' : 'MMMM yyyy') + ' (' + duree + ')' : duree
          }}</strong>
        </li>
        <li>
          <trad [key]="'rachat#ui.page.rachat.bilan.total' + auPlus" />
          <span class="montant">{{ bilan.total | format: 'amount' }}&nbsp;€</span>
        </li>
        @if (bilan.fin === 'sure') {
          <li>
            <trad key="rachat#ui.page.rachat.bilan.reste" />
            <span class="montant">{{ bilan.reste | format: 'amount' }}&nbsp;€</span>
          </li>
        }
      }
    </ul>
    @if (bilan.plusTot; as plusTot) {
      <p><trad [key]="'ui.component.effet.reguliers.' + plusTot" /></p>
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
    const dernier = cadre && 'echeances' in cadre ? getEcheance(premiere, periodicite, compte.echeances) : undefined;
    const sansFin = compte.apport === 'aucun' ? undefined : (compte.apport ?? 'fin_inconnue');
    const fin = getFinProgramme({ ...compte, isAlimente: !!sansFin });
    return { ...compte, ...fin, sansFin, duree, label: labelTradMoisAnnee(duree), dernier };
  });
}
