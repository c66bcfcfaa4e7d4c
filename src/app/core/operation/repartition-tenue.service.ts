import { computed, inject, Injectable, signal } from '@angular/core';
import { Store } from '@ngxs/store';
import { type Plan } from '../dispositifs/dispositifs.model';
import { DispositifsState } from '../dispositifs/dispositifs.state';
import { type FondsOffert } from '../fonds/fonds-offerts';
import { getAujourdhui } from '../utils/dates';
import { OperationService } from './operation.service';
import { getEnRoute, getVersPlans, isDeplacement } from './parts-demandees';
import { getRetenues } from './reglements';

/** Whether what a plan holds tells how its saver shares money out: not once some of it is to change funds. */
@Injectable({ providedIn: 'root' })
export class RepartitionTenueService {
  private readonly operations = inject(OperationService);
  private readonly plans = inject(Store).selectSignal(DispositifsState.allDispositifs);
  /** Absent where nobody knows. */
  private readonly enRoute = computed(() => {
    const ordres = this.operations.enCours();
    return ordres && getEnRoute(ordres, this.plans() ?? [], getAujourdhui());
  });

  /** The lines of orders that change funds, or plans; absent where nobody knows. */
  private readonly deplacees = computed(() => this.operations.enCours()?.filter(isDeplacement).flatMap(getRetenues));

  private readonly isEchec = signal(false);
  /** What is under way could not be asked for. */
  readonly isInconnue = computed(() => !this.enRoute() && this.isEchec());

  /** Nothing waits for it: the home has mostly asked before. */
  load() {
    if (!this.operations.enCours()) this.operations.getEnCours().subscribe({ error: () => this.isEchec.set(true) });
  }

  /** What is on its way to these plans, as far as anybody knows. */
  readonly getVers = (plans: readonly Pick<Plan, 'idDispositif'>[]) => getVersPlans(this.enRoute() ?? [], plans);

  /** Of the plan that offers these funds, in all its pockets. */
  isConnue(fonds: readonly { idDispositif: string }[]): boolean {
    const plans = this.plans() ?? [];
    const codes = plans
      .filter((plan) => fonds.some(({ idDispositif }) => idDispositif === plan.idDispositif))
      .map(({ codeDispositifMetier }) => codeDispositifMetier);
    const siens = plans.filter(({ codeDispositifMetier }) => codes.includes(codeDispositifMetier));
    const deplacees = this.deplacees();
    return (
      !!deplacees && !deplacees.some((ligne) => siens.some(({ idDispositif }) => idDispositif === ligne.idDispositif))
    );
  }

  /** Money leaves this fund, or the piloted plan for which it stands, and none comes. */
  isQuitte({ idDispositif, idFonds, aLire }: FondsOffert): boolean {
    const siennes = (this.deplacees() ?? []).filter(
      (ligne) => ligne.idDispositif === idDispositif && (!!aLire || ligne.idFonds === idFonds),
    );
    return siennes.length > 0 && siennes.every(({ indicateurArbitrage }) => indicateurArbitrage === 'Source');
  }
}
