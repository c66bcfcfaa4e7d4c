import { Component, inject } from '@angular/core';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { RachatProvider } from '../rachat.provider';

/** What proves an event, or whom the money can be paid to, could not be asked for: the step waits. Takes no room otherwise. */
@Component({
  selector: 'app-reglages-inconnus',
  imports: [InconnusComponent],
  template: `<app-inconnus
    [textes]="provider.deblocages.isSansReglages() ? ['rachat#ui.page.rachat.doc_requis.reglages_inconnus'] : []"
    (reessayer)="provider.situation.loadReglages().subscribe()"
  />`,
  host: { style: 'display: contents' },
})
export class ReglagesInconnusComponent {
  protected readonly provider = inject(RachatProvider);
}
