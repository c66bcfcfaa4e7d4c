import { Component, input } from '@angular/core';
import { LexivoDirective, TradComponent } from '../texte';
import { type Reprise } from './dossier.service';

/** Why a form opens again. */
@Component({
  selector: 'app-reprise',
  imports: [LexivoDirective, TradComponent],
  template: `<ng-container *lexivo="'profil'">
    @if (reprise().erreur; as erreur) {
      <p class="message message--erreur" role="alert">
        <span>
          <trad [key]="'profil#ui.page.profil.reprise.' + erreur" />
          @if (erreur === 'refuse') {
            @if (reprise().raison; as raison) {
              {{ raison }}
            } @else {
              &ngsp;<trad key="profil#ui.page.profil.reprise.verifier" />
            }
          }
        </span>
      </p>
    }
  </ng-container>`,
})
export class RepriseComponent {
  readonly reprise = input.required<Reprise<unknown>>();
}
