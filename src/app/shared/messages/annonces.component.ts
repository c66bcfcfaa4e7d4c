import { booleanAttribute, Component, effect, inject, InjectionToken, input, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { type Alerte } from '@app/core/alerte';
import { BandeauAlertesComponent } from './bandeau-alertes.component';
import { MessagesComponent } from './messages.component';
import { MessagesService } from './messages.service';

/** What the account keeper tells savers about an operation, by the place where it stands. The frame of the flow knows it. */
export type Annonces = () => Partial<Record<'bandeau' | 'haut' | 'popin', readonly Alerte[]>> | undefined;
export const ANNONCES = new InjectionToken<Annonces | undefined>('ANNONCES');

/** The message in front of the page, which has to stay: one that leads on by itself would close it. */
export function montrerPopin() {
  const [annonces, service, router] = [inject(ANNONCES, { optional: true }), inject(MessagesService), inject(Router)];
  effect(() => {
    const popin = annonces?.()?.popin?.[0];
    if (popin && !router.currentNavigation()) untracked(() => service.showPopin(popin));
  });
}

/** On the first page of a flow that the saver sees, whichever it is: `@if (chemin.isPremiere()) { <app-annonces /> }`. */
@Component({
  selector: 'app-annonces',
  imports: [BandeauAlertesComponent, MessagesComponent],
  template: `
    <app-bandeau-alertes [alertes]="annonces?.()?.bandeau" [isOuvert]="isOuvert()" />
    <app-messages [messages]="annonces?.()?.haut" />
  `,
  host: { style: 'display: contents' },
})
export class AnnoncesComponent {
  readonly isOuvert = input(false, { transform: booleanAttribute });
  protected readonly annonces = inject(ANNONCES, { optional: true });

  constructor() {
    montrerPopin();
  }
}
