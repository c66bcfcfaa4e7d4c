import { DestroyRef, inject } from '@angular/core';
import { Envois } from './envois.service';

/** For a form: who leaves it while it is checked, or its files are on their way, reads that nothing has left. */
export function direNonParti(pending: () => boolean) {
  const envois = inject(Envois);
  inject(DestroyRef).onDestroy(() => {
    if (pending()) void envois.quitter();
  });
}
