import { Component, computed, input } from '@angular/core';
import { type FondsOffert } from '@app/core/fonds';
import { AccordComponent } from '../flux/accord.component';
import { InfosFondsComponent } from './choix-fonds/infos-fonds.component';

/** "I have read the documents": with each fund, its risk and its document beside the box. */
@Component({
  selector: 'app-accord-fonds',
  imports: [AccordComponent, InfosFondsComponent],
  template: `<section class="carte formulaire">
    <ul class="lignes">
      @for (f of uniques(); track f.idFonds) {
        <li>
          <strong>{{ f.libelleFonds }}</strong>
          <app-infos-fonds [fonds]="f" avecDocument />
        </li>
      }
    </ul>
    <app-accord texte="ui.component.accord_fonds.texte" raison="ui.component.accord_fonds.raison" />
  </section>`,
})
export class AccordFondsComponent {
  readonly fonds = input<readonly FondsOffert[]>([]);
  /** A fund may take money in several plans. */
  protected readonly uniques = computed(() => [...new Map(this.fonds().map((f) => [f.idFonds, f])).values()]);
}
