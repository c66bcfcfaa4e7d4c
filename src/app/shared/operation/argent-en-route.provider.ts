import { computed, inject, Injectable } from '@angular/core';
import {
  type Carte,
  type Disponibilite,
  DispositifsState,
  getDisponibilites,
  type PositionFonds,
} from '@app/core/dispositifs';
import { getCartes } from '@app/core/dispositifs/cartes';
import { IndividuState } from '@app/core/individu';
import { isEntreDeux } from '@app/core/operation';
import {
  getBloqueDemande,
  getDisponibleDemande,
  getEnRoute,
  getMontantEnRoute,
  getOrdresDuFonds,
  getVersPlans,
} from '@app/core/operation/parts-demandees';
import { getAujourdhui } from '@app/core/utils/dates';
import { getSommeEntiere } from '@app/core/utils/money';
import { Store } from '@ngxs/store';
import { EnCoursProvider } from './en-cours.provider';

type Cartes = readonly Pick<Carte, 'listeDispositifsDto'>[];
const plansOf = (cartes: Cartes) => cartes.flatMap(({ listeDispositifsDto }) => listeDispositifsDto);

/** What the orders of the page's `EnCoursProvider` do to the money of cards and plans. */
@Injectable()
export class ArgentEnRouteProvider {
  private readonly store = inject(Store);
  private readonly ordres = inject(EnCoursProvider);

  private readonly plans = this.store.selectSignal(DispositifsState.allDispositifs);
  private readonly projets = this.store.selectSignal(DispositifsState.dispositifsDivep);
  private readonly contratsPer = this.store.selectSignal(IndividuState.contratsPer);

  /** The available money of some plans, or of one of their funds, that is on its way out. */
  getDemande(cartes: Cartes, fonds?: PositionFonds) {
    const ordres = this.ordres.enCours()?.ordres ?? [];
    const libre = getDisponibilites(cartes).find(({ quand }) => quand === 'maintenant');
    const tenu = fonds ? libre?.fonds.find(({ idFonds }) => idFonds === fonds.idFonds)?.mtBrut : libre?.total;
    return Math.min(
      getDisponibleDemande(fonds ? getOrdresDuFonds(ordres, fonds) : ordres, plansOf(cartes), getAujourdhui()),
      // Both are rounded, each in its own way.
      tenu ?? 0,
    );
  }

  /** The same of what is free at one time, now or later. */
  getDemandeDe(cartes: Cartes, ligne: Disponibilite) {
    if (ligne.quand === 'maintenant') return this.getDemande(cartes);
    return Math.min(getBloqueDemande(this.ordres.enCours()?.ordres ?? [], plansOf(cartes), ligne), ligne.total);
  }

  /** What is sold, and in no plan yet. */
  readonly enRoute = computed(() =>
    getEnRoute(this.ordres.enCours()?.ordres ?? [], this.plans() ?? [], getAujourdhui()),
  );
  getVers = (cartes: Cartes) => getVersPlans(this.enRoute(), plansOf(cartes));

  /** What advice places of a card, with what is on its way to such a plan: not to those beside it. */
  getConseille({ mtBrutDivep, listeDispositifsDto: plans }: Carte) {
    const conseilles = plans.filter((plan) => this.projets()?.some((un) => un.idDispositif === plan.idDispositif));
    return getSommeEntiere([mtBrutDivep, getMontantEnRoute(getVersPlans(this.enRoute(), conseilles))]);
  }

  /** Also of a closed plan whose money changes funds. Absent while no plans are loaded. */
  readonly cartes = computed(() => {
    const plans = this.plans();
    if (!plans) return undefined;
    const contrats = plans.filter((plan) => this.isContratEnRoute([{ listeDispositifsDto: [plan] }]));
    return getCartes(plans, this.projets(), this.contratsPer()?.contrats, [...this.enRoute(), ...contrats]);
  });

  /** The money of a retirement contract may be in none of its funds for some days. */
  isContratEnRoute(cartes: Cartes) {
    const contrats = plansOf(cartes).map(({ idContratPER }) => idContratPER);
    return !!this.ordres.enCours()?.contrats.some((per) => isEntreDeux(per) && contrats.includes(per.idContrat));
  }
}
