import { Component, inject } from '@angular/core';
import { DemandeEnregistreeComponent } from '../demande-enregistree.component';
import { TransfertEntrantProvider } from './transfert-entrant.provider';

/** The transfer is asked for. */
@Component({
  selector: 'app-demande-transfert-synthese',
  imports: [DemandeEnregistreeComponent],
  template: `<app-demande-enregistree
    [phrase]="{ key: 'demande-transfert-entrant#ui.page.synthese.texte' }"
    [enregistree]="provider.flux.resultat()"
    [trouver]="provider.trouver"
    [tag]="tag"
  />`,
})
export class TransfertSyntheseComponent {
  protected readonly provider = inject(TransfertEntrantProvider);
  protected readonly tag = { name: 'confirmation_transfert', chapter1: 'transfert', level2: 2 };
}
