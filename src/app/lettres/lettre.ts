import { type HttpErrorResponse } from '@angular/common/http';
import { computed, inject, signal } from '@angular/core';
import { type Params, Router } from '@angular/router';
import { AlerteService } from '@app/core/alerte';
import { DemandesRequest } from '@app/core/demandes';
import { DispositifsState, NewDispositifRequest } from '@app/core/dispositifs';
import { EntrepriseService, EntrepriseState, GetEntrepriseRequest, type Parametres } from '@app/core/entreprise';
import { type JoursEchange } from '@app/core/fonds/fonds.model';
import { IndividuState } from '@app/core/individu';
import { isNaissanceAttendue } from '@app/core/individu/naissance';
import {
  attendReponse,
  getCleGenre,
  getCleLibelle,
  getNomsPropres,
  isComptabilisee,
  isRepris,
  type Operation,
  OperationService,
} from '@app/core/operation';
import {
  clore,
  getJourPrevu,
  getLimite,
  getPageBulletin,
  hasLettre,
  isLimitePassee,
  isSansReponse,
} from '@app/core/operation/lettres';
import { OffreLettreService } from '@app/core/operation/offre-lettre.service';
import { type OptionsPaiement, RachatService } from '@app/core/rachat';
import { getAujourdhui, getJour, isJour } from '@app/core/utils/dates';
import { type FormatType } from '@app/core/utils/format';
import { optionnel } from '@app/core/utils/optionnel';
import { loadNamespaces } from '@app/shared/texte/namespaces';
import { Store } from '@ngxs/store';
import { LexivoProvider, LexivoState } from '@vek/texts';
import { catchError, forkJoin, map, NEVER, type Observable, of, switchMap, tap, throwError } from 'rxjs';
import { type DispositifOffert, getDestinations, type Offre } from './destinations';
import { TextesLettre } from './textes-lettre';

/** The back end lists some kinds apart. */
const TYPES = { prime: undefined, amed: 'AMED', 'transfert-cet': 'CET' } as const;

/** What the letter is about, as its first page tells it. */
export interface Enjeu {
  montant?: number;
  jours?: number;
  /** Which days they are, as a text's key. */
  libelle?: string;
  lignes: { key: string; valeur?: number | string; format?: FormatType }[];
}

/** A kind of letter. */
export interface SorteLettre {
  /** The first segment of the addresses, and the namespace of the texts. */
  page: keyof typeof TYPES;
  /** `exercice`: the year that it is about. */
  getEnjeu: (operation: Operation, exercice?: string) => Enjeu;
  /** Which of the employer's plans it is about. */
  getParametresPlans?: (operation: Operation) => Parametres;
  /** The funds whose money it is about, which is sold first. */
  getVendus?: () => string[];
  /** It can be answered as it stands, whatever the employer's plans are. */
  isSansPlan?: (operation: Operation) => boolean;
  /** An employer may have words of its own for it. */
  hasMots?: boolean;
}

/** A letter of the employer, open or not: what it says, until when, and what its employer offers. */
export class Lettre {
  private readonly store = inject(Store);
  private readonly router = inject(Router);
  private readonly lexivo = inject(LexivoProvider);
  private readonly mots = inject(TextesLettre);
  private readonly operationService = inject(OperationService);
  private readonly entrepriseService = inject(EntrepriseService);
  private readonly rachatService = inject(RachatService);
  private readonly offres = inject(OffreLettreService);
  private readonly alertes = inject(AlerteService);

  readonly id = signal('');
  readonly operation = signal<Operation | undefined>(undefined);
  /** The letter that was asked for last; another may be opened meanwhile. */
  private readonly idChargee = signal('');
  readonly isChargee = computed(() => this.idChargee() === this.id());

  constructor(private readonly sorte: SorteLettre) {}

  get page() {
    return this.sorte.page;
  }

  /** The name of the letter on the home. */
  readonly nom = computed(() => {
    const operation = this.operation();
    return operation ? getCleLibelle(operation, 'listes') : '';
  });
  /** The word for its kind, where it has no name. */
  readonly genre = computed(() => getCleGenre(this.operation() ?? { type: 'autre' }));
  readonly nomEntreprise = computed(() => this.operation()?.operationCollective?.nomEntreprise ?? '');
  readonly enjeu = computed(() => {
    const operation = this.operation();
    const { dateDebutExercice, dateFinExercice } = operation?.operationCollective ?? {};
    const exercice = [dateDebutExercice, dateFinExercice].map((jour) => this.mots.format(jour, 'date'));
    return operation && this.sorte.getEnjeu(operation, dateDebutExercice && exercice.join(' – '));
  });
  /** The amount or the number of days is known. */
  readonly isChiffree = computed(() => !!(this.enjeu()?.jours ?? this.enjeu()?.montant));

  readonly limite = computed(() => {
    const operation = this.operation();
    const limite = operation && getLimite(operation);
    return isJour(limite) ? limite : undefined;
  });
  /** The letter waits for an answer. */
  readonly isOuverte = computed(() => {
    const operation = this.operation();
    return !!operation && attendReponse(operation) && !isLimitePassee(operation);
  });
  /** What became of one that asks for nothing any more: without an answer its default holds. */
  readonly etat = computed(() => {
    const operation = this.operation();
    if (!operation || this.isOuverte()) return undefined;
    if (isSansReponse(operation)) return 'defaut';
    if (isRepris(operation)) return 'annule';
    return isComptabilisee(operation) || isLimitePassee(operation) ? 'traite' : 'repondu';
  });
  readonly isRepondue = computed(() => ['repondu', 'traite'].includes(this.etat() ?? ''));
  /** When the answer is carried out; a day that has passed tells nothing. */
  readonly comptabilisation = computed(() => {
    const operation = this.operation();
    const jour = operation && getJourPrevu(operation);
    return jour && getJour(jour) > getJour(getAujourdhui()) ? jour : undefined;
  });

  readonly individu = this.store.selectSignal(IndividuState.individu);
  private readonly plans = this.store.selectSignal(DispositifsState.allDispositifs);
  readonly tenus = computed(() => this.plans() ?? []);
  private readonly entreprises = this.store.selectSignal(EntrepriseState.getAllEntreprises);
  readonly entreprise = computed(() =>
    this.entreprises().find(({ idEntreprise }) => idEntreprise === this.operation()?.idEnt),
  );
  /** Some employers have no tax estimated. */
  readonly isImpotMontre = computed(() => !this.entreprise()?.habilitationEntreprise.flagMasquerOptimiseurFiscal);
  private readonly offre = signal<readonly DispositifOffert[] | undefined>(undefined);
  readonly dispositifs = computed(() =>
    (this.offre() ?? []).map((offert) => ({ ...offert, nomEntreprise: this.nomEntreprise() })),
  );
  readonly isOffreInconnue = computed(() => !this.offre());
  readonly options = signal<OptionsPaiement | undefined>(undefined);
  /** Other bonuses that wait for an answer; absent where nobody knows. */
  readonly autres = signal<readonly Operation[] | undefined>(undefined);
  /** All letters that can be answered, or answered anew. */
  readonly ouvertes = signal<readonly Operation[]>([]);
  /** What it pays out waits until the saver's birth data are checked; absent where nobody knows. */
  readonly isRetenue = signal<boolean | undefined>(undefined);
  /** The days on which an answer is carried out; absent where nobody tells. */
  readonly jours = signal<JoursEchange | undefined>(undefined);
  /** As the saver knows them. */
  getDestinations(offres: readonly Offre[]) {
    return getDestinations(offres, this.dispositifs(), this.tenus(), this.individu(), this.jours()?.achats);
  }

  ouvrir(id: string) {
    if (id !== this.id()) {
      this.operation.set(undefined);
      this.autres.set(undefined);
      this.offre.set(undefined);
      this.options.set(undefined);
      this.jours.set(undefined);
      this.isRetenue.set(undefined);
    }
    this.id.set(id);
  }

  load(): Observable<unknown> {
    return forkJoin([
      loadNamespaces(this.lexivo, this.textes()),
      this.decouvrir(),
      this.store.dispatch(new NewDispositifRequest()),
      optionnel(this.store.dispatch(new DemandesRequest())),
    ]).pipe(switchMap(() => this.loadJours()));
  }

  /** The letter as it stands now, with what its employer offers: all is asked for at once, as it may be about to close. */
  relire(): Observable<unknown> {
    if (!this.isOuverte()) return this.decouvrir().pipe(switchMap(() => this.loadJours()));
    return forkJoin([this.lire(), this.loadOffre(this.operation()!), this.loadJours()]).pipe(
      tap(([operation]) => this.noter(operation)),
    );
  }
  /** What its employer offers is asked for once the letter says who wrote it. */
  private decouvrir(): Observable<unknown> {
    return this.lire().pipe(
      switchMap((operation) => (operation ? this.loadOffre(operation) : of(undefined)).pipe(map(() => operation))),
      tap((operation) => this.noter(operation)),
    );
  }
  private noter(operation?: Operation) {
    this.operation.set(operation);
    this.idChargee.set(this.id());
  }
  /** Another kind of letter has its own page. */
  private lire(): Observable<Operation | undefined> {
    return this.operationService.getBulletinOptions(TYPES[this.page]).pipe(
      tap((formulaires) => this.ouvertes.set(formulaires)),
      switchMap((formulaires) => {
        const ouvert = formulaires.find(({ idOpeInd }) => idOpeInd === this.id());
        return ouvert ? of(ouvert) : this.getClose();
      }),
      switchMap((operation) => {
        const page = operation && getPageBulletin(operation);
        if (!page || page[1] === this.page) return of(operation);
        this.router.navigate(page, { replaceUrl: true });
        return NEVER;
      }),
    );
  }
  /** After its deadline it is an operation like any other. */
  private getClose(): Observable<Operation | undefined> {
    return this.operationService.getOperation(this.id()).pipe(
      map(clore),
      catchError((failure: HttpErrorResponse) =>
        [403, 404].includes(failure.status) ? of(undefined) : throwError(() => failure),
      ),
    );
  }

  /** Without an answer what was known holds. */
  private loadJours(): Observable<unknown> {
    const operation = this.operation();
    if (!operation || !this.isOuverte()) return of(undefined);
    const offerts = [...this.dispositifs().flatMap((plan) => plan.fondsAutorises), ...(operation.instructions ?? [])];
    return this.offres
      .getJours(operation, offerts, this.sorte.getVendus?.())
      .pipe(tap((jours) => jours && this.jours.set(jours)));
  }

  /** Loads the data of the employer that wrote. */
  private loadOffre(operation: Operation): Observable<unknown> {
    const noms = getNomsPropres(operation, 'listes');
    return forkJoin([
      noms ? loadNamespaces(this.lexivo, [noms]) : of(true),
      this.loadMots(operation),
      this.loadEntreprise(operation),
      this.loadDispositifs(operation),
      this.loadOptions(operation),
      this.loadRetenue(),
      this.loadAutres(operation),
    ]);
  }
  /** Where money can go. Who can do without keeps what was known. */
  loadDispositifs(operation = this.operation()!): Observable<unknown> {
    const codeLangueIso2 = this.store.selectSnapshot(LexivoState.languageCode).toUpperCase();
    const parametres = { codeLangueIso2, ...this.sorte.getParametresPlans?.(operation) };
    const offre$ = this.entrepriseService.getDispositifs(operation.idEnt, parametres);
    return (this.sorte.isSansPlan?.(operation) ? optionnel(offre$) : offre$).pipe(
      tap((offre) => offre && this.offre.set(offre.dispositifs)),
    );
  }
  /**
   * How it can be paid out. Without an answer what was known holds; else the employer is taken not to pay, and the saver says
   * where the money shall arrive.
   */
  loadOptions({ idEnt } = this.operation()!): Observable<unknown> {
    return optionnel(this.rachatService.getOptionsPaiement(idEnt)).pipe(
      tap((options) => options && this.options.set(options)),
    );
  }
  /** A letter can be answered without it. */
  loadEntreprise({ idEnt } = this.operation()!): Observable<unknown> {
    return optionnel(this.store.dispatch(new GetEntrepriseRequest(idEnt)));
  }
  private loadAutres({ idOpeInd }: Operation): Observable<unknown> {
    const autres$ = this.page === 'prime' ? this.operationService.getOperationsConcomitantes(idOpeInd) : of([]);
    return optionnel(autres$).pipe(tap((autres) => autres && this.autres.set(autres)));
  }
  private loadRetenue(): Observable<unknown> {
    const alertes$ = isNaissanceAttendue(this.individu()) ? this.alertes.getAlertesDeCode('COMM-OFAC') : of([]);
    return optionnel(alertes$).pipe(tap((alertes) => alertes && this.isRetenue.set(alertes.length > 0)));
  }

  readonly textes = () => [
    'bulletin',
    'prime',
    'quor-core:prime',
    'amed',
    'journal',
    'suivi',
    'quor-core:operations',
    this.page,
  ];

  /** Words of this employer alone: given back when the saver leaves its letter. */
  private rendreMots: (() => void)[] = [];
  private loadMots({ codeEnt = '' }: Operation): Observable<unknown> {
    if (!this.sorte.hasMots) return of(undefined);
    const siens = ['bulletin', this.page];
    return (codeEnt ? loadNamespaces(this.lexivo, [...siens, codeEnt]) : of(false)).pipe(
      tap((isLoaded) => {
        this.fermer();
        if (isLoaded) this.rendreMots = siens.map((ns) => this.lexivo.surcharger(ns, codeEnt));
      }),
    );
  }
  fermer() {
    for (const rendre of this.rendreMots) rendre();
    this.rendreMots = [];
  }

  adresse(page = '', queryParams: Params = {}): string {
    const segments = ['/', this.page, this.id(), ...page.split('/').filter(Boolean)];
    return this.router.serializeUrl(this.router.createUrlTree(segments, { queryParams }));
  }
  /** The home, once the letter was read. Without one it has a single address: the way back leads there once. */
  readonly accueil = computed(() => {
    const operation = this.operation();
    return this.adresse('', operation && !hasLettre(operation) ? {} : { letterIsRead: true });
  });
}
