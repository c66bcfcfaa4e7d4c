import { booleanAttribute, Directive, inject, input } from '@angular/core';
import { AuthState } from '@app/core/security';
import { Store } from '@ngxs/store';

/**
 * Disables a control that this session may not use: `<button [appCloneurPerm]="['mandat.annuler']">`. Whatever else
 * disables the control is given to `disabled`, as without it.
 */
@Directive({
  selector: '[appCloneurPerm]',
  exportAs: 'cloneurPerm',
  host: { '[attr.disabled]': "disabled() || unAuthorized() ? '' : null" },
})
export class CloneurPermDirective {
  private readonly permissions = inject(Store).selectSnapshot(AuthState.authentication)?.permissions ?? [];

  readonly appCloneurPerm = input<readonly string[]>([]);
  readonly disabled = input(false, { transform: booleanAttribute });

  unAuthorized() {
    return this.appCloneurPerm().some((name) => !this.permissions.includes(name));
  }
}
