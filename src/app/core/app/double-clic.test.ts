import { NavigationEnd } from '@angular/router';
import { Subject } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { retenirDoubleClic } from './double-clic';

const pages = new Subject<NavigationEnd>();
retenirDoubleClic({ events: pages });

let moment = 0;
const poser = (pointerType: string) => dispatchEvent(Object.assign(new Event('pointerdown'), { pointerType }));

test.each([
  ['at once', 'mouse', 2, 300, 0],
  ['on a button that was off at the first click', 'mouse', 2, 3_000, 1],
  ['with a finger, each tap being a first click', 'touch', 1, 300, 0],
  ['with a finger, once the page was seen', 'touch', 1, 800, 1],
  ['with a finger, before a page that came late was seen', 'touch', 1, 1_300, 0, 1_100],
  ['with a finger, once such a page was seen', 'touch', 1, 1_800, 1, 1_100],
  ['a click of its own', 'mouse', 1, 300, 1],
])('the second click on what has come since: %s', (_, pointerType, detail, apres, entendus, venue = 0) => {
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
  vi.spyOn(performance, 'now').mockReturnValueOnce(debut + venue);
  pages.next(new NavigationEnd(1, '', ''));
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
