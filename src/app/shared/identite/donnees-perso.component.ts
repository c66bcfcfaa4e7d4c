import { Component, input } from '@angular/core';
import { type Individu } from '@app/core/individu';
import { LexivoDirective, TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';

/** The data by which the tax authorities identify the saver. */
@Component({
  selector: 'app-donnees-perso',
  imports: [LexivoDirective, FormatPipe, TradComponent],
  template: `<ng-container *lexivo="'profil,quor-core:country'">
    <ul class="lignes">
      <li>
        <span class="doux"><trad key="profil#ui.page.profil.donnees_perso.date_naissance" /></span>
        <span>{{ (individu().dtNaissance | format: 'date') ?? '-' }}</span>
      </li>
      <li>
        <span class="doux"><trad key="profil#ui.page.profil.donnees_perso.ville_naissance" /></span>
        <span>{{ individu().villeNaissance || '-' }}</span>
      </li>
      <li>
        <span class="doux"><trad key="profil#ui.page.profil.donnees_perso.pays_naissance" /></span>
        <span>
          @if (individu().codePaysNaissance; as code) {
            <trad [key]="'quor-core:country#code.' + code" [fallback]="code" />
          } @else {
            -
          }
        </span>
      </li>
      <li>
        <span class="doux"><trad key="profil#ui.page.profil.donnees_perso.nationalite" /></span>
        <span>
          @if (individu().nationalite; as code) {
            <trad [key]="'quor-core:country#code.' + code" [fallback]="code" />
          } @else {
            -
          }
        </span>
      </li>
    </ul>
  </ng-container>`,
})
export class DonneesPersoComponent {
  readonly individu = input.required<Individu>();
}
