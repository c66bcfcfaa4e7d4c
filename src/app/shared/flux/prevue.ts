import { computed, type ResourceRef, type Signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { type Prevision } from '@app/core/flux';
import { type Observable } from 'rxjs';

/** The forecast of an order; undefined until it is known. */
export type Prevue<P extends Prevision> = Signal<P | undefined> & {
  charge: ResourceRef<P | undefined>;
  prevoir: () => Observable<P>;
};

/**
 * The forecast of an order, for the page that sends it: asked for when that page opens, when `params` change there, and
 * again before the order leaves.
 *
 *     readonly prevision = prevue(() => this.provider.prevoir());
 */
export function prevue<P extends Prevision>(prevoir: () => Observable<P>, params = () => ''): Prevue<P> {
  const charge = rxResource({ params, stream: prevoir });
  const prevision = computed(() => (charge.hasValue() ? charge.value() : undefined));
  return Object.assign(prevision, { charge, prevoir });
}
