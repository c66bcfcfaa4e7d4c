import { computed, inject, Injectable, signal } from '@angular/core';
import { DispositifsState, NewDispositifRequest } from '@app/core/dispositifs';
import { EntrepriseState } from '@app/core/entreprise';
import { INDIVIDU_PROVIDER, IndividuConsentementsRequest, IndividuState } from '@app/core/individu';
import { NavigationService } from '@app/core/navigation/navigation.service';
import { Store } from '@ngxs/store';
import { type Abonnement, IndividuService, SimulateurRetraiteService } from '@vek/services';
import { defer, finalize, forkJoin, map, type Observable, of, switchMap, tap } from 'rxjs';
import {
  ANALYSE,
  CONSENTEMENTS,
  getAcces,
  getAnalyse,
  getAvoirs,
  getCotisation,
  getGdpr,
  getNiveau,
  type Service,
} from './regles';

const EVENEMENTS: Record<Service, string> = {
  NIVEAU_1: 'EVT-BRI-SIMULATEUR_45S',
  NIVEAU_2: 'EVT-BRI-ANALYSE',
  SIMULATIONS: 'EVT-BRI-SIMULATIONS',
};

/** The way to the partner that works out the saver's retirement. */
@Injectable()
export class SimulateurProvider {
  private readonly store = inject(Store);
  private readonly individuProvider = inject(INDIVIDU_PROVIDER);
  private readonly individuService = inject(IndividuService);
  private readonly simulateur = inject(SimulateurRetraiteService);
  private readonly navigation = inject(NavigationService);

  readonly individu = this.store.selectSignal(IndividuState.individu);
  private readonly consentements = this.store.selectSignal(IndividuState.consentements);
  private readonly abonnements = signal<Abonnement[]>([]);
  readonly analyse = computed(() => getAnalyse(this.abonnements()));
  readonly acces = computed(() => getAcces(this.abonnements(), this.individu() ?? {}));

  /** The partner's window is being prepared. */
  readonly pending = signal(false);
  readonly failed = signal(false);

  /** What the partner is told, and what decides on the analysis: nothing can be asked for before it is known. */
  readonly charger = () =>
    forkJoin([
      this.store.dispatch([new IndividuConsentementsRequest(), new NewDispositifRequest()]),
      this.chargerAbonnements(),
    ]);

  isConsenti(service: Service): boolean {
    const nom = CONSENTEMENTS[getNiveau(service)];
    return this.consentements().some(({ nomProduit, statut }) => nomProduit === nom && !!statut);
  }

  /** Called in the click itself, which alone may open a window. What was done of it is not done again by a retry. */
  ouvrir(service: Service, suite?: () => unknown) {
    if (this.pending()) return;
    this.pending.set(true);
    this.failed.set(false);
    const adresse$ = this.consentir(service).pipe(
      switchMap(() => this.abonner(service)),
      switchMap(() => this.simulateur.createEventSimulation(EVENEMENTS[service])),
      switchMap(({ message }) => this.remettre(service, message)),
    );
    this.navigation
      .navigateExternalLater(adresse$)
      .pipe(finalize(() => this.pending.set(false)))
      .subscribe({ next: suite, error: () => this.echouer() });
  }

  private consentir(service: Service): Observable<unknown> {
    if (this.isConsenti(service)) return of(undefined);
    const nomProduit = CONSENTEMENTS[getNiveau(service)];
    return this.individuProvider.updateConsentements({ codeProduit: nomProduit, nomProduit, statut: true });
  }

  /** Only what the employer pays for begins without another word. */
  private abonner(service: Service): Observable<unknown> {
    if (service !== 'NIVEAU_2' || this.acces() !== 'offert') return of(undefined);
    return this.individuService
      .updateAbonnement({ produitAbonnement: ANALYSE, valeur: true, statut: 'ABONNE' })
      .pipe(switchMap(() => this.chargerAbonnements()));
  }

  private remettre(service: Service, eventId: string | null): Observable<string> {
    return this.individuService.getInfoCotisations().pipe(
      switchMap((cotisations) => {
        const { flagAccesNiv2, flagAccesNiv3 } = this.individu()!;
        const entreprise = this.store.selectSnapshot(EntrepriseState.getEntrepriseIndividu);
        return this.simulateur.redirectSimulateurRetraite({
          niveau: service === 'NIVEAU_1' ? 1 : 2,
          ...getAvoirs(this.store.selectSnapshot(DispositifsState.allDispositifs) ?? []),
          eventId: eventId ?? '',
          gdpr: getGdpr(this.consentements()),
          montantCotisation: getCotisation(cotisations),
          flagSimulateurBri: !!entreprise?.habilitationEntreprise.flagSimulateurBri,
          flagAccesNiv2: !!flagAccesNiv2,
          flagAccesNiv3: !!flagAccesNiv3,
          abonnements: this.abonnements(),
          serviceRequested: service,
        });
      }),
      map(({ urlRedirection }) => urlRedirection),
    );
  }

  /** An answer may be lost behind a subscription that began: the next try must know it. */
  private echouer() {
    this.failed.set(true);
    this.chargerAbonnements().subscribe({ error: () => undefined });
  }

  private chargerAbonnements() {
    return defer(() => this.individuService.getAbonnements()).pipe(tap((liste) => this.abonnements.set(liste)));
  }
}
