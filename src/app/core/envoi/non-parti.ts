import { DestroyRef, inject } from '@angular/core';
import { AppProvider } from '../app/app.provider';

/** For a form: who leaves it while it is checked, or its files are on their way, reads that nothing has left. */
export function direNonParti(pending: () => boolean) {
  const app = inject(AppProvider);
  inject(DestroyRef).onDestroy(() => {
    if (pending()) app.showSnackBar({ message: 'ui.component.envoi.tard.non_parti' });
  });
}
