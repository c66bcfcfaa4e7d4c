import { Component, computed, inject, input, signal } from '@angular/core';
import { getRaisonRepartition, preremplir, type Repartition } from '@app/core/utils/repartition';
import { isBloque } from '@app/core/versement';
import { LienDeblocageComponent } from '@app/shared/fonds/deblocage/lien-deblocage.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { LexivoDirective, TradComponent } from '@app/shared/texte';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { RepartitionComponent } from '@app/shared/flux/repartition/repartition.component';
import { LettreProvider } from './lettre.provider';

/**
 * Over which plans? What the flow has to say stands inside: above the plans, below as `<div apres>`, or in the foot as
 * `<p pied>`, reading `plans.repartition()`. `<app-plans-lettre #plans titre="…" tag="…" [proposition]="{ PEE: 400 }" />`
 */
@Component({
  selector: 'app-plans-lettre',
  imports: [
    EtapeComponent,
    LexivoDirective,
    LienDeblocageComponent,
    RepartitionComponent,
    TelephoneComponent,
    TradComponent,
  ],
  template: `<ng-container *lexivo="'bulletin'">
    <app-etape
      [titre]="titre()"
      [tag]="{ name: tag(), chapter1: page, level2: 2 }"
      [raison]="raison()"
      (suivant)="next()"
    >
      <ng-content />
      @if (reponse.lignes().length) {
        <app-repartition
          [total]="reponse.aPlacer()"
          [lignes]="reponse.lignes()"
          [repartition]="repartition()"
          (repartitionChange)="saisie.set($event)"
        >
          <ng-template #sousLigne let-cle>
            @if (getBloquee(cle); as plan) {
              <app-lien-deblocage [plan]="plan" [libelle]="plan.libelle" [offersPage]="true" />
            }
          </ng-template>
        </app-repartition>
      } @else {
        <p class="message message--attention" role="alert"><trad key="bulletin#bulletin.plans.aucun" /></p>
        <app-telephone />
      }
      <ng-content select="[apres]" />
      <ng-content select="[pied]" ngProjectAs="[pied]" /> </app-etape
  ></ng-container>`,
  host: { style: 'display: contents' },
})
export class PlansLettreComponent {
  private readonly provider = inject(LettreProvider);
  protected readonly page = this.provider.lettre.page;
  protected readonly reponse = this.provider.reponse;
  protected readonly parcours = this.provider.parcours;

  readonly titre = input.required<string>();
  readonly tag = input.required<string>();
  readonly unite = input<'euros' | 'jours'>('euros');
  /** The split that stands there before the saver has made one. */
  readonly proposition = input<Record<string, number>>({});
  /** Why the flow holds the saver back, as a translation key. */
  readonly empechement = input('');

  /** What the saver has filled in here. */
  protected readonly saisie = signal<Repartition | undefined>(undefined);
  readonly repartition = computed((): Repartition => {
    const { plans: lignes, proposee } = this.reponse.reponses();
    const unite = this.unite();
    return this.saisie() ?? (lignes ? { unite, lignes, proposee } : preremplir({ unite, lignes: this.proposition() }));
  });
  protected readonly raison = computed(
    () => this.empechement() || getRaisonRepartition(this.reponse.aPlacer(), this.repartition(), this.reponse.lignes()),
  );

  constructor() {
    this.reponse.flux.retenir('plans', this.saisie);
  }

  /** Fills in another split. */
  proposer(lignes: Record<string, number>) {
    this.saisie.set(preremplir({ unite: this.unite(), lignes }));
  }

  protected getBloquee(cle: string) {
    return this.reponse.destinations().find((plan) => plan.cle === cle && isBloque(plan.blocage));
  }

  protected next() {
    if (this.raison()) return;
    const { lignes, proposee } = this.repartition();
    this.reponse.repondrePlans(lignes, proposee);
    this.parcours.avancer();
  }
}
