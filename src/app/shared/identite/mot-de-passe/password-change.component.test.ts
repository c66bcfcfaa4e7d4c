import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { FluxState } from '@app/core/flux';
import { IndividuRequest } from '@app/core/individu';
import { AuthorizationChangePassword, SecurityService } from '@app/core/security';
import { provideStore, Store } from '@ngxs/store';
import { NEVER, type Observable, of, throwError } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { textesParCle } from '../../texte/lexivo.testing';
import { PasswordChangeComponent } from './password-change.component';

async function open(answer: Observable<unknown>) {
  let drawings = 0;
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      provideStore([FluxState]),
      {
        provide: SecurityService,
        useValue: { getVirtualKeyboard: () => of({ id: `clavier ${++drawings}`, image: 'x' }) },
      },
      textesParCle,
    ],
  });
  const store = TestBed.inject(Store);
  const dispatch = vi.fn((_payload: unknown) => answer);
  const keep = store.dispatch.bind(store);
  vi.spyOn(store, 'dispatch').mockImplementation((request) => {
    if (request instanceof AuthorizationChangePassword) return dispatch(request.payload) as Observable<void>;
    return request instanceof IndividuRequest ? throwError(() => new Error()) : keep(request);
  });
  vi.spyOn(store, 'selectSnapshot').mockReturnValue({
    virtualKeyboardEnabled: true,
    permissions: ['individuMdp.modifier'],
  });
  const fixture = TestBed.createComponent(PasswordChangeComponent);
  fixture.componentRef.setInput('context', 'MON_PROFIL');
  await fixture.whenStable();
  const page: HTMLElement = fixture.nativeElement;
  const fields = () => [...page.querySelectorAll<HTMLInputElement>('input[readonly]')];
  const submit = page.querySelector<HTMLButtonElement>('button:not([type])')!;
  return {
    page,
    dispatch,
    typed: () => fields().map(({ value }) => value.length),
    submit,
    async type(field: number, positions: number[]) {
      fields()[field].dispatchEvent(new Event('focus'));
      await fixture.whenStable();
      for (const position of positions) page.querySelectorAll<HTMLElement>('.touches button')[position].click();
      await fixture.whenStable();
    },
    async send() {
      submit.click();
      await fixture.whenStable();
    },
  };
}

test('each password leaves with the drawing on which it was typed, once', async () => {
  const change = await open(NEVER);
  const getRaison = () => change.page.querySelector('#raison-mdp')?.textContent.trim();
  expect(getRaison()).toMatch(/raison_ancien$/);
  await change.type(0, [0, 9]);
  await change.type(1, [1, 2, 3]);
  await change.type(2, [1, 2]);
  expect(change.submit.disabled).toBe(true);
  expect(getRaison()).toMatch(/raison$/);
  await change.type(2, [3]);
  expect(getRaison()).toBeUndefined();
  await change.send();
  change.submit.form!.requestSubmit();
  expect(change.dispatch.mock.calls.map(([payload]) => payload)).toEqual([
    {
      oldPassword: '09',
      idKeyboardOld: 'clavier 1',
      newPassword: '123',
      idKeyboardNew: 'clavier 2',
      context: 'MON_PROFIL',
    },
  ]);
});

test.each([
  [417, 'new.pattern'],
  [403, 'old.wrong'],
  [422, 'autre'],
])('after a failure with %i the saver reads "%s" and starts anew on new drawings', async (status, reason) => {
  const change = await open(throwError(() => new HttpErrorResponse({ status })));
  await change.type(0, [0]);
  await change.type(1, [1]);
  await change.type(2, [1]);
  await change.send();
  expect(change.page.querySelector('[role=alert]')!.textContent).toContain(reason);
  expect(change.typed()).toEqual([0, 0, 0]);
});

test.each([0, 500])('after %i nobody knows which password holds: the saver is led to the login', async (status) => {
  const change = await open(throwError(() => new HttpErrorResponse({ status })));
  await change.type(0, [0]);
  await change.type(1, [1]);
  await change.type(2, [1]);
  await change.send();
  expect(change.page.querySelector('[role=alert]')!.textContent).toContain('inconnu');
  expect(change.page.querySelector('form')).toBeNull();
  expect(change.page.querySelector('a')!.getAttribute('href')).toBe('/logout');
});

test('no password stays in the page once it is changed', async () => {
  const change = await open(of(undefined));
  await change.type(0, [0]);
  await change.type(1, [1]);
  await change.type(2, [1]);
  await change.send();
  expect(change.typed()).toEqual([0, 0, 0]);
});
