import { Component, computed, effect, inject, input, output, signal, untracked } from '@angular/core';
import { RouterLink } from '@angular/router';
import { getPageBulletin } from '@app/core/operation/bulletin.model';
import { type Fond, FondService, type FondVl } from '@app/core/fonds';
import {
  casGestionsRachatEnCours,
  type ContexteRachat,
  getEtapesArbitrage,
  getEtapesRachat,
  getEtat,
  getNomsPropres,
  getOrdreSeuil,
  opArbitrageToTimeline,
  type Operation,
  OperationService,
  opRachatToTimeline,
  sansAnnulations,
} from '@app/core/operation';
import { catchError, forkJoin, map, type Observable, of, startWith, type Subscription, switchMap } from 'rxjs';
import { LexivoProvider } from '@vek/texts';
import { LexivoComponent, TradComponent } from '../../texte';
import { loadNamespaces } from '../../texte/namespaces';
import { PriceDirective } from '../../texte/price.directive';
import { EtatComponent } from '../etat.component';
import { CancelOperationComponent } from './cancel-operation.component';
import { ChronologieOperationComponent } from './chronologie-operation.component';
import { ContexteOperationService, type ContexteOperations } from './contexte-operation.service';
import { DocumentsOperationComponent } from './documents-operation.component';
import { getLignesOperation, getMontantPrincipal } from './lignes-operation';
import { LignesDetailComponent } from './lignes-detail.component';
import { MouvementsOperationComponent } from './mouvements-operation.component';

interface Charge {
  operation: Operation;
  contexte?: ContexteOperations;
  fond?: Fond;
}

const TEXTES = ['journal', 'suivi', 'quor-core:operations', 'quor-core:base-juridique'];
/** What is booked, or cancelled already, can't be taken back. */
const FINIES = ['CPTA', 'OK', 'ANNULE'];
/** Transfers of these kinds are told in euros. */
const EN_EUROS = ['GAG_CASH', 'PER_CASH'];

/** What became of an operation: where it stands, what it moves, what it costs, what proves it. */
@Component({
  selector: 'app-detail-operation',
  imports: [
    CancelOperationComponent,
    ChronologieOperationComponent,
    DocumentsOperationComponent,
    EtatComponent,
    LexivoComponent,
    LignesDetailComponent,
    MouvementsOperationComponent,
    PriceDirective,
    RouterLink,
    TradComponent,
  ],
  templateUrl: './detail-operation.component.html',
  styleUrl: './detail-operation.component.css',
})
export class DetailOperationComponent {
  private readonly operationService = inject(OperationService);
  private readonly contexteService = inject(ContexteOperationService);
  private readonly fonds = inject(FondService);
  private readonly lexivo = inject(LexivoProvider);

  /** The whole record, or its id. */
  readonly operation = input.required<Operation | string>();
  /** Shown before the order leaves, with the way in which it will be paid. */
  readonly fromSimulation = input(false);
  readonly modeReglement = input<string>();
  /** A linked operation was chosen, by its id. */
  readonly ouvrir = output<string>();
  readonly annulee = output();
  readonly chargee = output<Operation>();

  protected readonly charge = signal<Charge | 'attente' | 'echec'>('attente');
  protected readonly vue = computed(() => {
    const charge = this.charge();
    return typeof charge === 'string' ? undefined : this.toVue(charge);
  });

  protected readonly essai = signal(1);

  constructor() {
    effect((onCleanup) => {
      this.essai();
      const wanted = this.operation();
      const wait = untracked(() => this.load(wanted));
      onCleanup(() => wait.unsubscribe());
    });
  }

  private load(wanted: Operation | string): Subscription {
    this.charge.set('attente');
    return (typeof wanted === 'string' ? this.operationService.getOperation(wanted) : of(wanted))
      .pipe(
        map(sansAnnulations),
        switchMap((operation) =>
          loadNamespaces(this.lexivo, [...TEXTES, getNomsPropres(operation, 'TALVIRE') ?? 'journal']).pipe(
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
    return forkJoin({
      operation: of(operation),
      contexte: this.contexteService.load([operation]),
      fond: sousJacent ? this.fonds.getFond(sousJacent).pipe(catchError(() => of(undefined))) : of(undefined),
    });
  }

  private toVue({ operation, contexte, fond }: Charge) {
    const fromSimulation = this.fromSimulation();
    const contexteRachat: ContexteRachat = contexte
      ? { ...this.contexteService.getContexteRachat(operation, contexte), fromSimulation }
      : { isInconnu: true, fromSimulation };
    const { type, operationCollective } = operation;
    const isEnEuros = ['SOUS', 'OST'].includes(type) || EN_EUROS.includes(operationCollective?.sousType ?? '');
    return {
      operation,
      demandes: contexte?.demandes ?? [],
      fond,
      etat: getEtat(operation.statut, contexteRachat.ds),
      principal: getMontantPrincipal(operation, fromSimulation),
      hasEtapes: hasEtapes(operation),
      etapes: contexte && getEtapes(operation, contexte.fondsVl, contexteRachat),
      lignes: getLignesOperation(operation, contexteRachat),
      affichage: isEnEuros ? ('montant' as const) : ('parts' as const),
      liees: getLiees(operation),
      /** A letter of the employer that waits for an answer. */
      aRepondre: operation.statut === 'EN_COURS' ? getPageBulletin(operation) : undefined,
      /** The request that waits for papers. */
      piecesAttendues: contexteRachat.ds?.statut === 'ATT_PJ' ? contexteRachat.ds.id : undefined,
      isAnnulable: !!operation.operationAnnulable && !fromSimulation && !FINIES.includes(operation.statut),
      hasMouvements: hasMouvements(operation),
    };
  }
}

/** A form that waits for its answer moves nothing yet. */
const hasMouvements = ({ instructions = [], statut, casDeGestion }: Operation) =>
  !!instructions.length && statut !== 'EN_COURS' && casDeGestion !== 'REAJUS';

/** A switch or a withdrawal goes through stages, unless it was cancelled. */
const hasEtapes = ({ type, statut, casDeGestion = '' }: Operation) =>
  statut !== 'ANNULE' && (type === 'ARB' || casGestionsRachatEnCours.includes(casDeGestion));

function getEtapes(operation: Operation, fondsVl: FondVl[], contexte: ContexteRachat) {
  if (operation.type === 'ARB') return getEtapesArbitrage(operation, opArbitrageToTimeline(fondsVl, operation));
  const { ds, warningIban, mtRetentionRachat } = contexte;
  return getEtapesRachat(operation, opRachatToTimeline(operation, ds, warningIban, mtRetentionRachat), contexte);
}

/** Other operations that go with this one, each once. */
const getLiees = ({ idOpeInd, instructions = [] }: Operation) => [
  ...new Set(instructions.flatMap(({ idOpeIndInstLiee }) => idOpeIndInstLiee || []).filter((id) => id !== idOpeInd)),
];
