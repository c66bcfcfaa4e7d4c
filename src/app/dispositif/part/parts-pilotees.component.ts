import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { type Dispositif } from '@app/core/dispositifs';
import { getFondsActifs } from '../fonds-actifs';
import { ClearGraphePilote, GraphePilotePERRequest, GraphePiloteRequest } from '../graphe-pilote.actions';
import { GraphePiloteState } from '../graphe-pilote.state';
import { getSomme } from '@app/core/utils/money';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { PriceDirective } from '@app/shared/texte/price.directive';
import { GrapheGrilleComponent } from '@app/shared/fonds/grille-pilote/graphe-grille.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { QuestionsFrequentesComponent } from '@app/shared/messages/questions-frequentes/questions-frequentes.component';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { Store } from '@ngxs/store';
import { SupportListComponent } from '../support-list/support-list.component';
import { AppProvider } from '@app/core/app/app.provider';
import { DispositifsProvider } from '../dispositif.provider';

/** Plans of these types get their grid from the retirement contract. */
const TYPES_PER = ['ART 83', 'PER'];

/** The part of a plan that moves from risk to safety by itself. */
@Component({
  selector: 'app-parts-pilotees',
  imports: [
    FormatPipe,
    GrapheGrilleComponent,
    PriceDirective,
    QuestionsFrequentesComponent,
    SubnavComponent,
    SupportListComponent,
    TradComponent,
  ],
  templateUrl: './parts-pilotees.component.html',
  host: { class: 'colonne' },
})
export class PartsPiloteesComponent {
  private readonly store = inject(Store);
  private readonly app = inject(AppProvider);
  private readonly dialogs = inject(Dialogs);
  protected readonly provider = inject(DispositifsProvider);
  private readonly params = toSignal(inject(ActivatedRoute).paramMap);

  protected readonly carte = computed(() => this.provider.carte()!);
  protected readonly plan = computed(() =>
    this.carte().listeDispositifsDto.find(({ idDispositif }) => idDispositif === this.params()?.get('type')),
  );
  /** The plans of the same profile; a retirement contract stands alone. */
  private readonly plans = computed(() => {
    const plan = this.plan();
    if (!plan || plan.dispositifArt83) return plan ? [plan] : [];
    const profil = plan.profilePilotageDto?.codeProfilDeRisque;
    return this.carte().listeDispositifsDto.filter(
      ({ modeGestionDispositif, profilePilotageDto }) =>
        modeGestionDispositif === 'PILOTE' && profilePilotageDto?.codeProfilDeRisque === profil,
    );
  });
  protected readonly fondsActifs = computed(() => getFondsActifs(this.plans()));
  protected readonly total = computed(() => getSomme(this.fondsActifs().map(({ mtBrut }) => mtBrut)));
  protected readonly displayPmv = computed(
    () => !!this.provider.habilitations().flagInternetPval && !this.plan()?.dispositifArt83,
  );
  protected readonly canModify = computed(
    () => !!this.provider.habilitations().flagInternetPilotage && !this.plan()?.dispositifArt83 && !!this.grille(),
  );

  private readonly graphePilote = this.store.selectSignal(GraphePiloteState.graphePilote);
  private readonly graphePilotePer = this.store.selectSignal(GraphePiloteState.graphePilotePER);
  private readonly compartiment = computed(() =>
    this.graphePilotePer()?.compartiments.find(
      ({ codeCompartiment }) => codeCompartiment === this.plan()?.codePocheEpargneRetraite,
    ),
  );
  protected readonly typeGestion = computed(() => this.compartiment()?.libelleInvestisssement);
  protected readonly grille = computed(() =>
    isPer(this.plan()) ? this.compartiment()?.arbitrageHorizon : this.graphePilote(),
  );
  protected readonly profil = computed(
    () => this.compartiment()?.libelleProfilInvestissement ?? this.grille()?.profilRisque,
  );
  protected readonly state = signal<'loading' | 'ready' | 'failed'>('loading');

  constructor() {
    this.app.setTc_vars({ name: 'consultation_gestion', level2: 1 });
    // A changed profile or horizon comes with the reloaded plan.
    effect(() => {
      const plan = this.plan();
      if (plan) untracked(() => this.load(plan));
    });
  }

  protected load(plan: Dispositif) {
    const { idDispositif, idContratPER: id = '', numeroAffilieRetraite: numAffilie = '', profilePilotageDto } = plan;
    const horizon = profilePilotageDto?.dateHorizonPlacement?.slice(0, 10).split('-').reverse().join('/');
    this.state.set('loading');
    this.store.dispatch(new ClearGraphePilote());
    this.store
      .dispatch(
        isPer(plan)
          ? new GraphePilotePERRequest({ id, numAffilie })
          : new GraphePiloteRequest(idDispositif, profilePilotageDto?.profilDeRisque, horizon),
      )
      .subscribe({ next: () => this.state.set('ready'), error: () => this.state.set('failed') });
  }

  protected async displayGrapheModal(plan: Dispositif) {
    this.app.setTc_vars({ name: 'modifier_profil_pilotage', level2: 1 });
    const { GrillePiloteComponent } = await import('@app/shared/fonds/grille-pilote/grille-pilote.component');
    await this.dialogs.open(GrillePiloteComponent, { data: plan, maxWidth: 560 });
  }
}

const isPer = (plan?: Dispositif) => TYPES_PER.includes(plan?.typeDispositif ?? '');
