import { computed, inject, Injectable, signal } from '@angular/core';
import { type HttpErrorResponse } from '@angular/common/http';
import { type Params, Router } from '@angular/router';
import { getJourPrevu, getLimite, getPageBulletin, isLimitePassee } from '@app/core/operation/bulletin.model';
import { type DispositifOffert } from './destinations';
import { DispositifsState } from '@app/core/dispositifs';
import { EntrepriseService, EntrepriseState, type Parametres } from '@app/core/entreprise';
import { type Texte } from '@app/core/flux';
import { IndividuState } from '@app/core/individu';
import { getCleLibelle, getNomsPropres, type Operation, OperationService } from '@app/core/operation';
import { type OptionsPaiement, RachatService } from '@app/core/rachat';
import { getAujourdhui, getJour } from '@app/core/utils/dates';
import { optionnel } from '@app/core/utils/optionnel';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { TranslatePipe } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { LexivoState, LexivoProvider } from '@vek/texts';
import { catchError, forkJoin, map, NEVER, type Observable, of, switchMap, tap, throwError } from 'rxjs';

/** A letter of the employer, open or not: what it says, until when, and what its employer offers. */
@Injectable()
export abstract class LettreProvider {
  protected readonly store = inject(Store);
  protected readonly router = inject(Router);
  protected readonly translate = inject(TranslatePipe);
  protected readonly format = inject(FormatPipe);
  protected readonly lexivo = inject(LexivoProvider);
  protected readonly operationService = inject(OperationService);
  private readonly entrepriseService = inject(EntrepriseService);
  private readonly rachatService = inject(RachatService);

  /** The first segment of the addresses, and the namespace of the texts. */
  abstract readonly page: 'prime' | 'amed' | 'transfert-cet';
  protected abstract readonly type: 'AMED' | 'CET' | undefined;

  readonly id = signal('');
  readonly operation = signal<Operation | undefined>(undefined);
  /** The letter that was asked for last; another may be opened meanwhile. */
  protected readonly idChargee = signal('');
  /** The name of the letter on the home. */
  readonly nom = computed(() => {
    const operation = this.operation();
    return operation ? getCleLibelle(operation, 'DUNAREL') : '';
  });
  readonly limite = computed(() => {
    const operation = this.operation();
    return operation && getLimite(operation);
  });
  /** The letter waits for an answer. */
  readonly isOuvert = computed(() => {
    const operation = this.operation();
    return operation?.statut === 'EN_COURS' && !isLimitePassee(operation);
  });
  protected readonly isRepondu = computed(() => {
    const { statut = 'EN_COURS' } = this.operation() ?? {};
    return !['EN_COURS', 'ANNULE'].includes(statut);
  });
  readonly nomEntreprise = computed(() => this.operation()?.operationCollective?.nomEntreprise ?? '');

  readonly individu = this.store.selectSignal(IndividuState.individu);
  readonly tenus = computed(() => this.plans() ?? []);
  private readonly plans = this.store.selectSignal(DispositifsState.allDispositifs);
  private readonly entreprises = this.store.selectSignal(EntrepriseState.getAllEntreprises);
  readonly entreprise = computed(() =>
    this.entreprises().find(({ idEntreprise }) => idEntreprise === this.operation()?.idEnt),
  );
  protected readonly dispositifs = signal<readonly DispositifOffert[]>([]);
  readonly options = signal<OptionsPaiement | undefined>(undefined);

  /** The letter as it stands now, with what its employer offers. Another kind of letter has its own page. */
  loadLettre(): Observable<unknown> {
    return this.operationService.getBulletinOptions(this.type).pipe(
      switchMap((formulaires) => {
        const ouvert = formulaires.find(({ idOpeInd }) => idOpeInd === this.id());
        return ouvert ? of(ouvert) : this.getClos();
      }),
      switchMap((operation) => {
        const page = operation && getPageBulletin(operation);
        if (!page || page[1] === this.page) return of(page && operation);
        void this.router.navigate(page, { replaceUrl: true });
        return NEVER;
      }),
      switchMap((operation) => (operation ? this.loadOffre(operation) : of(undefined)).pipe(map(() => operation))),
      tap((operation) => {
        this.operation.set(operation);
        this.idChargee.set(this.id());
      }),
    );
  }
  /** After its deadline it is an operation like any other. */
  private getClos(): Observable<Operation | undefined> {
    return this.operationService
      .getOperation(this.id())
      .pipe(
        catchError((failure: HttpErrorResponse) =>
          [403, 404].includes(failure.status) ? of(undefined) : throwError(() => failure),
        ),
      );
  }

  readonly textes = () => ['bulletin', 'prime', 'journal', 'quor-core:operations', this.page];
  /** Loads the texts that tell of plans. Answers whether they came. */
  protected loadTextes(...ns: string[]): Promise<boolean> {
    return new Promise((resolve) => this.lexivo.loadNamespaces(ns, (error) => resolve(!error)));
  }

  /** Loads the data of the employer that wrote. */
  protected loadOffre(operation: Operation): Observable<unknown> {
    const noms = getNomsPropres(operation, 'DUNAREL');
    const codeLangueIso2 = this.store.selectSnapshot(LexivoState.languageCode).toUpperCase();
    return forkJoin([
      noms ? this.loadTextes(noms) : of(true),
      this.entrepriseService
        .getDispositifs(operation.idEnt, { codeLangueIso2, ...this.getParametresPlans(operation) })
        .pipe(tap(({ dispositifs }) => this.dispositifs.set(dispositifs))),
      // Without an answer the employer is taken not to pay: the saver then says where the money shall arrive.
      optionnel(this.rachatService.getOptionsPaiement(operation.idEnt)).pipe(
        tap((options) => this.options.set(options)),
      ),
    ]);
  }
  /** Which of the employer's plans the letter is about. */
  protected abstract getParametresPlans(operation: Operation): Parametres;

  /** Words of this employer alone: given back when the saver leaves its letter. */
  protected rendreMots?: () => void;
  fermer() {
    this.rendreMots?.();
    this.rendreMots = undefined;
  }

  adresse(page = '', queryParams: Params = {}): string {
    const segments = ['/', this.page, this.id(), ...page.split('/').filter(Boolean)];
    return this.router.serializeUrl(this.router.createUrlTree(segments, { queryParams }));
  }
  /** The home, once the letter was read. */
  readonly accueil = computed(() => this.adresse('', { letterIsRead: true }));

  /** Follows a change of language. */
  protected dire({ key, interpolation }: Texte): string {
    this.lexivo.langue();
    return this.translate.transform(key, interpolation);
  }

  /** When the answer is carried out; a day that has passed tells nothing. */
  readonly comptabilisation = computed(() => {
    const operation = this.operation();
    const jour = operation && getJourPrevu(operation);
    return jour && getJour(jour) > getJour(getAujourdhui()) ? jour : undefined;
  });

  protected readonly jourLimite = computed(() => {
    const limite = this.limite();
    return limite && getJour(limite);
  });
}
