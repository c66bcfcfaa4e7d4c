import { computed, inject, Injector, runInInjectionContext, signal, untracked } from '@angular/core';
import { type Categorie } from '@app/core/alerte';
import { isPercol } from '@app/core/dispositifs/familles';
import { type Flux, type OrdreSigne } from '@app/core/flux';
import { getCleFonds, getFondsChoisis } from '@app/core/fonds';
import { RepartitionTenueService } from '@app/core/operation/repartition-tenue.service';
import { getArrondis, getRepartition, getSomme } from '@app/core/utils/money';
import { optionnel } from '@app/core/utils/optionnel';
import {
  getTotal,
  getUniteChoisie,
  type LigneRepartition,
  preremplir,
  type Repartition,
  type Unite,
} from '@app/core/utils/repartition';
import { isBloque, type Support } from '@app/core/versement';
import { AvertissementsFondsService } from '@app/shared/fonds/avertissements-fonds.service';
import { type PartageFonds } from '@app/shared/fonds/choix-fonds/comme-avoirs';
import { ChoixEffaces } from '@app/shared/operation/choix-effaces';
import { type Observable, tap } from 'rxjs';
import { type Destination, getMinimumOffert, proposerFonds, type SupportLettre } from './destinations';
import { type Lettre } from './lettre';
import { BlocagePipe } from '@app/shared/texte/blocage.pipe';
import { TextesLettre } from './textes-lettre';

/** The answers that all letters ask for: the amount of each plan, then of its funds. */
export interface ReponsesLettre {
  /** Euros, or days. */
  plans?: Record<string, number>;
  /** What of them was filled in for the saver. */
  proposee?: Repartition['proposee'];
  fonds?: Record<string, Repartition>;
}

/** A plan that takes something, with its funds. */
export interface PlacementLettre {
  destination: Destination;
  /** In euros; absent for days that have no price. */
  montant?: number;
  repartition: Repartition;
  fonds: (SupportLettre & { montant: number })[];
}

/** What a kind of letter lets savers choose. */
export interface ChoixLettre<R extends ReponsesLettre> {
  /** Keeps the answers. */
  flux: (nom: string) => Flux<R, OrdreSigne>;
  /** Where the notices about funds stand. */
  notices: Categorie;
  /** The plans that can take something. */
  destinations: () => readonly Destination[];
  /** The euros or days to share out over the plans. */
  aPlacer: () => number;
  /** The lines over which they are shared out, where these are more than the plans. */
  lignes?: () => readonly LigneRepartition[];
  /** The euros that a plan takes, where it was given days. */
  getMontant?: (cle: string) => number | undefined;
  /** How a fund says that it gets the money without a choice. */
  parDefaut?: () => 'pourcentageDefautINT' | 'pourcentageDefautRSP';
  /** The page of a plan's funds has something to tell, also where it leaves nothing to choose. */
  hasNotice?: (destination: Destination) => boolean;
}

/** An answer to a letter: what goes into which plans, and into which of their funds. */
export class ReponseLettre<R extends ReponsesLettre = ReponsesLettre> {
  private readonly injector = inject(Injector);
  private readonly avertissements = inject(AvertissementsFondsService);
  private readonly blocages = inject(BlocagePipe);
  private readonly textes = inject(TextesLettre);
  readonly tenue = inject(RepartitionTenueService);
  private readonly effaces = inject(ChoixEffaces);

  constructor(
    private readonly lettre: Lettre,
    private readonly choix: ChoixLettre<R>,
  ) {}

  // Every letter has its own answers.
  private readonly tous = new Map<string, Flux<R, OrdreSigne>>();
  ouvrir(id: string) {
    const creer = () => this.choix.flux(`${this.lettre.page}/${id}`);
    if (!this.tous.has(id)) this.tous.set(id, runInInjectionContext(this.injector, creer));
    this.lettre.ouvrir(id);
  }
  get flux() {
    return this.tous.get(this.lettre.id())!;
  }
  readonly reponses = computed(() => this.flux.reponses());
  private repondre(reponse: ReponsesLettre) {
    this.flux.repondre(reponse as Partial<R>);
  }

  // Plans

  readonly aPlacer = () => this.choix.aPlacer();
  readonly destinations = () => this.choix.destinations();
  /** How long each plan would lock what it gets, for `<app-phrase-ordre>`. */
  readonly verrous = computed(() =>
    this.destinations().map(({ nom: libelle, blocage }) => ({ type: 'place' as const, montant: 0, libelle, blocage })),
  );
  readonly lignes = computed(() => this.choix.lignes?.() ?? this.destinations().map((plan) => this.toLigne(plan)));
  toLigne(plan: Destination): LigneRepartition {
    const { cle, nom: libelle, seuil, blocage } = plan;
    // What a plan asks for gives way to a smaller amount, the price of a part does not.
    const min = seuil && Math.max(getMinimumOffert(plan), Math.min(seuil, this.aPlacer()));
    return { cle, libelle, detail: this.blocages.transform(blocage), min };
  }
  repondrePlans(plans: Record<string, number>, proposee?: Repartition['proposee']) {
    this.repondre({ plans: Object.fromEntries(Object.entries(plans).filter(([, part]) => part > 0)), proposee });
  }

  /** The plans that take something. */
  readonly actives = computed(() => this.destinations().filter(({ cle }) => (this.reponses().plans?.[cle] ?? 0) > 0));
  /** Collective retirement plans ask where the saver is taxed. */
  readonly isRetraiteCollective = computed(() => this.actives().some(({ libelle }) => isPercol(libelle)));
  readonly pilotes = () => this.destinations().flatMap((plan) => plan.pilotes.map(({ idDispositif }) => idDispositif));

  /** The euros that a plan takes; absent for days that have no price. */
  getMontant(cle: string): number | undefined {
    return this.choix.getMontant ? this.choix.getMontant(cle) : (this.reponses().plans?.[cle] ?? 0);
  }
  /** Days have a unit for each plan: those that have no price are shared out in percent. */
  private getUnite(cle: string): Unite {
    if (this.getMontant(cle) === undefined) return 'pourcentage';
    return this.choix.getMontant ? 'euros' : getUniteChoisie(this.reponses().fonds);
  }

  // Funds

  readonly notices = () => this.choix.notices;
  private readonly isAvertisConnus = signal(false);
  load(): Observable<unknown> {
    this.tenue.load();
    this.isAvertisConnus.set(false);
    return optionnel(this.avertissements.load(this.choix.notices).pipe(tap(() => this.isAvertisConnus.set(true))));
  }
  /** The notice of the fund was not accepted yet. */
  isFerme(fonds: Support) {
    return this.avertissements.isFerme(fonds, this.choix.notices, this.flux);
  }
  /** The page of its funds tells how locked money is had earlier: that of the plans does, where there is a choice. */
  isSeulBloque({ blocage }: Destination): boolean {
    return isBloque(blocage) && this.lignes().length === 1;
  }
  /** The plan has one fund, and nothing to tell. How a piloted plan is run can always be changed. */
  isSeul(destination: Destination): boolean {
    const [seul, autre] = destination.fonds;
    if (!seul || autre || destination.pilotes.length) return false;
    if (this.isSeulBloque(destination) || this.choix.hasNotice?.(destination)) return false;
    return this.isAvertisConnus() && !this.isFerme(seul);
  }

  /** The saver's split in a plan, or the one proposed first: what is learnt late of other orders does not change it. */
  getRepartition(destination: Destination): Repartition {
    const repondue = this.reponses().fonds?.[destination.cle];
    if (repondue) return repondue;
    const unite = this.getUnite(destination.cle);
    const isExemple = untracked(() => this.tenue.isConnue(destination.fonds));
    return preremplir({ unite, lignes: this.proposer(destination, unite, isExemple).lignes });
  }
  /** The saver's answer that was erased. */
  readonly efface = computed(() => this.effaces.lire(this.lettre.id()));
  /** What it had there: in a piloted plan, in all of its funds. */
  private getAvant(fond: SupportLettre): number {
    const siens: readonly Partial<SupportLettre>[] = fond.aLire ?? [fond];
    const lignes = this.efface().lignes.filter((ligne) =>
      siens.some(({ idInstruction, idFonds }) =>
        // Savings that fall due can go into one fund in two ways.
        idInstruction
          ? idInstruction === ligne.idInstruction
          : idFonds === ligne.idFonds && fond.idDispositif === ligne.idDispositif,
      ),
    );
    return getSomme(lignes.map(({ montantNet, pourcentage }) => Number(montantNet ?? pourcentage ?? 0)));
  }
  getPartAvant = ({ fonds }: Pick<Destination, 'fonds'>) => getSomme(fonds.map((fond) => this.getAvant(fond)));
  /** What is shared out now, as it was there; nothing without it. `pas`: the least step. */
  getPlansAvant(pas = 0.01): Record<string, number> {
    const cles = this.lignes().map(({ cle }) => cle);
    const avant = cles.map((cle) => {
      const plan = this.destinations().find((destination) => destination.cle === cle);
      return plan ? this.getPartAvant(plan) : this.efface().garde;
    });
    const parts = getRepartition(Math.round(this.aPlacer() / pas), avant, { decimals: 0 });
    return getSomme(parts) ? Object.fromEntries(cles.map((cle, i) => [cle, getArrondis(parts[i] * pas, 2)])) : {};
  }

  /**
   * The funds of a plan, each with the least that it takes. None asks for more than the plan was given. What they hold is left
   * out where it is no example to follow, and gives way to what the saver's erased answer had.
   */
  getOfferts(destination: Destination, isExemple = this.tenue.isConnue(destination.fonds)): SupportLettre[] {
    const { cle, fonds: offerts, seuil } = destination;
    const montant = this.getMontant(cle);
    const fonds = this.getPartAvant(destination)
      ? offerts.map((fond) => ({ ...fond, mtBrut: this.getAvant(fond) }))
      : isExemple
        ? offerts
        : offerts.map((fond) => ({ ...fond, mtBrut: undefined }));
    // Days that have no price are shared out in percent.
    if (montant === undefined) return fonds.map((fond) => ({ ...fond, min: undefined }));
    const min = Math.min(seuil ?? 0, montant);
    return fonds.map((fond) => ({ ...fond, min: Math.max(min, fond.min ?? 0) }));
  }
  /** As the answer that was erased, or the money that is there, else where it would go without a choice. */
  proposer(destination: Destination, unite = this.getUnite(destination.cle), isExemple?: boolean): PartageFonds {
    const montant = this.getMontant(destination.cle);
    const total = getTotal(montant, { unite }) ?? 0;
    const offerts = this.getOfferts(destination, isExemple).map((fond) => ({
      ...this.textes.nommer(destination, fond),
      min: montant && ((fond.min ?? 0) * total) / montant,
    }));
    const getRaison = (fond: Support) => {
      if (this.isFerme(fond)) return 'refuse';
      // What is being left is not proposed, where there is something else.
      return offerts.length > 1 && untracked(() => this.tenue.isQuitte(fond)) ? 'quitte' : undefined;
    };
    const isAvant = this.getPartAvant(destination) > 0;
    // What was chosen goes to no other fund by itself.
    if (isAvant && !offerts.some((fond) => fond.mtBrut && !getRaison(fond))) return { lignes: {}, sans: [] };
    const defaut = this.choix.parDefaut?.() ?? 'pourcentageDefautINT';
    const fermes = isAvant ? [] : destination.fermes;
    return proposerFonds(total, offerts, defaut, { fermes, getRaison });
  }
  repondreFonds({ cle }: Destination, repartition: Repartition) {
    this.repondre({ fonds: { ...this.reponses().fonds, [cle]: repartition } });
  }

  /** Answers what has one possible answer. */
  repondreSeuls() {
    const [seule, autre] = this.lignes();
    const total = this.aPlacer();
    if (seule && !autre && total && !this.reponses().plans) this.repondrePlans({ [seule.cle]: total });
    for (const destination of this.actives().filter((active) => this.isSeul(active))) {
      const montant = this.getMontant(destination.cle);
      const lignes = { [getCleFonds(destination.fonds[0])]: montant ?? 100 };
      this.repondreFonds(destination, { unite: montant === undefined ? 'pourcentage' : 'euros', lignes });
    }
  }

  readonly placements = computed(() =>
    this.actives().map((destination): PlacementLettre => {
      const repartition = this.getRepartition(destination);
      const montant = this.getMontant(destination.cle);
      return { destination, montant, repartition, fonds: this.getFonds(destination, repartition) };
    }),
  );
  /** The funds that take something, with their euros; in percent where days have no price. */
  getFonds({ cle, fonds }: Destination, repartition: Repartition) {
    return getFondsChoisis(this.getMontant(cle) ?? 100, repartition, fonds);
  }
}
