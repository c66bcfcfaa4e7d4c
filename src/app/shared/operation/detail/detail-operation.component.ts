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
import { nomEmployeur } from '@app/core/entreprise/nom-employeur';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { type Fond, FondService } from '@app/core/fonds';
import {
  type ContexteOperation,
  getEffet,
  getEtapesOperation,
  getLigneEtat,
  getNomsPropres,
  getOrdreSeuil,
  getSuivi,
  isAnnulable,
  isArgentNeuf,
  isFini,
  isSeuilAttendu,
  isTropTard,
  type Operation,
  OperationService,
  sansAnnulations,
} from '@app/core/operation';
import { getPageBulletin, isParDefaut } from '@app/core/operation/lettres';
import { getReguliers } from '@app/core/operation/suite-annulation';
import { DispositifsState, NewDispositifRequest } from '@app/core/dispositifs';
import { Store } from '@ngxs/store';
import { SansChoixComponent } from '../sans-choix.component';
import { type AutresOrdres, SuitesService } from '../suites.service';
import { IndividuState } from '@app/core/individu';
import { optionnel } from '@app/core/utils/optionnel';
import { isUnDe } from '@app/core/versement/versement.service';
import { LexivoProvider } from '@vek/texts';
import { combineLatest, forkJoin, map, type Observable, of, startWith, type Subscription, switchMap } from 'rxjs';
import { InconnusComponent } from '../../messages/inconnus.component';
import { TelephoneComponent } from '../../messages/telephone.component';
import { EffetOrdreComponent } from '../../flux/effet/effet-ordre.component';
import { LexivoDirective, TradComponent } from '../../texte';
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
  /** What a cancellation may leave something to: absent as long as it was not asked for. */
  autres?: AutresOrdres;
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
    LexivoDirective,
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
  private readonly suites = inject(SuitesService);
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
    const autour$ = forkJoin({
      contexte: this.contexteService.load([operation]),
      fond: sousJacent ? optionnel(this.fonds.getFond(sousJacent)) : of(undefined),
      // They tell until when new money is locked, and where that of a letter goes without an answer.
      isBlocageInconnu: getPageBulletin(operation) || isArgentNeuf(operation) ? this.loadPlans() : of(false),
    });
    // Nothing else waits for what a cancellation leaves.
    return combineLatest([autour$, this.suites.load(operation).pipe(startWith(undefined))]).pipe(
      map(([autour, autres]) => ({ operation, ...autour, autres })),
    );
  }

  /** Answers whether they are missing. */
  private loadPlans(): Observable<boolean> {
    const plans$ = this.store.dispatch(new NewDispositifRequest()).pipe(map(() => true));
    return optionnel(plans$).pipe(map((isConnu) => !isConnu));
  }

  private getMotif({ codeMotifDeblocage: codeSousMotif }: Operation) {
    return codeSousMotif && this.nomCas.transform({ codeSousMotif, nomSousMotif: '' });
  }

  private toVue(charge: Charge) {
    const { operation, contexte, fond, autres, isBlocageInconnu } = charge;
    const { versementsReguliers: reguliers, programmes, retraits } = autres ?? {};
    const programme = reguliers && (reguliers.find((un) => isUnDe(un, operation)) ?? null);
    const autour: ContexteOperation = contexte
      ? this.contexteService.getContexteRachat(operation, contexte)
      : { isInconnu: true };
    const suivi = getSuivi(operation, autour);
    const etapes = getEtapesOperation(operation, autour);
    const effet = getEffet(operation, this.plans(), this.individu());
    // All that was held under this one may be gone.
    const isSeul = this.plans()?.length && this.plans()!.every(({ idEntreprise }) => idEntreprise === operation.idEnt);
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
      suites: [
        ...(contexte ? this.contexteService.getRetenueRendu(operation, contexte) : []),
        ...this.suites.getSuites(operation, { ...autres, demandes: contexte?.demandes }),
      ],
      reguliers: retraits && programmes && getReguliers(operation, programmes),
      lignes: sansEtapes(
        getLignesOperation(operation, suivi.etat, programme?.codeFrequence, entreprise, this.getMotif(operation)),
        etapes,
      ),
      liees: getLiees(operation),
      isAnnulable: isAnnulable(operation, suivi),
      isAnnulationConnue: !!autres,
      isTropTard: isTropTard(operation, suivi),
    };
  }
}

/** Other operations that go with this one, each once. */
const getLiees = ({ idOpeInd, instructions = [] }: Operation) => [
  ...new Set(instructions.flatMap(({ idOpeIndInstLiee }) => idOpeIndInstLiee || []).filter((id) => id !== idOpeInd)),
];
