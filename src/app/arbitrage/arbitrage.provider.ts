import { computed, inject, Injectable, linkedSignal, signal } from '@angular/core';
import { Router } from '@angular/router';
import { nomEmployeur } from '@app/core/entreprise/nom-employeur';
import { type Alerte, Categorie } from '@app/core/alerte';
import { type ContratsArbitrables, ContratsArbitrablesService, FluxArbitragePer } from '@app/core/arbitrage-per';
import { DemandesRequest } from '@app/core/demandes';
import { type DocumentEntreprise, DocumentsService } from '@app/core/documents/documents.service';
import { DispositifsState, NewDispositifRequest, type Plan, type PositionFonds } from '@app/core/dispositifs';
import { EntrepriseService, EntrepriseState } from '@app/core/entreprise';
import { SalarieContributionRequest } from '@app/core/entreprise/salaries.state';
import { isTenuAilleurs } from '@app/core/dispositifs/noms';
import { getPoche } from '@app/core/dispositifs/poches';
import { loadEmployeurs } from '@app/core/entreprise/employeurs';
import { Chemin, dater, type EffetOrdre, Flux, type OrdreSigne, type Texte, type Trace } from '@app/core/flux';
import { FondService, isQuotidien } from '@app/core/fonds';
import { type AvoirsEligibles, AvoirsEligiblesService } from '@app/core/fonds/avoirs-eligibles.service';
import { type JourPrix } from '@app/core/fonds/fonds.model';
import { getEmpechement, IndividuState, isDeclarationUsDemandee, type Empechement } from '@app/core/individu';
import { getGenre, OperationService } from '@app/core/operation';
import { isRetraitBloque } from '@app/core/operation/ordres-ouverts';
import { getEnRoute } from '@app/core/operation/parts-demandees';
import { type CredentialOrSMSCode } from '@app/core/security';
import { getAujourdhui } from '@app/core/utils/dates';
import { groupBy } from '@app/core/utils/lists';
import { optionnel } from '@app/core/utils/optionnel';
import { AvertissementsFondsService } from '@app/shared/fonds/avertissements-fonds.service';
import { MessagesService } from '@app/shared/messages/messages.service';
import { EffetProgrammesService } from '@app/shared/operation/effet-programmes.service';
import { getActionProfil, isProfilModifiable } from '@app/shared/fonds/grille-pilote/grille';
import { ProfilRisquePipe } from '@app/shared/fonds/profil-risque.pipe';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { Store } from '@ngxs/store';
import { runsOn } from '@vek/calls';
import { defaultIfEmpty, forkJoin, map, type Observable, of, shareReplay, switchMap, tap } from 'rxjs';
import { type DispositifEligible, type ReponsesArbitrage, type Source } from './arbitrage.model';
import { ArbitrageService } from './arbitrage.service';
import { chercherCibles, type Cible, getCibleProposee, sansPilotesNouveaux } from './cibles';
import { type Depart, getDeparts, getLigne, getLignesSource, getMinimumSource, type LigneSource } from './depart';
import { getMouvement } from './ordre';
import { getBlocageArbitrage, getPrevisionArbitrage, type PrevisionArbitrage } from './prevision';

const PLACES = {
  bandeau: Categorie.ARBITRAGE_ACCUEIL_ALERTE,
  haut: Categorie.ARBITRAGE_ACCUEIL_SLIDER_TOP,
  popin: Categorie.ARBITRAGE_ACCUEIL_POPIN,
  fonds: Categorie.ARBITRAGE_FONDS_POPIN,
  recap: Categorie.ARBITRAGE_RECAP_SLIDER_BOTTOM,
};

/** A switch between funds, as its steps see it. */
@Injectable()
export class ArbitrageProvider {
  private readonly store = inject(Store);
  private readonly arbitrageService = inject(ArbitrageService);
  private readonly avoirsEligibles = inject(AvoirsEligiblesService);
  private readonly operations = inject(OperationService);
  private readonly reguliers = inject(EffetProgrammesService);
  private readonly arbitrables = inject(ContratsArbitrablesService);
  private readonly avertissements = inject(AvertissementsFondsService);
  private readonly messagesService = inject(MessagesService);
  private readonly fondService = inject(FondService);
  private readonly documentsService = inject(DocumentsService);
  private readonly entrepriseService = inject(EntrepriseService);
  private readonly format = inject(FormatPipe);
  private readonly profils = inject(ProfilRisquePipe);

  readonly messages = signal<Record<keyof typeof PLACES, Alerte[]> | undefined>(undefined);
  readonly flux = new Flux<ReponsesArbitrage, OrdreSigne>('arbitrage', {
    depart: true,
    source: true,
    dispositifs: true,
    proposee: false,
    cibles: true,
  });
  readonly reponses = this.flux.reponses;
  private readonly recus = signal<DispositifEligible[]>([]);
  private readonly avoirs = signal<AvoirsEligibles[]>([]);
  private readonly offerts = signal<PositionFonds[]>([]);
  /** What was asked of the employers, by the plan to move from. */
  private readonly offres = new Map<string, Observable<boolean>>();
  readonly isEnRoute = signal(false);
  /** Retirement contracts, inside which the switch goes another way. */
  readonly contrats = signal<ContratsArbitrables>({ contrats: [], isIncomplet: false });
  private readonly entreprises = this.store.selectSignal(EntrepriseState.getAllEntreprises);
  private readonly entreprise = this.store.selectSignal(EntrepriseState.getEntrepriseIndividu);
  private readonly allDispositifs = this.store.selectSignal(DispositifsState.allDispositifs);
  private readonly plans = computed(() => this.allDispositifs() ?? []);
  private readonly eligibles = computed(() => sansPilotesNouveaux(this.recus(), this.plans()));
  private readonly individu = this.store.selectSignal(IndividuState.individu);

  load(): Observable<unknown> {
    return forkJoin([
      this.messagesService.loadPour(PLACES, this.messages),
      this.loadEligibles(),
      this.store.dispatch(new NewDispositifRequest()).pipe(switchMap(() => loadEmployeurs(this.store))),
      this.loadContrats(),
      optionnel(this.store.dispatch([new DemandesRequest(), new SalarieContributionRequest()])),
    ]).pipe(switchMap(() => forkJoin([this.loadAvoirs(this.depart()), this.loadEnRoute()])));
  }

  /** What can be moved. */
  readonly actualiser = () =>
    this.loadEligibles().pipe(switchMap(() => forkJoin([this.loadAvoirs(this.depart()), this.loadEnRoute()])));

  /** Without savings: they may be on their way to other funds. */
  private loadEnRoute(): Observable<unknown> {
    if (this.empechement() !== 'rien') return of(undefined);
    return optionnel(this.operations.getEnCours()).pipe(
      tap((operations = []) => {
        const isArbitre = operations.some((operation) => getGenre(operation).ordre === 'arbitrage');
        this.isEnRoute.set(isArbitre || getEnRoute(operations, this.plans(), getAujourdhui()).length > 0);
      }),
    );
  }

  loadContrats(): Observable<unknown> {
    return this.arbitrables.load().pipe(tap((contrats) => this.contrats.set(contrats)));
  }

  private loadEligibles(): Observable<unknown> {
    return this.arbitrageService.getDispositifsEligibles().pipe(tap((eligibles) => this.recus.set(eligibles)));
  }

  loadAvoirs(depart?: Depart): Observable<unknown> {
    if (!depart) return of(undefined);
    this.loadOfferts(depart).subscribe();
    const ids = depart.dispositifs.map(({ idDispositif }) => idDispositif);
    return forkJoin(ids.map((id) => this.avoirsEligibles.load(id))).pipe(tap((avoirs) => this.avoirs.set(avoirs)));
  }
  /**
   * The prices and documents of funds that can be bought, and are not held yet. The last page alone waits for them, and
   * goes on without them. Tells whether they are there.
   */
  loadOfferts({ cle, dispositifs }: Depart): Observable<boolean> {
    const demandee$ = this.offres.get(cle);
    if (demandee$) return demandee$;
    const cibles = dispositifs.flatMap(({ fonds }) => fonds.flatMap((fond) => fond.dispositifsCible.dispositifs));
    // One pocket of a plan may be new to the saver.
    const codes = new Set(cibles.map(({ codeDispositifMetier }) => codeDispositifMetier));
    const plans = this.plans().filter(({ codeDispositifMetier }) => codes.has(codeDispositifMetier));
    const employeurs = [...new Set(plans.map(({ idEntreprise }) => idEntreprise))];
    const listes$ = forkJoin(
      employeurs.map((id) => this.entrepriseService.getFondsOfferts(id, undefined, {}, runsOn())),
    ).pipe(
      map((listes) => {
        this.offerts.update((offerts) => [...offerts, ...listes.flat()]);
        return true;
      }),
      defaultIfEmpty(true),
    );
    const offre$ = optionnel(listes$).pipe(
      map(Boolean),
      tap((isLa) => isLa || this.offres.delete(cle)),
      shareReplay(1),
    );
    this.offres.set(cle, offre$);
    return offre$;
  }

  // Right to switch

  readonly empechement = computed<Empechement | 'rien' | ''>(() => {
    const individu = this.individu();
    const motif = individu && getEmpechement('arbitrage', individu, this.entreprise());
    const { contrats, isIncomplet } = this.contrats();
    return motif || (this.departs().length || contrats.length || isIncomplet ? '' : 'rien');
  });
  /**
   * Plans from which no money can go, with what can be done in a piloted one all the same. The others need no word where there
   * is nothing to move.
   */
  readonly sansChangement = computed(() => {
    const { contrats, isIncomplet } = this.contrats();
    const departs = this.departs().flatMap(({ dispositifs }) => dispositifs);
    const isPilote = ({ gestion, isContrat }: Plan) => gestion === 'pilote' && !isContrat;
    const getQuittes = ({ codeDispositifMetier: code }: Plan) =>
      departs.filter(({ codeDispositifMetier }) => codeDispositifMetier === code);
    const isQuitte = (plan: Plan) =>
      plan.isContrat
        ? isIncomplet || contrats.some(({ idContrat }) => idContrat === plan.idContratPER)
        : getQuittes(plan).some((quitte) => !isPilote(plan) || getPoche(quitte) === getPoche(plan));
    const isRien = this.empechement() === 'rien';
    const restants = this.plans()
      .filter((plan) => plan.mtBrut && !isQuitte(plan) && (isPilote(plan) || !isRien))
      .map((plan) => ({ ...plan, nom: getQuittes(plan).length ? plan.nomExact : plan.nom }));
    return Object.values(groupBy(restants, 'nom')).map((poches) => {
      const pilote = poches.find(isPilote);
      return {
        ...(pilote ?? poches[0]),
        texte: pilote ? 'pilote' : 'sans_changement',
        action: pilote && isProfilModifiable(pilote, this.entreprises()) ? getActionProfil(pilote) : '',
      };
    });
  });
  /** Nothing is missing: the risk of all that is held can be changed, in place of its funds. */
  readonly isToutPilote = computed(() => {
    const modifiables = this.sansChangement().flatMap((plan) => (plan.action ? plan.codeDispositifMetier : []));
    const tenus = this.plans().filter(({ mtBrut }) => mtBrut);
    return (
      this.empechement() === 'rien' &&
      !this.isEnRoute() &&
      tenus.length > 0 &&
      tenus.every(({ codeDispositifMetier: code }) => modifiables.includes(code))
    );
  });
  readonly displayCheckUsPerson = computed(() => isDeclarationUsDemandee(this.entreprise()));

  // The saver's answers, among the holdings and the offer

  readonly departs = computed(() => getDeparts(this.eligibles(), this.plans(), this.entreprises()));
  readonly depart = computed(() => this.departs().find(({ cle }) => cle === this.reponses().depart));
  readonly lignesSource = computed(() =>
    getLignesSource(this.depart(), this.avoirs(), this.plans(), (profil) => this.profils.nommer(profil)),
  );
  readonly isOffert = () => !this.reponses().source || !!this.ligneSource();
  readonly ligneSource = computed(() => getLigne(this.lignesSource(), this.reponses().source));
  readonly cibles = computed(() => this.getCibles(this.reponses().source, this.reponses().source?.montant));
  /** Plans that were given some money, in their order. */
  readonly ciblesActives = computed(() => this.cibles().filter(({ code }) => this.reponses().dispositifs?.[code]));
  /** The least that can leave the fund, for each plan and fund that takes some. */
  readonly minimum = computed(() =>
    getMinimumSource(this.ligneSource() ?? { fonds: [] }, this.reponses().source?.montant ?? 0),
  );

  private readonly chercherCibles = computed(() => chercherCibles(this.eligibles(), this.plans(), this.offerts()));
  getCibles(source?: Pick<Source, 'idDispositif' | 'idFonds'>, montant?: number) {
    return this.chercherCibles()(source, montant);
  }

  /** The lock of these amounts, where it is longer than before. */
  getBlocage(montants: Record<string, number> = {}) {
    const jours = this.reponses().source?.echeances;
    return getBlocageArbitrage(montants, this.cibles(), this.individu(), this.depart(), this.ligneSource(), jours);
  }

  /** It has a notice that the saver has not accepted yet. */
  isALire({ fonds }: LigneSource) {
    return this.avertissements.isFerme({ ...fonds[0], aLire: fonds }, PLACES.fonds, this.flux);
  }
  /** True when nothing stands against the funds that are sold, or the saver has accepted it in this switch. */
  async accepter({ fonds }: LigneSource, isChoisi?: () => boolean) {
    const vendu = { ...fonds[0], aLire: fonds, isSeul: this.lignesSource().length === 1 };
    return this.avertissements.accepter(vendu, PLACES.fonds, this.flux, isChoisi);
  }

  // The way

  /** The only plan needs no question. */
  readonly isDepartConnu = computed(() => {
    const { contrats, isIncomplet } = this.contrats();
    return this.departs().length === 1 && !contrats.length && !isIncomplet && !this.empechement();
  });
  /** The plan that gets all, unless the saver asks for another. */
  readonly proposee = computed(() =>
    getCibleProposee(this.cibles(), this.depart()?.dispositifs[0].codeDispositifMetier),
  );
  /** The saver has opened the choice of plans, in this switch. */
  readonly isAutrePlan = linkedSignal({ source: this.flux.id, computation: () => false });
  readonly isPlanDemande = computed(() => {
    const codes = this.ciblesActives().map(({ code }) => code);
    return this.isAutrePlan() || !this.proposee() || (!!codes.length && codes.join() !== this.proposee()!.code);
  });
  readonly chemin = new Chemin(() => [
    ...(this.isDepartConnu() ? [] : [['/arbitrage']]),
    ['/arbitrage/choix-source'],
    [
      ...(this.isPlanDemande() ? ['/arbitrage/choix-dispositif'] : []),
      ...this.ciblesActives().map(({ code }) => `/arbitrage/choix-cible/${encodeURIComponent(code)}`),
    ],
    ['/arbitrage/recapitulatif'],
  ]);

  // The order

  /** Nothing stays in the fund, or the piloted plan. */
  private readonly isQuitte = computed(() => {
    const { isTout, echeances = [] } = this.reponses().source ?? {};
    return !!isTout && !echeances.length;
  });

  /** The documents that say what it costs. Absent where they could not be loaded. */
  readonly tarifs = signal<readonly DocumentEntreprise[] | undefined>(undefined);
  loadTarifs(): Observable<unknown> {
    const id = this.reponses().source?.idDispositif;
    const plan = this.depart()?.dispositifs.find(({ idDispositif }) => idDispositif === id);
    const tarifs$ = plan ? this.documentsService.getDocumentsTarification(plan.idEntreprise) : of([]);
    return optionnel(tarifs$).pipe(tap((tarifs) => this.tarifs.set(tarifs)));
  }

  /** From what is held and offered now and at today's prices, with the days whose prices count. */
  prevoir(): Observable<PrevisionArbitrage> {
    const depart = this.depart();
    const prix$ = this.store.dispatch(new NewDispositifRequest(true));
    const offre$ = depart ? this.loadOfferts(depart) : of(true);
    const reguliers$ = this.reguliers.load(this.isQuitte());
    const lus$ = [this.loadEligibles(), this.loadAvoirs(depart), this.loadTarifs()];
    return forkJoin([offre$, prix$, reguliers$, ...lus$]).pipe(
      map(([isOffreConnue]) => ({
        ...getPrevisionArbitrage(
          this.reponses(),
          this.depart(),
          this.ligneSource(),
          this.cibles(),
          this.individu(),
          this.store.selectSnapshot(isRetraitBloque),
        ),
        inconnus: {
          fonds: !isOffreConnue,
          reguliers: this.reguliers.isInconnu(),
          versements: this.reguliers.isVersementsInconnus(),
        },
      })),
      map((prevision) => ({
        ...prevision,
        effet: { ...prevision.effet, phrase: this.getPhrase(prevision.effet) },
      })),
      switchMap((prevision) => this.dater(prevision)),
    );
  }
  private getPhrase({ depart, arrivees = [], seuil }: EffetOrdre): Texte | undefined {
    if (!depart?.montant) return undefined;
    const [ligne, plans] = [this.ligneSource(), this.plans()];
    const isAilleurs = ligne?.fonds.some(({ idFonds }) => isTenuAilleurs(idFonds, ligne.idDispositif, plans));
    const source = isAilleurs ? `${depart.libelle}, ${this.depart()?.nom}` : depart.libelle;
    const quittes = this.depart()?.dispositifs.map(({ idDispositif }) => idDispositif);
    // Several plans, or pockets of one, may take the same fund, and the money may leave its own.
    const cibles = arrivees.flatMap(({ fonds, profil, libelle, idDispositif = '' }) => {
      const tenu = plans.find((plan) => plan.idDispositif === idDispositif);
      const lieu = arrivees.length > 1 || !quittes?.includes(idDispositif) ? `, ${tenu?.nomExact ?? libelle}` : '';
      const noms = fonds?.map(({ libelleFonds }) => libelleFonds) ?? [this.profils.nommer(profil)];
      return noms.map((nom) => nom + lieu);
    });
    return {
      key: `arbitrage#ui.page.arbitrage.recap.phrase${seuil ? '_seuil' : ''}`,
      interpolation: {
        montant: this.format.transform(depart.montant, 'amount'),
        source: this.format.transform([source], 'noms'),
        cibles: this.format.transform(cibles, 'noms'),
      },
    };
  }

  /** Sales come first, purchases follow once they are settled. An order that waits for a price has no days yet. */
  private dater(prevision: PrevisionArbitrage): Observable<PrevisionArbitrage> {
    const { ordre, achetes } = prevision;
    const vendus = ordre.dispositifs.flatMap(({ fonds }) => fonds.map(({ idSource }) => idSource));
    if (!vendus.length) return of(prevision);
    const prevu = getMouvement(ordre.dispositifs, this.ligneSource()?.fonds ?? []);
    const ligne = this.ligneSource();
    const effet = {
      ...prevision.effet,
      courriers: this.reguliers.getCourriers(prevu),
      primes: ligne && this.isQuitte() ? this.reguliers.getPrimes(ligne) : undefined,
    };
    if (effet.seuil) return of({ ...prevision, effet: { ...effet, reguliers: this.reguliers.getEffet(prevu) } });
    return this.fondService.getJoursEchange([...new Set(vendus)], achetes).pipe(
      map((jours) => {
        const reguliers = this.reguliers.getEffet(prevu, jours);
        if (!jours)
          return { ...prevision, effet: { ...effet, reguliers }, inconnus: { ...prevision.inconnus, jours: true } };
        return { ...prevision, effet: { ...dater(effet, jours), reguliers } };
      }),
    );
  }

  /** The prices at which a plan buys what has none each day. An order that waits for a price has no days yet. */
  getPrixRares({ fonds }: Cible): Observable<ReadonlyMap<string, JourPrix>> {
    const { fonds: vendus = [] } = this.ligneSource() ?? {};
    const rares = fonds.filter(({ periodiciteVlFonds }) => !isQuotidien(periodiciteVlFonds));
    if (!vendus.length || !rares.length || this.reponses().source?.seuil) return of(new Map());
    const ids = vendus.map(({ idFonds }) => idFonds);
    return this.fondService
      .getJoursEchange([...new Set(ids)], Object.fromEntries(rares.map(({ idFonds }) => [idFonds, [idFonds]])))
      .pipe(
        map((jours) => new Map([...(jours?.achats ?? [])].filter(([, { jour, denouement }]) => jour && denouement))),
      );
  }

  readonly envoyer = ({ ordre }: PrevisionArbitrage, proof: CredentialOrSMSCode): Observable<Trace[]> =>
    this.arbitrageService
      .postArbitragesEtendus(ordre, proof)
      .pipe(map(({ referenceOperation, idEnt }) => [{ idOpeInd: referenceOperation, idEnt }]));

  readonly nomEmployeur = this.store.selectSignal(nomEmployeur);

  private readonly router = inject(Router);
  private readonly fluxPer = inject(FluxArbitragePer);
  /** What was answered for a contract stays for who goes on there. */
  readonly quitter = () => {
    if (!this.router.url.startsWith('/arbitrage/pel')) this.fluxPer.abandonner();
  };
}
