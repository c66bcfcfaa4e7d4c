import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { expect, test, vi } from 'vitest';
import { textesParCle } from '@app/shared/texte/lexivo.testing';
import { DeviceComponent } from './device.component';

test.each([
  ['this device, not yet trusted', { uuid: 'ici' }, 'off'],
  ['another device that was never trusted', { uuid: 'ailleurs' }, 'off, disabled'],
  ['another device that is trusted', { uuid: 'ailleurs', terminalDeConfiance: true }, 'on'],
  ['a blocked device', { uuid: 'ici', terminalDeConfiance: true, terminalBloque: true }, 'on, disabled'],
])('%s: the switch is %s', async (_, device, state) => {
  TestBed.configureTestingModule({
    providers: [
      {
        provide: Store,
        useValue: { selectSnapshot: () => ({ permissions: ['terminaux.modifier'] }), selectSignal: () => () => false },
      },
      textesParCle,
    ],
  });
  const fixture = TestBed.createComponent(DeviceComponent);
  const confiance = vi.fn();
  fixture.componentInstance.confiance.subscribe(confiance);
  fixture.componentRef.setInput('device', { id: '1', ...device });
  fixture.componentRef.setInput('currentDevice', 'ici');
  await fixture.whenStable();
  const box: HTMLInputElement = fixture.nativeElement.querySelector('[role=switch]');
  const shown = () => (box.checked ? 'on' : 'off') + (box.disabled ? ', disabled' : '');
  expect(shown()).toBe(state);

  box.click();
  await fixture.whenStable();
  expect(shown()).toBe(state);
  expect(confiance.mock.calls).toEqual(box.disabled ? [] : [[{ id: '1', isConfiance: !box.checked }]]);
});

test.each([
  ['a browser', { navigateur: 'Firefox', navigateurVersion: '128.0', platform: 'web' }, 'Firefox 128.0'],
  ['a phone that has the application', { platform: 'android', osVersion: '14' }, 'Android 14'],
])('%s without a name has that of what it is', async (_, device, attendu) => {
  const selectSnapshot = () => ({ permissions: ['terminaux.modifier'] });
  const store = { selectSnapshot, selectSignal: () => () => false };
  TestBed.configureTestingModule({ providers: [{ provide: Store, useValue: store }, textesParCle] });
  const fixture = TestBed.createComponent(DeviceComponent);
  fixture.componentRef.setInput('device', { id: '1', ...device });
  await fixture.whenStable();
  expect(fixture.nativeElement.querySelector('h2').textContent.trim()).toBe(attendu);
});
