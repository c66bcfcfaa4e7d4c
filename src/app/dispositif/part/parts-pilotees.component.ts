import { Component, computed, inject } from '@angular/core';
import { rxResource, toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, RouterLink } from '@angular/router';
import { isGestionProfilee, type Plan } from '@app/core/dispositifs';
import { EntrepriseState } from '@app/core/entreprise';
import { getPartsDispositif } from '../detail/parts';
import { getFondsActifs } from '../fonds-actifs';
import { GraphePiloteService } from '@app/core/fonds/graphe-pilote.service';
import { getSommeEntiere } from '@app/core/utils/money';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { MontantComponent } from '../montant.component';
import { GrapheGrilleComponent } from '@app/shared/fonds/grille-pilote/graphe-grille.component';
import { getActionProfil, isFixe, isProfilModifiable } from '@app/shared/fonds/grille-pilote/grille';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { QuestionsFrequentesComponent } from '@app/shared/messages/questions-frequentes/questions-frequentes.component';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { Store } from '@ngxs/store';
import { SupportListComponent } from '../support-list/support-list.component';
import { AppProvider } from '@app/core/app/app.provider';
import { DispositifsProvider } from '../dispositif.provider';
import { ProfilRisquePipe } from '@app/shared/fonds/profil-risque.pipe';
import { EnPlacementComponent } from '../en-placement.component';
import { EnCoursProvider } from '@app/shared/operation/en-cours.provider';

/** The part of a plan that moves from risk to safety by itself. */
@Component({
  selector: 'app-parts-pilotees',
  imports: [
    ProfilRisquePipe,
    AttenteComponent,
    EnPlacementComponent,
    FormatPipe,
    GrapheGrilleComponent,
    InconnusComponent,
    MontantComponent,
    QuestionsFrequentesComponent,
    RouterLink,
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
  protected readonly ordres = inject(EnCoursProvider);
  protected readonly getActionProfil = getActionProfil;
  protected readonly isGestionProfilee = isGestionProfilee;
  private readonly entreprises = inject(Store).selectSignal(EntrepriseState.getAllEntreprises);
  private readonly params = toSignal(inject(ActivatedRoute).paramMap);

  protected readonly carte = computed(() => this.provider.carte()!);
  private readonly parts = computed(() =>
    getPartsDispositif(this.carte().listeDispositifsDto).filter(({ gestion }) => gestion === 'pilote'),
  );
  protected readonly plan = computed(() =>
    this.parts()
      .flatMap(({ plans }) => plans)
      .find(({ idDispositif }) => idDispositif === this.params()?.get('type')),
  );
  /** Those that share its risk and its date: they are shown, and change, together. */
  protected readonly plans = computed(() => {
    const plan = this.plan();
    return this.parts().find(({ plans }) => plan && plans.includes(plan))?.plans ?? [];
  });
  protected readonly titre = computed(() =>
    this.plans().length > 1 ? this.carte().libelleCarte : (this.plan()?.libelleDispositif ?? ''),
  );
  /** Pockets of the plan whose risk or date is another: a change may not have reached them. */
  protected readonly autres = computed(() =>
    this.parts()
      .flatMap(({ plans }) => plans)
      .filter((autre) => !autre.isContrat && !this.plans().includes(autre) && autre.mtBrut !== 0),
  );
  protected readonly fondsActifs = computed(() => getFondsActifs(this.plans()));
  protected readonly total = computed(() => getSommeEntiere(this.fondsActifs().map(({ mtBrut }) => mtBrut)));
  protected readonly canModify = computed(() => {
    const plan = this.plan();
    return !!plan && isProfilModifiable(plan, this.entreprises());
  });

  /** A changed profile or horizon comes with the reloaded plan. */
  protected readonly pilotage = rxResource({
    params: this.plan,
    stream: ({ params }) => this.graphePilote.getPilotage(params),
  });
  protected readonly grille = computed(() => (this.pilotage.hasValue() ? this.pilotage.value().grille : undefined));
  /** A plan knows its own risk and date, whatever becomes of the drawing; of a contract both come with it. */
  protected readonly pilote = computed(() => {
    const { profilePilotageDto: propre, isContrat, typePilotage } = this.plan() ?? {};
    const { profil, gestion, grille } = this.pilotage.hasValue() ? this.pilotage.value() : {};
    if (!this.pilotage.hasValue() && isContrat) return undefined;
    return {
      profil: profil ?? grille?.profilRisque ?? propre?.profilDeRisque,
      horizon: isGestionProfilee({ typePilotage }) ? undefined : (grille?.dateHorizon ?? propre?.dateHorizonPlacement),
      gestion,
    };
  });
  protected readonly isFixe = computed(() => !!this.grille() && isFixe(this.grille()!.series));

  constructor() {
    this.app.setTc_vars({ name: 'consultation_gestion', level2: 1 });
  }

  protected async displayGrapheModal(plan: Plan) {
    this.app.setTc_vars({ name: 'modifier_profil_pilotage', level2: 1 });
    const autres = this.plans().filter((autre) => autre !== plan && isProfilModifiable(autre, this.entreprises()));
    await this.dialogs.open(
      import('@app/shared/fonds/grille-pilote/grille-pilote.component').then((m) => m.GrillePiloteComponent),
      { data: { plans: [plan, ...autres] }, maxWidth: 560 },
    );
  }
}
