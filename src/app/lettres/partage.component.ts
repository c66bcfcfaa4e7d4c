import { Component, computed, input, model } from '@angular/core';
import { getArrondis, getReste } from '@app/core/utils/money';
import { ChampMontantComponent } from '@app/shared/champs/champ-montant.component';
import { InputSliderComponent } from '@app/shared/champs/input-slider.component';
import { LexivoComponent, TradComponent, TranslatePipe } from '@app/shared/texte';

/** An amount in two parts, one paid out and one kept: each field completes the other. `<app-partage [total]="1000" [(recu)]="recu" />` */
@Component({
  selector: 'app-partage',
  imports: [ChampMontantComponent, InputSliderComponent, LexivoComponent, TradComponent, TranslatePipe],
  template: `<lexivo ns="bulletin"
    ><ng-template>
      <section class="carte formulaire">
        <div class="parts">
          <div class="champ">
            <label for="recu"><trad key="bulletin#bulletin.partage.recu" /></label>
            <app-champ-montant
              champ="recu"
              [max]="maximum()"
              [montant]="recu() || undefined"
              (montantChange)="change($event ?? 0)"
            />
          </div>
          <div class="champ">
            <label for="garde"><trad key="bulletin#bulletin.partage.garde" /></label>
            <app-champ-montant
              champ="garde"
              [min]="minimum()"
              [max]="total()"
              [montant]="garde() || undefined"
              (montantChange)="change(total() - ($event ?? 0))"
            />
          </div>
        </div>
        <app-input-slider
          name="partage"
          [text]="'bulletin#bulletin.partage.glisser' | translate"
          [min]="plancher()"
          [max]="total()"
          [value]="garde()"
          (valueChange)="glisser($event)"
        /></section></ng-template
  ></lexivo>`,
  styles: `
    .parts {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(130px, 1fr));
      gap: var(--e4);
    }
  `,
})
export class PartageComponent {
  readonly total = input.required<number>();
  /** The least that must be kept. */
  readonly minimum = input(0);
  readonly recu = model.required<number>();

  readonly maximum = computed(() => getReste(this.total(), [this.minimum()]));
  protected readonly garde = computed(() => getReste(this.total(), [this.recu()]));

  /** The scale goes by whole euros: at its end it means all. */
  protected readonly plancher = computed(() => Math.floor(this.minimum()));
  protected glisser(garde: number) {
    this.change(garde + 1 > this.total() ? 0 : this.total() - garde);
  }

  protected change(recu: number) {
    this.recu.set(Math.min(Math.max(0, getArrondis(recu, 2)), this.maximum()));
  }
}
