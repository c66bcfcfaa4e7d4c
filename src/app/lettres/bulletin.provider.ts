import { computed, inject, Injectable, Injector, runInInjectionContext, signal } from '@angular/core';
import { type HttpErrorResponse } from '@angular/common/http';
import { type Params, Router } from '@angular/router';
import { type Alerte, type Categorie } from '@app/core/alerte';
import {
  type BulletinEnregistre,
  getLimite,
  getPageBulletin,
  isLimitePassee,
} from '@app/core/operation/bulletin.model';
import { type Destination, type DispositifOffert, proposerFonds } from './destinations';
import { DemandesRequest } from '@app/core/demandes';
import { DispositifsState, isProfilComplet, NewDispositifRequest } from '@app/core/dispositifs';
import { EntrepriseService, EntrepriseState, GetALLEntrepriseRequest, type Parametres } from '@app/core/entreprise';
import { Chemin, type EffetOrdre, Flux, type Question, type Texte } from '@app/core/flux';
import { getCleFonds, getFondsChoisis } from '@app/core/fonds';
import { IndividuState } from '@app/core/individu';
import { getCleLibelle, getNomsPropres, type Operation, OperationService } from '@app/core/operation';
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
import { catchError, forkJoin, map, type Observable, of, switchMap, tap, throwError } from 'rxjs';
import { type Enjeu, type Placement, type RecuBulletin, type ReponsesBulletin } from './textes-bulletin';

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
  /** From the first after the home to the one that sends. */
  protected abstract readonly questions: () => readonly Question[];
  /** The page that asks for the plans. */
  protected abstract readonly pagePlans: string;
  /** What must be shared out over the plans, in euros or days. */
  abstract readonly aPlacer: () => number;
  abstract readonly effet: () => EffetOrdre;
  /** What each fund really gets, in the order of the placements, where the order rounds it. */
  protected readonly montantsExecutes: () => readonly number[] | undefined = () => undefined;
  /** What the saver must tick, as keys of texts. */
  abstract readonly consentements: () => readonly string[];
  /** The general consent: the funds' documents were read. */
  readonly isAccordDemande: boolean = true;
  /** What the saver must know before confirming. */
  readonly alertes: () => readonly Texte[] = () => [];
  /** What the account keeper says on the way. */
  readonly messages = signal<Partial<Record<'bandeau' | 'haut' | 'recap', Alerte[]>> | undefined>(undefined);
  /** Topic of the questions that savers ask. */
  abstract readonly faq: () => string;
  protected abstract poster(proof: CredentialOrSMSCode): Observable<BulletinEnregistre>;
  /** An answer that is recorded is the one that was sent, and not one given elsewhere. */
  protected abstract isEnvoyee(recorded: Operation): boolean;

  // The letter

  readonly id = signal('');
  private readonly tous = new Map<string, Flux<R, RecuBulletin>>();
  readonly operation = signal<Operation | undefined>(undefined);
  /** What the home calls it. */
  readonly nom = computed(() => {
    const operation = this.operation();
    return operation ? getCleLibelle(operation, 'DUNAREL') : '';
  });
  readonly limite = computed(() => {
    const operation = this.operation();
    return operation && getLimite(operation);
  });
  /** It waits for an answer. */
  readonly isOuvert = computed(() => {
    const operation = this.operation();
    return operation?.statut === 'EN_COURS' && !isLimitePassee(operation);
  });
  /** What it is about is known. */
  readonly isChiffre = computed(() => !!(this.enjeu()?.jours ?? this.enjeu()?.montant));
  readonly nomEntreprise = computed(() => this.operation()?.operationCollective?.nomEntreprise ?? '');

  ouvrir(id: string) {
    if (!this.tous.has(id)) {
      const flux = runInInjectionContext(
        this.injector,
        () => new Flux<R, RecuBulletin>(`${this.page}/${id}`, this.etapes),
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
      this.loadLettre(),
      this.store.dispatch([new NewDispositifRequest(), new GetALLEntrepriseRequest()]),
      optionnel(this.store.dispatch(new DemandesRequest())),
      optionnel(this.avertissements.charger(this.notices).pipe(tap(() => this.isAvertisConnus.set(true)))),
    ]);
  }

  /** The letter as it stands now, with what its employer offers. */
  loadLettre(): Observable<unknown> {
    return this.operationService.getBulletinOptions(this.type).pipe(
      switchMap((formulaires) => {
        const ouvert = formulaires.find(({ idOpeInd }) => idOpeInd === this.id());
        return ouvert ? of(ouvert) : this.getClos();
      }),
      switchMap((operation) => (operation ? this.loadOffre(operation) : of(undefined)).pipe(map(() => operation))),
      tap((operation) => this.operation.set(operation)),
    );
  }
  /** After its deadline it is an operation like any other. */
  private getClos(): Observable<Operation | undefined> {
    return this.operationService.getOperation(this.id()).pipe(
      map((operation) => (getPageBulletin(operation)?.[1] === this.page ? operation : undefined)),
      catchError((failure: HttpErrorResponse) =>
        [403, 404].includes(failure.status) ? of(undefined) : throwError(() => failure),
      ),
    );
  }

  readonly textes = () => ['bulletin', 'prime', 'journal', 'quor-core:operations', this.page];
  /** What is told of plans is worked out with its texts. Answers whether they came. */
  protected loadTextes(...ns: string[]): Promise<boolean> {
    return new Promise((resolve) => this.lexivo.loadNamespaces(ns, (error) => resolve(!error)));
  }

  /** What depends on the employer that wrote. */
  protected loadOffre(operation: Operation): Observable<unknown> {
    const noms = getNomsPropres(operation, 'DUNAREL');
    const codeLangueIso2 = this.store.selectSnapshot(LexivoState.languageCode).toUpperCase();
    return forkJoin([
      noms ? this.loadTextes(noms) : of(true),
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
    return (
      this.isOuvert() &&
      this.isChiffre() &&
      Object.keys(this.reponses().plans ?? {}).every((cle) => offerts.includes(cle))
    );
  }

  /** The saver leaves it. */
  fermer() {}

  // The way through

  adresse(page = '', queryParams: Params = {}): string {
    const segments = ['/', this.page, this.id(), ...page.split('/').filter(Boolean)];
    return this.router.serializeUrl(this.router.createUrlTree(segments, { queryParams }));
  }
  /** The home, once the letter was read. */
  readonly accueil = computed(() => this.adresse('', { letterIsRead: true }));
  readonly chemin = new Chemin(
    () => this.accueil(),
    () => this.questions(),
    () => this.getAFaire(),
  );

  async commencer() {
    this.repondreSeuls();
    await this.router.navigateByUrl(this.questions().flat()[0]);
  }

  /** The first page that still asks something, else the last. */
  getAFaire(): string {
    const { plans, fonds = {} } = this.reponses();
    if (this.aPlacer() && !plans) return this.adresse(this.pagePlans);
    const ouvertes = this.actives().filter((active) => !fonds[active.cle] && !this.isSeul(active));
    return ouvertes.length ? this.getPageFonds(ouvertes[0]) : this.questions().flat().at(-1)!;
  }

  /** To the next page that asks something. What has one possible answer is answered on the way. */
  async avancer() {
    this.repondreSeuls();
    await this.chemin.avancer();
  }

  /** Answered elsewhere, or too late: the letter's home tells what holds now. */
  async quitterSiClos() {
    if (this.isOuvert() || this.flux.isEnvoye() || this.chemin.isOuverte(this.adresse())) return;
    await this.router.navigateByUrl(this.accueil(), { replaceUrl: true });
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
  readonly ouverte = computed(() => this.actives().find((active) => this.chemin.isOuverte(this.getPageFonds(active))));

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
  protected readonly montantsDemandes: () => readonly number[] = computed(() =>
    this.placements().flatMap(({ fonds }) => fonds.map(({ montant }) => montant)),
  );
  /** The same, as the order carries it out. */
  readonly execution = computed(() => {
    const montants = this.montantsExecutes();
    if (!montants) return this.placements();
    let place = 0;
    return this.placements().map((placement): Placement => {
      const fonds = placement.fonds.map((fond) => ({ ...fond, montant: montants[place++] }));
      return { ...placement, fonds, montant: getSomme(fonds.map(({ montant }) => montant)) };
    });
  });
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

  /** Percentages have two decimals: what they come to is not always what was asked for. */
  protected readonly arrondi = computed((): Texte | undefined => {
    const demandes = this.montantsDemandes();
    const isArrondi = this.montantsExecutes()?.some((montant, i) => montant !== demandes[i]);
    return isArrondi ? { key: 'bulletin#bulletin.recap.arrondi' } : undefined;
  });
  /** What belongs to the figures of the recap. */
  readonly note: () => Texte | undefined = () => this.arrondi();

  /** Where the money is placed, with what is added to each fund. */
  protected getArrivees(getAjout: (fonds: Support) => number = () => 0): NonNullable<EffetOrdre['arrivees']> {
    return this.execution().map(({ destination, ...placement }) => {
      const fonds = placement.fonds.map((fond) => {
        const ajout = getAjout(fond);
        return { ...this.toFondsDit(destination, fond), montant: getSomme([fond.montant, ajout]), ajout };
      });
      return {
        type: 'place',
        libelle: destination.libelle,
        blocage: destination.blocage,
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
  protected readonly pagesReglement = computed(() =>
    this.isPaye() && !this.isPaiementConnu() ? [this.adresse('reglement')] : [],
  );

  // Sending

  /** What was signed is kept with what was recorded. */
  envoyer(proof: CredentialOrSMSCode): Observable<RecuBulletin> {
    const effet = this.effet();
    return this.poster(proof).pipe(map((recu) => ({ ...recu, effet })));
  }

  /** What becomes of the money, in one sentence. */
  getPhrase({ arrivees = [], ajout }: EffetOrdre): Texte {
    const sommeOf = (isPlace: boolean) =>
      getSomme(arrivees.filter(({ type }) => (type === 'place') === isPlace).map(({ montant }) => montant));
    const [recu, garde] = [sommeOf(false), sommeOf(true)];
    return {
      key: `bulletin#bulletin.synthese.${[recu && 'recu', garde && 'garde', garde && ajout && 'ajout'].filter(Boolean).join('_')}`,
      interpolation: { recu: this.format.transform(recu, 'amount'), garde: this.format.transform(garde, 'amount') },
    };
  }

  /** Whether the answer has arrived, when nobody knows. */
  chercher(): Observable<Operation[]> {
    return this.operationService
      .getOperation(this.id())
      .pipe(map((operation) => (operation.statut !== 'EN_COURS' && this.isEnvoyee(operation) ? [operation] : [])));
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
