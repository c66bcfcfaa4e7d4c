import { Component, computed, inject } from '@angular/core';
import { rxResource, toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { type Plan } from '@app/core/dispositifs';
import { EntrepriseState } from '@app/core/entreprise';
import { getFondsActifs } from '../fonds-actifs';
import { type GrillePilotage } from '@app/core/fonds/graphe-pilote.model';
import { GraphePiloteService } from '@app/core/fonds/graphe-pilote.service';
import { toDateQuery } from '@app/core/utils/dates';
import { getSommeEntiere } from '@app/core/utils/money';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { MontantComponent } from '../montant.component';
import { GrapheGrilleComponent } from '@app/shared/fonds/grille-pilote/graphe-grille.component';
import { getActionProfil, isFixe, isProfilModifiable } from '@app/shared/fonds/grille-pilote/grille';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { QuestionsFrequentesComponent } from '@app/shared/messages/questions-frequentes/questions-frequentes.component';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { Store } from '@ngxs/store';
import { needed } from '@vek/calls';
import { map, type Observable } from 'rxjs';
import { SupportListComponent } from '../support-list/support-list.component';
import { AppProvider } from '@app/core/app/app.provider';
import { DispositifsProvider } from '../dispositif.provider';
import { ProfilRisquePipe } from '@app/shared/fonds/profil-risque.pipe';

/** Plans of these types get their grid from the retirement contract. */
const TYPES_PER = ['ART 83', 'PER'];

/** A retirement contract names its profile and management beside the grid. */
interface Pilotage {
  /** Absent until the saver has chosen a profile. */
  grille?: GrillePilotage;
  profil?: string;
  gestion?: string;
}

/** The part of a plan that moves from risk to safety by itself. */
@Component({
  selector: 'app-parts-pilotees',
  imports: [
    ProfilRisquePipe,
    AttenteComponent,
    FormatPipe,
    GrapheGrilleComponent,
    MontantComponent,
    QuestionsFrequentesComponent,
    SubnavComponent,
    SupportListComponent,
    TradComponent,
  ],
  templateUrl: './parts-pilotees.component.html',
  host: { class: 'colonne' },
})
export class PartsPiloteesComponent {
  private readonly graphePilote = inject(GraphePiloteService);
  private readonly app = inject(AppProvider);
  private readonly dialogs = inject(Dialogs);
  protected readonly provider = inject(DispositifsProvider);
  protected readonly getActionProfil = getActionProfil;
  private readonly entreprises = inject(Store).selectSignal(EntrepriseState.getAllEntreprises);
  private readonly params = toSignal(inject(ActivatedRoute).paramMap);

  protected readonly carte = computed(() => this.provider.carte()!);
  protected readonly plan = computed(() =>
    this.carte().listeDispositifsDto.find(({ idDispositif }) => idDispositif === this.params()?.get('type')),
  );
  /** The plans of the same profile; a retirement contract stands alone. */
  private readonly plans = computed(() => {
    const plan = this.plan();
    if (!plan || plan.isContrat) return plan ? [plan] : [];
    const profil = plan.profilePilotageDto?.codeProfilDeRisque;
    return this.carte().listeDispositifsDto.filter(
      ({ gestion, profilePilotageDto }) => gestion === 'pilote' && profilePilotageDto?.codeProfilDeRisque === profil,
    );
  });
  protected readonly fondsActifs = computed(() => getFondsActifs(this.plans()));
  protected readonly total = computed(() => getSommeEntiere(this.fondsActifs().map(({ mtBrut }) => mtBrut)));
  protected readonly canModify = computed(() => {
    const plan = this.plan();
    return !!plan && isProfilModifiable(plan, this.entreprises());
  });

  /** A changed profile or horizon comes with the reloaded plan. */
  protected readonly pilotage = rxResource({ params: this.plan, stream: ({ params }) => this.getPilotage(params) });
  protected readonly grille = computed(() => (this.pilotage.hasValue() ? this.pilotage.value().grille : undefined));
  protected readonly isFixe = computed(() => !!this.grille() && isFixe(this.grille()!.series));

  constructor() {
    this.app.setTc_vars({ name: 'consultation_gestion', level2: 1 });
  }

  private getPilotage(plan: Plan): Observable<Pilotage> {
    const { idDispositif, idContratPER: id = '', numeroAffilieRetraite: numAffilie = '', profilePilotageDto } = plan;
    if (TYPES_PER.includes(plan.typeDispositif ?? '')) {
      return this.graphePilote.getGraphPilotePer({ id, numAffilie }).pipe(
        map(({ compartiments }) =>
          needed(compartiments.find(({ codeCompartiment }) => codeCompartiment === plan.codePocheEpargneRetraite)),
        ),
        map((compartiment) => ({
          grille: needed(compartiment.arbitrageHorizon),
          profil: compartiment.libelleProfilInvestissement,
          gestion: compartiment.libelleInvestisssement,
        })),
      );
    }
    const horizon = toDateQuery(profilePilotageDto?.dateHorizonPlacement ?? '');
    return this.graphePilote
      .getGraphPilote(idDispositif, profilePilotageDto?.profilDeRisque, horizon)
      .pipe(map((grille) => ({ grille: grille ?? undefined })));
  }

  protected async displayGrapheModal(plan: Plan) {
    this.app.setTc_vars({ name: 'modifier_profil_pilotage', level2: 1 });
    await this.dialogs.open(
      import('@app/shared/fonds/grille-pilote/grille-pilote.component').then((m) => m.GrillePiloteComponent),
      { data: plan, maxWidth: 560 },
    );
  }
}
