import { Component, computed, input } from '@angular/core';
import { type Individu } from '@app/core/individu';
import { LexivoDirective, TradComponent } from '../texte';

@Component({
  selector: 'app-etat-civil',
  imports: [LexivoDirective, TradComponent],
  template: `<ng-container *lexivo="'profil'">
    <ul class="lignes">
      <li>
        <span class="doux"><trad key="profil#ui.page.profil.etat_civil.civilite" /></span>
        @if (civilite(); as civilite) {
          <span><trad [key]="'profil#ui.page.etat_civil.civilite.' + civilite" /></span>
        } @else {
          <span>{{ individu().civilite || '-' }}</span>
        }
      </li>
      <li>
        <span class="doux"><trad key="profil#ui.page.profil.etat_civil.nom" /></span>
        <span>{{ individu().nom }}</span>
      </li>
      <li>
        <span class="doux"><trad key="profil#ui.page.profil.etat_civil.prenom" /></span>
        <span>{{ individu().prenom }}</span>
      </li>
    </ul>
  </ng-container>`,
})
export class EtatCivilComponent {
  readonly individu = input.required<Individu>();

  /** Held in French. */
  protected readonly civilite = computed(() =>
    ['madame', 'monsieur'].find((civilite) => civilite === this.individu().civilite?.toLowerCase()),
  );
}
