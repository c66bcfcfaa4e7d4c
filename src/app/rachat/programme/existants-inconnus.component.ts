import { Component, inject } from '@angular/core';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { RachatProvider } from '../rachat.provider';

/** The regular withdrawals that go on beside a new one could not be asked for. Takes no room otherwise. */
@Component({
  selector: 'app-existants-inconnus',
  imports: [InconnusComponent],
  template: `<app-inconnus
    [textes]="provider.programme.existants() ? [] : ['rachat#ui.page.rachat.frequence.existants_inconnus']"
    (reessayer)="provider.programme.loadExistants().subscribe()"
  />`,
  host: { style: 'display: contents' },
})
export class ExistantsInconnusComponent {
  protected readonly provider = inject(RachatProvider);
}
