import { Component, computed, inject, signal } from '@angular/core';
import { rxResource, toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { type Disponibilite, getDisponibilites, isBloqueFerme, isToutEnRente } from '@app/core/dispositifs';
import { DocumentsService } from '@app/core/documents/documents.service';
import { IndividuState } from '@app/core/individu';
import { isRetraitBloque } from '@app/core/operation/ordres-ouverts';
import { LexivoDirective, TradComponent } from '@app/shared/texte';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { optionnels } from '@app/core/utils/optionnel';
import { OppositionComponent } from '@app/shared/messages/opposition.component';
import { Store } from '@ngxs/store';
import { finalize, map } from 'rxjs';
import { DisponibilitesComponent } from '@app/shared/fonds/disponibilites.component';
import { demanderRetraite, peutDeclarerRetraite } from '@app/shared/fonds/retraite';
import { SortieContratsComponent } from '@app/shared/fonds/sortie-contrats.component';
import { VersRetraiteComponent } from '@app/shared/fonds/vers-retraite.component';
import { AppProvider } from '@app/core/app/app.provider';
import { DejaVenduComponent } from '@app/shared/operation/deja-vendu.component';
import { ArgentEnRouteProvider } from '@app/shared/operation/argent-en-route.provider';
import { EnCoursProvider } from '@app/shared/operation/en-cours.provider';
import { DashboardProvider } from '../dashboard.provider';

/** When the savings are available, all of them or those of the plan `dispositif` of the address. */
@Component({
  selector: 'app-echeances',
  imports: [
    AttenteComponent,
    OppositionComponent,
    DejaVenduComponent,
    DisponibilitesComponent,
    InconnusComponent,
    LexivoDirective,
    SortieContratsComponent,
    SubnavComponent,
    TradComponent,
    VersRetraiteComponent,
  ],
  templateUrl: './echeances.component.html',
  providers: [EnCoursProvider, ArgentEnRouteProvider],
})
export class EcheancesComponent {
  private readonly app = inject(AppProvider);
  private readonly documents = inject(DocumentsService);
  private readonly dashboard = inject(DashboardProvider);
  private readonly query = toSignal(inject(ActivatedRoute).queryParamMap);
  private readonly store = inject(Store);

  protected readonly navInformation = { text: { key: 'echeances#ui.page.echeances.titre_header' } };
  private readonly code = computed(() => this.query()?.get('dispositif'));
  protected readonly choisies = computed(() =>
    this.argent.cartes()?.filter(({ codeDispositifMetier }) => !this.code() || codeDispositifMetier === this.code()),
  );
  /** The plan from which the page was opened. */
  protected readonly plan = computed(() => (this.code() ? this.choisies()?.at(0) : undefined));
  /** The page is about retirement contracts alone. */
  protected readonly contrats = computed(() => {
    const cartes = this.choisies() ?? [];
    const isSeul = cartes.length > 0 && cartes.every(({ isContrat }) => isContrat);
    return isSeul ? cartes.flatMap(({ listeDispositifsDto }) => listeDispositifsDto) : undefined;
  });
  protected readonly isEnRente = computed(() => isToutEnRente(this.choisies() ?? []));
  protected readonly disponibilites = computed(() => {
    const cartes = this.choisies();
    return cartes && getDisponibilites(cartes);
  });
  protected readonly isBloque = computed(() => !!this.disponibilites()?.some(({ quand }) => quand !== 'maintenant'));
  protected readonly isFerme = computed(() => isBloqueFerme(this.disponibilites() ?? []));
  private readonly isDemande = toSignal(
    optionnels(demanderRetraite().map((une) => this.store.dispatch(une))).pipe(map(() => true)),
  );
  private readonly peutDeclarerRetraite = this.store.selectSignal(peutDeclarerRetraite);
  /** Told only to who holds money that it frees. */
  protected readonly peutDeclarer = computed(
    () =>
      this.isDemande() &&
      this.peutDeclarerRetraite() &&
      !!this.disponibilites()?.some(({ quand }) => quand === 'retraite'),
  );
  protected readonly isOppose = this.store.selectSignal(isRetraitBloque);
  protected readonly ordres = inject(EnCoursProvider);
  private readonly argent = inject(ArgentEnRouteProvider);
  protected readonly demande = (ligne: Disponibilite) => this.argent.getDemandeDe(this.choisies() ?? [], ligne);
  protected readonly enRoute = computed(() => this.argent.getVers(this.choisies() ?? []));
  protected readonly isContratEnRoute = computed(() => this.argent.isContratEnRoute(this.choisies() ?? []));
  protected readonly plans = rxResource({ stream: () => this.dashboard.loadCartes() });
  protected readonly pending = signal(false);
  protected readonly downloadFailed = signal(false);

  constructor() {
    this.app.setTc_vars({ name: 'liste_echeances', chapter1: '', level2: 1 });
  }

  protected downloadAttestationPosition() {
    this.pending.set(true);
    this.downloadFailed.set(false);
    this.documents
      .openAttestationPosition(this.store.selectSnapshot(IndividuState.individu)!.id)
      .pipe(finalize(() => this.pending.set(false)))
      .subscribe({ error: () => this.downloadFailed.set(true) });
  }
}
