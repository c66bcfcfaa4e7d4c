import { Component, computed, inject, input, model } from '@angular/core';
import { GetPaysRequest, type Pays } from '@app/core/parametre/pays.state';
import { Store } from '@ngxs/store';
import { ChargeComponent } from '../page/charge.component';
import { TradComponent, TranslatePipe } from '../texte';
import { listePays } from './liste-pays';

/** One country of all: their list is asked for when the field is there. */
@Component({
  selector: 'app-champ-pays',
  imports: [ChargeComponent, TradComponent, TranslatePipe],
  template: `<app-charge [load]="load" [hauteur]="72"
    ><ng-template>
      <div class="champ">
        <label [for]="nom()"><trad [key]="texte()" /></label>
        <select [id]="nom()" (change)="choisir($any($event.target).value)">
          @if (!isConnu()) {
            <option value="" disabled selected>{{ 'ui.component.choix.choisir' | translate }}</option>
          }
          @for (pays of liste(); track pays.codeIso3) {
            <!-- A browser that fills it in knows the code, whatever its language. -->
            <option [value]="pays.codeIso3" [selected]="pays[valeur()] === choisi()">{{ pays.nom }}</option>
          }
        </select>
      </div>
    </ng-template>
  </app-charge>`,
  host: { style: 'display: contents' },
})
export class ChampPaysComponent {
  private readonly store = inject(Store);

  readonly nom = input.required<string>();
  /** The key of its label. */
  readonly texte = input.required<string>();
  readonly choisi = model<string>();
  /** What stands for a country: an address has its name. */
  readonly valeur = input<keyof Pays & ('codeIso3' | 'country')>('codeIso3');

  protected readonly liste = listePays();
  /** An old record may name a country that is no more. */
  protected readonly isConnu = computed(() => this.liste().some((pays) => pays[this.valeur()] === this.choisi()));
  protected readonly load = () => this.store.dispatch(new GetPaysRequest());

  protected choisir(code: string) {
    this.choisi.set(this.liste().find(({ codeIso3 }) => codeIso3 === code)?.[this.valeur()]);
  }
}
