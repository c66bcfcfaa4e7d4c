import { computed, inject, Injectable, Injector, runInInjectionContext, signal } from '@angular/core';
import { type Alerte, type Categorie } from '@app/core/alerte';
import { AppProvider } from '@app/core/app/app.provider';
import { type BulletinEnregistre } from '@app/core/operation/bulletin.model';
import { type Destination, proposerFonds } from './destinations';
import { DemandesRequest } from '@app/core/demandes';
import { isProfilComplet, NewDispositifRequest } from '@app/core/dispositifs';
import { GetALLEntrepriseRequest } from '@app/core/entreprise';
import {
  Chemin,
  type EffetOrdre,
  Flux,
  getRisque,
  type OrdreSigne,
  type Question,
  type Texte,
  type Trace,
} from '@app/core/flux';
import { getCleFonds, getFondsChoisis } from '@app/core/fonds';
import { type Operation } from '@app/core/operation';
import { type CredentialOrSMSCode } from '@app/core/security';
import { optionnel } from '@app/core/utils/optionnel';
import { isPercol } from '@app/core/dispositifs/familles';
import { getSomme } from '@app/core/utils/money';
import { getEuros, getTotal, type LigneRepartition, type Repartition } from '@app/core/utils/repartition';
import { type Support } from '@app/core/versement';
import { AvertissementsFondsService } from '@app/shared/fonds/avertissements-fonds.service';
import { ComptePaiementService } from '@app/shared/identite/iban/compte-paiement.service';
import { forkJoin, map, NEVER, type Observable, of, switchMap, tap } from 'rxjs';
import { type Enjeu, type PlacementLettre, type PrevisionBulletin, type ReponsesBulletin } from './textes-bulletin';
import { LettreProvider } from './lettre.provider';
import { ProfilRisquePipe } from '@app/shared/fonds/profil-risque.pipe';

/**
 * An answer to a letter of the employer, as its steps see it. Each kind of letter has a provider of its own, which says
 * what is at stake, which plans take it, and what the order is. Every letter has its own answers.
 */
@Injectable()
export abstract class BulletinProvider<
  R extends ReponsesBulletin = ReponsesBulletin,
  Ordre = unknown,
> extends LettreProvider {
  protected readonly app = inject(AppProvider);
  private readonly injector = inject(Injector);
  private readonly avertissements = inject(AvertissementsFondsService);
  protected readonly profils = inject(ProfilRisquePipe);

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
  /** The euros or days to share out over the plans. */
  abstract readonly aPlacer: () => number;
  protected abstract readonly effet: () => EffetOrdre;
  protected abstract readonly ordre: () => Ordre;
  /** The amount that each fund really gets, in the order of the placements, where the order rounds it. */
  protected readonly montantsExecutes: () => readonly number[] | undefined = () => undefined;
  protected abstract readonly consentements: () => readonly string[];
  /** The general consent: the funds' documents were read. */
  readonly isAccordDemande: boolean = true;
  protected readonly alertes: () => readonly Texte[] = () => [];
  /** Messages of the account keeper on the way. */
  readonly messages = signal<Partial<Record<'bandeau' | 'haut' | 'recap', Alerte[]>> | undefined>(undefined);
  /** Topic of the questions that savers ask. */
  abstract readonly faq: () => string;
  readonly faqFonds: () => string = () => 'ZARV_VV_REPART';
  protected abstract poster(ordre: Ordre, proof: CredentialOrSMSCode): Observable<BulletinEnregistre>;
  /** An answer that is recorded is the one that was sent, and not one given elsewhere. */
  protected abstract isEnvoyee(recorded: Operation): boolean;

  // The answers

  private readonly tous = new Map<string, Flux<R, OrdreSigne>>();
  ouvrir(id: string) {
    if (!this.tous.has(id)) {
      const flux = runInInjectionContext(
        this.injector,
        () => new Flux<R, OrdreSigne>(`${this.page}/${id}`, this.etapes),
      );
      this.tous.set(id, flux);
    }
    if (id !== this.id()) this.operation.set(undefined);
    this.id.set(id);
  }
  get flux() {
    return this.tous.get(this.id())!;
  }
  readonly reponses = computed(() => this.flux.reponses());

  private readonly isAvertisConnus = signal(false);

  load(): Observable<unknown> {
    this.isAvertisConnus.set(false);
    const charge$ = forkJoin([
      this.loadTextes(...this.textes()),
      this.loadLettre(),
      this.store.dispatch([new NewDispositifRequest(), new GetALLEntrepriseRequest()]),
      optionnel(this.store.dispatch(new DemandesRequest())),
      optionnel(this.avertissements.charger(this.notices).pipe(tap(() => this.isAvertisConnus.set(true)))),
    ]);
    return charge$.pipe(tap(() => this.oublierSiClos()));
  }

  /** The amount or the number of days is known. */
  readonly isChiffre = computed(() => !!(this.enjeu()?.jours ?? this.enjeu()?.montant));
  /** Also where no plan takes it. */
  canRecevoir(): boolean {
    return false;
  }
  readonly canRepondre = computed(
    () => this.isOuvert() && this.isChiffre() && (this.lignesPlans().length > 0 || this.canRecevoir()),
  );
  /** The answers before the plans are still possible. */
  protected abstract isPossible(): boolean;
  /** All that was answered can still be had, and is about as much as there is. Before it is loaded nobody knows. */
  isOffert(): boolean {
    if (this.idChargee() !== this.id()) return true;
    const offerts = this.lignesPlans().map(({ cle }) => cle);
    const { plans, fonds: repartis = {} } = this.reponses();
    return (
      this.isOuvert() &&
      this.isChiffre() &&
      this.isPossible() &&
      (!plans || getSomme(Object.values(plans)) === this.aPlacer()) &&
      Object.keys(plans ?? {}).every((cle) => offerts.includes(cle)) &&
      this.placements().every(
        ({ destination, montant = 100, fonds }) =>
          !repartis[destination.cle] || getSomme(fonds.map((fond) => fond.montant)) === montant,
      )
    );
  }

  // The way through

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

  /** Answered elsewhere, too late, or about something else now: the letter's home tells what holds. */
  async quitterSiChange(): Promise<boolean> {
    if (this.isOffert() || this.flux.isEnvoye() || this.chemin.isOuverte(this.adresse())) return false;
    if (this.isOuvert()) this.app.showSnackBar({ message: 'ui.component.cadre.change' });
    else if (this.isRepondu()) this.app.showSnackBar({ message: 'bulletin#bulletin.accueil.deja' });
    this.flux.recommencer();
    await this.router.navigateByUrl(this.accueil(), { replaceUrl: true });
    return true;
  }
  /** Nothing is to be chosen again in a letter that is closed. */
  private oublierSiClos() {
    if (this.isOuvert()) this.reprendre();
    else if (!this.flux.isEnvoye()) this.flux.recommencer();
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
  protected readonly pilotes = computed(() =>
    this.destinations().flatMap((plan) => plan.pilotes.map(({ idDispositif }) => idDispositif)),
  );
  readonly lignesPlans = computed<LigneRepartition[]>(() => this.destinations().map((plan) => this.toLigne(plan)));
  protected toLigne({ cle, libelle, seuil, blocage }: Destination): LigneRepartition {
    return { cle, libelle, detail: this.direBlocage(blocage), min: seuil && Math.min(seuil, this.aPlacer()) };
  }

  /** The euros that a plan takes; absent for days that have no price. */
  getMontant(cle: string): number | undefined {
    return this.reponses().plans?.[cle] ?? 0;
  }

  /** The only fund of the plan has nothing to say first, and a piloted plan knows how it is run. */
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

  /** The saver's split in a plan, or the one proposed first. */
  getRepartition(destination: Destination): Repartition {
    return this.reponses().fonds?.[destination.cle] ?? this.proposer(destination);
  }
  private proposer(destination: Destination): Repartition {
    const montant = this.getMontant(destination.cle);
    const unite = montant === undefined ? 'pourcentage' : 'euros';
    const fonds = destination.fonds.filter((fond) => !this.isFerme(fond));
    const total = getTotal(montant, { unite }) ?? 0;
    return { unite, lignes: proposerFonds(total, fonds, this.parDefaut()) };
  }
  /** Where it comes from, as long as it stands. */
  direProposition(destination: Destination, repartition: Repartition): Texte | undefined {
    const { lignes } = this.proposer(destination);
    const choisies = getEuros(this.getMontant(destination.cle), repartition);
    const proposes = destination.fonds.filter((fond) => lignes[getCleFonds(fond)]);
    const isAutre = (fond: Support) => (lignes[getCleFonds(fond)] ?? 0) !== (choisies[getCleFonds(fond)] ?? 0);
    if (!proposes.length || destination.fonds.length === 1 || destination.fonds.some(isAutre)) return undefined;
    if (proposes.some(({ mtBrut }) => mtBrut)) return { key: 'bulletin#bulletin.fonds.propose_avoirs' };
    const fonds = this.toFondsDit(destination, proposes[0]).libelleFonds;
    return { key: 'bulletin#bulletin.fonds.propose', interpolation: { fonds } };
  }
  /** How a fund says that it gets a bonus without a choice. */
  protected readonly parDefaut: () => 'pourcentageDefautINT' | 'pourcentageDefautRSP' = () => 'pourcentageDefautINT';

  readonly placements = computed(() =>
    this.actives().map((destination): PlacementLettre => {
      const montant = this.getMontant(destination.cle);
      const repartition = this.getRepartition(destination);
      return { destination, montant, repartition, fonds: this.getFonds(destination, repartition) };
    }),
  );
  protected readonly montantsDemandes: () => readonly number[] = computed(() =>
    this.placements().flatMap(({ fonds }) => fonds.map(({ montant }) => montant)),
  );
  /** The placements as the order carries them out. */
  readonly execution = computed(() => {
    const montants = this.montantsExecutes();
    if (!montants) return this.placements();
    let place = 0;
    return this.placements().map((placement): PlacementLettre => {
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

  /** The notice of the fund was not accepted yet. */
  isFerme(fonds: Support) {
    return !this.flux.avertis().includes(fonds.idFonds) && this.avertissements.has(fonds, this.notices);
  }

  repondrePlans({ lignes }: Repartition) {
    this.repondre({ plans: Object.fromEntries(Object.entries(lignes).filter(([, part]) => part > 0)) });
  }
  repondreFonds(destination: Destination, repartition: Repartition) {
    this.repondre({ fonds: { ...this.reponses().fonds, [destination.cle]: repartition } });
  }

  // Texts of the order

  direBlocage(blocage?: string): string | undefined {
    if (!blocage) return undefined;
    const key = `bulletin#bulletin.blocage.${blocage === 'retraite' ? 'retraite' : 'date'}`;
    return this.dire({ key, interpolation: { date: this.format.transform(blocage, 'date') } });
  }

  /** Percentages have two decimals: what they come to is not always what was asked for. */
  protected readonly arrondi = computed((): Texte | undefined => {
    const demandes = this.montantsDemandes();
    const isArrondi = this.montantsExecutes()?.some((montant, i) => montant !== demandes[i]);
    return isArrondi ? { key: 'bulletin#bulletin.recap.arrondi' } : undefined;
  });
  /** A note under the figures of the recap. */
  protected readonly note: () => Texte | undefined = () => this.arrondi();

  /** A rule of the plan. */
  direMention(_destination: Destination): string | undefined {
    return undefined;
  }
  /** Where the money is placed, with what is added to each fund. */
  protected getArrivees(
    placements = this.execution(),
    getAjout: (fonds: Support) => number = () => 0,
  ): NonNullable<EffetOrdre['arrivees']> {
    return placements.map(({ destination, ...placement }) => {
      const fonds = placement.fonds.map((fond) => {
        const ajout = getAjout(fond);
        return { ...this.toFondsDit(destination, fond), montant: getSomme([fond.montant, ajout]), ajout };
      });
      return {
        type: 'place',
        libelle: destination.libelle,
        blocage: destination.blocage,
        mention: this.direMention(destination),
        montant: getSomme(fonds.map(({ montant }) => montant)),
        fonds,
      };
    });
  }
  /** Of what is placed, before and after; unknown as soon as one fund does not tell its own. */
  getRisque(fonds: Parameters<typeof getRisque>[0]): EffetOrdre['risque'] {
    const apres = getRisque(fonds);
    return apres ? { avant: this.risqueActuel() ?? apres, apres } : undefined;
  }
  /** New money had none. */
  protected readonly risqueActuel: () => number | undefined = () => undefined;
  /** A piloted plan is told by its profile. */
  toFondsDit<F extends Support>({ pilotes }: Destination, fonds: F): F {
    const plan = pilotes.find(({ idDispositif }) => idDispositif === fonds.idDispositif);
    if (!plan) return fonds;
    const profil = this.profils.transform(plan.profilePilotageDto?.profilDeRisque);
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
  protected readonly paiementRecu = computed(() => {
    const libelle = this.paiement.masque();
    return { type: libelle ? ('compte' as const) : ('cheque' as const), libelle };
  });
  /** Something is paid out, and not by the employer. */
  readonly isPaye: () => boolean = () => false;
  protected readonly pagesReglement = computed(() =>
    this.isPaye() && !this.isPaiementConnu() ? [this.adresse('reglement')] : [],
  );

  // Sending

  /** Loads more that the figures need. */
  protected chiffrer(): Observable<unknown> {
    return of(undefined);
  }
  /** From the letter as it stands now. What can't be had any more is not shown: the saver chooses again. */
  prevoir(): Observable<PrevisionBulletin<Ordre>> {
    return this.loadLettre().pipe(
      switchMap(() => this.quitterSiChange()),
      switchMap((isQuitte) => (isQuitte ? NEVER : this.chiffrer())),
      map(() => {
        const effet = this.effet();
        const phrase = this.getPhrase(effet);
        return {
          montant: effet.depart?.montant ?? 0,
          effet: { ...effet, phrase },
          ordre: this.ordre(),
          placements: this.placements(),
          alertes: this.alertes(),
          note: this.note(),
          consentements: this.consentements(),
        };
      }),
    );
  }

  envoyer({ ordre }: PrevisionBulletin<Ordre>, proof: CredentialOrSMSCode): Observable<Trace[]> {
    return this.poster(ordre, proof).pipe(map(({ idOpeInd, idEnt }) => [{ idOpeInd, idEnt }]));
  }

  /** The order in one sentence. */
  protected getPhrase({ arrivees = [], ajout }: EffetOrdre): Texte {
    const sommeOf = (isPlace: boolean) =>
      getSomme(
        arrivees.filter(({ type }) => ['place', 'garde'].includes(type) === isPlace).map(({ montant }) => montant),
      );
    const [recu, garde] = [sommeOf(false), sommeOf(true)];
    return {
      key: `bulletin#bulletin.synthese.${[recu && 'recu', garde && 'garde', garde && ajout && 'ajout'].filter(Boolean).join('_')}`,
      interpolation: { recu: this.format.transform(recu, 'amount'), garde: this.format.transform(garde, 'amount') },
    };
  }

  /** Whether the answer has arrived, when nobody knows. */
  readonly chercher = (): Observable<Trace[]> =>
    this.operationService.getOperation(this.id()).pipe(
      tap(({ statut }) => statut === 'EN_COURS' && this.reprendre()),
      map((operation) => (operation.statut !== 'EN_COURS' && this.isEnvoyee(operation) ? [operation] : [])),
      map((recues) => recues.map(({ idOpeInd, idEnt }) => ({ idOpeInd, idEnt }))),
    );

  /** The letter still waits. It takes one answer: a first one that comes late never counts beside another. */
  private reprendre() {
    if (this.flux.isEnDoute()) this.flux.rouvrir('perdu');
  }

  /** A payment waits until the saver has told where taxes are paid. */
  readonly isOfacAttendu = computed(() => {
    const { estSoumisOfac, flagOfacValide } = this.individu() ?? {};
    return this.isPaye() && !!estSoumisOfac && !flagOfacValide;
  });
}

export const getFondsPlaces = (arrivees: NonNullable<EffetOrdre['arrivees']>) =>
  arrivees.flatMap(({ fonds = [] }) => fonds);
