import { Component, computed, input } from '@angular/core';
import { type Individu } from '@app/core/individu';
import { LexivoComponent, TradComponent } from '../texte';

@Component({
  selector: 'app-etat-civil',
  imports: [LexivoComponent, TradComponent],
  template: `<lexivo ns="profil"
    ><ng-template>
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
    </ng-template></lexivo
  >`,
})
export class EtatCivilComponent {
  readonly individu = input.required<Individu>();

  /** Held in French. */
  protected readonly civilite = computed(() =>
    ['madame', 'monsieur'].find((civilite) => civilite === this.individu().civilite?.toLowerCase()),
  );
}
