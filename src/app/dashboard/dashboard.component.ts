import { Component, computed, DestroyRef, effect, inject, linkedSignal, signal } from '@angular/core';
import { NgTemplateOutlet } from '@angular/common';
import { rxResource, toObservable, toSignal } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { type Alerte, Categorie } from '@app/core/alerte';
import { type Disponibilite, getDisponibilites, isToutEnRente } from '@app/core/dispositifs';
import { EntrepriseState } from '@app/core/entreprise';
import { getEmpechement, IndividuService, IndividuState } from '@app/core/individu';
import { OperationsChangees } from '@app/core/operation';
import { ORDRES, ordresOuverts } from '@app/core/operation/ordres-ouverts';
import { getMontantEnRoute } from '@app/core/operation/parts-demandees';
import { isLoinDeParis } from '@app/core/utils/dates';
import { injectIsEcranLarge } from '@app/core/utils/ecran';
import { getSomme } from '@app/core/utils/money';
import { versementOuvert } from '@app/core/versement/ouverture';
import { BandeauAlertesComponent } from '@app/shared/messages/bandeau-alertes.component';
import { MessagesComponent } from '@app/shared/messages/messages.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { MessagesService } from '@app/shared/messages/messages.service';
import { DejaVenduComponent } from '@app/shared/operation/deja-vendu.component';
import { EnCoursComponent } from '@app/shared/operation/en-cours.component';
import { ArgentEnRouteProvider } from '@app/shared/operation/argent-en-route.provider';
import { EnCoursProvider } from '@app/shared/operation/en-cours.provider';
import { VisibleDirective } from '@app/shared/page/visible.directive';
import { PriceDirective } from '@app/shared/texte/price.directive';
import { LexivoDirective, TradComponent, TranslatePipe } from '@app/shared/texte';
import { LiensUtilesComponent } from '@app/shared/page/liens-utiles.component';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { HelpTabsComponent } from '@app/shared/messages/help-tabs.component';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { LexivoProvider } from '@vek/texts';
import { catchError, filter, map, merge, type Observable, of, Subject, switchMap, take, takeLast } from 'rxjs';
import { CartesComponent } from './cartes/cartes.component';
import { ContributionsComponent } from './contributions/contributions.component';
import { DisponibilitesComponent } from '@app/shared/fonds/disponibilites.component';
import { PhraseRenteComponent } from '@app/shared/fonds/phrase-rente.component';
import { CarteVisionAgregeeComponent } from './vision-agregee/carte-vision-agregee.component';
import { WesaveComponent } from './wesave/wesave.component';
import { AppProvider } from '@app/core/app/app.provider';
import { type DashboardMontants } from './montants';
import { DashboardProvider } from './dashboard.provider';

const PLACES = {
  bandeau: Categorie.Main,
  haut: Categorie.Slider,
  milieu: Categorie.Slider_middle,
  bas: Categorie.Slider_bottom,
  popin: Categorie.DASHBOARD_POPIN,
};

/** So long, in milliseconds, do plans wait for what stands above them. */
const PATIENCE = 200;

/** Cards that fill the first screen. */
const ECRAN = 4;

/** The parts above the plans that have come. */
interface Venus {
  messages: boolean;
  enCours: boolean;
}

/** What is opened from here comes while the page is read. The build names its scripts in `index.html`. */
function preloadFlows() {
  for (const link of document.querySelectorAll<HTMLLinkElement>('link.flux')) link.rel = 'modulepreload';
}

/** The saver's home: what is there, where, and when it is free. */
@Component({
  selector: 'app-dashboard',
  imports: [
    BandeauAlertesComponent,
    CartesComponent,
    CarteVisionAgregeeComponent,
    ContributionsComponent,
    DejaVenduComponent,
    DisponibilitesComponent,
    EnCoursComponent,
    FormatPipe,
    InconnusComponent,
    LexivoDirective,
    LiensUtilesComponent,
    MessagesComponent,
    NgTemplateOutlet,
    PhraseRenteComponent,
    PriceDirective,
    HelpTabsComponent,
    RouterLink,
    TelephoneComponent,
    TradComponent,
    TranslatePipe,
    VisibleDirective,
    WesaveComponent,
  ],
  templateUrl: './dashboard.component.html',
  styleUrl: './dashboard.component.css',
  providers: [EnCoursProvider, ArgentEnRouteProvider],
})
export class DashboardComponent {
  private readonly provider = inject(DashboardProvider);
  private readonly store = inject(Store);
  private readonly individus = inject(IndividuService);
  private readonly messages = inject(MessagesService);
  private readonly lexivo = inject(LexivoProvider);
  private readonly destroyRef = inject(DestroyRef);
  protected readonly app = inject(AppProvider);
  protected readonly isLarge = injectIsEcranLarge();

  protected readonly individu = this.store.selectSignal(IndividuState.individu);
  /** The plans are there, and all that says what can be done with them. */
  private readonly isCharge = signal(false);
  protected readonly cartes = computed(() => (this.isCharge() ? this.argent.cartes() : undefined));
  /** A plan that an insurer keeps counts, but has no card. */
  protected readonly cartesVisibles = computed(() =>
    this.cartes()
      ?.filter(({ isAssurantiel }) => !isAssurantiel)
      .slice(0, this.isDessine() ? undefined : ECRAN),
  );
  protected readonly assurees = computed(() => this.cartes()?.filter(({ isAssurantiel }) => isAssurantiel) ?? []);
  /** Parts below the first screen are asked for and drawn once that one stands. */
  protected readonly isDessine = signal(false);
  private readonly suite$ = toObservable(this.isDessine).pipe(filter(Boolean), take(1));
  protected readonly compteLie = rxResource({
    params: () => (this.individu()?.estVisionAgregeeActiveeEnt && this.individu()?.loginVisionAgregee) || undefined,
    stream: () => this.individus.getLinkedAccountAmount(),
  });
  /** The amount of the linked account; absent while it is not known, or not linked. */
  protected readonly montantLie = computed(() => (this.compteLie.hasValue() ? this.compteLie.value() : undefined));
  /** It is linked, and its amount can't be had. */
  protected readonly isSansCompteLie = computed(
    () => ['resolved', 'error'].includes(this.compteLie.status()) && this.montantLie() === undefined,
  );
  protected readonly totalEpargne = computed(() =>
    getSomme([
      ...(this.cartes() ?? []).map(({ mtBrut }) => mtBrut),
      getMontantEnRoute(this.enRoute()),
      this.montantLie(),
    ]),
  );
  protected readonly isEnRente = computed(() => isToutEnRente(this.cartes() ?? []));
  protected readonly isIncomplet = computed(() => this.cartes()?.some(({ mtBrut }) => mtBrut === undefined));
  protected readonly disponibilites = computed(() => getDisponibilites(this.cartes() ?? []));
  protected readonly entreprise = this.store.selectSignal(EntrepriseState.getEntrepriseIndividu);
  protected readonly versementOuvert = this.store.selectSignal(versementOuvert);
  protected readonly operations = this.store.selectSignal(ordresOuverts);
  /** Why the others are not there, once their reason is known. */
  protected readonly motifs = computed(() => {
    const individu = this.individu();
    const motifs = ORDRES.map((ordre) => individu && getEmpechement(ordre, individu, this.entreprise()));
    return [...new Set(motifs)].filter((motif) => motif && motif !== 'employeur_inconnu');
  });
  protected readonly failed = signal(false);

  protected readonly logo = toSignal(
    this.suite$.pipe(
      switchMap(() => this.provider.getLogoEntreprise()),
      catchError(() => of(undefined)),
    ),
  );
  /** An order that is taken back gives the employer's top-up back. What is told meanwhile stays until all has come. */
  private readonly nouveauxMontants$ = inject(Actions).pipe(
    ofActionDispatched(OperationsChangees),
    map(() => this.provider.getDashboardMontants().pipe(takeLast(1))),
  );
  private readonly essais$ = new Subject<Observable<DashboardMontants>>();
  protected reessayerMontants() {
    this.essais$.next(this.provider.getDashboardMontants());
  }
  /** Null where none of it can be had. */
  protected readonly montants = toSignal(
    this.suite$.pipe(
      switchMap(() => merge(of(this.provider.getDashboardMontants()), this.nouveauxMontants$, this.essais$)),
      switchMap((montants$) => montants$.pipe(catchError(() => of(null)))),
    ),
  );
  protected readonly montantsInconnus = computed(() => {
    const montants = this.montants();
    const isRestantInconnu = this.operations().includes('versement') && montants?.isRestantInconnu;
    return [
      ...(montants === null || montants?.isIncomplet ? ['dashboard#dashboard.contributions_inconnues'] : []),
      ...(isRestantInconnu ? ['dashboard#dashboard.restant_inconnu'] : []),
    ];
  });
  private readonly ordres = inject(EnCoursProvider);
  private readonly argent = inject(ArgentEnRouteProvider);
  protected readonly enCours = this.ordres.enCours;
  protected readonly demande = computed(() => this.argent.getDemande(this.cartes() ?? []));
  protected readonly demandeDe = (ligne: Disponibilite) => this.argent.getDemandeDe(this.cartes() ?? [], ligne);
  /** The first one; never a withdrawal where nothing is available. */
  protected readonly forte = computed(() => {
    const [premiere] = this.operations();
    const disponible = this.disponibilites().find(({ quand }) => quand === 'maintenant')?.total ?? 0;
    return premiere === 'rachat' && disponible <= this.demande() ? undefined : premiere;
  });
  protected readonly enRoute = this.argent.enRoute;
  protected readonly isContratEnRoute = computed(() => this.argent.isContratEnRoute(this.cartes() ?? []));
  /** Absent until they have come; null when they can't be had. */
  protected readonly alertes = signal<Record<keyof typeof PLACES, Alerte[]> | null | undefined>(undefined);
  protected readonly bandeau = computed(() =>
    this.alertes() === undefined ? [] : [...(this.alertes()?.bandeau ?? []), ...this.getAlerteFuseau()],
  );

  protected readonly isBoutonVisible = signal(false);
  protected readonly isFinVisible = signal(false);

  /** The plans have waited long enough for what stands above them. */
  private readonly isTard = signal(false);
  /** Known once the plans are drawn: what had come stands above them, the rest below the due dates, and nothing moves. */
  protected readonly enTete = linkedSignal<Venus & { isPret: boolean }, Venus | undefined>({
    source: () => {
      const venus = { messages: this.alertes() !== undefined, enCours: this.enCours() !== undefined };
      const isConnu = !!this.cartes() || this.failed();
      return { ...venus, isPret: isConnu && (this.isTard() || (venus.messages && venus.enCours)) };
    },
    computation: ({ isPret, ...venus }, avant) => avant?.value ?? (isPret ? venus : undefined),
  });

  constructor() {
    this.app.setTc_vars({ name: 'tableau_de_bord', chapter1: '', level2: 1 });
    this.loadCartes();
    // At the end of a short page the buttons may still be in sight, and nothing scrolls them away.
    effect(() => this.app.isActionVisible.set(this.isBoutonVisible() && !this.isFinVisible()));
    this.loadMessages();
    effect((onCleanup) => {
      if (!this.cartes() && !this.failed()) return;
      const attente = setTimeout(() => this.isTard.set(true), PATIENCE);
      onCleanup(() => clearTimeout(attente));
    });
    effect(() => {
      if (this.enTete()) setTimeout(() => this.isDessine.set(true));
    });
    this.suite$.subscribe(preloadFlows);
    this.destroyRef.onDestroy(() => this.app.isActionVisible.set(false));
  }

  private async loadMessages() {
    const alertes = await this.messages.load(PLACES).catch(() => null);
    this.alertes.set(alertes);
    if (alertes?.popin.length && !this.destroyRef.destroyed) this.messages.showPopin(alertes.popin[0]);
  }

  /** Dates are shown as they stand in Paris, which surprises somebody far away. */
  private getAlerteFuseau(): Alerte[] {
    if (!this.lexivo.langue() || !isLoinDeParis()) return [];
    const timezone = Intl.DateTimeFormat().resolvedOptions().timeZone;
    const texte = (nom: string) => this.lexivo.translateKey(`dashboard#dashboard.bad_timezone.${nom}`, { timezone });
    return [{ code: '', codeMaquetteAlerte: 'none', type: 'WARNING', title: texte('title'), body: texte('body') }];
  }

  protected loadCartes() {
    const isNouvelEssai = this.failed();
    this.failed.set(false);
    this.provider.loadCartes().subscribe({
      complete: () => {
        this.isCharge.set(true);
        // What the employer can still add was worked out without them.
        if (isNouvelEssai) this.reessayerMontants();
      },
      error: () => this.failed.set(true),
    });
  }
}
