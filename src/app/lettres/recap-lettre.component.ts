import { Component, computed, inject, linkedSignal } from '@angular/core';
import { RouterLink } from '@angular/router';
import { type CredentialOrSMSCode } from '@app/core/security';
import { AccordFondsComponent } from '@app/shared/fonds/accord-fonds.component';
import { InfosFondsComponent } from '@app/shared/fonds/choix-fonds/infos-fonds.component';
import { MessagesComponent } from '@app/shared/messages/messages.component';
import { LexivoComponent, TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { EffetOrdreComponent } from '@app/shared/flux/effet/effet-ordre.component';
import { EnvoiComponent } from '@app/shared/flux/envoi.component';
import { prevue } from '@app/shared/flux/prevue';
import { LettreProvider } from './lettre.provider';
import { type PrevisionLettre } from './prevision';

/** The last step: what the answer does to the saver's money, consent, proof, submission. */
@Component({
  selector: 'app-recap-lettre',
  imports: [
    AccordFondsComponent,
    EffetOrdreComponent,
    EnvoiComponent,
    FormatPipe,
    InfosFondsComponent,
    LexivoComponent,
    MessagesComponent,
    RouterLink,
    TradComponent,
  ],
  templateUrl: './recap-lettre.component.html',
})
export class RecapLettreComponent {
  protected readonly provider = inject(LettreProvider);
  protected readonly lettre = this.provider.lettre;

  protected readonly prevision = prevue(() => this.provider.prevoir());
  protected readonly fonds = computed(() => this.prevision()?.placements.flatMap(({ fonds }) => fonds) ?? []);
  // Given for one answer: another is agreed to anew.
  protected readonly accord = linkedSignal({ source: this.prevision, computation: () => false });
  protected readonly coches = linkedSignal<unknown, readonly string[]>({
    source: this.prevision,
    computation: () => [],
  });
  protected readonly raison = computed(() => {
    if (!this.provider.isSansAccord && this.fonds().length && !this.accord()) return 'ui.component.accord_fonds.raison';
    const isComplet = this.prevision()?.consentements.every((key) => this.coches().includes(key));
    return isComplet ? '' : 'bulletin#bulletin.recap.raison';
  });

  protected cocher(key: string, isCoche: boolean) {
    this.coches.update((coches) => [...coches.filter((autre) => autre !== key), ...(isCoche ? [key] : [])]);
  }

  protected readonly envoyer = ({ ordre }: PrevisionLettre, proof: CredentialOrSMSCode) =>
    this.provider.envoyer(ordre, proof);
}
