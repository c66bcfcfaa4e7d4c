import { expect, test } from 'vitest';
import { retenirDoubleClic } from './double-clic';

retenirDoubleClic();

test.each([
  ['at once', 300, 0],
  ['on a button that was off at the first click', 3_000, 1],
])('the second click on what has come since: %s', (_, apres, entendus) => {
  const [avant, depuis] = ['a', 'button'].map((nom) => document.body.appendChild(document.createElement(nom)));
  document.elementFromPoint = () => depuis;
  let clics = 0;
  depuis.addEventListener('click', () => clics++);
  const cliquer = (quoi: Element, detail: number, timeStamp: number) =>
    quoi.dispatchEvent(
      Object.defineProperty(new MouseEvent('click', { detail, bubbles: true }), 'timeStamp', { value: timeStamp }),
    );
  cliquer(avant, 1, 10_000);
  cliquer(depuis, 2, 10_000 + apres);
  expect(clics).toBe(entendus);
});
