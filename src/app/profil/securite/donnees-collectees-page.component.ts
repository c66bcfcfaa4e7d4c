import { Component, inject } from '@angular/core';
import { IndividuState } from '@app/core/individu';
import { Store } from '@ngxs/store';
import { ContenuComponent } from '@app/shared/texte/contenu.component';

/** Lists the data that is kept about the saver. */
@Component({
  selector: 'app-profil-donnees-collectees',
  imports: [ContenuComponent],
  template: `<app-contenu nom="donnees-collectees" [donnees]="donnees" />`,
  host: { class: 'colonne' },
})
export class DonneesCollecteesPageComponent {
  private readonly profil = inject(Store).selectSnapshot(IndividuState.individu)?.individuProfilDto;
  protected readonly donnees = {
    isTelObligatoire: !!this.profil?.flagTelPortableObligatoire,
    isMailObligatoire: !!this.profil?.flagAdresseMailObligatoire,
  };
}
