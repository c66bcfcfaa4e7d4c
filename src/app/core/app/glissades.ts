import { getControle } from './double-clic';

/** Pixels: who goes further selects a text. */
const GLISSADE = 10;

/**
 * A mouse that slips while it presses still presses. A browser would begin to carry a link away; and it takes the letter that is
 * selected in the words of a choice for all that was meant.
 */
export function pardonnerGlissades() {
  let debut: PointerEvent | undefined;
  addEventListener('pointerdown', (event) => (debut = event), true);
  addEventListener('dragstart', (event) => getControle(event.target) && event.preventDefault());
  const onClick = (event: MouseEvent) => {
    const { target, detail, clientX: x, clientY: y } = event;
    const controle = getControle(target);
    if (!detail || debut?.pointerType !== 'mouse' || !controle || controle.contains(target as Node)) return;
    const ecart = Math.hypot(x - debut.clientX, y - debut.clientY);
    if (!ecart || ecart > GLISSADE) return;
    event.preventDefault();
    getSelection()?.removeAllRanges();
    controle.focus({ preventScroll: true });
    controle.click();
  };
  addEventListener('click', onClick, true);
}
