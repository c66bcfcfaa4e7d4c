import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { getAujourdhui } from '@app/core/utils/dates';
import { RetourSyntheseComponent } from '@app/shared/flux/retour-synthese.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { getTag } from '../tag';
import { AppProvider } from '@app/core/app/app.provider';
import { DivepProvider } from '../divep.provider';

/** The project is recorded. */
@Component({
  selector: 'app-divep-synthese',
  imports: [FormatPipe, RetourSyntheseComponent, RouterLink, TradComponent],
  template: `@if (recu(); as recu) {
    <main class="page">
      <h1><trad key="divep#ui.page.divep.synthese.demande_enreg" /></h1>
      <p class="message message--succes" role="status"><trad key="divep#ui.page.divep.synthese.op_traiter" /></p>
      <section class="carte">
        <h2><trad key="divep#ui.page.divep.synthese.recap" /></h2>
        <ul class="lignes">
          <li>
            <trad key="divep#ui.page.divep.synthese.date" /><strong>{{ jour | format: 'date' : 'longDate' }}</strong>
          </li>
          @if (recu.reference) {
            <li>
              <trad key="ui.label.reference" /><strong>{{ recu.reference }}</strong>
            </li>
          }
          <li>
            <trad key="divep#ui.page.divep.synthese.type_op" />
            <strong><trad key="divep#ui.page.divep.synthese.type" /></strong>
          </li>
          <li>
            <trad key="ui.label.statut" /><strong><trad key="divep#ui.page.divep.synthese.statut" /></strong>
          </li>
          <li>
            <trad key="ui.label.entreprise" /><strong>{{ recu.entreprise }}</strong>
          </li>
        </ul>
      </section>
      <p class="doux"><trad key="divep#ui.page.divep.synthese.repart_valid" /></p>
      <a class="bouton bouton--fort" routerLink="/operations"><trad key="ui.button.operations" /></a>
      <app-retour-synthese />
    </main>
  }`,
})
export class DivepSyntheseComponent {
  protected readonly recu = inject(DivepProvider).flux.resultat;
  protected readonly jour = getAujourdhui();

  constructor() {
    const app = inject(AppProvider);
    app.setTc_vars(getTag('confirmation', this.recu()?.projet.slice(0, 2), this.recu()?.projet));
    app.clearHistory();
  }
}
