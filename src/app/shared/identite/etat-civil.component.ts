import { Component, input } from '@angular/core';
import { type Individu } from '@app/core/individu';
import { TradComponent } from '../lexivo';

@Component({
  selector: 'app-etat-civil',
  imports: [TradComponent],
  template: `
    <dl>
      <dt><trad key="profil#ui.page.profil.etat_civil.civilite" /></dt>
      <dd>{{ individu().civilite || '-' }}</dd>
      <dt><trad key="profil#ui.page.profil.etat_civil.nom" /></dt>
      <dd>{{ individu().nom }}</dd>
      <dt><trad key="profil#ui.page.profil.etat_civil.prenom" /></dt>
      <dd>{{ individu().prenom }}</dd>
    </dl>
  `,
})
export class EtatCivilComponent {
  readonly individu = input.required<Individu>();
}
