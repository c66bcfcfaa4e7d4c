import { Component, input } from '@angular/core';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { type PrevisionRachat } from './prevision';

/** The event frees nothing of what is taken. */
@Component({
  selector: 'app-reste-bloque',
  imports: [FormatPipe, TradComponent],
  template: `<p class="message message--attention">
    <trad
      key="rachat#ui.page.rachat.recap.deja_dispo"
      [interpolation]="{
        montant: prevision().montant | format: 'amount',
        bloque: prevision().resteBloque | format: 'amount',
      }"
    />
  </p>`,
})
export class ResteBloqueComponent {
  readonly prevision = input.required<Pick<PrevisionRachat, 'montant' | 'resteBloque'>>();
}
