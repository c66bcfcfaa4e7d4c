import { Component, computed, inject } from '@angular/core';
import { Dialogs } from '../../dialog/dialogs';
import { CloneurPermDirective } from '../../page/cloneur-perm.directive';
import { LexivoDirective, TradComponent } from '../../texte';
import { ChangementCoordonneeComponent, type DemandeCoordonnee } from '../changement-coordonnee.component';
import { IndividuState, lireCoordonnee } from '@app/core/individu';
import { Store } from '@ngxs/store';

/** Where the acknowledgement of an operation is sent; the saver can change it there and then. */
@Component({
  selector: 'app-accuse-reception-mail',
  imports: [CloneurPermDirective, LexivoDirective, TradComponent],
  templateUrl: './accuse-reception-mail.component.html',
})
export class AccuseReceptionMailComponent {
  private readonly dialogs = inject(Dialogs);
  private readonly individu = inject(Store).selectSignal(IndividuState.individu);

  protected readonly email = computed(() => lireCoordonnee(this.individu(), 'email'));

  protected open(etape: DemandeCoordonnee['etape']) {
    const data: DemandeCoordonnee = { quoi: 'email', etape };
    this.dialogs.open(ChangementCoordonneeComponent, { data });
  }
}
