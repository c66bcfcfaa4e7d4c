import { Component, inject } from '@angular/core';
import { ConfirmationComponent } from '@app/shared/flux/confirmation.component';
import { ordreRecu } from '@app/shared/flux/ordre-recu';
import { TradComponent } from '@app/shared/texte';
import { DivepProvider } from '../divep.provider';
import { getTag } from '../tag';

/** The project is recorded. */
@Component({
  selector: 'app-divep-synthese',
  imports: [ConfirmationComponent, TradComponent],
  template: `@if (recu(); as recu) {
    <app-confirmation
      sansMail
      [phrase]="recu.inconnus?.includes('prix') ? provider.getPhraseLue(recu.effet) : undefined"
      [effet]="recu.effet"
      [etat]="recu.etat"
      [inconnus]="recu.inconnus"
      [references]="provider.flux.references()"
      [entreprise]="provider.carte()?.nomEntreprise"
      [tag]="tag"
    >
      <p class="doux"><trad key="divep#ui.page.divep.synthese.repart_valid" /></p>
    </app-confirmation>
  }`,
})
export class DivepSyntheseComponent {
  protected readonly provider = inject(DivepProvider);
  protected readonly recu = ordreRecu(this.provider.flux);
  private readonly projet = this.provider.reponses().projet;
  protected readonly tag = getTag('confirmation', this.projet?.slice(0, 2), this.projet);
}
