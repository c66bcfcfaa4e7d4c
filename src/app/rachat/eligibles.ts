import { computed, inject, type Signal, signal } from '@angular/core';
import { DispositifsState } from '@app/core/dispositifs';
import { isPrete } from '@app/core/fonds/fonds.model';
import { type Avoirs, type PositionsEligibles, RachatService } from '@app/core/rachat';
import { toDateQuery } from '@app/core/utils/dates';
import { getSomme } from '@app/core/utils/money';
import { Store } from '@ngxs/store';
import { type Observable, tap } from 'rxjs';
import { getCartesRachat, getPlansRachat, type PlanRachat } from './avoirs';
import { type DepartRachat, type ReponsesRachat } from './reponses';

const getDebloque = (plans: readonly PlanRachat[]) => getSomme(plans.map(({ mtBrutIndispoTot }) => mtBrutIndispoTot));

/**
 * The money that can be withdrawn: all that is available, or freed by the chosen event. Made by the provider, which has
 * the answers.
 */
export class Eligibles {
  private readonly service = inject(RachatService);
  private readonly tenus = inject(Store).selectSignal(DispositifsState.allDispositifs);

  readonly dispo = signal<PositionsEligibles>({ mtBrutDispoTot: 0, mtBrutIndispoTot: 0, dispositifs: [] });
  private readonly libere = signal<PositionsEligibles | undefined>(undefined);

  /** What the chosen event concerns, and is available already. */
  readonly sansCas = computed(() => this.libere()?.mtBrutDispoTot);

  constructor(private readonly reponses: Signal<ReponsesRachat>) {}

  loadDispo(): Observable<unknown> {
    return this.service.getPositionsEligibles().pipe(tap((positions) => this.dispo.set(positions)));
  }

  loadCas({ idSousMotif, date, idEnt }: Extract<DepartRachat, { parcours: 'TOTAL' }>): Observable<unknown> {
    return this.service
      .getPositionsEligibles({ idSousMotif, dateMotif: toDateQuery(date), idEnt: idEnt || undefined })
      .pipe(tap((positions) => this.libere.set(positions)));
  }

  getPlans(depart?: DepartRachat) {
    const isCas = depart?.parcours === 'TOTAL';
    const positions = isCas ? this.libere() : this.dispo();
    return positions ? getPlansRachat(positions, this.tenus(), isCas ? 'INDISPO' : 'DISPO') : [];
  }

  /** There is something to take; from an event, something that it frees. */
  isOffert(depart: DepartRachat): boolean {
    const plans = this.getPlans(depart);
    return depart.parcours === 'TOTAL' ? getDebloque(plans) > 0 : plans.length > 0;
  }

  /** What was lent to an employer may come weeks later. */
  isToutPrete = (depart = this.reponses().depart) => this.getPlans(depart).every(({ fonds }) => fonds.every(isPrete));

  readonly avoirs = computed<Avoirs>(() => (this.reponses().depart?.parcours === 'TOTAL' ? 'INDISPO' : 'DISPO'));
  readonly plans = computed(() => this.getPlans(this.reponses().depart));
  readonly cartes = computed(() => getCartesRachat(this.plans(), this.avoirs()));
  readonly max = computed(() => getSomme(this.cartes().map(({ max }) => max)));
  /** Of all that, what only the event frees. */
  readonly debloque = computed(() => (this.avoirs() === 'INDISPO' ? getDebloque(this.plans()) : 0));
  readonly isMultiEntreprise = computed(() => new Set(this.plans().map(({ idEnt }) => idEnt)).size > 1);
}
