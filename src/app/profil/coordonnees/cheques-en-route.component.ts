import { Component, computed, inject } from '@angular/core';
import { EnCoursProvider } from '@app/shared/operation/en-cours.provider';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';

/** With a change of address: where the cheques go that the saver awaits. Takes no room without. */
@Component({
  selector: 'app-cheques-en-route',
  imports: [FormatPipe, TradComponent],
  template: `@if (departs().length) {
    <p class="message message--attention" role="status">
      <span>
        @for (depart of departs(); track depart) {
          <trad
            [key]="'profil#ui.page.profil.mes_coordonnees.cheque_' + (depart ? 'parti' : 'a_partir')"
            [interpolation]="{ date: depart | format: 'date' }"
          />&ngsp;
        }
      </span>
    </p>
  }`,
  host: { style: 'display: contents' },
})
export class ChequesEnRouteComponent {
  private readonly enCours = inject(EnCoursProvider).enCours;

  /** The days on which they have left; empty for those that have not. */
  protected readonly departs = computed(() => {
    const reglements = (this.enCours()?.suivis ?? []).flatMap(({ detail }) =>
      detail && 'operation' in detail ? (detail.operation.reglements ?? []) : [],
    );
    const cheques = reglements.filter(({ type }) => type === 'CHQOUT');
    return [...new Set(cheques.map(({ dateEmission = '' }) => dateEmission))];
  });
}
