import { computed, inject, Injectable, type ResourceRef, signal } from '@angular/core';
import { Router } from '@angular/router';
import { type Alerte, Categorie } from '@app/core/alerte';
import { Tcc } from '@app/core/config';
import { type Demande, DemandesRequest, DemandesService, DemandesState } from '@app/core/demandes';
import { DispositifsState, NewDispositifRequest } from '@app/core/dispositifs';
import { FAMILLES } from '@app/core/dispositifs/cartes';
import { EntrepriseState, GetALLEntrepriseRequest } from '@app/core/entreprise';
import { Flux } from '@app/core/flux';
import { type ContratPer, getMotifBlocage, IndividuContratsPerRequest, IndividuState } from '@app/core/individu';
import {
  type BaseJuridique,
  filterPackWithAttestOrNot,
  filterPackWithAttestOrNotWithNotaire,
  isEligibleNotaire,
  JuridiqueState,
  type Pack,
  ReferentielDeblocagesRequest,
} from '@app/core/juridique';
import { JuridiqueService } from '@app/core/juridique/juridique.service';
import {
  type EtapeOperation,
  getEtapesRachat,
  getMontantRecu,
  type Operation,
  OperationService,
  opRachatToTimeline,
} from '@app/core/operation';
import { isActif, OrganisationRequest, OrganisationState } from '@app/core/organisation';
import {
  type Avoirs,
  type DemandeRachat,
  type Dette,
  type FondsEligible,
  type OperationRachat,
  type OptionsPaiement,
  type PositionsEligibles,
  RachatService,
  type SimulationRachat,
} from '@app/core/rachat';
import {
  cleSeuil,
  completerPositions,
  getDemande,
  getDemandeSimulable,
  getLignes,
  getMaximumPlan,
  isPayeParEmployeur,
  isPeutEtrePayeParEmployeur,
  limiter,
  type PlanRachat,
  type Retrait,
  type Seuils,
} from './ordre';
import { SalarieContributionRequest, SalarieState } from '@app/core/entreprise/salaries.state';
import { type CredentialOrSMSCode } from '@app/core/security';
import {
  addMonthsToDate,
  getAujourdhui,
  getMonthsBetweenDates,
  toDateQuery,
  transformDateToIso,
} from '@app/core/utils/dates';
import { optionnel } from '@app/core/utils/optionnel';
import { getSomme } from '@app/core/utils/money';
import { AvertissementsFondsService } from '@app/shared/fonds/avertissements-fonds.service';
import { ComptePaiementService } from '@app/shared/identite/iban/compte-paiement.service';
import { MessagesService } from '@app/shared/messages/messages.service';
import { type SeuilFond } from '@app/shared/flux/seuil-dialog.component';
import { type Trace } from '@app/core/envoi';
import { ContexteOperationService } from '@app/shared/operation/detail/contexte-operation.service';
import { Store } from '@ngxs/store';
import {
  catchError,
  firstValueFrom,
  forkJoin,
  map,
  NEVER,
  type Observable,
  of,
  switchMap,
  tap,
  throwError,
} from 'rxjs';
import { type Depart, getChemin, type Page, type ReponsesRachat } from './chemin';
import { ProgrammeRachat } from './programme-rachat';
import { AppProvider } from '@app/core/app/app.provider';
import { ConfigProvider } from '@app/core/config/config.provider';

/** Plans that the saver sees as one. */
export interface CarteRachat {
  code: string;
  libelle: string;
  entreprise: string;
  typeDispositif: string;
  plans: PlanRachat[];
  max: number;
}

/** A retirement contract that holds money, with the cases in which it is released. */
export interface ContratBloque {
  contrat: ContratPer;
  cas: BaseJuridique[];
}

/** How much of an order waits for a price. What is told of an order that waits in part is told without that part. */
type Attente = 'partie' | 'tout';

/** What the back end recorded, with what the confirmation tells of it. */
export interface RachatEnregistre {
  operations: OperationRachat[];
  montantNet: number;
  arrivee?: Arrivee;
  attente?: Attente;
  /** The papers are there, or none are asked for. */
  isComplet: boolean;
  programme?: { frequence: string; prochain: string };
}

/** An operation to come. */
export interface SuiviRachat {
  operation: Operation;
  etapes: EtapeOperation[];
  /** Checked first, for its size. */
  isRetenu: boolean;
  /** Absent while no day can be promised. */
  arrivee?: Date | string;
}

/** What of an order has a day on which it is there at the latest. */
export interface Arrivee {
  jour: string;
  montant: number;
  /** What is still to come has none yet. */
  reste: number;
}

/** What an order would come to, and how it goes on. */
export interface Prevision {
  simulation: SimulationRachat;
  /** What reaches the saver. */
  recu: number;
  suivis: SuiviRachat[];
}

const PLACES = {
  bandeau: Categorie.RACHAT_ACCUEIL_ALERTE,
  haut: Categorie.RACHAT_ACCUEIL_SLIDER_TOP,
  popin: Categorie.RACHAT_ACCUEIL_POPIN,
  recap: Categorie.RACHAT_RECAP_SLIDER_BOTTOM,
};
const MOIS_ATTENTE = 6;
const EN_COURS = { typeOI: 'RACH_AE,RACH_HE,ARB', statut: 'FIN_SAISIE,EN_COURS,VALIDE', offset: 0 };

const PARAMETRES = ['ACTIVATION-ATTESTATION-SIMPLIFIEE', 'ACTIVATION-PAIEMENT-NOTAIRE'] as const;

/** Taking money out, as its steps see it. */
@Injectable()
export class RachatProvider {
  private readonly store = inject(Store);
  private readonly router = inject(Router);
  private readonly app = inject(AppProvider);
  private readonly config = inject(ConfigProvider);
  private readonly service = inject(RachatService);
  private readonly juridique = inject(JuridiqueService);
  private readonly operationService = inject(OperationService);
  private readonly demandes = inject(DemandesService);
  private readonly avertissements = inject(AvertissementsFondsService);
  private readonly messagesService = inject(MessagesService);
  private readonly contexte = inject(ContexteOperationService);
  private readonly comptePaiement = inject(ComptePaiementService);

  readonly flux = new Flux<ReponsesRachat, RachatEnregistre>('rachat', [
    'depart',
    'frequence',
    'source',
    'cadre',
    'montant',
    'documents',
    'choix',
    'saisies',
    'seuils',
    'reglement',
  ]);
  readonly reponses = this.flux.reponses;
  readonly programme = new ProgrammeRachat(this.reponses);

  readonly messages = signal<Record<keyof typeof PLACES, Alerte[]> | undefined>(undefined);
  readonly dispo = signal<PositionsEligibles>({ mtBrutDispoTot: 0, mtBrutIndispoTot: 0, dispositifs: [] });
  /** What the chosen case frees. */
  readonly libere = signal<PositionsEligibles | undefined>(undefined);
  readonly operations = signal<Operation[]>([]);
  readonly dettes = signal<Dette[]>([]);
  readonly options = signal<OptionsPaiement | undefined>(undefined);
  readonly contrats = signal<ContratBloque[]>([]);
  /** The cases could not be loaded: they are not known, which is not the same as none. */
  readonly isCasInconnus = signal(false);
  /** The employer pays all of it itself. */
  readonly isPayeParEmployeur = signal(false);

  readonly individu = this.store.selectSignal(IndividuState.individu);
  readonly plansTenus = this.store.selectSignal(DispositifsState.allDispositifs);
  private readonly entreprises = this.store.selectSignal(EntrepriseState.getAllEntreprises);
  private readonly principale = this.store.selectSignal(EntrepriseState.getEntrepriseIndividu);
  private readonly emplois = this.store.selectSignal(SalarieState.salarieDto);
  private readonly ouvertes = this.store.selectSignal(DemandesState.getDemandes);
  readonly cas = this.store.selectSignal(JuridiqueState.deblocageMotifES);
  private readonly notaire = this.store.selectSignal(OrganisationState.getParamOrga('ACTIVATION-PAIEMENT-NOTAIRE'));
  readonly attestation = this.store.selectSignal(OrganisationState.getParamOrga('ACTIVATION-ATTESTATION-SIMPLIFIEE'));

  load(): Observable<unknown> {
    const { idEntreprise = '' } = this.individu() ?? {};
    return forkJoin([
      this.loadMessages(),
      this.loadCas(this.reponses().depart),
      this.store.dispatch([
        new GetALLEntrepriseRequest(),
        new SalarieContributionRequest(),
        new NewDispositifRequest(),
      ]),
      this.loadDispo(),
      // What can't be had is not there, whoever was here before.
      optionnel(this.operationService.getOperations(EN_COURS)).pipe(
        tap((operations = []) => this.operations.set(operations)),
      ),
      optionnel(this.service.getDettes()).pipe(tap((dettes = []) => this.dettes.set(dettes))),
      optionnel(this.service.getOptionsPaiement(idEntreprise)).pipe(tap((options) => this.options.set(options))),
      optionnel(this.store.dispatch(new DemandesRequest())),
      optionnel(this.store.dispatch(new OrganisationRequest(...PARAMETRES))),
    ]).pipe(
      switchMap(() => {
        const { depart } = this.reponses();
        if (!depart || this.flux.isEnvoye()) return of(undefined);
        return this.loadDepart(depart).pipe(switchMap(() => optionnel(this.chercherPayeur())));
      }),
    );
  }

  private loadDispo() {
    return this.service.getPositionsEligibles().pipe(tap((positions) => this.dispo.set(positions)));
  }

  private async loadMessages() {
    this.messages.set(await this.messagesService.load(PLACES).catch(() => undefined));
  }

  /** The cases in which savings and contracts are released: a page does without, but not who has chosen one. */
  loadCas(depart?: Depart): Observable<unknown> {
    this.isCasInconnus.set(false);
    const contrats$ = this.individu()?.estIndividuPER
      ? this.store.dispatch(new IndividuContratsPerRequest()).pipe(
          map(() => this.store.selectSnapshot(IndividuState.contratsPer)?.contrats ?? []),
          switchMap((contrats) => {
            const offerts = contrats.filter(({ art82 }) => !art82);
            return offerts.length ? forkJoin(offerts.map((contrat) => this.loadCasContrat(contrat))) : of([]);
          }),
        )
      : of([]);
    return forkJoin([
      this.store.dispatch(new ReferentielDeblocagesRequest()),
      contrats$.pipe(tap((contrats) => this.contrats.set(contrats))),
    ]).pipe(
      catchError((failure: unknown) => {
        this.isCasInconnus.set(true);
        return depart && depart.parcours !== 'DISPO' ? throwError(() => failure) : of(undefined);
      }),
    );
  }

  private loadCasContrat(contrat: ContratPer): Observable<ContratBloque> {
    const { flagDeployePacte, idEntreprise: idEnt } = contrat;
    if (flagDeployePacte === undefined) return of({ contrat, cas: [] });
    return this.juridique
      .getReferentiels({ contratFlagDeployePacte: flagDeployePacte, idEnt, typeMotif: 'motif NC' })
      .pipe(
        map((bases) => ({
          contrat,
          cas: bases.filter(
            ({ typeMotif, motifArt83, motifArt83PER }) =>
              typeMotif !== 'Liquidation assurance' && (flagDeployePacte ? motifArt83PER : motifArt83),
          ),
        })),
      );
  }

  // Who may take money out

  readonly totalAvoirs = computed(() => getSomme((this.plansTenus() ?? []).map(({ mtBrut }) => mtBrut)));
  /** First what makes the others idle: nothing held, the employer, then the saver. */
  readonly blocage = computed<'' | 'rien' | 'flag_rachat_non_autorisee' | 'compte_oppose'>(() => {
    if (this.totalAvoirs() <= 0) return 'rien';
    const id = this.emplois()?.find(({ flagSalariePrincipal }) => flagSalariePrincipal === 'Y')?.idEntreprise;
    const principale = this.entreprises().find(({ idEntreprise }) => idEntreprise === id) ?? this.principale();
    if (!principale?.habilitationEntreprise.flagInternetRachat) return 'flag_rachat_non_autorisee';
    const individu = this.individu();
    return individu && getMotifBlocage('rachat', individu) ? 'compte_oppose' : '';
  });

  /** Employers under which something is held. */
  readonly entreprisesAvecAvoirs = computed(() => {
    const ids = new Set((this.plansTenus() ?? []).filter(({ mtBrut }) => mtBrut > 0).map((plan) => plan.idEntreprise));
    return [...ids].flatMap((id) => this.entreprises().find(({ idEntreprise }) => idEntreprise === id) ?? []);
  });
  nomEntreprise = (id: string) => this.entreprises().find(({ idEntreprise }) => idEntreprise === id)?.nomEntreprise;

  // From where

  /** Starts from what is available, or from an event: what can be had now is known before the next page opens. */
  async partir(depart: Depart) {
    const isDispo = depart.parcours === 'DISPO';
    const ouvertes$ = depart.parcours === 'CONTRAT' ? optionnel(this.demandes.getDemandes()) : of(undefined);
    this.isPayeParEmployeur.set(false);
    const charge = await this.attendre(
      forkJoin([ouvertes$, this.loadDepart(depart), isDispo ? this.loadDispo() : of(undefined)]),
    );
    if (!charge) return;
    // The page shows that nothing is left.
    if (isDispo && !this.dispo().mtBrutDispoTot) return;
    const [ouvertes] = charge.reponse;
    this.flux.repondre({ depart, anciennes: ouvertes?.map(({ id }) => id) });
    await this.router.navigateByUrl(this.urlOf(this.chemin()[0]));
  }

  /** The answer, unless the saver has left the page meanwhile. */
  private async attendre<T>(appel$: Observable<T>): Promise<{ reponse: T } | undefined> {
    const { url } = this.router;
    const answered$ = appel$.pipe(map((reponse) => ({ reponse })));
    const answer = await firstValueFrom(answered$, { defaultValue: undefined });
    return this.router.url === url ? answer : undefined;
  }

  private loadDepart(depart: Depart): Observable<unknown> {
    if (depart.parcours === 'CONTRAT') return of(undefined);
    if (depart.parcours === 'DISPO') return this.programme.load();
    const { idSousMotif, date, idEnt } = depart;
    return this.service
      .getPositionsEligibles({ idSousMotif, dateMotif: toDateQuery(date), idEnt: idEnt || undefined })
      .pipe(tap((positions) => this.libere.set(positions)));
  }

  readonly base = computed<BaseJuridique | undefined>(() => {
    const { depart } = this.reponses();
    if (!depart || depart.parcours === 'DISPO') return undefined;
    const cas =
      depart.parcours === 'TOTAL'
        ? this.cas()
        : this.contrats().find(({ contrat }) => contrat.idContrat === depart.idContrat)?.cas;
    const base = cas?.find(({ idSousMotif }) => idSousMotif === depart.idSousMotif);
    return base && { ...base, listePacks: base.listePacks.filter(({ flagNoNeedWeb }) => !flagNoNeedWeb) };
  });
  /** One signed certificate can stand for the papers. */
  readonly isAttestationOfferte = computed(
    () => !!this.base()?.listePacks.some(({ flagAttestationSimplifiee }) => flagAttestationSimplifiee),
  );
  /** The papers that prove the event, or the certificate that stands for them. */
  getPacks(isAttestation = false): Pack[] {
    const filtrer = this.isNotairePossible() ? filterPackWithAttestOrNotWithNotaire : filterPackWithAttestOrNot;
    return filtrer(this.base()?.listePacks ?? [], isAttestation, isActif(this.attestation()));
  }
  readonly contrat = computed(() => {
    const { depart } = this.reponses();
    const id = depart?.parcours === 'CONTRAT' && depart.idContrat;
    return this.contrats().find(({ contrat }) => contrat.idContrat === id)?.contrat;
  });

  /** About the chosen event of a contract. */
  private readonly isDemandeContrat = ({ activites }: Demande) => {
    const { depart } = this.reponses();
    return (
      depart?.parcours === 'CONTRAT' && activites.some(({ rachat }) => String(rachat?.idSsMotif) === depart.idSousMotif)
    );
  };
  /** One that the saver has made before and that is still open. */
  readonly demandeOuverte = computed(() => this.ouvertes().filter(this.isDemandeContrat).at(-1));
  /** The request that this flow has made about a contract. */
  chercherDemande(): Observable<Demande | undefined> {
    const { anciennes } = this.reponses();
    // One of them could be taken for this one.
    if (!anciennes) return throwError(() => new Error('Earlier requests are not known'));
    return this.demandes
      .getDemandes()
      .pipe(map((demandes) => demandes.filter(({ id }) => !anciennes.includes(id)).find(this.isDemandeContrat)));
  }
  readonly chercher = (): Observable<Trace[]> =>
    this.chercherDemande().pipe(
      map((demande) =>
        demande ? [{ idOpeInd: demande.referenceDS ?? demande.id, dateDeLaDemande: new Date().toISOString() }] : [],
      ),
    );

  // What is taken

  readonly avoirs = computed<Avoirs>(() => (this.reponses().depart?.parcours === 'TOTAL' ? 'INDISPO' : 'DISPO'));
  readonly plans = computed<PlanRachat[]>(() => {
    const positions = this.avoirs() === 'INDISPO' ? this.libere() : this.dispo();
    const plans = positions ? completerPositions(positions, this.plansTenus()) : [];
    return plans.filter((plan) => getMaximumPlan(plan, this.avoirs()) > 0);
  });
  readonly cartes = computed<CarteRachat[]>(() => {
    const cartes = new Map<string, CarteRachat & { ordre: [number, number] }>();
    for (const plan of this.plans()) {
      const { codeDispositifMetier: code, typeDispositif } = plan;
      const carte = cartes.get(code) ?? {
        code,
        libelle: plan.libelleDispositifMetier,
        entreprise: plan.libelleEntreprise,
        typeDispositif,
        plans: [],
        max: 0,
        ordre: [(FAMILLES as string[]).indexOf(plan.codeRegroupement ?? ''), plan.ordreAffichage ?? 0],
      };
      const max = getSomme([carte.max, getMaximumPlan(plan, this.avoirs())]);
      cartes.set(code, { ...carte, plans: [...carte.plans, plan], max });
    }
    return [...cartes.values()].sort((a, b) => a.ordre[0] - b.ordre[0] || a.ordre[1] - b.ordre[1]);
  });
  readonly max = computed(() => getSomme(this.cartes().map(({ max }) => max)));
  readonly isMultiEntreprise = computed(() => new Set(this.cartes().map(({ entreprise }) => entreprise)).size > 1);

  readonly retrait = computed<Retrait>(() => {
    const { choix = 'PARTIEL', saisies: tapees = {}, seuils = {} } = this.reponses();
    const avoirs = this.avoirs();
    const saisies = Object.fromEntries(
      this.cartes()
        .filter(({ code }) => tapees[code])
        .map(({ code, plans }) => [code, limiter(tapees[code], plans, avoirs)]),
    );
    return { avoirs, choix, saisies, seuils };
  });

  /** True when nothing stands against the fund, or the saver has accepted it in this withdrawal. */
  async accepter(fonds: Parameters<AvertissementsFondsService['accepter']>[0]) {
    if (this.flux.avertis().includes(fonds.idFonds)) return true;
    const isAccepted = await this.avertissements.accepter(fonds, Categorie.RACHAT_FONDS_POPIN);
    if (isAccepted) this.flux.avertir(fonds.idFonds);
    return isAccepted;
  }

  /** The order can wait for a price of the fund. A piloted plan is sold as a whole; one edition does without. */
  readonly peutAttendre = (
    { isPilote }: PlanRachat,
    { flagOrdreConditionnel, instrumentsDeclenchement }: FondsEligible,
  ) => !isPilote && !!flagOrdreConditionnel && !!instrumentsDeclenchement?.length && this.config.configTCC !== Tcc.WEX;

  /** The price that a fund waits for, in these thresholds. */
  getSeuil(
    { idDispositif }: PlanRachat,
    { idFonds, instrumentsDeclenchement = [] }: FondsEligible,
    seuils: Seuils = this.retrait().seuils,
  ): SeuilFond | undefined {
    const tenu = seuils[cleSeuil(idDispositif, idFonds)];
    const instrument = instrumentsDeclenchement.find(({ id }) => id === tenu?.idInstrumentDeclenchement);
    return instrument && { instrument, seuil: tenu.seuil };
  }

  /** Until when an order waits for its price: what the event leaves of its time, or half a year. */
  readonly finAttente = computed(() => {
    const [{ depart }, minimum] = [this.reponses(), this.base()?.dateMinimaleMotif];
    const today = getAujourdhui();
    if (depart?.parcours !== 'TOTAL' || !minimum) return addMonthsToDate(today, MOIS_ATTENTE);
    return addMonthsToDate(depart.date, getMonthsBetweenDates(minimum, today));
  });

  // Where it goes

  readonly compte = this.comptePaiement.compte;
  readonly compteMasque = this.comptePaiement.masque;
  readonly isCompteEnChangement = this.comptePaiement.isEnChangement;
  readonly isAdresseEnChangement = this.comptePaiement.isAdresseEnChangement;
  readonly isNotairePossible = computed(
    () =>
      this.reponses().depart?.parcours === 'TOTAL' &&
      isActif(this.notaire()) &&
      isEligibleNotaire(this.base()?.codeSousMotif),
  );
  readonly isNotaire = computed(() => this.isNotairePossible() && this.reponses().reglement?.mode === 'NOTAIRE');

  // The way through the steps

  readonly chemin = computed(() => {
    const { depart, frequence, choix } = this.reponses();
    return getChemin({
      parcours: depart?.parcours,
      isProgrammeOuvert: this.programme.isOuvert(),
      isProgramme: frequence?.isProgramme,
      nbSources: this.programme.nbSources(),
      choix,
      nbCartes: this.cartes().length,
      hasCompte: !!this.compte(),
      isNotairePossible: this.isNotairePossible(),
      isPayeParEmployeur: this.isPayeParEmployeur(),
    });
  });
  numero = (page: Page) => Math.max(1, this.chemin().indexOf(page) + 1);
  precedente = (page: Page) => {
    const place = this.chemin().indexOf(page);
    return place > 0 ? this.urlOf(this.chemin()[place - 1]) : '/rachat';
  };
  avancer(page: Page) {
    const suivante = this.chemin()[this.chemin().indexOf(page) + 1];
    return this.router.navigateByUrl(suivante ? this.urlOf(suivante) : '/rachat/recap');
  }
  private urlOf(page: Page) {
    const code = page === 'saisie-detail' && this.cartes()[0]?.code;
    return this.router.createUrlTree(['/rachat', ...page.split('/')], { queryParams: code ? { code } : {} }).toString();
  }

  /** Once it is known what is taken: an employer that pays all of it asks for no account. */
  async avancerApresMontants(page: Page) {
    return !!(await this.attendre(this.chercherPayeur())) && this.avancer(page);
  }

  private chercherPayeur(): Observable<unknown> {
    this.isPayeParEmployeur.set(false);
    return isPeutEtrePayeParEmployeur(this.plans(), this.retrait()) ? this.simuler() : of(undefined);
  }

  // The order

  getDemande(): DemandeRachat {
    const { depart, documents, reglement } = this.reponses();
    const isNotaire = this.isNotaire();
    // What was available before needs no paper of the event: the notary's then comes alone.
    const idLotUpload = documents?.idLotUpload ?? (this.isDebloque() ? undefined : reglement?.idLotUpload);
    return {
      ...getDemande(this.plans(), this.retrait()),
      ...(!isNotaire && !this.compte() && { typePaiement: 'CHQOUT' }),
      ...(depart?.parcours === 'TOTAL' && {
        idSousMotif: depart.idSousMotif,
        dateMotif: toDateQuery(depart.date),
        idLotUpload,
        flagAttestationSimplifiee: documents?.flagAttestationSimplifiee,
        modeReglement: isNotaire ? 'NOTAIRE' : 'PRELEV',
      }),
    };
  }

  private readonly lignes = computed(() => this.plans().flatMap((plan) => getLignes(plan, this.retrait())));
  readonly attente = computed<Attente | undefined>(() => {
    const lignes = this.lignes();
    if (!lignes.some(({ seuil }) => seuil)) return undefined;
    return lignes.every(({ seuil }) => seuil) ? 'tout' : 'partie';
  });

  private simulee?: { demande: string; simulation: SimulationRachat };

  private simuler(): Observable<SimulationRachat> {
    const demande = getDemandeSimulable(this.getDemande());
    return this.service.simuler(demande).pipe(
      tap((simulation) => {
        this.simulee = { demande: JSON.stringify(demande), simulation };
        const { operationsIndividuellesDto: operations } = simulation;
        this.isPayeParEmployeur.set(this.attente() !== 'partie' && isPayeParEmployeur(operations));
      }),
    );
  }

  /** From what is held now. The last page shows what the one before it has asked. */
  prevoir(isAnew = true): Observable<Prevision> {
    const { depart } = this.reponses();
    const isConnue = this.simulee?.demande === JSON.stringify(getDemandeSimulable(this.getDemande()));
    const simulation$ =
      !isAnew && isConnue
        ? of(this.simulee!.simulation)
        : (depart?.parcours === 'TOTAL' ? this.loadDepart(depart) : this.loadDispo()).pipe(
            switchMap(() => (this.getDemande().instructions.length ? this.simuler() : this.choisirDeNouveau())),
          );
    return simulation$.pipe(
      switchMap((simulation) =>
        this.suivre(simulation).pipe(map((suivis) => ({ simulation, recu: toRecu(simulation), suivis }))),
      ),
    );
  }

  /** Nothing is left of what was chosen. */
  private choisirDeNouveau(): Observable<never> {
    const page = this.chemin().find((etape) => etape.startsWith('saisie')) ?? 'choix-remboursement';
    this.app.showSnackBar({ message: 'rachat#ui.page.rachat.epargne_changee', opts: { duration: 10_000 } });
    this.router.navigateByUrl(this.cartes().length ? this.urlOf(page) : '/rachat', { replaceUrl: true });
    return NEVER;
  }

  /** The event frees something of what is taken, not only what was available before. */
  readonly isDebloque = computed(() => this.lignes().some(({ avoirs }) => avoirs === 'INDISPO'));
  /** It is still to be proved. */
  readonly isSansPapiers = computed(() => this.isDebloque() && !this.reponses().documents?.idLotUpload);

  /** What arrives when all is taken. */
  estimerNet(): Observable<number> {
    const tout = getDemande(this.plans(), { ...this.retrait(), choix: 'TOTAL', seuils: {} });
    return this.service.simuler({ ...this.getDemande(), ...tout }).pipe(map(toRecu));
  }

  /** The stages of each operation that the order will make, and when its money is there. */
  private suivre({ operationsIndividuellesDto: operations }: SimulationRachat): Observable<SuiviRachat[]> {
    return this.contexte.load(operations).pipe(
      map((contextes) =>
        operations.map((operation) => {
          const tenu = this.contexte.getContexteRachat(operation, contextes);
          // Without the papers nobody knows when what they free leaves.
          const isInconnu = tenu.isInconnu || (operation.typeAvoirs === 'INDISPO' && this.isSansPapiers());
          const contexte = { ...tenu, isInconnu, fromSimulation: true };
          const { ds, warningIban, mtRetentionRachat } = contexte;
          const statut = opRachatToTimeline(operation, ds, warningIban, mtRetentionRachat);
          const etapes = getEtapesRachat(operation, statut, contexte);
          return {
            operation,
            etapes,
            isRetenu: statut.hasAlerteRetentionRachat,
            arrivee: statut.hasAlerteRetentionRachat ? undefined : etapes.at(-1)?.lignes.at(0)?.date,
          };
        }),
      ),
    );
  }

  envoyer(proof: CredentialOrSMSCode, { recu, suivis }: Prevision) {
    const demande = this.getDemande();
    return this.service.postRachat(demande, proof).pipe(
      map((operations): RachatEnregistre => ({
        operations,
        montantNet: recu,
        arrivee: getArrivee(suivis),
        attente: this.attente(),
        isComplet: !this.isSansPapiers(),
      })),
    );
  }
}

const toRecu = ({ montantNet, operationsIndividuellesDto: operations }: SimulationRachat) =>
  getMontantRecu({ montantNet, reglements: getReglementsSimules(operations) });

/** How all of it is paid. */
export const getReglementsSimules = (operations: readonly Operation[]) =>
  operations.flatMap(({ reglements }) => reglements ?? []);

export function getArrivee(suivis: SuiviRachat[]): Arrivee | undefined {
  const somme = (choisis: SuiviRachat[]) => getSomme(choisis.map(({ operation }) => getMontantRecu(operation)));
  const dates = suivis.filter(({ arrivee }) => arrivee);
  const jour = dates
    .map(({ arrivee }) => transformDateToIso(arrivee!))
    .sort()
    .at(-1);
  return jour ? { jour, montant: somme(dates), reste: somme(suivis.filter(({ arrivee }) => !arrivee)) } : undefined;
}

/** Why an order can't leave yet: nobody knows what it comes to. */
export const getRaisonPrevision = (prevision: ResourceRef<unknown>): string => {
  if (prevision.hasValue()) return '';
  return `rachat#ui.page.rachat.raison.${prevision.error() ? 'simulation_echec' : 'simulation'}`;
};
