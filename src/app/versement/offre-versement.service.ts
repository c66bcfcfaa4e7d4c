import { computed, inject, Injectable, signal } from '@angular/core';
import { type VersementPropose } from '@app/core/versement/abondement.model';
import { DemandesRequest } from '@app/core/demandes';
import { AbondementService } from '@app/core/versement/abondement.service';
import { checkVV, type DispositifMetier, DispositifsState, NewDispositifRequest } from '@app/core/dispositifs';
import { EntrepriseService, EntrepriseState } from '@app/core/entreprise';
import { loadEmployeurs } from '@app/core/entreprise/employeurs';
import { getEmpechement, IndividuContratsPerRequest, IndividuState, isDeclarationUsDemandee } from '@app/core/individu';
import {
  getNombre,
  isActif,
  OrganisationRefresh,
  OrganisationRequest,
  OrganisationState,
} from '@app/core/organisation';
import { SalarieContributionRequest, SalarieState } from '@app/core/entreprise/salaries.state';
import { getLatest } from '@app/core/utils/dates';
import { filterContratsPer } from '@app/core/individu/contrats-per';
import { type Frequence, type TypeVersement } from '@app/core/versement/versement.model';
import {
  getChoixDeductible,
  getPlansVersement,
  getPlansOuverts,
  getPoches,
  isFrequenceOuverte,
  isPourPlusTard,
  type Offre,
} from '@app/core/versement';
import { getAbondementGagnable, getGagnables } from '@app/core/versement/encore-abonde';
import { getAbondement, isAbondementDit } from '@app/core/versement/regles-abondement';
import { optionnel } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { forkJoin, map, type Observable, of, switchMap, tap } from 'rxjs';

const PLAFONDS = [
  'PLAFOND_VVIND_WEBSAL_AUTORISE_SAISIE',
  'PLAFOND_VVIND_WEBSAL_ERREUR_SAISIE',
  'PLAFOND_VVIND_WEBSAL_BLANCHIMENT',
] as const;
const PARAMETRES = [
  'ACTIVATION-VERSEMENT-PER',
  'ACTIVATION-VV-NONDEFISC-PER',
  'ACTIVATION_OPTIMISEUR_FISCAL',
  'PRESTA_CB',
  'VV_CB_WEX_TESSARO_V_3_0',
  ...PLAFONDS,
] as const;
const GROUPES = { abondement: '', 'versement-es': 'PEE', 'versement-er': 'PERCO' } as const;

const JAMAIS = '9999';
export const ABONDEMENT_INCONNU = 'versement#ui.page.versement.choix.abondement_erreur';
const FONDS_INCONNUS = 'versement#ui.page.versement.choix.fonds_erreur';
export const OUVERTURE_INCONNUE = 'versement#ui.page.versement.choix.ouverture_erreur';
/** Payments with an employer that are closed for now. */
export type Fermeture = { motif: 'expatrie' } | { motif: 'date'; date: string };

/** The payments that are open to the saver: for which purpose, with which employer, into which plans. */
@Injectable()
export class OffreVersement {
  private readonly store = inject(Store);
  private readonly abondementService = inject(AbondementService);
  private readonly entrepriseService = inject(EntrepriseService);

  private readonly individu = this.store.selectSignal(IndividuState.individu);
  private readonly entreprises = this.store.selectSignal(EntrepriseState.getAllEntreprises);
  private readonly salaries = this.store.selectSignal(SalarieState.salarieDto);
  private readonly contratsPer = this.store.selectSignal(IndividuState.contratsPer);
  private readonly tenus = this.store.selectSignal(DispositifsState.allDispositifs);
  readonly dispositifs = computed(() => this.tenus() ?? []);
  private readonly fonds = signal<Offre>({});
  /** Payments that would still earn a top-up with the main employer. Absent where they could not be asked for. */
  private readonly proposes = signal<VersementPropose[] | undefined>([]);

  /** Retirement contracts could not be asked for: what goes elsewhere can be paid all the same. */
  readonly isSansContrats = signal(false);
  /** Nor could an employer: with the others payments go on. */
  private readonly isSansEmployeur = computed(() =>
    this.dispositifs().some(({ idEntreprise }) => !this.entreprise(idEntreprise)),
  );
  /** The employers whose funds could not be asked for: with others payments go on. */
  private readonly sansFonds = signal<readonly string[]>([]);
  isSansFonds = (idEntreprise: string) => this.sansFonds().includes(idEntreprise);
  /** More could be paid into than is known. */
  readonly isPartielle = computed(() => this.isSansContrats() || this.isSansEmployeur() || this.sansFonds().length > 0);
  readonly inconnus = computed(() => [
    ...(this.isSansContrats() ? ['versement#ui.page.versement.choix.contrats_erreur'] : []),
    ...(this.isSansEmployeur() ? ['versement#ui.page.versement.choix.employeur_erreur'] : []),
    ...(this.sansFonds().length ? [FONDS_INCONNUS] : []),
    ...(this.salaries() ? [] : [OUVERTURE_INCONNUE]),
    ...(this.proposes() && this.salaries() ? [] : [ABONDEMENT_INCONNU]),
  ]);

  /** `choisi`: the employer with whom the saver pays, which has to be known, with its funds. */
  load(choisi?: string): Observable<unknown> {
    return forkJoin([
      this.store.dispatch([new NewDispositifRequest(), new OrganisationRequest(...PARAMETRES)]),
      this.loadSalaries(),
      this.loadContrats(),
      this.loadProposes(),
    ]).pipe(switchMap(() => forkJoin([this.loadFonds(choisi), loadEmployeurs(this.store, choisi)])));
  }

  /** What could not be loaded, once more. */
  reessayer(): Observable<unknown> {
    return forkJoin([
      this.loadSalaries(),
      this.loadContrats(),
      this.loadProposes(),
      this.loadFonds(),
      loadEmployeurs(this.store),
    ]);
  }

  /** Until when payments are closed, and who still earns a top-up. The back end refuses what is closed. */
  loadSalaries(): Observable<unknown> {
    return optionnel(this.store.dispatch(new SalarieContributionRequest()));
  }

  private loadContrats(): Observable<unknown> {
    if (!this.individu()?.estIndividuPER) return of(undefined);
    return forkJoin([
      optionnel(this.store.dispatch(new IndividuContratsPerRequest()).pipe(map(() => true))).pipe(
        tap((isLa) => this.isSansContrats.set(!isLa)),
      ),
      optionnel(this.store.dispatch(new DemandesRequest())),
    ]);
  }

  /** The plans and their funds as they are now. */
  reload(choisi?: string): Observable<unknown> {
    return forkJoin([this.store.dispatch(new NewDispositifRequest(true)), this.loadFonds(choisi)]);
  }

  /** A payment was refused for another ceiling than the one that is known. */
  reloadPlafonds() {
    optionnel(this.store.dispatch(new OrganisationRefresh(...PLAFONDS))).subscribe();
  }

  /** Each payment uses some of the top-up; one that is given up leaves it again. */
  loadProposes(): Observable<unknown> {
    const proposes$ = this.getProposes(this.individu()?.idEntreprise ?? '', 'abondement');
    return optionnel(proposes$.pipe(map((proposes) => proposes ?? []))).pipe(
      tap((proposes) => this.proposes.set(proposes)),
    );
  }

  private loadFonds(choisi?: string): Observable<unknown> {
    const employeurs = [...new Set(this.dispositifs().map(({ idEntreprise }) => idEntreprise))];
    const offres = employeurs.map((id) => {
      const offre$ = this.entrepriseService.getDispositifs(id, { statut: 'Actif', typeBO: 'VV' });
      return id === choisi ? offre$ : optionnel(offre$);
    });
    return (offres.length ? forkJoin(offres) : of([])).pipe(
      tap((reponses) => {
        const plans = reponses.flatMap((reponse) => reponse?.dispositifs ?? []);
        this.sansFonds.set(employeurs.filter((_, i) => !reponses[i]));
        this.fonds.set(Object.fromEntries(plans.map((p) => [p.idDispositif, p.fondsAutorises])));
      }),
    );
  }

  /** The payments that earn most: none when all is used, `undefined` when no right to a top-up is known. */
  getProposes(idEntreprise: string, type: TypeVersement): Observable<VersementPropose[] | undefined> {
    return this.abondementService.getVersementsProposes(idEntreprise, {
      oav: 'VV',
      cadre: 'NORMAL',
      niveau: 'Dispositif',
      flagAbondementConsomme: true,
      groupeDispositif: GROUPES[type],
    });
  }

  parametre(nom: (typeof PARAMETRES)[number]) {
    return this.store.selectSignal(OrganisationState.getParamOrga(nom))()!;
  }
  /** 0 where there is none. */
  plafond(nom: 'AUTORISE_SAISIE' | 'ERREUR_SAISIE' | 'BLANCHIMENT') {
    return getNombre(this.parametre(`PLAFOND_VVIND_WEBSAL_${nom}`)) ?? 0;
  }
  entreprise(id?: string) {
    return this.entreprises().find(({ idEntreprise }) => idEntreprise === id);
  }

  private readonly employeur = computed(() => this.entreprise(this.individu()?.idEntreprise));
  /** All that stands against a payment: a saver who settles one reason must know of the other. */
  readonly empechements = computed(() => {
    const individu = this.individu()!;
    const motifs = [individu, { ...individu, oppositionIndividu: '' }].map((autre) =>
      getEmpechement('versement', autre, this.employeur()),
    );
    return [...new Set(motifs)].filter((motif) => motif !== '');
  });
  readonly isDeclarationUsDemandee = computed(() => isDeclarationUsDemandee(this.employeur()));

  /** Of the plans that take payments, those into which the employer lets savers pay online. */
  private readonly ouverts = computed(() =>
    getPlansOuverts(this.dispositifs(), this.fonds()).filter((plan) =>
      this.getFrequencesOuvertes(plan.idEntreprise).some((frequence) => checkVV(plan, frequence)),
    ),
  );

  getPlans(type: TypeVersement) {
    const { contrats } = this.contratsPer() ?? { contrats: [] };
    return getPlansVersement(this.ouverts(), type, {
      isAutorise: isActif(this.parametre('ACTIVATION-VERSEMENT-PER')) && !!this.individu()?.estIndividuPER,
      numeros: filterContratsPer(false, { contrats }).map(({ numeroContrat }) => numeroContrat),
    });
  }

  /** A purpose is closed until a day, to a saver who works abroad, or both. */
  getFermetures(type: TypeVersement, idEntreprise: string): Fermeture[] {
    const salarie = this.getEmploi(idEntreprise);
    const plans = this.getPlans(type).filter((plan) => plan.idEntreprise === idEntreprise);
    const acces = plans.flatMap(({ listDispos }) => listDispos.map(({ dtAccessEntVV }) => dtAccessEntVV));
    const [premier] = acces.filter(isPourPlusTard).sort();
    const date = getLatest([premier, salarie?.dtAccessVV].filter(isPourPlusTard));
    return [
      ...(date ? [{ motif: 'date' as const, date }] : []),
      ...(salarie?.sousStatut === 'EXPATRIE' ? [{ motif: 'expatrie' as const }] : []),
    ];
  }

  /** Why no employer at all takes a payment for now: what stands against the one that opens first. */
  readonly fermetures = computed((): Fermeture[] => {
    const types: TypeVersement[] = ['versement-er', 'versement-es'];
    const toutes = types.flatMap((type) =>
      this.getEmployeurs(type).map(({ idEntreprise }) => this.getFermetures(type, idEntreprise)),
    );
    const getOuverture = (fermetures: Fermeture[]) =>
      getLatest(fermetures.map((fermeture) => ('date' in fermeture ? fermeture.date : JAMAIS))) ?? '';
    const [premiere = []] = toutes.sort((a, b) => getOuverture(a).localeCompare(getOuverture(b)));
    return premiere;
  });

  private getFrequencesOuvertes(idEntreprise: string): Frequence[] {
    const employeur = this.entreprise(idEntreprise);
    return (['unique', 'programme'] as const).filter(
      (frequence) => !!employeur && isFrequenceOuverte(employeur, frequence),
    );
  }

  /** An employer opens a frequency online, and some plan takes it. */
  getFrequences(type: TypeVersement, idEntreprise: string): Frequence[] {
    const plans = this.getPlans(type).filter((plan) => plan.idEntreprise === idEntreprise);
    return this.getFrequencesOuvertes(idEntreprise).filter((frequence) =>
      plans.some((plan) => getPoches(plan, frequence).length),
    );
  }

  /** The employers with whom the saver can pay for a purpose, in the order of the plans. */
  getEmployeurs(type: TypeVersement) {
    const ids = [...new Set(this.dispositifs().map(({ idEntreprise }) => idEntreprise))];
    return ids
      .flatMap((id) => this.entreprise(id) ?? [])
      .filter(({ idEntreprise }) => this.getFrequences(type, idEntreprise).length);
  }

  private getEmploi(idEntreprise: string) {
    return this.salaries()?.find((emploi) => emploi.idEntreprise === idEntreprise);
  }

  /** What an employer adds to payments into some of these plans: nothing where none can be made for it. */
  getAbondement(idEntreprise: string, plans: readonly DispositifMetier[], rythme?: Frequence) {
    const isOuvert =
      !this.getFermetures('abondement', idEntreprise).length &&
      this.getFrequences('abondement', idEntreprise).includes('unique');
    return isOuvert ? this.getRegle(idEntreprise, plans, rythme) : 'aucun';
  }

  /** The same, also where these payments can't be made online. */
  getRegle(idEntreprise: string, plans: readonly DispositifMetier[], rythme?: Frequence) {
    const [entreprise, emploi] = [this.entreprise(idEntreprise), this.getEmploi(idEntreprise)];
    const isAbondable = plans
      .flatMap((plan) => (plan.idEntreprise === idEntreprise ? plan.listDispos : []))
      .some(({ positionsSalarieFondsDto: fonds }) => fonds.some(({ flagAbondableVV }) => flagAbondableVV));
    const abondement = getAbondement({ entreprise, emploi, rythme, isAbondable });
    if (this.salaries()) return abondement;
    // Who may have left is promised nothing.
    return isAbondementDit(abondement) ? 'inconnu' : 'aucun';
  }

  private getContexte(idEntreprise: string) {
    const [entreprise, emploi] = [this.entreprise(idEntreprise), this.getEmploi(idEntreprise)];
    // What an employer opens and nobody knows closes no plan.
    const offre = this.isSansFonds(idEntreprise) ? undefined : this.fonds();
    return { entreprise, emploi, plans: this.dispositifs(), offre };
  }
  /** What payments given today can still earn with an employer; absent where nobody knows, or nothing can. */
  getGagnable(idEntreprise: string, proposes?: readonly VersementPropose[]) {
    return getAbondementGagnable(proposes, this.getContexte(idEntreprise));
  }
  /** Those that do. */
  getGagnables(idEntreprise: string, proposes: readonly VersementPropose[] = []) {
    return getGagnables(proposes, this.getContexte(idEntreprise));
  }

  /** The top-up that the main employer would still pay. */
  readonly montantAbondable = computed(() => {
    const id = this.individu()?.idEntreprise ?? '';
    const isChiffre = this.getAbondement(id, this.getPlans('abondement')) === 'chiffre';
    return isChiffre ? (this.getGagnable(id, this.proposes()) ?? 0) : 0;
  });

  /** Purposes that are open to the saver. */
  readonly types = computed(() => {
    const types: TypeVersement[] = ['versement-er', 'versement-es'];
    const ouverts = types.filter((type) => this.getEmployeurs(type).length);
    return this.montantAbondable() ? (['abondement', ...ouverts] satisfies TypeVersement[]) : ouverts;
  });

  /** A retirement plan, of this employer or of any, lets payments be deducted from the income, be they made once or regularly. */
  reduitImpot(idEntreprise?: string): boolean {
    const plans = this.getPlans('versement-er').filter((plan) => !idEntreprise || plan.idEntreprise === idEntreprise);
    return plans.some((plan) =>
      this.getFrequences('versement-er', plan.idEntreprise).some((frequence) =>
        getChoixDeductible(plan, frequence, true).includes(true),
      ),
    );
  }
}
