import { Component, computed, input } from '@angular/core';
import { type PartFonds } from '@app/core/flux';
import { TradComponent } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';

/** The days of the prices that a fund waits for, then the prices that were applied, each with its parts. */
@Component({
  selector: 'app-prix-fonds',
  imports: [FormatPipe, TradComponent],
  template: `@for (jour of jours(); track jour) {
      <br />
      <span class="doux petit">
        <trad
          [key]="de().denouement ? 'ui.component.fiche_fond.info_vl_rachat' : 'ui.component.effet.prix_du'"
          [interpolation]="{
            date: jour | format: 'date',
            dateVlExecution: jour | format: 'date',
            dateDenouement: de().denouement | format: 'date',
          }"
        />
      </span>
    }
    @for (applique of de().prix; track applique.jour) {
      <br />
      <span class="doux petit">
        <trad
          [key]="'ui.component.effet.prix_applique' + (applique.ajout ? '_ajout' : '')"
          [interpolation]="{
            date: applique.jour | format: 'date',
            vl: applique.vl | format: 'vl',
            parts: applique.parts | format: 'nb_parts',
            ajout: applique.ajout | format: 'nb_parts',
          }"
        />
      </span>
    }`,
})
export class PrixFondsComponent {
  readonly de = input.required<Omit<PartFonds, 'montant'>>();
  /** The day that all funds share, which is told once for all. */
  readonly commun = input<string>();
  protected readonly jours = computed(() => {
    const { jour, ensuite = [], denouement } = this.de();
    return this.commun() && !denouement ? [] : [jour ?? [], ensuite].flat();
  });
}
