import { DestroyRef, inject, type Signal, signal } from '@angular/core';

/** Whether the screen has room for tables. */
export function injectIsEcranLarge(): Signal<boolean> {
  const media = matchMedia('(min-width: 860px)');
  const isLarge = signal(media.matches);
  const update = () => isLarge.set(media.matches);
  media.addEventListener('change', update);
  inject(DestroyRef).onDestroy(() => media.removeEventListener('change', update));
  return isLarge;
}
