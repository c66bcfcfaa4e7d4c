import { Component, inject } from '@angular/core';
import { CompteOuChequeComponent } from '@app/shared/identite/iban/compte-ou-cheque.component';
import { LexivoComponent } from '@app/shared/texte';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { BulletinProvider } from './bulletin.provider';

/** On which account does the money arrive? Asked where none is known, and where the saver wants another. */
@Component({
  selector: 'app-reglement-bulletin',
  imports: [CompteOuChequeComponent, EtapeComponent, LexivoComponent],
  template: `<lexivo ns="bulletin"
    ><ng-template>
      <app-etape
        [chemin]="provider.chemin"
        titre="bulletin#bulletin.paiement.titre"
        [tag]="{ name: 'choix_reglement', chapter1: provider.page, level2: 2 }"
        [raison]="provider.isCompteRequis() ? 'bulletin#bulletin.paiement.compte_requis' : ''"
        (suivant)="provider.avancer()"
      >
        <app-compte-ou-cheque [isCheque]="!provider.isCompteRequis()" /></app-etape></ng-template
  ></lexivo>`,
})
export class ReglementBulletinComponent {
  protected readonly provider = inject(BulletinProvider);
}
