import { computed, inject, Injectable, signal } from '@angular/core';
import { AbondementService } from '@app/core/versement/abondement.service';
import { type Alerte, Categorie } from '@app/core/alerte';
import { type DispositifMetier, isProfilComplet } from '@app/core/dispositifs';
import { Chemin, Flux } from '@app/core/flux';
import { getCleFonds } from '@app/core/fonds';
import { IndividuState } from '@app/core/individu';
import { isActif } from '@app/core/organisation';
import { getReste, getSomme } from '@app/core/utils/money';
import { type Repartition, RIEN_REPARTI } from '@app/core/utils/repartition';
import { type DemandeFrais } from './frais';
import {
  getChoixDeductible,
  getInstructions,
  getParts,
  getPartsContrat,
  getPoches,
  getSupports,
  isContrat,
  type PartSupport,
  type Support,
} from '@app/core/versement';
import { type MontantPlan, type ReponsesVersement, type TypeVersement } from '@app/core/versement/versement.model';
import { AvertissementsFondsService } from '@app/shared/fonds/avertissements-fonds.service';
import { MessagesService } from '@app/shared/messages/messages.service';
import { type InitVersementPer, PerServices } from '@app/core/versement/per.service';
import { type ModeReglement, type Versement, VersementRachatService } from '@app/core/versement/versement.service';
import { needed } from '@vek/services';
import { Store } from '@ngxs/store';
import { forkJoin, map, type Observable, of, switchMap, tap } from 'rxjs';
import { OffreVersement } from './offre-versement.service';
import { type VersementRecu } from './versement-recu';

/** A plan that takes money, with what goes where. */
export interface PlanChoisi extends MontantPlan {
  plan: DispositifMetier;
  parts: PartSupport[];
}

const PLACES = {
  bandeau: Categorie.VERSEMENT_ACCUEIL_ALERTE,
  haut: Categorie.VERSEMENT_ACCUEIL_SLIDER_TOP,
  popin: Categorie.VERSEMENT_ACCUEIL_POPIN,
  bas: Categorie.VERSEMENT_SYNTHESE_SLIDER_BOTTOM,
};
/** Where the notices about funds stand. */
export const NOTICES = Categorie.VERSEMENT_FONDS_POPIN;
const FRAIS = 'OI-VVDF-TRAITEMENT';

/** A payment, as its steps see it. */
@Injectable()
export class VersementProvider {
  private readonly store = inject(Store);
  private readonly abondementService = inject(AbondementService);
  private readonly versementService = inject(VersementRachatService);
  private readonly per = inject(PerServices);
  private readonly messagesService = inject(MessagesService);
  private readonly avertissements = inject(AvertissementsFondsService);
  readonly offre = inject(OffreVersement);

  readonly flux = new Flux<ReponsesVersement, VersementRecu>('versement', [
    'type',
    'rythme',
    'montants',
    'supports',
    'reglement',
  ]);
  readonly reponses = this.flux.reponses;
  readonly messages = signal<Record<keyof typeof PLACES, Alerte[]> | undefined>(undefined);
  readonly individu = this.store.selectSignal(IndividuState.individu);
  readonly isFraisTenus = signal(true);
  /** What each contract says of a payment, by plan. */
  private readonly inits = signal<Record<string, InitVersementPer>>({});

  load(): Observable<unknown> {
    return forkJoin([this.loadMessages(), this.offre.load(), this.avertissements.charger(NOTICES)]).pipe(
      switchMap(() => this.loadContrats(this.reponses().montants ?? [])),
      switchMap(() => this.loadFrais()),
    );
  }

  /** The fees that the saver has read may have changed since. */
  private loadFrais(): Observable<unknown> {
    const demandes = this.choisis()
      .filter(({ deductible }) => deductible !== undefined)
      .map(({ plan, frais, ...demande }) => this.getFrais(plan, demande).pipe(map((actuels) => actuels === frais)));
    const memes$ = demandes.length ? forkJoin(demandes) : of([]);
    return memes$.pipe(tap((memes) => this.isFraisTenus.set(memes.every(Boolean))));
  }

  /** A payment goes on without them. */
  private async loadMessages() {
    this.messages.set(await this.messagesService.load(PLACES).catch(() => undefined));
  }

  // How much

  readonly plans = computed(() => {
    const { type, rythme } = this.reponses();
    if (!type || !rythme) return [];
    return this.offre
      .getPlans(type)
      .filter((plan) => plan.idEntreprise === rythme.idEntreprise && getPoches(plan, rythme.frequence).length);
  });

  getChoixDeductible(plan: DispositifMetier) {
    const avecNonDeductible = isActif(this.offre.parametre('ACTIVATION-VV-NONDEFISC-PER'));
    return getChoixDeductible(plan, this.frequence, avecNonDeductible);
  }
  private get frequence() {
    return this.reponses().rythme?.frequence ?? 'unique';
  }

  getFrais(plan: DispositifMetier, { montant, deductible }: DemandeFrais): Observable<number> {
    if (isContrat(plan)) {
      return this.per
        .getTauxfrais(plan.idContratPER ?? '', plan.numeroAffilieRetraite ?? '', 'VVL', montant)
        .pipe(map(({ montantFraisVersement }) => needed(montantFraisVersement)));
    }
    const [poche] = getPoches(plan, this.frequence, deductible);
    const [{ idFonds }] = poche.positionsSalarieFondsDto;
    const instructions = [{ idDispositif: poche.idDispositif, idFonds, valeur: montant }];
    return this.versementService
      .postSimulationTarification(this.getVersement(montant, instructions))
      .pipe(
        map(({ fraisDtoListe }) =>
          getSomme((fraisDtoListe ?? []).filter((f) => f.nomProduit === FRAIS).map((f) => needed(f.montantTTC))),
        ),
      );
  }

  getVersement(
    montant: number,
    instructions: ReturnType<typeof getInstructions>,
    typeReglement: '' | ModeReglement = '',
  ): Versement {
    const id = this.individu()?.id ?? '';
    const idEnt = this.reponses().rythme?.idEntreprise ?? '';
    return { idInd: id, idUser: id, idEnt, valType: 'montant', typeReglement, montant, instructions };
  }

  /** Asks each contract that is paid into for its split, its limits and its account. */
  loadContrats(montants: readonly MontantPlan[]): Observable<Record<string, InitVersementPer>> {
    const demandes = montants.flatMap(({ code, deductible }) => {
      const plan = this.plans().find(({ codeDispositifMetier }) => codeDispositifMetier === code);
      if (!plan || !isContrat(plan)) return [];
      const { idContratPER = '', numeroAffilieRetraite = '' } = plan;
      const choix = deductible === false ? 'N' : 'O';
      return [[code, this.per.getInitVersement(idContratPER, numeroAffilieRetraite, 'fr', choix)] as const];
    });
    const inits$ = demandes.length ? forkJoin(Object.fromEntries(demandes)) : of({});
    return inits$.pipe(tap((inits) => this.inits.set(inits)));
  }

  // Where to

  getSupports({ plan, deductible }: Pick<PlanChoisi, 'plan' | 'deductible'>) {
    const poches = getPoches(plan, this.frequence, plan.dispositifArt83 ? undefined : deductible);
    return getSupports(poches, this.reponses().type ?? 'versement-es');
  }

  /** The plans that were given an amount, in the order in which they are shown. */
  readonly choisis = computed(() =>
    this.plans().flatMap((plan): PlanChoisi[] => {
      const montant = this.reponses().montants?.find(({ code }) => code === plan.codeDispositifMetier);
      return montant ? [{ ...montant, plan, parts: this.getParts(plan, montant) }] : [];
    }),
  );

  private getParts(plan: DispositifMetier, montant: MontantPlan): PartSupport[] {
    const init = this.inits()[montant.code];
    const { fonds } = this.getSupports({ plan, ...montant });
    if (isContrat(plan)) return init ? getPartsContrat(montant, init, fonds.at(0)?.idDispositif ?? '') : [];
    const reparti = this.reponses().supports?.[montant.code] ?? RIEN_REPARTI;
    const seul = isPasse(reparti) ? this.getSupportSeul({ plan, ...montant }) : undefined;
    return getParts(montant, fonds, seul ? toutDans(seul, montant.montant) : reparti);
  }

  /** All money that was shared out still goes somewhere. A contract whose money goes in its own way has no lines. */
  readonly isPlace = computed(() =>
    this.choisis().every(
      ({ code, plan, montant, parts }) =>
        plan.dispositifArt83 ||
        !this.reponses().supports?.[code] ||
        getSomme(parts.map(({ brut }) => brut)) === montant,
    ),
  );

  /** Only a plan with several funds, one with a notice, or a piloted one without its profile asks anything. */
  getSupportSeul(choisi: Pick<PlanChoisi, 'plan' | 'deductible'>) {
    const { fonds, pilote } = this.getSupports(choisi);
    const [seul, autre] = fonds;
    const isPret = !pilote || isProfilComplet(pilote);
    return seul && !autre && isPret && !this.aUneNotice(seul) ? seul : undefined;
  }
  private aUneNotice(fonds: Support) {
    return this.avertissements.has(fonds, NOTICES);
  }

  /** Asks for the notice of a fund, once. */
  async accepter(fonds: Support): Promise<boolean> {
    if (!this.aUneNotice(fonds) || this.flux.avertis().includes(fonds.idFonds)) return true;
    const isAccepte = await this.avertissements.accepter(fonds, NOTICES);
    if (isAccepte) this.flux.avertir(fonds.idFonds);
    return isAccepte;
  }

  /** What has one possible answer is not asked: it takes all. */
  repartirSeuls() {
    const supports = { ...this.reponses().supports };
    for (const choisi of this.choisis()) {
      if (isContrat(choisi.plan) || this.getSupportSeul(choisi)) supports[choisi.code] ??= RIEN_REPARTI;
    }
    this.flux.repondre({ supports });
  }

  readonly montant = computed(() => getSomme(this.choisis().map(({ montant }) => montant)));
  readonly frais = computed(() => getSomme(this.choisis().map(({ frais }) => frais)));
  readonly net = computed(() => getReste(this.montant(), [this.frais()]));

  /** A retirement contract is paid into alone, in its own way. */
  readonly contrat = computed(() => {
    const choisi = this.choisis().find(({ plan }) => plan.dispositifArt83);
    const init = choisi && this.inits()[choisi.code];
    return init && { ...choisi, init };
  });

  /** The account that pays into savings plans. */
  readonly compteDebite = computed(() => this.individu()?.ibanDto?.find(({ flux }) => flux === 'PREL'));

  /** What the employer adds to a payment that is made once. */
  simuler(parts: readonly PartSupport[]) {
    const { id = '' } = this.individu() ?? {};
    return this.abondementService.simuler({
      idEnt: this.reponses().rythme?.idEntreprise ?? '',
      idInd: id,
      mtVersement: 0,
      casGestion: 'VVIND',
      origineAvoirs: 'VV',
      cadre: 'NORMAL',
      valType: 'montant',
      instructions: getInstructions(parts),
    });
  }

  // The way through

  readonly chemin = new Chemin('/dashboard', () => {
    const { type, montants = [], supports } = this.reponses();
    const types = this.offre.types();
    const isRythmeSeul = types.every((autre) => this.getRythmeSeul(autre));
    return [
      ...(types.length > 1 ? [['/versement']] : []),
      ...(isRythmeSeul ? [] : [type && this.getRythmeSeul(type) ? [] : ['/versement/frequence-versement']]),
      ['/versement/versement-dispositif'],
      montants
        .filter(({ code }) => !isPasse(supports?.[code]))
        .map(({ code }) => `/versement/versement-support/${code}`),
      ['/versement/mode-reglement'],
      ['/versement/versement-recap'],
    ];
  });

  /** The only way in which a payment can be made, if there is but one. One for the top-up is made once. */
  getRythmeSeul(type: TypeVersement) {
    const [employeur, autre] = this.offre.getEmployeurs(type);
    const idEntreprise = employeur?.idEntreprise ?? '';
    if (type === 'abondement') {
      return { idEntreprise: this.individu()?.idEntreprise ?? idEntreprise, frequence: 'unique' as const };
    }
    const [frequence, autreFrequence] = this.offre.getFrequences(type, idEntreprise);
    if (autre || autreFrequence || frequence !== 'unique' || this.offre.getFermetures(idEntreprise).length)
      return undefined;
    return { idEntreprise, frequence };
  }
}

/** The plan has left no choice, and its page was passed. */
const isPasse = (repartition?: Repartition) => !!repartition && !Object.keys(repartition.lignes).length;

const toutDans = (fonds: Support, montant: number): Repartition => ({
  unite: 'euros',
  lignes: { [getCleFonds(fonds)]: montant },
});
