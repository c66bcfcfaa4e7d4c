import { Component, computed, inject, linkedSignal, viewChild } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { getJourDepart } from '@app/core/operation/lettres';
import { addWorkingDaysToDate, getAujourdhui } from '@app/core/utils/dates';
import { getResteARepartir } from '@app/core/utils/repartition';
import { type VersementPropose } from '@app/core/versement/abondement.model';
import { PlansLettreComponent } from '../../plans-lettre.component';
import { PAUSE } from '@app/shared/fonds/ajout-entreprise.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { QuestionsFrequentesComponent } from '@app/shared/messages/questions-frequentes/questions-frequentes.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { switchMap, timer } from 'rxjs';
import { getAjoutPropose } from '../abondement-prime';
import { PrimeProvider } from '../prime.provider';
import { getProposables, repartirSelonAbondement } from './plans-prime';

/** Into which plans? */
@Component({
  selector: 'app-prime-dispositifs',
  imports: [FormatPipe, InconnusComponent, PlansLettreComponent, QuestionsFrequentesComponent, TradComponent],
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
  protected readonly empechement = computed(() => this.provider.getExclusion(this.plans().repartition().lignes));

  private readonly proposes = rxResource({
    params: () => (this.provider.abondement.isChiffre() ? this.provider.reponse.aPlacer() : undefined),
    stream: ({ params }) => this.provider.abondement.getVersementsProposes(params),
  });
  protected readonly versements = computed(() =>
    ((this.proposes.hasValue() && this.proposes.value()) || []).filter(({ mtAbondementNet }) => mtAbondementNet),
  );

  /** What the chosen plans earn. */
  private readonly gagne = rxResource({
    params: () => {
      if (!this.versements().length) return undefined;
      return this.plans().repartition().lignes;
    },
    stream: ({ params }) => timer(PAUSE).pipe(switchMap(() => this.provider.getGagnable(params, this.versements()))),
  });
  private readonly possible = computed(() => getAjoutPropose(this.versements()));
  /** The proposal earns more than what is chosen. While that is worked out, it stays as it was. */
  protected readonly isMeilleure = linkedSignal<boolean | undefined, boolean>({
    source: () => {
      if (this.gagne.error()) return true;
      return this.gagne.hasValue() ? this.possible() > this.gagne.value() : undefined;
    },
    computation: (isMeilleure, avant) => isMeilleure ?? avant?.value ?? false,
  });

  /** While money is left to share out, what the chosen plans earn says nothing yet. */
  protected readonly ailleurs = computed(() =>
    this.gagne.hasValue() && !getResteARepartir(this.provider.reponse.aPlacer(), this.plans().repartition())
      ? this.provider.direAilleurs(this.gagne.value(), this.possible())
      : undefined,
  );

  protected readonly isAjoutInconnu = computed(
    () => this.provider.abondement.isInconnu() || !!this.proposes.error() || !!this.gagne.error(),
  );
  protected reessayer() {
    this.provider.abondement.reessayer();
    this.proposes.reload();
    this.gagne.reload();
  }

  private readonly propose = computed(() => {
    const { flagInternetBOVVPasRepartAutoERNonPacte } = this.provider.lettre.entreprise()?.habilitationEntreprise ?? {};
    const offerts = getProposables(this.provider.reponse.destinations(), flagInternetBOVVPasRepartAutoERNonPacte);
    return repartirSelonAbondement(this.provider.reponse.aPlacer(), this.versements(), offerts, this.proposition);
  });
  protected appliquer() {
    this.plans().proposer(this.propose());
  }

  protected memesTaux({ libelleDispositifMetier, dispositifsMemeRatio = [] }: VersementPropose) {
    const autres = dispositifsMemeRatio.map((plan) => plan.libelleDispositifMetier);
    return [...new Set([libelleDispositifMetier, ...autres])].join(', ');
  }
}
