import { Component, computed, input, model } from '@angular/core';
import { getArrondis, getReste } from '@app/core/utils/money';
import { getRaisonRepartition } from '@app/core/utils/repartition';
import { ChampMontantComponent } from '@app/shared/champs/champ-montant.component';
import { InputSliderComponent } from '@app/shared/champs/input-slider.component';
import { LexivoDirective, TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';

/** The least that each part takes, unless it takes nothing. */
export interface Moindres {
  recu?: number;
  garde?: number;
}

/** Why an amount can't be parted so, as a text's key. */
export const getRaisonPartage = (total: number, recu: number, moindres: Moindres) =>
  getRaisonRepartition(total, { unite: 'euros', lignes: { recu, garde: getReste(total, [recu]) } }, [
    { cle: 'recu', libelle: '', min: moindres.recu },
    { cle: 'garde', libelle: '', min: moindres.garde },
  ]);

/** Nothing is paid out until the saver says so: who presses on without a look reads it on the button. */
export const getActionPartage = (recu: number) => (recu ? 'ui.button.continuer' : 'bulletin#bulletin.partage.tout');

/** An amount in two parts, one paid out and one kept: each field completes the other. `<app-partage [total]="1000" [(recu)]="recu" />` */
@Component({
  selector: 'app-partage',
  imports: [ChampMontantComponent, FormatPipe, InputSliderComponent, LexivoDirective, TradComponent, TranslatePipe],
  template: `<ng-container *lexivo="'bulletin'">
    <section class="carte formulaire">
      <div class="parts">
        @for (part of parts(); track part.champ) {
          <div class="champ">
            <label [for]="part.champ"><trad [key]="'bulletin#bulletin.partage.' + part.champ" /></label>
            <app-champ-montant
              [champ]="part.champ"
              [decritPar]="part.champ + '-moindre'"
              [min]="part.min"
              [max]="part.max"
              [montant]="part.montant || undefined"
              (montantChange)="change(part.champ === 'recu' ? ($event ?? 0) : total() - ($event ?? 0))"
            />
            @if (part.moindre && part.montant && part.montant < part.moindre) {
              <span class="petit doux" [id]="part.champ + '-moindre'"
                ><trad
                  key="ui.component.repartition.limite.minimum"
                  [interpolation]="{ quantite: (part.moindre | format: 'amount') + ' €' }"
              /></span>
            }
          </div>
        }
      </div>
      <app-input-slider
        name="partage"
        [text]="'bulletin#bulletin.partage.glisser' | translate"
        [min]="plancher()"
        [max]="total()"
        [value]="garde()"
        [valeur]="('bulletin#bulletin.partage.garde' | translate) + ' ' + (garde() | format: 'amount')"
        (valueChange)="change(total() - $event)"
      /></section
  ></ng-container>`,
})
export class PartageComponent {
  readonly total = input.required<number>();
  /** The least that must be kept. */
  readonly minimum = input(0);
  readonly moindres = input<Moindres>({});
  readonly recu = model.required<number>();

  readonly maximum = computed(() => getReste(this.total(), [this.minimum()]));
  protected readonly garde = computed(() => getReste(this.total(), [this.recu()]));
  protected readonly parts = computed(() => [
    { champ: 'garde', montant: this.garde(), min: this.minimum(), max: this.total(), moindre: this.moindres().garde },
    { champ: 'recu', montant: this.recu(), min: 0, max: this.maximum(), moindre: this.moindres().recu },
  ]);

  /** The scale goes by whole euros. */
  protected readonly plancher = computed(() => Math.floor(this.minimum()));

  protected change(recu: number) {
    this.recu.set(Math.min(Math.max(0, getArrondis(recu, 2)), this.maximum()));
  }
}
