import { Component, input } from '@angular/core';
import { TelephoneComponent } from '../messages/telephone.component';
import { TradComponent } from '../texte';

/** Why something was not recorded: a text's key, and the reason that the back end gives. */
export interface Avis {
  key: string;
  raison?: string;
}

/** Stands above what was to be sent: there the saver looks, and `<app-etape>` leads there. */
@Component({
  selector: 'app-envoi-avis',
  imports: [TelephoneComponent, TradComponent],
  template: `@if (avis(); as avis) {
    <div class="message message--erreur formulaire" role="alert">
      <p><trad [key]="avis.key" /> {{ avis.raison }}</p>
      <app-telephone />
    </div>
  }`,
  host: { style: 'display: contents' },
})
export class EnvoiAvisComponent {
  readonly avis = input<Avis>();
}
