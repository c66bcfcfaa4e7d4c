import {
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  untracked,
} from '@angular/core';
import { EntrepriseState, GetEntrepriseRequest } from '@app/core/entreprise';
import { nomEmployeur } from '@app/core/entreprise/nom-employeur';
import { SalarieContributionRequest, SalarieState } from '@app/core/entreprise/salaries.state';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { type Fond, FondService } from '@app/core/fonds';
import {
  type ContexteOperation,
  getEffet,
  getEtapesOperation,
  getGenre,
  getLigneEtat,
  getNomsPropres,
  getOrdreSeuil,
  getSuivi,
  isAnnulable,
  isArgentNeuf,
  isFini,
  isPreleve,
  isSeuilAttendu,
  isTropTard,
  type Operation,
  OperationService,
  sansAnnulations,
} from '@app/core/operation';
import { getPageBulletin, isParDefaut } from '@app/core/operation/lettres';
import { ordresOuverts } from '@app/core/operation/ordres-ouverts';
import {
  type AutresVersements,
  getReguliers,
  getSuitesArbitrage,
  getSuitesRetrait,
  getSuitesVersement,
  isAbonde,
} from '@app/core/operation/suite-annulation';
import { DispositifsState, NewDispositifRequest } from '@app/core/dispositifs';
import { Store } from '@ngxs/store';
import { SansChoixComponent } from '../sans-choix.component';
import { IndividuState } from '@app/core/individu';
import { type RachatProgramme, RachatService } from '@app/core/rachat';
import { optionnel } from '@app/core/utils/optionnel';
import { isUnDe, type VersementProgramme, VersementService } from '@app/core/versement/versement.service';
import { LexivoProvider } from '@vek/texts';
import {
  combineLatest,
  forkJoin,
  map,
  type Observable,
  of,
  shareReplay,
  startWith,
  type Subscription,
  switchMap,
} from 'rxjs';
import { InconnusComponent } from '../../messages/inconnus.component';
import { TelephoneComponent } from '../../messages/telephone.component';
import { EffetOrdreComponent } from '../../flux/effet/effet-ordre.component';
import { LexivoComponent, TradComponent } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';
import { loadNamespaces } from '../../texte/namespaces';
import { NomCasPipe } from '../../texte/nom-cas.pipe';
import { PriceDirective } from '../../texte/price.directive';
import { EtatComponent } from '../etat.component';
import { CancelOperationComponent } from './cancel-operation.component';
import { ChronologieOperationComponent } from './chronologie-operation.component';
import { type ContexteOperations, ContexteOperationService, getInconnus } from './contexte-operation.service';
import { DocumentsOperationComponent } from './documents-operation.component';
import { LigneEtapeComponent } from './ligne-etape.component';
import { LignesDetailComponent } from './lignes-detail.component';
import { getLignesOperation, getTitreMontant, sansEtapes } from './lignes-operation';

interface Charge {
  operation: Operation;
  contexte?: ContexteOperations;
  /** The fund whose price the order waits for. */
  fond?: Fond;
  isBlocageInconnu?: boolean;
  /** What a cancellation leaves was asked for: all that follows. */
  isAnnulationConnue?: boolean;
  /** Regular payments, for a debit: absent as long as nobody knows. */
  programmes?: VersementProgramme[];
  /** All withdrawals, and the regular ones, where one can be cancelled. */
  retraits?: [uniques: Operation[], programmes: RachatProgramme[]];
  /** Where a payment to which the employer adds can be cancelled. */
  autres?: AutresVersements;
}

const TEXTES = ['journal', 'suivi', 'quor-core:operations', 'quor-core:base-juridique', 'quor-core:bdb'];

/** An operation in full: where it stands, its effect on the money, its documents. */
@Component({
  selector: 'app-detail-operation',
  imports: [
    CancelOperationComponent,
    ChronologieOperationComponent,
    DocumentsOperationComponent,
    EffetOrdreComponent,
    EtatComponent,
    FormatPipe,
    InconnusComponent,
    LexivoComponent,
    LigneEtapeComponent,
    LignesDetailComponent,
    PriceDirective,
    RouterLink,
    SansChoixComponent,
    TelephoneComponent,
    TradComponent,
  ],
  templateUrl: './detail-operation.component.html',
  styleUrl: './detail-operation.component.css',
})
export class DetailOperationComponent {
  private readonly operationService = inject(OperationService);
  private readonly contexteService = inject(ContexteOperationService);
  private readonly fonds = inject(FondService);
  private readonly versements = inject(VersementService);
  private readonly rachats = inject(RachatService);
  private readonly lexivo = inject(LexivoProvider);
  private readonly nomCas = inject(NomCasPipe);
  private readonly destroyRef = inject(DestroyRef);

  private readonly store = inject(Store);
  private readonly plans = this.store.selectSignal(DispositifsState.allDispositifs);
  private readonly individu = this.store.selectSignal(IndividuState.individu);
  private readonly nomEmployeur = this.store.selectSignal(nomEmployeur);

  /** The whole record, or its id. */
  readonly operation = input.required<Operation | string>();
  /** A linked operation was chosen, and read. */
  readonly ouvrir = output<Operation>();
  readonly annulee = output();
  readonly chargee = output<Operation>();

  protected readonly charge = signal<Charge | 'attente' | 'echec'>('attente');
  protected readonly vue = computed(() => {
    const charge = this.charge();
    return typeof charge === 'string' ? undefined : this.toVue(charge);
  });

  /** The linked operation that is being read, or could not be. */
  protected readonly liee = signal<{ id: string; isEchec?: boolean } | undefined>(undefined);

  /** Set anew to ask again: for all of it, or for what stands around an operation that is there. */
  protected readonly voulue = linkedSignal(() => ({ operation: this.operation() }));

  constructor() {
    effect((onCleanup) => {
      const { operation } = this.voulue();
      const wait = untracked(() => this.load(operation));
      onCleanup(() => wait.unsubscribe());
    });
  }

  protected lireLiee(id: string) {
    this.liee.set({ id });
    this.operationService
      .getOperation(id)
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe({
        next: (operation) => {
          this.liee.set(undefined);
          this.ouvrir.emit(operation);
        },
        error: () => this.liee.set({ id, isEchec: true }),
      });
  }

  private load(wanted: Operation | string): Subscription {
    if (this.vue()?.operation !== wanted) this.charge.set('attente');
    return (typeof wanted === 'string' ? this.operationService.getOperation(wanted) : of(wanted))
      .pipe(
        map(sansAnnulations),
        switchMap((operation) =>
          loadNamespaces(this.lexivo, [...TEXTES, getNomsPropres(operation, 'details') ?? 'journal']).pipe(
            // The operation is shown at once; what stands around it follows.
            switchMap(() => this.loadContexte(operation).pipe(startWith({ operation }))),
          ),
        ),
      )
      .subscribe({
        next: (charge) => {
          this.charge.set(charge);
          this.chargee.emit(charge.operation);
        },
        error: () => this.charge.set('echec'),
      });
  }

  private loadContexte(operation: Operation): Observable<Charge> {
    const sousJacent = getOrdreSeuil(operation)?.idSousJacent;
    const programmes$ = this.versements.getVVP().pipe(shareReplay(1));
    const autour$ = forkJoin({
      contexte: this.contexteService.load([operation]),
      fond: sousJacent ? optionnel(this.fonds.getFond(sousJacent)) : of(undefined),
      // They tell until when new money is locked, and where that of a letter goes without an answer.
      isBlocageInconnu: getPageBulletin(operation) || isArgentNeuf(operation) ? this.loadPlans() : of(false),
    });
    const annulation$ = forkJoin({
      isAnnulationConnue: of(true),
      // Only debits come back.
      programmes: isPreleve(operation.reglements?.at(0)?.type) ? optionnel(programmes$) : of([]),
      retraits: this.loadRetraits(operation),
      autres: this.loadAutresVersements(operation, programmes$),
    });
    // Nothing else waits for what a cancellation leaves.
    return combineLatest([autour$, annulation$.pipe(startWith(undefined))]).pipe(
      map(([autour, annulation]) => ({ operation, ...autour, ...annulation })),
    );
  }

  /** Answers whether they are missing. */
  private loadPlans(): Observable<boolean> {
    const plans$ = this.store.dispatch(new NewDispositifRequest()).pipe(map(() => true));
    return optionnel(plans$).pipe(map((isConnu) => !isConnu));
  }

  private loadRetraits(operation: Operation): Observable<Charge['retraits']> {
    if (!operation.operationAnnulable || getGenre(operation).ordre !== 'retrait') return of(undefined);
    return optionnel(
      forkJoin([this.operationService.getOperationsEnCours('retrait'), this.rachats.getProgrammes()]).pipe(
        map(([{ operations, isIncomplet }, programmes]) => (isIncomplet ? undefined : [operations, programmes])),
      ),
    );
  }

  private loadAutresVersements(
    operation: Operation,
    programmes$: Observable<VersementProgramme[]>,
  ): Observable<Charge['autres']> {
    if (!operation.operationAnnulable || !isAbonde(operation)) return of(undefined);
    const { idEnt } = operation;
    const requetes = [new GetEntrepriseRequest(idEnt), new SalarieContributionRequest(), new NewDispositifRequest()];
    return optionnel(
      forkJoin([
        this.operationService.getOperationsEnCours('versement'),
        programmes$,
        this.store.dispatch(requetes),
      ]).pipe(
        map(([{ operations }, programmes]) => ({
          // The employer adds to payments that are made once.
          versements: operations.filter((une) => !programmes.some((programme) => isUnDe(programme, une))),
          entreprise: this.store.selectSnapshot(EntrepriseState.getEntreprise(idEnt)),
          emploi: this.store.selectSnapshot(SalarieState.salarieDto)?.find((un) => un.idEntreprise === idEnt),
          // Who may pay nothing in makes none anew.
          plans: this.store.selectSnapshot(ordresOuverts).includes('versement') ? (this.plans() ?? []) : [],
        })),
      ),
    );
  }

  private getMotif({ codeMotifDeblocage: codeSousMotif }: Operation) {
    return codeSousMotif && this.nomCas.transform({ codeSousMotif, nomSousMotif: '' });
  }

  /** What a cancellation leaves. */
  private getSuites({ operation, contexte, retraits, autres }: Charge) {
    const { ordre } = getGenre(operation);
    if (ordre === 'arbitrage') return getSuitesArbitrage(operation, this.individu());
    if (ordre === 'versement') return getSuitesVersement(operation, autres);
    return (
      retraits && contexte?.demandes && getSuitesRetrait(operation, ...retraits, contexte.demandes, this.individu())
    );
  }

  private toVue(charge: Charge) {
    const { operation, contexte, fond, programmes, retraits, isBlocageInconnu, isAnnulationConnue } = charge;
    const programme = programmes && (programmes.find((un) => isUnDe(un, operation)) ?? null);
    const autour: ContexteOperation = contexte
      ? this.contexteService.getContexteRachat(operation, contexte)
      : { isInconnu: true };
    const suivi = getSuivi(operation, autour);
    const etapes = getEtapesOperation(operation, autour);
    const effet = getEffet(operation, this.plans(), this.individu());
    const isSeul = new Set(this.plans()?.map(({ idEntreprise }) => idEntreprise)).size < 2;
    const entreprise = isSeul ? undefined : this.nomEmployeur()(operation.idEnt);
    const hasEffet = !getLigneEtat(suivi.etat).isSansEffet && !!(effet.depart ?? effet.arrivees?.length);
    const isPerimee = suivi.etat === 'perimee';
    return {
      operation,
      // A cheque or papers that have come, or are awaited no more, are not asked for again.
      demandes: isFini(suivi) || suivi.etat === 'acceptee' ? [] : (contexte?.demandes ?? []),
      suivi,
      titre: getTitreMontant(operation, isFini(suivi), autour.warningIbanInter),
      isConnu: !!contexte,
      inconnus: [
        ...(contexte ? getInconnus(autour, suivi) : []),
        ...(isBlocageInconnu && hasEffet ? ['journal#ui.page.journal.op.blocage_inconnu'] : []),
      ],
      etapes,
      // A cancelled operation moves nothing, nor does one that waits for a choice.
      effet: hasEffet ? effet : isPerimee ? { seuil: effet.seuil } : undefined,
      isDefautADire: suivi.etat === 'passee' || (!hasEffet && isParDefaut(operation)),
      seuil: isPerimee || (!isFini(suivi) && isSeuilAttendu(operation)) ? getOrdreSeuil(operation) : undefined,
      fond,
      programme,
      suites: this.getSuites(charge),
      reguliers: retraits && getReguliers(operation, retraits[1]),
      lignes: sansEtapes(
        getLignesOperation(operation, suivi.etat, programme?.codeFrequence, entreprise, this.getMotif(operation)),
        etapes,
      ),
      liees: getLiees(operation),
      isAnnulable: isAnnulable(operation, suivi),
      isAnnulationConnue,
      isTropTard: isTropTard(operation, suivi),
    };
  }
}

/** Other operations that go with this one, each once. */
const getLiees = ({ idOpeInd, instructions = [] }: Operation) => [
  ...new Set(instructions.flatMap(({ idOpeIndInstLiee }) => idOpeIndInstLiee || []).filter((id) => id !== idOpeInd)),
];
