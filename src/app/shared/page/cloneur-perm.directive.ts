import { booleanAttribute, Directive, inject, input } from '@angular/core';
import { isPreuveReservee } from '@app/core/individu/preuve';
import { AuthState, type Droit, hasDroit } from '@app/core/security';
import { Store } from '@ngxs/store';
import { TranslatePipe } from '../texte';

/**
 * Disables a control that this session may not use, and says why: `<button [appCloneurPerm]="['mandat.annuler']">`.
 * Whatever else disables the control is given to `disabled`, as without it.
 */
@Directive({
  selector: '[appCloneurPerm]',
  exportAs: 'cloneurPerm',
  host: { '[attr.disabled]': "disabled() || unAuthorized() ? '' : null", '[attr.title]': 'raison()' },
})
export class CloneurPermDirective {
  private readonly store = inject(Store);
  private readonly session = this.store.selectSnapshot(AuthState.authentication);
  private readonly isPreuveReservee = this.store.selectSignal(isPreuveReservee);
  private readonly translate = inject(TranslatePipe);

  readonly appCloneurPerm = input<readonly Droit[]>([]);
  /** It leads to a change that is proved like an order. */
  readonly avecPreuve = input(false, { transform: booleanAttribute });
  readonly disabled = input(false, { transform: booleanAttribute });

  unAuthorized() {
    if (this.avecPreuve() && this.isPreuveReservee()) return true;
    return this.appCloneurPerm().some((droit) => !hasDroit(this.session, droit));
  }

  protected raison() {
    return this.unAuthorized() ? this.translate.transform('ui.component.sans_droit') : null;
  }
}
