import { Component, computed, inject, viewChild } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { getJourDepart } from '@app/core/operation/lettres';
import { addWorkingDaysToDate, getAujourdhui } from '@app/core/utils/dates';
import { type VersementPropose } from '@app/core/versement/abondement.model';
import { PlansLettreComponent } from '../../plans-lettre.component';
import { QuestionsFrequentesComponent } from '@app/shared/messages/questions-frequentes/questions-frequentes.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { PrimeProvider } from '../prime.provider';
import { getProposables, isExclusif, repartirSelonAbondement } from './plans-prime';

/** Into which plans? */
@Component({
  selector: 'app-prime-dispositifs',
  imports: [FormatPipe, PlansLettreComponent, QuestionsFrequentesComponent, TradComponent],
  templateUrl: './prime-dispositifs.component.html',
})
export class PrimeDispositifsComponent {
  protected readonly provider = inject(PrimeProvider);
  private readonly plans = viewChild.required(PlansLettreComponent);

  /** The one for which it counts: the answer is placed after the deadline, once its price is known. */
  protected readonly annee = addWorkingDaysToDate(
    getJourDepart(this.provider.lettre.operation()!) ?? getAujourdhui(),
    2,
  ).getUTCFullYear();
  protected readonly proposition = { ...this.provider.planParDefaut() };
  protected readonly empechement = computed(() => {
    const { flagExclusiviteCcbPerco } = this.provider.lettre.entreprise()?.habilitationEntreprise ?? {};
    const { lignes } = this.plans().repartition();
    return flagExclusiviteCcbPerco && isExclusif(lignes, this.provider.reponse.destinations())
      ? 'prime#prime.plans.exclusif'
      : '';
  });

  private readonly proposes = rxResource({
    params: () => (this.provider.abondement.isDit() ? this.provider.reponse.aPlacer() : undefined),
    stream: ({ params }) => this.provider.abondement.getVersementsProposes(params),
  });
  protected readonly versements = computed(() =>
    ((this.proposes.hasValue() && this.proposes.value()) || []).filter(({ mtAbondementNet }) => mtAbondementNet),
  );

  private readonly propose = computed(() => {
    const { flagInternetBOVVPasRepartAutoERNonPacte } = this.provider.lettre.entreprise()?.habilitationEntreprise ?? {};
    const offerts = getProposables(this.provider.reponse.destinations(), flagInternetBOVVPasRepartAutoERNonPacte);
    return repartirSelonAbondement(this.provider.reponse.aPlacer(), this.versements(), offerts, this.proposition);
  });
  protected readonly isApplique = computed(() => {
    const { lignes } = this.plans().repartition();
    return this.provider.reponse.destinations().every(({ cle }) => (lignes[cle] ?? 0) === (this.propose()[cle] ?? 0));
  });
  protected appliquer() {
    this.plans().repartition.set({ unite: 'euros', lignes: this.propose() });
  }

  protected memesTaux({ libelleDispositifMetier, dispositifsMemeRatio = [] }: VersementPropose) {
    const autres = dispositifsMemeRatio.map((plan) => plan.libelleDispositifMetier);
    return [...new Set([libelleDispositifMetier, ...autres])].join(', ');
  }
}
