import { Component, inject } from '@angular/core';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { TradComponent } from '@app/shared/texte';
import { FactureAnalyse } from './facture-analyse';

/** Tells of a bill of the analysis that did not leave as it should. */
@Component({
  selector: 'app-facture-analyse',
  imports: [TelephoneComponent, TradComponent],
  template: `
    @if (facture.echec(); as echec) {
      <p class="message message--attention" role="alert">
        <trad [key]="'simulateur#ui.page.simulateur_retraite.facture.' + echec" />
      </p>
      <app-telephone />
    }
  `,
  host: { style: 'display: contents' },
})
export class FactureAnalyseComponent {
  protected readonly facture = inject(FactureAnalyse);
}
