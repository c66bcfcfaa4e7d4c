import { Component, input } from '@angular/core';
import { type Individu } from '@app/core/individu';
import { TradComponent } from '../lexivo';
import { FormatPipe } from '../pipes/format.pipe';

/** What the tax authorities identify the saver by. */
@Component({
  selector: 'app-donnees-perso',
  imports: [FormatPipe, TradComponent],
  template: `
    <dl>
      <dt><trad key="profil#ui.page.profil.donnees_perso.date_naissance" /></dt>
      <dd>{{ (individu().dateNaissance | format: 'date') ?? '-' }}</dd>
      <dt><trad key="profil#ui.page.profil.donnees_perso.ville_naissance" /></dt>
      <dd>{{ individu().villeNaissance || '-' }}</dd>
      <dt><trad key="profil#ui.page.profil.donnees_perso.pays_naissance" /></dt>
      <dd>
        @if (individu().codePaysNaissance; as code) {
          <trad [key]="'quor-core:country#code.' + code" />
        } @else {
          -
        }
      </dd>
      <dt><trad key="profil#ui.page.profil.donnees_perso.nationalite" /></dt>
      <dd>
        @if (individu().nationalite; as code) {
          <trad [key]="'quor-core:country#code.' + code" />
        } @else {
          -
        }
      </dd>
    </dl>
  `,
})
export class DonneesPersoComponent {
  readonly individu = input.required<Individu>();
}
