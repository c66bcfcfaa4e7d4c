import { Component, signal } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { apresPression, garderEnPlace } from './en-place';

const isRempli = signal(false);
const isOuvert = signal(true);

@Component({
  selector: 'app-page',
  template: `
    <input (blur)="quitter()" />
    <button [disabled]="!isRempli()">Continuer</button>
    @if (isOuvert()) {
      <p>Une réponse</p>
    }
    <button class="autre" (click)="isOuvert.set(false)">Une autre question</button>
  `,
})
class PageComponent {
  protected readonly isRempli = isRempli;
  protected readonly isOuvert = isOuvert;
  protected readonly quitter = () => apresPression(() => isRempli.set(true));

  constructor() {
    garderEnPlace();
  }
}

const trouver = <E extends HTMLElement>(nom: string) => document.querySelector<E>(nom)!;
const envoyer = (type: string, sur = 'button') => trouver(sur).dispatchEvent(new Event(type, { bubbles: true }));
const isOff = () => trouver<HTMLButtonElement>('button').disabled;
const dessiner = () => new Promise((dessine) => setTimeout(dessine, 20));

// As in the application, it listens from the first page to the last.
beforeAll(async () => {
  document.body.append(document.createElement('app-page'));
  await bootstrapApplication(PageComponent);
});

beforeEach(async () => {
  envoyer('pointerup');
  isRempli.set(false);
  isOuvert.set(true);
  await dessiner();
  trouver('input').focus();
});

test('what a field says once it is left comes at once, where nothing is pressed', async () => {
  trouver('input').blur();
  expect(isRempli()).toBe(true);
});

test.each([
  ['is released', 'pointerup'],
  ['becomes something else, as a text that is carried away', 'pointercancel'],
  ['opens a menu of the browser, which keeps the release', 'contextmenu'],
  ['was kept by a list of the browser: by the next key', 'keydown'],
  ['was kept by a list of the browser: by the next click', 'click'],
])('it waits while something is pressed, until that %s', async (_, fin) => {
  envoyer('pointerdown');
  trouver('input').blur();
  await dessiner();
  expect(isOff()).toBe(true);
  envoyer(fin);
  expect(isRempli()).toBe(true);
  isRempli.set(false);
  trouver('input').focus();
  trouver('input').blur();
  expect(isRempli(), 'nothing is pressed any more').toBe(true);
});

test('a press on a button that is off leaves the field, also where the browser leaves the saver there, and may put it on', () => {
  envoyer('pointerdown');
  envoyer('pointerup');
  expect(isOff()).toBe(false);
});

test('a text that is selected up to a button that is off leaves the saver in the field', () => {
  envoyer('pointerdown', 'input');
  envoyer('pointerup');
  expect(document.activeElement).toBe(trouver('input'));
});

test('what is pressed is still there as it is clicked', () => {
  envoyer('pointerdown', '.autre');
  trouver('input').blur();
  envoyer('pointerup', '.autre');
  expect(isRempli()).toBe(true);
  expect(isOff(), 'not drawn yet').toBe(true);
});

test('what comes under the finger that pressed a button that is off is not clicked', () => {
  const cliquer = () => trouver('.autre').dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }));
  envoyer('pointerdown');
  envoyer('pointerup');
  cliquer();
  expect(isOuvert()).toBe(true);
  envoyer('pointerdown', '.autre');
  cliquer();
  expect(isOuvert()).toBe(false);
});

test.each([
  ['what closes above is pressed, the page follows', 300, 100, [-200]],
  ['what comes above is pressed, it stays with the browser', 100, 300, []],
])('where %s', async (_, avant, apres, defiles) => {
  const lien = trouver('.autre');
  lien.getClientRects = () => ({ item: () => ({ top: trouver('p') ? avant : apres }) }) as unknown as DOMRectList;
  const defiler = vi.fn();
  document.documentElement.scrollBy = defiler;
  lien.click();
  await dessiner();
  expect(defiler.mock.calls.map(([{ top }]) => top)).toEqual(defiles);
});
