/** Card data and tokens go to https addresses only, or to the site itself. */
export function isSure(adresse: string): boolean {
  try {
    const { protocol, origin } = new URL(adresse, location.href);
    return protocol === 'https:' || origin === location.origin;
  } catch {
    return false;
  }
}

/** Milliseconds that the gateway has to open in place of this page. */
const PATIENCE = 10_000;

/**
 * The browser leaves for the page of a card gateway. Of the form that the back end answered, only its address and its
 * hidden fields are used: nothing else of it reaches the page. Fails when it holds no safe address, and in the end when
 * this page is still there.
 */
export function posterFormulaire(html: string): Promise<never> {
  const recu = new DOMParser().parseFromString(html, 'text/html').querySelector('form');
  const action = recu?.getAttribute('action');
  if (!recu || !action || !isSure(action)) throw new Error('No safe address to pay at');
  const form = Object.assign(document.createElement('form'), { method: 'post', action, hidden: true });
  for (const { name, value } of recu.querySelectorAll<HTMLInputElement>('input[type=hidden]')) {
    form.append(Object.assign(document.createElement('input'), { type: 'hidden', name, value }));
  }
  document.body.append(form);
  // A hidden field named `submit` hides the form's own method.
  HTMLFormElement.prototype.submit.call(form);
  return new Promise((_, reject) => {
    const limite = setTimeout(() => reject(new Error('The gateway did not open')), PATIENCE);
    addEventListener('pagehide', () => clearTimeout(limite), { once: true });
  });
}

const RECHARGE = 'reload';

/**
 * The vendor's script keeps the payment that it began with, so that its form is drawn on a fresh page. True when the page
 * is about to load anew; the next call answers false.
 */
export function reloadUneFois(): boolean {
  if (localStorage.getItem(RECHARGE)) {
    localStorage.removeItem(RECHARGE);
    return false;
  }
  localStorage.setItem(RECHARGE, 'no reload');
  location.reload();
  return true;
}
