import { expect, test, vi } from 'vitest';
import { annoncerStatuts } from './annonces';

// Nothing is drawn here.
Object.defineProperty(HTMLElement.prototype, 'innerText', {
  get(this: HTMLElement) {
    return this.textContent;
  },
});
annoncerStatuts(() => '');

const getDits = () => [...document.querySelectorAll('body > [aria-live] > p')].map((dit) => dit.textContent);

test.each([
  ['a field that is read with it', '<input aria-describedby="aide erreur">', []],
  ['a place that is read without it', '<button></button>', ['Faux']],
])('an error is heard once, also when the focus goes to %s, and not on the next page', async (_, lieu, dits) => {
  vi.useFakeTimers();
  document.body.insertAdjacentHTML(
    'beforeend',
    `<div id="contenu" tabindex="-1">${lieu}<p id="erreur" role="alert">Faux</p></div>`,
  );
  const page = document.getElementById('contenu')!;
  page.querySelector<HTMLElement>('input, button')!.focus();
  await vi.advanceTimersByTimeAsync(1_000);
  expect(getDits()).toEqual(dits);
  page.focus();
  expect(getDits()).toEqual([]);
  page.remove();
  vi.useRealTimers();
});
