import { computed, effect, type Signal, signal } from '@angular/core';

/** More than a screen holds. */
const TRANCHE = 20;

/**
 * A long list is drawn bit by bit: its first screen at once, then some more with each frame, so that a tap is heard in
 * between. All that is worked out from the list takes the whole of it.
 */
export function parTranches<T>(lignes: Signal<readonly T[]>): Signal<readonly T[]> {
  const nombre = signal(TRANCHE);
  effect((onCleanup) => {
    if (nombre() >= lignes().length) return;
    const suite = requestAnimationFrame(() => nombre.update((avant) => avant + TRANCHE));
    onCleanup(() => cancelAnimationFrame(suite));
  });
  return computed(() => lignes().slice(0, nombre()));
}
