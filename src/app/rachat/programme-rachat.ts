import { computed, inject, type Signal, signal } from '@angular/core';
import { type Periodicite } from '@vek/common';
import { DemandesState, employeurRejoint } from '@app/core/demandes';
import { plansTransferables } from '@app/core/demandes/plans-transferables';
import { DispositifsState } from '@app/core/dispositifs';
import { EntrepriseState } from '@app/core/entreprise';
import { IndividuState } from '@app/core/individu';
import { type Operation } from '@app/core/operation';
import {
  type Cadre,
  compterRetraits,
  type DemandeProgramme,
  getBornes,
  getCadrePour,
  getChoixDernieres,
  getEcheance,
  getMinimumTotal,
  getProgramme,
  getSelonCourrier,
  getTires,
  isPartage,
  isPeriodiciteOfferte,
  isProgrammeOffert,
  isVerse,
  limiterProgrammes,
  LimitesProgrammeService,
  type PositionsProgramme,
  type Programme,
  type ProgrammeLimite,
  RachatService,
  type RachatProgramme,
} from '@app/core/rachat';
import { getNatureFiscale, getPlansTires, getSources } from './sources';
import { Store } from '@ngxs/store';
import { forkJoin, type Observable, of, tap } from 'rxjs';
import { type DejaRegulier, getDejaRegulier } from '@app/core/operation/deja-regulier';
import { addWorkingDaysToDate, getJour, getLatest } from '@app/core/utils/dates';
import { optionnel } from '@app/core/utils/optionnel';
import { type VersementProgramme, VersementService } from '@app/core/versement/versement.service';
import { type ReponsesRachat } from './reponses';

const PERIODICITES: Periodicite[] = ['Mensuelle', 'Annuelle'];

type FrequenceProgramme = Extract<ReponsesRachat['frequence'], { isProgramme: true }>;

/** The regular withdrawals before a new one. */
export interface DejaRetire extends DejaRegulier {
  /** It takes all that is left to the only one, to all of them, or to some. */
  arret?: 'seul' | 'tous' | 'partie';
  /** The first day on which both are paid; absent where none goes on. */
  date?: string;
  /** The month in which one of them ends, where the new one goes on. */
  fin?: string;
}

/** The part of the flow in which money comes back regularly. Made by the provider, which has the answers. */
export class ProgrammeRachat {
  private readonly store = inject(Store);
  private readonly service = inject(RachatService);
  private readonly versementService = inject(VersementService);
  private readonly limitesProgramme = inject(LimitesProgrammeService);
  readonly limites = this.limitesProgramme.limites;
  private readonly individu = this.store.selectSignal(IndividuState.individu);
  private readonly entreprises = this.store.selectSignal(EntrepriseState.getAllEntreprises);
  private readonly plans = this.store.selectSignal(DispositifsState.allDispositifs);
  private readonly demandes = this.store.selectSignal(DemandesState.getDemandes);
  private readonly rejoint = this.store.selectSignal(employeurRejoint);
  private readonly transferables = this.store.selectSignal(plansTransferables);

  readonly positions = signal<PositionsProgramme[]>([]);
  /** Regular withdrawals that the saver has already. Absent until they are known. */
  readonly existants = signal<RachatProgramme[] | undefined>(undefined);
  private readonly connus = computed(() => this.existants() ?? []);
  /** Regular payments, known with them. */
  private readonly versements = signal<VersementProgramme[]>([]);
  /** They could not be asked for, or what is under way, on which their end rests. */
  readonly isExistantsInconnus = computed(() => !this.existants() || (this.connus().length > 0 && !this.operations()));

  /** Those that still pay once a new one has begun in a month. */
  private getAnciens(premiere: string) {
    const debut = getJour(addWorkingDaysToDate(premiere, 0));
    return limiterProgrammes(this.connus(), this.plans(), this.operations()).filter(
      ({ dernier, isEnAttente, isFerme, dateProchaineExecution }) =>
        isEnAttente || isFerme || (dateProchaineExecution && (!dernier || dernier >= debut)),
    );
  }

  /** The first day on which one of them is asked for beside a new one that begins in that month; nothing without any. */
  getPremierDouble(premiere: string, anciens = this.getAnciens(premiere)): string | undefined {
    const prochains = anciens.flatMap(({ dateProchaineExecution: jour }) => (jour ? getJour(jour) : []));
    return anciens.length ? getLatest([prochains.sort()[0], getJour(addWorkingDaysToDate(premiere, 0))]) : undefined;
  }

  getDejaRegulier({ premiere, periodicite }: FrequenceProgramme): DejaRetire | undefined {
    const tous = this.getAnciens(premiere);
    const suites = this.suivre();
    const nouveau = suites.pop();
    const arretes = suites.filter((suite) => this.isArrete(suite, premiere)).map(({ id }) => id);
    const anciens = tous.filter(({ id }) => !arretes.includes(id));
    // What is under way may move it.
    const fins = anciens.some(({ isSelonCourrier }) => isSelonCourrier)
      ? []
      : suites.flatMap(({ id, dernier }) => (dernier && anciens.some((un) => un.id === id) ? dernier : []));
    const partie = anciens.length ? 'partie' : tous.length > 1 ? 'tous' : 'seul';
    return tous.length
      ? {
          arret: anciens.length < tous.length ? partie : undefined,
          date: this.getPremierDouble(premiere, anciens),
          fin: fins.sort().find((fin) => fin < (nouveau?.dernier ?? '')),
          ...getDejaRegulier(anciens, periodicite),
        }
      : undefined;
  }

  /** What becomes of those before it, and of the new one, which may draw on the same money. */
  private suivre(): ProgrammeLimite[] {
    const [frequence, { montant = 0 }] = [this.frequence(), this.reponses()];
    const compte = this.compter(montant);
    if (!frequence || !compte || !this.operations()) return [];
    const nouveau = { id: '', statut: '', dateMiseEnPlace: '', ...this.toRegulier(montant, compte, frequence) };
    return limiterProgrammes([...this.connus(), nouveau], this.plans(), this.operations());
  }

  /** It finds nothing any more once a new one has begun, whatever comes in. */
  private isArrete(suite: ProgrammeLimite, premiere: string): boolean {
    const { nombreRestant, dernier = premiere, isFerme, isSelonVersement, idEnt } = suite;
    return (
      (!nombreRestant || dernier < premiere) &&
      !isFerme &&
      !isSelonVersement &&
      idEnt !== this.rejoint() &&
      !isVerse(suite, this.plans() ?? [], this.versements(), this.individu())
    );
  }

  /** Whether money can come back regularly could not be asked. */
  readonly isInconnu = signal(false);

  constructor(
    private readonly reponses: Signal<ReponsesRachat>,
    /** Those under way. */
    private readonly operations: Signal<readonly Operation[] | undefined>,
  ) {}

  private isOffert() {
    return isProgrammeOffert(this.individu(), this.plans(), this.entreprises());
  }

  /** Without an answer what was known holds. */
  loadExistants(): Observable<unknown> {
    const versements$ = this.isOffert() ? this.versementService.getVVP() : of([]);
    return optionnel(forkJoin([this.service.getProgrammes(), versements$])).pipe(
      tap((connus) => {
        if (!connus) return;
        this.existants.set(connus[0]);
        this.versements.set(connus[1]);
      }),
    );
  }

  /** Who takes money out once does without. */
  load(): Observable<unknown> {
    this.isInconnu.set(false);
    if (!this.isOffert()) return this.loadExistants();
    const offre$ = forkJoin([
      this.limitesProgramme.load(),
      this.service.getPositionsProgramme().pipe(tap((positions) => this.positions.set(positions))),
      this.loadExistants(),
    ]);
    return this.frequence() ? offre$ : optionnel(offre$).pipe(tap((offre) => this.isInconnu.set(!offre)));
  }

  readonly periodicites = computed(() => {
    const limites = this.limites();
    return PERIODICITES.filter((periodicite) => limites && isPeriodiciteOfferte(periodicite, limites));
  });
  readonly isOuvert = computed(() => this.periodicites().length > 0 && this.positions().length > 0);

  readonly frequence = computed(() => {
    const { frequence } = this.reponses();
    return frequence?.isProgramme ? frequence : undefined;
  });
  /** The saver has come for regular withdrawals. */
  readonly isVoulu = computed(() => {
    const { depart } = this.reponses();
    return depart?.parcours === 'DISPO' && !!depart.isRegulier;
  });
  private readonly position = computed(() => this.positions().find(({ idEnt }) => idEnt === this.frequence()?.idEnt));

  readonly sources = computed(() => this.getSources(this.frequence()));
  /** The savings that a regular withdrawal can draw on, with the least that these have to be. */
  getSources(frequence?: Pick<FrequenceProgramme, 'idEnt' | 'epargne' | 'periodicite'>) {
    const position = this.positions().find(({ idEnt }) => idEnt === frequence?.idEnt);
    const limites = this.limites();
    if (!position || !frequence || !limites) return [];
    const minimum = getMinimumTotal(limites, frequence.periodicite);
    const plans = this.plans() ?? [];
    return getSources(position, plans, frequence.epargne).map((source) => ({
      ...source,
      impots: getPlansTires(position, plans, frequence.epargne, source.source).impots,
      minimum,
      isTropPeu: source.montant < minimum,
    }));
  }
  /** A source that is too small is shown all the same, with its reason. */
  readonly nbSources = computed(() => {
    const sources = this.sources();
    return sources.length === 1 && sources[0].isTropPeu ? 2 : sources.length;
  });
  readonly source = computed(() => {
    const sources = this.sources();
    return sources.length === 1 ? sources[0] : sources.find(({ source }) => source === this.reponses().source);
  });
  readonly epargne = computed(() => this.source()?.montant ?? 0);

  /** Of what it draws on: the plans, and whether it is taxed with the income. */
  readonly tires = computed(() => {
    const [position, frequence, source] = [this.position(), this.frequence(), this.source()];
    return position && frequence && source
      ? getPlansTires(position, this.plans() ?? [], frequence.epargne, source.source)
      : undefined;
  });

  /** All that is held stays all, whatever that comes to by now. */
  readonly cadre = computed((): Cadre | undefined => {
    const { cadre } = this.reponses();
    return cadre && 'isTout' in cadre ? { total: this.epargne() } : cadre;
  });
  readonly dernieres = computed(() => {
    const [frequence, limites] = [this.frequence(), this.limites()];
    return frequence && limites ? getChoixDernieres(this.epargne(), frequence.periodicite, limites) : [];
  });
  readonly bornes = computed(() => {
    const [frequence, limites, cadre] = [this.frequence(), this.limites(), this.cadre()];
    return frequence && limites && cadre
      ? getBornes(this.epargne(), cadre, frequence.periodicite, limites)
      : ([0, 0] as [number, number]);
  });

  /** How it would have to be set for more than that each time. */
  getCadrePour(montant: number): Cadre | undefined {
    const [limites, cadre] = [this.limites(), this.cadre()];
    return limites && cadre && getCadrePour(montant, this.epargne(), cadre, limites);
  }
  /** The most that it can ever pay each time. */
  readonly plafond = computed(() => {
    const [frequence, limites, cadre] = [this.frequence(), this.limites(), this.cadre()];
    if (!frequence || !limites || !cadre) return 0;
    const court = 'total' in cadre ? { total: this.epargne() } : { echeances: limites.echeancesMin };
    return getBornes(this.epargne(), court, frequence.periodicite, limites)[1];
  });

  private readonly natureFiscale = computed(() => {
    const [position, frequence, source] = [this.position(), this.frequence(), this.source()];
    return position && frequence && source
      ? getNatureFiscale(position, this.plans() ?? [], frequence.epargne, source.source)
      : '';
  });
  private readonly tirage = computed(() => ({
    idEnt: this.frequence()?.idEnt ?? '',
    natureFiscale: this.natureFiscale(),
    instructionsProgramme: (this.tires()?.libelles ?? []).map((nom) => ({ libelleDispositifMetier: nom })),
  }));
  /** Another regular withdrawal draws on the same money. */
  private readonly isPartage = computed(() => {
    const existants = this.existants();
    return existants && isPartage(this.tirage(), existants, this.plans() ?? []);
  });

  /** Works out the instalments of an amount. */
  compter(montant: number): Programme | undefined {
    const [frequence, limites, cadre] = [this.frequence(), this.limites(), this.cadre()];
    if (!frequence || !limites || !cadre) return undefined;
    const programme = getProgramme(this.epargne(), cadre, montant, frequence.periodicite, limites);
    if (!programme) return undefined;
    const nouveau = this.toRegulier(montant, programme, frequence);
    const fin = getEcheance(frequence.premiere, frequence.periodicite, programme.echeances);
    const tous = [...this.connus(), nouveau];
    const isQuittable = getTires(nouveau, this.transferables()).length > 0;
    return {
      ...programme,
      isPartage: this.isPartage(),
      isSelonCourrier:
        (isQuittable && !!this.rejoint()) || getSelonCourrier(tous, this.plans(), this.operations()).at(-1),
      apport: isQuittable && !this.demandes() ? undefined : this.getApport({ ...nouveau, fin }),
    };
  }
  private toRegulier(
    montant: number,
    { echeances, total, isEpuisement }: Programme,
    { premiere, periodicite }: FrequenceProgramme,
  ) {
    return {
      ...this.tirage(),
      montant,
      frequence: periodicite,
      montantRestant: total,
      nombreOccurrencesDemande: isEpuisement ? undefined : echeances,
      nombreRachatsGeneres: 0,
      dateProchaineExecution: premiere,
    };
  }
  private getApport(nouveau: ReturnType<ProgrammeRachat['toRegulier']> & { fin: string }): Programme['apport'] {
    const [existants, operations, plans = []] = [this.existants(), this.operations(), this.plans()];
    // A letter may take some of what it draws on.
    if (!operations) return undefined;
    if (nouveau.nombreOccurrencesDemande) return 'aucun';
    if (!existants) return undefined;
    if (isVerse(nouveau, plans, this.versements(), this.individu())) return 'versements';
    const { isAlimente, ferme } = compterRetraits([...existants, nouveau], plans, operations).at(-1)!;
    return isAlimente ? 'plus_tard' : ferme ? 'ferme' : 'aucun';
  }

  getDemande(): DemandeProgramme {
    const { periodicite, idEnt, premiere } = this.frequence()!;
    const { montant = 0 } = this.reponses();
    const { echeances, isEpuisement } = this.compter(montant)!;
    return {
      idEnt,
      frequence: periodicite,
      natureFiscale: this.natureFiscale(),
      montant,
      ...(!isEpuisement && { nombreOccurrences: echeances }),
      ...(periodicite === 'Annuelle' && { moisExecution: Number(premiere.slice(5, 7)) }),
    };
  }
}
