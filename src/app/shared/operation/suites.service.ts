import { inject, Injectable } from '@angular/core';
import { DispositifsState, NewDispositifRequest } from '@app/core/dispositifs';
import { EntrepriseState, GetEntrepriseRequest } from '@app/core/entreprise';
import { SalarieContributionRequest, SalarieState } from '@app/core/entreprise/salaries.state';
import { getGenre, isPeutEtreRegulier, type Operation, OperationService } from '@app/core/operation';
import { ordresOuverts } from '@app/core/operation/ordres-ouverts';
import { type Texte } from '@app/core/flux';
import { IndividuState } from '@app/core/individu';
import { type BaseJuridique, JuridiqueState, ReferentielDeblocagesRequest } from '@app/core/juridique';
import {
  type Autres,
  type AutresVersements,
  getSuites,
  isAbonde,
  isVersementLaisse,
} from '@app/core/operation/suite-annulation';
import { type RachatProgramme, RachatService } from '@app/core/rachat';
import { optionnel } from '@app/core/utils/optionnel';
import { AbondementService } from '@app/core/versement/abondement.service';
import { isUnDe, type VersementProgramme, VersementService } from '@app/core/versement/versement.service';
import { Store } from '@ngxs/store';
import { catchError, forkJoin, map, type Observable, of, shareReplay, switchMap } from 'rxjs';
import { FormatPipe } from '../texte/format.pipe';

/** What an order may leave something to, as far as it is known. */
export interface AutresOrdres extends Autres {
  programmes?: readonly RachatProgramme[];
  /** Regular payments, where the order may be one of them. */
  versementsReguliers?: readonly VersementProgramme[];
}

/** What a changed, cancelled or erased order leaves to others, and all that has to be asked for it. */
@Injectable({ providedIn: 'root' })
export class SuitesService {
  private readonly store = inject(Store);
  private readonly operations = inject(OperationService);
  private readonly versements = inject(VersementService);
  private readonly rachats = inject(RachatService);
  private readonly abondement = inject(AbondementService);
  private readonly format = inject(FormatPipe);
  private readonly individu = this.store.selectSignal(IndividuState.individu);

  getSuites(operation: Operation, autres: Autres, isChange = false): Texte[] {
    return getSuites(operation, autres, this.format, this.individu(), isChange);
  }

  load(operation: Operation): Observable<AutresOrdres> {
    const { ordre, lettre } = getGenre(operation);
    const isAnnulable = !!operation.operationAnnulable;
    const reguliers$ = this.versements.getVVP().pipe(shareReplay(1));
    const isRetrait = isAnnulable && ordre === 'retrait';
    const isEvenement = isRetrait && operation.typeAvoirs === 'INDISPO';
    return forkJoin({
      versementsReguliers: isPeutEtreRegulier(operation) ? optionnel(reguliers$) : of([]),
      retraits: isRetrait ? optionnel(this.loadOrdres('retrait')) : of(undefined),
      arbitrages: isAnnulable && ordre === 'arbitrage' ? optionnel(this.loadOrdres('arbitrage')) : of(undefined),
      deblocages: isEvenement ? optionnel(this.loadDeblocages()) : of(undefined),
      programmes:
        isAnnulable && (['retrait', 'arbitrage'].includes(ordre ?? '') || lettre === 'echeance')
          ? optionnel(this.rachats.getProgrammes())
          : of(undefined),
      versements:
        isAnnulable && isAbonde(operation) ? optionnel(this.loadVersements(operation, reguliers$)) : of(undefined),
    });
  }

  private loadDeblocages(): Observable<BaseJuridique[]> {
    return this.store
      .dispatch(new ReferentielDeblocagesRequest())
      .pipe(map(() => this.store.selectSnapshot(JuridiqueState.casDeblocages)));
  }

  private loadOrdres(ordre: 'retrait' | 'arbitrage'): Observable<Operation[] | undefined> {
    return this.operations
      .getOperationsEnCours(ordre)
      .pipe(map(({ operations, isIncomplet }) => (isIncomplet ? undefined : operations)));
  }

  private loadVersements(
    { idEnt }: Operation,
    reguliers$: Observable<VersementProgramme[]>,
  ): Observable<AutresVersements> {
    const requetes = [new GetEntrepriseRequest(idEnt), new SalarieContributionRequest(), new NewDispositifRequest()];
    return forkJoin([
      this.operations.getOperationsEnCours('versement'),
      reguliers$,
      this.store.dispatch(requetes),
    ]).pipe(
      map(([{ operations }, reguliers]) => ({
        // The employer adds to payments that are made once.
        versements: operations.filter((une) => !reguliers.some((regulier) => isUnDe(regulier, une))),
        entreprise: this.store.selectSnapshot(EntrepriseState.getEntreprise(idEnt)),
        emploi: this.store.selectSnapshot(SalarieState.salarieDto)?.find((un) => un.idEntreprise === idEnt),
        // Who may pay nothing in makes none anew.
        plans: this.store.selectSnapshot(ordresOuverts).includes('versement')
          ? (this.store.selectSnapshot(DispositifsState.allDispositifs) ?? [])
          : [],
      })),
    );
  }

  /** Once a bonus has its next answer: whether a payment that was made before could earn more, were it made anew. */
  isVersementLaisse(prime: Operation): Observable<boolean> {
    const proposes$ = this.abondement.getVersementsProposes(prime.idEnt, {
      oav: 'VV',
      cadre: 'NORMAL',
      niveau: 'Dispositif',
      flagAbondementConsomme: true,
    });
    return this.loadVersements(prime, this.versements.getVVP()).pipe(
      switchMap((autres) =>
        autres.versements.some((un) => getGenre(un).ordre === 'versement')
          ? proposes$.pipe(map((proposes) => isVersementLaisse(prime, autres, proposes)))
          : of(false),
      ),
      catchError(() => of(false)),
    );
  }
}
