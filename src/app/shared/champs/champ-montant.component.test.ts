import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { expect, test } from 'vitest';
import { textesParCle } from '../texte/lexivo.testing';
import { ChampMontantComponent } from './champ-montant.component';

// Which this browser lacks.
document.execCommand = (_commande, _ui, texte = '') => {
  const input = document.activeElement as HTMLInputElement;
  input.setRangeText(texte, input.selectionStart!, input.selectionEnd!, 'end');
  return input.dispatchEvent(new InputEvent('input', { inputType: 'insertText', bubbles: true }));
};

async function ouvrir(montant: number) {
  TestBed.configureTestingModule({
    providers: [textesParCle, { provide: Store, useValue: { selectSignal: () => signal('fr-FR') } }],
  });
  const fixture = TestBed.createComponent(ChampMontantComponent);
  fixture.componentRef.setInput('champ', 'montant');
  fixture.componentRef.setInput('montant', montant);
  document.body.append(fixture.nativeElement);
  await fixture.whenStable();
  return { fixture, input: fixture.nativeElement.querySelector('input') as HTMLInputElement };
}

/** What is deleted beside the cursor: from there, and up to there. */
const EFFACE: Record<string, [string, number, number]> = {
  Backspace: ['deleteContentBackward', -1, 0],
  Delete: ['deleteContentForward', 0, 1],
};

/** As Safari does: the text goes where the cursor stood as the key was pressed, wherever the page has moved it since. */
function presser(input: HTMLInputElement, touche: string) {
  const place = input.selectionStart!;
  const [inputType, debut, fin] = EFFACE[touche] ?? ['insertText', 0, 0];
  const suite = { inputType, bubbles: true, cancelable: true };
  if (!input.dispatchEvent(new InputEvent('beforeinput', suite))) return;
  input.setRangeText(touche in EFFACE ? '' : touche, place + debut, place + fin, 'end');
  input.dispatchEvent(new InputEvent('input', suite));
}

test.each([
  [1500, 2, ['Backspace', '2'], 2500],
  [1500, 1, ['Delete', '2'], 1200],
  [1234567, 5, ['Backspace'], 123567],
  [1234567, 5, ['Delete'], 123467],
  [1500, 3, ['Backspace', '2'], 1200],
  [1500, 0, ['Delete', '2'], 2500],
])('%d, with the cursor at %d, and then %j, is %d: a digit goes, not what parts thousands', async (...cas) => {
  const [montant, place, touches, attendu] = cas;
  const { fixture, input } = await ouvrir(montant);
  input.focus();
  input.setSelectionRange(place, place);
  for (const touche of touches) {
    presser(input, touche);
    await fixture.whenStable();
  }
  expect(fixture.componentInstance.montant()).toBe(attendu);
});

test.each([
  ['a first tap selects the amount', [[0, 90]], '500,00'],
  [
    'a second one places the cursor',
    [
      [0, 90],
      [900, 90],
    ],
    '',
  ],
  [
    'also soon after the first, elsewhere in the field',
    [
      [0, 20],
      [200, 90],
    ],
    '',
  ],
  [
    'two quick ones select it, also where they bring the saver there',
    [
      [0, 90],
      [200, 92],
    ],
    '500,00',
  ],
  [
    'two quick ones select it, once the cursor stands there',
    [
      [0, 90],
      [900, 90],
      [2_000, 90],
      [2_200, 90],
    ],
    '500,00',
  ],
])('with a finger, %s', async (_, taps, choisi) => {
  const { input } = await ouvrir(500);
  for (const [timeStamp, clientX] of taps) {
    input.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
    input.focus();
    const tap = new MouseEvent('click', { bubbles: true, clientX });
    Object.defineProperties(tap, { timeStamp: { value: timeStamp }, pointerType: { value: 'touch' } });
    input.dispatchEvent(tap);
  }
  expect(input.value.slice(input.selectionStart!, input.selectionEnd!)).toBe(choisi);
});
