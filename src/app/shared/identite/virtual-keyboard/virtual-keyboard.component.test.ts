import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { SecurityService, type VirtualKeyboard } from '@app/core/security';
import { NEVER, of, Subject } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { textesParCle } from '../../texte/lexivo.testing';
import { KeySound } from './key-sound';
import { VirtualKeyboardComponent } from './virtual-keyboard.component';

test('a key is never heard as it was on an earlier drawing', () => {
  const sons: Record<string, Subject<{ sounds: string[] }>> = { ancien: new Subject(), nouveau: new Subject() };
  const play = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: SecurityService, useValue: { getVirtualKeyboard: () => NEVER, getSounds: (id: string) => sons[id] } },
      { provide: KeySound, useValue: { play, preparer: vi.fn(), isVoulu: signal(false), isMuet: signal(false) } },
    ],
  }).overrideComponent(VirtualKeyboardComponent, { set: { template: '', imports: [] } });
  const fixture = TestBed.createComponent(VirtualKeyboardComponent);
  fixture.componentRef.setInput('saisie', '');
  const clavier = fixture.componentInstance;
  fixture.detectChanges();
  clavier['toggleSound']();
  for (const id of ['ancien', 'nouveau']) {
    clavier.keyboard.set({ id, image: '' } as VirtualKeyboard);
    fixture.detectChanges();
  }
  sons['ancien'].next({ sounds: ['sept'] });
  clavier['say'](0);
  expect(play).toHaveBeenLastCalledWith(undefined);
  sons['nouveau'].next({ sounds: ['deux'] });
  sons['ancien'].next({ sounds: ['sept'] });
  clavier['say'](0);
  expect(play).toHaveBeenLastCalledWith('deux');
});

test('Enter presses a key that was reached with the keyboard, and goes on after one that was clicked', async () => {
  TestBed.configureTestingModule({
    providers: [
      { provide: SecurityService, useValue: { getVirtualKeyboard: () => of({ id: '1', image: 'x' }) } },
      textesParCle,
    ],
  });
  const fixture = TestBed.createComponent(VirtualKeyboardComponent);
  fixture.componentRef.setInput('saisie', '');
  const form = document.createElement('form');
  const envoyer = vi.spyOn(form, 'requestSubmit').mockReturnValue();
  form.append(fixture.nativeElement);
  document.body.append(form);
  await fixture.whenStable();
  const [touche, autre] = form.querySelectorAll('button');
  /** Whether the browser will press it. */
  const presserEntree = (sur: HTMLElement) =>
    sur.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', cancelable: true }));
  expect(presserEntree(touche)).toBe(true);
  touche.dispatchEvent(new MouseEvent('click', { detail: 1 }));
  expect(presserEntree(autre)).toBe(true);
  expect(envoyer).not.toHaveBeenCalled();
  expect(presserEntree(touche)).toBe(false);
  expect(envoyer).toHaveBeenCalledOnce();
  form.remove();
});

test('who hears the digits hears them on the next keypad too', async () => {
  vi.spyOn(HTMLMediaElement.prototype, 'load').mockReturnValue();
  TestBed.configureTestingModule({
    providers: [
      { provide: SecurityService, useValue: { getVirtualKeyboard: () => NEVER, getSounds: () => NEVER } },
      textesParCle,
    ],
  });
  const ouvrir = async () => {
    const fixture = TestBed.createComponent(VirtualKeyboardComponent);
    fixture.componentRef.setInput('saisie', '');
    await fixture.whenStable();
    return fixture.nativeElement.querySelector('input[type=checkbox]') as HTMLInputElement;
  };
  (await ouvrir()).click();
  expect((await ouvrir()).checked).toBe(true);
});
