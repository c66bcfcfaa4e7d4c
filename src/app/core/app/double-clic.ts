/** What is pressed there: of a label its field, which hears of the click too. */
function getControle(target: EventTarget | null) {
  const controle = target instanceof Element ? target.closest('a, button, summary, label, input, select') : null;
  return controle instanceof HTMLLabelElement ? controle.control : controle;
}

/**
 * Who clicks twice at once means what was there at first. The second click is not for the page or the dialog that has come
 * under it meanwhile.
 */
export function retenirDoubleClic() {
  let premier: Element | null;
  let page: string;
  const onClick = (event: MouseEvent) => {
    const controle = getControle(event.target);
    if (event.detail < 2) [premier, page] = [controle, location.hash];
    else if (controle !== premier || location.hash !== page) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
  };
  addEventListener('click', onClick, true);
}
