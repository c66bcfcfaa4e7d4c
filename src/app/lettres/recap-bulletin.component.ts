import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import { type EffetOrdre } from '@app/core/flux';
import { type CredentialOrSMSCode } from '@app/core/security';
import { AccordFondsComponent } from '@app/shared/fonds/accord-fonds.component';
import { InfosFondsComponent } from '@app/shared/fonds/choix-fonds/infos-fonds.component';
import { MessagesComponent } from '@app/shared/messages/messages.component';
import { LexivoComponent, TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { EffetOrdreComponent } from '@app/shared/flux/effet/effet-ordre.component';
import { EnvoiComponent } from '@app/shared/flux/envoi.component';
import { BulletinProvider } from './bulletin.provider';

/** The last step: what the answer does to the saver's money, consent, proof, submission. */
@Component({
  selector: 'app-recap-bulletin',
  imports: [
    AccordFondsComponent,
    EffetOrdreComponent,
    EnvoiComponent,
    FormatPipe,
    InfosFondsComponent,
    LexivoComponent,
    MessagesComponent,
    NgTemplateOutlet,
    RouterLink,
    TradComponent,
  ],
  templateUrl: './recap-bulletin.component.html',
})
export class RecapBulletinComponent {
  protected readonly provider = inject(BulletinProvider);

  /** Once the order has left, it stays as it was signed. */
  protected readonly effet = linkedSignal<boolean, EffetOrdre>({
    source: () => this.provider.flux.isEnvoye(),
    computation: (isEnvoye, avant) => (isEnvoye ? (avant?.value ?? {}) : this.provider.effet()),
  });
  protected readonly fonds = computed(() => this.provider.placements().flatMap(({ fonds }) => fonds));
  /** Days that have no price are told in percent. */
  protected readonly sansPrix = computed(() =>
    this.provider.placements().filter(({ montant }) => montant === undefined),
  );
  protected readonly accord = signal(false);
  protected readonly coches = signal<readonly string[]>([]);
  protected readonly raison = computed(() => {
    if (this.provider.isAccordDemande && this.fonds().length && !this.accord())
      return 'ui.component.accord_fonds.raison';
    const isComplet = this.provider.consentements().every((key) => this.coches().includes(key));
    return isComplet ? '' : 'bulletin#bulletin.recap.raison';
  });

  protected cocher(key: string, isCoche: boolean) {
    this.coches.update((coches) => [...coches.filter((autre) => autre !== key), ...(isCoche ? [key] : [])]);
  }

  protected readonly chercher = () => this.provider.chercher();
  protected readonly envoyer = (proof: CredentialOrSMSCode) => this.provider.envoyer(proof);
}
