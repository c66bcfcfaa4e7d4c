import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, DestroyRef, effect, inject, linkedSignal, untracked } from '@angular/core';
import { takeUntilDestroyed, toObservable, toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, type ParamMap, Router, RouterLink } from '@angular/router';
import { Categorie } from '@app/core/alerte';
import { getDisponibilites } from '@app/core/dispositifs';
import {
  type Evenement,
  getGenre,
  getSuiviPer,
  type Operation,
  type OperationPerResume,
  OperationsChangees,
} from '@app/core/operation';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { MessagesService } from '@app/shared/messages/messages.service';
import { DetailsOperation } from '@app/shared/operation/detail/details-operation.service';
import { EnCoursComponent } from '@app/shared/operation/en-cours.component';
import { ArgentEnRouteProvider } from '@app/shared/operation/argent-en-route.provider';
import { EnCoursProvider } from '@app/shared/operation/en-cours.provider';
import { LigneSuiviComponent } from '@app/shared/operation/ligne-suivi.component';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { LexivoDirective, TradComponent } from '@app/shared/texte';
import { Actions, ofActionDispatched } from '@ngxs/store';
import { catchError, filter, first, map, of, race, timer } from 'rxjs';
import { getIdBulletin, getIdSuivi } from './evenements';
import { type Filtre } from './filtre';
import { JournalFiltreComponent } from './journal-filtre.component';
import { JournalProvider } from './journal.provider';
import { LigneEvenementComponent } from './ligne-evenement.component';
import { ListeJoursComponent } from './liste-jours.component';
import { ProgrammationsService } from './programmations.service';
import { SuiviPipe } from './suivi.pipe';
import { AppProvider } from '@app/core/app/app.provider';
import { completerEntree } from '@app/core/app/entree';

/** The pages that tell each stage of an order. */
const PAGES = [
  { ordre: 'retrait', page: 'remboursement' },
  { ordre: 'arbitrage', page: 'modification-de-placement' },
] as const;
const OFFRE = 'CAMPAGNEROLFIN-CHOIX-AFAIRE';

/** How long, in milliseconds, the list waits for what stands above it. */
const PATIENCE = 3_000;

/** Everything that happened to the saver's money, newest first. */
@Component({
  selector: 'app-journal',
  imports: [
    EnCoursComponent,
    JournalFiltreComponent,
    InconnusComponent,
    LexivoDirective,
    LigneEvenementComponent,
    LigneSuiviComponent,
    ListeJoursComponent,
    NgTemplateOutlet,
    RouterLink,
    SubnavComponent,
    SuiviPipe,
    TradComponent,
  ],
  providers: [EnCoursProvider, ArgentEnRouteProvider, JournalProvider],
  templateUrl: './journal.component.html',
  styles: `
    .page {
      gap: var(--e4);
    }
    .liens {
      display: flex;
      flex-wrap: wrap;
      gap: 0 var(--e5);
      /* They are as high as a finger. */
      margin: calc(-1 * var(--e2)) 0;
    }
  `,
})
export class JournalComponent {
  protected readonly titre = { text: { key: 'journal#ui.page.journal.titre' } };
  private readonly dialogs = inject(Dialogs);
  private readonly params = toSignal(inject(ActivatedRoute).queryParamMap, { requireSync: true });
  protected readonly provider = inject(JournalProvider);
  protected readonly programmations = inject(ProgrammationsService);

  /** As it was left, for who comes back: the browser's history keeps it with the page. */
  private readonly quitte = inject(Router).currentNavigation()?.extras.state?.['filtre'] as Filtre | undefined;
  /** A link may lead from one kind to another. */
  protected readonly filtre = linkedSignal<ParamMap, Filtre>({
    source: this.params,
    computation: (params, avant) => (!avant && this.quitte) || this.getFiltre(params),
  });
  protected readonly affiche = computed(() => {
    const { categorie, famille } = this.filtre();
    return categorie === 'OPERATION' ? famille : 'evenements';
  });

  private readonly alertes = toSignal(
    inject(MessagesService)
      .getAlertes(Categorie.Journal, Categorie.Slider)
      .pipe(catchError(() => of([]))),
    { initialValue: [] },
  );
  /** A partner's offer stands on the event that told of it. */
  protected readonly offres = computed(() =>
    Object.fromEntries(
      this.alertes().flatMap((alerte) =>
        alerte.code === OFFRE && alerte.idEvenement ? [[alerte.idEvenement, alerte]] : [],
      ),
    ),
  );

  private readonly changement$ = inject(Actions).pipe(ofActionDispatched(OperationsChangees));
  private readonly ordres = inject(EnCoursProvider);
  private readonly argent = inject(ArgentEnRouteProvider);
  protected readonly enCours = this.ordres.enCours;
  /** A certificate says how much the saver holds, if anything. */
  protected readonly isSansEpargne = computed(() => {
    const cartes = this.argent.cartes();
    return !!cartes && !getDisponibilites(cartes).length;
  });
  /**
   * Orders on their way stand above the list, which waits for them; if they come very late they stand below, and move
   * nothing.
   */
  protected readonly place = toSignal(
    race(
      toObservable(this.enCours).pipe(
        filter((enCours) => !!enCours),
        map(() => 'haut'),
      ),
      timer(PATIENCE).pipe(map(() => 'bas')),
    ).pipe(first()),
  );
  /** An order that stands above is not told again, until it is over, unless something can be done about it here. */
  protected readonly isDit = computed(() => {
    const ids = new Set(this.place() === 'haut' ? this.enCours()?.suivis.map(({ id }) => id) : []);
    return {
      evenement: (evenement: Evenement) => !evenement.codeAlerteActive && ids.has(getIdSuivi(evenement) ?? ''),
      operation: ({ idOpeInd }: Operation) => ids.has(idOpeInd),
      per: (per: OperationPerResume) => ids.has(getSuiviPer(per).id),
    };
  });
  protected readonly pages = computed(() => {
    const suivis = this.enCours()?.suivis ?? [];
    const ordres = suivis.map(({ detail }) => detail && 'operation' in detail && getGenre(detail.operation).ordre);
    return PAGES.filter(({ ordre }) => ordres.includes(ordre)).map(({ page }) => page);
  });

  constructor() {
    inject(AppProvider).setTc_vars({ name: 'liste', chapter1: 'journal', level2: 5 });
    effect(() => {
      const filtre = this.filtre();
      completerEntree({ filtre });
      untracked(() => this.provider.ouvrir(filtre));
    });
    this.changement$.pipe(takeUntilDestroyed()).subscribe(() => this.provider.ouvrir(this.filtre()));
    inject(DestroyRef).onDestroy(() => this.provider.fermer());
    const details = inject(DetailsOperation);
    effect(() => {
      const operation = this.params().get('opeIndId');
      if (operation) untracked(() => details.open({ operation }));
    });
  }

  /** An address may ask for operations, or one kind of them, in a family that the saver has. */
  private getFiltre(params: ParamMap): Filtre {
    const { estIndividuPER, estIndividuVEK } = this.provider.individu ?? {};
    const typeOp = params.get('filter') ?? '';
    const famille = params.get('filtreOp');
    const isPer = estIndividuPER && (!estIndividuVEK || famille === 'per');
    return {
      categorie: typeOp || famille ? 'OPERATION' : 'ACTIVREC',
      famille: isPer ? 'per' : 'vek',
      typeOp,
      typeDoc: '',
      annee: '',
    };
  }

  protected bulletinOf(evenement: Evenement) {
    return this.provider.bulletins()[getIdBulletin(evenement) ?? ''];
  }

  protected async modifier(currentDetail: Operation) {
    this.dialogs.open(
      import('@app/shared/operation/bo-modifier.component').then((m) => m.BoModifierComponent),
      { data: { currentDetail } },
    );
  }
}
