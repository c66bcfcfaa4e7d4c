import { computed, inject, Injectable, signal } from '@angular/core';
import { getCompte } from '@app/core/individu/comptes';
import { AbondementService } from '@app/core/versement/abondement.service';
import { type Alerte, Categorie } from '@app/core/alerte';
import { type DispositifMetier } from '@app/core/dispositifs';
import { isEntreprisePayeuse } from '@app/core/entreprise/entreprise.model';
import { Chemin, Flux } from '@app/core/flux';
import { IndividuRequest, IndividuState } from '@app/core/individu';
import { type CompteBancaire } from '@app/core/individu/iban.service';
import { RepartitionTenueService } from '@app/core/operation/repartition-tenue.service';
import { isActif } from '@app/core/organisation';
import { getSomme } from '@app/core/utils/money';
import { optionnel } from '@app/core/utils/optionnel';
import { RIEN_REPARTI } from '@app/core/utils/repartition';
import { type DemandeFrais, isPayant } from './montants/suivi-frais';
import {
  getChoixDeductible,
  getInstructionsVersement,
  getPoches,
  isSplitFixe,
  isFermePourLeMoment,
  type PartSupport,
  type Support,
} from '@app/core/versement';
import {
  getCodeVersement,
  type MontantPlan,
  type ReponsesVersement,
  type Rythme,
  type TypeVersement,
} from '@app/core/versement/versement.model';
import { isMandatSigne } from '@app/core/individu/mandat-signe';
import { AvertissementsFondsService } from '@app/shared/fonds/avertissements-fonds.service';
import { ReglesAbondementService } from '@app/shared/fonds/regles-abondement/regles-abondement.service';
import { MessagesService } from '@app/shared/messages/messages.service';
import { type InitVersementPer, PerServices } from '@app/core/versement/per.service';
import { type ModeReglement, type Versement, VersementService } from '@app/core/versement/versement.service';
import { needed } from '@vek/calls';
import { Store } from '@ngxs/store';
import { forkJoin, map, type Observable, of, switchMap, tap } from 'rxjs';
import { OffreVersement } from './offre-versement.service';
import { getChoisis, getSupportsPlan, isPasse, isVersementReparti, type PlanChoisi } from './prevision';
import { type EnjeuAnnee, toRecu, type VersementSigne } from './versement-recu';

const PLACES = {
  bandeau: Categorie.VERSEMENT_ACCUEIL_ALERTE,
  haut: Categorie.VERSEMENT_ACCUEIL_SLIDER_TOP,
  popin: Categorie.VERSEMENT_ACCUEIL_POPIN,
  bas: Categorie.VERSEMENT_SYNTHESE_SLIDER_BOTTOM,
};
/** Where the notices about funds stand. */
export const NOTICES = Categorie.VERSEMENT_FONDS_POPIN;
const FRAIS = 'OI-VVDF-TRAITEMENT';

export type MontantTape = Pick<MontantPlan, 'deductible'> & { montant?: number };

/** A payment, as its steps see it. */
@Injectable()
export class VersementProvider {
  private readonly store = inject(Store);
  private readonly abondementService = inject(AbondementService);
  private readonly versementService = inject(VersementService);
  private readonly per = inject(PerServices);
  private readonly messagesService = inject(MessagesService);
  private readonly avertissements = inject(AvertissementsFondsService);
  private readonly regles = inject(ReglesAbondementService);
  readonly offre = inject(OffreVersement);
  readonly tenue = inject(RepartitionTenueService);

  readonly flux = new Flux<ReponsesVersement, VersementSigne>('versement', {
    isRegulier: true,
    type: true,
    rythme: true,
    montants: true,
    supports: true,
    reglement: true,
    compte: false,
  });
  readonly reponses = this.flux.reponses;
  readonly recu = computed(() => {
    const signe = this.flux.resultat();
    return signe && toRecu(signe);
  });
  readonly messages = signal<Record<keyof typeof PLACES, Alerte[]> | undefined>(undefined);
  readonly individu = this.store.selectSignal(IndividuState.individu);
  /** The answer of each contract about a payment, by plan. */
  private readonly inits = signal<Record<string, InitVersementPer>>({});

  load(): Observable<unknown> {
    this.tenue.load();
    return forkJoin([
      this.messagesService.loadPour(PLACES, this.messages),
      this.offre.load(this.reponses().rythme?.idEntreprise),
      this.loadAvertissements(),
    ]).pipe(
      switchMap(() => this.loadContrats(this.reponses().montants ?? [])),
      tap(() => {
        const isInconnu = !this.isOffert() && this.offre.inconnus().length > 0;
        if (isInconnu && !this.flux.isAccepte()) throw new Error('What was chosen could not be loaded');
      }),
    );
  }

  /** Loads the open plans, the debited account and the rules of the contracts as they are now. */
  reload(): Observable<unknown> {
    return forkJoin([
      this.store.dispatch(new IndividuRequest(true)),
      this.offre.reload(this.reponses().rythme?.idEntreprise),
    ]).pipe(
      // One that has closed can't be asked any more.
      switchMap(() => this.loadContrats(this.reponses().montants ?? [])),
    );
  }

  private readonly isAvertisConnus = signal(false);
  /** Where they are not known, the page of the funds asks for them again. */
  private loadAvertissements() {
    return optionnel(this.avertissements.load(NOTICES).pipe(tap(() => this.isAvertisConnus.set(true))));
  }

  get codeTypeVersement() {
    return getCodeVersement(this.frequence);
  }

  // How much

  private readonly plansEmployeur = computed(() => {
    const { type, rythme } = this.reponses();
    return type ? this.offre.getPlans(type).filter((plan) => plan.idEntreprise === rythme?.idEntreprise) : [];
  });
  readonly plans = computed(() => this.plansEmployeur().filter((plan) => getPoches(plan, this.frequence).length));
  readonly plansFermes = computed(() =>
    this.plansEmployeur().filter((plan) => isFermePourLeMoment(plan, this.frequence)),
  );

  getChoixDeductible(plan: DispositifMetier) {
    const avecNonDeductible = isActif(this.offre.parametre('ACTIVATION-VV-NONDEFISC-PER'));
    return getChoixDeductible(plan, this.frequence, avecNonDeductible);
  }
  private get frequence() {
    return this.reponses().rythme?.frequence ?? 'unique';
  }

  getFrais(plan: DispositifMetier, { montant, deductible }: DemandeFrais): Observable<number> {
    if (isSplitFixe(plan)) {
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
    instructions: ReturnType<typeof getInstructionsVersement>,
    typeReglement: '' | ModeReglement = '',
  ): Versement {
    const id = this.individu()?.id ?? '';
    const idEnt = this.reponses().rythme?.idEntreprise ?? '';
    return { idInd: id, idUser: id, idEnt, valType: 'montant', typeReglement, montant, instructions };
  }

  /** What each contract that is paid into answers about its split, its limits and its account. */
  loadContrats(montants: readonly MontantPlan[]): Observable<Record<string, InitVersementPer>> {
    return this.getInits(montants).pipe(tap((inits) => this.inits.set(inits)));
  }
  getInits(
    montants: readonly Pick<MontantPlan, 'code' | 'deductible'>[],
  ): Observable<Record<string, InitVersementPer>> {
    const demandes = montants.flatMap(({ code, deductible }) => {
      const plan = this.plans().find(({ codeDispositifMetier }) => codeDispositifMetier === code);
      if (!plan || !isSplitFixe(plan)) return [];
      const { idContratPER = '', numeroAffilieRetraite = '' } = plan;
      const init$ = this.per.getInitVersement(idContratPER, numeroAffilieRetraite, deductible);
      return [[code, init$.pipe(map(needed))] as const];
    });
    return demandes.length ? forkJoin(Object.fromEntries(demandes)) : of({});
  }

  // Where to

  getSupports(choisi: Pick<PlanChoisi, 'plan' | 'deductible'>) {
    return getSupportsPlan(this.reponses(), choisi);
  }

  /** The least that one of its funds takes. */
  getMinimum(choisi: Pick<PlanChoisi, 'plan' | 'deductible'>) {
    const { fonds } = this.getSupports(choisi);
    return fonds.length ? Math.min(...fonds.map(({ min = 0 }) => min)) : 0;
  }

  private readonly getChoisis = (reponses: ReponsesVersement) =>
    getChoisis(reponses, this.plans(), this.inits(), (choisi) => this.getSupportSeul(choisi));
  /** The plans that were given an amount. */
  readonly choisis = computed(() => this.getChoisis(this.reponses()));
  readonly isReparti = computed(() => isVersementReparti(this.reponses(), this.choisis()));
  /** A plan may have closed since the saver chose it. */
  readonly isOffert = computed(() => {
    const { type, rythme } = this.reponses();
    if (!type) return true;
    return rythme
      ? this.offre.getFrequences(type, rythme.idEntreprise).includes(rythme.frequence) && this.isPlace()
      : this.offre.types().includes(type);
  });
  /**
   * The funds still take this payment, where no page asks for them: on its own page, the amount is shared out again.
   */
  private readonly isPlace = computed(() => {
    const passes = Object.entries(this.reponses().supports ?? {}).filter(([, reparti]) => isPasse(reparti));
    return isVersementReparti({ ...this.reponses(), supports: Object.fromEntries(passes) }, this.choisis());
  });

  /** The chosen plans, with the fees as they are now. */
  getChoisisActuels(): Observable<PlanChoisi[]> {
    const montants = this.choisis().map(({ plan, parts, ...montant }) =>
      !isPayant(plan, montant) || (!parts.length && !isSplitFixe(plan))
        ? of(montant)
        : this.getFrais(plan, montant).pipe(map((frais) => ({ ...montant, frais }))),
    );
    const montants$ = montants.length ? forkJoin(montants) : of([]);
    return montants$.pipe(map((actuels) => this.getChoisis({ ...this.reponses(), montants: actuels })));
  }

  /** The plan has one fund, and nothing to tell. How a piloted plan is run can always be changed. */
  getSupportSeul(choisi: Pick<PlanChoisi, 'plan' | 'deductible'>) {
    const { fonds, pilote } = this.getSupports(choisi);
    const [seul, autre] = fonds;
    return seul && !autre && !pilote && !this.avertissements.has(seul, NOTICES) ? seul : undefined;
  }

  /** What the employer adds to what goes into a plan. */
  readonly getRegles = (idDispositif: string) =>
    this.abondementService.getRegles(this.reponses().rythme?.idEntreprise ?? '', idDispositif, 'VV');
  /** A piloted plan has one rule for all its funds. */
  montrerRegle({ nom }: DispositifMetier, idDispositif: string, idFond?: string) {
    return this.regles.ouvrir(this.getRegles(idDispositif), { titreDispositif: nom, trigger: 'VV', idFond });
  }

  /** Asks for the notice of a fund, once. */
  async accepter(fonds: Support) {
    return this.avertissements.accepter(fonds, NOTICES, this.flux);
  }

  /** A plan with one possible fund asks nothing: the fund takes all. */
  repartirSeuls() {
    const supports = { ...this.reponses().supports };
    for (const choisi of this.choisis()) {
      if (isSplitFixe(choisi.plan) || (this.isAvertisConnus() && this.getSupportSeul(choisi)))
        supports[choisi.code] ??= RIEN_REPARTI;
    }
    this.flux.repondre({ supports });
  }

  /** The total of the payment, also when a plan has closed since. */
  readonly montant = computed(() => getSomme((this.reponses().montants ?? []).map(({ montant }) => montant)));

  /** Contracts and insured plans share a payment out themselves. */
  readonly assures = computed(() =>
    this.choisis().flatMap((choisi) => {
      const init = this.inits()[choisi.code];
      return init ? [{ ...choisi, init }] : [];
    }),
  );
  /** A retirement contract is paid into alone, in its own way. */
  readonly contrat = computed(() => this.assures().find(({ plan }) => plan.isContrat));

  /** Whether the payment goes into a contract, from the plans that are held: it may take no money any more. */
  readonly isVersContrat = computed(() =>
    this.offre
      .dispositifs()
      .some(
        ({ isContrat, codeDispositifMetier }) =>
          isContrat && this.reponses().montants?.some(({ code }) => code === codeDispositifMetier),
      ),
  );

  /** The account that pays into savings plans. */
  readonly compteDebite = computed(() => getCompte(this.individu(), 'PREL'));

  /** The account that was signed for the contract in this payment: its proof follows. */
  readonly compteSigne = computed(() => {
    const { compte } = this.reponses();
    return compte?.idContrat === this.contrat()?.plan.idContratPER ? compte : undefined;
  });
  /** What the saver starts from to give the contract an account: its own, or the one that pays in or out elsewhere. */
  readonly compteConnu = computed((): CompteBancaire | undefined => {
    const signe = this.compteSigne() ?? this.contrat()?.init.mandat;
    const { iban = '', codeBic: bic = '' } = this.compteDebite() ?? getCompte(this.individu(), 'VIR') ?? {};
    return signe?.iban ? signe : { iban, bic };
  });
  /** The account that pays into a contract: the one that was signed, or the contract's own. */
  readonly compteContrat = computed((): CompteBancaire | undefined => {
    const mandat = this.contrat()?.init.mandat;
    const isSigne = !!mandat?.iban && ['ACT', 'ATT'].includes(mandat.codeStatutMandat);
    return this.compteSigne() ?? (isSigne ? mandat : undefined);
  });

  /** The employer that pays what comes back regularly, in the saver's place. */
  readonly payeur = computed(() => {
    const { rythme } = this.reponses();
    const entreprise = this.offre.entreprise(rythme?.idEntreprise);
    const isRegulier = rythme?.frequence === 'programme' && !this.contrat();
    return isRegulier && isEntreprisePayeuse(entreprise) ? entreprise : undefined;
  });

  /** What the employer adds to a payment into the chosen plans. */
  getAbondement() {
    const { rythme } = this.reponses();
    const plans = this.choisis().map(({ plan }) => plan);
    return rythme ? this.offre.getAbondement(rythme.idEntreprise, plans, rythme.frequence) : 'aucun';
  }

  /** What the employer adds to payments like this one, whatever their plan. */
  getAbondementAilleurs() {
    const { idEntreprise = '', frequence } = this.reponses().rythme ?? {};
    return this.offre.getAbondement(idEntreprise, this.offre.getPlans('abondement'), frequence);
  }

  readonly enjeuAnnee = computed((): EnjeuAnnee | undefined => {
    const { montants } = this.reponses();
    if (montants?.some(({ deductible }) => deductible)) return 'impots';
    return ['aucun', 'inconnu'].includes(this.getAbondement()) ? undefined : 'ajout';
  });

  /** What a debit still needs. */
  getManqueCompte(): '' | 'compte' | 'mandat' {
    if (this.payeur()) return '';
    if (this.contrat()) return this.compteContrat() ? '' : 'compte';
    const compte = this.compteDebite();
    if (!compte?.iban) return 'compte';
    return isMandatSigne(compte) ? '' : 'mandat';
  }

  /** The employer's top-up of a payment that is made once. */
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
      instructions: getInstructionsVersement(parts),
    });
  }

  // The way through

  readonly chemin = new Chemin(() => {
    const { isRegulier, type, montants = [], supports } = this.reponses();
    const types = this.types();
    const isRythmeSeul = types.every((autre) => this.getRythmeSeul(autre));
    return [
      ...(types.length > 1 || this.offre.isPartielle() ? [[`/versement${isRegulier ? '?regulier=true' : ''}`]] : []),
      ...(isRythmeSeul ? [] : [type && this.getRythmeSeul(type) ? [] : ['/versement/frequence-versement']]),
      ['/versement/versement-dispositif'],
      montants
        .filter(({ code }) => !isPasse(supports?.[code]))
        .map(({ code }) => `/versement/versement-support/${code}`),
      ['/versement/mode-reglement'],
      ['/versement/versement-recap'],
    ];
  });

  /** The purposes of this payment: where it is to be made regularly, those that take such ones, if there are any. */
  readonly types = computed(() => {
    const reguliers = this.reponses().isRegulier
      ? this.offre.types().filter((type) => this.getRythmeRegulier(type))
      : [];
    return reguliers.length ? reguliers : this.offre.types();
  });

  /** For who has come to pay regularly. One for the top-up is made once. */
  getRythmeRegulier(type: TypeVersement): Rythme | undefined {
    const ids = this.offre
      .getEmployeurs(type)
      .map(({ idEntreprise }) => idEntreprise)
      .filter((id) => type !== 'abondement' && this.offre.getFrequences(type, id).includes('programme'));
    const idEntreprise = ids.find((id) => id === this.individu()?.idEntreprise) ?? ids.at(0);
    return idEntreprise ? { idEntreprise, frequence: 'programme', periodicite: 'Mensuelle' } : undefined;
  }

  /** The only way in which a payment can be made, if there is but one. One for the top-up is made once. */
  getRythmeSeul(type: TypeVersement) {
    const [employeur, autre] = this.offre.getEmployeurs(type);
    const idEntreprise = employeur?.idEntreprise ?? '';
    if (type === 'abondement') {
      return { idEntreprise: this.individu()?.idEntreprise ?? idEntreprise, frequence: 'unique' as const };
    }
    const [frequence, autreFrequence] = this.offre.getFrequences(type, idEntreprise);
    if (autre || autreFrequence || frequence !== 'unique' || this.offre.getFermetures(type, idEntreprise).length)
      return undefined;
    return { idEntreprise, frequence };
  }
}
