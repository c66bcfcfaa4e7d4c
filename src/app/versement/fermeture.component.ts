import { Component, input } from '@angular/core';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { type Fermeture } from './offre-versement.service';

/** Why an employer's plans take no payment for now. */
@Component({
  selector: 'app-fermeture',
  imports: [FormatPipe, TradComponent],
  template: `@let f = fermeture();
    @if (f.motif === 'date') {
      <trad
        key="versement#ui.page.versement.choix.message_date_access_ent"
        [interpolation]="{ date: f.date | format: 'date' }"
      />
    } @else {
      <trad key="versement#ui.page.versement.choix.expatrie" />
    }`,
})
export class FermetureComponent {
  readonly fermeture = input.required<Fermeture>();
}
