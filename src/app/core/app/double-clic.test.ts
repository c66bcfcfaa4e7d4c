import { expect, test } from 'vitest';
import { retenirDoubleClic } from './double-clic';

retenirDoubleClic();

let moment = 0;
const poser = (pointerType: string) => dispatchEvent(Object.assign(new Event('pointerdown'), { pointerType }));

test.each([
  ['at once', 'mouse', 2, 300, 0],
  ['on a button that was off at the first click', 'mouse', 2, 3_000, 1],
  ['with a finger, each tap being a first click', 'touch', 1, 300, 0],
  ['with a finger, once the page was seen', 'touch', 1, 800, 1],
  ['a click of its own', 'mouse', 1, 300, 1],
])('the second click on what has come since: %s', (_, pointerType, detail, apres, entendus) => {
  poser(pointerType);
  const [avant, depuis] = ['a', 'button'].map((nom) => document.body.appendChild(document.createElement(nom)));
  document.elementFromPoint = () => depuis;
  let clics = 0;
  depuis.addEventListener('click', () => clics++);
  const cliquer = (quoi: Element, detail: number, timeStamp: number) =>
    quoi.dispatchEvent(
      Object.defineProperty(new MouseEvent('click', { detail, bubbles: true }), 'timeStamp', { value: timeStamp }),
    );
  const debut = (moment += 10_000);
  cliquer(avant, 1, debut);
  cliquer(depuis, detail, debut + apres);
  expect(clics).toBe(entendus);
});

test('a tap on the words of an answer chooses it, also where the page has moved under the finger', () => {
  poser('touch');
  const reponse = document.body.appendChild(document.createElement('label'));
  const champ = reponse.appendChild(document.createElement('input'));
  champ.type = 'radio';
  document.elementFromPoint = () => document.body;
  reponse.dispatchEvent(new MouseEvent('click', { detail: 1, bubbles: true }));
  expect(champ.checked).toBe(true);
});
