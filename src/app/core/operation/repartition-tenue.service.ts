import { computed, inject, Injectable, signal } from '@angular/core';
import { Store } from '@ngxs/store';
import { type Plan } from '../dispositifs/dispositifs.model';
import { DispositifsState } from '../dispositifs/dispositifs.state';
import { type FondsOffert } from '../fonds/fonds-offerts';
import { getAujourdhui } from '../utils/dates';
import { getGenre } from './genres';
import { type Instruction } from './operation.model';
import { OperationService } from './operation.service';
import {
  getEchuDemande,
  getEnRoute,
  getInstructionsSortantes,
  getMontantEnCours,
  getVersPlans,
} from './parts-demandees';
import { getCotes, getRetenues } from './reglements';

/** Whether what a plan holds tells how its saver shares money out: not once its saver changes funds. */
@Injectable({ providedIn: 'root' })
export class RepartitionTenueService {
  private readonly operations = inject(OperationService);
  private readonly plans = inject(Store).selectSignal(DispositifsState.allDispositifs);
  /** Absent where nobody knows. */
  private readonly enRoute = computed(() => {
    const ordres = this.operations.enCours();
    return ordres && getEnRoute(ordres, this.plans() ?? [], getAujourdhui());
  });

  /** The lines of each switch between funds, sold or not; absent where nobody knows. */
  private readonly arbitrages = computed(() =>
    this.operations
      .enCours()
      ?.filter((operation) => getGenre(operation).ordre === 'arbitrage')
      .map(getRetenues),
  );

  private readonly isEchec = signal(false);
  /** What is under way could not be asked for. */
  readonly isInconnue = computed(() => !this.enRoute() && this.isEchec());

  /** Nothing waits for it: the home has mostly asked before. */
  load() {
    if (!this.operations.enCours()) this.operations.getEnCours().subscribe({ error: () => this.isEchec.set(true) });
  }

  /** What is on its way to these plans, as far as anybody knows. */
  readonly getVers = (plans: readonly Pick<Plan, 'idDispositif'>[]) => getVersPlans(this.enRoute() ?? [], plans);

  /** What orders under way take out of these plans, to the saver or to others: it changes no funds there. */
  getPartants(plans: readonly Plan[]): { isRetrait: boolean; montant: number }[] {
    const isSienne = ({ idDispositif }: Instruction) => plans.some((plan) => plan.idDispositif === idDispositif);
    return (this.operations.enCours() ?? [])
      .filter((operation) => getGenre(operation).de === 'epargne')
      .map((operation) => {
        const { achats } = getCotes(getRetenues(operation));
        const instructions = getInstructionsSortantes([operation]).filter(isSienne);
        const vendu =
          getGenre(operation).lettre === 'echeance'
            ? getEchuDemande(operation, plans, getAujourdhui())
            : getMontantEnCours([{ instructions }], plans);
        return { isRetrait: !achats.length, montant: achats.some(isSienne) ? 0 : vendu };
      })
      .filter(({ montant }) => montant > 0);
  }

  /** Of the plan that offers these funds, in all its pockets. */
  isConnue(fonds: readonly { idDispositif: string }[]): boolean {
    const plans = this.plans() ?? [];
    const codes = plans
      .filter((plan) => fonds.some(({ idDispositif }) => idDispositif === plan.idDispositif))
      .map(({ codeDispositifMetier }) => codeDispositifMetier);
    const siens = plans.filter(({ codeDispositifMetier }) => codes.includes(codeDispositifMetier));
    const isSienne = (ligne: Instruction) => siens.some(({ idDispositif }) => idDispositif === ligne.idDispositif);
    const arbitrages = this.arbitrages();
    return !!arbitrages && !arbitrages.flat().some(isSienne) && !this.getVers(siens).length;
  }

  /** A switch takes money out of this fund, or out of the piloted plan for which it stands, and brings none. */
  isQuitte({ idDispositif, idFonds, aLire }: FondsOffert): boolean {
    return !!this.arbitrages()?.some((lignes) => {
      const siennes = lignes.filter(
        (ligne) => ligne.idDispositif === idDispositif && (!!aLire || ligne.idFonds === idFonds),
      );
      return siennes.length > 0 && siennes.every(({ indicateurArbitrage }) => indicateurArbitrage === 'Source');
    });
  }
}
