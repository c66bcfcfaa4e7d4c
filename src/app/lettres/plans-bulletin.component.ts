import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { getRaisonRepartition, type Repartition } from '@app/core/utils/repartition';
import { LienDeblocageComponent } from '@app/shared/fonds/deblocage/lien-deblocage.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { LexivoComponent, TradComponent } from '@app/shared/texte';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { RepartitionComponent } from '@app/shared/flux/repartition/repartition.component';
import { BulletinProvider } from './bulletin.provider';

/**
 * Over which plans? What the flow has to say stands inside: above the plans, or below as `<div apres>`, reading and
 * setting `plans.repartition()`. `<app-plans-bulletin #plans titre="…" tag="…" [proposition]="{ PEE: 400 }" />`
 */
@Component({
  selector: 'app-plans-bulletin',
  imports: [
    EtapeComponent,
    LexivoComponent,
    LienDeblocageComponent,
    RepartitionComponent,
    TelephoneComponent,
    TradComponent,
  ],
  template: `<lexivo ns="bulletin"
    ><ng-template>
      <app-etape
        [chemin]="provider.chemin"
        [titre]="titre()"
        [tag]="{ name: tag(), chapter1: provider.page, level2: 2 }"
        [raison]="raison()"
        (suivant)="next()"
      >
        <ng-content />
        @if (provider.lignesPlans().length) {
          <app-repartition
            [total]="provider.aPlacer()"
            [lignes]="provider.lignesPlans()"
            [proposees]="provider.reponses().plans ? {} : proposition()"
            [(repartition)]="repartition"
          >
            <ng-template #sousLigne let-cle>
              @if (getBloquee(cle); as plan) {
                <app-lien-deblocage
                  [typeDispositif]="plan.typeDispositif"
                  [libelle]="plan.libelle"
                  [offersPage]="true"
                />
              }
            </ng-template>
          </app-repartition>
        } @else {
          <p class="message message--attention" role="alert"><trad key="bulletin#bulletin.plans.aucun" /></p>
          <app-telephone />
        }
        <ng-content select="[apres]" /> </app-etape></ng-template
  ></lexivo>`,
  host: { style: 'display: contents' },
})
export class PlansBulletinComponent {
  protected readonly provider = inject(BulletinProvider);

  readonly titre = input.required<string>();
  readonly tag = input.required<string>();
  readonly unite = input<'euros' | 'jours'>('euros');
  /** The split that stands there before the saver has made one. */
  readonly proposition = input<Record<string, number>>({});
  /** Why the flow holds the saver back, as a translation key. */
  readonly empechement = input('');

  readonly repartition = linkedSignal<Repartition>(() => ({
    unite: this.unite(),
    lignes: this.provider.reponses().plans ?? this.proposition(),
  }));
  protected readonly raison = computed(
    () =>
      this.empechement() ||
      getRaisonRepartition(this.provider.aPlacer(), this.repartition(), this.provider.lignesPlans()),
  );

  protected getBloquee(cle: string) {
    return this.provider.destinations().find((plan) => plan.cle === cle && plan.blocage);
  }

  protected next() {
    if (this.raison()) return;
    this.provider.repondrePlans(this.repartition());
    this.provider.avancer();
  }
}
