import { computed, ErrorHandler, inject, Injectable } from '@angular/core';
import { apresPression } from '@app/core/app/en-place';
import { nomEmployeur } from '@app/core/entreprise/nom-employeur';
import { takeUntilDestroyed, toObservable, toSignal } from '@angular/core/rxjs-interop';
import { type Demande, DemandesService, isPourOperation } from '@app/core/demandes';
import { DispositifsState, NewDispositifRequest, type Plan } from '@app/core/dispositifs';
import { IndividuState } from '@app/core/individu';
import {
  attendReponse,
  distinguer,
  type GenreOrdre,
  getDemande,
  getNomsPropres,
  getSuivi,
  getSuiviDemande,
  getSuiviPer,
  getSuiviProgramme,
  isFini,
  type Operation,
  type OperationPerResume,
  OperationPerService,
  OperationsChangees,
  OperationService,
  sansAnnulations,
  type Suivi,
  trierSuivis,
} from '@app/core/operation';
import { clore, isSansReponse } from '@app/core/operation/lettres';
import { limiterProgrammes, type RachatProgramme, RachatService } from '@app/core/rachat';
import { optionnel } from '@app/core/utils/optionnel';
import { VersementService } from '@app/core/versement/versement.service';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { LexivoProvider } from '@vek/texts';
import {
  BehaviorSubject,
  catchError,
  combineLatest,
  connect,
  filter,
  map,
  merge,
  Observable,
  of,
  startWith,
  switchMap,
  take,
  takeUntil,
  timer,
} from 'rxjs';
import { loadNamespaces } from '../texte/namespaces';
import { type ContexteOperations, ContexteOperationService, SANS_RETENUE } from './detail/contexte-operation.service';

/** All that is not finished: orders, letters that wait for an answer, requests. */
export interface EnCours {
  suivis: Suivi[];
  ordres: Operation[];
  /** Those of retirement contracts, finished or not. */
  contrats: OperationPerResume[];
  /** What comes back regularly, also while none of it is on its way. */
  reguliers: Exclude<GenreOrdre, 'arbitrage'>[];
  /** What may hold their payments back. */
  contexte: ContexteOperations;
  /** Some of the orders could not be asked for. */
  isIncomplet: boolean;
  /** Among them those that may hold money of the plans. */
  isEnRouteInconnu: boolean;
}

/** How long, in milliseconds, what has come waits for the rest. */
const PATIENCE = 5_000;

/** Undefined when the list can't be had, and while it is very late: then it follows. */
const siPossible = <T>(liste$: Observable<T[]>): Observable<T[] | undefined> =>
  liste$.pipe(
    catchError(() => of(undefined)),
    connect((recue$) =>
      merge(
        recue$,
        timer(PATIENCE).pipe(
          map(() => undefined),
          takeUntil(recue$),
        ),
      ),
    ),
  );

/** What comes late moves nothing under a finger. */
const sansBouger = <T>(valeur: T): Observable<T> =>
  new Observable((subscriber) =>
    apresPression(() => {
      subscriber.next(valeur);
      subscriber.complete();
    }),
  );

const CAS = 'quor-core:base-juridique';

/** Employers can have their own names for operations, and events have theirs: they are there before the rows are drawn. */
export function loadNoms(lexivo: LexivoProvider, operations: Operation[]): Observable<Operation[]> {
  const ns = new Set(
    operations.flatMap((operation) => [
      getNomsPropres(operation, 'listes') ?? '',
      operation.codeMotifDeblocage ? CAS : '',
    ]),
  );
  ns.delete('');
  return ns.size ? loadNamespaces(lexivo, [...ns]).pipe(map(() => operations)) : of(operations);
}

/** Plans are kept while the saver is there. Once an order has sold or bought, they tell what was there before. */
@Injectable({ providedIn: 'root' })
class PlansAJour {
  private readonly store = inject(Store);
  private executees?: string;

  /** The orders, once the plans are of the same time. Without these, sold money would count twice: it fails. */
  attendre(ordres: Operation[]): Observable<Operation[]> {
    const executees = ordres
      .flatMap(({ idOpeInd, instructions = [] }) =>
        instructions.filter(({ dateVlReel }) => dateVlReel).map(({ idInstruction }) => `${idOpeInd}/${idInstruction}`),
      )
      .join();
    const isChange = ![undefined, executees].includes(this.executees);
    return (isChange ? this.store.dispatch(new NewDispositifRequest(true)) : of(undefined)).pipe(
      map(() => {
        this.executees = executees;
        return ordres;
      }),
    );
  }
}

/** Orders on their way, for the page that provides them. */
@Injectable()
export class EnCoursProvider {
  private readonly store = inject(Store);
  private readonly lexivo = inject(LexivoProvider);
  private readonly operations = inject(OperationService);
  private readonly operationsPer = inject(OperationPerService);
  private readonly rachats = inject(RachatService);
  private readonly versements = inject(VersementService);
  private readonly demandes = inject(DemandesService);
  private readonly contexte = inject(ContexteOperationService);
  private readonly plansAJour = inject(PlansAJour);
  private readonly erreurs = inject(ErrorHandler);

  private readonly essais = new BehaviorSubject<unknown>(undefined);
  /** Absent until it is known; told anew when an order has changed the lists. */
  readonly enCours = toSignal(
    merge(this.essais, inject(Actions).pipe(ofActionDispatched(OperationsChangees))).pipe(
      switchMap(() => this.load()),
      switchMap(sansBouger),
    ),
  );

  constructor() {
    const isSansNom = ({ idEnt }: Suivi) => !!idEnt && !this.store.selectSnapshot(nomEmployeur)(idEnt);
    // The plans name the employers: the home has them, the journal after a reload has not.
    toObservable(this.enCours)
      .pipe(
        filter((enCours) => !!enCours?.suivis.some(isSansNom)),
        take(1),
        switchMap(() => optionnel(this.store.dispatch(new NewDispositifRequest()))),
        takeUntilDestroyed(),
      )
      .subscribe();
  }

  /** That money may be missing beside what plans hold, for the notice of their pages. */
  readonly inconnus = computed(() => (this.enCours()?.isEnRouteInconnu ? ['ui.component.deja_vendu.inconnu'] : []));

  reload() {
    this.essais.next(undefined);
  }

  private nommer(operations$: Observable<Operation[]>) {
    return siPossible(operations$.pipe(switchMap((operations) => loadNoms(this.lexivo, operations))));
  }

  private nommerCas(demandes: Demande[]): Observable<Demande[]> {
    const hasCas = demandes.some(({ activites }) => activites.some(({ rachat }) => rachat));
    return hasCas ? loadNamespaces(this.lexivo, [CAS]).pipe(map(() => demandes)) : of(demandes);
  }

  /** Regular withdrawals that have not paid yet. Undefined where they are not known, or one can't be counted with. */
  private getSuivisProgrammes(
    programmes: RachatProgramme[] | undefined,
    plans: readonly Plan[] | undefined,
    ordres: readonly Operation[] | undefined,
  ): Suivi[] | undefined {
    try {
      return (
        programmes &&
        limiterProgrammes(programmes, plans, ordres)
          .filter(({ nombreRachatsGeneres, nombreRestant }) => !nombreRachatsGeneres && nombreRestant)
          // Nobody knows then what is left to the next one.
          .map((un) =>
            getSuiviProgramme({ ...un, isIncertain: un.isIncertain || un.isSelonCourrier || !plans || !ordres }),
          )
      );
    } catch (error) {
      this.erreurs.handleError(error);
      return undefined;
    }
  }

  /** All is asked for at once. What does not answer hides nothing else. */
  private load(): Observable<EnCours> {
    const { id = '', estIndividuPER } = this.store.selectSnapshot(IndividuState.individu) ?? {};
    const hasOperations = !this.store.selectSnapshot(IndividuState.isMono83);
    return combineLatest({
      ordres: hasOperations
        ? this.nommer(this.operations.getEnCours().pipe(switchMap((ordres) => this.plansAJour.attendre(ordres))))
        : of([]),
      retraits: hasOperations ? this.nommer(this.operations.getDerniersPaiements()) : of([]),
      lettres: hasOperations ? siPossible(this.operations.getBulletinOptions()) : of([]),
      programmes: hasOperations ? siPossible(this.rachats.getProgrammes()) : of([]),
      contrats: estIndividuPER ? siPossible(this.operationsPer.getRecentes(id)) : of([]),
      demandes: siPossible(this.demandes.getDemandes().pipe(switchMap((demandes) => this.nommerCas(demandes)))),
      retenues: this.contexte.isOfacAttendu() ? this.contexte.loadRetenues() : of(SANS_RETENUE),
      textes: loadNamespaces(this.lexivo, [
        'suivi',
        'quor-core:operations',
        ...(estIndividuPER ? ['quor-core:bdb'] : []),
      ]),
      // They name the employers, and may come later.
      nomEmployeur: this.store.select(nomEmployeur),
      // What regular withdrawals draw on.
      plans: this.store.select(DispositifsState.allDispositifs),
      // Only a link leads to them: no line waits for it.
      vvp: hasOperations ? siPossible(this.versements.getVVP()).pipe(startWith([])) : of([]),
    }).pipe(
      map(({ ordres, retraits, lettres, programmes, contrats, demandes, retenues, nomEmployeur, plans, vvp }) => {
        const retraitsReguliers = this.getSuivisProgrammes(programmes, plans, ordres);
        const contexte: ContexteOperations = { demandes, fondsVl: [], retenues };
        const attendues = (lettres ?? []).filter(attendReponse);
        const dater = (ordre: Operation) =>
          lettres ? (lettres.find(({ idOpeInd }) => idOpeInd === ordre.idOpeInd) ?? clore(ordre)) : ordre;
        const operations: Operation[] = [
          ...attendues,
          // Of letters that wait, only those that can't be answered any more are missing above.
          ...(ordres ?? [])
            .map(dater)
            .filter((ordre) => !attendReponse(ordre) || isSansReponse(ordre))
            .map(sansAnnulations),
          ...(retraits ?? []).map(sansAnnulations),
        ];
        const liees = new Set(operations.map((operation) => getDemande(operation, demandes ?? [])));
        const suivis = [
          ...operations.map((operation) => getSuivi(operation, this.contexte.getContexteRachat(operation, contexte))),
          ...(retraitsReguliers ?? []),
          ...(contrats ?? []).map((per) => {
            const contrat = plans?.find(({ idContratPER }) => idContratPER === per.idContrat);
            return { ...getSuiviPer(per), plans: contrat?.nom, idEnt: contrat?.idEntreprise };
          }),
          ...(demandes ?? [])
            .filter((demande) => !liees.has(demande) && !(ordres && isPourOperation(demande)))
            .flatMap((demande) => getSuiviDemande(demande) ?? []),
        ];
        return {
          suivis: distinguer(trierSuivis(suivis.filter((suivi) => !isFini(suivi))), nomEmployeur, (cles) =>
            this.lexivo.translateText(cles),
          ),
          ordres: ordres ?? [],
          contrats: contrats ?? [],
          contexte,
          reguliers: (['retrait', 'versement'] as const).filter(
            (type) => ({ retrait: programmes, versement: vvp })[type]?.length,
          ),
          isIncomplet: [ordres, retraits, lettres, retraitsReguliers, contrats, demandes, vvp].includes(undefined),
          isEnRouteInconnu: !ordres || !contrats,
        };
      }),
    );
  }
}
