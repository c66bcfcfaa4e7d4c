import { Component, computed, input } from '@angular/core';
import { type EnRoute, getMontantEnRoute } from '@app/core/operation/parts-demandees';
import { getLatest } from '@app/core/utils/dates';
import { TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';

/** Under an amount: what of it is sold, and in no plan yet; and that such money may be missing there. */
@Component({
  selector: 'app-deja-vendu',
  imports: [FormatPipe, TradComponent],
  template: `@if (enRoute().length) {
      <p class="doux petit">
        <trad
          [key]="'ui.component.deja_vendu.' + texte()"
          [interpolation]="{ montant: montant() | format: 'amount', date: jour() | format: 'date' : 'jour' }"
        />
      </p>
    }
    @if (isContrat()) {
      <p class="doux petit"><trad key="ui.component.deja_vendu.contrat" /></p>
    }
    @if (isInconnu()) {
      <p class="doux petit"><trad key="ui.component.deja_vendu.inconnu" /></p>
    }`,
  styles: `
    :host:empty {
      display: none;
    }
  `,
})
export class DejaVenduComponent {
  readonly enRoute = input.required<readonly EnRoute[]>();
  /** A retirement contract changes its funds: no record tells its amount. */
  readonly isContrat = input(false);
  /** The orders could not be asked for. */
  readonly isInconnu = input(false);

  protected readonly montant = computed(() => getMontantEnRoute(this.enRoute()));
  private readonly jours = computed(() => this.enRoute().map(({ jour }) => jour));
  /** The last day whose price counts. */
  protected readonly jour = computed(() => (this.jours().every(Boolean) ? getLatest(this.jours()) : undefined));
  protected readonly texte = computed(() =>
    !this.jour() ? 'bientot' : new Set(this.jours()).size > 1 ? 'au_plus_tard' : 'prix',
  );
}
