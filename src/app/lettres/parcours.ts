import { computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { AppProvider } from '@app/core/app/app.provider';
import { getPageAvant } from '@app/core/app/pages-avant';
import { type Chercher, CONDUIT } from '@app/core/envoi';
import { Chemin, type Question, type Trace } from '@app/core/flux';
import { IndividuRequest } from '@app/core/individu';
import { attendReponse, type Operation, OperationService } from '@app/core/operation';
import { hasLettre, isPageBulletin, isSansReponse } from '@app/core/operation/lettres';
import { getSomme } from '@app/core/utils/money';
import { Store } from '@ngxs/store';
import { forkJoin, map, NEVER, type Observable, switchMap, tap } from 'rxjs';
import { type Destination } from './destinations';
import { type Lettre } from './lettre';
import { type ReponseLettre } from './reponse';

/** What a kind of letter asks. */
export interface QuestionsLettre {
  /** From the first after the home to the one that sends. */
  questions: () => readonly Question[];
  /** The page that asks for the plans. */
  pagePlans: string;
  /** The page that asks for the funds of a plan. */
  getPageFonds: (destination: Destination) => string;
  /** The answers before the plans are still possible. */
  isPossible: () => boolean;
  /** An answer is possible where no plan takes anything. */
  canRecevoir?: () => boolean;
  /** The text that names an answer: the same for the signed one and for its operation. */
  getCommande: (recorded: Operation) => string;
}

/** The way through the questions of a letter, as long as it can be answered. */
export class ParcoursLettre {
  private readonly app = inject(AppProvider);
  private readonly store = inject(Store);
  private readonly router = inject(Router);
  private readonly operationService = inject(OperationService);

  constructor(
    private readonly lettre: Lettre,
    private readonly reponse: ReponseLettre,
    private readonly questions: QuestionsLettre,
  ) {}

  readonly chemin = new Chemin(
    () => this.questions.questions(),
    () => this.lettre.accueil(),
    () => this.getAFaire(),
  );

  /** From the home to the employer's words; from there past the pages of all letters, since one may lead to the next. */
  readonly retour = computed(() => {
    const mot = this.lettre.adresse('lettre');
    const operation = this.lettre.operation();
    return operation && hasLettre(operation) && !this.chemin.isOuverte(mot) ? mot : getPageAvant(isPageBulletin);
  });

  load(): Observable<unknown> {
    return forkJoin([this.lettre.load(), this.reponse.load()]).pipe(
      tap(() => {
        // Nothing is to be chosen again in a letter that is closed.
        if (this.lettre.isOuverte()) this.reprendre();
        else if (!this.isPartie()) this.reponse.flux.recommencer();
      }),
    );
  }

  readonly canRecevoir = () => !!this.questions.canRecevoir?.();
  readonly canRepondre = computed(
    () =>
      this.lettre.isOuverte() && this.lettre.isChiffree() && (this.reponse.lignes().length > 0 || this.canRecevoir()),
  );

  async commencer() {
    this.reponse.repondreSeuls();
    await this.router.navigateByUrl(this.questions.questions().flat()[0]);
  }

  /** To the next page that asks something. What has one possible answer is answered on the way. */
  async avancer() {
    this.reponse.repondreSeuls();
    await this.chemin.avancer();
  }

  /** The first page that still asks something, else the last. */
  getAFaire(): string {
    const { plans, fonds = {} } = this.reponse.reponses();
    if (this.reponse.aPlacer() && !plans) return this.lettre.adresse(this.questions.pagePlans);
    const ouverte = this.reponse.actives().find((active) => !fonds[active.cle] && !this.reponse.isSeul(active));
    return ouverte ? this.questions.getPageFonds(ouverte) : this.questions.questions().flat().at(-1)!;
  }

  readonly pagesFonds = computed(() =>
    this.reponse
      .actives()
      .filter((active) => !this.reponse.isSeul(active))
      .map((active) => this.questions.getPageFonds(active)),
  );
  /** The plan whose funds are being chosen. */
  readonly ouverte = computed(() =>
    this.reponse.actives().find((active) => this.chemin.isOuverte(this.questions.getPageFonds(active))),
  );

  /** All that was answered can still be had, and is about as much as there is. Before it is loaded nobody knows. */
  isOffert(): boolean {
    if (!this.lettre.isChargee()) return true;
    const offerts = this.reponse.lignes().map(({ cle }) => cle);
    const { plans, fonds: repartis = {} } = this.reponse.reponses();
    return (
      this.lettre.isOuverte() &&
      this.lettre.isChiffree() &&
      this.questions.isPossible() &&
      (!plans || getSomme(Object.values(plans)) === this.reponse.aPlacer()) &&
      (this.lettre.isOffreInconnue() || Object.keys(plans ?? {}).every((cle) => offerts.includes(cle))) &&
      this.reponse
        .placements()
        .every(
          ({ destination, montant = 100, fonds }) =>
            !repartis[destination.cle] || getSomme(fonds.map((fond) => fond.montant)) === montant,
        )
    );
  }

  /** The answer has left. One that is in doubt has never arrived where the letter has closed without any. */
  private isPartie(): boolean {
    const { flux } = this.reponse;
    const operation = this.lettre.operation();
    return flux.isAccepte() || (flux.isEnDoute() && !(operation && isSansReponse(operation)));
  }

  /** Answered elsewhere, too late, or about something else now: the letter's home tells what holds. */
  async quitterSiChange(): Promise<boolean> {
    const { flux } = this.reponse;
    if (this.isOffert() || this.isPartie() || this.chemin.isOuverte(this.lettre.adresse())) return false;
    const opts = { isSort: true };
    if (this.lettre.isOuverte()) this.app.showSnackBar({ message: 'ui.component.cadre.change', opts });
    else if (this.lettre.isRepondue()) this.app.showSnackBar({ message: 'bulletin#bulletin.accueil.deja', opts });
    flux.recommencer();
    await this.router.navigateByUrl(this.lettre.accueil(), CONDUIT);
    return true;
  }

  /**
   * The letter as it stands now, and the account on which money would arrive. What can't be had any more is not shown: the
   * saver chooses again.
   */
  relire(): Observable<unknown> {
    return forkJoin([this.lettre.relire(), this.store.dispatch(new IndividuRequest(true))]).pipe(
      switchMap(() => this.quitterSiChange()),
      switchMap((isQuitte) => (isQuitte ? NEVER : [true])),
    );
  }

  /** Whether the answer has arrived, when nobody knows. Before it leaves the letter is open, and has none. */
  readonly chercher: Chercher = Object.assign(() => this.lireReponse(), { isEtat: true as const });
  private lireReponse(): Observable<Trace[]> {
    return this.operationService.getOperation(this.lettre.id()).pipe(
      map((operation) => {
        const { idOpeInd, idEnt } = operation;
        if (isSansReponse(operation)) return [];
        if (!attendReponse(operation)) return [{ idOpeInd, idEnt, commande: [this.questions.getCommande(operation)] }];
        this.reprendre();
        return [];
      }),
    );
  }

  /** The letter still waits. It takes one answer: a first one that comes late never counts beside another. */
  private reprendre() {
    if (this.reponse.flux.isEnDoute()) this.reponse.flux.rouvrir('perdu');
  }
}
