import { computed, inject, signal } from '@angular/core';
import { CENTS_PERDUS } from '@vek/common';
import { nomEmployeur } from '@app/core/entreprise/nom-employeur';
import { getEmpechementRetrait } from '@app/core/operation/ordres-ouverts';
import { DemandesRequest } from '@app/core/demandes';
import { DispositifsState, NewDispositifRequest } from '@app/core/dispositifs';
import { EntrepriseState } from '@app/core/entreprise';
import { SalarieContributionRequest } from '@app/core/entreprise/salaries.state';
import { loadEmployeurs } from '@app/core/entreprise/employeurs';
import { IndividuState } from '@app/core/individu';
import { getGenre, isArgentNeuf, type Operation, OperationPerService, OperationService } from '@app/core/operation';
import { OrganisationRequest } from '@app/core/organisation';
import { type Dette, type OptionsPaiement, RachatService } from '@app/core/rachat';
import { getEnRoute, getMontantEnCours, getMontantEnRoute } from '@app/core/operation/parts-demandees';
import { getAujourdhui } from '@app/core/utils/dates';
import { getReste, getSomme } from '@app/core/utils/money';
import { optionnel } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { forkJoin, type Observable, of, switchMap, tap } from 'rxjs';

const PARAMETRES = [
  'ACTIVATION-ATTESTATION-SIMPLIFIEE',
  'ACTIVATION-PAIEMENT-NOTAIRE',
  'SEUIL_RETENTION_RACHAT_COMMUNICATION',
] as const;

/** The saver before any question: what is held, asked for and owed already, and whether money may be taken out. */
export class SituationRachat {
  private readonly store = inject(Store);
  private readonly service = inject(RachatService);
  private readonly operationService = inject(OperationService);
  private readonly operationsPer = inject(OperationPerService);

  /** All that is under way: regular withdrawals count on payments too. Absent when it can't be had. */
  readonly enCours = signal<Operation[] | undefined>(undefined);
  /** Of this, what takes money that is there, or moves it. */
  readonly mouvements = computed(() => this.enCours()?.filter((operation) => !isArgentNeuf(operation)));
  /** Of these, what the saver has ordered. */
  readonly operations = computed(() => (this.mouvements() ?? []).filter((operation) => getGenre(operation).ordre));
  /** The contracts of which some money is on its way to other funds, and in no plan. Absent when that can't be had. */
  readonly contratsEnRoute = signal<string[] | undefined>(undefined);
  /** Absent, like `options`, until they are known. */
  readonly dettes = signal<Dette[] | undefined>(undefined);
  readonly totalDettes = computed(() => getSomme((this.dettes() ?? []).map(({ montant }) => montant)));
  readonly options = signal<OptionsPaiement | undefined>(undefined);

  readonly individu = this.store.selectSignal(IndividuState.individu);
  readonly plans = this.store.selectSignal(DispositifsState.allDispositifs);
  private readonly principale = this.store.selectSignal(EntrepriseState.getEntrepriseIndividu);

  load(): Observable<unknown> {
    return forkJoin([
      this.store.dispatch(new NewDispositifRequest()).pipe(switchMap(() => loadEmployeurs(this.store))),
      this.loadMouvements(),
      this.loadContrats(),
      this.loadDettes(),
      this.loadReglages(),
      optionnel(this.store.dispatch([new DemandesRequest(), new SalarieContributionRequest()])),
    ]).pipe(switchMap(() => this.loadEnRoute()));
  }

  /** Without an answer what was known holds. */
  loadDettes(): Observable<unknown> {
    return optionnel(this.service.getDettes()).pipe(tap((dettes) => dettes && this.dettes.set(dettes)));
  }

  /** How money can be paid out, and what proves an event. */
  loadReglages(): Observable<unknown> {
    const { idEntreprise = '' } = this.individu() ?? {};
    return forkJoin([
      optionnel(this.service.getOptionsPaiement(idEntreprise)).pipe(
        tap((options) => options && this.options.set(options)),
      ),
      optionnel(this.store.dispatch(new OrganisationRequest(...PARAMETRES))),
    ]);
  }

  /** A contract has orders of its own. */
  private getEnCours(): Observable<Operation[]> {
    return this.store.selectSnapshot(IndividuState.isMono83) ? of([]) : this.operationService.getEnCours();
  }

  /** What can't be loaded is not known, whoever was here before. */
  loadMouvements(): Observable<unknown> {
    return optionnel(this.getEnCours()).pipe(tap((operations) => this.enCours.set(operations)));
  }

  /** Who seems to hold nothing may have all of it on its way to other funds: without an answer, nobody knows. */
  private loadEnRoute(): Observable<unknown> {
    if (this.empechement() !== 'rien' || (this.enCours() && this.contratsEnRoute())) return of(undefined);
    return forkJoin([this.getEnCours(), this.getContratsEnRoute()]).pipe(
      tap(([operations, contrats]) => {
        this.enCours.set(operations);
        this.contratsEnRoute.set(contrats);
      }),
    );
  }

  private getContratsEnRoute(): Observable<string[]> {
    const { id = '', estIndividuPER } = this.individu() ?? {};
    return estIndividuPER ? this.operationsPer.getContratsEnRoute(id) : of([]);
  }

  loadContrats(): Observable<unknown> {
    return optionnel(this.getContratsEnRoute()).pipe(tap((contrats) => this.contratsEnRoute.set(contrats)));
  }

  /** What is sold, and in no plan yet. */
  readonly enRoute = computed(() =>
    getEnRoute(this.mouvements() ?? [], this.plans() ?? [], getAujourdhui(), this.individu()),
  );
  /** All that there was is sold, and in no plan yet. */
  readonly isEnRoute = computed(
    () => this.empechement() === 'rien' && (!!this.contratsEnRoute()?.length || this.enRoute().length > 0),
  );
  /** Withdrawals take all that there is. What only changes funds stays the saver's. */
  readonly isToutDemande = computed(() => {
    const retraits = this.operations().filter((operation) => getGenre(operation).ordre === 'retrait');
    const plans = this.plans() ?? [];
    const total = getSomme([...plans.map(({ mtBrut }) => mtBrut), getMontantEnRoute(this.enRoute())]);
    return retraits.length > 0 && getReste(total, [getMontantEnCours(retraits, plans)]) <= CENTS_PERDUS;
  });

  readonly empechement = computed(() => getEmpechementRetrait(this.plans() ?? [], this.principale(), this.individu()));

  readonly nomEmployeur = this.store.selectSignal(nomEmployeur);
}
