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

test('an error that the focus cuts short is heard, also when a detail of it comes late', async () => {
  vi.useFakeTimers();
  document.body.insertAdjacentHTML(
    'beforeend',
    '<main><button></button><p role="alert">Faux <i aria-live="off"></i></p></main>',
  );
  const page = document.querySelector('main')!;
  page.querySelector('button')!.focus();
  await vi.advanceTimersByTimeAsync(200);
  page.querySelector('i')!.textContent = 'de 9 h à 18 h';
  await vi.advanceTimersByTimeAsync(1_000);
  expect(getDits()).toEqual(['Faux de 9 h à 18 h']);
  page.remove();
  vi.useRealTimers();
});
