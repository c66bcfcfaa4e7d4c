import { computed, inject, Injectable, signal } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { AlerteService, Categorie } from '@app/core/alerte';
import { ApresChangement } from '@app/core/app/apres-changement';
import {
  DispositifsState,
  GetProjetsDivepRequest,
  NewDispositifRequest,
  type PositionFonds,
} from '@app/core/dispositifs';
import {
  type CarteConseil,
  type DemandeRepartition,
  DivepService,
  type FondsConseille,
  type FondsDetaille,
  getCartesConseil,
  getDerives,
  getProfils,
  type Projection,
  type Tarif,
} from '@app/core/divep';
import {
  type FraisConseil,
  getFondsConcernes,
  getFrais,
  getMouvements,
  getPlacements,
  type Placement,
} from './proposition/proposition';
import { getAnneesJusqua, getHorizonRestant } from './horizon';
import { EntrepriseService, EntrepriseState, GetALLEntrepriseRequest } from '@app/core/entreprise';
import { type EffetOrdre, Flux, getRisque } from '@app/core/flux';
import { FondService } from '@app/core/fonds';
import { getMotifBlocage, IndividuState } from '@app/core/individu';
import { ETAPES } from '@app/shared/questionnaire/questions';
import { getProfilEnregistre, peutRepondre } from '@app/shared/questionnaire/questionnaire.model';
import { type Pco, PcoService } from '@app/core/individu/pco.service';
import { ParametreService, type Valeur } from '@app/core/parametre/parametre.service';
import { type CredentialOrSMSCode } from '@app/core/security';
import { getAujourdhui, getJour, toDateQuery } from '@app/core/utils/dates';
import { getArrondis, getSomme } from '@app/core/utils/money';
import { QuestionnaireProvider } from '@app/shared/questionnaire/questionnaire.provider';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/comp';
import { catchError, forkJoin, map, type Observable, of, switchMap, tap } from 'rxjs';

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
  /** The line of the grid that the saver has seen. */
  proposition?: string;
}

/** What was recorded, and what the saver had agreed to. */
export interface ProjetEnregistre {
  reference: string;
  entreprise: string;
  projet: string;
}

/** What is advised for a project, and what it costs. */
export interface Proposition {
  cle: string;
  cibles: FondsConseille[];
  details: FondsDetaille[];
  placements: Placement[];
  frais: FraisConseil;
}

export type RaisonConseil = '' | 'mail' | 'opposition' | 'plan' | 'ferme';

/** The cone runs on past the horizon. */
const ANNEES_APRES = 2;
const moyenne = (valeurs: number[]) => getArrondis(valeurs.reduce((a, b) => a + b, 0) / valeurs.length, 6);

/** An advice on savings, as its steps see it. */
@Injectable()
export class DivepProvider {
  private readonly store = inject(Store);
  private readonly service = inject(DivepService);
  private readonly pcoService = inject(PcoService);
  private readonly parametreService = inject(ParametreService);
  private readonly alerteService = inject(AlerteService);
  private readonly entrepriseService = inject(EntrepriseService);
  private readonly fondService = inject(FondService);
  private readonly apresChangement = inject(ApresChangement);
  private readonly questionnaire = inject(QuestionnaireProvider);

  /** A profile is not worked out from what comes before it: it stays when that changes. */
  readonly flux = new Flux<ReponsesDivep, ProjetEnregistre>('divep', ['carte', 'projet', 'horizon', 'proposition']);
  readonly reponses = this.flux.reponses;

  private readonly isCharge = signal(false);
  private readonly listeProfils = signal<Valeur[]>([]);
  private readonly listeProjets = signal<Valeur[]>([]);
  private readonly questionnaires = signal<Pick<Pco, 'statut'>[]>([]);
  private readonly derives = signal<string[]>([]);
  /** By plan; absent while they are not known. */
  readonly tarifs = signal<Record<string, Tarif> | undefined>(undefined);
  readonly proposition = signal<Proposition | undefined>(undefined);
  private cleDemandee = '';

  readonly individu = this.store.selectSignal(IndividuState.individu);
  readonly entreprise = this.store.selectSignal(EntrepriseState.getEntrepriseIndividu);
  private readonly plans = this.store.selectSignal(DispositifsState.allDispositifs);
  private readonly cartesPlans = this.store.selectSignal(DispositifsState.getCartes);
  private readonly projets = this.store.selectSignal(DispositifsState.dispositifsDivep);

  load(): Observable<unknown> {
    this.isCharge.set(false);
    this.proposition.set(undefined);
    const liste = (type: string) => this.parametreService.getListByType({ type, limit: 300 });
    return forkJoin({
      profils: liste('CRMS5_PROFIL_RISQUE'),
      projets: liste('CRMS15_PROJET_DIVEP'),
      questionnaires: this.pcoService.getPco('profilRisque'),
      // Advice goes on without them.
      alertes: this.alerteService.getAlertes(Categorie.DIVEP_CENTRE).pipe(catchError(() => of([]))),
      plans: this.store.dispatch([
        new GetProjetsDivepRequest(true),
        new GetALLEntrepriseRequest(),
        new NewDispositifRequest(),
      ]),
    }).pipe(
      tap(({ profils, projets, questionnaires, alertes }) => {
        this.listeProfils.set(profils ?? []);
        this.listeProjets.set(projets ?? []);
        this.questionnaires.set(questionnaires);
        this.derives.set(getDerives(alertes));
        this.isCharge.set(true);
        this.loadTarifs();
      }),
    );
  }

  private loadTarifs() {
    const ids = this.cartes().map(({ idDispositif }) => idDispositif);
    forkJoin(Object.fromEntries(ids.map((id) => [id, this.service.getTarif(id)]))).subscribe({
      next: (tarifs) => this.tarifs.set(tarifs),
    });
  }

  // Which plan

  readonly profilEnregistre = computed(() => getProfilEnregistre(this.individu()));
  readonly profils = computed(() => getProfils(this.listeProfils(), this.profilEnregistre()?.code));
  readonly cartes = computed(() =>
    getCartesConseil(
      this.cartesPlans() ?? [],
      this.plans() ?? [],
      this.projets() ?? [],
      this.derives(),
      this.profils(),
    ),
  );
  readonly carte = computed(() =>
    this.cartes().find(({ codeDispositifMetier }) => codeDispositifMetier === this.reponses().carte),
  );
  readonly tarif = computed(() => this.tarifs()?.[this.carte()?.idDispositif ?? '']);

  /** Living in the States closes all advice. */
  readonly motif = computed(() => {
    const individu = this.individu();
    const motif = individu && getMotifBlocage('conseil', individu, this.entreprise());
    return motif === 'opposition' ? '' : (motif ?? '');
  });

  /** What of the saver's own stands against a project, or a change of it. */
  readonly raisonPersonne = computed((): RaisonConseil => {
    const { individuProfilDto, oppositionIndividu } = this.individu() ?? {};
    if (individuProfilDto?.statutEmail !== 'INTEG') return 'mail';
    return oppositionIndividu ? 'opposition' : '';
  });

  /** Why no project can be started on a card. One that exists can be changed even so. */
  getRaison({ projet, isBloquee }: CarteConseil): RaisonConseil {
    if (this.raisonPersonne() || projet) return this.raisonPersonne();
    if (isBloquee) return 'plan';
    return this.entreprise()?.habilitationEntreprise.flagInternetDivep ? '' : 'ferme';
  }

  /** Whether what was begun can go on. Before anything is loaded nobody knows, and the frame looks again. */
  isOuvert(): boolean {
    if (!this.isCharge()) return true;
    const { carte: code, contexte } = this.reponses();
    const carte = this.carte();
    if (this.motif() || (code && !carte)) return false;
    return !contexte || (!!carte && !this.getRaison(carte) && !!carte.projet === (contexte === 'MODIF'));
  }

  /** Nothing that was chosen for another card serves this one. */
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

  // What for, until when, how

  /** Those of the card's family. */
  readonly projetsOfferts = computed(() => {
    const famille = this.carte()?.codeRegroupement === 'ES' ? 'ES_' : 'ER_';
    return this.listeProjets()
      .filter(({ nom }) => nom.startsWith(famille))
      .sort((a, b) => (a.orderBy ?? 0) - (b.orderBy ?? 0));
  });
  readonly projet = computed(() => this.projetsOfferts().find(({ nom }) => nom === this.reponses().projet));

  readonly isExpire = computed(() => ['ABANDONE', 'A_REVALIDER'].includes(this.questionnaires().at(-1)?.statut ?? ''));
  readonly peutRepondre = computed(() => peutRepondre(this.individu()));
  /** Only one that the saver's own profile allows. */
  readonly profil = computed(() =>
    this.profils().find(({ code, isTropRisque }) => code === this.reponses().profil && !isTropRisque),
  );
  readonly isProfilPermis = computed(() => !!this.profil() && !!this.profilEnregistre() && !this.isExpire());

  choisirProfil(profil: string) {
    if (profil !== this.reponses().profil) this.flux.repondre({ profil, proposition: undefined });
  }

  /** The questionnaire that was just taken is the one that counts. */
  noterQuestionnaire() {
    this.questionnaires.set([{ statut: 'INTEG' }]);
  }

  /** How much is done, in percent, after some of the three questions. The questionnaire counts where it is needed. */
  getProgression(etapes: number): number {
    const isFait = this.questionnaire.flux.isAccepte();
    if (!isFait && this.profilEnregistre() && !this.isExpire()) return Math.round((etapes / 3) * 100);
    return avecQuestionnaire(etapes + (isFait ? ETAPES.length : 0));
  }

  getProgressionQuestionnaire(pourcentage: number): number {
    return avecQuestionnaire(3 + ETAPES.filter(({ progression }) => progression <= pourcentage).length - 1);
  }

  // The proposal

  private getDemande(carte: CarteConseil): DemandeRepartition {
    const { projet = '', profil = '', horizon } = this.reponses();
    return { horizon: horizon?.duree ?? 1, profil, idDispositif: carte.idDispositif, codeProjet: projet };
  }

  /** For the choices made, or for the project as it is. */
  loadProposition(demandee?: DemandeRepartition): Observable<Proposition> {
    const carte = this.carte()!;
    const demande = demandee ?? this.getDemande(carte);
    const cle = JSON.stringify(demande);
    const connue = this.proposition();
    if (connue?.cle === cle) return of(connue);
    this.proposition.set(undefined);
    this.cleDemandee = cle;
    const codeLangueIso2 = this.store.selectSnapshot(LexivoState.languageCode);
    return forkJoin({
      offerts: this.entrepriseService
        .getDispositifs(carte.idEntreprise, { codeLangueIso2, statut: 'Actif' })
        .pipe(
          map(({ dispositifs }) =>
            dispositifs
              .filter(({ codeDispositifMetier }) => codeDispositifMetier === carte.codeDispositifMetier)
              .flatMap(({ fondsAutorises }) => fondsAutorises),
          ),
        ),
      cible: this.service.getRepartitionCible(demande),
      facture: this.service.getFraisTenue(this.individu()!.id, carte.idEntreprise),
    }).pipe(
      switchMap(({ offerts, cible, facture }) => {
        const positions = this.getPositions(carte, offerts);
        const { repartitionCible: cibles, fraisGestionProrate } = cible;
        return this.service.getFondsDetailles(getFondsConcernes(positions, cibles)).pipe(
          map((details): Proposition => ({
            cle,
            cibles,
            details,
            placements: getPlacements(carte.mtBrutDivep, positions, cibles, details).map((placement) => ({
              ...offerts.find(({ idFonds }) => String(idFonds) === placement.idFonds),
              ...placement,
              idDispositif: carte.idDispositif,
            })),
            frais: getFrais(carte.mtBrutDivep, facture, this.getTotalEmployeur(carte), fraisGestionProrate),
          })),
        );
      }),
      // An answer to an earlier choice comes too late.
      tap((proposition) => cle === this.cleDemandee && this.proposition.set(proposition)),
    );
  }

  /** What the card holds in funds that the employer still offers. */
  private getPositions({ codeDispositifMetier }: CarteConseil, offerts: PositionFonds[]): PositionFonds[] {
    const positions = (this.plans() ?? [])
      .filter((plan) => (plan.codeDispositifMetier ?? plan.codeDispositif) === codeDispositifMetier)
      .flatMap(({ positionsSalarieFondsDto }) => positionsSalarieFondsDto);
    const ouvertes = positions.filter(({ codeFonds }) => offerts.some((offert) => offert.codeFonds === codeFonds));
    return ouvertes.length ? ouvertes : positions;
  }

  private getTotalEmployeur({ idEntreprise }: CarteConseil) {
    const plans = (this.plans() ?? []).filter(
      (plan) => plan.idEntreprise === idEntreprise && plan.codeRegroupement !== 'RC',
    );
    return getSomme(plans.map(({ mtBrut }) => mtBrut));
  }

  /** What the money could become, month by month. */
  loadProjection({ cibles }: Proposition, horizon: number): Observable<Projection['serie']> {
    const hypotheses = {
      rendement: moyenne(cibles.map(({ rendement }) => rendement)),
      volatilite: moyenne(cibles.map(({ volatilite }) => volatilite)),
    };
    const mois = Math.round((horizon + ANNEES_APRES) * 12);
    return this.service.getProjection(hypotheses, this.carte()!.mtBrutDivep, mois);
  }

  // A project that exists

  getDemandeProjet({ idDispositif, projet }: CarteConseil): DemandeRepartition {
    const { profilProjet = '', codeProjet = '' } = projet!;
    return { horizon: getHorizonRestant(getAujourdhui(), projet!), profil: profilProjet, idDispositif, codeProjet };
  }

  // The order

  readonly mouvements = computed(() => getMouvements(this.proposition()?.placements ?? []));
  readonly effet = computed((): EffetOrdre => {
    const placements = this.proposition()?.placements ?? [];
    const risqueDe = (periode: 'avant' | 'apres') =>
      getRisque(placements.map(({ SRRI, ...placement }) => ({ SRRI, montant: placement[periode] })));
    const [avant, apres] = [risqueDe('avant'), risqueDe('apres')];
    return { risque: avant && apres ? { avant, apres } : undefined, annulable: 'avant_vente' };
  });

  getEffetDate(): Observable<EffetOrdre> {
    const { ventes, achats } = this.mouvements();
    if (!ventes.length || !achats.length) return of(this.effet());
    const [vendus, achetes] = [ventes, achats].map((liste) => liste.map(({ fonds }) => fonds.idFonds));
    return this.fondService.getDatesEchange(vendus, achetes).pipe(
      map((dates) => ({ ...this.effet(), dates })),
      catchError(() => of(this.effet())),
    );
  }

  envoyer(proof: CredentialOrSMSCode): Observable<ProjetEnregistre> {
    const { contexte = 'INIT', projet = '', profil = '', horizon } = this.reponses();
    const carte = this.carte()!;
    const ordre = {
      codeProjet: projet,
      idDispositif: carte.idDispositif,
      profil,
      dateEcheance: toDateQuery(horizon!.mois),
      idLigneGrille: this.proposition()!.cibles[0].idLigne,
      context: contexte,
    };
    return this.service.postProjet(ordre, proof).pipe(
      tap(() => {
        this.proposition.set(undefined);
        this.apresChangement.recharger('conseil');
      }),
      map((reference) => ({ reference, entreprise: carte.nomEntreprise, projet })),
    );
  }
}

const avecQuestionnaire = (etapes: number) => Math.round((etapes / (3 + ETAPES.length + 1)) * 100);

/** For the steps: nothing has come up since the card was chosen. */
export const isOuvert: CanActivateFn = () => {
  const provider = inject(DivepProvider);
  return provider.flux.isEnvoye() || provider.isOuvert() || inject(Router).parseUrl('/divep');
};
