import { DestroyRef, inject, type Signal, signal } from '@angular/core';

/** Whether the screen has room for tables, or for one that needs so many pixels. */
export function injectIsEcranLarge(largeur = 860): Signal<boolean> {
  const media = matchMedia(`(min-width: ${largeur}px)`);
  const isLarge = signal(media.matches);
  const update = () => isLarge.set(media.matches);
  media.addEventListener('change', update);
  inject(DestroyRef).onDestroy(() => media.removeEventListener('change', update));
  return isLarge;
}
