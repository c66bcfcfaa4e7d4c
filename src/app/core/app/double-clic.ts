import { NavigationEnd, type Router } from '@angular/router';

/** What is pressed there: of a label its field, which hears of the click too. */
export function getControle(target: EventTarget | null) {
  const controle =
    target instanceof Element ? target.closest<HTMLElement>('a, button, summary, label, input, select') : null;
  return controle instanceof HTMLLabelElement ? controle.control : controle;
}

/** Milliseconds within which two clicks are a double one, for the slowest hand. */
const DELAI = 1_000;
type Tape = Pick<MouseEvent, 'timeStamp' | 'clientX' | 'clientY'>;

/** An iPhone calls each tap a first click: so soon after the last one, and so near to it, it is a second one all the same. */
export const isRetape = (tape: Tape, avant: Tape) =>
  tape.timeStamp < avant.timeStamp + 500 && Math.hypot(tape.clientX - avant.clientX, tape.clientY - avant.clientY) < 25;

/**
 * Who clicks twice at once means what was there at first. The second click is not for the page or the dialog that has come
 * under it meanwhile.
 */
export function retenirDoubleClic(router: Pick<Router, 'events'>) {
  let isEncoreLa = (_presse: EventTarget | null) => true;
  let isAuDoigt = false;
  let [debut, gauche, haut] = [-DELAI, 0, 0];
  /** When the page came: who has waited for it, and taps once more, has not seen it yet. */
  let arrivee = -DELAI;
  const onClick = (event: MouseEvent) => {
    const { detail, target, timeStamp, clientX: x, clientY: y } = event;
    if (!detail) return;
    const avant = { timeStamp: Math.max(debut, arrivee), clientX: gauche, clientY: haut };
    // A control that was off has not heard the first click: then the last one heard is an old one.
    if (!(isAuDoigt && isRetape(event, avant)) && (detail === 1 || timeStamp > debut + DELAI)) {
      [debut, gauche, haut] = [timeStamp, x, y];
      const [controle, page] = [getControle(target), location.hash];
      // A label hands its click on to its field, wherever the page has moved meanwhile. Two keys that are tapped one after the
      // other are two clicks, however near they are.
      isEncoreLa = (presse) =>
        location.hash === page &&
        [presse, document.elementFromPoint(x, y)].some((element) => getControle(element) === controle);
    } else if (!isEncoreLa(target)) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
  };
  router.events.subscribe((event) => {
    if (event instanceof NavigationEnd) arrivee = performance.now();
  });
  addEventListener('pointerdown', ({ pointerType }) => (isAuDoigt = pointerType === 'touch'), true);
  addEventListener('click', onClick, true);
}
