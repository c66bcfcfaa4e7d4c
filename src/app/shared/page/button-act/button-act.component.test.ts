import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { ConfigState } from '@app/core/config';
import { ordresOuverts } from '@app/core/operation/ordres-ouverts';
import { IndividuState } from '@app/core/individu';
import { ActivationsService } from '@app/core/organisation';
import { HandOffService } from '@app/core/security';
import { Store } from '@ngxs/store';
import { of } from 'rxjs';
import { textesParCle } from '../../texte/lexivo.testing';
import { ActionsProvider } from './actions.provider';
import { ButtonActComponent } from './button-act.component';
import { AppProvider } from '@app/core/app/app.provider';

const openKiv = vi.fn();

async function menu(environment: string | undefined, isMono83 = false) {
  openKiv.mockClear();
  const known = new Map<unknown, unknown>([
    [IndividuState.isMono83, isMono83],
    [ConfigState.environment, environment],
    [ordresOuverts, []],
  ]);
  const selectSignal = (selector: unknown) => signal(known.get(selector));
  TestBed.configureTestingModule({
    providers: [
      ActionsProvider,
      { provide: Store, useValue: { selectSignal } },
      { provide: HandOffService, useValue: { openKiv } },
      provideRouter([]),
      { provide: ActivationsService, useValue: { forRetraite: () => of(true), forTransfertEntrant: () => of(true) } },
      textesParCle,
      { provide: AppProvider, useValue: { setTc_vars: vi.fn(), tag: { click: vi.fn() } } },
    ],
  });
  const fixture = TestBed.createComponent(ButtonActComponent);
  await fixture.whenStable();
  const element: HTMLElement = fixture.nativeElement;
  element.querySelector<HTMLElement>('#btn-act')!.click();
  await fixture.whenStable();
  const entries = [...element.querySelectorAll<HTMLElement>('nav > *')];
  return entries.filter(({ textContent }) => textContent.includes('USAGE INTERNE'));
}

test.each([
  ['rec', 2],
  ['prd', 0],
  ['PRD', 0],
  [undefined, 0],
])('in the environment %s the menu has %s entries for internal use', async (environment, count) => {
  expect(await menu(environment)).toHaveLength(count);
});

test.each([
  [true, 'arbitrage-pel/accueil'],
  [false, 'arbitrage/accueil'],
])('a saver with only article 83 contracts (%s) switches at %s', async (isMono83, route) => {
  const [internal] = await menu('rec', isMono83);
  internal.click();
  expect(openKiv).toHaveBeenCalledExactlyOnceWith(route);
});
