import { Component, inject } from '@angular/core';
import { BandeauAlertesComponent } from '@app/shared/messages/bandeau-alertes.component';
import { MessagesComponent } from '@app/shared/messages/messages.component';
import { VersementProvider } from './versement.provider';

/** What the account keeper tells savers about payments: on the first page that they see, whichever it is. */
@Component({
  selector: 'app-annonces-versement',
  imports: [BandeauAlertesComponent, MessagesComponent],
  template: `
    <app-bandeau-alertes [alertes]="provider.messages()?.bandeau" />
    <app-messages [messages]="provider.messages()?.haut" />
  `,
  host: { style: 'display: contents' },
})
export class AnnoncesVersementComponent {
  protected readonly provider = inject(VersementProvider);
}
