import { Component, computed, input } from '@angular/core';
import { getSomme } from '@app/core/utils/money';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { type PrevisionRachat } from './prevision';

/** The part of the withdrawal that the event frees, or that it frees nothing of it. */
@Component({
  selector: 'app-effet-evenement',
  imports: [FormatPipe, TradComponent],
  template: `
    @if (prevision().resteBloque; as bloque) {
      <p class="message message--attention">
        <trad
          key="rachat#ui.page.rachat.recap.deja_dispo"
          [interpolation]="{ montant: prevision().montant | format: 'amount', bloque: bloque | format: 'amount' }"
        />
      </p>
    } @else if (debloque()) {
      <p class="message message--info">
        <trad key="rachat#ui.page.rachat.recap.pris" [interpolation]="{ montant: debloque() | format: 'amount' }" />
      </p>
    }
  `,
  host: { style: 'display: contents' },
})
export class EffetEvenementComponent {
  readonly prevision = input.required<Pick<PrevisionRachat, 'montant' | 'resteBloque' | 'blocs'>>();
  protected readonly debloque = computed(() => {
    const lignes = this.prevision().blocs.flatMap((bloc) => bloc.lignes);
    return getSomme(lignes.map(({ avoirs, montant }) => (avoirs === 'INDISPO' ? montant : 0)));
  });
}
