import { Component, computed, input } from '@angular/core';
import { TradComponent } from '../texte';

const STEPS = [1, 2, 3, 4, 5, 6, 7];

/** The risk class of a fund on its scale of seven. */
@Component({
  selector: 'app-risk-bullet',
  imports: [TradComponent],
  template: `
    @if (classe(); as classe) {
      <span class="classe">
        <trad
          [key]="'ui.component.fiche_fond.' + (court() ? 'classe' : 'niveau_risque')"
          [interpolation]="valeurs()"
        /><span class="sr" data-dit=","></span>
      </span>
      @if (!sansEchelle()) {
        <span class="echelle" aria-hidden="true">
          <i [style.left.px]="(classe - 1) * 11"></i>
        </span>
      }
    } @else {
      <span><trad key="ui.component.fiche_fond.risque_inconnu" [interpolation]="valeurs()" /></span>
    }
  `,
  styles: `
    :host {
      display: inline-flex;
      align-items: center;
      gap: var(--e2);
    }
    .classe {
      white-space: nowrap;
    }
    /* Seven dots, 3 px apart, with room for the ring around the first and the last. */
    .echelle {
      position: relative;
      width: 74px;
      height: 8px;
      margin: 0 3px;
      background: radial-gradient(circle at 4px, #c8cfd8 3.5px, transparent 4px) 0 0 / 11px;
    }
    i {
      position: absolute;
      width: 8px;
      height: 8px;
      border-radius: 50%;
      background: var(--famille, var(--marque));
      outline: 2px solid var(--famille, var(--marque));
      outline-offset: 1px;
    }
  `,
})
export class RiskBulletComponent {
  /** A whole number from 1 to 7; anything else is a class that is not told. */
  readonly srri = input<number | string | undefined>();
  /** All that is known of the fund: the texts may name any of it. */
  readonly fonds = input<object>();
  /** Where a title says already that it is about risk. */
  readonly court = input(false);
  /** In words alone, where there is little room. */
  readonly sansEchelle = input(false);
  protected readonly classe = computed(() => STEPS.find((step) => step === Number(this.srri())));
  protected readonly valeurs = computed(() => ({ ...this.fonds(), classe: this.classe() }));
}
