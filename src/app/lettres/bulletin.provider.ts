import { computed, inject, Injectable, Injector, runInInjectionContext, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { NavigationEnd, type Params, Router } from '@angular/router';
import { type Alerte, type Categorie } from '@app/core/alerte';
import { type BulletinEnregistre, getLimite } from '@app/core/operation/bulletin.model';
import { type Destination, type DispositifOffert, proposerFonds } from './destinations';
import { DemandesRequest } from '@app/core/demandes';
import { DispositifsState, isProfilComplet, NewDispositifRequest } from '@app/core/dispositifs';
import { EntrepriseService, EntrepriseState, GetALLEntrepriseRequest, type Parametres } from '@app/core/entreprise';
import { type EffetOrdre, type Texte, Flux } from '@app/core/flux';
import { getCleFonds, getFondsChoisis } from '@app/core/fonds';
import { IndividuState } from '@app/core/individu';
import { type Operation, OperationService } from '@app/core/operation';
import { type OptionsPaiement, RachatService } from '@app/core/rachat';
import { type CredentialOrSMSCode } from '@app/core/security';
import { getAujourdhui, getJour, getLatest } from '@app/core/utils/dates';
import { optionnel } from '@app/core/utils/optionnel';
import { isPercol } from '@app/core/dispositifs/familles';
import { getSomme } from '@app/core/utils/money';
import { getTotal, type LigneRepartition, type Repartition } from '@app/core/utils/repartition';
import { type Support } from '@app/core/versement';
import { AvertissementsFondsService } from '@app/shared/fonds/avertissements-fonds.service';
import { ComptePaiementService } from '@app/shared/identite/iban/compte-paiement.service';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { TranslatePipe } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { LexivoState, LexivoProvider } from '@vek/comp';
import { filter, forkJoin, map, type Observable, of, switchMap, tap } from 'rxjs';
import { type Enjeu, type Placement, type ReponsesBulletin } from './textes-bulletin';

/**
 * An answer to a letter of the employer, as its steps see it. Each kind of letter has a provider of its own, which says
 * what is at stake, which plans take it, and what the order is. Every letter has its own answers.
 */
@Injectable()
export abstract class BulletinProvider<R extends ReponsesBulletin = ReponsesBulletin> {
  protected readonly store = inject(Store);
  protected readonly router = inject(Router);
  protected readonly translate = inject(TranslatePipe);
  protected readonly format = inject(FormatPipe);
  protected readonly lexivo = inject(LexivoProvider);
  private readonly injector = inject(Injector);
  private readonly operationService = inject(OperationService);
  private readonly entrepriseService = inject(EntrepriseService);
  private readonly rachatService = inject(RachatService);
  private readonly avertissements = inject(AvertissementsFondsService);

  /** The first segment of the addresses, and the namespace of the texts. */
  abstract readonly page: 'prime' | 'amed' | 'transfert-cet';
  protected abstract readonly type: 'AMED' | 'CET' | undefined;
  protected abstract readonly etapes: (keyof R)[];
  /** Where the notices about funds stand. */
  abstract readonly notices: Categorie;

  abstract readonly enjeu: () => Enjeu | undefined;
  /** The plans that can take something. */
  abstract readonly destinations: () => readonly Destination[];
  /** The pages that ask something, in their order, from the first after the home to the one that sends. */
  protected abstract readonly chemin: () => readonly string[];
  /** The page that asks for the plans. */
  protected abstract readonly pagePlans: string;
  /** What must be shared out over the plans, in euros or days. */
  abstract readonly aPlacer: () => number;
  abstract readonly effet: () => EffetOrdre;
  /** What the saver must tick, as keys of texts. */
  abstract readonly consentements: () => readonly string[];
  /** The general consent: the funds' documents were read. */
  readonly isAccordDemande: boolean = true;
  /** What the saver must know before confirming. */
  readonly alertes: () => readonly Texte[] = () => [];
  /** What belongs to the figures of the recap. */
  readonly note: () => Texte | undefined = () => undefined;
  /** What the account keeper says on the way. */
  readonly messages = signal<Partial<Record<'bandeau' | 'haut' | 'recap', Alerte[]>> | undefined>(undefined);
  /** Topic of the questions that savers ask. */
  abstract readonly faq: () => string;
  abstract envoyer(proof: CredentialOrSMSCode): Observable<BulletinEnregistre>;

  // The letter

  readonly id = signal('');
  private readonly tous = new Map<string, Flux<R, BulletinEnregistre>>();
  private readonly formulaires = signal<Operation[]>([]);
  readonly operation = computed(() => this.formulaires().find(({ idOpeInd }) => idOpeInd === this.id()));
  readonly limite = computed(() => {
    const operation = this.operation();
    return operation && getLimite(operation);
  });
  /** It waits for an answer. */
  readonly isOuvert = computed(() => this.operation()?.statut === 'EN_COURS');
  readonly nomEntreprise = computed(() => this.operation()?.operationCollective?.nomEntreprise ?? '');

  ouvrir(id: string) {
    if (!this.tous.has(id)) {
      const flux = runInInjectionContext(
        this.injector,
        () => new Flux<R, BulletinEnregistre>(`${this.page}/${id}`, this.etapes),
      );
      this.tous.set(id, flux);
    }
    this.id.set(id);
  }
  get flux() {
    return this.tous.get(this.id())!;
  }
  readonly reponses = computed(() => this.flux.reponses());

  readonly individu = this.store.selectSignal(IndividuState.individu);
  readonly tenus = computed(() => this.plans() ?? []);
  private readonly plans = this.store.selectSignal(DispositifsState.allDispositifs);
  private readonly entreprises = this.store.selectSignal(EntrepriseState.getAllEntreprises);
  readonly entreprise = computed(() =>
    this.entreprises().find(({ idEntreprise }) => idEntreprise === this.operation()?.idEnt),
  );
  protected readonly dispositifs = signal<readonly DispositifOffert[]>([]);
  readonly options = signal<OptionsPaiement | undefined>(undefined);
  private readonly isAvertisConnus = signal(false);

  load(): Observable<unknown> {
    this.isAvertisConnus.set(false);
    return forkJoin([
      this.loadTextes(...this.textes()),
      this.loadFormulaires(),
      this.store.dispatch([new NewDispositifRequest(), new GetALLEntrepriseRequest()]),
      optionnel(this.store.dispatch(new DemandesRequest())),
      optionnel(this.avertissements.charger(this.notices).pipe(tap(() => this.isAvertisConnus.set(true)))),
    ]).pipe(
      switchMap(() => {
        const operation = this.operation();
        return operation ? this.loadOperation(operation) : of(undefined);
      }),
    );
  }

  loadFormulaires(): Observable<unknown> {
    return this.operationService
      .getBulletinOptions(this.type)
      .pipe(tap((formulaires) => this.formulaires.set(formulaires)));
  }

  readonly textes = () => ['bulletin', 'prime', 'journal', 'quor-core:operations', this.page];
  /** What is told of plans is worked out with its texts. Answers whether they came. */
  protected loadTextes(...ns: string[]): Promise<boolean> {
    return new Promise((resolve) => this.lexivo.loadNamespaces(ns, (error) => resolve(!error)));
  }

  /** What depends on the employer that wrote. */
  protected loadOperation(operation: Operation): Observable<unknown> {
    const codeLangueIso2 = this.store.selectSnapshot(LexivoState.languageCode).toUpperCase();
    return forkJoin([
      this.entrepriseService
        .getDispositifs(operation.idEnt, { codeLangueIso2, ...this.getParametresPlans(operation) })
        .pipe(tap(({ dispositifs }) => this.dispositifs.set(dispositifs))),
      // Without an answer the employer is taken not to pay: the saver then says where the money shall arrive.
      optionnel(this.rachatService.getOptionsPaiement(operation.idEnt)).pipe(
        tap((options) => this.options.set(options)),
      ),
    ]);
  }
  /** Which of the employer's plans the letter is about. */
  protected abstract getParametresPlans(operation: Operation): Parametres;

  /** What was answered can still be answered. */
  isOffert(): boolean {
    const offerts = this.lignesPlans().map(({ cle }) => cle);
    return this.isOuvert() && Object.keys(this.reponses().plans ?? {}).every((cle) => offerts.includes(cle));
  }

  // The way through

  async commencer() {
    this.repondreSeuls();
    await this.router.navigateByUrl(this.chemin()[0]);
  }

  readonly url = toSignal(
    this.router.events.pipe(
      filter((event) => event instanceof NavigationEnd),
      map(() => this.router.url),
    ),
    { initialValue: this.router.url },
  );
  adresse(page = '', queryParams: Params = {}): string {
    const segments = ['/', this.page, this.id(), ...page.split('/').filter(Boolean)];
    return this.router.serializeUrl(this.router.createUrlTree(segments, { queryParams }));
  }
  /** The home, once the letter was read. */
  readonly accueil = computed(() => this.adresse('', { letterIsRead: true }));

  /** The first page that still asks something, else the last. */
  getAFaire(): string {
    const { plans, fonds = {} } = this.reponses();
    if (this.aPlacer() && !plans) return this.adresse(this.pagePlans);
    const ouvertes = this.actives().filter((active) => !fonds[active.cle] && !this.isSeul(active));
    return ouvertes.length ? this.getPageFonds(ouvertes[0]) : this.chemin().at(-1)!;
  }

  /** Where the opened step stands, and which comes before it. */
  readonly place = computed(() => {
    const chemin = this.chemin();
    const place = chemin.indexOf(this.url());
    // A step that was passed is opened from the last one, and leads back there.
    const retour = place < 0 ? this.getAFaire() : (chemin[place - 1] ?? this.accueil());
    return {
      numero: place < 0 ? chemin.length : place + 1,
      total: chemin.length,
      retour: this.router.parseUrl(retour),
    };
  });

  /** To the next page that asks something. What has one possible answer is answered on the way. */
  async avancer() {
    const place = this.chemin().indexOf(this.url());
    this.repondreSeuls();
    await this.router.navigateByUrl(place < 0 ? this.getAFaire() : this.chemin()[place + 1]);
  }

  private repondreSeuls() {
    const [seule, autre] = this.lignesPlans();
    const total = this.aPlacer();
    if (seule && !autre && total && !this.reponses().plans) this.repondre({ plans: { [seule.cle]: total } });
    const fonds: Record<string, Repartition> = { ...this.reponses().fonds };
    for (const destination of this.actives().filter((active) => this.isSeul(active))) {
      const [ligne] = destination.fonds;
      fonds[destination.cle] = this.toutSur(getCleFonds(ligne), this.getMontant(destination.cle));
    }
    if (this.reponses().plans) this.repondre({ fonds });
  }
  protected repondre(reponse: ReponsesBulletin) {
    this.flux.repondre(reponse as Partial<R>);
  }
  private toutSur(cle: string, montant?: number): Repartition {
    return montant === undefined
      ? { unite: 'pourcentage', lignes: { [cle]: 100 } }
      : { unite: 'euros', lignes: { [cle]: montant } };
  }

  protected readonly isRecap = computed(() => this.url() === this.chemin().at(-1));

  // Plans and funds

  readonly actives = computed(() => this.destinations().filter(({ cle }) => (this.reponses().plans?.[cle] ?? 0) > 0));
  /** Collective retirement plans ask where the saver is taxed. */
  protected readonly isRetraiteCollective = computed(() => this.actives().some(({ libelle }) => isPercol(libelle)));
  readonly lignesPlans = computed<LigneRepartition[]>(() => this.destinations().map((plan) => this.toLigne(plan)));
  protected toLigne({ cle, libelle, seuil, blocage }: Destination): LigneRepartition {
    return { cle, libelle, detail: this.direBlocage(blocage), min: seuil && Math.min(seuil, this.aPlacer()) };
  }

  /** The euros that a plan takes; absent for days that have no price. */
  getMontant(cle: string): number | undefined {
    return this.reponses().plans?.[cle] ?? 0;
  }

  /** Its only fund has nothing to say first, and a piloted plan knows how it is run. */
  isSeul({ fonds, pilotes }: Destination): boolean {
    const [seul, autre] = fonds;
    return !!seul && !autre && pilotes.every(isProfilComplet) && this.isAvertisConnus() && !this.isFerme(seul);
  }
  protected abstract getPageFonds(destination: Destination): string;
  protected readonly pagesFonds = computed(() =>
    this.actives()
      .filter((active) => !this.isSeul(active))
      .map((active) => this.getPageFonds(active)),
  );
  /** The plan whose funds are being chosen. */
  readonly ouverte = computed(() => this.actives().find((active) => this.getPageFonds(active) === this.url()));

  /** What was shared out in a plan, or what stands there first. */
  getRepartition(destination: Destination): Repartition {
    const donnee = this.reponses().fonds?.[destination.cle];
    if (donnee) return donnee;
    const montant = this.getMontant(destination.cle);
    const unite = montant === undefined ? 'pourcentage' : 'euros';
    const fonds = destination.fonds.filter((fond) => !this.isFerme(fond));
    const total = getTotal(montant, { unite }) ?? 0;
    return { unite, lignes: proposerFonds(total, fonds, this.parDefaut()) };
  }
  /** How a fund says that it gets a bonus without a choice. */
  protected readonly parDefaut: () => 'pourcentageDefautINT' | 'pourcentageDefautRSP' = () => 'pourcentageDefautINT';

  readonly placements = computed(() =>
    this.actives().map((destination): Placement => {
      const montant = this.getMontant(destination.cle);
      const repartition = this.getRepartition(destination);
      return { destination, montant, repartition, fonds: this.getFonds(destination, repartition) };
    }),
  );
  /** The funds that take something, with their euros; in percent where days have no price. */
  getFonds({ cle, fonds }: Destination, repartition: Repartition) {
    return getFondsChoisis(this.getMontant(cle) ?? 100, repartition, fonds);
  }

  /** Called before the saver leaves the funds of a plan. */
  avantSuite(_destination: Destination, _repartition: Repartition): Observable<unknown> {
    return of(undefined);
  }

  /** Its notice was not accepted yet. */
  isFerme(fonds: Support) {
    return !this.flux.avertis().includes(fonds.idFonds) && this.avertissements.has(fonds, this.notices);
  }

  repondrePlans({ lignes }: Repartition) {
    this.repondre({ plans: Object.fromEntries(Object.entries(lignes).filter(([, part]) => part > 0)) });
  }
  repondreFonds(destination: Destination, repartition: Repartition) {
    this.repondre({ fonds: { ...this.reponses().fonds, [destination.cle]: repartition } });
  }

  // What is told of the order

  direBlocage(blocage?: string): string | undefined {
    if (!blocage) return undefined;
    const key = `bulletin#bulletin.blocage.${blocage === 'retraite' ? 'retraite' : 'date'}`;
    return this.dire({ key, interpolation: { date: this.format.transform(blocage, 'date', 'longDate') } });
  }

  /** Where the money is placed, with what is added to each fund. */
  protected getArrivees(getAjout: (fonds: Support) => number = () => 0): NonNullable<EffetOrdre['arrivees']> {
    return this.placements().map(({ destination, ...placement }) => {
      const fonds = placement.fonds.map((fond) => ({
        ...this.toFondsDit(destination, fond),
        montant: getSomme([fond.montant, getAjout(fond)]),
      }));
      return {
        type: 'place',
        libelle: destination.libelle,
        detail: this.direBlocage(destination.blocage),
        montant: getSomme(fonds.map(({ montant }) => montant)),
        fonds,
      };
    });
  }
  /** A piloted plan is told by its profile. */
  toFondsDit({ pilotes }: Destination, fonds: Support): Support {
    const plan = pilotes.find(({ idDispositif }) => idDispositif === fonds.idDispositif);
    if (!plan) return fonds;
    const profil = plan.profilePilotageDto?.profilDeRisque ?? '';
    return {
      ...fonds,
      libelleFonds: this.dire({ key: 'bulletin#bulletin.pilote', interpolation: { profil } }),
      SRRI: undefined,
    };
  }

  // Where money that is paid out arrives

  readonly paiement = inject(ComptePaiementService);
  /** The account is there and stays as it is: nothing is asked. */
  protected readonly isPaiementConnu = computed(() => !!this.paiement.compte() && !this.paiement.isEnChangement());
  /** Not every employer's money comes by cheque: an account is needed then. */
  readonly isCompteRequis = computed(() => !this.paiement.compte() && this.options()?.cheque === false);
  /** On the account, else by cheque. */
  protected readonly destinationPaiement = computed(
    () => this.paiement.masque() || this.dire({ key: 'bulletin#bulletin.paiement.cheque' }),
  );
  /** Follows a change of language. */
  protected dire({ key, interpolation }: Texte): string {
    this.lexivo.langue();
    return this.translate.transform(key, interpolation);
  }

  /** Something is paid out, and not by the employer. */
  readonly isPaye: () => boolean = () => false;

  /** Whether the answer has arrived, when nobody knows. */
  chercher(): Observable<Operation[]> {
    return this.operationService
      .getBulletinOptions(this.type)
      .pipe(map((tous) => tous.filter(({ idOpeInd, statut }) => idOpeInd === this.id() && statut !== 'EN_COURS')));
  }

  /** A payment waits until the saver has told where taxes are paid. */
  readonly isOfacAttendu = computed(() => {
    const { estSoumisOfac, flagOfacValide } = this.individu() ?? {};
    return this.isPaye() && !!estSoumisOfac && !flagOfacValide;
  });

  /** The last of the days on which something is booked. */
  readonly comptabilisation = computed(() => {
    const { datePrevComptaFCP, datePrevComptaCCB, operationCollective } = this.operation() ?? {};
    const jour = getLatest([datePrevComptaFCP, datePrevComptaCCB, operationCollective?.dateAttente]);
    return jour && getJour(jour) > getJour(getAujourdhui()) ? jour : undefined;
  });

  protected readonly jourLimite = computed(() => {
    const limite = this.limite();
    return limite && getJour(limite);
  });
}
