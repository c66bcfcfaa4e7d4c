import { booleanAttribute, Directive, inject, input } from '@angular/core';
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
  private readonly session = inject(Store).selectSnapshot(AuthState.authentication);
  private readonly translate = inject(TranslatePipe);

  readonly appCloneurPerm = input<readonly Droit[]>([]);
  readonly disabled = input(false, { transform: booleanAttribute });

  unAuthorized() {
    return this.appCloneurPerm().some((droit) => !hasDroit(this.session, droit));
  }

  protected raison() {
    return this.unAuthorized() ? this.translate.transform('ui.component.sans_droit') : null;
  }
}
