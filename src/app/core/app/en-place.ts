import { afterNextRender, effect, inject, Injector } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { fromEvent, merge } from 'rxjs';
import { getControle } from './double-clic';

/** None where it is not drawn, or not any more. */
const getHaut = (element: Element) => element.getClientRects().item(0)?.top ?? NaN;

/** What waits for the end of a press; nothing where none is on. */
let apres: (() => void)[] | undefined;

/**
 * What is pressed stays there until it is released, or the press is lost: what the page says of a field that was left comes after
 * that.
 */
export function apresPression(faire: () => void) {
  if (apres) apres.push(faire);
  else faire();
}

/** By then it has done what it does. A press that becomes something else, as a text that is carried away, ends too. */
function finirPression() {
  const faits = apres ?? [];
  apres = undefined;
  setTimeout(() => faits.forEach((faire) => faire()));
}

/**
 * What closes moves up all that stands below it. What was pressed there, or has got the focus, stays where it is on the screen,
 * also where the browser does not see to it.
 */
export function garderEnPlace() {
  addEventListener('pointerdown', () => (apres ??= []), true);
  for (const fin of ['pointerup', 'pointercancel']) addEventListener(fin, finirPression, true);
  const injector = inject(Injector);
  const evenement = toSignal(merge(fromEvent(window, 'focusin'), fromEvent(window, 'click', { capture: true })));
  // It runs before the page draws what the event changes, and after the browser has brought a field into sight.
  effect(() => {
    const presse = getControle(evenement()?.target ?? null);
    if (!presse) return;
    const haut = getHaut(presse);
    afterNextRender(
      {
        earlyRead: () => getHaut(presse) - haut,
        write: (ecart) => {
          const defilant = presse.closest('mat-dialog-content') ?? document.documentElement;
          if (ecart < 0) defilant.scrollBy({ top: ecart, behavior: 'instant' });
        },
      },
      { injector },
    );
  });
}
