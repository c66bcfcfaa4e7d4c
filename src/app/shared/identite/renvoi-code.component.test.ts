import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { textesParCle } from '../texte/lexivo.testing';
import { RenvoiCodeComponent } from './renvoi-code.component';

test('one press sends one code; the next leaves after 30 seconds, and the button keeps the focus and says so', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  try {
    TestBed.configureTestingModule({ providers: [textesParCle] });
    const fixture = TestBed.createComponent(RenvoiCodeComponent);
    document.body.append(fixture.nativeElement);
    const renvoyer = vi.fn();
    fixture.componentInstance.renvoyer.subscribe(renvoyer);
    await fixture.whenStable();
    const bouton: HTMLButtonElement = fixture.nativeElement.querySelector('button');
    bouton.focus();
    const presser = async (isAttendu = false) => {
      fixture.componentRef.setInput('isAttendu', isAttendu);
      bouton.click();
      bouton.click();
      await fixture.whenStable();
      return [renvoyer.mock.calls.length, bouton.getAttribute('aria-disabled'), bouton.title.includes('repos')];
    };
    expect(await presser(true)).toEqual([0, 'true', false]);
    expect(await presser()).toEqual([1, 'true', true]);
    vi.advanceTimersByTime(29_000);
    expect(await presser()).toEqual([1, 'true', true]);
    expect(document.activeElement).toBe(bouton);
    vi.advanceTimersByTime(1_000);
    await fixture.whenStable();
    expect([bouton.getAttribute('aria-disabled'), bouton.title]).toEqual([null, '']);
    expect(await presser()).toEqual([2, 'true', true]);
  } finally {
    vi.useRealTimers();
  }
});
