import { Component, computed, inject } from '@angular/core';
import { ConfirmationPapiersComponent } from '@app/shared/flux/confirmation-papiers.component';
import { EffetSortieComponent } from '@app/shared/operation/effet-sortie.component';
import { PlansQuittesComponent } from './plans-quittes.component';
import { TransfertEntrantProvider } from './transfert-entrant.provider';

/** The transfer is asked for. */
@Component({
  selector: 'app-demande-transfert-synthese',
  imports: [ConfirmationPapiersComponent, EffetSortieComponent, PlansQuittesComponent],
  template: `<app-confirmation-papiers
    [phrase]="phrase()"
    [enregistree]="provider.flux.resultat()"
    [trouver]="provider.trouver"
    [tag]="tag"
  >
    <app-plans-quittes suite [quittes]="provider.quittes()" />
    <app-effet-sortie suite isEnvoye [plans]="provider.plansQuittes()" />
  </app-confirmation-papiers>`,
})
export class TransfertSyntheseComponent {
  protected readonly provider = inject(TransfertEntrantProvider);
  protected readonly phrase = computed(() => this.provider.direDestination('synthese.texte', this.provider.contrat()));
  protected readonly tag = { name: 'confirmation_transfert', chapter1: 'transfert', level2: 2 };
}
