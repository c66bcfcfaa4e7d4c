import { computed, inject, signal, type Signal } from '@angular/core';
import { type Plan } from '@app/core/dispositifs';
import { type ContratPer, IndividuContratsPerRequest, IndividuState } from '@app/core/individu';
import { filterContratsPer } from '@app/core/individu/contrats-per';
import {
  type BaseJuridique,
  filterPackWithAttestOrNotWithNotaire,
  getPackAttestation,
  getPacksEnLigne,
  isEligibleNotaire,
  isPlanLibere,
  JuridiqueState,
  type Pack,
  ReferentielDeblocagesRequest,
} from '@app/core/juridique';
import { JuridiqueService } from '@app/core/juridique/juridique.service';
import { isActif, OrganisationState } from '@app/core/organisation';
import { RachatService } from '@app/core/rachat';
import { addMonthsToDate, getAujourdhui, getMonthsBetweenDates } from '@app/core/utils/dates';
import { optionnel } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { forkJoin, map, type Observable, of, switchMap, tap } from 'rxjs';
import { type Evenement } from './en-mouvement';
import { type RachatSigne } from './enregistre';
import { type DepartRachat, getPreuve, type ReponsesRachat } from './reponses';

const MOIS_ATTENTE = 6;

/** A retirement contract that holds money, with the cases in which it is released. */
export interface ContratBloque {
  contrat: ContratPer;
  /** Absent where they could not be loaded. */
  cas?: BaseJuridique[];
}

/** The last day on which an event still frees money, told by the first day that one can have today. */
export const getFinEvenement = (date: string, minimum: string) =>
  addMonthsToDate(date, getMonthsBetweenDates(minimum, getAujourdhui()));

/** The events that free money, and the papers that prove them. Made by the provider, which has the answers. */
export class Deblocages {
  private readonly store = inject(Store);
  private readonly juridique = inject(JuridiqueService);
  private readonly rachats = inject(RachatService);
  private readonly individu = this.store.selectSignal(IndividuState.individu);
  private readonly notaire = this.store.selectSignal(OrganisationState.getParamOrga('ACTIVATION-PAIEMENT-NOTAIRE'));
  private readonly attestation = this.store.selectSignal(
    OrganisationState.getParamOrga('ACTIVATION-ATTESTATION-SIMPLIFIEE'),
  );

  readonly epargne = this.store.selectSignal(JuridiqueState.deblocageMotifES);
  readonly contrats = signal<ContratBloque[]>([]);
  /** Some cases could not be loaded: they are not known, which is not the same as none. */
  readonly isInconnus = signal(false);

  constructor(
    private readonly reponses: Signal<ReponsesRachat>,
    private readonly signe: Signal<Pick<RachatSigne, 'evenement'> | undefined>,
  ) {}

  /** A page does without, but not who has chosen one. */
  load(): Observable<unknown> {
    const { depart } = this.reponses();
    const epargne$ = this.store.dispatch(new ReferentielDeblocagesRequest()).pipe(map(() => true));
    const contrats$ = this.loadContrats().pipe(map(() => this.contrats().every(({ cas }) => cas)));
    this.isInconnus.set(false);
    return forkJoin([
      depart?.parcours === 'TOTAL' ? epargne$ : optionnel(epargne$),
      depart?.parcours === 'CONTRAT' ? contrats$ : optionnel(contrats$),
    ]).pipe(
      tap((connus) => {
        this.isInconnus.set(!connus.every(Boolean));
        if (depart?.parcours === 'CONTRAT' && !this.getCas(depart)) throw new Error('The events could not be loaded');
      }),
    );
  }

  private loadContrats(): Observable<unknown> {
    if (!this.individu()?.estIndividuPER) return of(undefined);
    return this.store.dispatch(new IndividuContratsPerRequest()).pipe(
      map(() => filterContratsPer(true, this.store.selectSnapshot(IndividuState.contratsPer) ?? { contrats: [] })),
      map((contrats) => contrats.filter(({ enRente }) => !enRente)),
      switchMap((contrats) =>
        contrats.length ? forkJoin(contrats.map((contrat) => this.loadContrat(contrat))) : of([]),
      ),
      tap((contrats) => this.contrats.set(contrats)),
    );
  }

  private loadContrat(contrat: ContratPer): Observable<ContratBloque> {
    const { flagDeployePacte, idEntreprise: idEnt, art82 } = contrat;
    if (art82 || flagDeployePacte === undefined) return of({ contrat, cas: [] });
    const bases$ = this.juridique.getReferentiels({
      contratFlagDeployePacte: flagDeployePacte,
      idEnt,
      typeMotif: 'motif NC',
    });
    return optionnel(bases$).pipe(
      map((bases) => ({
        contrat,
        cas: bases?.filter(
          ({ typeMotif, motifArt83, motifArt83PER }) =>
            typeMotif !== 'Liquidation assurance' && (flagDeployePacte ? motifArt83PER : motifArt83),
        ),
      })),
    );
  }

  private getCas({ idContrat }: Extract<DepartRachat, { parcours: 'CONTRAT' }>) {
    return this.contrats().find(({ contrat }) => contrat.idContrat === idContrat)?.cas;
  }

  /** The chosen event. */
  readonly base = computed(() => this.getBase(this.reponses().depart));
  private getBase(depart?: DepartRachat): BaseJuridique | undefined {
    if (!depart || depart.parcours === 'DISPO') return undefined;
    const cas = depart.parcours === 'TOTAL' ? this.epargne() : this.getCas(depart);
    const base = cas?.find(({ idSousMotif }) => idSousMotif === depart.idSousMotif) ?? this.signe()?.evenement;
    return base && { ...base, listePacks: getPacksEnLigne(base.listePacks) };
  }
  /** The day on which it happened, as the saver gave it. */
  readonly jour = computed(() => {
    const { depart } = this.reponses();
    return depart && depart.parcours !== 'DISPO' ? depart.date : undefined;
  });
  /** The account keeper has a certificate for the event. Absent where that could not be asked for. */
  private readonly hasModele = signal<boolean | undefined>(undefined);
  loadModele({ depart } = this.reponses()): Observable<unknown> {
    if (depart?.parcours !== 'TOTAL') return of(undefined);
    const { idSousMotif } = depart;
    const { idEntreprise: idEnt = '' } = this.individu() ?? {};
    return optionnel(this.rachats.hasAttestationSimplifiee({ idSousMotif, idEnt })).pipe(
      tap((hasModele) => this.hasModele.set(hasModele)),
    );
  }
  /** A signed certificate can stand for the papers. */
  readonly packAttestation = computed(() => getPackAttestation(this.base()?.listePacks ?? []));
  readonly isAttestationOfferte = computed(() => !!this.packAttestation() && !!this.hasModele());
  readonly isModeleInconnu = computed(() => !!this.packAttestation() && this.hasModele() === undefined);
  /** The certificate comes with the other papers that it does not replace. */
  readonly isAttestationActive = computed(() => {
    const attestation = this.attestation();
    return !!attestation && isActif(attestation);
  });
  /** Which papers prove the event, or whether its notary can be paid, could not be asked for. */
  readonly isSansReglages = computed(
    () => (this.isAttestationOfferte() && !this.attestation()) || this.isNotaireInconnu(),
  );
  readonly isNotaireInconnu = computed(() => this.isPourNotaire() && !this.notaire() && !this.isNotairePossible());
  private readonly isPourNotaire = computed(
    () => this.reponses().depart?.parcours === 'TOTAL' && isEligibleNotaire(this.base()?.codeSousMotif),
  );
  /** What the certificate stands for: a case that asks for other papers with it has its own text. */
  readonly texteAttestation = computed(() => {
    const { codeSousMotif, listePacks = [] } = this.base() ?? {};
    const hasAutres =
      this.isAttestationActive() && filterPackWithAttestOrNotWithNotaire(listePacks, true, true).length > 1;
    return `rachat#ui.page.rachat.doc_requis.${hasAutres ? `attestEtPj.${codeSousMotif}` : 'attestation_intro'}`;
  });
  /** Also once it was chosen, whatever could be loaded since: the money never goes elsewhere without a word. */
  readonly isNotairePossible = computed(() => {
    const notaire = this.notaire();
    const isOffert = !!notaire && isActif(notaire);
    return this.isPourNotaire() && (isOffert || getPreuve(this.reponses()).reglement?.mode === 'NOTAIRE');
  });

  /**
   * The papers that prove the event, or the certificate that stands for them, with those that it does not replace. A notary's
   * bank details are asked for where he is paid.
   */
  getPacks(isAttestation = false): Pack[] {
    const seule = isAttestation && !this.isAttestationActive() && this.packAttestation();
    if (seule) return [seule];
    const { listePacks = [] } = this.base() ?? {};
    return filterPackWithAttestOrNotWithNotaire(listePacks, isAttestation, this.isAttestationActive());
  }

  /** The last day on which the event frees money, where it has one. */
  readonly fin = computed(() => this.getFin(this.reponses().depart));
  private getFin(depart?: DepartRachat): Date | undefined {
    const minimum = this.getBase(depart)?.dateMinimaleMotif;
    if (depart?.parcours !== 'TOTAL' || !minimum) return undefined;
    return getFinEvenement(depart.date, minimum);
  }
  /** Until when an order waits for its price: what the event leaves of its time, or half a year. */
  readonly finAttente = computed(() => this.fin() ?? addMonthsToDate(getAujourdhui(), MOIS_ATTENTE));

  /** What an event frees, and until when. */
  getEvenement(depart: DepartRachat | undefined, plans: readonly Plan[]): Evenement | undefined {
    const base = this.getBase(depart);
    if (!base || depart?.parcours !== 'TOTAL') return undefined;
    const { idEnt } = depart;
    return {
      plans: plans.filter(
        (plan) => !plan.isContrat && (!idEnt || plan.idEntreprise === idEnt) && isPlanLibere(plan, base),
      ),
      fin: this.getFin(depart),
    };
  }
}
