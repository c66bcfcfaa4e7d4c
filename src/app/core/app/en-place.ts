import { afterNextRender, ApplicationRef, effect, inject, Injector } from '@angular/core';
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

/** A text that is carried away ends a press too. A list or a menu of the browser's keeps the release: what comes next tells. */
const FINS = ['pointerup', 'pointercancel', 'contextmenu', 'keydown', 'click'];

/** The click that follows finds the page as it is by then: a button that was off may be on. */
function finirPression(app: ApplicationRef, { type, target }: Event) {
  // Firefox leaves the saver in the field, and a year of two digits unread.
  if (type === 'pointerup' && getControle(target)?.matches(':disabled')) (document.activeElement as HTMLElement).blur();
  const faits = apres ?? [];
  apres = undefined;
  faits.forEach((faire) => faire());
  if (faits.length) app.tick();
}

/**
 * What closes moves up all that stands below it. What was pressed there, or has got the focus, stays where it is on the screen,
 * also where the browser does not see to it.
 */
export function garderEnPlace() {
  addEventListener('pointerdown', () => (apres ??= []), true);
  const app = inject(ApplicationRef);
  for (const fin of FINS) addEventListener(fin, (event) => finirPression(app, event), true);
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
