import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { SecurityService, type VirtualKeyboard } from '@app/core/security';
import { NEVER, of, Subject, throwError } from 'rxjs';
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

test('Enter presses a key that was reached with the keyboard, once, and goes on after one that was clicked', async () => {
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
  const presserEntree = (sur: HTMLElement, repeat = false) =>
    sur.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', cancelable: true, repeat }));
  expect(presserEntree(touche)).toBe(true);
  expect(presserEntree(touche, true)).toBe(false);
  touche.dispatchEvent(new MouseEvent('click', { detail: 1 }));
  expect(presserEntree(autre)).toBe(true);
  expect(envoyer).not.toHaveBeenCalled();
  expect(presserEntree(touche)).toBe(false);
  expect(envoyer).toHaveBeenCalledOnce();
  fixture.componentRef.setInput('saisie', '1');
  await fixture.whenStable();
  document.elementFromPoint = () => touche;
  form.querySelector<HTMLElement>('.effacer')!.click();
  expect(presserEntree(touche), 'after "Effacer" there is nothing to go on with').toBe(true);
  form.remove();
});

test('what was typed on keys that the back end may have forgotten does not leave its form, and new ones come', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const dessins = [of({ id: '1', image: 'x' }), NEVER, throwError(() => new Error('offline'))];
  const getVirtualKeyboard = vi.fn(() => dessins.shift());
  TestBed.configureTestingModule({
    providers: [{ provide: SecurityService, useValue: { getVirtualKeyboard } }, textesParCle],
  });
  const fixture = TestBed.createComponent(VirtualKeyboardComponent);
  fixture.componentRef.setInput('saisie', '123456');
  const [sien, autre] = [document.createElement('form'), document.createElement('form')];
  const envoyes: EventTarget[] = [];
  for (const form of [sien, autre]) form.addEventListener('submit', ({ target }) => void envoyes.push(target!));
  sien.append(fixture.nativeElement);
  document.body.append(sien, autre);
  await fixture.whenStable();
  /** Minutes later, without a timer in between. */
  const envoyer = async (form: HTMLFormElement, minutes: number) => {
    vi.setSystemTime(Date.now() + minutes * 60_000);
    const isParti = form.dispatchEvent(new SubmitEvent('submit', { cancelable: true }));
    await fixture.whenStable();
    return isParti;
  };

  expect(await envoyer(sien, 13)).toBe(true);
  expect(await envoyer(sien, 2)).toBe(false);
  expect(fixture.componentInstance.keyboard(), 'the old drawing goes before the new one is there').toBeUndefined();
  fixture.componentRef.setInput('saisie', '');
  await fixture.whenStable();
  expect(sien.querySelector('[role=alert]')!.textContent).toContain('connexion#keyboard.change');
  // A code that is typed in another form may go with a password of before.
  expect(await envoyer(autre, 15)).toBe(true);
  expect(getVirtualKeyboard).toHaveBeenCalledTimes(3);
  expect(sien.querySelector('[role=alert]')!.textContent).toContain('connexion#keyboard.erreur');
  expect(envoyes).toEqual([sien, autre]);
  sien.remove();
  autre.remove();
  vi.useRealTimers();
});

test('keys that came without their digits are asked for anew', async () => {
  TestBed.configureTestingModule({
    providers: [{ provide: SecurityService, useValue: { getVirtualKeyboard: () => of({}) } }, textesParCle],
  });
  const fixture = TestBed.createComponent(VirtualKeyboardComponent);
  fixture.componentRef.setInput('saisie', '');
  await fixture.whenStable();
  expect(fixture.nativeElement.querySelector('.touches')).toBeNull();
  expect(fixture.nativeElement.querySelector('[role=alert]').textContent).toContain('connexion#keyboard.erreur');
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

interface Geste {
  type: string;
  timeStamp: number;
  touche?: number;
}
const faire =
  (type: string) =>
  (timeStamp: number, change: object = {}): Geste => ({ type, timeStamp, ...change });
const [poser, glisser, lever, perdre, cliquer] = 'pointerdown pointermove pointerup pointercancel click'
  .split(' ')
  .map(faire);
const SOURIS = { pointerType: 'mouse' };
const AUTRE = { pointerId: 2, touche: 7 };
const AILLEURS = { pointerId: 2, touche: 10 };

test.each<[quoi: string, saisie: string, gestes: Geste[], isEntendu?: boolean]>([
  ['a finger, though the browser clicks too', '3', [poser(0), lever(90), cliquer(90)]],
  ['a finger that stays', '3', [poser(0), lever(2_000)]],
  ['a finger that has listened', '', [poser(0), lever(2_000)], true],
  ['a finger that has heard nothing yet', '3', [poser(0), lever(900)], true],
  ['a finger that leaves its key', '', [poser(0), glisser(50, { clientX: 40 }), lever(90)]],
  ['a finger that scrolls the page', '', [poser(0), perdre(50), lever(90)]],
  ['two thumbs, the first of which lifts last', '37', [poser(0), poser(50, AUTRE), lever(90, AUTRE), lever(99)]],
  ['a finger, as another one presses what stands elsewhere', '3', [poser(0), poser(50, AILLEURS), lever(90, AILLEURS)]],
  ['a mouse', '3', [poser(0, SOURIS), lever(90, SOURIS), cliquer(90)]],
  ['a screen reader, after a finger', '37', [poser(0), lever(90), cliquer(900, { touche: 7 })]],
  ['a screen reader that plays a finger too', '3', [poser(0), lever(0), cliquer(0, { detail: 0 })]],
  ['a keyboard, at once after a finger', '37', [poser(0), lever(90), cliquer(99, { detail: 0, touche: 7 })]],
])('%s types "%s"', async (_quoi, saisie, gestes, isEntendu = false) => {
  TestBed.configureTestingModule({
    providers: [
      {
        provide: SecurityService,
        useValue: { getVirtualKeyboard: () => of({ id: '1', image: 'x' }), getSounds: () => NEVER },
      },
      textesParCle,
    ],
  });
  TestBed.inject(KeySound).isVoulu.set(isEntendu);
  const fixture = TestBed.createComponent(VirtualKeyboardComponent);
  fixture.componentRef.setInput('saisie', '');
  document.body.append(fixture.nativeElement);
  await fixture.whenStable();
  const touches: HTMLElement[] = [...fixture.nativeElement.querySelectorAll('.touches button'), document.body];
  for (const touche of touches) Object.defineProperty(touche, 'offsetWidth', { value: 50 });
  let tape = '';
  fixture.componentInstance.keyPad.subscribe((position) => (tape += position));
  const origine = { pointerType: 'touch', pointerId: 1, clientX: 0, clientY: 0, detail: 1, touche: 3 };
  for (const geste of gestes) {
    const { type, touche, ...membres } = { ...origine, ...geste };
    const event = new Event(type, { bubbles: true });
    for (const [nom, value] of Object.entries(membres)) Object.defineProperty(event, nom, { value });
    touches[touche].dispatchEvent(event);
  }
  expect(tape).toBe(saisie);
});

test('on a phone that enlarges all it shows, the digits are larger too', () => {
  const getVirtualKeyboard = vi.fn((_dessin: { fontSize: number }) => NEVER);
  TestBed.configureTestingModule({
    providers: [{ provide: SecurityService, useValue: { getVirtualKeyboard } }, textesParCle],
  });
  const largeurs = [412, 320];
  for (const largeur of largeurs) {
    vi.stubGlobal('innerWidth', largeur);
    const fixture = TestBed.createComponent(VirtualKeyboardComponent);
    fixture.componentRef.setInput('saisie', '');
    fixture.detectChanges();
  }
  vi.unstubAllGlobals();
  // The picture is as wide as the page, and the phone draws each of its pixels so much larger.
  const [avant, apres] = getVirtualKeyboard.mock.calls.map(([{ fontSize }]) => fontSize);
  expect(apres).toBeGreaterThan(avant);
});
