import { Component, inject, input } from '@angular/core';
import { ConfigState } from '@app/core/config';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';

/** The way to another site, which works out how much can be paid in for retirement. */
@Component({
  selector: 'app-simulateur-retraite',
  imports: [TradComponent],
  template: `<a [class]="'bouton bouton--' + bouton()" target="_blank" rel="noopener noreferrer" [href]="adresse">
    <trad key="versement#ui.page.versement.donnees_fiscales.button_continue" />
  </a>`,
  host: { style: 'display: contents' },
})
export class SimulateurRetraiteComponent {
  readonly bouton = input.required<'fort' | 'clair'>();
  protected readonly adresse = `${inject(Store).selectSnapshot(ConfigState.config)!.calculettesUrl}/per/`;
}
