import { computed, inject, Injectable } from '@angular/core';
import { AbondementService } from '@app/core/versement/abondement.service';
import { TagProvider } from '@app/core/atinternet';
import { DispositifsState, NewDispositifRequest } from '@app/core/dispositifs';
import { type Entreprise, EntrepriseService, EntrepriseState, GetEntrepriseRequest } from '@app/core/entreprise';
import { loadEmployeurs } from '@app/core/entreprise/employeurs';
import { IndividuContratsPerRequest, IndividuState } from '@app/core/individu';
import { getEmpechement } from '@app/core/individu/empechement';
import { OrganisationEnum, OrganisationRequest } from '@app/core/organisation';
import { SalarieContributionRequest, SalarieState } from '@app/core/entreprise/salaries.state';
import { getSomme } from '@app/core/utils/money';
import { optionnel } from '@app/core/utils/optionnel';
import { getAbondementGagnable } from '@app/core/versement/encore-abonde';
import { isAbondementChiffre } from '@app/core/versement/regles-abondement';
import { Store } from '@ngxs/store';
import {
  catchError,
  combineLatest,
  forkJoin,
  map,
  type Observable,
  of,
  shareReplay,
  startWith,
  switchMap,
  tap,
  timeout,
} from 'rxjs';
import { type DashboardMontants, getDashboardMontants } from './montants';

/** How long, in milliseconds, plans wait for their employer. */
const PATIENCE = 3_000;

/** Data of the home screen. Each request ends or fails on its own: one that is missing hides nothing else. */
@Injectable()
export class DashboardProvider {
  private readonly store = inject(Store);
  private readonly abondement = inject(AbondementService);
  private readonly entreprises = inject(EntrepriseService);
  private readonly visites = inject(TagProvider);

  private readonly individu = this.store.selectSignal(IndividuState.individu);
  /** Asked for once for each saver. */
  private readonly logo$ = computed(() =>
    this.entreprises.getLogoEntreprise(this.individu()?.idEntreprise ?? '').pipe(shareReplay(1)),
  );

  private get idEntreprise() {
    return this.individu()?.idEntreprise ?? '';
  }

  /** The employer says what can be done with the plans, but does not hold them up. */
  loadCartes(): Observable<unknown> {
    const employeur$ = this.store.dispatch(new GetEntrepriseRequest(this.idEntreprise)).pipe(
      timeout(PATIENCE),
      catchError(() => of(undefined)),
    );
    return forkJoin([this.store.dispatch(new NewDispositifRequest()), employeur$]).pipe(
      tap(() => {
        this.loadAutresEmployeurs();
        this.loadContrats();
        const cartes = this.store.selectSnapshot(DispositifsState.getCartes) ?? [];
        this.visites.setEpargne(getSomme(cartes.map(({ mtBrut }) => mtBrut)));
      }),
    );
  }

  /** Those of the other plans say what is open there. The home does not wait for them. */
  private loadAutresEmployeurs() {
    const plans = this.store.selectSnapshot(DispositifsState.allDispositifs) ?? [];
    if (plans.every(({ idEntreprise, isContrat }) => idEntreprise === this.idEntreprise && !isContrat)) return;
    loadEmployeurs(this.store).subscribe();
  }

  /** What can be done with the contracts can be all that is open. The home does not wait for it. */
  private loadContrats() {
    const plans = this.store.selectSnapshot(DispositifsState.allDispositifs) ?? [];
    if (!plans.some(({ isContrat }) => isContrat)) return;
    const { ACTIVATION_ARBITRAGE_PER, ACTIVATION_VERSEMENT_PER } = OrganisationEnum;
    this.store
      .dispatch([
        new IndividuContratsPerRequest(),
        new OrganisationRequest(ACTIVATION_VERSEMENT_PER, ACTIVATION_ARBITRAGE_PER),
      ])
      .subscribe({ error: () => undefined });
  }

  private readonly emploi = this.store.selectSignal(SalarieState.principal);
  private readonly isContratSeul = this.store.selectSignal(IndividuState.isMono83);

  /** As a data URL; ends without a value when the employer has none. */
  getLogoEntreprise(): Observable<string | undefined> {
    return this.logo$().pipe(
      map((logo) => (logo?.content ? `data:${logo.mimeType};base64,${logo.content}` : undefined)),
    );
  }

  /** Comes first without the top-up still to be had, which takes the back end longer. Each part is there without the others. */
  getDashboardMontants(): Observable<DashboardMontants> {
    const id = this.idEntreprise;
    const entreprise$ = this.store.dispatch(new GetEntrepriseRequest(id)).pipe(
      map(() => this.store.selectSnapshot(EntrepriseState.getEntreprise(id))!),
      tap((entreprise) => this.visites.setEntreprise(entreprise)),
    );
    const salaries$ = this.store
      .dispatch(new SalarieContributionRequest(true))
      .pipe(map(() => this.store.selectSnapshot(SalarieState.salarieDto) ?? []));
    const percu$ = this.abondement.getAbondementPercu(id);
    return combineLatest([entreprise$, optionnel(salaries$), optionnel(percu$)]).pipe(
      switchMap(([entreprise, salaries, percu]) =>
        this.getAbondementRestant(entreprise).pipe(
          map((restant) =>
            getDashboardMontants(entreprise, salaries, this.emploi(), percu, restant, this.isContratSeul()),
          ),
        ),
      ),
    );
  }

  /** What can't be earned any more is told as nothing. */
  private getAbondementRestant(entreprise: Entreprise): Observable<number | null | undefined> {
    if (!isAbondementChiffre(entreprise)) return of(undefined);
    const individu = this.individu();
    if (individu && getEmpechement('versement', individu, entreprise)) return of(0);
    const wanted = { oav: 'VV', flagAbondementConsomme: true, niveau: 'Dispositif', cadre: 'NORMAL' } as const;
    return this.abondement.getVersementsProposes(this.idEntreprise, wanted).pipe(
      map((proposes) => {
        const plans = this.store.selectSnapshot(DispositifsState.allDispositifs);
        // Without a plan that earns some, nothing is left.
        return plans && (getAbondementGagnable(proposes, { entreprise, emploi: this.emploi(), plans }) ?? 0);
      }),
      startWith(undefined),
      catchError(() => of(null)),
    );
  }
}
