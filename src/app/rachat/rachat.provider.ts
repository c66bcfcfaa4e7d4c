import { computed, inject, Injectable, signal } from '@angular/core';
import { Router } from '@angular/router';
import { type Alerte, Categorie } from '@app/core/alerte';
import { AppProvider } from '@app/core/app/app.provider';
import { DemandesRequest } from '@app/core/demandes';
import { DispositifsState, NewDispositifRequest } from '@app/core/dispositifs';
import { EntrepriseState, GetALLEntrepriseRequest } from '@app/core/entreprise';
import { SalarieContributionRequest, SalarieState } from '@app/core/entreprise/salaries.state';
import { Chemin, Flux } from '@app/core/flux';
import { IndividuState } from '@app/core/individu';
import { type Operation, OperationService } from '@app/core/operation';
import { OrganisationRequest } from '@app/core/organisation';
import {
  type Avoirs,
  type Dette,
  type OperationRachat,
  type OptionsPaiement,
  type PositionsEligibles,
  type Programme,
  RachatService,
} from '@app/core/rachat';
import { type CredentialOrSMSCode } from '@app/core/security';
import { toDateQuery } from '@app/core/utils/dates';
import { getSomme } from '@app/core/utils/money';
import { optionnel } from '@app/core/utils/optionnel';
import { AvertissementsFondsService } from '@app/shared/fonds/avertissements-fonds.service';
import { ComptePaiementService } from '@app/shared/identite/iban/compte-paiement.service';
import { MessagesService } from '@app/shared/messages/messages.service';
import { Store } from '@ngxs/store';
import { firstValueFrom, forkJoin, map, NEVER, type Observable, of, switchMap, tap } from 'rxjs';
import { getCartes, getPlans } from './avoirs';
import { getBlocageRetrait } from './blocages';
import { DemandeContrat } from './contrat/demande-contrat';
import { Deblocages } from './deblocages';
import { getOrdre, isPeutEtrePayeParEmployeur, type Retrait } from './ordre';
import { getDestination, getRecu, type Prevision } from './prevision';
import { PrevisionService } from './prevision.service';
import { ProgrammeRachat } from './programme-rachat';
import { getQuestions } from './questions';
import { type Depart, type ReponsesRachat } from './reponses';

/** What the back end recorded, with what the confirmation tells of it. */
export interface RachatEnregistre {
  operations: OperationRachat[];
  /** Absent for the request of a contract, which has no amount yet. */
  prevision?: Omit<Prevision, 'suivis'>;
  /** The papers are there, or none are asked for. */
  isComplet: boolean;
  programme?: { montant: number; frequence: string; prochain: string; compte?: Programme };
}

const PLACES = {
  bandeau: Categorie.RACHAT_ACCUEIL_ALERTE,
  haut: Categorie.RACHAT_ACCUEIL_SLIDER_TOP,
  popin: Categorie.RACHAT_ACCUEIL_POPIN,
  recap: Categorie.RACHAT_RECAP_SLIDER_BOTTOM,
};
const EN_COURS = { typeOI: 'RACH_AE,RACH_HE,ARB', statut: 'FIN_SAISIE,EN_COURS,VALIDE', offset: 0 };

const PARAMETRES = ['ACTIVATION-ATTESTATION-SIMPLIFIEE', 'ACTIVATION-PAIEMENT-NOTAIRE'] as const;

/** Taking money out, as its steps see it. */
@Injectable()
export class RachatProvider {
  private readonly store = inject(Store);
  private readonly router = inject(Router);
  private readonly app = inject(AppProvider);
  private readonly service = inject(RachatService);
  private readonly prevision = inject(PrevisionService);
  private readonly operationService = inject(OperationService);
  private readonly avertissements = inject(AvertissementsFondsService);
  private readonly messagesService = inject(MessagesService);
  private readonly comptePaiement = inject(ComptePaiementService);

  readonly flux = new Flux<ReponsesRachat, RachatEnregistre>('rachat', [
    'depart',
    'frequence',
    'source',
    'cadre',
    'montant',
    'retrait',
    'documents',
    'reglement',
  ]);
  readonly reponses = this.flux.reponses;
  readonly programme = new ProgrammeRachat(this.reponses);
  readonly deblocages = new Deblocages(this.reponses);
  readonly demandeContrat = new DemandeContrat(this.flux, this.deblocages);

  readonly messages = signal<Record<keyof typeof PLACES, Alerte[]> | undefined>(undefined);
  readonly dispo = signal<PositionsEligibles>({ mtBrutDispoTot: 0, mtBrutIndispoTot: 0, dispositifs: [] });
  /** What the chosen case frees. */
  private readonly libere = signal<PositionsEligibles | undefined>(undefined);
  readonly operations = signal<Operation[]>([]);
  readonly dettes = signal<Dette[]>([]);
  readonly options = signal<OptionsPaiement | undefined>(undefined);
  /** The employer pays all of it itself. */
  private readonly isPayeParEmployeur = signal(false);

  readonly individu = this.store.selectSignal(IndividuState.individu);
  readonly plansTenus = this.store.selectSignal(DispositifsState.allDispositifs);
  readonly entreprises = this.store.selectSignal(EntrepriseState.getAllEntreprises);
  private readonly principale = this.store.selectSignal(EntrepriseState.getEntrepriseIndividu);
  private readonly emplois = this.store.selectSignal(SalarieState.salarieDto);

  load(): Observable<unknown> {
    const { idEntreprise = '' } = this.individu() ?? {};
    return forkJoin([
      this.messagesService.load(PLACES).then(
        (messages) => this.messages.set(messages),
        () => undefined,
      ),
      this.deblocages.load(),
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

  // Who may take money out

  readonly blocage = computed(() =>
    getBlocageRetrait({
      plans: this.plansTenus() ?? [],
      emplois: this.emplois() ?? [],
      entreprises: this.entreprises(),
      principale: this.principale(),
      individu: this.individu(),
    }),
  );
  nomEntreprise = (id: string) => this.entreprises().find(({ idEntreprise }) => idEntreprise === id)?.nomEntreprise;

  // From where

  /** Starts from what is available, or from an event. False when there is nothing to take there. */
  async partir(depart: Depart): Promise<boolean> {
    this.isPayeParEmployeur.set(false);
    if (!(await this.attendre(this.loadDepart(depart)))) return true;
    if (depart.parcours !== 'CONTRAT' && !this.getPlans(depart).length) return false;
    this.flux.repondre({ depart });
    return this.router.navigateByUrl(this.chemin.questions().flat()[0]);
  }

  /** True once it is answered, unless the saver has left the page meanwhile. */
  private async attendre(appel$: Observable<unknown>): Promise<boolean> {
    const { url } = this.router;
    const isAnswered = await firstValueFrom(appel$.pipe(map(() => true)), { defaultValue: false });
    return isAnswered && this.router.url === url;
  }

  private loadDepart(depart: Depart): Observable<unknown> {
    if (depart.parcours === 'CONTRAT') return of(undefined);
    if (depart.parcours === 'DISPO') return forkJoin([this.loadDispo(), this.programme.load()]);
    const { idSousMotif, date, idEnt } = depart;
    return this.service
      .getPositionsEligibles({ idSousMotif, dateMotif: toDateQuery(date), idEnt: idEnt || undefined })
      .pipe(tap((positions) => this.libere.set(positions)));
  }

  // What is taken

  readonly avoirs = computed<Avoirs>(() => (this.reponses().depart?.parcours === 'TOTAL' ? 'INDISPO' : 'DISPO'));
  private getPlans(depart?: Depart) {
    const isCas = depart?.parcours === 'TOTAL';
    const positions = isCas ? this.libere() : this.dispo();
    return positions ? getPlans(positions, this.plansTenus(), isCas ? 'INDISPO' : 'DISPO') : [];
  }
  readonly plans = computed(() => this.getPlans(this.reponses().depart));
  readonly cartes = computed(() => getCartes(this.plans(), this.avoirs()));
  readonly max = computed(() => getSomme(this.cartes().map(({ max }) => max)));
  readonly isMultiEntreprise = computed(() => new Set(this.cartes().map(({ entreprise }) => entreprise)).size > 1);
  readonly retrait = computed<Retrait>(() => ({
    choix: 'PARTIEL',
    montants: {},
    seuils: {},
    ...this.reponses().retrait,
    avoirs: this.avoirs(),
  }));

  /** True when nothing stands against the fund, or the saver has accepted it in this withdrawal. */
  async accepter(fonds: Parameters<AvertissementsFondsService['accepter']>[0]) {
    if (this.flux.avertis().includes(fonds.idFonds)) return true;
    const isAccepted = await this.avertissements.accepter(fonds, Categorie.RACHAT_FONDS_POPIN);
    if (isAccepted) this.flux.avertir(fonds.idFonds);
    return isAccepted;
  }

  // Where it goes

  readonly compte = this.comptePaiement.compte;
  readonly compteMasque = this.comptePaiement.masque;
  readonly isCompteEnChangement = this.comptePaiement.isEnChangement;
  readonly isAdresseEnChangement = this.comptePaiement.isAdresseEnChangement;
  readonly isNotaire = computed(
    () => this.deblocages.isNotairePossible() && this.reponses().reglement?.mode === 'NOTAIRE',
  );

  // The way through the steps

  readonly chemin = new Chemin('/rachat', () =>
    getQuestions({
      reponses: this.reponses(),
      isProgrammeOuvert: this.programme.isOuvert(),
      nbSources: this.programme.nbSources(),
      isReglementConnu: this.isPayeParEmployeur() || (!!this.compte() && !this.deblocages.isNotairePossible()),
    }),
  );

  // The order

  /** As it would leave now. */
  readonly ordre = computed(() => this.getOrdre(this.retrait()));
  private getOrdre(retrait: Retrait) {
    const { reponses, cartes, isNotaire, compteMasque } = this;
    return getOrdre({
      reponses: reponses(),
      cartes: cartes(),
      retrait,
      isNotaire: isNotaire(),
      compte: compteMasque(),
    });
  }

  /** Keeps what is taken. An employer that pays all of it asks for no account. */
  async retirer(retrait: Omit<NonNullable<ReponsesRachat['retrait']>, 'isDebloque'>) {
    const { documents, reglement } = this.reponses();
    const { isDebloque } = this.getOrdre({ ...retrait, avoirs: this.avoirs() });
    // Neither what proves the event nor where the money goes depends on how much it is.
    this.flux.repondre({ retrait: { ...retrait, isDebloque }, documents, reglement });
    return this.attendre(this.chercherPayeur());
  }

  private chercherPayeur(): Observable<unknown> {
    const ordre = this.ordre();
    this.isPayeParEmployeur.set(false);
    if (!isPeutEtrePayeParEmployeur(ordre)) return of(undefined);
    return this.prevision
      .simuler(ordre)
      .pipe(tap((simulation) => this.isPayeParEmployeur.set(getDestination(ordre, simulation) === 'employeur')));
  }

  /** From what is held now: what is signed, sent and confirmed. */
  prevoir(): Observable<Prevision> {
    return this.loadDepart(this.reponses().depart!).pipe(
      switchMap(() => (this.ordre().blocs.length ? this.prevision.prevoir(this.ordre()) : this.choisirDeNouveau())),
      tap(({ destination }) => this.isPayeParEmployeur.set(destination === 'employeur')),
    );
  }

  /** Nothing is left of what was chosen. */
  private choisirDeNouveau(): Observable<never> {
    this.app.showSnackBar({ message: 'rachat#ui.page.rachat.epargne_changee', opts: { duration: 10_000 } });
    this.router.navigateByUrl(this.cartes().length ? '/rachat/saisie' : '/rachat', { replaceUrl: true });
    return NEVER;
  }

  /** What arrives when all is taken. */
  estimerNet(): Observable<number> {
    const tout = this.getOrdre({ avoirs: this.avoirs(), choix: 'TOTAL', montants: {}, seuils: {} });
    return this.prevision.simuler(tout).pipe(map(getRecu));
  }

  envoyer({ suivis: _suivis, ...prevision }: Prevision, proof: CredentialOrSMSCode) {
    return this.service
      .postRachat(prevision.demande, proof)
      .pipe(map((operations): RachatEnregistre => ({ operations, prevision, isComplet: !prevision.isSansPapiers })));
  }
}
