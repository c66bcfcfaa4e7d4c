import { booleanAttribute, Component, effect, inject, input, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { PARCOURS } from '../flux/parcours';
import { BandeauAlertesComponent } from './bandeau-alertes.component';
import { MessagesComponent } from './messages.component';
import { MessagesService } from './messages.service';

const injectAnnonces = () => inject(PARCOURS, { optional: true })?.provider.messages;

/** The message in front of the page, which has to stay: one that leads on by itself would close it. */
export function montrerPopin() {
  const [annonces, service, router] = [injectAnnonces(), inject(MessagesService), inject(Router)];
  effect(() => {
    const popin = annonces?.()?.popin?.[0];
    if (popin && !router.currentNavigation()) untracked(() => service.showPopin(popin));
  });
}

/**
 * What the account keeper tells savers about an operation, on the first page of its flow that they see, whichever it is:
 * `@if (chemin.isPremiere()) { <app-annonces /> }`.
 */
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
  protected readonly annonces = injectAnnonces();

  constructor() {
    montrerPopin();
  }
}
