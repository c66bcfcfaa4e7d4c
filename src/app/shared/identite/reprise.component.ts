import { Component, input } from '@angular/core';
import { LexivoComponent, TradComponent } from '../texte';
import { type Reprise } from './dossier.service';

/** Why a form opens again. */
@Component({
  selector: 'app-reprise',
  imports: [LexivoComponent, TradComponent],
  template: `<lexivo ns="profil"
    ><ng-template>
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
      }</ng-template
  ></lexivo>`,
})
export class RepriseComponent {
  readonly reprise = input.required<Reprise<unknown>>();
}
