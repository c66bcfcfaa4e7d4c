import { Component, inject } from '@angular/core';
import { CompteOuChequeComponent } from '@app/shared/identite/iban/compte-ou-cheque.component';
import { ComptePaiementService } from '@app/shared/identite/iban/compte-paiement.service';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { LexivoDirective } from '@app/shared/texte';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { LettreProvider } from './lettre.provider';

/** On which account does the money arrive? Asked where none is known, and where the saver wants another. */
@Component({
  selector: 'app-reglement-lettre',
  imports: [CompteOuChequeComponent, EtapeComponent, InconnusComponent, LexivoDirective],
  template: `<ng-container *lexivo="'bulletin'">
    <app-etape
      titre="bulletin#bulletin.paiement.titre"
      [tag]="{ name: 'choix_reglement', chapter1: provider.lettre.page, level2: 2 }"
      [raison]="provider.paiement!.raison()"
      [isDiscret]="compte.isAAjouter()"
      (suivant)="provider.parcours.avancer()"
    >
      <app-inconnus
        [textes]="provider.paiement!.isInconnu() ? ['ui.component.envoi.inconnus.paiement'] : []"
        (reessayer)="provider.lettre.loadOptions().subscribe()" />
      <app-compte-ou-cheque [isCheque]="provider.paiement!.isCheque()" /></app-etape
  ></ng-container>`,
})
export class ReglementLettreComponent {
  protected readonly provider = inject(LettreProvider);
  protected readonly compte = inject(ComptePaiementService);
}
