import { TestBed } from '@angular/core/testing';
import { SecurityService, type VirtualKeyboard } from '@app/core/security';
import { NEVER, Subject } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { KeySound } from './key-sound';
import { VirtualKeyboardComponent } from './virtual-keyboard.component';

test('a key is never heard as it was on an earlier drawing', () => {
  const sons: Record<string, Subject<{ sounds: string[] }>> = { ancien: new Subject(), nouveau: new Subject() };
  const play = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: SecurityService, useValue: { getVirtualKeyboard: () => NEVER, getSounds: (id: string) => sons[id] } },
      { provide: KeySound, useValue: { play } },
    ],
  }).overrideComponent(VirtualKeyboardComponent, { set: { template: '', imports: [] } });
  const fixture = TestBed.createComponent(VirtualKeyboardComponent);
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
