import { afterNextRender, ApplicationRef, effect, inject, Injector } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { fromEvent, merge } from 'rxjs';
import { getControle } from './double-clic';

/** None where it is not drawn, or not any more. */
const getHaut = (element: Element) => element.getClientRects().item(0)?.top ?? NaN;

/** What waits for the end of a press; nothing where none is on. */
let apres: (() => void)[] | undefined;
/** The button that was off as it was pressed. */
let eteint: HTMLElement | null = null;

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

const isSurEteint = ({ target }: Event) => !!eteint && getControle(target) === eteint;

/** The page is drawn after the click, or what is pressed might go before it; but a button that was off may be on by then. */
function finirPression(app: ApplicationRef, event: Event) {
  const isOff = event.type === 'pointerup' && isSurEteint(event);
  // Firefox leaves the saver in the field, and a year of two digits unread.
  if (isOff) (document.activeElement as HTMLElement).blur();
  const faits = apres ?? [];
  apres = undefined;
  faits.forEach((faire) => faire());
  if (isOff) app.tick();
}

/** Of a button that was off: under a finger, the click goes to what has come there since. */
function retenirClic(event: MouseEvent) {
  if (!event.detail || !eteint || isSurEteint(event)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

/**
 * What closes moves up all that stands below it. What was pressed there, or has got the focus, stays where it is on the screen,
 * also where the browser does not see to it.
 */
export function garderEnPlace() {
  const commencerPression = ({ target }: Event) => {
    apres ??= [];
    const controle = getControle(target);
    eteint = controle?.matches(':disabled') ? controle : null;
  };
  addEventListener('pointerdown', commencerPression, true);
  const app = inject(ApplicationRef);
  for (const fin of FINS) addEventListener(fin, (event) => finirPression(app, event), true);
  addEventListener('click', retenirClic, true);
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
