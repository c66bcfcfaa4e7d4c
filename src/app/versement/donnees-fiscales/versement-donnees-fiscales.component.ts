import { Component, inject } from '@angular/core';
import { IndividuState } from '@app/core/individu';
import { AbandonComponent } from '@app/shared/flux/abandon.component';
import { DonneesFiscalesImpotsComponent } from '@app/shared/identite/fiscalite/donnees-fiscales-impots.component';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { SimulateurRetraiteComponent } from '../simulateur-retraite.component';

/** The effect of last year's payments on the saver's taxes. */
@Component({
  selector: 'app-versement-donnees-fiscales',
  imports: [
    AbandonComponent,
    DonneesFiscalesImpotsComponent,
    SimulateurRetraiteComponent,
    SubnavComponent,
    TradComponent,
  ],
  template: `<main class="page">
    <app-subnav [navInfo]="{ text: { key: 'versement#ui.page.versement.donnees_fiscales.title' } }" />
    @if (!isContratSeul) {
      <p><trad key="versement#ui.page.versement.donnees_fiscales.intro" /></p>
    }
    <app-donnees-fiscales-impots [isProfil]="false" />
    <app-simulateur-retraite bouton="fort" />
    <app-abandon class="centre" [tagInfo]="{ name: 'donnees_fiscales', chapter1: 'versement', level2: 2 }" />
  </main>`,
})
export class VersementDonneesFiscalesComponent {
  protected readonly isContratSeul = inject(Store).selectSnapshot(IndividuState.isMono83);
}
