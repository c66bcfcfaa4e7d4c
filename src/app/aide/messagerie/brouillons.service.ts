import { inject, Injectable } from '@angular/core';
import { Actions, ofActionDispatched } from '@ngxs/store';
import { Logout } from '@app/core/security';

/**
 * What savers were writing when their session ran out, which nothing prolongs while they write: the same saver finds it
 * again. In memory only, and gone with a logout.
 */
@Injectable({ providedIn: 'root' })
export class BrouillonsService extends Map<string, object> {
  constructor() {
    super();
    inject(Actions)
      .pipe(ofActionDispatched(Logout))
      .subscribe(({ comeBackTo }: Logout) => comeBackTo || this.clear());
  }
}
