import { Component, inject } from '@angular/core';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { ConfirmationPapiersComponent } from '@app/shared/flux/confirmation-papiers.component';
import { RenteProvider } from './rente.provider';
import { tagRente } from './tag';

/** The annuity is asked for. */
@Component({
  selector: 'app-demande-rente-synthese',
  imports: [ConfirmationPapiersComponent],
  template: `<app-confirmation-papiers
    [phrase]="phrase"
    [enregistree]="provider.flux.resultat()"
    [trouver]="provider.trouver"
    [tag]="tag"
  />`,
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
