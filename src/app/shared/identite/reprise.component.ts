import { Component, input } from '@angular/core';
import { TradComponent } from '../texte';
import { type Reprise } from './dossier.service';

/** Why a form opens again. */
@Component({
  selector: 'app-reprise',
  imports: [TradComponent],
  template: `@if (reprise().erreur; as erreur) {
    <p class="message message--erreur" role="alert">
      <span>
        <trad [key]="'profil#ui.page.profil.reprise.' + erreur" />
        @if (erreur === 'refuse') {
          @if (reprise().raison; as raison) {
            {{ raison }}
          } @else {
            <trad key="profil#ui.page.profil.reprise.verifier" />
          }
        }
      </span>
    </p>
  }`,
})
export class RepriseComponent {
  readonly reprise = input.required<Reprise<unknown>>();
}
