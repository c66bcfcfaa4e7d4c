import { Component, inject } from '@angular/core';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { ConfirmationPapiersComponent } from '@app/shared/flux/confirmation-papiers.component';
import { EffetSortieComponent } from '@app/shared/operation/effet-sortie.component';
import { RenteProvider } from './rente.provider';
import { tagRente } from './tag';

/** The annuity is asked for. */
@Component({
  selector: 'app-demande-rente-synthese',
  imports: [ConfirmationPapiersComponent, EffetSortieComponent],
  template: `<app-confirmation-papiers
    [phrase]="phrase"
    [enregistree]="provider.flux.resultat()"
    [contrat]="provider.contrat()"
    [trouver]="provider.trouver"
    [tag]="tag"
  >
    <app-effet-sortie suite isEnvoye [plans]="provider.getPlans(provider.contrat())" />
  </app-confirmation-papiers>`,
})
export class RenteSyntheseComponent {
  protected readonly provider = inject(RenteProvider);
  protected readonly tag = tagRente('confirmation');
  private readonly epargne = this.provider.getEpargne(this.provider.contrat());
  protected readonly phrase = {
    key: `demande-rente#demande_rente.synthese.phrase${this.epargne ? '_montant' : ''}`,
    interpolation: { montant: inject(FormatPipe).transform(this.epargne, 'amount') },
  };
}
