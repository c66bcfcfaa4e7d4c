import { Component, computed, inject, signal } from '@angular/core';
import { getRaisonRepartition, type Repartition, RIEN_REPARTI } from '@app/core/utils/repartition';
import { EffetOrdreComponent } from '@app/shared/flux/effet/effet-ordre.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { LienDeblocageComponent } from '@app/shared/fonds/deblocage/lien-deblocage.component';
import { QuestionsFrequentesComponent } from '@app/shared/messages/questions-frequentes/questions-frequentes.component';
import { TradComponent } from '@app/shared/texte';
import { BlocagePipe } from '@app/shared/texte/blocage.pipe';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { RepartitionComponent } from '@app/shared/flux/repartition/repartition.component';
import { ArbitrageProvider } from '../arbitrage.provider';

/** The third step: to which plans? */
@Component({
  selector: 'app-arbitrage-dispositifs',
  imports: [
    BlocagePipe,
    EffetOrdreComponent,
    EtapeComponent,
    FormatPipe,
    LienDeblocageComponent,
    QuestionsFrequentesComponent,
    RepartitionComponent,
    TradComponent,
  ],
  template: `<app-etape
    titre="arbitrage#ui.page.arbitrage.dispositifs.question"
    [tag]="tag"
    [raison]="raison()"
    (suivant)="next()"
  >
    <p sousTitre class="doux">
      <trad
        key="arbitrage#ui.page.arbitrage.depuis"
        [interpolation]="{ montant: montant | format: 'amount', source: provider.ligneSource()?.libelle }"
      />
    </p>
    <app-repartition [total]="montant" [lignes]="lignes" [(repartition)]="repartition">
      <ng-template #sousLigne let-cle>
        @if (blocages.get(cle); as jusque) {
          <span class="petit attention">{{ jusque | blocage }}</span>
          @let cible = getCible(cle);
          <app-lien-deblocage [plan]="cible" [libelle]="cible.libelle" [offersPage]="true" />
        }
      </ng-template>
    </app-repartition>
    <app-effet-ordre [effet]="effet()" [compact]="true" />
    <app-questions-frequentes type="ZARV_ARB_VEK_CIBLE" />
  </app-etape>`,
  styles: `
    .attention {
      color: var(--attention);
    }
  `,
})
export class ArbitrageDispositifsComponent {
  protected readonly provider = inject(ArbitrageProvider);
  protected readonly tag = { name: 'choix_dispositifs_destination', chapter1: 'modifier_mes_placements', level2: 2 };

  protected readonly montant = this.provider.reponses().source!.montant;
  private readonly cibles = this.provider.cibles();
  protected readonly getCible = (cle: string) => this.cibles.find(({ code }) => code === cle)!;
  protected readonly lignes = this.cibles.map(({ code, libelle, entreprise, min }) => ({
    cle: code,
    libelle,
    detail: entreprise,
    min: Math.max(min, this.provider.minimum()),
  }));
  /** Until when a plan locks the money, where it is not so yet. */
  protected readonly blocages = new Map(
    this.lignes.map(({ cle }) => [cle, this.provider.getBlocage({ [cle]: 1 })?.jusque]),
  );
  /** Another plan takes its money from the one that was filled in. */
  protected readonly repartition = signal(this.getDepart());
  protected readonly raison = computed(() => getRaisonRepartition(this.montant, this.repartition(), this.lignes));
  /** The lock that the chosen plans bring. */
  protected readonly effet = computed(() => ({ blocage: this.provider.getBlocage(this.repartition().lignes) }));

  constructor() {
    this.provider.flux.retenir('dispositifs', this.repartition);
    this.provider.isAutrePlan.set(true);
  }

  private getDepart(): Repartition {
    const { dispositifs: lignes, proposee } = this.provider.reponses();
    return lignes ? { unite: 'euros', lignes, proposee } : RIEN_REPARTI;
  }

  protected next() {
    if (this.raison()) return;
    const { lignes: dispositifs, proposee } = this.repartition();
    this.provider.flux.repondre({ dispositifs, proposee });
    this.provider.chemin.avancer();
  }
}
