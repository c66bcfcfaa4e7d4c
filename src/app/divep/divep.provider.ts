import { computed, inject, Injectable, signal } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { AlerteService, Categorie } from '@app/core/alerte';
import { ApresChangement } from '@app/core/app/apres-changement';
import { DispositifsState, GetProjetsDivepRequest, NewDispositifRequest } from '@app/core/dispositifs';
import { getFamille } from '@app/core/dispositifs/types';
import {
  type EmpechementConseil,
  type CarteConseil,
  type DemandeRepartition,
  DivepService,
  getCartesConseil,
  getDerives,
  getProfils,
  type Tarif,
} from '@app/core/divep';
import { EntrepriseState } from '@app/core/entreprise';
import { loadEmployeurs } from '@app/core/entreprise/employeurs';
import { Chemin, dater, type EffetOrdre, Flux, type OrdreSigne, type Texte, type Trace } from '@app/core/flux';
import { FondService } from '@app/core/fonds';
import { getEmpechement, IndividuRequest, IndividuState } from '@app/core/individu';
import { type Pco, PcoService } from '@app/core/individu/pco.service';
import { getMontantEnRoute } from '@app/core/operation/parts-demandees';
import { RepartitionTenueService } from '@app/core/operation/repartition-tenue.service';
import { ParametreService, type Valeur } from '@app/core/parametre/parametre.service';
import { type CredentialOrSMSCode } from '@app/core/security';
import { getAujourdhui, getJour, toDateQuery } from '@app/core/utils/dates';
import { getSommeEntiere } from '@app/core/utils/money';
import { EffetProgrammesService } from '@app/shared/operation/effet-programmes.service';
import { getProfilEnregistre, peutRemplirQuestionnaire } from '@app/shared/questionnaire/questionnaire.model';
import { QuestionnaireProvider } from '@app/shared/questionnaire/questionnaire.provider';
import { DERNIERE, getQuestionsRisque } from '@app/shared/questionnaire/questions';
import { TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { optionnel } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { forkJoin, map, type Observable, of, switchMap, tap } from 'rxjs';
import { getAnneesJusqua, getHorizonRestant } from './horizon';
import { getMouvement, getPrevisionConseil, type PrevisionConseil } from './proposition/prevision';
import { type Proposition } from './proposition/proposition';
import { PropositionService } from './proposition/proposition.service';

/** The address above the questions about risk. */
export const RISQUE = '/divep/profil/risque';

export interface Horizon {
  /** Whole years. */
  duree: number;
  /** The first day of the month in which the money is wanted, as yyyy-MM-dd. */
  mois: string;
}

export interface ReponsesDivep {
  /** The business code of the card. */
  carte: string;
  contexte?: 'INIT' | 'MODIF';
  projet: string;
  horizon: Horizon;
  /** Empty when the earlier one is no longer allowed. */
  profil?: string;
  /** The proposal that the saver has read: the line of the grid, and the euros that it may move. */
  proposition?: { ligne: string; montant: number };
}

export type RaisonConseil = '' | 'mail' | 'opposition' | EmpechementConseil | 'ferme' | 'modif';

/** An advice on savings, as its steps see it. */
@Injectable()
export class DivepProvider {
  private readonly store = inject(Store);
  private readonly service = inject(DivepService);
  private readonly pcoService = inject(PcoService);
  private readonly parametreService = inject(ParametreService);
  private readonly alerteService = inject(AlerteService);
  private readonly propositions = inject(PropositionService);
  private readonly fondService = inject(FondService);
  private readonly reguliers = inject(EffetProgrammesService);
  readonly tenue = inject(RepartitionTenueService);
  private readonly format = inject(FormatPipe);
  private readonly translate = inject(TranslatePipe);
  private readonly apresChangement = inject(ApresChangement);
  private readonly questionnaire = inject(QuestionnaireProvider);

  /** A profile is not worked out from what comes before it: it stays when that changes. */
  readonly flux = new Flux<ReponsesDivep, OrdreSigne>('divep', {
    carte: true,
    contexte: false,
    projet: true,
    horizon: true,
    profil: false,
    proposition: true,
  });
  readonly reponses = this.flux.reponses;

  private readonly isCharge = signal(false);
  private readonly listeProfils = signal<Valeur[]>([]);
  private readonly listeProjets = signal<Valeur[]>([]);
  private readonly questionnaires = signal<Pick<Pco, 'statut'>[]>([]);
  /** The plans that have moved away from their advice; absent where nobody could tell. */
  private readonly derives = signal<string[] | undefined>([]);
  /** By plan; absent while it is not known. */
  private readonly tarifs = signal<Record<string, Tarif | undefined>>({});

  readonly individu = this.store.selectSignal(IndividuState.individu);
  readonly entreprise = this.store.selectSignal(EntrepriseState.getEntrepriseIndividu);
  private readonly plans = this.store.selectSignal(DispositifsState.allDispositifs);
  private readonly cartesPlans = this.store.selectSignal(DispositifsState.getCartes);
  private readonly projets = this.store.selectSignal(DispositifsState.dispositifsDivep);

  load(): Observable<unknown> {
    this.isCharge.set(false);
    this.tenue.load();
    const liste = (type: string) => this.parametreService.getListByType({ type, limit: 300 });
    return forkJoin({
      profils: liste('CRMS5_PROFIL_RISQUE'),
      projets: liste('CRMS15_PROJET_DIVEP'),
      questionnaires: this.loadQuestionnaires(),
      derives: this.loadDerives(),
      plans: this.store
        .dispatch([new GetProjetsDivepRequest(true), new NewDispositifRequest()])
        .pipe(switchMap(() => this.loadEmployeurs())),
    }).pipe(
      tap(({ profils, projets }) => {
        this.listeProfils.set(profils ?? []);
        this.listeProjets.set(projets ?? []);
        const isInconnu = this.motif() === 'employeur_inconnu' && !!this.reponses().carte;
        if (isInconnu && !this.flux.isEnvoye()) throw new Error('Whether advice is closed could not be loaded');
        this.isCharge.set(true);
        this.loadTarifs();
      }),
    );
  }

  /** Advice goes on without them. */
  readonly loadDerives = () =>
    optionnel(this.alerteService.getAlertes(Categorie.DIVEP_CENTRE)).pipe(
      tap((alertes) => this.derives.set(alertes && getDerives(alertes))),
    );

  readonly loadEmployeurs = () => loadEmployeurs(this.store);

  private loadQuestionnaires() {
    return this.pcoService.getPco('profilRisque').pipe(tap((pcos) => this.questionnaires.set(pcos)));
  }

  private loadTarifs() {
    forkJoin(this.cartes().map((carte) => this.loadTarif(carte))).subscribe();
  }

  /** One that was read is not lost because it can't be read again. */
  private loadTarif({ idDispositif: id }: CarteConseil): Observable<Tarif> {
    return this.service.getTarif(id).pipe(
      map((lu) => (lu.modeTarification === 'INDISPONIBLE' ? (this.tarifs()[id] ?? lu) : lu)),
      tap((tarif) => this.tarifs.update((tarifs) => ({ ...tarifs, [id]: tarif }))),
    );
  }

  // Which plan

  readonly profilEnregistre = computed(() => getProfilEnregistre(this.individu()));
  readonly profils = computed(() => getProfils(this.listeProfils(), this.profilEnregistre()?.code));
  readonly cartes = computed(() =>
    getCartesConseil(
      this.cartesPlans() ?? [],
      this.plans() ?? [],
      this.projets() ?? [],
      this.derives() ?? [],
      this.profils(),
    ),
  );
  readonly isDeriveInconnue = computed(() => !this.derives() && this.cartes().some(({ projet }) => projet));
  readonly carte = computed(() =>
    this.cartes().find(({ codeDispositifMetier }) => codeDispositifMetier === this.reponses().carte),
  );
  readonly tarif = computed(() => this.tarifs()[this.carte()?.idDispositif ?? '']);

  /** Living in the States closes all advice. */
  readonly motif = computed(() => {
    const individu = this.individu();
    const motif = individu && getEmpechement('conseil', individu, this.entreprise());
    return motif === 'opposition' ? '' : (motif ?? '');
  });

  /** Why the saver's own situation stands against a project, or a change of it. */
  readonly raisonPersonne = computed((): RaisonConseil => {
    const { individuProfilDto, oppositionIndividu } = this.individu() ?? {};
    if (individuProfilDto?.statutEmail !== 'INTEG') return 'mail';
    return oppositionIndividu ? 'opposition' : '';
  });

  /** Why no project can be started on a card. One that exists can be changed even so, unless an order is under way. */
  getRaison({ projet, empechement, isEnMouvement }: CarteConseil): RaisonConseil {
    if (this.raisonPersonne()) return this.raisonPersonne();
    if (projet) return isEnMouvement ? 'modif' : '';
    if (empechement) return empechement;
    // An employer that is not known closes nothing.
    const { habilitationEntreprise: droits } = this.entreprise() ?? {};
    return !droits || droits.flagInternetDivep ? '' : 'ferme';
  }

  readonly quitter = () => this.questionnaire.flux.recommencer();
  /** Whether what was begun can go on. Before anything is loaded nobody knows, and the frame looks again. */
  isOffert(): boolean {
    if (!this.isCharge()) return true;
    const { carte: code, contexte } = this.reponses();
    const carte = this.carte();
    if (this.motif() || (code && !carte)) return false;
    return !contexte || (!!carte && !this.getRaison(carte) && !!carte.projet === (contexte === 'MODIF'));
  }

  /** Another card drops the answers for the last one. */
  choisirCarte(carte = '') {
    if (carte !== this.reponses().carte) this.flux.repondre({ carte, contexte: undefined, profil: undefined });
  }

  admettre(): Observable<unknown> {
    return this.service.postAdmission(this.carte()!.idDispositif);
  }

  /** Changes a project that exists: its own answers are given. */
  modifier({ codeDispositifMetier, projet }: CarteConseil) {
    const { codeProjet = '', profilProjet = '', dtEcheanceProjet } = projet!;
    const mois = dtEcheanceProjet && `${getJour(dtEcheanceProjet).slice(0, 7)}-01`;
    this.flux.repondre({
      carte: codeDispositifMetier,
      contexte: 'MODIF',
      projet: codeProjet,
      ...(mois && { horizon: { mois, duree: getAnneesJusqua(getAujourdhui(), mois) } }),
      profil: profilProjet,
      proposition: undefined,
    });
  }

  /** All that the plan holds, of which advice may move a part. */
  readonly getTotal = ({ mtBrut, listeDispositifsDto }: CarteConseil) =>
    getSommeEntiere([mtBrut, getMontantEnRoute(this.tenue.getVers(listeDispositifsDto))]);

  // Purpose, target date, risk

  /** The name that the list gives to a project: the name of its text, or the name itself. */
  getNomProjet(code: string) {
    return this.listeProjets().find(({ nom }) => nom === code)?.valeur ?? '';
  }

  /** Projects for the family of the card. */
  readonly projetsOfferts = computed(() => {
    const famille = getFamille(this.carte() ?? {}) === 'es' ? 'ES_' : 'ER_';
    return this.listeProjets()
      .filter(({ nom }) => nom.startsWith(famille))
      .sort((a, b) => (a.orderBy ?? 0) - (b.orderBy ?? 0));
  });
  readonly projet = computed(() => this.projetsOfferts().find(({ nom }) => nom === this.reponses().projet));

  readonly isExpire = computed(() => ['ABANDONE', 'A_REVALIDER'].includes(this.questionnaires().at(-1)?.statut ?? ''));
  readonly peutRepondre = computed(() => peutRemplirQuestionnaire(this.individu()));
  /** Only one that the saver's own profile allows. */
  readonly profil = computed(() =>
    this.profils().find(({ code, isTropRisque }) => code === this.reponses().profil && !isTropRisque),
  );
  private readonly isProfilConnu = computed(() =>
    this.profils().some(({ code }) => code === this.profilEnregistre()?.code),
  );
  /** Why the saver can't be advised under this profile. */
  readonly raisonProfil = computed(() => {
    if (!this.isProfilConnu()) return 'divep#ui.page.divep.profil.raison_questionnaire';
    if (this.isExpire()) return 'divep#ui.page.divep.profil.raison_expire';
    if (this.profil()) return '';
    return `divep#ui.page.divep.profil.raison${this.reponses().profil ? '_trop_risque' : ''}`;
  });

  choisirProfil(profil: string) {
    if (profil !== this.reponses().profil) this.flux.repondre({ profil, proposition: undefined });
  }

  /** The questionnaire that was just taken is the one that counts. */
  noterQuestionnaire() {
    this.questionnaires.set([{ statut: 'INTEG' }]);
  }

  readonly chemin: Chemin = new Chemin(
    () => {
      const isRepondu = this.questionnaire.isEnregistre();
      const isEnCours = !isRepondu && this.chemin.url().startsWith(RISQUE);
      // It counts for who has to take it, or has chosen to.
      const avecQuestionnaire = isRepondu || isEnCours || !this.isProfilConnu() || this.isExpire();
      const risque = getQuestionsRisque(RISQUE, (etape) => isEnCours && this.questionnaire.isPosee(etape));
      return [
        ['/divep/projet'],
        ['/divep/echeance'],
        isRepondu ? [] : ['/divep/profil'],
        ...(avecQuestionnaire ? [...risque, isRepondu ? ['/divep/profil'] : []] : []),
        ['/divep/proposition'],
        ['/divep/validation'],
      ];
    },
    () => (this.reponses().contexte === 'MODIF' ? '/divep/consultation' : '/divep'),
    () => `${RISQUE}/${DERNIERE}`,
  );

  // The proposal

  private getDemande(): DemandeRepartition {
    const { projet = '', profil = '', horizon } = this.reponses();
    return { horizon: horizon?.duree ?? 1, profil, idDispositif: this.carte()!.idDispositif, codeProjet: projet };
  }

  /** The amount of a card that advice may move, in euros. */
  loadMontant(carte: CarteConseil): Observable<number> {
    return this.propositions.loadPositions(carte, this.plans() ?? []).pipe(map(({ montant }) => montant));
  }
  proposer(): Observable<Proposition> {
    return this.propositions.load(this.carte()!, this.plans() ?? [], this.getDemande());
  }

  /** The proposal for a project as it is. */
  proposerProjet(carte: CarteConseil): Observable<Proposition> {
    const { profilProjet: profil = '', codeProjet = '' } = carte.projet!;
    const horizon = Math.ceil(getHorizonRestant(getAujourdhui(), carte.projet!).duree);
    const demande = { horizon, profil, idDispositif: carte.idDispositif, codeProjet };
    return this.propositions.load(carte, this.plans() ?? [], demande);
  }

  // The order

  /** From what is held now, the saver's profile and projects, and the price, with the days whose prices count. */
  prevoir(): Observable<PrevisionConseil> {
    return forkJoin([
      this.store.dispatch([
        new NewDispositifRequest(true),
        new GetProjetsDivepRequest(true),
        new IndividuRequest(true),
      ]),
      this.loadQuestionnaires(),
      this.reguliers.load(),
    ]).pipe(
      switchMap(() => forkJoin([this.proposer(), this.loadTarif(this.carte()!)])),
      map(([proposition, tarif]) =>
        getPrevisionConseil(proposition, this.carte()!, tarif, this.getObstacle(proposition)),
      ),
      map((prevision) => ({
        ...prevision,
        effet: { ...prevision.effet, phrase: this.getPhrase(prevision) },
        inconnus: {
          prix: prevision.tarif.modeTarification === 'INDISPONIBLE',
          reguliers: this.reguliers.isInconnu(),
        },
      })),
      switchMap((prevision) => this.dater(prevision)),
    );
  }

  /** An obstacle that has come up since the saver read the proposal. */
  private getObstacle({ cibles }: Proposition): string {
    const raison = this.getRaison(this.carte()!);
    if (raison) return `divep#ui.page.divep.accueil.blocage_${raison}`;
    const [isModifie, hasProjet] = [this.reponses().contexte === 'MODIF', !!this.carte()!.projet];
    if (isModifie !== hasProjet) return `divep#ui.page.divep.validation.raison_${hasProjet ? 'parti' : 'arrete'}`;
    const isAutre = cibles[0].idLigne !== this.reponses().proposition?.ligne;
    return this.raisonProfil() || (isAutre ? 'divep#ui.page.divep.validation.raison_proposition' : '');
  }

  /** A price that was not known is told by the recorded order. */
  getPhraseLue(effet: EffetOrdre): Texte {
    const { frais: tarif = 0 } = effet;
    const modeTarification = tarif ? 'PAYANT' : effet.frais === 0 ? 'GRATUIT' : 'INDISPONIBLE';
    return this.getPhrase({ effet, tarif: { modeTarification, tarif } });
  }
  private getPhrase({ effet: { depart }, tarif }: Pick<PrevisionConseil, 'effet' | 'tarif'>): Texte {
    const prix = `divep#ui.page.divep.validation.prix_${tarif.modeTarification}`;
    return {
      key: `divep#ui.page.divep.validation.${depart ? 'phrase' : 'phrase_rien'}`,
      interpolation: {
        montant: this.format.transform(depart?.montant, 'amount'),
        plan: this.carte()?.nomExact,
        prix: this.translate.transform(prix, { tarif: this.format.transform(tarif.tarif, 'amount') }),
      },
    };
  }
  private dater(prevision: PrevisionConseil): Observable<PrevisionConseil> {
    const { achetes, proposition } = prevision;
    if (!achetes.length) return of(prevision);
    const vendus = proposition.placements.filter(({ avant, apres }) => apres < avant);
    const vente = vendus.map(({ idFonds }) => idFonds);
    const achat = Object.fromEntries(achetes.map(({ idFonds }) => [idFonds, [idFonds]]));
    const code = this.carte()?.codeDispositifMetier;
    const plans = (this.plans() ?? []).filter(({ codeDispositifMetier }) => codeDispositifMetier === code);
    const prevu = getMouvement(proposition, plans);
    const effet = { ...prevision.effet, courriers: this.reguliers.getCourriers(prevu) };
    return this.fondService.getJoursEchange(vente, achat).pipe(
      map((jours) => {
        const reguliers = this.reguliers.getEffet(prevu, jours);
        if (!jours)
          return { ...prevision, effet: { ...effet, reguliers }, inconnus: { ...prevision.inconnus, jours: true } };
        return { ...prevision, effet: { ...dater(effet, jours), reguliers } };
      }),
    );
  }

  readonly envoyer = ({ proposition }: PrevisionConseil, proof: CredentialOrSMSCode): Observable<Trace[]> => {
    const { contexte = 'INIT', projet = '', profil = '', horizon } = this.reponses();
    const carte = this.carte()!;
    const ordre = {
      codeProjet: projet,
      idDispositif: carte.idDispositif,
      profil,
      dateEcheance: toDateQuery(horizon!.mois),
      idLigneGrille: proposition.cibles[0].idLigne,
      context: contexte,
    };
    return this.service.postProjet(ordre, proof).pipe(
      tap(() => this.apresChangement.reload('conseil')),
      map((idOpeInd) => [{ idOpeInd }]),
    );
  };
}

/** For the steps: nothing has come up since the card was chosen. */
export const isOuvert: CanActivateFn = () => {
  const provider = inject(DivepProvider);
  return provider.flux.isEnvoye() || provider.isOffert() || inject(Router).parseUrl('/divep');
};
